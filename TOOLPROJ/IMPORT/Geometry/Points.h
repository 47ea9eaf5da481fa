// Points and rectangles in doubles, horizontal first, and their way to the host's fixed-point records.
#pragma once

#include "Core/API/Types.h"

#include <algorithm>
#include <cmath>

struct DoublePoint {
    double x = 0, y = 0;

    friend DoublePoint operator+(DoublePoint a, DoublePoint b) { return {a.x + b.x, a.y + b.y}; }
    friend DoublePoint operator-(DoublePoint a, DoublePoint b) { return {a.x - b.x, a.y - b.y}; }
    friend bool operator==(DoublePoint, DoublePoint) = default;
};

inline double Cross(DoublePoint a, DoublePoint b) {
    return a.x * b.y - a.y * b.x;
}
inline double Dot(DoublePoint a, DoublePoint b) {
    return a.x * b.x + a.y * b.y;
}
inline double Length(DoublePoint vector) {
    return std::hypot(vector.x, vector.y);
}
inline DoublePoint Rotated(DoublePoint vector, double cosine, double sine) {
    return {vector.x * cosine - vector.y * sine, vector.x * sine + vector.y * cosine};
}
inline double Sign(double value) {
    return value >= 0 ? 1 : -1;
}

namespace zv {
template <class T> struct TRect {
    T left = 0, top = 0, right = 0, bottom = 0;

    T Width() const { return right - left; }
    T Height() const { return bottom - top; }
};
} // namespace zv
using DoubleRect = zv::TRect<double>;

inline DoubleRect NormalizeDoubleRect(const DoubleRect& rect) {
    return {std::min(rect.left, rect.right), std::min(rect.top, rect.bottom), std::max(rect.left, rect.right),
            std::max(rect.top, rect.bottom)};
}

// Toward zero, and no further than an int32 goes; what is no number becomes 0.
inline int32_t Truncate(double value) {
    return std::isnan(value) ? 0 : int32_t(std::clamp<double>(value, -INT32_MAX, INT32_MAX));
}
inline Fixed DoubleToFixed(double value) {
    return Truncate(value * kFixedOne);
}
inline double FixedToDouble(Fixed value) {
    return double(value) / kFixedOne;
}

inline ZVFixedPoint DoublePointToFixed(DoublePoint point) {
    return {DoubleToFixed(point.y), DoubleToFixed(point.x)};
}
inline DoublePoint InitDoublePointFromFixed(ZVFixedPoint point) {
    return {FixedToDouble(point.h), FixedToDouble(point.v)};
}
inline FixedRect DoubleRectToFixed(const DoubleRect& rect) {
    return {DoubleToFixed(rect.top), DoubleToFixed(rect.left), DoubleToFixed(rect.bottom),
            DoubleToFixed(rect.right)};
}
inline DoubleRect FixedRectToDouble(const FixedRect& rect) {
    return {FixedToDouble(rect.left), FixedToDouble(rect.top), FixedToDouble(rect.right),
            FixedToDouble(rect.bottom)};
}
inline bool IsSamePoint(ZVFixedPoint a, ZVFixedPoint b) {
    return a.v == b.v && a.h == b.h;
}

// From the coordinates of a record stream to the document's points.
struct CoordMapping {
    double scaleX = 1, scaleY = 1;
    double dirX = 1, dirY = 1; // -1 when the stream's axis runs to the left, or downwards
    double originX = 0, originY = 0;

    // Its top left corner comes to lie at that of the page.
    void SetExtent(const DoubleRect& extent) {
        dirX = Sign(extent.Width());
        dirY = Sign(extent.Height());
        originX = extent.left;
        originY = extent.bottom;
    }

    DoublePoint MapPoint(DoublePoint point) const {
        return {(point.x - originX) * dirX * scaleX, (originY - point.y) * dirY * scaleY};
    }
    DoublePoint MapDirection(DoublePoint vector) const { return {vector.x * dirX, -vector.y * dirY}; }
    DoublePoint ScaleVector(DoublePoint vector) const { return {vector.x * scaleX, vector.y * scaleY}; }
    double ScaleLength(double length) const { return length * std::min(scaleX, scaleY); }
};

constexpr double PointsInUnit(double millimetres) {
    return 72 * millimetres / 25.4;
}
