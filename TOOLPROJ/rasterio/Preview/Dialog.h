// The export preview: up to four tiles show the image as the files that their settings would make of it.
#pragma once

#include "TOOLPROJ/rasterio/Settings/ExportSettings.h"
#include "TOOLPROJ/rasterio/Web/EncodedImage.h"

#include <memory>

struct ExportPreviewRequest {
    ImageRef source;
    // On Export they become those of the active tile, and the output is its file when it shows one.
    std::unique_ptr<CNamedValue>& settings;
    std::unique_ptr<EncodedImage> output;
};

// False when the user cancelled.
bool RunExportPreviewDialog(ExportPreviewRequest& request);
