// The engine's input: the caller's paths as arcs, and where these cross.
#pragma once

#include "TOOLPROJ/Knife/Curves/Errors.h"
#include "TOOLPROJ/Knife/Curves/MonotoneArcs.h"
#include "TOOLPROJ/Knife/Engine/PathEngine.h"

namespace knife {

enum class Operation { kIntersect, kSplit };

struct BoolSegment : Arc {
    int pathNumber; // from 0
    bool isOpen;    // its sub-path is
};

// Checks the paths and splits them into arcs; what is wrong is thrown as an EngineError.
std::vector<BoolSegment> PrepareEngineInput(Operation operation, std::span<const BezierPathSet> paths);

struct Crossing {
    std::array<int, 2> segments; // the lower first
    std::array<double, 2> t;
};

// In the order of the pairs of segments. Neighbours cross where they join.
std::vector<Crossing> FindAllIntersections(const std::vector<BoolSegment>& segments);

} // namespace knife
