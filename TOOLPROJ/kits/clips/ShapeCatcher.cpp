#include "TOOLPROJ/kits/clips/ShapeCatcher.h"

#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>

PagePolygon FlattenFinely(const PagePolygon& curve) {
    constexpr Fixed kTolerance = kFixedOne / 16; // a whole point would leave corners that everybody sees
    PagePolygon flat;
    for (size_t i = 0; i + 4 <= curve.size(); i += 4)
        host->FlattenBezier(
            &curve[i], kTolerance,
            [](Fixed h, Fixed v, void* data) {
                PagePolygon& points = *static_cast<PagePolygon*>(data);
                if (points.empty() || points.back().v != v || points.back().h != h) points.push_back({v, h});
            },
            &flat);
    return flat;
}

PagePolygon MovedAside(const PagePolygon& polygon, Fixed distance) {
    const OwnedBlock<PointList> moved(
        host->OffsetPolyline(polygon.data(), int32_t(polygon.size()), distance));
    return moved ? PagePolygon(moved->points, moved->points + moved->count) : PagePolygon();
}

std::vector<PagePolygon> ShapeCatcher::PolygonsOf(const CaughtPath& path) const {
    std::vector<PagePolygon> polygons = path.parts;
    if (path.isCurved) std::ranges::transform(polygons, polygons.begin(), flatten);
    return polygons;
}

std::vector<PagePolygon> ShapeCatcher::AreaOf(const CaughtPath& path) const {
    std::vector<PagePolygon> polygons = PolygonsOf(path);
    if (clips.AreThere()) return clips.Cut(polygons, true, path.mayOverlap);
    return path.mayOverlap ? UniteOverlapping(polygons).value_or(polygons) : polygons;
}

std::vector<PagePolygon> ShapeCatcher::LinesOf(const CaughtPath& path) const {
    return clips.Cut(PolygonsOf(path), false);
}

void ShapeCatcher::Catch(int32_t kind, CaughtPath path) {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    if (settings.lineStyle > kLastPlainLineStyle) kind &= ~kDrawFrame;
    if (settings.pathOffset) { // the line runs beside the path
        path.parts = PolygonsOf(path);
        path.isCurved = false;
        for (PagePolygon& part : path.parts) part = MovedAside(part, settings.pathOffset);
    }
    if (kind & kDrawClip)
        clips.Add(PolygonsOf(path), path.mayOverlap);
    else if (kind)
        write(kind, path);
}

template <bool isCurved>
int32_t ShapeCatcher::DrawPath(int32_t kind, const PathPoint* points, const int32_t* counts, int16_t parts) {
    const ViewSettings& settings = *hostGlobals->currentView->settings;
    CaughtPath path{{}, isCurved, settings.nonZeroWinding != 0};
    for (int16_t i = 0; i < parts; points += counts[i++]) {
        PagePolygon& part = path.parts.emplace_back(size_t(counts[i]));
        host->ConvertDoublePoints(points, counts[i], part.data());
        if (settings.hasMatrix) host->TransformPoints(part.data(), counts[i], &settings.matrix);
    }
    running->Catch(kind, std::move(path));
    return 0;
}

ShapeCatcher::ShapeCatcher(Write write, Flatten flatten)
    : savedProcs(*hostGlobals->currentView->drawProcs), write(write), flatten(flatten) {
    ViewDrawProcs* const procs = host->BeginCustomDrawing();
    if (!procs) return;
    running = this;
    procs->GetViewScale(&scaleH, &scaleV);
    procs->SetViewScale(kFixedOne, kFixedOne);
    procs->DrawViewPolygons = DrawPath<false>;
    procs->DrawViewCurves = DrawPath<true>;
    procs->ResetViewDrawing = hostGlobals->standardDrawProcs->ResetViewDrawing;
    procs->ResetViewPen = hostGlobals->standardDrawProcs->ResetViewPen;
    procs->BeginViewClip = [] {
        running->clips.Begin();
        return 1;
    };
    procs->SetViewClip = [] { return 1; };
    procs->EndViewClip = [] {
        running->clips.End();
        return 1;
    };
}

ShapeCatcher::~ShapeCatcher() {
    if (running != this) return;
    running = nullptr;
    host->EndCustomDrawing();
    *hostGlobals->currentView->drawProcs = savedProcs;
    savedProcs.SetViewScale(scaleH, scaleV);
}
