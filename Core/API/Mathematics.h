// Fixed-point arithmetic, points, rectangles, matrices and geometry.
#pragma once

#include "Core/API/Types.h"

struct MathematicsProcs {};

struct MathematicsGlobals {};
