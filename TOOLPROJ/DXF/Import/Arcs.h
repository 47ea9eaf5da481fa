// Circles, ellipses and arcs of them, also turned, mirrored or distorted by the insert that they lie in.
#pragma once

#include "TOOLPROJ/DXF/Import/Entity.h"

#include <numbers>

// The points centre + cos t * u + sin t * v, in the drawing.
struct DxfEllipse {
    DxfVector centre, u, v;

    DxfVector PointAt(double cosine, double sine) const;
};

// Of the entity's own axes.
DxfEllipse DxfCircleOf(const DxfEntity& entity, const DxfVector& centre, double radius);

// The part of an ellipse from one t over a range of it, in radians; negative ranges run the other way.
struct DxfArc {
    DxfEllipse ellipse;
    double start = 0, sweep = 2 * std::numbers::pi;
};
DxfArc ArcOfCircle(const DxfEntity& entity);
DxfArc ArcOfArc(const DxfEntity& entity);
DxfArc ArcOfEllipse(const DxfEntity& entity);

// All of it.
ObjectRef MakeDxfOval(const DxfEllipse& ellipse, int16_t color, Fixed width);

ObjectRef MakeDxfArc(const DxfArc& arc, int16_t color, Fixed width);
