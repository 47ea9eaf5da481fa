#pragma once

#include "TOOLPROJ/rasterio/Import/Import.h"

// Sets where the current image lies, a point for each pixel; 0 when the file doesn't say.
void TakeGifPosition(ImportRequest& request);
