// Rasters of whole bytes on a finer grid.
#pragma once

#include "Platform/GraphicsFilters/Support/Writer.h"

namespace filters {

// Each pixel is repeated.
Raster OnGrid(Raster raster, int32_t columns, int32_t rows);

// The host smooths what it enlarges. Where pixels are large enough to be seen, as in codes and patterns, they
// stay as sharp as they are in the file.
Raster WithSharpPixels(Raster raster);

} // namespace filters
