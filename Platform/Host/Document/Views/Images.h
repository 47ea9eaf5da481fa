// Images on their way to a view's DrawViewImage, which takes pixels of the device.
#pragma once

#include "Core/API/ImageDocs.h"
#include "Core/API/Types.h"
#include "Platform/Host/Document/Objects/Affine.h"

#include <vector>

struct RgbImage {
    int32_t width = 0, height = 0;
    std::vector<uint8_t> pixels;  // red, green, blue; see `samples`
    std::vector<uint8_t> opacity; // empty when all is opaque

    // Where it is only a part: its place in the whole image, and that one's size.
    int32_t top = 0, left = 0;
    int32_t wholeWidth = 0, wholeHeight = 0;

    // 4 where an exporter gets the inks of an opaque CMYK picture: 255 is no ink.
    int32_t samples = 3;

    PSPixelMap Map();           // of the colours
    void LayOn(uint8_t ground); // a grey; all is opaque then
    void Fade(int strength);    // 255 leaves it as it is
};

// The area of the image, or all of it; empty for an image without pixels.
RgbImage ReadImage(ImageRef image);

// Draws an image into a rectangle of the document, with a blend mode as ObjectTransparencySuite has them.
void DrawRgbImage(const RgbImage& image, const FixedRect& frame, int16_t mode = 1);

ImageRef PaintImageOf(ObjectRef object); // null for other objects
void DrawPaintObject(ObjectRef object);
