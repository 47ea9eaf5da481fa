// Raster images, channels, pixel rows and the run of a filter.
#pragma once

#include "Core/API/FilterRecord.h"
#include "Core/API/PixelMap.h"
#include "Core/API/PixelOps.h"

struct ImageProcs {};

struct ImageGlobals {
    const HostImageOps* imageOps;
    const HostBitmapOps* bitmapOps; // only while hasBitmapOps is set
    uint8_t hasBitmapOps;
};
