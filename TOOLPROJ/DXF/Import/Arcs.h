// Circles, ellipses and arcs of them, also turned, mirrored or distorted by the insert that they lie in.
#pragma once

#include "TOOLPROJ/DXF/Import/Entity.h"

// The points centre + cos t * u + sin t * v, in the drawing.
struct DxfEllipse {
    DxfVector centre, u, v;
};

// Of the entity's own axes.
DxfEllipse DxfCircleOf(const DxfEntity& entity, const DxfVector& centre, double radius);

// All of it.
ObjectRef MakeDxfOval(const DxfEllipse& ellipse, int16_t color, Fixed width);

// An arc from one t over a range of it, in radians; negative ranges run the other way.
ObjectRef MakeDxfArc(const DxfEllipse& ellipse, double start, double sweep, int16_t color, Fixed width);
