#pragma once

#include "TOOLPROJ/rasterio/Export/Export.h"

// TIFF files hold the four inks of a picture, uncompressed.
bool KeepsInks(const ExportRequest& request);

// The library's option for the image: from a script, from the format's dialog, or from the host's settings.
// False when the user cancelled.
bool ChooseExportOptions(const ExportRequest& request, int32_t& option);

// Of an animation in pixels, when a script says so; else 0.
int32_t ChosenWidth(const ExportRequest& request);
