// Solids from flat outlines. The paths' points are measured against their bounds, the solid's size in points.
#pragma once

#include "TOOLPROJ/Extrude/Geometry/Outlines.h"
#include "TOOLPROJ/Extrude/Record/Record.h"

namespace extrude {
// Without paths, as large as the rectangle and 30 % of its shorter side deep.
Solid NewExtrudedRecord(const FixedRect& bounds);

ExtrudePath NewSinglePathRecord(const Contour& points);
ExtrudePath NewMultiPathRecord(const Contours& contours);

// One shape, pushed out in parallel.
Solid BuildRecordFromPaths(const Contours& contours);
// A profile, turned about an axis.
Solid BuildRecordFromPoints(Contour points, const RevolutionParameters& revolution);
// One of several shapes that together fill a rectangle; it keeps its size and place among them.
void AddCapturedPaths(Solid& solid, const Contours& contours, const FixedRect& whole);
} // namespace extrude
