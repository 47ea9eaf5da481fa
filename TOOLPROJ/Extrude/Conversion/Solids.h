// The solids that objects give when they are pushed out in parallel.
#pragma once

#include "TOOLPROJ/Extrude/Record/Record.h"

namespace extrude {
// A text, unless it is clipped. Its solid gets its matrix afterwards.
bool IsExtrudedUpright(ObjectRef object);

// Of what one sees of the object, where it lies on the page.
Status MakeParallelSolid(ObjectRef object, Solid& solid);
} // namespace extrude
