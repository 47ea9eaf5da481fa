// Drawing units and page points.
//
// A drawing's y axis runs upwards, that of the page downwards. Angles are degrees, counter-clockwise from the
// x axis.
#pragma once

#include "Core/API/Types.h"

struct DxfScaling {
    double scale = 1;                // drawing units an inch
    double offsetX = 0, offsetY = 0; // inches: the drawing's origin on the page
};

constexpr double kPointsPerInch = 72;

struct DxfVector {
    double x = 0, y = 0, z = 0;
};

Fixed DxfLengthToPage(double length);
ZVFixedPoint DxfPointToPage(const DxfVector& point);

// The direction of a vector, from 0 to below 360.
double DxfVectorAngle(double dx, double dy);

// A rectangle of two corners, at least one point wide and high.
FixedRect RectFromPoints(const ZVFixedPoint& first, const ZVFixedPoint& second);

// What an insert does with the points of its block: x' = x m0 + y m3 + m6, y' = x m1 + y m4 + m7.
struct DxfBlockTransform {
    double m0 = 1, m1 = 0;
    double m3 = 0, m4 = 1;
    double m6 = 0, m7 = 0;
};
DxfVector TransformDxfPoint(const DxfBlockTransform& transform, const DxfVector& point);

// The transform that applies `first` and then `second`.
DxfBlockTransform MultiplyDxfTransforms(const DxfBlockTransform& first, const DxfBlockTransform& second);

// From the axes of a flat entity, which its normal gives, to those of the drawing.
DxfVector DxfArbitraryAxis(const DxfVector& point, const DxfVector& normal);
