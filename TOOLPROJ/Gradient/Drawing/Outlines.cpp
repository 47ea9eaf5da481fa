#include "TOOLPROJ/Gradient/Drawing/Outlines.h"

#include "TOOLPROJ/kits/owners/Owned.h"

#include <array>

namespace {

constexpr int kDeepestSplit = 8;

using Segment = std::array<Point, 4>;

bool IsNear(Point a, Point b, double tolerance) {
    return std::abs(a.x - b.x) <= tolerance && std::abs(a.y - b.y) <= tolerance;
}

void Subdivide(const Segment& p, double tolerance, int depth, Contour& points) {
    const auto middle = [](Point a, Point b) { return Between(a, b, 0.5); };
    const Point p01 = middle(p[0], p[1]), p12 = middle(p[1], p[2]), p23 = middle(p[2], p[3]);
    const Point p012 = middle(p01, p12), p123 = middle(p12, p23), centre = middle(p012, p123);
    const bool isFlat =
        IsNear(p12, centre, tolerance) && IsNear(p[1], p012, tolerance) && IsNear(p[2], p123, tolerance);
    if (isFlat || depth == kDeepestSplit) {
        points.insert(points.end(), {centre, p[3]});
        return;
    }
    Subdivide({p[0], p01, p012, centre}, tolerance, depth + 1, points);
    Subdivide({centre, p123, p23, p[3]}, tolerance, depth + 1, points);
}

Contour FlattenPath(const ZVFixedPoint* path, int32_t count, double scale) {
    const double tolerance = scale > 0 ? std::max(1 / (0.8 * scale), 0.025) : 1;
    Contour points;
    for (int32_t i = 0; i + 4 <= count; i += 4) {
        const Segment p{FromFixed(path[i]), FromFixed(path[i + 1]), FromFixed(path[i + 2]),
                        FromFixed(path[i + 3])};
        points.push_back(p[0]);
        if (IsNear(p[0], p[1], tolerance) && IsNear(p[2], p[3], tolerance))
            points.push_back(p[3]);
        else
            Subdivide(p, tolerance, 1, points);
    }
    return points;
}

} // namespace

Contour FlattenEllipse(const Box& bounds, double scale) {
    const FixedRect oval = ToFixed(bounds);
    const OwnedBlock<PointList> curve(host->MakeArcCurvePoints(&oval, 0, 360 * kFixedOne));
    return curve ? FlattenPath(curve->points, curve->count, scale) : Contour{};
}

std::vector<Contour> FlattenObjectOutline(ObjectRef object, const Box& bounds, double scale) {
    PathDescription outline{};
    if (object == kNoObject || host->GetObjectOutline(object, false, &outline) != kNoError)
        return {bounds.Corners()};
    const OwnedBlock<int32_t> counts(outline.pointCounts);
    const OwnedBlock<ZVFixedPoint> points(outline.points);
    std::vector<Contour> contours;
    const ZVFixedPoint* path = points;
    for (int16_t i = 0; i < outline.pathCount; path += counts[i++])
        contours.push_back(FlattenPath(path, counts[i], scale));
    return contours;
}
