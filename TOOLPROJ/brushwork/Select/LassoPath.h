// Following the pointer along the way that a lasso takes.
#pragma once

#include "Core/API/PaintSession.h"

#include <vector>

// Corners of image pixels, from the press back to it. With Alt held the button may be let go, and each click
// adds a straight line.
std::vector<POINT> TrackLassoPath(const PaintBegin& press);
