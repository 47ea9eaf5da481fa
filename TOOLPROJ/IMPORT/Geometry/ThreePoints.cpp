#include "TOOLPROJ/IMPORT/Geometry/ThreePoints.h"

#include <numbers>

namespace {
// The centre, where the perpendicular bisectors meet.
DoublePoint CircleThroughPoints(DoublePoint first, DoublePoint second, DoublePoint third) {
    const DoublePoint a = second - first, b = third - first;
    const double twice = 2 * Cross(a, b);
    return first + DoublePoint{(b.y * Dot(a, a) - a.y * Dot(b, b)) / twice,
                               (a.x * Dot(b, b) - b.x * Dot(a, a)) / twice};
}

std::optional<FixedRect> CircleBoundsToFixed(DoublePoint centre, double radius) {
    constexpr double kFarthest = 32767.99609375;
    if (!(std::abs(centre.x) + radius < kFarthest && std::abs(centre.y) + radius < kFarthest)) return {};
    return DoubleRectToFixed({centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius});
}

// From 0 up to 360.
double WithinTurn(double degrees) {
    return degrees < 0 ? degrees + 360 : degrees;
}

double ToCompassAngle(DoublePoint direction) {
    return WithinTurn(std::atan2(direction.x, -direction.y) * 180 / std::numbers::pi);
}

bool ArcRunsClockwise(DoublePoint start, DoublePoint end, DoublePoint through) {
    return Cross(through - start, end - through) > 0;
}
} // namespace

std::optional<CircularArc> ArcFromThreePoints(DoublePoint start, DoublePoint end, DoublePoint through) {
    const DoublePoint centre = CircleThroughPoints(start, end, through);
    const std::optional<FixedRect> circle = CircleBoundsToFixed(centre, Length(start - centre));
    if (!circle) return {};
    const double bearing = ToCompassAngle(start - centre);
    const double clockwise = WithinTurn(ToCompassAngle(end - centre) - bearing);
    return CircularArc{*circle, centre, bearing,
                       ArcRunsClockwise(start, end, through) ? clockwise : clockwise - 360};
}
