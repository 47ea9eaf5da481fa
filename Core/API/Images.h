// Raster images: what the host offers for them beside the suites of ImageDocs.h, Channels.h and PixelOps.h.
#pragma once

#include "Core/API/FilterRecord.h"
#include "Core/API/ImageDocs.h"
#include "Core/API/Offscreens.h"
#include "Core/API/PixelOps.h"

struct ImageProcs : OffscreenProcs {
    // The colour channels of a mode: 1, 3 or 4.
    int32_t (*GetModeChannelCount)(ImageMode mode);

    // Turns pixels of any mode into the mode and layout of the destination, which has the same size: grey,
    // RGB or CMYK. The palette is that of indexed pixels, in planes, and may be null for others.
    Status (*ConvertPixelMap)(const PSPixelMap* source, const PSPixelMap* destination,
                              const uint8_t* palette);

    // How the colours of a one-channel image are shown, as its colorTable keeps it: turns it into the image's
    // own pixels, and tells its transparent entry.
    Status (*ConvertImageTable)(ImageRef image);
    void (*GetImageColorTable)(AnyBlock colorTable, uint8_t* transparency, int16_t* transparentEntry);
};

struct ImageGlobals {
    uint8_t hasBitmapOps; // modules offer their row work to hostServices->bitmapOps first
};
