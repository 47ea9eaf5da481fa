// The outlines of shapes as cubic Bezier curves, and what is measured on them.
#pragma once

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Model.h"

#include <span>

// One path: four points for each segment, each segment beginning where the one before it ended.
struct Contour {
    std::vector<PathPoint> points;
    bool isClosed = false;
};
using Outline = std::vector<Contour>;

// The outline of an object before its matrix, that of a group's members together. Empty for objects without
// one.
Outline OutlineOf(const Object& object);

// Through an affine map.
Outline Mapped(Outline outline, const Affine& change);

// A path in straight lines that stay within the tolerance (in points) of the curve.
std::vector<PathPoint> Flatten(const Contour& contour, double tolerance);

// To the straight line between two points, not beyond its ends.
double DistanceToLine(PathPoint point, PathPoint start, PathPoint end);

// Within the contours, which leave holes where they lie over each other.
bool IsWithin(PathPoint point, std::span<const Contour> contours);

double LengthOf(const Outline& outline);

FixedRect PolygonBounds(const PointList& points);
FixedRect CurveBounds(const PointList& points);

Contour RectCurve(const FixedRect& frame);
Contour OvalCurve(const FixedRect& frame);
Contour RoundRectCurve(const FixedRect& frame, Fixed vertical, Fixed horizontal);

// An arc of an oval from the top clockwise, in degrees.
Contour ArcCurve(const FixedRect& oval, double start, double sweep);

// The frame of an arc from the bounds of its whole oval, and back.
FixedRect ArcBounds(const FixedRect& oval, double start, double sweep);
FixedRect OvalOfArc(const FixedRect& bounds, double start, double sweep);
