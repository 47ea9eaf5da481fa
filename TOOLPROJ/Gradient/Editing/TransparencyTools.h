// The tools that fade an object with a gradient of opacities, one for each kind.
#pragma once

#include "Core/API/ZVTOOL.h"

void AddTransparencyTools();

// The kind that the current tool makes; kGradientNone when it is no transparency tool.
int32_t GetTransparencyToolKind();

// See GradientSuite.
OwnerCode GetGradientToolCode(uint32_t kind);
Status SelectGradientTool(ObjectRef object, const int32_t* kind);
