#pragma once

#include "Platform/GraphicsFilters/Pdf/Canvas.h"
#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

namespace filters {

// Straight and round shadings become a group of shapes in steps of colour; others are left out.
void DrawShading(fz_context* context, const fz_shade& shade, const fz_matrix& matrix, float opacity,
                 Canvas& canvas);

} // namespace filters
