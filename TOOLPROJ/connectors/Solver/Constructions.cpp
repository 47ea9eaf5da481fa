#include "TOOLPROJ/connectors/Solver/Constructions.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/owners/Owned.h"

#include <numbers>

namespace connectors {

namespace {

constexpr double kAngleTolerance = 2 * std::numbers::pi / 180;
constexpr int32_t kShapeCircle = 5;

// The way of a length from one point towards another, which must lie elsewhere.
ZVFixedPoint WayTowards(ZVFixedPoint from, ZVFixedPoint to, double length) {
    const DoublePoint way = FixedPairToDoublePoint(to - from);
    const double scale = length / std::hypot(way.v, way.h);
    return DoublePairToFixed({way.v * scale, way.h * scale});
}

// Both ways from the middle, towards the other point first.
Joint EitherSide(ZVFixedPoint middle, ZVFixedPoint towards, double length) {
    if (Coincide(middle, towards)) return {};
    const ZVFixedPoint way = WayTowards(middle, towards, length);
    return {2, {middle + way, middle - way}};
}

Joint CrossCircles(const FixedRect& first, const FixedRect& second) {
    const OwnedBlock<Shape> a(host->NewShapeFromRect(&first, 0, 0, kShapeCircle));
    const OwnedBlock<Shape> b(host->NewShapeFromRect(&second, 0, 0, kShapeCircle));
    if (!a || !b) return {kJointFailed};
    const OwnedBlock<ShapeCrossings> found(host->IntersectShapes(a, b));
    if (!found) return {kJointFailed};
    if (found->count == 0) return {};
    return {found->count, {found->crossings[0].point, found->crossings[found->count - 1].point}};
}

// One of an axis lies on it exactly, which keeps infinite slopes away.
DoublePoint DirectionOf(Fixed angle) {
    if (IsHorizontal(angle)) return {0, 1};
    if (IsVertical(angle)) return {1, 0};
    return {std::sin(InPoints(angle)), std::cos(InPoints(angle))};
}

ZVFixedPoint Along(ZVFixedPoint from, DoublePoint direction, double distance) {
    return from + DoublePairToFixed({direction.v * distance, direction.h * distance});
}

} // namespace

Fixed FixedPointDistance(ZVFixedPoint a, ZVFixedPoint b) {
    return host->ComputeFixedDistance(&a, &b);
}

Fixed LineAngle(ZVFixedPoint start, ZVFixedPoint end) {
    const ZVFixedPoint way = end - start;
    const Fixed angle = host->ComputeFixedArcTangent(way.h, way.v);
    return angle < 0 ? angle + kFixedPi : angle;
}

Fixed DirectionAngle(ZVFixedPoint start, ZVFixedPoint end) {
    constexpr Fixed kFullTurn = 411774;
    const Fixed acute = host->ComputeFixedArcTangent(Gap(end.h, start.h), Gap(end.v, start.v));
    if (end.h < start.h) return end.v >= start.v ? kFixedPi - acute : kFixedPi + acute;
    return end.v >= start.v ? acute : kFullTurn - acute;
}

bool IsSameSlope(Fixed a, Fixed b) {
    return std::abs(std::remainder(InPoints(a) - InPoints(b), std::numbers::pi)) < kAngleTolerance;
}

bool IsHorizontal(Fixed angle) {
    return IsSameSlope(angle, 0);
}

bool IsVertical(Fixed angle) {
    return IsSameSlope(angle, kFixedPi / 2);
}

ZVFixedPoint FixedLengthPoint(ZVFixedPoint towards, ZVFixedPoint from, Fixed length) {
    const auto step = [&](Fixed to, Fixed at) { return to < at ? Difference(at, length) : Sum(at, length); };
    if (Coincide(towards.h, from.h)) return {step(towards.v, from.v), from.h};
    if (Coincide(towards.v, from.v)) return {from.v, step(towards.h, from.h)};
    return from + WayTowards(from, towards, InPoints(length));
}

ZVFixedPoint FixedAnglePoint(ZVFixedPoint on, Fixed angle, ZVFixedPoint target) {
    const DoublePoint direction = DirectionOf(angle), way = FixedPairToDoublePoint(target - on);
    return Along(on, direction, way.v * direction.v + way.h * direction.h);
}

Joint LengthAngleJoint(ZVFixedPoint centre, Fixed length, ZVFixedPoint on, Fixed angle) {
    if (Coincide(centre, on) || IsSameSlope(angle, LineAngle(centre, on)))
        return EitherSide(centre, on, InPoints(length));
    const ZVFixedPoint foot = FixedAnglePoint(on, angle, centre);
    const Fixed distance = FixedPointDistance(centre, foot);
    if (Coincide(distance, length)) return {1, {foot}};
    if (distance > length) return {};
    return EitherSide(foot, on, std::sqrt(std::pow(InPoints(length), 2) - std::pow(InPoints(distance), 2)));
}

Joint TwoLengthJoint(ZVFixedPoint first, Fixed firstLength, ZVFixedPoint second, Fixed secondLength) {
    const Fixed distance = FixedPointDistance(first, second), reach = Sum(firstLength, secondLength);
    if (Coincide(distance, reach)) return {1, {FixedLengthPoint(second, first, firstLength)}};
    if (reach < distance) return {};
    if (distance < kTolerance) return {Coincide(firstLength, secondLength) ? kSameCircle : int16_t(0)};
    return CrossCircles(SquareAroundPoint(first, firstLength), SquareAroundPoint(second, secondLength));
}

Joint TwoAngleJoint(ZVFixedPoint first, Fixed firstAngle, ZVFixedPoint second, Fixed secondAngle,
                    ZVFixedPoint near) {
    constexpr double kParallel = 1e-4; // the sine of the angle between them
    const DoublePoint a = DirectionOf(firstAngle), b = DirectionOf(secondAngle);
    const double crossing = a.h * b.v - a.v * b.h;
    if (std::abs(crossing) < kParallel) {
        if (!Coincide(FixedAnglePoint(first, firstAngle, second), second)) return {};
        return {1, {FixedAnglePoint(first, firstAngle, near)}};
    }
    const DoublePoint way = FixedPairToDoublePoint(second - first);
    return {1, {Along(first, a, (way.h * b.v - way.v * b.h) / crossing)}};
}

} // namespace connectors
