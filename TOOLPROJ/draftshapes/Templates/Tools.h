// The toolbox tools that draw easy shapes: one for each resource of the type DTPL.
#pragma once

#include "Core/API/Types.h"

namespace draftshapes {

// Stops at the first template that is refused.
Status RegisterEasyShapes();

} // namespace draftshapes
