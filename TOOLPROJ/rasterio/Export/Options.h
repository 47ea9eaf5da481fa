#pragma once

#include "TOOLPROJ/rasterio/Export/Export.h"

// The library's option for the image: from a script, from the format's dialog, or from the host's settings.
// False when the user cancelled.
bool ChooseExportOptions(const ExportRequest& request, int32_t& option);
