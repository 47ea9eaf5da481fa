#include "TOOLPROJ/Extrude/Geometry/Bounds.h"

#include <algorithm>
#include <cmath>

namespace extrude {
Fixed ToFixed(double points) {
    if (std::isnan(points)) return 0;
    return Fixed(std::lround(std::clamp<double>(points * kFixedOne, INT32_MIN, INT32_MAX)));
}

Box3D Bounds3D(std::span<const Vec3> points) {
    constexpr double kFar = 1.797693e308;
    Box3D box{{kFar, kFar, kFar}, {-kFar, -kFar, -kFar}};
    for (Vec3 point : points)
        for (int axis = 0; axis < 3; ++axis) {
            box.least[axis] = std::min(box.least[axis], point[axis]);
            box.most[axis] = std::max(box.most[axis], point[axis]);
        }
    return box;
}

void NormalizeToBounds3D(std::span<Vec3> points) {
    Box3D box = Bounds3D(points);
    Vec3 extent = box.most - box.least;
    for (Vec3& point : points)
        for (int axis = 0; axis < 3; ++axis)
            point[axis] = extent[axis] > 0 ? (point[axis] - box.least[axis]) * 2 / extent[axis] - 1 : 0;
}

FixedRect FixedPointBounds(std::span<const ZVFixedPoint> points) {
    FixedRect bounds{INT32_MAX, INT32_MAX, -INT32_MAX, -INT32_MAX};
    for (const auto& [v, h] : points)
        bounds = {std::min(bounds.top, v), std::min(bounds.left, h), std::max(bounds.bottom, v),
                  std::max(bounds.right, h)};
    return bounds;
}

Area FixedRectToDoubles(const FixedRect& rect) {
    return {ToPoints(rect.left), ToPoints(rect.top), ToPoints(rect.right), ToPoints(rect.bottom)};
}

FixedRect DoublesToFixedRect(const Area& area) {
    return {ToFixed(area.top), ToFixed(area.left), ToFixed(area.bottom), ToFixed(area.right)};
}
} // namespace extrude
