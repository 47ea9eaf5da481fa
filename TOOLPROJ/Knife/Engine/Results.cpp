#include "TOOLPROJ/Knife/Engine/Results.h"

namespace knife {

namespace {

void AppendSubPath(BezierPathSet& path, const Graph& graph, std::span<const Run> runs) {
    if (path.points.empty()) path.points.reserve(4 * runs.size());
    for (const Run run : runs) {
        const Cubic curve = graph.CurveOf(run);
        path.points.insert(path.points.end(), curve.begin(), curve.end());
    }
    path.counts.push_back(static_cast<int32_t>(4 * runs.size()));
}

void AppendRegion(BezierPathSet& path, const ClassifiedGraph& from, const Region& region) {
    AppendSubPath(path, from.graph, from.subdivision.WalkOf(region.face));
    for (const int child : region.children) AppendSubPath(path, from.graph, from.subdivision.WalkOf(child));
}

std::span<const Region> BoundedRegions(const Subdivision& subdivision) {
    return std::span(subdivision.regions).subspan(1);
}

// The ids of the paths whose codes pass a test.
template <class Test> std::vector<int32_t> IdsWhere(const ClassifiedGraph& from, Test test) {
    std::vector<int32_t> ids;
    for (size_t path = 0; path < from.input.size(); ++path)
        if (test(from.codes[path])) ids.push_back(from.input[path].ids.front());
    return ids;
}

bool RegionInResult(const Subdivision& subdivision, const Region& region, const PathCodes& marks) {
    return HasAreaOnLeft(marks, subdivision.WalkOf(region.face).front());
}

bool IsOverlapEdge(const EdgeCodes& codes, int edge, const PathCodes& marks) {
    const auto has = [&](int code) { return AnyPathHas(codes, edge, code); };
    return (has(kOnDoubledPath) || has(-kOnDoubledPath)) && marks[edge] == 0 && !has(-kOffPath);
}

std::vector<BezierPathSet> BuildIntersection(const ClassifiedGraph& from) {
    const PathCodes marks = OrientBoundary(from.graph, from.subdivision);
    std::vector<BezierPathSet> result(1);
    BezierPathSet& common = result.front();
    for (const Region& region : BoundedRegions(from.subdivision))
        if (RegionInResult(from.subdivision, region, marks)) AppendRegion(common, from, region);
    for (int edge = 0; edge < from.graph.EdgeCount(); ++edge)
        if (IsOverlapEdge(from.codes, edge, marks))
            AppendSubPath(common, from.graph, std::array{Forwards(edge), Backwards(edge)});
    if (common.counts.empty()) return {};
    common.ids = IdsWhere(from, [](const PathCodes&) { return true; });
    return result;
}

// Whether a region is part of a path's area.
bool RegionContributes(const Subdivision& subdivision, const Region& region, const PathCodes& codes) {
    const auto isInPath = [&](int face) {
        return std::ranges::any_of(subdivision.WalkOf(face), [&](Run run) {
            return HasAreaOnLeft(codes, run) || codes[EdgeOf(run)] > kOnBoundary;
        });
    };
    return isInPath(region.face) || std::ranges::any_of(region.children, isInPath);
}

bool IsFreeEdge(const EdgeCodes& codes, int edge) {
    return !AnyPath(codes, edge, [](int8_t code) { return code >= -kOnBoundary; });
}

// Segments without length have left no edge, and break no chain. Where a path that runs along another leads
// on from its end, the chain of the first one ends.
bool ContinuesChain(const ClassifiedGraph& from, int first, int before, int edge) {
    const Graph& graph = from.graph;
    const bool follows = edge == before + 1 || graph.edges[edge].segment == graph.edges[before].segment + 1;
    const auto holdsAll = [&](const PathCodes& path) {
        return IsHeld(path[first]) && IsHeld(path[before]) && IsHeld(path[edge]);
    };
    return follows && graph.LeadsOnlyInto(before, edge) && std::ranges::any_of(from.codes, holdsAll);
}

BezierPathSet BuildChain(const ClassifiedGraph& from, std::span<const int> edges) {
    BezierPathSet chain;
    for (const int edge : edges) AppendSubPath(chain, from.graph, std::array{Forwards(edge)});
    chain.ids = IdsWhere(from, [&](const PathCodes& path) {
        return std::ranges::any_of(edges, [&](int edge) { return IsHeld(path[edge]); });
    });
    return chain;
}

std::vector<BezierPathSet> BuildPieces(const ClassifiedGraph& from) {
    std::vector<BezierPathSet> pieces;
    for (const Region& region : BoundedRegions(from.subdivision)) {
        auto ids = IdsWhere(
            from, [&](const PathCodes& path) { return RegionContributes(from.subdivision, region, path); });
        if (ids.empty()) continue;
        AppendRegion(pieces.emplace_back(), from, region);
        pieces.back().ids = std::move(ids);
    }
    const std::vector<int> free =
        from.graph.EdgesWhere([&](int edge) { return IsFreeEdge(from.codes, edge); });
    for (size_t first = 0, end = 1; first < free.size(); first = end++) {
        while (end < free.size() && ContinuesChain(from, free[first], free[end - 1], free[end])) ++end;
        pieces.push_back(BuildChain(from, std::span(free).subspan(first, end - first)));
    }
    return pieces;
}

} // namespace

std::vector<BezierPathSet> BuildResultPaths(const ClassifiedGraph& classified, Operation operation) {
    return operation == Operation::kSplit ? BuildPieces(classified) : BuildIntersection(classified);
}

} // namespace knife
