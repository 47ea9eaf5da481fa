#pragma once

#include "Core/API/Geometry.h"
#include "Core/API/Mathematics.h"

// Operations that modules get too: Core/API/Mathematics.h tells what they do.
void TransformPoint(ZVFixedPoint* point, const Matrix* matrix);
Fixed DivideFixed(Fixed dividend, Fixed divisor);
int16_t RoundFixed(Fixed value);
Fixed IntToFixed(int32_t value);
Fixed ConvertDoubleToFixed(double value);
void OffsetFixedRect(FixedRect* rect, Fixed horizontal, Fixed vertical);
void ExtendRectToPoint(const ZVFixedPoint* point, FixedRect* rect);
bool RectsIntersect(const FixedRect* first, const FixedRect* second);
bool PointInFixedRect(const ZVFixedPoint* point, const FixedRect* rect);
void PointsToFixedRect(const ZVFixedPoint* first, const ZVFixedPoint* second, FixedRect* rect);
bool PointInRect(ShortPoint point, const ShortRect* rect);
void FixedRectToRect(const FixedRect* rect, ShortRect* result);
void WindowsRectToRect(const RECT* rect, ShortRect* result);

// Operations that modules get too: Core/API/Geometry.h tells what they do.
void PointAlongLine(const ZVFixedPoint* from, const ZVFixedPoint* to, Fixed distance, ZVFixedPoint* point);
void GetPointsBounds(const ZVFixedPoint* points, int32_t count, FixedRect* bounds);
bool IsClosedPolyline(const ZVFixedPoint* points, int32_t count);

// The parts that BuildMathematics puts together.
void BuildNumbers(MathematicsProcs& procs);
void BuildRectangles(MathematicsProcs& procs);
void BuildMatrices(MathematicsProcs& procs);
void BuildPoints(GeometryProcs& procs);
void BuildPolylines(GeometryProcs& procs);
void BuildCurves(GeometryProcs& procs);
