// Records of polylines, polygons and rectangles.
#include "TOOLPROJ/IMPORT/Objects/Shapes.h"
#include "TOOLPROJ/IMPORT/Records/StdMap.h"
#include "TOOLPROJ/kits/handles/Exceptions.h"

namespace import {
namespace {
size_t PointAt(size_t index) {
    return Record::kPayload + index * sizeof(StreamPoint);
}

FixedPoints MapPoints(const CGdsf& reader, const Record& record) {
    FixedPoints points(record.PointCount());
    for (size_t i = 0; i < points.size(); ++i)
        points[i] = DoublePointToFixed(reader.MapImportPoint(record.Point(PointAt(i))));
    return points;
}

// Long lists lose the points that don't show.
FixedPoints ApplyPointReduction(FixedPoints points) {
    constexpr size_t kMostKept = 2000;
    constexpr double kTolerance = 0.1;
    if (points.size() <= kMostKept) return points;
    OwnedBlock<PointList> list;
    if (list.Allocate(int64_t(PointListSize(int32_t(points.size())))) != kNoError)
        throw zv::ZvBadAllocException();
    list->count = int32_t(points.size());
    std::ranges::copy(points, list->points);
    Block<PointList> reduced = list.Release();
    const Status status = host->ReducePointList(&reduced, 1, -1, 0.7, kTolerance);
    list.Reset(reduced);
    if (status == kNoError) points.assign(list->points, list->points + list->count);
    return points;
}

void HandlePolyline(CImport& importer, const Record& record) {
    const FixedPoints points = ApplyPointReduction(MapPoints(importer, record));
    if (!points.empty()) importer.AddObject(obj::CPolygonObj(points), AttributeKind::kLine);
}

void HandlePolygon(CImport& importer, const Record& record) {
    FixedPoints points = ApplyPointReduction(MapPoints(importer, record));
    obj::CPolygonObj::ClosePath(points);
    if (!points.empty()) importer.AddObject(obj::CPolygonObj(points), AttributeKind::kFillAndEdge);
}

void HandleDisjointPolyline(CImport& importer, const Record& record) {
    const FixedPoints points = MapPoints(importer, record);
    obj::CObjBase lines;
    for (size_t i = 0; i + 1 < points.size(); i += 2)
        if (!IsSamePoint(points[i], points[i + 1])) lines.AddToGroup(obj::CLineObj(points[i], points[i + 1]));
    importer.AddObject(lines, AttributeKind::kLine);
}

bool Closes(int16_t edgeFlag) {
    return edgeFlag == kCloseInvisible || edgeFlag == kCloseVisible;
}

// Points after the last one that closes make no area.
obj::CObjBase MakeAreas(const FixedPoints& points, const std::vector<int16_t>& flags) {
    obj::CObjBase areas;
    FixedPoints polygon;
    for (size_t i = 0; i < points.size(); ++i) {
        polygon.push_back(points[i]);
        if (!Closes(flags[i])) continue;
        if (polygon.size() >= 3) {
            polygon.push_back(polygon.front());
            areas.AddToGroup(obj::CPolygonObj(polygon));
        }
        polygon.clear();
    }
    return areas;
}

// A polyline for each run of visible edges. The last point closes its polygon in any case.
obj::CObjBase MakeEdges(const FixedPoints& points, std::vector<int16_t> flags) {
    if (flags.back() == kEdgeVisible) flags.back() = kCloseVisible;
    if (flags.back() == kEdgeInvisible) flags.back() = kCloseInvisible;
    obj::CObjBase edges;
    FixedPoints run;
    size_t first = 0; // of the polygon
    for (size_t i = 0; i < points.size(); ++i) {
        const int16_t flag = flags[i];
        if (flag < kEdgeInvisible || flag > kCloseVisible) continue;
        run.push_back(points[i]);
        if (flag == kEdgeVisible) continue;
        if (flag == kCloseVisible) run.push_back(points[first]);
        if (run.size() > 1) edges.AddToGroup(obj::CPolygonObj(run));
        run.clear();
        if (Closes(flag)) first = i + 1;
    }
    return edges;
}

void HandlePolygonSet(CImport& importer, const Record& record) {
    const FixedPoints points = MapPoints(importer, record);
    if (points.empty()) return;
    std::vector<int16_t> flags(points.size());
    for (size_t i = 0; i < flags.size(); ++i)
        flags[i] = record.Int16(PointAt(i) + offsetof(StreamPoint, edgeFlag));
    const CPicture& picture = importer.Picture();
    const int32_t style = picture.fill.interiorStyle;
    obj::CObjBase areas, edges;
    if (style != kInteriorEmpty) areas = MakeAreas(points, flags);
    if (style != kInteriorHollow && picture.edge.visible) edges = MakeEdges(points, flags);
    importer.AddPolygonSet(areas, edges);
}

// Within a text block it is the box of the last frame.
void HandleRectangle(CImport& importer, const Record& record) {
    const FixedRect rect = DoubleRectToFixed(NormalizeDoubleRect(importer.MapImportRect(record.Corners())));
    std::vector<obj::CTextObj>& frames = importer.Picture().openText.frames;
    if (!importer.state.Has(CImportState::TextBlockOpen))
        importer.AddObject(obj::CreateRectObject(rect), AttributeKind::kFillAndEdge);
    else if (!frames.empty())
        frames.back().frameBox = rect;
}

constexpr RecordEntry kEntries[] = {
    {kPolyline, HandlePolyline},   {kDisjointPolyline, HandleDisjointPolyline},
    {kPolygon, HandlePolygon},     {kPolygonSet, HandlePolygonSet},
    {kRectangle, HandleRectangle},
};
} // namespace

const RecordEntries kLineAndAreaRecords = kEntries;

} // namespace import
