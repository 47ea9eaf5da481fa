// What all kinds share: placing the faces in space and on the page.
#include "TOOLPROJ/Extrude/Database/ObjectDB.h"

#include "TOOLPROJ/Extrude/Database/EditObjectDB.h"
#include "TOOLPROJ/Extrude/Geometry/Bounds.h"

#include <algorithm>
#include <cmath>

namespace extrude {
// Newell's sum, which also serves corners that aren't convex.
template <class PointAt> static Vec3 NormalThrough(size_t count, PointAt pointAt) {
    Vec3 sum;
    for (size_t i = 0; i < count; ++i) {
        const Vec3 here = pointAt(i), next = pointAt((i + 1) % count);
        sum.x += (here.y - next.y) * (here.z + next.z);
        sum.y += (here.z - next.z) * (here.x + next.x);
        sum.z += (here.x - next.x) * (here.y + next.y);
    }
    return UnitVector(sum);
}

std::unique_ptr<CObjectDB> NewObjectDatabase(const ExtrudePath& path, const ExtrudedObjectRecord& header) {
    const int32_t flags = path.record.flags;
    std::unique_ptr<CObjectDB> database;
    if (flags & kPathEditBox)
        database = std::make_unique<CEditObjectDB>();
    else if (flags & kPathParallel)
        database = std::make_unique<CExtrudedObjectDB>();
    else if (flags & kPathPolyline)
        database = std::make_unique<CPolyLine3DDB>();
    else if (flags & kPathRevolved)
        database = std::make_unique<CSurfaceRevObjectDB>();
    return database && database->InitFromSetup(path, header) ? std::move(database) : nullptr;
}

bool CObjectDB::InitFromSetup(const ExtrudePath& path, const ExtrudedObjectRecord& header) {
    if (path.points.size() < 2) return false;
    record = path.record;
    profileSize = path.points.size();
    contourLengths = path.contourLengths;
    SetupObjVertices(path);
    SetupPolySurfaceInfo();
    TransformObjDatabase(header);
    return true;
}

void CObjectDB::SetupObjVertices(const ExtrudePath& path) {
    for (const Vec3& point : path.points) vertices.push_back({point, {}});
}

void CObjectDB::AddQuad(size_t a, size_t b, size_t c, size_t d, bool isHidden) {
    polygons.push_back({corners.size(), 4, kSides, isHidden});
    corners.insert(corners.end(), {a, b, c, d});
}

void CObjectDB::AddProfile(Surface surface, size_t firstVertex, bool isReversed) {
    polygons.push_back({corners.size(), profileSize, surface, false});
    for (size_t i = 0; i < profileSize; ++i)
        corners.push_back(firstVertex + (isReversed ? profileSize - 1 - i : i));
}

void CObjectDB::TransformObjDatabase(const ExtrudedObjectRecord& header) {
    view = header.view;
    material = header.material;
    light = header.light;
    const Vec3 size = view.size, scale = record.scale, place = record.translation;
    view.size = {size.x * scale.x, size.y * scale.y, size.z};
    view.offset = {2 * size.x * place.x, 2 * size.y * place.y, place.z};
    view.RebuildTransforms();
    for (DBVertex& vertex : vertices) {
        vertex.world = TransformPoint3D(vertex.model, view.modelToWorld);
        vertex.onPage = view.ScreenToHost(view.ProjectWorldPoint(vertex.world));
    }
    for (DBPolygon& polygon : polygons) {
        polygon.normal = NormalOf(polygon);
        polygon.isVisible = Dot3(polygon.normal, view.eye - vertices[corners[polygon.first]].world) < 0;
    }
    if (material.isFlat) PrepareFlatShading();
}

Vec3 CObjectDB::NormalOf(const DBPolygon& polygon) const {
    if (polygon.surface != kSides || polygon.count != 4) return NormalOfCap(polygon);
    const auto corner = [&](size_t i) { return vertices[corners[polygon.first + i]].world; };
    // On an axis of revolution two corners of a quad are one.
    Vec3 three[] = {corner(0), corner(1), corner(2)};
    if (three[1] == three[0]) three[1] = corner(2);
    if (three[2] == three[1]) three[2] = corner(3);
    return NormalThrough(3, [&](size_t i) { return three[i]; });
}

Vec3 CObjectDB::NormalOfCap(const DBPolygon& cap) const {
    return NormalThrough(cap.count, [&](size_t i) { return vertices[corners[cap.first + i]].world; });
}

// The caps of a parallel extrusion are those of the model's cube, however their outlines run.
Vec3 CExtrudedObjectDB::NormalOfCap(const DBPolygon& cap) const {
    constexpr Vec3 kFront[] = {{-1, -1, -1}, {1, -1, -1}, {1, 1, -1}},
                   kBack[] = {{-1, -1, 1}, {-1, 1, 1}, {1, 1, 1}};
    const Vec3* three = cap.surface == kFrontCap ? kFront : kBack;
    return NormalThrough(3, [&](size_t i) { return TransformPoint3D(three[i], view.modelToWorld); });
}

std::span<const size_t> CObjectDB::CornersOf(const DBPolygon& polygon) const {
    return {&corners[polygon.first], polygon.count};
}

std::vector<ZVFixedPoint> CObjectDB::PointsOf(const DBPolygon& polygon, bool repeatsFirst) const {
    std::vector<ZVFixedPoint> points;
    points.reserve(polygon.count + 1);
    for (const size_t corner : CornersOf(polygon)) points.push_back(vertices[corner].onPage);
    if (repeatsFirst) points.push_back(points.front());
    return points;
}

// What is no number counts as farthest, so that depths can always be sorted.
double CObjectDB::MaxZOf(const DBPolygon& polygon) const {
    double most = -HUGE_VAL;
    for (const size_t corner : CornersOf(polygon)) most = std::max(most, vertices[corner].world.z);
    return most;
}

double CObjectDB::GetObjMaxZInWorldCoords() const {
    double most = -HUGE_VAL;
    for (const DBVertex& vertex : vertices) most = std::max(most, vertex.world.z);
    return most;
}

std::optional<FixedRect> CObjectDB::Calc3DObjLongRect() const {
    std::vector<ZVFixedPoint> points;
    for (const DBPolygon& polygon : polygons)
        if (polygon.isVisible)
            for (const size_t corner : CornersOf(polygon)) points.push_back(vertices[corner].onPage);
    return points.empty() ? std::nullopt : std::optional(FixedPointBounds(points));
}
} // namespace extrude
