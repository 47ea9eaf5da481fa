// Curved outlines in straight pieces, as fine as a view of a scale needs them.
#pragma once

#include "TOOLPROJ/Gradient/Geometry.h"

Contour FlattenEllipse(const Box& bounds, double scale);

// Before the object's matrix. The rectangle of the bounds for an object that has no outline.
std::vector<Contour> FlattenObjectOutline(ObjectRef object, const Box& bounds, double scale);
