// Points and boxes of the page, in points. Angles are degrees from +h towards +v, so clockwise.
#pragma once

#include "Core/API/Types.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace measure {

constexpr double kRadiansPerDegree = std::numbers::pi / 180;
constexpr double kLargestCoordinate = 32767;
constexpr double kShortest = 1.0 / 32;   // what is shorter has no length
constexpr double kRounding = 1.0 / 1024; // by which a stored point may have moved

struct Point {
    double v = 0, h = 0;

    bool operator==(const Point&) const = default;
    Point operator+(Point other) const { return {v + other.v, h + other.h}; }
    Point operator-(Point other) const { return {v - other.v, h - other.h}; }
    Point operator*(double factor) const { return {v * factor, h * factor}; }
};

struct Segment {
    Point first, second;
};

// Empty until it holds a point.
struct Box {
    double top = HUGE_VAL, left = HUGE_VAL, bottom = -HUGE_VAL, right = -HUGE_VAL;

    double Width() const { return right - left; }
    double Height() const { return bottom - top; }
    Point Centre() const { return {(top + bottom) / 2, (left + right) / 2}; }
    bool Contains(Point p) const { return p.v >= top && p.v <= bottom && p.h >= left && p.h <= right; }
    Box Grown(double by) const { return {top - by, left - by, bottom + by, right + by}; }
    void ExtendBoundsByPoint(Point p) {
        *this = {std::min(top, p.v), std::min(left, p.h), std::max(bottom, p.v), std::max(right, p.h)};
    }
};

inline double Dot(Point a, Point b) {
    return a.v * b.v + a.h * b.h;
}
inline double Cross(Point a, Point b) {
    return a.h * b.v - a.v * b.h;
}
inline double PointDistance(Point a, Point b) {
    return std::hypot(a.v - b.v, a.h - b.h);
}
inline Point Middle(Point a, Point b) {
    return (a + b) * 0.5;
}

// Into [0, 360).
inline double NormalizeAngle(double angle) {
    const double rest = std::fmod(angle, 360);
    return rest < 0 ? std::fmod(rest + 360, 360) : rest;
}

// The direction in which a point lies from another; 0 when they are the same.
inline double AngleOf(Point point, Point from) {
    return point == from ? 0
                         : NormalizeAngle(std::atan2(point.v - from.v, point.h - from.h) / kRadiansPerDegree);
}

inline Point PointAt(Point from, double angle, double distance) {
    return from + Point{std::sin(angle * kRadiansPerDegree), std::cos(angle * kRadiansPerDegree)} * distance;
}

inline Point RotateAbout(Point point, Point centre, double angle) {
    if (angle == 0) return point;
    return PointAt(centre, AngleOf(point, centre) + angle, PointDistance(point, centre));
}

// The foot of the perpendicular from a point on the line through another.
inline Point FootOn(Point through, double angle, Point point) {
    const Point direction = PointAt({}, angle, 1);
    return through + direction * Dot(point - through, direction);
}

// What doesn't fit becomes the nearest value that does.
inline Fixed ToFixed(double value) {
    return Fixed(std::clamp<double>(std::round(value * kFixedOne), -INT32_MAX, INT32_MAX));
}
inline ZVFixedPoint ToFixed(Point point) {
    return {ToFixed(point.v), ToFixed(point.h)};
}
inline FixedRect ToFixed(const Box& box) {
    return {ToFixed(box.top), ToFixed(box.left), ToFixed(box.bottom), ToFixed(box.right)};
}

inline double FromFixed(Fixed value) {
    return double(value) / kFixedOne;
}
inline Point FromFixed(ZVFixedPoint point) {
    return {FromFixed(point.v), FromFixed(point.h)};
}
inline Box FromFixed(const FixedRect& rect) {
    Box box;
    box.ExtendBoundsByPoint(FromFixed(ZVFixedPoint{rect.top, rect.left}));
    box.ExtendBoundsByPoint(FromFixed(ZVFixedPoint{rect.bottom, rect.right}));
    return box;
}

} // namespace measure
