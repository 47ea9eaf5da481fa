// Making the document's objects.
#pragma once

#include "Core/API/Colors.h"
#include "Core/API/ObjectGeometry.h"
#include "Core/API/Types.h"
#include "TOOLPROJ/DXF/Import/Entity.h"

#include <vector>

constexpr Fixed kDxfThinLine = kFixedOne / 8; // points

// On top of the current layer.
ObjectRef NewObjectOfKind(int16_t kind);

// A polygon, or a Bezier path of four points a segment.
ObjectRef NewDxfPath(int16_t kind, const std::vector<ZVFixedPoint>& points);
ObjectRef NewDxfLine(const ZVFixedPoint& start, const ZVFixedPoint& end);

// The colour of an index as the layer and the block that are being read have it.
RGBColor DxfEntityColor(int16_t index);
ColorSpec DxfColorRecord(int16_t index);

// An outline of the colour, none with a width of 0, and no fill.
void ApplyDxfPen(ObjectRef object, int16_t color, Fixed width = kDxfThinLine);
// The strokes and gaps of the entity's line type.
void ApplyDxfLineType(const std::vector<ObjectRef>& objects, const DxfEntity& entity);
void ApplyDxfFill(ObjectRef object, int16_t color);

void AddToDxfGroup(ObjectRef group, ObjectRef member);
