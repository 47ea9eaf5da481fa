#pragma once

#include "Platform/GraphicsFilters/Support/Writer.h"
#include "Platform/Imaging/Picture.h"

namespace filters {

// A picture of the imaging library as the writer takes it, still without its place. The source must last.
Raster RasterOf(PictureSource& source);

} // namespace filters
