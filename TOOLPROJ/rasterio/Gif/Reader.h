// The structure of a GIF file. Its pixels are skipped: the imaging library reads those.
#pragma once

#include "Core/API/GifImageSuite.h"

#include <vector>

struct GifStructure {
    int16_t screenWidth = 0, screenHeight = 0;
    bool checksCodes = false;     // set by the caller: a code that stands for no string is a failure
    std::vector<GifFrame> frames; // without pixels; after a failure those before it
};

int32_t IsGifFile(const FileSpec* file);

// kErrBadFileData for what isn't of the format, kEndOfFile for a file without its trailer.
Status ReadGifStructure(const FileSpec* file, GifStructure& structure);
