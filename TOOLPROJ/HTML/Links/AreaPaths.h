// The outlines of what can be clicked.
#pragma once

#include "Core/API/Types.h"

#include <optional>
#include <string>
#include <vector>

// Closed, with four points for each segment.
using AreaPath = std::vector<ZVFixedPoint>;

AreaPath RectanglePath(const FixedRect& rect);
FixedRect GetPathBounds(const AreaPath& path);

// False for less than a segment.
bool ClosePath(AreaPath& path);

// One path for a map's polygon: the contours hang together by bridges that have no width.
AreaPath JoinContours(std::vector<AreaPath> contours);

// The same without those that are a line out and back; empty when none is left.
AreaPath MergePieceContours(std::vector<AreaPath> contours);

// A line encloses next to nothing: a path that stays within the reach of one becomes a band that reaches so
// far to both of its sides. Other paths stay as they are.
AreaPath WidenLine(AreaPath path, Fixed reach);

struct AreaShape {
    std::string shape, coords;
};

// Of a path in lines, two points for each. Nothing for a rectangle without an inside.
std::optional<AreaShape> AreaCoordinates(const std::vector<ZVFixedPoint>& lines);
