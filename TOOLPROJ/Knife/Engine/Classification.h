// How each edge lies towards each path.
#pragma once

#include "TOOLPROJ/Knife/Engine/Subdivision.h"

namespace knife {

// An edge on a path's boundary has +1 when the path's area lies on its left, -1 when on its right. The other
// codes are positive inside that area and negative outside.
constexpr int8_t kOnBoundary = 1;
constexpr int8_t kOnOpenPath = 3;    // only open sub-paths lie on the edge
constexpr int8_t kOnDoubledPath = 5; // closed ones do, an even number of times
constexpr int8_t kOffPath = 10;

using PathCodes = std::vector<int8_t>;    // by edge
using EdgeCodes = std::vector<PathCodes>; // by path

inline bool IsHeld(int8_t code) {
    return std::abs(code) < kOffPath;
}
inline bool IsBoundary(int8_t code) {
    return std::abs(code) == kOnBoundary;
}
inline bool HasAreaOnLeft(const PathCodes& codes, Run run) {
    return codes[EdgeOf(run)] == DirectionOf(run);
}

// +1 or -1 for the edges of a boundary, 0 for all others.
PathCodes OrientBoundary(const Graph& graph, const Subdivision& boundary);

// The codes of a path; those off its boundary are all positive until ResolveInsideOutside.
PathCodes ClassifyPathEdges(const Graph& graph, const Subdivision& boundary, int path);
void ResolveInsideOutside(const Graph& graph, EdgeCodes& codes);

// The edges that bound the area common to all paths.
std::vector<int> ApplyIntersectRule(const Graph& graph, const EdgeCodes& codes);

// Whether any path's code for an edge passes a test.
template <class Test> bool AnyPath(const EdgeCodes& codes, int edge, Test test) {
    return std::ranges::any_of(codes, [&](const PathCodes& path) { return test(path[edge]); });
}

inline bool AnyPathHas(const EdgeCodes& codes, int edge, int wanted) {
    return AnyPath(codes, edge, [wanted](int8_t code) { return code == wanted; });
}

} // namespace knife
