// What asks for images: the host's open and place, menu commands, and requests of other modules.
#pragma once

#include "Core/API/Export.h"

Status ImportFile(ImportFileParams& params);
Status ReadFileDirect(FileSpec* file, int32_t row, ImageRef& image);
