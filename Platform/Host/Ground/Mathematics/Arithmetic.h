// The arithmetic that this folder shares.
#pragma once

#include "Core/API/Types.h"

#include <algorithm>
#include <cmath>

// The nearest number of 32 bits.
constexpr int32_t Saturate(int64_t value) {
    return int32_t(std::clamp<int64_t>(value, INT32_MIN, INT32_MAX));
}

constexpr Fixed Add(Fixed first, Fixed second) {
    return Saturate(int64_t(first) + second);
}

constexpr Fixed Middle(Fixed first, Fixed second) {
    return Fixed((int64_t(first) + second) / 2);
}

constexpr double FromFixed(Fixed value) {
    return value / 65536.0;
}

// The nearest whole number in units of 1 / `one`, a half away from 0.
inline int32_t ToFixed(double value, double one = 65536) {
    const double scaled = value * one;
    if (std::isnan(scaled)) return 0;
    return int32_t(std::round(std::clamp<double>(scaled, INT32_MIN, INT32_MAX)));
}

// A point in doubles, for geometry that must not lose what is behind the last fixed digit.
struct PlainPoint {
    double h, v;

    PlainPoint(double h, double v) : h(h), v(v) {}
    PlainPoint(const ZVFixedPoint& point) : h(FromFixed(point.h)), v(FromFixed(point.v)) {}
    operator ZVFixedPoint() const { return {ToFixed(v), ToFixed(h)}; }
    double Length() const { return std::hypot(h, v); }

    friend PlainPoint operator+(PlainPoint a, PlainPoint b) { return {a.h + b.h, a.v + b.v}; }
    friend PlainPoint operator-(PlainPoint a, PlainPoint b) { return {a.h - b.h, a.v - b.v}; }
    friend PlainPoint operator*(PlainPoint a, double factor) { return {a.h * factor, a.v * factor}; }
};
inline double Cross(PlainPoint a, PlainPoint b) {
    return a.h * b.v - a.v * b.h;
}
inline double Dot(PlainPoint a, PlainPoint b) {
    return a.h * b.h + a.v * b.v;
}
