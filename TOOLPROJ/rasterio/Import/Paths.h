// What asks for images: the host's open and place, menu commands, and requests of other modules.
#pragma once

#include "Core/API/Export.h"

int32_t ImportFile(ImportFileParams& params); // answers the result too

// Lets the user choose files of a format and places their images.
Status AcquireFromFiles(int32_t row);

Status TwainSelectSourceEntry();
Status RunTwainCommand(int32_t row);

// The image is the caller's.
Status ReadFileDirect(FileSpec* file, int32_t row, ImageRef& image);
Status ReadTiffImage(ReadTiffParams& params);
void ReadTiffRange(ReadTiffRangeParams& params);
void PlaceTiffFile(PlaceTiffParams& params);
