// A picture that is about to be drawn. Any part of its pixels can be had, also by several threads at once, so
// that nobody needs all of a large one.
#pragma once

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Views/Images.h"

#include <functional>

struct PictureSource {
    int32_t height = 0, width = 0;
    int32_t samples = 3; // as in an RgbImage
    bool isOpaque = true;
    std::function<RgbImage(const PixelRect& part)> read; // the part lies within the picture
};

// Of what is drawn of an image. The hidden colours, a bit each, are left out; a CMYK picture in which nothing
// is transparent may keep its inks.
PictureSource SourceOf(ImageRef image, uint32_t hidden, bool keepsInks);

// Of pixels in memory, which have to stay there.
PictureSource SourceOf(const RgbImage& image);

// As a page that is drawn by its inks has it: see DrawnInks.h.
PictureSource InDrawnInks(PictureSource picture);
RgbImage InDrawnInks(RgbImage image);

// Black darkens the coloured inks below it. If these went as fast as it comes, a shadow would begin with a
// pale rim, so they go later where it stands alone. Both are the same picture, by its inks.
void KeepInksUnderBlack(RgbImage& colored, const RgbImage& black);

// With the levels of another image, of whatever size, as its opacity.
PictureSource Covered(PictureSource picture, ImageRef mask);
PictureSource Faded(PictureSource picture, int strength); // 255 leaves it as it is

// Whether the sides of the picture run along those of the device. Then it is given upright from here on:
// flips and quarter turns only change the order of its pixels.
bool Straighten(PictureSource& picture, Affine& toDevice);
