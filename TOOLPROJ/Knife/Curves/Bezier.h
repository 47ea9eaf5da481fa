// Points, boxes and cubic Bezier curves in doubles.
#pragma once

#include "Core/API/ObjectGeometry.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace knife {

using Point = PathPoint;

inline Point operator+(Point a, Point b) {
    return {a.x + b.x, a.y + b.y};
}
inline Point operator-(Point a, Point b) {
    return {a.x - b.x, a.y - b.y};
}
inline Point operator-(Point a) {
    return {-a.x, -a.y};
}
inline Point operator*(Point a, double factor) {
    return {a.x * factor, a.y * factor};
}
inline Point operator/(Point a, double divisor) {
    return {a.x / divisor, a.y / divisor};
}
inline double Dot(Point a, Point b) {
    return a.x * b.x + a.y * b.y;
}
inline double Cross(Point a, Point b) {
    return a.x * b.y - a.y * b.x;
}
inline Point Midpoint(Point a, Point b) {
    return (a + b) / 2;
}

// Two cheap measures of a vector.
inline double SumNorm(Point a) {
    return std::abs(a.x) + std::abs(a.y);
}
inline double MaxNorm(Point a) {
    return std::max(std::abs(a.x), std::abs(a.y));
}

// Scaled first, so that the squares neither overflow nor vanish.
inline double VectorLength(Point a) {
    const double larger = MaxNorm(a);
    if (larger == 0) return 0;
    const Point scaled = a / larger;
    return larger * std::sqrt(Dot(scaled, scaled));
}

// The zero vector stays as it is.
inline Point NormalizeVector2(Point a) {
    const double length = VectorLength(a);
    return length == 0 ? a : a / length;
}

inline int Sign(double value) {
    return (value > 0) - (value < 0);
}
inline double Snapped(double value, double tolerance) {
    return std::abs(value) <= tolerance ? 0 : value;
}

struct Box {
    Point low, high;

    static Box Around(Point a, Point b) {
        return {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    }
    Box United(const Box& other) const { return {Around(low, other.low).low, Around(high, other.high).high}; }
    Box Widened(double margin) const { return {low - Point{margin, margin}, high + Point{margin, margin}}; }
    Point Size() const { return high - low; }
    bool IsWide() const { return Size().x >= Size().y; }
    bool Touches(const Box& other) const {
        return low.x <= other.high.x && other.low.x <= high.x && low.y <= other.high.y &&
               other.low.y <= high.y;
    }
};

using Cubic = std::array<Point, 4>;          // start, two handles, end
using ControlValues = std::array<double, 4>; // one coordinate of them
using Axis = double Point::*;

inline ControlValues Coordinates(const Cubic& p, Axis axis) {
    return {p[0].*axis, p[1].*axis, p[2].*axis, p[3].*axis};
}
inline Cubic StraightCubic(Point from, Point to) {
    return {from, from, to, to};
}
inline Cubic Reversed(const Cubic& p) {
    return {p[3], p[2], p[1], p[0]};
}
inline Point Chord(const Cubic& p) {
    return p[3] - p[0];
}

inline double LargestMagnitude(const ControlValues& values) {
    return std::max({std::abs(values[0]), std::abs(values[1]), std::abs(values[2]), std::abs(values[3])});
}
inline double LargestCoordinate(const Cubic& p) {
    return std::max({MaxNorm(p[0]), MaxNorm(p[1]), MaxNorm(p[2]), MaxNorm(p[3])});
}

// What counts as the same place, as a part of the largest coordinate.
constexpr double kRelativeTolerance = 1e-13;

// A slope is a third of the derivative: at the ends of a curve, the handle.
struct CoordinateSample {
    double value, slope;
};
struct Sample {
    double t;
    Point point, slope;
};

// By de Casteljau's construction, which is exact at both ends.
inline CoordinateSample EvaluateBezierCoordinate(const ControlValues& p, double t) {
    const auto mix = [t](double from, double to) { return (1 - t) * from + t * to; };
    const auto quadratic = [&](double a, double b, double c) { return mix(mix(a, b), mix(b, c)); };
    return {mix(quadratic(p[0], p[1], p[2]), quadratic(p[1], p[2], p[3])),
            quadratic(p[1] - p[0], p[2] - p[1], p[3] - p[2])};
}

inline Sample StartOf(const Cubic& p) {
    return {0, p[0], p[1] - p[0]};
}
inline Sample EndOf(const Cubic& p) {
    return {1, p[3], p[3] - p[2]};
}

inline Sample Evaluate(const Cubic& p, double t) {
    if (t == 0) return StartOf(p);
    if (t == 1) return EndOf(p);
    const CoordinateSample x = EvaluateBezierCoordinate(Coordinates(p, &Point::x), t);
    const CoordinateSample y = EvaluateBezierCoordinate(Coordinates(p, &Point::y), t);
    return {t, {x.value, y.value}, {x.slope, y.slope}};
}

// A stretch of a curve, which may be read backwards.
struct Window {
    Sample from, to;

    double Span() const { return to.t - from.t; }
    Point Chord() const { return to.point - from.point; }
    Window Backwards() const { return {to, from}; }
    Cubic ControlPoints() const {
        return {from.point, from.point + from.slope * Span(), to.point - to.slope * Span(), to.point};
    }

    // The curve's parameter for one of the window's own.
    double ParameterAt(double root) const { return root == 1 ? to.t : from.t + Span() * root; }
};

// The signed area between a curve and its chord; positive when the curve turns from x towards y.
inline double CurveChordArea(const Cubic& p) {
    const Point a = p[1] - p[0], b = p[2] - p[1], c = p[3] - p[2];
    return 0.15 * (2 * Cross(a, b) + 2 * Cross(b, c) + 3 * Cross(a, c));
}

// These add up to the signed area of a closed walk. An origin near the walk keeps the digits of small areas.
inline double EdgeAreaTerm(const Cubic& p, Point origin) {
    return Cross(p[0] - origin, p[3] - origin) / 2 + CurveChordArea(p);
}

} // namespace knife
