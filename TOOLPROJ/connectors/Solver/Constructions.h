// Points that keep a line's length or angle, and the joints of two such lines. Angles are radians, clockwise
// on the page from the right.
#pragma once

#include "TOOLPROJ/kits/drafting/Points.h"

namespace connectors {

using namespace drafting;

// Coordinates that differ by less are the same.
constexpr Fixed kTolerance = 255;
constexpr Fixed kFixedPi = 205888;

constexpr bool Coincide(Fixed a, Fixed b) {
    return Gap(a, b) < kTolerance;
}
constexpr bool Coincide(ZVFixedPoint a, ZVFixedPoint b) {
    return IsNear(a, b, kTolerance);
}

Fixed FixedPointDistance(ZVFixedPoint a, ZVFixedPoint b);

// 0 to pi, whichever way the line runs; and 0 to 2 pi.
Fixed LineAngle(ZVFixedPoint start, ZVFixedPoint end);
Fixed DirectionAngle(ZVFixedPoint start, ZVFixedPoint end);

// Within two degrees; half a turn makes no difference.
bool IsSameSlope(Fixed a, Fixed b);
bool IsHorizontal(Fixed angle);
bool IsVertical(Fixed angle);

// The point at a distance from `from` in the direction of `towards`.
ZVFixedPoint FixedLengthPoint(ZVFixedPoint towards, ZVFixedPoint from, Fixed length);

// The point of the line through `on` that is nearest to `target`.
ZVFixedPoint FixedAnglePoint(ZVFixedPoint on, Fixed angle, ZVFixedPoint target);

struct Joint {
    int16_t count = 0; // only 1 and 2 are solutions
    ZVFixedPoint points[2]{};
};
constexpr int16_t kJointFailed = -1, kSameCircle = 3;

Joint LengthAngleJoint(ZVFixedPoint centre, Fixed length, ZVFixedPoint on, Fixed angle);
Joint TwoLengthJoint(ZVFixedPoint first, Fixed firstLength, ZVFixedPoint second, Fixed secondLength);

// Lines that lie on each other meet at the point of them that is nearest to `near`.
Joint TwoAngleJoint(ZVFixedPoint first, Fixed firstAngle, ZVFixedPoint second, Fixed secondAngle,
                    ZVFixedPoint near);

} // namespace connectors
