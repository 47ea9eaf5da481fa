#include "TOOLPROJ/draftshapes/Circles/Circles.h"

#include <numbers>
#include <utility>

namespace draftshapes {

namespace {

constexpr double kTolerance = 1e-5;
constexpr double kPi = std::numbers::pi;

bool IsSame(double a, double b) {
    return std::abs(a - b) < kTolerance;
}

double WithinTurn(double angle) {
    return angle < 0 ? angle + 2 * kPi : angle;
}

} // namespace

std::optional<FixedRect> Circle::Square() const {
    constexpr double kLowest = InPoints(INT32_MIN + 0xff), kHighest = InPoints(INT32_MAX - 0xff);
    const auto fits = [&](double middle) { return kLowest < middle - radius && middle + radius < kHighest; };
    if (!fits(centre.v) || !fits(centre.h)) return {};
    return SquareAroundPoint(DoublePairToFixed(centre), InFixed(radius));
}

Circle CircleAround(DoublePoint centre, DoublePoint on) {
    return {centre, DoubleDistance(centre, on)};
}

Circle CircleOverDiameter(DoublePoint a, DoublePoint b) {
    return {{a.v / 2 + b.v / 2, a.h / 2 + b.h / 2}, DoubleDistance(a, b) / 2};
}

Circle CircleThrough(DoublePoint p, DoublePoint q, DoublePoint r) {
    const bool isVertical = IsSame(p.h, q.h) && IsSame(p.h, r.h);
    const bool isHorizontal = IsSame(p.v, q.v) && IsSame(p.v, r.v);
    const DoublePoint mean{(p.v + q.v + r.v) / 3, (p.h + q.h + r.h) / 3};
    const auto [top, bottom] = std::minmax({p.v, q.v, r.v});
    const auto [left, right] = std::minmax({p.h, q.h, r.h});
    if (isVertical && isHorizontal) return {mean, kTolerance};
    if (isVertical) return CircleOverDiameter({top, mean.h}, {bottom, mean.h});
    if (isHorizontal) return CircleOverDiameter({mean.v, left}, {mean.v, right});

    if (IsSame(p.v, q.v)) std::swap(q, r);
    const auto square = [](DoublePoint point) { return point.h * point.h + point.v * point.v; };
    const double eq = square(p) - square(q), er = square(p) - square(r);
    const double divisor = 2 * (r.h - p.h) * (p.v - q.v) + 2 * (q.h - p.h) * (r.v - p.v);
    if (divisor == 0) return {p, INFINITY};
    const double h = (-(p.v - q.v) * er - (r.v - p.v) * eq) / divisor;
    return CircleAround({(eq + 2 * h * (q.h - p.h)) / (2 * (p.v - q.v)), h}, p);
}

ArcAngles AnglesOfArc(DoublePoint centre, DoublePoint start, DoublePoint end, DoublePoint through) {
    const auto angleOf = [&](DoublePoint point) {
        return WithinTurn(std::atan2(centre.v - point.v, point.h - centre.h));
    };
    const double first = angleOf(start);
    const double toEnd = WithinTurn(angleOf(end) - first), toThrough = WithinTurn(angleOf(through) - first);
    const bool isClockwise = toThrough == toEnd ? toThrough > kPi : toThrough > toEnd;
    const double sweep = isClockwise && toEnd > 0 ? toEnd - 2 * kPi : toEnd;
    return {first / kPi * 180, std::fmod(sweep / kPi * 180, 360)};
}

} // namespace draftshapes
