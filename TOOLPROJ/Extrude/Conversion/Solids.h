// The solids that objects give when they are pushed out in parallel.
#pragma once

#include "TOOLPROJ/Extrude/Record/Record.h"

namespace extrude {
// As it lies on the page, but a text's before its matrix.
Status MakeParallelSolid(ObjectRef object, Solid& solid);
} // namespace extrude
