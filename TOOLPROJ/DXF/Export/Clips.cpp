#include "TOOLPROJ/DXF/Export/Clips.h"

#include "TOOLPROJ/DXF/Export/Writer.h"

#include <algorithm>
#include <iterator>
#include <polyclipping/clipper.hpp>

namespace {
namespace clip = ClipperLib;

clip::Paths ToUnits(const std::vector<PagePolygon>& polygons) {
    clip::Paths paths;
    for (const PagePolygon& polygon : polygons) {
        clip::Path& path = paths.emplace_back();
        for (const auto [v, h] : polygon) path.emplace_back(h, v);
    }
    return paths;
}

std::vector<PagePolygon> ToPolygons(const clip::Paths& paths) {
    std::vector<PagePolygon> polygons;
    for (const clip::Path& path : paths) {
        PagePolygon& polygon = polygons.emplace_back();
        for (const clip::IntPoint& point : path) polygon.push_back({Fixed(point.Y), Fixed(point.X)});
    }
    return polygons;
}

clip::Paths Cut(const clip::Paths& pieces, const clip::Paths& inside, bool areAreas) {
    clip::Clipper clipper;
    clipper.AddPaths(pieces, clip::ptSubject, areAreas);
    clipper.AddPaths(inside, clip::ptClip, true);
    clip::PolyTree tree;
    clipper.Execute(clip::ctIntersection, tree, clip::pftEvenOdd, clip::pftNonZero);
    clip::Paths cut;
    areAreas ? clip::ClosedPathsFromPolyTree(tree, cut) : clip::OpenPathsFromPolyTree(tree, cut);
    return cut;
}
} // namespace

int32_t DxfBeginClipProc() {
    dxfWriter.clips.emplace_back();
    return 1;
}

int32_t DxfEndClipProc() {
    if (IsClipped()) dxfWriter.clips.pop_back();
    return 1;
}

void AddToClip(const std::vector<PagePolygon>& parts) {
    if (!IsClipped()) return;
    clip::Paths simple; // their holes run the other way round
    clip::SimplifyPolygons(ToUnits(parts), simple, clip::pftEvenOdd);
    std::ranges::move(ToPolygons(simple), std::back_inserter(dxfWriter.clips.back()));
}

bool IsClipped() {
    return !dxfWriter.clips.empty();
}

std::vector<PagePolygon> CutToClips(const std::vector<PagePolygon>& parts, bool areAreas) {
    clip::Paths pieces = ToUnits(parts);
    for (const std::vector<PagePolygon>& inside : dxfWriter.clips)
        pieces = Cut(pieces, ToUnits(inside), areAreas);
    if (areAreas)
        for (clip::Path& piece : pieces) piece.push_back(piece.front());
    return ToPolygons(pieces);
}
