#include "TOOLPROJ/transformpanel/Geometry/Boxes.h"

#include "TOOLPROJ/kits/drafting/Palettes.h"
#include "TOOLPROJ/kits/drafting/Rulers.h"
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/transformpanel/Geometry/Matrices.h"

#include <numbers>
#include <optional>
#include <utility>

namespace transform {
namespace {
constexpr int kColumnOf[kAnchorCount] = {1, 0, 1, 2, 2, 2, 1, 0, 0};
constexpr int kRowOf[kAnchorCount] = {1, 0, 0, 0, 1, 2, 2, 2, 1};
constexpr double kRadian = 180 / std::numbers::pi;

ZVFixedPoint Middle(ZVFixedPoint a, ZVFixedPoint b) {
    return {Fixed((int64_t(a.v) + b.v) / 2), Fixed((int64_t(a.h) + b.h) / 2)};
}

// Degrees clockwise from the right.
double AngleBetween(ZVFixedPoint from, ZVFixedPoint to) {
    const double angle = std::atan2(double(to.v) - from.v, double(to.h) - from.h) * kRadian;
    return angle < 0 ? angle + 360 : angle;
}

ZVFixedPoint PointAtDistance(ZVFixedPoint from, double distance, double angle) {
    return from +
           DoublePairToFixed({distance * std::sin(angle / kRadian), distance * std::cos(angle / kRadian)});
}

Corners CornerPoints(const FixedRect& rect, const Matrix* matrix) {
    Corners corners{AnchorPoint(rect, kTopLeft), AnchorPoint(rect, kTopRight),
                    AnchorPoint(rect, kBottomRight), AnchorPoint(rect, kBottomLeft)};
    if (matrix) host->TransformPoints(corners.data(), int32_t(corners.size()), matrix);
    return corners;
}

// Whether the frame's own top edge runs more across the page than down.
bool IsTopEdgeAcross(const Corners& corners) {
    const double angle = std::fmod(CompassAngleOfLine(corners[0], corners[1]), 180);
    return angle > 45 && angle <= 135;
}

bool IsTopEdgeWidth(const Corners& corners) {
    if (corners[0] == corners[1] || corners[1] == corners[2]) return true;
    return SegmentAngle(corners[0], corners[1]) < SegmentAngle(corners[1], corners[2]);
}

// A frame that was only turned has the lengths from before, which its corners on the page don't tell exactly.
Size BoxSize(const FixedRect& rect, const Corners& corners, bool isOnlyTurned) {
    const ZVFixedPoint own = SizeOf(Ordered(rect));
    const double top = isOnlyTurned ? InPoints(own.h) : DistanceBetween(corners[0], corners[1]),
                 right = isOnlyTurned ? InPoints(own.v) : DistanceBetween(corners[1], corners[2]);
    return IsTopEdgeWidth(corners) ? Size{top, right} : Size{right, top};
}

Anchors NinePoints(Corners corners, bool hasMatrix) {
    if (hasMatrix) {
        if (!IsTopEdgeAcross(corners)) std::rotate(corners.begin(), corners.begin() + 1, corners.end());
        auto& [topLeft, topRight, bottomRight, bottomLeft] = corners;
        if (topLeft.h >= topRight.h) std::swap(topLeft, topRight);
        if (bottomRight.h < bottomLeft.h) std::swap(bottomRight, bottomLeft);
        if (topLeft.v >= bottomLeft.v) std::swap(topLeft, bottomLeft);
        if (topRight.v >= bottomRight.v) std::swap(topRight, bottomRight);
    }
    Anchors nine;
    for (size_t i = 0; i < corners.size(); ++i) {
        nine[2 * i + 1] = corners[i];
        nine[2 * i + 2] = Middle(corners[i], corners[(i + 1) % corners.size()]);
    }
    nine[kCentre] = {Middle(nine[kBottom], nine[kTop]).v, Middle(nine[kRight], nine[kLeft]).h};
    return nine;
}

// The new ends of one side; `place` is 0, 1 or 2 for the first end, the middle or the last end that stays.
void ResizeSide(Fixed& first, Fixed& last, Fixed length, int place) {
    if (place == 1) {
        const Fixed growth = host->DivideFixed(Difference(length, Difference(last, first)), 2 * kFixedOne);
        first = Difference(first, growth);
        last = Sum(last, growth);
    } else if (place == 2) {
        first = Difference(last, length);
    } else {
        last = Sum(first, length);
    }
}

ZVFixedPoint Crossing(ZVFixedPoint first, double firstAngle, ZVFixedPoint second, double secondAngle) {
    constexpr double kReach = 256; // points; a shorter line would tell its direction too roughly
    const ZVFixedPoint one[] = {first, PointAtDistance(first, kReach, firstAngle)};
    const ZVFixedPoint other[] = {second, PointAtDistance(second, kReach, secondAngle)};
    ZVFixedPoint crossing;
    host->IntersectTwoLines(one, other, &crossing);
    return crossing;
}
} // namespace

double RoundTo(double value, int decimals) {
    const double factor = std::pow(10, decimals);
    return std::trunc(value * factor + 0.5) / factor;
}

bool IsSameLength(double first, double second) {
    return RoundTo(first, 4) == RoundTo(second, 4);
}

double Ratio(double dividend, double divisor) {
    return divisor == 0 ? 1 : dividend / divisor;
}

double DistanceBetween(ZVFixedPoint from, ZVFixedPoint to) {
    return DoubleDistance(FixedPairToDoublePoint(from), FixedPairToDoublePoint(to));
}

FixedRect Ordered(const FixedRect& rect) {
    return {std::min(rect.top, rect.bottom), std::min(rect.left, rect.right), std::max(rect.top, rect.bottom),
            std::max(rect.left, rect.right)};
}

ZVFixedPoint AnchorPoint(const FixedRect& rect, int16_t index) {
    const FixedRect box = Ordered(rect);
    const ZVFixedPoint places[] = {TopLeft(box), Middle(TopLeft(box), BottomRight(box)), BottomRight(box)};
    return {places[kRowOf[index]].v, places[kColumnOf[index]].h};
}

FixedRect SelectionBounds(ObjectRef object) {
    if (object != kSelection) return Ordered(LocalBoundsOf(object));
    std::optional<FixedRect> all;
    for (const ObjectRef member : MembersOf(kSelection)) {
        FixedRect bounds = SelectionBounds(member);
        if (Matrix matrix; host->GetObjectMatrix(member, &matrix)) host->TransformFixedRect(&bounds, &matrix);
        if (all) host->UnionFixedRect(&*all, &bounds, &bounds);
        all = bounds;
    }
    return all.value_or(FixedRect{});
}

Box BoxOf(const FixedRect& rect, const Matrix* matrix) {
    const Corners corners = CornerPoints(rect, matrix);
    const bool isOnlyTurned = !matrix || KeepsLengths(*matrix), isTopWidth = IsTopEdgeWidth(corners);
    return {corners,
            NinePoints(corners, matrix),
            BoxSize(rect, corners, isOnlyTurned),
            isOnlyTurned,
            !isTopWidth,
            matrix && IsTopEdgeAcross(corners) != isTopWidth};
}

Box BoxOf(ObjectRef object) {
    Matrix matrix;
    return BoxOf(SelectionBounds(object), host->GetObjectMatrix(object, &matrix) ? &matrix : nullptr);
}

void ReshapeNinePoints(Anchors& nine, Size size, int16_t reference) {
    if (!IsAnchor(reference)) return;
    const double across = AngleBetween(nine[kTopLeft], nine[kTopRight]);
    const bool isFlat = nine[kTopLeft] == nine[kBottomLeft];
    const double down = isFlat ? across + 90 : AngleBetween(nine[kTopLeft], nine[kBottomLeft]);
    const ZVFixedPoint fixed = nine[reference];
    for (size_t i = 0; i < nine.size(); ++i) {
        const ZVFixedPoint inRow =
            PointAtDistance(fixed, (kColumnOf[i] - kColumnOf[reference]) * size.width / 2, across);
        nine[i] = PointAtDistance(inRow, (kRowOf[i] - kRowOf[reference]) * size.height / 2, down);
    }
}

void ResizeRectAbout(FixedRect& rect, Fixed width, Fixed height, int16_t reference) {
    if (!IsAnchor(reference)) return;
    ResizeSide(rect.left, rect.right, width, kColumnOf[reference]);
    ResizeSide(rect.top, rect.bottom, height, kRowOf[reference]);
}

bool SolveStartEndBox(Anchors& nine, ZVFixedPoint start, ZVFixedPoint end, int16_t reference,
                      bool proportional, ChangeKind kind) {
    if (!IsCorner(reference)) return true;
    const int16_t opposite = OppositeOf(reference);
    const size_t beside = size_t(reference < kBottomRight ? 4 - reference : 12 - reference);
    const size_t below = size_t(8 - reference); // or above
    ZVFixedPoint near = nine[reference], far = nine[opposite];
    if (kind == kChangeWidth) far.h = end.h;
    if (kind == kChangeHeight) far.v = end.v;
    if (kind == kChangeX) near.h = start.h;
    if (kind == kChangeY) near.v = start.v;
    if (far.h == near.h) return Refuse(kTextNoWidth);
    if (far.v == near.v) return Refuse(kTextNoHeight);

    const Size before{DistanceBetween(nine[reference], nine[beside]),
                      DistanceBetween(nine[reference], nine[below])};
    for (const size_t corner : {beside, below})
        nine[corner] = Crossing(far, AngleBetween(nine[opposite], nine[corner]), near,
                                AngleBetween(nine[reference], nine[corner]));
    nine[reference] = near;
    nine[opposite] = far;
    if (!proportional) return true;

    const auto stretch = [&](size_t corner, size_t other, double length) {
        const double direction = AngleBetween(near, nine[corner]);
        nine[corner] = PointAtDistance(near, length, direction);
        nine[opposite] = PointAtDistance(nine[other], length, direction);
    };
    const Size now{DistanceBetween(near, nine[beside]), DistanceBetween(near, nine[below])};
    if (!IsSameLength(now.width, before.width))
        stretch(below, beside, now.height * Ratio(now.width, before.width));
    else if (!IsSameLength(now.height, before.height))
        stretch(beside, below, now.width * Ratio(now.height, before.height));
    return true;
}

ZVFixedPoint LocalPoint(ObjectRef object, ZVFixedPoint point) {
    if (Matrix matrix; host->GetObjectMatrix(object, &matrix)) host->InverseTransformPoint(&point, &matrix);
    return point;
}

FixedRect LocalRectFromNinePoints(ObjectRef object, const Anchors& nine) {
    return Ordered(RectOf(LocalPoint(object, nine[kTopLeft]), LocalPoint(object, nine[kBottomRight])));
}

} // namespace transform
