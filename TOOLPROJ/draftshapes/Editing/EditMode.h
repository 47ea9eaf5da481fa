// The mode in which the handles of an easy shape are shown and dragged.
#pragma once

#include "Core/API/Types.h"

namespace draftshapes {

// The module variable that holds the mode's tracker.
constexpr int32_t kEditModeVariable = 1;

// False for a shape without handles, and for other objects.
bool StartEditMode(ObjectRef object);

} // namespace draftshapes
