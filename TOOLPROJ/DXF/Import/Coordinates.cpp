#include "TOOLPROJ/DXF/Import/Coordinates.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {
DxfVector Cross(const DxfVector& a, const DxfVector& b) {
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

DxfVector Normalized(const DxfVector& vector) {
    const double length = std::hypot(vector.x, vector.y, vector.z);
    return length > 0 ? DxfVector{vector.x / length, vector.y / length, vector.z / length} : vector;
}

// No page reaches farther, and the host still has room beside it to measure what lies there.
Fixed InchesToPage(double inches) {
    constexpr double kFarthest = 31000;
    return host->ConvertDoubleToFixed(std::clamp(inches * kPointsPerInch, -kFarthest, kFarthest));
}
} // namespace

Fixed DxfLengthToPage(double length) {
    return host->ConvertDoubleToFixed(length / dxfDrawing.scaling.scale * kPointsPerInch);
}

ZVFixedPoint DxfPointToPage(const DxfVector& point) {
    const DxfScaling& scaling = dxfDrawing.scaling;
    return {InchesToPage(scaling.offsetY - point.y / scaling.scale),
            InchesToPage(scaling.offsetX + point.x / scaling.scale)};
}

double DxfVectorAngle(double dx, double dy) {
    const double angle = std::atan2(dy, dx) * 180 / std::numbers::pi;
    return angle < 0 ? angle + 360 : angle;
}

FixedRect RectFromPoints(const ZVFixedPoint& first, const ZVFixedPoint& second) {
    FixedRect rect{std::min(first.v, second.v), std::min(first.h, second.h), std::max(first.v, second.v),
                   std::max(first.h, second.h)};
    if (rect.bottom == rect.top) rect.bottom += kFixedOne;
    if (rect.right == rect.left) rect.right += kFixedOne;
    return rect;
}

DxfVector TransformDxfPoint(const DxfBlockTransform& t, const DxfVector& point) {
    return {point.x * t.m0 + point.y * t.m3 + t.m6, point.x * t.m1 + point.y * t.m4 + t.m7, point.z};
}

DxfBlockTransform MultiplyDxfTransforms(const DxfBlockTransform& a, const DxfBlockTransform& b) {
    return {a.m0 * b.m0 + a.m1 * b.m3, a.m0 * b.m1 + a.m1 * b.m4,        a.m3 * b.m0 + a.m4 * b.m3,
            a.m3 * b.m1 + a.m4 * b.m4, a.m6 * b.m0 + a.m7 * b.m3 + b.m6, a.m6 * b.m1 + a.m7 * b.m4 + b.m7};
}

DxfVector DxfArbitraryAxis(const DxfVector& point, const DxfVector& normal) {
    if (normal.x == 0 && normal.y == 0 && normal.z == 1) return point;
    constexpr double kAlmostUpright = 1.0 / 64;
    const bool isUpright = std::abs(normal.x) < kAlmostUpright && std::abs(normal.y) < kAlmostUpright;
    const DxfVector x =
        Normalized(isUpright ? DxfVector{normal.z, 0, -normal.x} : DxfVector{-normal.y, normal.x, 0});
    const DxfVector y = Normalized(Cross(normal, x));
    return {point.x * x.x + point.y * y.x + point.z * normal.x,
            point.x * x.y + point.y * y.y + point.z * normal.y,
            point.x * x.z + point.y * y.z + point.z * normal.z};
}
