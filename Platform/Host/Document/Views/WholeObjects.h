// Objects, and groups, that are laid on the page as a whole: faded, masked, or mixed by a mode.
#pragma once

#include "Core/API/Attributes.h"
#include "Core/API/Types.h"

// `kind` is what BeginObjectDrawing said of it.
void DrawAsWhole(int32_t kind, ObjectRef object, const ObjectTransparency& transparency);
