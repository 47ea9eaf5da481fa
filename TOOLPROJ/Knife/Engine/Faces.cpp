// Traces the faces between selected edges.
#include "TOOLPROJ/Knife/Engine/Subdivision.h"

namespace knife {

namespace {

// The edges of each component.
Buckets LabelComponents(const Graph& graph, const Subdivision& selected) {
    constexpr int kUnlabelled = -1;
    std::vector<int> labels(graph.nodes.size(), kUnlabelled), waiting;
    int count = 0;
    const auto reach = [&](int node) {
        if (labels[node] != kUnlabelled) return;
        labels[node] = count;
        waiting.push_back(node);
    };
    for (int first = 0; first < std::ssize(labels); ++first) {
        if (labels[first] != kUnlabelled || selected.leaving[first].empty()) continue;
        for (reach(first); !waiting.empty();) {
            const int node = waiting.back();
            waiting.pop_back();
            for (const Run run : selected.leaving[node]) reach(graph.EndNode(run));
        }
        ++count;
    }
    const auto fill = [&](auto put) {
        for (const int edge : selected.edges) put(labels[graph.edges[edge].nodes[0]], edge);
    };
    return {count, fill};
}

// The run that follows each one in a walk: the next one clockwise from the way back.
std::vector<Run> LinkRuns(const Graph& graph, const Subdivision& selected) {
    std::vector<Run> next(2 * graph.edges.size());
    for (int node = 0; node < selected.leaving.Count(); ++node) {
        const std::span<const Run> runs = selected.leaving[node];
        for (size_t i = 0; i < runs.size(); ++i)
            next[Opposite(runs[i])] = runs[i + 1 == runs.size() ? 0 : i + 1];
    }
    return next;
}

void TraceFace(const Graph& graph, Subdivision& selected, const std::vector<Run>& next, Run first,
               int component) {
    const int index = static_cast<int>(selected.faces.size());
    Face& face = selected.faces.emplace_back(Face{component, static_cast<int>(selected.walks.size()), 0, 0});
    Run run = first;
    do {
        if (selected.faceOf[run] != kNoFace) SetEngineError(kSideTracedTwice);
        selected.faceOf[run] = index;
        selected.walks.push_back(run);
        ++face.runCount;
        run = next[run];
    } while (run != first);

    const Point origin = graph.StartPoint(first);
    for (const Run side : selected.WalkOf(index))
        if (selected.faceOf[Opposite(side)] != index) face.area += EdgeAreaTerm(graph.CurveOf(side), origin);

    if (!face.IsOuter()) return;
    if (selected.outerFaces[component] != kNoFace) SetEngineError(kTwoOuterFaces);
    selected.outerFaces[component] = index;
}

void TraceFaces(const Graph& graph, Subdivision& selected) {
    const std::vector<Run> next = LinkRuns(graph, selected);
    const int count = selected.components.Count();
    selected.faceOf.assign(next.size(), kNoFace);
    selected.outerFaces.assign(count, kNoFace);
    selected.walks.reserve(2 * selected.edges.size());
    for (int component = 0; component < count; ++component) {
        for (const int edge : selected.components[component])
            for (const Run run : {Forwards(edge), Backwards(edge)})
                if (selected.faceOf[run] == kNoFace) TraceFace(graph, selected, next, run, component);
        if (selected.outerFaces[component] == kNoFace) SetEngineError(kNoOuterFace);
    }
    // Euler's formula fails when a crossing was missed or edges are out of order; the faces are nonsense
    // then.
    int nodeCount = 0;
    for (int node = 0; node < selected.leaving.Count(); ++node) nodeCount += !selected.leaving[node].empty();
    if (nodeCount - std::ssize(selected.edges) + std::ssize(selected.faces) != 2 * count)
        SetEngineError(kGraphNotPlanar);
}

} // namespace

Subdivision SelectEdges(const Graph& graph, std::vector<int> edges) {
    Buckets leaving(static_cast<int>(graph.nodes.size()), [&](auto put) {
        for (const int edge : edges)
            for (const Run run : {Forwards(edge), Backwards(edge)}) put(graph.StartNode(run), run);
    });
    return {std::move(edges), std::move(leaving)};
}

int CountOddNodes(const Subdivision& selected) {
    int count = 0;
    for (int node = 0; node < selected.leaving.Count(); ++node)
        count += selected.leaving[node].size() % 2 != 0;
    return count;
}

void BuildRegions(const Graph& graph, Subdivision& selected) {
    SortEdgesAtNodes(graph, selected);
    selected.components = LabelComponents(graph, selected);
    TraceFaces(graph, selected);
    NestFaces(graph, selected);
}

} // namespace knife
