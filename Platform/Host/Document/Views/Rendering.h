// How objects become raster images.
#pragma once

#include "Core/API/ImageDocs.h"
#include "Platform/Host/Document/Views/Images.h"

// What holds while nobody says otherwise; an export sets it for its time.
struct RenderDefaults {
    double dotsPerInch = 72;
    bool isSmooth = true;
    bool isExact = false; // somebody asked for this resolution; else huge drawings get fewer dots
};

// An image of its own for the pixels, in the mode RGB, grey, indexed (216 even colours) or bitmap.
Status MakeImage(const RgbImage& pixels, ImageMode mode, double dotsPerInch, ImageRef* result);
