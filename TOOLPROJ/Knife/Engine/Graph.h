// The planar graph of all paths: nodes where segments end or cross, and the edges between them. Segments that
// run along each other share their edges.
#pragma once

#include "TOOLPROJ/Knife/Engine/Segments.h"

namespace knife {

// An edge in one of its directions: twice its index forwards, one more backwards.
using Run = int;
constexpr Run Forwards(int edge) {
    return 2 * edge;
}
constexpr Run Backwards(int edge) {
    return 2 * edge + 1;
}
constexpr Run Opposite(Run run) {
    return run ^ 1;
}
constexpr int EdgeOf(Run run) {
    return run / 2;
}
constexpr bool IsBackwards(Run run) {
    return run % 2 != 0;
}
constexpr int DirectionOf(Run run) {
    return IsBackwards(run) ? -1 : 1;
}

struct Node {
    Point point;
    int degree = 0;
};

struct Edge {
    std::array<int, 2> nodes;      // start and end
    std::array<Point, 2> tangents; // there, both forwards; of a curved edge, its handles
    int segment;                   // the first that runs along it
    bool isStraight;
};

// How the segments of one path lie on an edge.
struct Cover {
    bool isHeld = false;
    bool isHeldClosed = false; // by a closed sub-path
    bool isBoundary = false;   // by closed sub-paths, an odd number of times
};

struct Graph {
    int pathCount;
    std::vector<Node> nodes{};
    std::vector<Edge> edges{};   // in the order of their segments
    std::vector<Cover> covers{}; // by edge and path

    int EdgeCount() const { return static_cast<int>(edges.size()); }
    const Cover& CoverOf(int edge, int path) const { return covers[edge * pathCount + path]; }
    int StartNode(Run run) const { return edges[EdgeOf(run)].nodes[IsBackwards(run)]; }
    int EndNode(Run run) const { return StartNode(Opposite(run)); }
    Point StartPoint(Run run) const { return nodes[StartNode(run)].point; }
    Point ChordOf(int edge) const {
        return nodes[edges[edge].nodes[1]].point - nodes[edges[edge].nodes[0]].point;
    }
    Box BoxOf(int edge) const { return Box::Around(StartPoint(Forwards(edge)), StartPoint(Backwards(edge))); }

    // Whether one edge leads into another at a node that nothing else touches.
    bool LeadsOnlyInto(int edge, int next) const {
        const int node = edges[edge].nodes[1];
        return node == edges[next].nodes[0] && nodes[node].degree == 2;
    }

    Cubic EdgeCurve(const Edge& edge) const {
        const Point start = nodes[edge.nodes[0]].point, end = nodes[edge.nodes[1]].point;
        if (edge.isStraight) return StraightCubic(start, end);
        return {start, start + edge.tangents[0], end - edge.tangents[1], end};
    }
    Cubic CurveOf(Run run) const {
        const Cubic curve = EdgeCurve(edges[EdgeOf(run)]);
        return IsBackwards(run) ? Reversed(curve) : curve;
    }

    template <class Choice> std::vector<int> EdgesWhere(Choice isChosen) const {
        std::vector<int> chosen;
        chosen.reserve(edges.size());
        for (int edge = 0; edge < EdgeCount(); ++edge)
            if (isChosen(edge)) chosen.push_back(edge);
        return chosen;
    }
};

Graph BuildGraph(const std::vector<BoolSegment>& segments, int pathCount);

} // namespace knife
