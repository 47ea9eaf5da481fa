#include "TOOLPROJ/kits/clips/ShapeClips.h"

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

clip::Paths Cut(const clip::Paths& pieces, const clip::Paths& inside, bool areAreas,
                clip::PolyFillType filling) {
    clip::Clipper clipper;
    clipper.AddPaths(pieces, clip::ptSubject, areAreas);
    clip::Paths reach = inside;
    if (!areAreas) {
        clip::ClipperOffset wider;
        wider.AddPaths(inside, clip::jtMiter, clip::etClosedPolygon);
        wider.Execute(reach, 512);
    }
    clipper.AddPaths(reach, clip::ptClip, true);
    clip::PolyTree tree;
    clipper.Execute(clip::ctIntersection, tree, filling, clip::pftNonZero);
    clip::Paths cut;
    areAreas ? clip::ClosedPathsFromPolyTree(tree, cut) : clip::OpenPathsFromPolyTree(tree, cut);
    return cut;
}
} // namespace

void ShapeClips::End() {
    if (AreThere()) clips.pop_back();
}

void ShapeClips::Add(const std::vector<PagePolygon>& parts, bool mayOverlap) {
    if (!AreThere()) return;
    clip::Paths simple; // their holes run the other way round
    clip::SimplifyPolygons(ToUnits(parts), simple, mayOverlap ? clip::pftNonZero : clip::pftEvenOdd);
    std::ranges::move(ToPolygons(simple), std::back_inserter(clips.back()));
}

std::vector<PagePolygon> ShapeClips::Cut(const std::vector<PagePolygon>& parts, bool areAreas,
                                         bool mayOverlap) const {
    const clip::PolyFillType filling = mayOverlap ? clip::pftNonZero : clip::pftEvenOdd;
    clip::Paths pieces = ToUnits(parts);
    for (const std::vector<PagePolygon>& inside : clips)
        pieces = ::Cut(pieces, ToUnits(inside), areAreas, filling);
    if (areAreas)
        for (clip::Path& piece : pieces) piece.push_back(piece.front());
    return ToPolygons(pieces);
}
