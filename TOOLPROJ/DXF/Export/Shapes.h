// Entities of shapes, whose points are those of the page.
#pragma once

#include "TOOLPROJ/kits/clips/ShapeCatcher.h"

bool IsWhite(const ColorSpec& color);

// Whether a line shows round what is drawn, not one in the colour of its fill.
bool HasDxfOutline(int32_t kind);

// A point of the object that is drawn, where it lies on the page.
ZVFixedPoint DxfPointOnPage(ZVFixedPoint point);

// The bulge is the tangent of a quarter of the arc to the next vertex: 1.0 makes a half circle.
void WriteDxfVertex(const ZVFixedPoint& point, Fixed bulge = 0);

// Bezier segments of four points each as a polygon, which has both ends of every segment.
PagePolygon FlattenBezierPath(const PagePolygon& points);
