// Shapes with smooth edges, for contexts that want them.
#pragma once

#include "Platform/Windows/Gdi/DeviceContext.h"

namespace gdi {

// Whether the context wants smooth edges and the brush can have them.
bool DrawsSmoothly(const DeviceContext& dc, const Brush& brush);

// Fills figures, given in device coordinates, with a brush that can have smooth edges.
void FillSmoothly(DeviceContext& dc, const Outline& outline, int fillMode, const Brush& brush);

} // namespace gdi
