// Where a gradient's points lie in the bounds that it fills.
#pragma once

#include "TOOLPROJ/Gradient/Records/Gradient.h"

struct GradientPoints {
    Point first, second;
};

// The fractions of a sweep are those of the square round the bounds, so that it stays circular. A directional
// gradient without kGradientRelativePoints has only a direction: its axis then spans the bounds from a
// corner.
GradientPoints PlacePoints(const Gradient& gradient, const Box& bounds);

// The axis through the centre of the bounds that spans them in a direction.
GradientPoints SpanningAxis(Point direction, const Box& bounds);

// The object's own area for fills, before its matrix.
Box FillBoundsOf(ObjectRef object);

// What a fill covers on an object with these bounds. A geometry of zeros stands for the bounds themselves.
Box BoundsFromGeometry(const BoxGeometry& geometry, const Box& objectBounds);
BoxGeometry GeometryOfBounds(const Box& fillBounds, const Box& objectBounds);

// What the fill or the pen of an object covers: more than the object when it shares a gradient with others.
Box PaintBoundsOf(ObjectRef object, bool isPen);

ZVFixedPoint PointToBoundsPercent(Point point, const Box& bounds);
Point PointAtPercent(ZVFixedPoint percent, const Box& bounds);

// Turns fractions of the object's bounds into those that a sweep has.
void FitGradientToObject(Gradient& gradient, ObjectRef object);

Fixed MapGradientGeometry(const FixedRect* oldBounds, const BoxGeometry* geometry, const FixedRect* newBounds,
                          BoxGeometry* result);
