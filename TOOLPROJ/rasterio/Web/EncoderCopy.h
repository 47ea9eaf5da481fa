// What the encoders of JPEG and GIF can't take as it is, as an image of its own: a picture whose object has a
// transparency mask, and one in a mode that the format lacks.
#pragma once

#include "TOOLPROJ/rasterio/Export/Export.h"
#include "TOOLPROJ/rasterio/Web/OwnedImage.h"

// Leaves the copy empty when the picture itself will do.
Status CopyForEncoder(const ExportRequest& request, OwnedImage& copy);
