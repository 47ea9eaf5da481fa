// Paint tools and strokes.
#pragma once

#include "Core/API/Types.h"

struct PaintProcs {};

struct PaintGlobals {};
