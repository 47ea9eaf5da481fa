#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Arcs.h"
#include "TOOLPROJ/DXF/Import/Curves.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Import/Entities.h"
#include "TOOLPROJ/DXF/Import/Objects.h"
#include "TOOLPROJ/DXF/Import/Tables.h"
#include "TOOLPROJ/kits/drafting/Points.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <optional>

namespace {
constexpr int16_t kClosed = 1, kCurveFit = 2, kSplineFit = 4, k3D = 8;
constexpr int16_t kFittedVertex = 8;
constexpr int16_t kMesh = 16 | 32 | 64; // 128 only says how dashes go round corners

// A bulge is the tangent of a quarter of the segment's angle; positive ones turn counter-clockwise.
constexpr double kAlmostStraight = 1000 / 65536.0;

Fixed PageWidth(double width) {
    const Fixed points = width == 0 ? kDxfThinLine : DxfLengthToPage(width);
    return points == 0 ? kDxfThinLine : points;
}

// The mean of the two widths of an entity.
Fixed WidthOf(const DxfEntity& entity, Fixed otherwise) {
    const Fixed start = entity.Has(40) ? PageWidth(entity.Real(40, 0) * entity.InsertScale()) : otherwise;
    const Fixed end = entity.Has(41) ? PageWidth(entity.Real(41, 0) * entity.InsertScale()) : otherwise;
    return start / 2 + end / 2;
}

struct Polyline {
    int16_t flags, color;
    Fixed width;
    std::vector<DxfVertex> vertices;

    bool IsClosed() const { return flags & kClosed; }
};

DxfVertex ReadDxfVertex(const DxfEntity& header, const Polyline& polyline, int16_t flagsBefore) {
    DxfEntity entity(header.transform, false);
    if (entity.extrusion.z == 1) entity.extrusion = header.extrusion;
    DxfVertex vertex{};
    vertex.flags = entity.Integer(70, flagsBefore);
    vertex.color = entity.Has(62) ? entity.Color() : polyline.color;
    vertex.width = WidthOf(entity, polyline.width);
    vertex.bulge = entity.Real(42, 0);
    vertex.place = entity.Point(10);
    vertex.extrusion = entity.extrusion;
    vertex.point = entity.ToPage(vertex.place);
    return vertex;
}

std::vector<DxfVertex> ReadVertices(const DxfEntity& header, const Polyline& polyline) {
    std::vector<DxfVertex> vertices;
    std::string name(ReadDxfValue());
    for (; name == "VERTEX"; name = ReadDxfValue())
        vertices.push_back(
            ReadDxfVertex(header, polyline, vertices.empty() ? int16_t(0) : vertices.back().flags));
    if (name != "SEQEND") throw DxfFailure{kBadDxfData};
    SkipDxfEntity();
    return vertices;
}

void SkipDxfPolylineMesh() {
    while (ReadDxfValue() != "SEQEND") SkipDxfEntity();
    SkipDxfEntity();
}

ObjectRef MakeDxfBulgeArc(const DxfEntity& entity, const DxfVertex& from, const DxfVertex& to) {
    const double b = from.bulge;
    const double dx = to.place.x - from.place.x, dy = to.place.y - from.place.y;
    const double aside = (1 - b * b) / (4 * b); // of the centre, times the chord
    const DxfVector centre{(from.place.x + to.place.x) / 2 - aside * dy,
                           (from.place.y + to.place.y) / 2 + aside * dx, from.place.z};
    const double x = from.place.x - centre.x, y = from.place.y - centre.y;
    return MakeDxfArc({DxfCircleOf(entity, centre, std::hypot(x, y)), std::atan2(y, x), 4 * std::atan(b)},
                      from.color, from.width);
}

ObjectRef MakeDxfSegmentLine(const DxfVertex& from, const DxfVertex& to, int16_t color) {
    const ObjectRef line = NewDxfLine(from.point, to.point);
    ApplyDxfPen(line, color, from.width);
    return line;
}

void AddSegments(const DxfEntity& entity, const Polyline& polyline, DxfObjects& objects) {
    const auto& vertices = polyline.vertices;
    const auto add = [&](const DxfVertex& from, const DxfVertex& to, double straight) {
        if (from.point.v == to.point.v && from.point.h == to.point.h) return;
        objects.push_back(std::abs(from.bulge) > straight ? MakeDxfBulgeArc(entity, from, to)
                                                          : MakeDxfSegmentLine(from, to, polyline.color));
    };
    for (size_t index = 0; index + 1 < vertices.size(); ++index)
        add(vertices[index], vertices[index + 1], kAlmostStraight);
    if (polyline.IsClosed()) add(vertices.back(), vertices.front(), 0);
}

// Two half circles make a ring, or a disc when the line is wide enough to fill it.
ObjectRef MakeRing(const DxfEntity& entity, const Polyline& polyline) {
    const DxfVector &a = polyline.vertices[0].place, &b = polyline.vertices[1].place;
    const DxfVector centre{(a.x + b.x) / 2, (a.y + b.y) / 2, a.z};
    DxfEllipse circle = DxfCircleOf(entity, centre, std::hypot(b.x - a.x, b.y - a.y) / 2);
    const Fixed width = polyline.vertices[0].width;
    const Fixed radius = DxfLengthToPage(std::hypot(circle.u.x, circle.u.y));
    constexpr Fixed kInvisibleHole = kFixedOne / 16;
    if (radius == 0 || width / 2 < radius - kInvisibleHole)
        return MakeDxfOval(circle, polyline.vertices[0].color, width);
    const double outer = 1 + width / 2.0 / radius;
    for (DxfVector* axis : {&circle.u, &circle.v}) *axis = {axis->x * outer, axis->y * outer, 0};
    const ObjectRef disc = MakeDxfOval(circle, polyline.vertices[0].color, 0);
    ApplyDxfFill(disc, polyline.vertices[0].color);
    return disc;
}

// Thick short lines of two vertices, the second with a bulge of 1, are dots. Thin closed ones are half of a
// circle and the line across it.
std::optional<ObjectRef> MakeDxfDotRect(const Polyline& polyline) {
    using namespace drafting;
    const ZVFixedPoint &a = polyline.vertices[0].point, &b = polyline.vertices[1].point;
    const auto [dv, dh] = b - a;
    if (polyline.IsClosed() && polyline.width <= std::hypot(double(dh), double(dv)) / 4) return {};
    if (polyline.width <= dh >> 2 && polyline.width <= dv >> 2) return {};
    FixedRect frame;
    const bool isFilled = dv != 0;
    if (!isFilled) {
        const Fixed radius = Gap(a.h, b.h) / 2;
        const ZVFixedPoint centre{a.v, a.h + dh / 2}, reach{radius, radius};
        frame = RectFromPoints(centre - reach, centre + reach);
    } else if (dh >> 1 != 0) {
        frame = RectFromPoints(a - ZVFixedPoint{dv, dv}, b + ZVFixedPoint{dv, dv});
    } else {
        return {};
    }
    const ObjectRef dot = NewObjectOfKind(kObjKindOval);
    host->SetObjectFrame(dot, &frame);
    ApplyDxfPen(dot, polyline.color, isFilled ? kDxfThinLine : polyline.width);
    if (isFilled) ApplyDxfFill(dot, polyline.color);
    return dot;
}

// One object for two vertices that stand for something round.
std::optional<ObjectRef> MakeRoundOne(const DxfEntity& entity, const Polyline& polyline) {
    if (polyline.vertices.size() != 2) return {};
    const double first = polyline.vertices[0].bulge, second = polyline.vertices[1].bulge;
    if (first == 0 && second == 1) return MakeDxfDotRect(polyline);
    if (polyline.IsClosed() && first == second && std::abs(first) == 1) return MakeRing(entity, polyline);
    return {};
}

ObjectRef MakeDxfPolygon(const Polyline& polyline) {
    std::vector<ZVFixedPoint> points;
    // The control points of a spline lie beside the line, where the file has that too.
    const bool hasFitted = std::ranges::any_of(
        polyline.vertices, [](const DxfVertex& vertex) { return vertex.flags & kFittedVertex; });
    for (const DxfVertex& vertex : polyline.vertices)
        if (!hasFitted || vertex.flags & kFittedVertex) points.push_back(vertex.point);
    const bool endsAtStart = points.front().v == points.back().v && points.front().h == points.back().h;
    if (polyline.IsClosed() && !endsAtStart) points.push_back(points.front());
    return NewDxfPath(kObjKindPolygon, points);
}

void AddPath(const Polyline& polyline, DxfObjects& objects) {
    const std::vector<DxfVertex>& vertices = polyline.vertices;
    ObjectRef path = kNoObject;
    if (vertices.size() == 2)
        path = NewDxfLine(vertices[0].point, vertices[1].point);
    else if (polyline.flags & (kSplineFit | kCurveFit))
        path = polyline.flags & kSplineFit ? FitDxfSplinePolyline(vertices, polyline.IsClosed())
                                           : FitDxfCurvePolyline(vertices);
    if (path == kNoObject) path = MakeDxfPolygon(polyline);
    ApplyDxfPen(path, vertices[0].color, vertices[0].width);
    objects.push_back(path);
}
} // namespace

void ReadDxfPolyline(const DxfBlockTransform* transform, DxfObjects& objects) {
    DxfEntity entity(transform);
    Polyline polyline{entity.Integer(70, 0), entity.Color(), WidthOf(entity, kDxfThinLine), {}};
    if (polyline.flags & (k3D | kMesh)) dxfDrawing.has3DObjects = true;
    if (polyline.flags & kMesh) {
        SkipDxfPolylineMesh();
        return;
    }
    polyline.vertices = ReadVertices(entity, polyline);
    const auto& vertices = polyline.vertices;
    if (vertices.size() < 2) return;
    entity.extrusion = vertices[0].extrusion;
    if (const auto round = MakeRoundOne(entity, polyline))
        objects.push_back(*round);
    else if (std::ranges::any_of(vertices, [](const DxfVertex& vertex) { return vertex.bulge != 0; }))
        AddSegments(entity, polyline, objects);
    else
        AddPath(polyline, objects);
    ApplyDxfLineType(objects, entity);
}
