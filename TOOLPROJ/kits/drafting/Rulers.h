// Angles and places as the user reads and types them.
#pragma once

#include "Core/API/Types.h"

namespace drafting {

// Between degrees counter-clockwise from the right and degrees clockwise from the top, both ways.
double CompassAngle(double degrees);

// Of a line, clockwise from the top; and in the convention of the document.
double CompassAngleOfLine(ZVFixedPoint start, ZVFixedPoint end);
double SegmentAngle(ZVFixedPoint start, ZVFixedPoint end);

// The end of a line with an angle in the convention of the document.
ZVFixedPoint EndOfLine(ZVFixedPoint start, double length, double angle);

// Whether what begins at `left` is measured from the edge of the right-hand page. A page of 0 is the current
// one.
bool IsOnRightPage(Fixed left, PageRef page = {});

// The place that the rulers show as 0, 0: whole points.
ZVFixedPoint RulerOrigin(bool isOnRightPage, PageRef page = {});

} // namespace drafting
