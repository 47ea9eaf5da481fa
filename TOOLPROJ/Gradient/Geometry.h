// Points, rectangles and transformations in doubles; the vertical axis runs downwards.
#pragma once

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <vector>

constexpr double kPi = std::numbers::pi;
constexpr Fixed kFixedHalf = kFixedOne / 2;

constexpr double FromFixed(Fixed value) {
    return value / double(kFixedOne);
}
inline Fixed ToFixed(double value) {
    return host->ConvertDoubleToFixed(value);
}

// 0 where there is nothing to divide by, such as the width of a vertical line.
constexpr double Ratio(double part, double whole) {
    return whole == 0 ? 0 : part / whole;
}

struct Point {
    double x = 0, y = 0;

    friend Point operator+(Point a, Point b) { return {a.x + b.x, a.y + b.y}; }
    friend Point operator-(Point a, Point b) { return {a.x - b.x, a.y - b.y}; }
    friend Point operator*(Point a, double factor) { return {a.x * factor, a.y * factor}; }
    friend bool operator==(Point a, Point b) = default;
};
using Contour = std::vector<Point>;

inline Point FromFixed(ZVFixedPoint point) {
    return {FromFixed(point.h), FromFixed(point.v)};
}
inline ZVFixedPoint ToFixed(Point point) {
    return {ToFixed(point.y), ToFixed(point.x)};
}
inline double Dot(Point a, Point b) {
    return a.x * b.x + a.y * b.y;
}
inline double Length(Point a) {
    return std::hypot(a.x, a.y);
}
inline Point Between(Point from, Point to, double part) {
    return from + (to - from) * part;
}
// The step of length 1 in a direction, clockwise from the right.
inline Point Direction(double radians) {
    return {std::cos(radians), std::sin(radians)};
}
inline double AngleOf(Point step) {
    return std::atan2(step.y, step.x);
}

struct Box {
    Point topLeft, bottomRight;

    static Box Around(Point a, Point b) {
        return {{std::min(a.x, b.x), std::min(a.y, b.y)}, {std::max(a.x, b.x), std::max(a.y, b.y)}};
    }
    static Box Around(Point centre, double reach) {
        return {centre - Point{reach, reach}, centre + Point{reach, reach}};
    }

    Point Size() const { return bottomRight - topLeft; }
    Point Centre() const { return Between(topLeft, bottomRight, 0.5); }
    Point At(Point fraction) const { return topLeft + Point{fraction.x * Size().x, fraction.y * Size().y}; }
    Point FractionOf(Point point) const {
        return {Ratio(point.x - topLeft.x, Size().x), Ratio(point.y - topLeft.y, Size().y)};
    }
    bool Contains(Point point) const { // the edges belong to it
        return point.x >= topLeft.x && point.x <= bottomRight.x && point.y >= topLeft.y &&
               point.y <= bottomRight.y;
    }

    Box Scaled(double factor) const { // about its centre
        return {Between(Centre(), topLeft, factor), Between(Centre(), bottomRight, factor)};
    }
    Box Grown(double margin) const {
        return {topLeft - Point{margin, margin}, bottomRight + Point{margin, margin}};
    }
    Box With(const Box& other) const {
        return {Around(topLeft, other.topLeft).topLeft, Around(bottomRight, other.bottomRight).bottomRight};
    }
    Box Square() const { return Around(Centre(), std::max(Size().x, Size().y) / 2); } // of the longer side
    Contour Corners() const { return {topLeft, At({1, 0}), bottomRight, At({0, 1}), topLeft}; }
};

inline Box FromFixed(const FixedRect& rect) {
    return {{FromFixed(rect.left), FromFixed(rect.top)}, {FromFixed(rect.right), FromFixed(rect.bottom)}};
}
inline FixedRect ToFixed(const Box& box) {
    const ZVFixedPoint first = ToFixed(box.topLeft), second = ToFixed(box.bottomRight);
    return {first.v, first.h, second.v, second.h};
}

struct Transform {
    Point right{1, 0}, down{0, 1}; // what becomes of a step in each direction
    Point offset;

    static Transform Of(const Matrix& matrix) {
        const auto pair = [&](int i) { return Point{FromFixed(matrix.m[i]), FromFixed(matrix.m[i + 1])}; };
        return {pair(0), pair(3), pair(6)};
    }

    Point Step(Point step) const { return right * step.x + down * step.y; }
    Point operator()(Point point) const { return Step(point) + offset; }
    Transform Then(const Transform& next) const { return {next.Step(right), next.Step(down), next(offset)}; }
    double Determinant() const { return right.x * down.y - right.y * down.x; }
    Transform Inverse() const {
        const double factor = Ratio(1, Determinant());
        Transform back{Point{down.y, -right.y} * factor, Point{-down.x, right.x} * factor, {}};
        back.offset = back.Step(offset) * -1;
        return back;
    }

    // The bounds of the transformed corners.
    Box operator()(const Box& box) const {
        const Transform& map = *this;
        return Box::Around(map(box.topLeft), map(box.bottomRight))
            .With(Box::Around(map(box.At({1, 0})), map(box.At({0, 1}))));
    }
};
