#include "TOOLPROJ/Knife/Engine/Graph.h"

#include "TOOLPROJ/Knife/Engine/Buckets.h"
#include <bit>

namespace knife {

namespace {

constexpr double kSameNode = 1e-10;     // in x and in y
constexpr double kSameBulge = 1e-10;    // of the area over the chord, divided by the chord's length
constexpr double kShortestSpan = 1e-10; // of parameters that give usable tangents
constexpr int kNone = -1;

// The piece of a segment between two crossings.
struct SubEdge {
    int segment;
    std::array<int, 2> vertices;
    std::array<double, 2> t;
};

struct SubEdges {
    std::vector<Point> vertices;
    std::vector<SubEdge> pieces;
};

SubEdges BuildSubEdges(const std::vector<BoolSegment>& segments, const std::vector<Crossing>& crossings) {
    // An entry is twice the index of a crossing, and one more for its second segment.
    Buckets entries(static_cast<int>(segments.size()), [&](auto put) {
        for (int entry = 0; entry < 2 * std::ssize(crossings); ++entry)
            put(crossings[entry / 2].segments[entry % 2], entry);
    });
    const auto parameterOf = [&](int entry) { return crossings[entry / 2].t[entry % 2]; };

    SubEdges result;
    result.vertices.reserve(crossings.size() + 2);
    result.pieces.reserve(2 * crossings.size());
    const auto addVertex = [&](Point point) {
        result.vertices.push_back(point);
        return static_cast<int>(result.vertices.size()) - 1;
    };
    std::vector<int> vertices(crossings.size(), kNone);
    const auto vertexOf = [&](int entry) {
        const Crossing& crossing = crossings[entry / 2];
        const auto pointOn = [&](int side) {
            return Evaluate(segments[crossing.segments[side]].p, crossing.t[side]).point;
        };
        int& vertex = vertices[entry / 2];
        if (vertex != kNone) return vertex;
        // Where a segment ends the next one begins, and mustn't be torn off it.
        const auto isEnd = [&](int side) { return crossing.t[side] == 0 || crossing.t[side] == 1; };
        return vertex = addVertex(isEnd(0) == isEnd(1) ? Midpoint(pointOn(0), pointOn(1))
                                                       : pointOn(isEnd(0) ? 0 : 1));
    };

    for (int segment = 0; segment < entries.Count(); ++segment) {
        const std::span<int> list = entries[segment];
        std::ranges::sort(list, {}, [&](int entry) { return std::pair(parameterOf(entry), entry); });
        SubEdge piece{segment, {kNone, kNone}, {}};
        const auto goTo = [&](double t, int vertex) {
            piece = {segment, {piece.vertices[1], vertex}, {piece.t[1], t}};
            if (piece.vertices[0] != kNone) result.pieces.push_back(piece);
        };
        if (list.empty() || parameterOf(list.front()) > 0) goTo(0, addVertex(segments[segment].p[0]));
        for (const int entry : list) goTo(parameterOf(entry), vertexOf(entry));
        if (list.empty() || parameterOf(list.back()) < 1) goTo(1, addVertex(segments[segment].p[3]));
    }
    return result;
}

// The nodes by the cell of a grid in which they lie.
class NodeGrid {
public:
    NodeGrid(std::vector<Node>& into, size_t most) : nodes(into), newest(std::bit_ceil(2 * most + 1), kNone) {
        nodes.reserve(most);
        older.reserve(most);
    }

    // The first node that a point lies on, or else a new one.
    int NodeAt(Point point) {
        const Box near = Box{point, point}.Widened(2 * kSameNode);
        const Point low = CellOf(near.low), high = CellOf(near.high);
        int found = FirstInCell(low, point, kNone);
        if (low.x != high.x || low.y != high.y)
            for (const Point cell : {Point{low.x, high.y}, Point{high.x, low.y}, high})
                found = FirstInCell(cell, point, found);
        if (found != kNone) return found;

        int& slot = SlotOf(CellOf(point));
        older.push_back(slot);
        nodes.push_back({point});
        return slot = static_cast<int>(nodes.size()) - 1;
    }

private:
    static Point CellOf(Point point) {
        constexpr double kCellsPerUnit = 1 / (100 * kSameNode);
        // Round numbers lie in the middle of their cells.
        return {std::floor(point.x * kCellsPerUnit + 0.5), std::floor(point.y * kCellsPerUnit + 0.5)};
    }

    int& SlotOf(Point cell) {
        constexpr uint64_t kScatter = 0x9e3779b97f4a7c15;
        const auto mix = [](uint64_t bits) { return (bits ^ bits >> 32) * kScatter; };
        const uint64_t hash = mix(mix(std::bit_cast<uint64_t>(cell.x)) + std::bit_cast<uint64_t>(cell.y));
        return newest[hash >> 32 & (newest.size() - 1)];
    }

    int FirstInCell(Point cell, Point point, int found) {
        for (int node = SlotOf(cell); node != kNone; node = older[node])
            if (MaxNorm(nodes[node].point - point) <= kSameNode && (found == kNone || node < found))
                found = node;
        return found;
    }

    std::vector<Node>& nodes;
    std::vector<int> newest, older; // chains of the nodes whose cells share a slot
};

// Makes the nodes, and answers that of each vertex.
std::vector<int> MergeVertices(Graph& graph, const std::vector<Point>& vertices) {
    NodeGrid grid(graph.nodes, vertices.size());
    std::vector<int> nodeOf(vertices.size());
    std::ranges::transform(vertices, nodeOf.begin(), [&](Point vertex) { return grid.NodeAt(vertex); });
    return nodeOf;
}

std::array<Point, 2> TangentsOf(const SubEdge& piece, const BoolSegment& segment,
                                const std::vector<Point>& vertices) {
    const Point chord = vertices[piece.vertices[1]] - vertices[piece.vertices[0]];
    const double span = piece.t[1] - piece.t[0];
    if (segment.turnSign == 0) return {chord, chord};
    if (span <= kShortestSpan) return {chord / 3, chord / 3};
    return {Evaluate(segment.p, piece.t[0]).slope * span, Evaluate(segment.p, piece.t[1]).slope * span};
}

// Between the same nodes, arcs that bulge alike are the same curve.
bool IsSameCurve(const Graph& graph, const Edge& a, const Edge& b) {
    const auto bulge = [&](const Edge& edge) {
        const Cubic curve = graph.EdgeCurve(edge);
        return CurveChordArea(curve) / VectorLength(Chord(curve));
    };
    if (a.nodes == b.nodes) return std::abs(bulge(a) - bulge(b)) <= kSameBulge;
    return a.nodes == std::array{b.nodes[1], b.nodes[0]} && std::abs(bulge(a) + bulge(b)) <= kSameBulge;
}

// A retracted handle has no direction; the curve has one just beside its end.
void ReplaceZeroTangents(const Graph& graph, Edge& edge) {
    if (edge.isStraight) return;
    const Cubic curve = graph.EdgeCurve(edge);
    if (MaxNorm(edge.tangents[0]) == 0) edge.tangents[0] = Evaluate(curve, kShortestSpan).slope;
    if (MaxNorm(edge.tangents[1]) == 0) edge.tangents[1] = Evaluate(curve, 1 - kShortestSpan).slope;
}

void BuildEdges(Graph& graph, const std::vector<BoolSegment>& segments, const SubEdges& subEdges,
                const std::vector<int>& nodeOf) {
    std::vector<int> newest(graph.nodes.size(), kNone), older; // chains of the edges by their higher node
    graph.edges.reserve(subEdges.pieces.size());
    graph.covers.resize(subEdges.pieces.size() * graph.pathCount);
    for (const SubEdge& piece : subEdges.pieces) {
        const std::array nodes{nodeOf[piece.vertices[0]], nodeOf[piece.vertices[1]]};
        if (nodes[0] == nodes[1]) continue;
        const BoolSegment& segment = segments[piece.segment];
        const Edge edge{nodes, TangentsOf(piece, segment, subEdges.vertices), piece.segment,
                        segment.turnSign == 0};

        int& chain = newest[std::max(nodes[0], nodes[1])];
        int index = kNone;
        for (int known = chain; known != kNone; known = older[known])
            if (IsSameCurve(graph, graph.edges[known], edge)) index = known;
        if (index == kNone) {
            older.push_back(chain);
            chain = index = graph.EdgeCount();
            graph.edges.push_back(edge);
            for (const int node : nodes) ++graph.nodes[node].degree;
        }

        Cover& cover = graph.covers[index * graph.pathCount + segment.pathNumber];
        cover.isHeld = true;
        if (!segment.isOpen) {
            cover.isHeldClosed = true;
            cover.isBoundary = !cover.isBoundary;
        }
    }
    for (Edge& edge : graph.edges) ReplaceZeroTangents(graph, edge);
}

} // namespace

Graph BuildGraph(const std::vector<BoolSegment>& segments, int pathCount) {
    const SubEdges subEdges = BuildSubEdges(segments, FindAllIntersections(segments));
    Graph graph{pathCount};
    BuildEdges(graph, segments, subEdges, MergeVertices(graph, subEdges.vertices));
    return graph;
}

} // namespace knife
