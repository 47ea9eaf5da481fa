#include "TOOLPROJ/pathtext/Layout/Geometry.h"

namespace pathtext {

namespace {
struct Segment {
    ZVFixedPoint start, end;
    Fixed Top() const { return std::min(start.v, end.v); }
    Fixed Bottom() const { return std::max(start.v, end.v); }
};

bool PolylineSegmentsCross(const Segment& first, const Segment& second) {
    if (first.end == second.start || second.end == first.start) return false;
    const auto cross = [](ZVFixedPoint a, ZVFixedPoint b) { return double(a.h) * b.v - double(a.v) * b.h; };
    const ZVFixedPoint a = first.end - first.start, b = second.start - second.end,
                       c = first.start - second.start;
    const double f = cross(a, b), p = cross(b, c), q = cross(c, a);
    const auto isWithin = [f](double value) {
        return value >= std::min(f, 0.0) && value <= std::max(f, 0.0);
    };
    return isWithin(p) && isWithin(q);
}
} // namespace

FixedRect Moved(const FixedRect& rect, ZVFixedPoint way) {
    return {Sum(rect.top, way.v), Sum(rect.left, way.h), Sum(rect.bottom, way.v), Sum(rect.right, way.h)};
}

FixedRect Grown(const FixedRect& rect, Fixed margin) {
    return {Difference(rect.top, margin), Difference(rect.left, margin), Sum(rect.bottom, margin),
            Sum(rect.right, margin)};
}

FixedRect United(const FixedRect& first, const FixedRect& second) {
    return {std::min(first.top, second.top), std::min(first.left, second.left),
            std::max(first.bottom, second.bottom), std::max(first.right, second.right)};
}

FixedRect BoundsOf(const Quad& quad) {
    const auto [top, bottom] = std::minmax({quad[0].v, quad[1].v, quad[2].v, quad[3].v});
    const auto [left, right] = std::minmax({quad[0].h, quad[1].h, quad[2].h, quad[3].h});
    return {top, left, bottom, right};
}

Quad CornersOf(const FixedRect& rect) {
    return {
        {{rect.bottom, rect.left}, {rect.top, rect.left}, {rect.top, rect.right}, {rect.bottom, rect.right}}};
}

ZVFixedPoint Turned(ZVFixedPoint point, ZVFixedPoint centre, double angle) {
    const double cosine = std::cos(angle), sine = std::sin(angle);
    const ZVFixedPoint way = point - centre;
    return {Sum(centre.v, way.v * cosine, way.h * -sine), Sum(centre.h, way.h * cosine, way.v * sine)};
}

ZVFixedPoint PointAtAngle(ZVFixedPoint point, double distance, double angle) {
    return {Sum(point.v, -distance * std::sin(angle)), Sum(point.h, distance * std::cos(angle))};
}

ZVFixedPoint FootOfPerpendicular(ZVFixedPoint a, ZVFixedPoint b, ZVFixedPoint point) {
    const ZVFixedPoint line = b - a, way = point - a;
    const double square = double(line.v) * line.v + double(line.h) * line.h;
    const double along = square > 0 ? (double(way.v) * line.v + double(way.h) * line.h) / square : 0;
    return {Sum(a.v, along * line.v), Sum(a.h, along * line.h)};
}

// From the top down, so that only segments which share rows are compared.
int32_t CountSelfCrossings(std::span<const ZVFixedPoint> points) {
    std::vector<Segment> segments;
    for (size_t i = 1; i < points.size(); ++i) segments.push_back({points[i - 1], points[i]});
    std::ranges::sort(segments, {}, &Segment::Top);
    int32_t crossings = 0;
    for (size_t i = 0; i < segments.size(); ++i)
        for (size_t k = i + 1; k < segments.size() && segments[k].Top() <= segments[i].Bottom(); ++k)
            crossings += PolylineSegmentsCross(segments[i], segments[k]);
    return crossings;
}

double TurnOf(const CurveTextData& record, const CurveCharacter& character) {
    return record.curveFlags & kCurveVertical || character.angle == kNotPlaced ? 0 : Radians(character.angle);
}

Quad GetGlyphQuad(const CurveTextData& record, const CurveCharacter& character, const FixedRect& box) {
    Quad quad = CornersOf(box);
    for (ZVFixedPoint& corner : quad)
        corner = Turned(corner, character.center, TurnOf(record, character)) + record.refOrigin;
    return quad;
}

ZVFixedPoint ToGlyphSpace(const CurveTextData& record, const CurveCharacter& character, ZVFixedPoint point) {
    return Turned(point - record.refOrigin, character.center, -TurnOf(record, character));
}

} // namespace pathtext
