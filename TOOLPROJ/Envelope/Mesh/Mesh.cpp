#include "TOOLPROJ/Envelope/Mesh/Mesh.h"

#include "Core/API/ZVTOOL.h"

namespace envelope {

namespace {

ZVFixedPoint Between(ZVFixedPoint from, ZVFixedPoint to, Fixed t) {
    return from + Scaled(to - from, t);
}

Fixed MapBetween(Fixed value, Fixed fromLow, Fixed fromSize, Fixed toLow, Fixed toSize) {
    const int64_t offset = Difference(value, fromLow);
    return Saturated(toLow + (fromSize == 0 ? offset : offset * toSize / fromSize));
}

} // namespace

Points MakeDefaultMesh(EnvelopeStyle style, const FixedRect& bounds, Grid grid) {
    const auto [top, left, bottom, right] = bounds;
    const Fixed stepH = SizeOf(bounds).h / grid.columns, stepV = SizeOf(bounds).v / grid.rows;
    Points nodes, mesh;
    for (int32_t i = 0; i < grid.columns; ++i) nodes.push_back({top, left + i * stepH});
    for (int32_t i = 0; i < grid.rows; ++i) nodes.push_back({top + i * stepV, right});
    for (int32_t i = 0; i < grid.columns; ++i) nodes.push_back({bottom, right - i * stepH});
    for (int32_t i = 0; i < grid.rows; ++i) nodes.push_back({bottom - i * stepV, left});
    for (size_t i = 0; i < nodes.size(); ++i) {
        const ZVFixedPoint from = nodes[i], to = nodes[(i + 1) % nodes.size()];
        mesh.insert(mesh.end(), {from, from, to, to});
    }
    if (style != kStyleDistort) StraightenControls(mesh);
    return mesh;
}

ZVFixedPoint ThirdPoint(ZVFixedPoint from, ZVFixedPoint to) {
    const ZVFixedPoint way = to - from;
    return from + ZVFixedPoint{way.v / 3, way.h / 3};
}

void PutControlsAtThirds(std::span<ZVFixedPoint, kSegment> segment) {
    segment[1] = ThirdPoint(segment[0], segment[3]);
    segment[2] = ThirdPoint(segment[3], segment[0]);
}

void StraightenControls(std::span<ZVFixedPoint> points) {
    for (size_t i = 0; i + kSegment <= points.size(); i += kSegment)
        if (points[i + 1] == points[i] && points[i + 2] == points[i + 3])
            PutControlsAtThirds(points.subspan(i).first<kSegment>());
}

ZVFixedPoint Scaled(ZVFixedPoint way, Fixed factor) {
    return {host->MultiplyFixed(way.v, factor), host->MultiplyFixed(way.h, factor)};
}

// From the start point, so that the rounding of the weights doesn't grow with the place on the page.
ZVFixedPoint EvaluateCubic(const Cubic& segment, Fixed t) {
    const auto times = host->MultiplyFixed;
    const Fixed u = Difference(kFixedOne, t), u2 = times(u, u), t2 = times(t, t);
    const ZVFixedPoint start = segment[0];
    return start + Scaled(segment[1] - start, Saturated(3 * int64_t(times(t, u2)))) +
           Scaled(segment[2] - start, Saturated(3 * int64_t(times(u, t2)))) +
           Scaled(segment[3] - start, times(t2, t));
}

std::array<ZVFixedPoint, 2 * kSegment> SplitCubic(const Cubic& segment, Fixed t) {
    const auto [p0, p1, p2, p3] = segment;
    const ZVFixedPoint a = Between(p0, p1, t), b = Between(p1, p2, t), c = Between(p2, p3, t);
    const ZVFixedPoint ab = Between(a, b, t), bc = Between(b, c, t), middle = Between(ab, bc, t);
    return {p0, a, ab, middle, middle, bc, c, p3};
}

Points HalveSegments(std::span<const ZVFixedPoint> points) {
    Points halves;
    halves.reserve(2 * points.size());
    for (size_t i = 0; i + kSegment <= points.size(); i += kSegment)
        std::ranges::copy(SplitCubic({points[i], points[i + 1], points[i + 2], points[i + 3]}, kFixedOne / 2),
                          std::back_inserter(halves));
    return halves;
}

Points SubdivideForMapping(std::span<const ZVFixedPoint> points, bool isText) {
    const size_t longest = isText ? 16 : 20; // of a short path
    Points divided = HalveSegments(points);
    for (int more = points.size() > longest ? 0 : 3; more > 0; --more) divided = HalveSegments(divided);
    StraightenControls(divided);
    return divided;
}

FixedRect BoundsOf(std::span<const ZVFixedPoint> points) {
    FixedRect bounds;
    host->GetPointsBounds(points.data(), int32_t(points.size()), &bounds);
    return bounds;
}

void MapPointsBetweenRects(std::span<ZVFixedPoint> points, const FixedRect& from, const FixedRect& to) {
    const ZVFixedPoint fromSize = SizeOf(from), toSize = SizeOf(to);
    for (ZVFixedPoint& point : points)
        point = {MapBetween(point.v, from.top, fromSize.v, to.top, toSize.v),
                 MapBetween(point.h, from.left, fromSize.h, to.left, toSize.h)};
}

FixedRect MapRectBetweenRects(const FixedRect& rect, const FixedRect& from, const FixedRect& to) {
    ZVFixedPoint corners[] = {TopLeft(rect), BottomRight(rect)};
    MapPointsBetweenRects(corners, from, to);
    return RectOf(corners[0], corners[1]);
}

} // namespace envelope
