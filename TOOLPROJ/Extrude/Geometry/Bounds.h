// Boxes around points, and points as parts of their box.
#pragma once

#include "Core/API/Types.h"
#include "TOOLPROJ/Extrude/Geometry/Matrices.h"

#include <span>

namespace extrude {
// Rounds to the nearest. What doesn't fit is the largest or smallest there is, what is no number 0.
Fixed ToFixed(double points);
inline double ToPoints(Fixed value) {
    return double(value) / kFixedOne;
}

struct Box3D {
    Vec3 least, most;
};
Box3D Bounds3D(std::span<const Vec3> points);
// Stretches the points to fill -1 to 1 on each axis; one on which they have no extent gets 0.
void NormalizeToBounds3D(std::span<Vec3> points);

// In points.
struct Area {
    double left, top, right, bottom;

    double Width() const { return right - left; }
    double Height() const { return bottom - top; }
    double CentreX() const { return (left + right) / 2; }
    double CentreY() const { return (top + bottom) / 2; }
};
FixedRect FixedPointBounds(std::span<const ZVFixedPoint> points);
Area FixedRectToDoubles(const FixedRect& rect);
FixedRect DoublesToFixedRect(const Area& area);

// 1 when the whole is nothing.
inline double RatioOf(double part, double whole) {
    return whole == 0 ? 1 : part / whole;
}
} // namespace extrude
