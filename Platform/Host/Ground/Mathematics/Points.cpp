#include "Platform/Host/Ground/Mathematics/Arithmetic.h"
#include "Platform/Host/Ground/Mathematics/Mathematics.h"

#include <numbers>

static Fixed ComputeFixedDistance(const ZVFixedPoint* from, const ZVFixedPoint* to) {
    return ToFixed((PlainPoint(*to) - *from).Length());
}

static Fixed ComputePointsAngle(const ZVFixedPoint* from, const ZVFixedPoint* to) {
    const PlainPoint way = PlainPoint(*to) - *from;
    const double angle = std::atan2(-way.v, way.h);
    return ToFixed(angle < 0 ? angle + 2 * std::numbers::pi : angle);
}

void PointAlongLine(const ZVFixedPoint* from, const ZVFixedPoint* to, Fixed distance, ZVFixedPoint* point) {
    const PlainPoint way = PlainPoint(*to) - *from;
    const double length = way.Length();
    *point = length ? ZVFixedPoint(*from + way * (FromFixed(distance) / length)) : *from;
}

static bool PointDirectionTest(const ZVFixedPoint* towards, const ZVFixedPoint* point,
                               const ZVFixedPoint* from) {
    return Dot(PlainPoint(*towards) - *from, PlainPoint(*point) - *from) > 0;
}

static bool IntersectTwoLines(const ZVFixedPoint first[2], const ZVFixedPoint second[2],
                              ZVFixedPoint* crossing) {
    const PlainPoint way = PlainPoint(first[1]) - first[0], otherWay = PlainPoint(second[1]) - second[0];
    const double between = Cross(way, otherWay);
    *crossing = first[0];
    if (between == 0) return false;
    *crossing = first[0] + way * (Cross(PlainPoint(second[0]) - first[0], otherWay) / between);
    return true;
}

void GetPointsBounds(const ZVFixedPoint* points, int32_t count, FixedRect* bounds) {
    *bounds = count > 0 ? FixedRect{points->v, points->h, points->v, points->h} : FixedRect{};
    for (int32_t i = 1; i < count; ++i) ExtendRectToPoint(&points[i], bounds);
}

// Counts the sides that a ray to the right crosses.
static bool PointInShape(const ZVFixedPoint* point, const PointList* polygon) {
    bool isInside = false;
    for (int32_t i = 0; i < polygon->count; ++i) {
        const ZVFixedPoint& from = polygon->points[i];
        const ZVFixedPoint& to = polygon->points[i + 1 < polygon->count ? i + 1 : 0];
        if ((from.v > point->v) == (to.v > point->v)) continue;
        const double along = (double(point->v) - from.v) / (double(to.v) - from.v);
        if (point->h < from.h + along * (double(to.h) - from.h)) isInside = !isInside;
    }
    return isInside;
}

bool IsClosedPolyline(const ZVFixedPoint* points, int32_t count) {
    return count > 2 && points[0].v == points[count - 1].v && points[0].h == points[count - 1].h;
}

static void MapPointsToRect(ZVFixedPoint* points, int32_t count, const FixedRect* from, const FixedRect* to) {
    const auto map = [](Fixed value, Fixed start, Fixed end, Fixed newStart, Fixed newEnd) {
        const double size = double(end) - start;
        const double share = size ? (double(value) - start) / size : 0;
        return ToFixed(newStart + share * (double(newEnd) - newStart), 1);
    };
    for (int32_t i = 0; i < count; ++i)
        points[i] = {map(points[i].v, from->top, from->bottom, to->top, to->bottom),
                     map(points[i].h, from->left, from->right, to->left, to->right)};
}

static void FixedPointsToDoubles(const ZVFixedPoint* points, PathPoint* result, int32_t count) {
    for (int32_t i = 0; i < count; ++i) result[i] = {FromFixed(points[i].h), FromFixed(points[i].v)};
}

void BuildPoints(GeometryProcs& procs) {
    procs.ComputeFixedDistance = ComputeFixedDistance;
    procs.ComputePointsAngle = ComputePointsAngle;
    procs.PointAlongLine = PointAlongLine;
    procs.PointDirectionTest = PointDirectionTest;
    procs.IntersectTwoLines = IntersectTwoLines;
    procs.GetPointsBounds = GetPointsBounds;
    procs.PointInShape = PointInShape;
    procs.IsClosedPolyline = IsClosedPolyline;
    procs.MapPointsToRect = MapPointsToRect;
    procs.FixedPointsToDoubles = FixedPointsToDoubles;
}
