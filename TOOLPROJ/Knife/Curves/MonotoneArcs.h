// Arcs: the pieces of a curve on which x and y are monotone and which turn one way only.
#pragma once

#include "TOOLPROJ/Knife/Curves/Bezier.h"

namespace knife {

struct ArcSigns {
    int xSign = 0, ySign = 0; // of dx/dt and dy/dt
    int turnSign = 0;         // of x'y'' - y'x''; 0 for a straight arc
    bool operator==(const ArcSigns&) const = default;
};

struct Arc : ArcSigns {
    Cubic p;
};

constexpr int kMostArcs = 8;

struct ArcSplit {
    int count = 0;
    std::array<double, kMostArcs + 1> t{}; // arc i runs from t[i] to t[i + 1]
    std::array<ArcSigns, kMostArcs> signs;
};

ArcSplit SplitIntoMonotoneArcs(const Cubic& curve);

// One arc of the split curve, as a curve of its own.
Arc SplitSegmentAt(const Cubic& curve, const ArcSplit& split, int index);

} // namespace knife
