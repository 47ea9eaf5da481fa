// Points and rectangles in fixed point. Sums end at the limits instead of running over, since coordinates
// come from files.
#pragma once

#include "Core/API/Types.h"

#include <algorithm>
#include <cmath>

namespace drafting {

constexpr Fixed Saturated(int64_t value) {
    return Fixed(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX));
}
constexpr Fixed Sum(Fixed a, Fixed b) {
    return Saturated(int64_t(a) + b);
}
constexpr Fixed Difference(Fixed a, Fixed b) {
    return Saturated(int64_t(a) - b);
}
constexpr Fixed Gap(Fixed a, Fixed b) {
    return Difference(std::max(a, b), std::min(a, b));
}

constexpr ZVFixedPoint operator+(ZVFixedPoint a, ZVFixedPoint b) {
    return {Sum(a.v, b.v), Sum(a.h, b.h)};
}
constexpr ZVFixedPoint operator-(ZVFixedPoint a, ZVFixedPoint b) {
    return {Difference(a.v, b.v), Difference(a.h, b.h)};
}
constexpr bool operator==(ZVFixedPoint a, ZVFixedPoint b) {
    return a.v == b.v && a.h == b.h;
}

// Less than `reach` apart in both coordinates.
constexpr bool IsNear(ZVFixedPoint a, ZVFixedPoint b, Fixed reach) {
    return Gap(a.v, b.v) < reach && Gap(a.h, b.h) < reach;
}

constexpr ZVFixedPoint TopLeft(const FixedRect& rect) {
    return {rect.top, rect.left};
}
constexpr ZVFixedPoint BottomRight(const FixedRect& rect) {
    return {rect.bottom, rect.right};
}
constexpr ZVFixedPoint SizeOf(const FixedRect& rect) {
    return BottomRight(rect) - TopLeft(rect);
}

// The points aren't put in order.
constexpr FixedRect RectOf(ZVFixedPoint topLeft, ZVFixedPoint bottomRight) {
    return {topLeft.v, topLeft.h, bottomRight.v, bottomRight.h};
}
constexpr FixedRect Shifted(const FixedRect& rect, ZVFixedPoint way) {
    return RectOf(TopLeft(rect) + way, BottomRight(rect) + way);
}

// Side by side.
constexpr FixedRect operator+(const FixedRect& a, const FixedRect& b) {
    return RectOf(TopLeft(a) + TopLeft(b), BottomRight(a) + BottomRight(b));
}
constexpr FixedRect operator-(const FixedRect& a, const FixedRect& b) {
    return RectOf(TopLeft(a) - TopLeft(b), BottomRight(a) - BottomRight(b));
}
constexpr bool operator==(const FixedRect& a, const FixedRect& b) {
    return TopLeft(a) == TopLeft(b) && BottomRight(a) == BottomRight(b);
}

// In points, or in fractions of a rectangle.
struct DoublePoint {
    double v, h;
};
constexpr double InPoints(Fixed value) {
    return value / double(kFixedOne);
}
constexpr DoublePoint FixedPairToDoublePoint(ZVFixedPoint point) {
    return {InPoints(point.v), InPoints(point.h)};
}

// Of a length in 1/65536; what is no number becomes 0.
inline Fixed Truncated(double units) {
    return std::isnan(units) ? 0 : Fixed(std::clamp<double>(units, INT32_MIN, INT32_MAX));
}
inline Fixed InFixed(double points) {
    return Truncated(std::round(points * kFixedOne));
}
inline ZVFixedPoint DoublePairToFixed(DoublePoint point) {
    return {InFixed(point.v), InFixed(point.h)};
}
inline double DoubleDistance(DoublePoint a, DoublePoint b) {
    return std::hypot(b.h - a.h, b.v - a.v);
}

constexpr FixedRect SquareAroundPoint(ZVFixedPoint centre, Fixed radius) {
    const ZVFixedPoint reach{radius, radius};
    return RectOf(centre - reach, centre + reach);
}

} // namespace drafting
