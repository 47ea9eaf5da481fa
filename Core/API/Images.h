// Raster images: what the host offers for them beside the suites of ImageDocs.h, Channels.h and PixelOps.h.
#pragma once

#include "Core/API/Offscreens.h"

constexpr Status kNothingToShow = -500;

struct ImageProcs : OffscreenProcs {
    // The colour channels of a mode: 1, 3 or 4.
    int32_t (*GetModeChannelCount)(ImageMode mode);

    // Turns pixels of any mode into the mode and layout of the destination, which has the same size: grey,
    // RGB or CMYK. The palette is that of indexed pixels, in planes, and may be null for others.
    Status (*ConvertPixelMap)(const PSPixelMap* source, const PSPixelMap* destination,
                              const uint8_t* palette);

    // Turns a grey image with a colour table into an RGB image of these colours; a transparent entry becomes
    // its transparency.
    Status (*ConvertImageTable)(ImageRef image);

    // Appends what lies in an area of the current page to an open file, as a TIFF picture with a pixel for
    // each point. kNothingToShow when there is no page.
    Status (*RenderPreviewToFile)(const FixedRect* area, struct HostFile* file);
};

struct ImageGlobals {
    uint8_t hasBitmapOps; // modules offer their row work to hostServices->bitmapOps first
};
