#pragma once

#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// Fills the visible area, or the clip that was just begun, with a gradient. False when no gradient looks like
// the shading.
bool DrawShading(fz_context* context, const fz_shade& shade, const fz_matrix& matrix, float opacity,
                 Canvas& canvas);

} // namespace filters
