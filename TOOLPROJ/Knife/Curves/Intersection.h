// Where two arcs meet.
#pragma once

#include "TOOLPROJ/Knife/Curves/MonotoneArcs.h"

namespace knife {

// In the order in which they were found, each point once. A stretch that both arcs share gives its two ends.
struct Intersections {
    static constexpr int kCapacity = 14;

    int count = 0; // negative when there were more than fit
    std::array<double, kCapacity> tA, tB;
};

// Throws EngineError when a line that has to meet an arc doesn't.
Intersections IntersectCubicBeziers(const Arc& a, const Arc& b);

} // namespace knife
