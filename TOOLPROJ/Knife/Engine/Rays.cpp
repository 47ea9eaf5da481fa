#include "TOOLPROJ/Knife/Engine/Rays.h"

#include "TOOLPROJ/Knife/Curves/CubicRoots.h"

#include <limits>

namespace knife {

namespace {

constexpr double kOnLevel = 1e-10; // as a part of the largest coordinate, or of 1

std::vector<Box> BoxesOf(const Graph& graph, const std::vector<int>& edges) {
    std::vector<Box> boxes;
    boxes.reserve(edges.size());
    for (const int edge : edges) boxes.push_back(graph.BoxOf(edge));
    return boxes;
}

// Where one coordinate of a curve has a value.
CubicRoots FindLevelCrossings(const Cubic& curve, Axis axis, double level) {
    ControlValues values = Coordinates(curve, axis);
    const double tolerance = kOnLevel * std::max(1.0, LargestMagnitude(values));
    for (double& value : values) value -= level;
    return FindSnappedRoots(values, tolerance);
}

// Whether a ray crosses an edge, which is monotone.
bool RayHit(const Ray& ray, const Cubic& curve) {
    const Axis along = ray.isVertical ? &Point::y : &Point::x,
               across = ray.isVertical ? &Point::x : &Point::y;
    const double level = ray.origin.*across, start = ray.origin.*along;
    if ((curve[0].*across <= level) == (curve[3].*across <= level)) return false;
    if (curve[0].*along > start && curve[3].*along > start) return true;
    const CubicRoots roots = FindLevelCrossings(curve, across, level);
    return roots.Any() && Evaluate(curve, roots.First()).point.*along > start;
}

} // namespace

RayTargets::RayTargets(const Graph& all, std::span<const int> chosen)
    : graph(all), edges(chosen.begin(), chosen.end()), tree(BoxesOf(graph, edges)) {}

std::vector<int> RayTargets::CrossedBy(const Ray& ray) const {
    Box path{ray.origin, ray.origin};
    (ray.isVertical ? path.high.y : path.high.x) = std::numeric_limits<double>::infinity();
    std::vector<int> crossed;
    tree.ForEachTouching(path, [&](int index) {
        if (RayHit(ray, graph.CurveOf(Forwards(edges[index])))) crossed.push_back(edges[index]);
    });
    return crossed;
}

} // namespace knife
