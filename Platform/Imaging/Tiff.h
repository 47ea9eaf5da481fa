// libtiff's files with owners, for this folder's sources only.
#pragma once

#include "Platform/Imaging/Picture.h"
#include "Platform/Windows/Kernel/LateFunctions.h"

#include <tiffio.h>

// The library brings six others along: LIBTIFF(TIFFFlush)(tiff).
#define LIBTIFF(function) LATE(TIFF_LIBRARY, function)

struct TiffCloser {
    void operator()(TIFF* tiff) const { LIBTIFF(TIFFClose)(tiff); }
};
using OwnedTiff = std::unique_ptr<TIFF, TiffCloser>;

// How libtiff reaches a file. Its procedures answer -1 or 0 for failures, and mustn't throw.
struct TiffAccess {
    TIFFReadWriteProc read, write;
    TIFFSeekProc seek;
    TIFFSizeProc size;
    TIFFMapFileProc map;
    TIFFErrorHandlerExtR warn = nullptr; // of errors too; gets the file
};

// Null when it can't be opened. Nothing is printed.
OwnedTiff OpenTiff(const char* mode, void* file, const TiffAccess& access);
