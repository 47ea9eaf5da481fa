// Point lists made from points that the host has gathered.
#pragma once

#include "Core/API/Types.h"

#include <vector>

// A block of the caller's, null when memory is short.
Block<PointList> NewPointList(const std::vector<ZVFixedPoint>& points);
