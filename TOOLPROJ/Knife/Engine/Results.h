// From regions and edges back to paths.
#pragma once

#include "TOOLPROJ/Knife/Engine/Classification.h"

namespace knife {

// What the stages of an operation leave.
struct ClassifiedGraph {
    const Graph& graph;
    const EdgeCodes& codes;
    const Subdivision& subdivision; // by the intersection's boundary, or for a split by all edges
    std::span<const BezierPathSet> input;
};

// No paths when the result is empty.
std::vector<BezierPathSet> BuildResultPaths(const ClassifiedGraph& classified, Operation operation);

} // namespace knife
