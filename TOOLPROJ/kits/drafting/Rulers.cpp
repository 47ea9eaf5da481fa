#include "TOOLPROJ/kits/drafting/Rulers.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/drafting/Points.h"

#include <numbers>

namespace drafting {

static double CounterClockwiseAngle(ZVFixedPoint start, ZVFixedPoint end) {
    constexpr Fixed kDegreesOfRadian = 3754936;
    const ZVFixedPoint way = end - start;
    if (way.v == 0) return way.h < 0 ? 180 : 0;
    double angle =
        InPoints(host->MultiplyFixed(kDegreesOfRadian, host->ComputeFixedArcTangent(way.h, way.v)));
    if (angle < 0) angle += 360;
    return angle == 0 ? 0 : 360 - angle;
}

static bool UsesCompass() {
    return !hostGlobals->currentDocument || !hostGlobals->currentDocument->anglesCounterClockwise;
}

double CompassAngle(double degrees) {
    const double turned = 360 - (degrees < 90 ? degrees + 270 : degrees - 90);
    return turned >= 359.9 ? 0 : turned;
}

double CompassAngleOfLine(ZVFixedPoint start, ZVFixedPoint end) {
    return CompassAngle(CounterClockwiseAngle(start, end));
}

double SegmentAngle(ZVFixedPoint start, ZVFixedPoint end) {
    return UsesCompass() ? CompassAngleOfLine(start, end) : CounterClockwiseAngle(start, end);
}

ZVFixedPoint EndOfLine(ZVFixedPoint start, double length, double angle) {
    if (angle < 0) angle += 360;
    const double radians = (UsesCompass() ? CompassAngle(angle) : angle) / 180 * std::numbers::pi;
    return start + DoublePairToFixed({-length * std::sin(radians), length * std::cos(radians)});
}

bool IsOnRightPage(Fixed left, PageRef page) {
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    if (pages.IsFacingPage(page)) return pages.GetPageSide(page) == kPageRight;
    FixedRect frame;
    pages.GetPageFrame(page, &frame);
    return left >= frame.right;
}

ZVFixedPoint RulerOrigin(bool isOnRightPage, PageRef page) {
    if (!hostGlobals->currentDocument) return {};
    const ShortPoint zero = hostGlobals->currentDocument->rulerZeroPoint;
    const PageSuite& pages = *hostGlobals->hostServices->pages;
    FixedRect frame{};
    if (isOnRightPage) pages.GetPageFrame(page, &frame);
    const Fixed edge = pages.IsFacingPage(page) ? frame.left : frame.right;
    return DoublePairToFixed({double(zero.v), std::trunc(zero.h + InPoints(edge))});
}

} // namespace drafting
