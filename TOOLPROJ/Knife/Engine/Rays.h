// Rays along the axes, which tell what lies inside of what.
#pragma once

#include "TOOLPROJ/Knife/Engine/BoxTree.h"
#include "TOOLPROJ/Knife/Engine/Graph.h"

namespace knife {

struct Ray {
    Point origin;
    bool isVertical; // towards +y, or else towards +x
};

// Some edges of a graph, ready for many rays.
class RayTargets {
public:
    RayTargets(const Graph& graph, std::span<const int> edges);

    Box Bounds() const { return tree.Bounds(); }

    // The edges that a ray crosses. A ray through a node passes just beside it, so a boundary that is only
    // grazed is crossed twice or not at all.
    std::vector<int> CrossedBy(const Ray& ray) const;

private:
    const Graph& graph;
    std::vector<int> edges;
    BoxTree tree;
};

} // namespace knife
