#include "TOOLPROJ/Knife/Engine/PathEngine.h"

#include "TOOLPROJ/Knife/Engine/Classification.h"
#include "TOOLPROJ/Knife/Engine/Results.h"

#include <new>

namespace knife {

namespace {

// The faces of edges that bound an area, and so come to each node in pairs.
Subdivision SubdivideBoundary(const Graph& graph, const std::vector<int>& edges, InternalCode ifOdd) {
    Subdivision boundary = SelectEdges(graph, edges);
    if (CountOddNodes(boundary) != 0) SetEngineError(ifOdd);
    BuildRegions(graph, boundary);
    return boundary;
}

EdgeCodes ClassifyAllPaths(const Graph& graph) {
    EdgeCodes codes;
    for (int path = 0; path < graph.pathCount; ++path) {
        const auto edges = graph.EdgesWhere([&](int edge) { return graph.CoverOf(edge, path).isBoundary; });
        codes.push_back(ClassifyPathEdges(graph, SubdivideBoundary(graph, edges, kOddNodeInPath), path));
    }
    ResolveInsideOutside(graph, codes);
    return codes;
}

EngineResult RunIntersectStages(const Graph& graph, std::span<const BezierPathSet> paths) {
    const EdgeCodes codes = ClassifyAllPaths(graph);
    const Subdivision common = SubdivideBoundary(graph, ApplyIntersectRule(graph, codes), kOddNodeInResult);
    return {.paths = BuildResultPaths({graph, codes, common, paths}, Operation::kIntersect)};
}

Contact FindContact(const Graph& graph, const EdgeCodes& codes) {
    for (int edge = 0; edge < graph.EdgeCount(); ++edge)
        if (AnyPathHas(codes, edge, -kOnOpenPath) && AnyPathHas(codes, edge, kOffPath))
            return Contact::kEntering;

    constexpr int kNobody = -1;
    std::vector<int> pathAt(graph.nodes.size(), kNobody);
    for (int path = 0; path < graph.pathCount; ++path)
        for (int edge = 0; edge < graph.EdgeCount(); ++edge) {
            if (!IsHeld(codes[path][edge])) continue;
            for (const int node : graph.edges[edge].nodes) {
                if (pathAt[node] != kNobody && pathAt[node] != path) return Contact::kMeeting;
                pathAt[node] = path;
            }
        }
    return Contact::kApart;
}

EngineResult RunSplitStages(const Graph& graph, std::span<const BezierPathSet> paths) {
    const EdgeCodes codes = ClassifyAllPaths(graph);
    Subdivision all = SelectEdges(graph, graph.EdgesWhere([](int) { return true; }));
    BuildRegions(graph, all);
    return {.paths = BuildResultPaths({graph, codes, all, paths}, Operation::kSplit),
            .contact = FindContact(graph, codes)};
}

EngineCode ResultCodeOf(int code) {
    if (code == kOddNodeInPath || code == kOddNodeInResult) return kBoundaryNotClosed;
    return code >= kNoDirectionAtNode ? kInternalFailure : static_cast<EngineCode>(code);
}

EngineResult RunOperation(Operation operation, std::span<const BezierPathSet> paths) try {
    const Graph graph = BuildGraph(PrepareEngineInput(operation, paths), static_cast<int>(paths.size()));
    EngineResult result =
        operation == Operation::kSplit ? RunSplitStages(graph, paths) : RunIntersectStages(graph, paths);
    if (result.paths.empty()) result.code = kEmptyResult;
    return result;
} catch (const EngineError& error) {
    return {ResultCodeOf(error.code)};
} catch (const std::bad_alloc&) {
    return {kEngineOutOfMemory};
}

} // namespace

EngineResult IntersectPaths(std::span<const BezierPathSet> paths) {
    return paths.size() == 1 ? EngineResult{kSinglePath} : RunOperation(Operation::kIntersect, paths);
}

EngineResult SplitPaths(std::span<const BezierPathSet> paths) {
    return RunOperation(Operation::kSplit, paths);
}

} // namespace knife
