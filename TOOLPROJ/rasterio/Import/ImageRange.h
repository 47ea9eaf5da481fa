#pragma once

#include "TOOLPROJ/rasterio/Import/Import.h"

// How many images the file holds, and which of them the user wants. Requests of other modules get the first.
Status GetImageRange(ImportRequest& request);
