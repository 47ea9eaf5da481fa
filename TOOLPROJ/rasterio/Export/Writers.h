// The procedures of the export table, and the dialogs that come before them.
#pragma once

#include "TOOLPROJ/rasterio/Formats.h"

Status ExportFormatEntry(ExportRequest& request);
Status WriteIconFile(ExportRequest& request);
Status WriteWebImage(ExportRequest& request);
Status ExportAnimatedGif(ExportRequest& request);

bool RunBmpOptionsDialog(ImageMode mode, int32_t& option);
bool RunTiffOptionsDialog(ImageMode mode, int32_t& option);
bool TiffNoCompressionPreset(ImageMode mode, int32_t& option);
bool TiffLzwPreset(ImageMode mode, int32_t& option);
