// The rectangles of a page that become its pictures, since the cells of a table can't overlap.
#pragma once

#include "Core/API/Types.h"

#include <vector>

using Rectangles = std::vector<FixedRect>;

// Rectangles that only touch don't.
inline bool RectsOverlap(const FixedRect& a, const FixedRect& b) {
    return a.top < b.bottom && b.top < a.bottom && a.left < b.right && b.left < a.right;
}

// Adds the clusters of the overlapping rectangles to the regions, and cuts the elements out of all.
void BuildPictureRegions(const Rectangles& overlapping, const Rectangles& elements, Rectangles& regions);

void KeepCoveringRegions(Rectangles& regions, const Rectangles& objects);
