// Transformations in doubles, in points. The Matrix record holds them in fixed point.
#pragma once

#include "Core/API/ObjectGeometry.h"

#include <optional>

struct Affine {
    double hh = 1, hv = 0; // what a horizontal step gives, horizontally and vertically
    double vh = 0, vv = 1;
    double h = 0, v = 0;

    PathPoint operator()(PathPoint point) const {
        return {hh * point.x + vh * point.y + h, hv * point.x + vv * point.y + v};
    }
};

Affine ToAffine(const Matrix& matrix);
Matrix ToMatrix(const Affine& affine); // with its inverse; that of a singular one is zero

Affine Compose(const Affine& second, const Affine& first);
std::optional<Affine> Inverse(const Affine& affine);
Affine Translation(double horizontal, double vertical);

// Clockwise on the page, about a point.
Affine Rotation(double degrees, PathPoint centre);

// What takes one rectangle to another; an empty side isn't scaled.
Affine RectToRect(const FixedRect& from, const FixedRect& to);

double ToPoints(Fixed value);
Fixed ToFixed(double points);         // rounded, and cut to what a Fixed can hold
Fixed Add(Fixed first, Fixed second); // these two end at the limits instead of running over
Fixed Subtract(Fixed first, Fixed second);
PathPoint ToPathPoint(ZVFixedPoint point);
ZVFixedPoint ToFixedPoint(PathPoint point);

// The bounds of a rectangle's image.
FixedRect MapRect(const Affine& affine, const FixedRect& rect);
ZVFixedPoint MapPoint(const Affine& affine, ZVFixedPoint point);

// With top above bottom and left before right.
FixedRect Ordered(const FixedRect& rect);
FixedRect Union(const FixedRect& first, const FixedRect& second);
// What both have; nothing when they only touch.
std::optional<FixedRect> Common(const FixedRect& first, const FixedRect& second);
FixedRect Grown(const FixedRect& rect, Fixed margin); // on each side
bool IsEqual(const FixedRect& first, const FixedRect& second);
