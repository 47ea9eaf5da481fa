#pragma once

#include "Core/API/Types.h"

namespace measure {

// A group of plain lines, arcs and texts that looks like the dimension and lies nowhere; -1 when it can't be
// made.
ObjectRef EmitDimension(ObjectRef dimension);

} // namespace measure
