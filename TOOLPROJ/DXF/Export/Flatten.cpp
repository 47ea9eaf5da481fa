#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Export/Shapes.h"

#include <cmath>

namespace {
constexpr double kTolerance = 0.25; // points
constexpr double kSamePlace = 0.025;
constexpr int kDeepest = 7;

struct Segment {
    PathPoint start, control1, control2, end;
};

bool AreNear(const PathPoint& a, const PathPoint& b, double distance) {
    return std::abs(a.x - b.x) <= distance && std::abs(a.y - b.y) <= distance;
}

PathPoint Middle(const PathPoint& a, const PathPoint& b) {
    return {(a.x + b.x) / 2, (a.y + b.y) / 2};
}

void Subdivide(const Segment& curve, int depth, std::vector<PathPoint>& polygon) {
    const PathPoint left1 = Middle(curve.start, curve.control1);
    const PathPoint top = Middle(curve.control1, curve.control2);
    const PathPoint right2 = Middle(curve.control2, curve.end);
    const PathPoint left2 = Middle(left1, top), right1 = Middle(top, right2);
    const PathPoint middle = Middle(left2, right1);
    const bool isFlat = AreNear(top, middle, kTolerance) && AreNear(curve.control1, left2, kTolerance) &&
                        AreNear(curve.control2, right1, kTolerance);
    if (isFlat || depth == kDeepest) {
        if (isFlat) polygon.push_back(middle);
        polygon.push_back(curve.end);
        return;
    }
    Subdivide({curve.start, left1, left2, middle}, depth + 1, polygon);
    Subdivide({middle, right1, right2, curve.end}, depth + 1, polygon);
}
} // namespace

PagePolygon FlattenBezierPath(const PagePolygon& curve) {
    std::vector<PathPoint> points(curve.size()), polygon;
    host->FixedPointsToDoubles(curve.data(), points.data(), int32_t(curve.size()));
    for (size_t i = 0; i + 3 < points.size(); i += 4) {
        const Segment segment{points[i], points[i + 1], points[i + 2], points[i + 3]};
        polygon.push_back(segment.start);
        if (AreNear(segment.control1, segment.start, kSamePlace) &&
            AreNear(segment.control2, segment.end, kSamePlace))
            polygon.push_back(segment.end);
        else
            Subdivide(segment, 0, polygon);
    }
    PagePolygon result(polygon.size());
    host->ConvertDoublePoints(polygon.data(), int32_t(polygon.size()), result.data());
    return result;
}
