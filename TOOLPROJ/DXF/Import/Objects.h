// Making the document's objects.
#pragma once

#include "Core/API/ObjectGeometry.h"
#include "Core/API/Types.h"

#include <vector>

constexpr Fixed kDxfThinLine = kFixedOne / 8; // points

// On top of the current layer.
ObjectRef NewObjectOfKind(int16_t kind);

// A polygon, or a Bezier path of four points a segment.
ObjectRef NewDxfPath(int16_t kind, const std::vector<ZVFixedPoint>& points);
ObjectRef NewDxfLine(const ZVFixedPoint& start, const ZVFixedPoint& end);

// An outline of the colour, and no fill.
void ApplyDxfPen(ObjectRef object, int16_t color, Fixed width = kDxfThinLine);
// The strokes and gaps of one of the drawing's line types; -1 for an unbroken line.
void ApplyDxfLineType(const std::vector<ObjectRef>& objects, int16_t lineType);
void ApplyDxfFill(ObjectRef object, int16_t color);

void AddToDxfGroup(ObjectRef group, ObjectRef member);
