// JPEG and GIF as the web takes them.
#pragma once

#include "TOOLPROJ/rasterio/Export/Export.h"

// The name of the file says which of the two formats.
Status WriteImageAsWebFormat(ExportRequest& request);
