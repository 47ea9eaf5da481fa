// Drawing into memory: off-screens, and polygons straight into rows of pixels.
#pragma once

#include "Core/API/PixelMap.h"
#include "Platform/Windows/Types.h"

using OffscreenRef = Reference<struct OffscreenKind>; // 0 is none
using PictureRef = Reference<struct PictureKind>;     // a recorded drawing

struct OffscreenProcs {
    // A buffer for a frame in points, one pixel a point, all 0. The depth in bits: 1, 8 (palette places), 16
    // (five bits each of red, green and blue) or 24 (blue, green, red); 0 is the screen's.
    Status (*NewOffscreen)(const FixedRect* frame, int32_t depth, OffscreenRef* offscreen);
    // Draws into the caller's own pixels, of the mode grey, RGB or CMYK.
    Status (*NewOffscreenForPixels)(const PSPixelMap* pixels, OffscreenRef* offscreen);
    void (*DisposeOffscreen)(OffscreenRef offscreen);

    // Smooths edges by a level from 1 to 4; 0 is off.
    void (*SetOffscreenAntialiasing)(OffscreenRef offscreen, int32_t level);
    // The 256 colours of an 8-bit one.
    void (*SetOffscreenColors)(OffscreenRef offscreen, const struct RGBQUAD* colors);
    const struct RGBQUAD* (*GetHostPalette)();

    // From here to UnlockOffscreen everything that the current view draws goes there, and the pixels stay in
    // place.
    bool (*LockOffscreen)(OffscreenRef offscreen);
    void (*UnlockOffscreen)(OffscreenRef offscreen);
    HDC (*GetOffscreenContext)(OffscreenRef offscreen); // of a locked one
    void (*GetOffscreenPixelMap)(OffscreenRef offscreen, PSPixelMap* pixels);

    void (*GetPictureFrame)(PictureRef picture, FixedRect* frame);
    void (*DrawPicture)(PictureRef picture, const FixedRect* frame);
};

struct PolygonTarget {
    uint8_t* topLeft; // the pixel of the area's top left corner
    int32_t rowBytes;
    int32_t step; // from pixel to pixel
};

// "KTR Image Map Polygon Render", version 1: fills one closed polygon, cut off at the area. Points inside an
// odd number of turns are filled.
struct PolygonRenderSuite {
    // A pixel is filled when its middle is inside.
    Status (*RenderPolygon)(const PixelRect* area, int32_t count, const POINT* points, uint8_t value,
                            const PolygonTarget* target);
    // Points in sixteenths of a pixel; pixels at the edge get a part of the value.
    Status (*RenderPolygonSubpixel)(const PixelRect* area, int32_t count, const POINT* points, uint8_t value,
                                    const PolygonTarget* target);
};
