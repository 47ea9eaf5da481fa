#include "TOOLPROJ/Knife/Engine/Classification.h"

#include "TOOLPROJ/Knife/Engine/Rays.h"

#include <numbers>

namespace knife {

namespace {

constexpr double kSampleParameter = std::numbers::pi / 7; // where nothing is likely to lie exactly

// Goes through a component from a run that has the area on its left. Around each node, the area and what is
// outside it take turns.
void PropagateOrientation(const Graph& graph, const Subdivision& boundary, Run seed, PathCodes& codes) {
    codes[EdgeOf(seed)] = static_cast<int8_t>(DirectionOf(seed));
    std::vector<Run> waiting{seed}; // oriented runs, whose start node is to be looked at
    while (!waiting.empty()) {
        const Run known = waiting.back();
        waiting.pop_back();
        const std::span<const Run> runs = boundary.leaving[graph.StartNode(known)];
        const bool isOddPlace = (std::ranges::find(runs, known) - runs.begin()) % 2 != 0;
        bool hasAreaOnLeft = HasAreaOnLeft(codes, known) != isOddPlace;
        for (const Run run : runs) {
            if (codes[EdgeOf(run)] == 0) {
                codes[EdgeOf(run)] = static_cast<int8_t>(DirectionOf(hasAreaOnLeft ? run : Opposite(run)));
                waiting.push_back(Opposite(run));
            }
            hasAreaOnLeft = !hasAreaOnLeft;
        }
    }
}

bool EdgeInsidePath(const Graph& graph, int edge, const RayTargets& boundary) {
    const Cubic curve = graph.CurveOf(Forwards(edge));
    const Ray ray{Evaluate(curve, kSampleParameter).point,
                  std::abs(Chord(curve).y) <= std::abs(Chord(curve).x)};
    return boundary.CrossedBy(ray).size() % 2 != 0;
}

} // namespace

PathCodes OrientBoundary(const Graph& graph, const Subdivision& boundary) {
    PathCodes codes(graph.edges.size());
    for (const Region& region : boundary.regions) {
        const bool isArea =
            region.face != kNoFace && HasAreaOnLeft(codes, boundary.WalkOf(region.face).front());
        for (const int child : region.children) {
            const Run first = boundary.WalkOf(child).front();
            PropagateOrientation(graph, boundary, isArea ? first : Opposite(first), codes);
        }
    }
    return codes;
}

PathCodes ClassifyPathEdges(const Graph& graph, const Subdivision& boundary, int path) {
    PathCodes codes = OrientBoundary(graph, boundary);
    for (int edge = 0; edge < graph.EdgeCount(); ++edge)
        if (const Cover& cover = graph.CoverOf(edge, path); !cover.isBoundary)
            codes[edge] = !cover.isHeld ? kOffPath : cover.isHeldClosed ? kOnDoubledPath : kOnOpenPath;
    return codes;
}

void ResolveInsideOutside(const Graph& graph, EdgeCodes& codes) {
    for (PathCodes& path : codes) {
        const RayTargets boundary(graph, graph.EdgesWhere([&](int edge) { return IsBoundary(path[edge]); }));
        // Edges that follow each other with nothing between them lie on the same side: the longest is asked.
        for (int first = 0, end = 0; first < graph.EdgeCount(); first = end) {
            end = first + 1;
            if (IsBoundary(path[first])) continue;
            int longest = first;
            for (; end < graph.EdgeCount() && graph.LeadsOnlyInto(end - 1, end); ++end)
                if (SumNorm(graph.ChordOf(end)) > SumNorm(graph.ChordOf(longest))) longest = end;
            if (EdgeInsidePath(graph, longest, boundary)) continue;
            for (int edge = first; edge < end; ++edge) path[edge] = static_cast<int8_t>(-path[edge]);
        }
    }
}

std::vector<int> ApplyIntersectRule(const Graph& graph, const EdgeCodes& codes) {
    return graph.EdgesWhere([&](int edge) {
        const auto has = [&](int code) { return AnyPathHas(codes, edge, code); };
        return has(kOnBoundary) != has(-kOnBoundary) && !has(-kOffPath) && !has(-kOnDoubledPath);
    });
}

} // namespace knife
