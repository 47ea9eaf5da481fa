// A smooth path through the points of a drawn stroke.
#pragma once

#include "Core/API/Types.h"

#include <vector>

// Cubic segments of four points each, every one starting where the last ended; they pass the points within
// the tolerance. Fewer than two different points give no segment.
std::vector<ZVFixedPoint> FitCurve(const std::vector<ZVFixedPoint>& points, double tolerance);
