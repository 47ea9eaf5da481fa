// Fixed-point arithmetic, rectangles and matrices; points and curves stand in Geometry.h.
//
// Results that don't fit are the largest or smallest number there is, also those of a division by 0; 0
// divided by 0 is 0. Angles are radians, counterclockwise on the page.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// 2.30 fixed point, for sines, cosines and places within a frame.
using Fraction = int32_t;
constexpr Fraction kFractionOne = 0x40000000;

struct MathematicsProcs {
    Fixed (*MultiplyFixed)(Fixed first, Fixed second);
    Fixed (*DivideFixed)(Fixed dividend, Fixed divisor);

    // A half is rounded up.
    int16_t (*RoundFixed)(Fixed value);
    Fixed (*IntToFixed)(int32_t value);

    // Rounds to the nearest, a half away from 0.
    Fixed (*ConvertDoubleToFixed)(double value);
    double (*ConvertFixedToDouble)(Fixed value);

    // A ratio of two whole numbers, and the simplest one that comes as near as two such numbers can.
    Fixed (*MakeFixedRatio)(int16_t numerator, int16_t denominator);
    void (*ConvertFixedToRatio)(Fixed value, int16_t* numerator, int16_t* denominator);

    Fraction (*ComputeFixedSine)(Fixed angle);
    Fraction (*ComputeFixedCosine)(Fixed angle);

    // The arc tangent of vertical over horizontal, -pi to pi. With downward distances it runs clockwise.
    Fixed (*ComputeFixedArcTangent)(Fixed horizontal, Fixed vertical);

    // Rectangles. Offsets and insets are horizontal first; a negative inset grows the rectangle.
    void (*OffsetFixedRect)(FixedRect* rect, Fixed horizontal, Fixed vertical);
    void (*InsetFixedRect)(FixedRect* rect, Fixed horizontal, Fixed vertical);
    void (*UnionFixedRect)(const FixedRect* first, const FixedRect* second, FixedRect* result);
    void (*ExtendRectToPoint)(const ZVFixedPoint* point, FixedRect* rect);
    void (*CenteredSquare)(const ZVFixedPoint* centre, Fixed radius, FixedRect* square);
    bool (*RectsIntersect)(const FixedRect* first, const FixedRect* second);    // true also when they touch
    bool (*PointInFixedRect)(const ZVFixedPoint* point, const FixedRect* rect); // edges belong to it
    void (*GetRectCenter)(const FixedRect* rect, ZVFixedPoint* centre);

    // Moves a rectangle to the middle of another one; its size stays.
    void (*CenterRect)(FixedRect* rect, const FixedRect* around);

    // Two corners as a rectangle, whichever they are.
    void (*PointsToFixedRect)(const ZVFixedPoint* first, const ZVFixedPoint* second, FixedRect* rect);

    // Rectangles in whole numbers.
    void (*OffsetRectangle)(ShortRect* rect, int16_t horizontal, int16_t vertical);
    bool (*PointInRect)(ShortPoint point, const ShortRect* rect); // the right and bottom edges lie outside
    void (*RectCenterPoint)(const ShortRect* rect, ShortPoint* centre);

    // Conversions between the kinds of rectangles; FixedRectToRect rounds like RoundFixed. None changes the
    // units: for pixels of a view see Views.h.
    void (*RectToFixedRect)(const ShortRect* rect, FixedRect* result);
    void (*FixedRectToRect)(const FixedRect* rect, ShortRect* result);
    void (*RectToWindowsRect)(const ShortRect* rect, RECT* result);
    void (*WindowsRectToRect)(const RECT* rect, ShortRect* result);
    void (*MakeFixedRect)(const RECT* rect, FixedRect* result);

    // The whole parts of a rectangle and what is behind the points, in 1/65536: top, left, bottom, right.
    void (*SplitFixedRect)(const FixedRect* rect, ShortRect* whole, uint16_t fractions[4]);

    // Matrices. The operations that build one add to it: what it did before comes first.
    void (*SetIdentityMatrix)(Matrix* matrix);
    void (*TranslateMatrix)(Fixed horizontal, Fixed vertical, Matrix* matrix);
    void (*ScaleMatrixAbout)(const ZVFixedPoint* centre, Fixed horizontal, Fixed vertical, Matrix* matrix);
    void (*MakeRotationMatrix)(Matrix* matrix, Fixed angle, const ZVFixedPoint* centre);

    // Leaves in `matrix` the transformation that applies `first` and then what `matrix` did.
    void (*ConcatMatrix)(Matrix* matrix, const Matrix* first);

    void (*InvertMatrix)(Matrix* matrix);
    void (*TransformPoint)(ZVFixedPoint* point, const Matrix* matrix);
    void (*InverseTransformPoint)(ZVFixedPoint* point, const Matrix* matrix);
    void (*TransformPoints)(ZVFixedPoint* points, int32_t count, const Matrix* matrix);

    // The bounds of the transformed corners.
    void (*TransformFixedRect)(FixedRect* rect, const Matrix* matrix);

    // The matrix and its inverse, 9 numbers each.
    void (*ConvertMatrixToDoubles)(const Matrix* matrix, double values[18]);
};

struct MathematicsGlobals {};
