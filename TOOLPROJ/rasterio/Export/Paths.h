// What asks for files to be written: the host's export, scripts, and requests of other modules.
#pragma once

#include "Core/API/Export.h"

Status ExportFile(ExportFileParams& params);
Status ExportToFile(ExportToFileParams& params);

// Asks for a file and writes the selected image.
Status ExportFromMenu(int32_t row);
bool CanExportDocument();

Status WriteFileDirect(const WriteImageParams& params);
Status WriteTiffToOpenFile(HostFile* file, ImageRef image, int32_t row);
