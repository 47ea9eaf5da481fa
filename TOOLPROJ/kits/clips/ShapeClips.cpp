#include "TOOLPROJ/kits/clips/ShapeClips.h"

#include "Platform/Polygons/Crossings.h"

#include <algorithm>
#include <iterator>
#include <numeric>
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

std::vector<PagePolygon> ToClosedPolygons(clip::Paths areas) {
    for (clip::Path& area : areas) area.push_back(area.front());
    return ToPolygons(areas);
}

clip::Paths Cut(const clip::Paths& pieces, const clip::Paths& inside, bool areAreas,
                clip::PolyFillType filling) {
    const clip::Paths near = polygons::Near(inside, pieces);
    clip::Paths all = pieces;
    all.insert(all.end(), near.begin(), near.end());
    if (polygons::AreTangled(all))
        return areAreas ? polygons::WithinBox(pieces, polygons::BoxAround(inside)) : pieces;
    clip::Clipper clipper;
    clipper.AddPaths(pieces, clip::ptSubject, areAreas);
    clipper.AddPaths(near, clip::ptClip, true);
    clip::PolyTree tree;
    clipper.Execute(clip::ctIntersection, tree, filling, clip::pftNonZero);
    clip::Paths cut;
    areAreas ? clip::ClosedPathsFromPolyTree(tree, cut) : clip::OpenPathsFromPolyTree(tree, cut);
    return cut;
}

// The clipper takes level lines on the edge of an area for inside, and upright ones for outside.
clip::Paths WithEdge(const clip::Paths& area) {
    constexpr double kEdge = kFixedOne / 1024.0;
    clip::ClipperOffset offset;
    offset.AddPaths(area, clip::jtMiter, clip::etClosedPolygon);
    clip::Paths wider;
    offset.Execute(wider, kEdge);
    return wider;
}
} // namespace

void ShapeClips::End() {
    if (AreThere()) clips.pop_back();
}

void ShapeClips::Add(const std::vector<PagePolygon>& parts, bool mayOverlap) {
    if (!AreThere()) return;
    const clip::Paths simple = // their holes run the other way round
        polygons::ClipOf(ToUnits(parts), mayOverlap ? clip::pftNonZero : clip::pftEvenOdd);
    std::ranges::move(ToPolygons(simple), std::back_inserter(clips.back().inside));
    std::ranges::move(ToPolygons(WithEdge(simple)), std::back_inserter(clips.back().reach));
}

std::vector<PagePolygon> ShapeClips::Cut(const std::vector<PagePolygon>& parts, bool areAreas,
                                         bool mayOverlap) const {
    const clip::PolyFillType filling = mayOverlap ? clip::pftNonZero : clip::pftEvenOdd;
    clip::Paths pieces = ToUnits(parts);
    for (const Clip& each : clips)
        pieces = ::Cut(pieces, ToUnits(areAreas ? each.inside : each.reach), areAreas, filling);
    return areAreas ? ToClosedPolygons(std::move(pieces)) : ToPolygons(pieces);
}

std::optional<std::vector<PagePolygon>> UniteOverlapping(const std::vector<PagePolygon>& parts) {
    constexpr double kUnseen = 0.01 * kFixedOne * kFixedOne; // square points
    const auto areaOf = [](const clip::Paths& paths) {
        return std::accumulate(paths.begin(), paths.end(), 0.0,
                               [](double sum, const clip::Path& path) { return sum + clip::Area(path); });
    };
    const clip::Paths whole = ToUnits(parts);
    if (polygons::AreTangled(whole)) return std::nullopt;
    clip::Paths united = polygons::Simplified(whole, clip::pftNonZero);
    const clip::Paths apart = polygons::Simplified(whole, clip::pftEvenOdd);
    if (areaOf(united) - areaOf(apart) < kUnseen) return std::nullopt;
    return ToClosedPolygons(std::move(united));
}
