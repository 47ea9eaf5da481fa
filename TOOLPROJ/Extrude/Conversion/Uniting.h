// Shapes of one depth that lie over each other. Each is drawn by itself, so that the walls of one would be
// seen on the front of another.
#pragma once

#include "TOOLPROJ/Extrude/Geometry/Outlines.h"

namespace extrude {
// The edges of what closed contours cover, where they don't cross or touch each other or themselves any more.
// Holes run the other way. What is tangled all over stays as it is.
Contours WithoutCrossings(const Contours& shape);

// Those that overlap become one; the others stay as they are.
std::vector<Contours> United(std::vector<Contours> shapes);

// What of some lines no shape covers.
Contours PartsBeside(const std::vector<Contours>& shapes, const Contours& lines);
} // namespace extrude
