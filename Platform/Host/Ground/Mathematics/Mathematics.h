#pragma once

#include "Core/API/Geometry.h"
#include "Core/API/Mathematics.h"

// The parts that BuildMathematics puts together.
void BuildNumbers(MathematicsProcs& procs);
void BuildRectangles(MathematicsProcs& procs);
void BuildMatrices(MathematicsProcs& procs);
void BuildPoints(GeometryProcs& procs);
void BuildPolylines(GeometryProcs& procs);
void BuildCurves(GeometryProcs& procs);
