// Curves that the engine had to divide, put together again.
#pragma once

#include "TOOLPROJ/Knife/Engine/PathEngine.h"

namespace knife {

// The ends of the curves of some paths.
class PathNodes {
public:
    explicit PathNodes(std::span<const BezierPathSet> paths);
    bool Has(Point point) const;

private:
    std::vector<Point> nodes; // from left to right
};

// Takes out the points at which one curve simply goes on, but for the nodes of the paths that were cut.
void JoinArcs(BezierPathSet& piece, const PathNodes& kept);

} // namespace knife
