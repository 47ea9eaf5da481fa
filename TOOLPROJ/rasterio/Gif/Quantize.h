// From an image to the compressed pixels of a GIF: its colours are counted, a palette is chosen, the pixels
// get its indices, the transparent ones one of their own.
#pragma once

#include "TOOLPROJ/rasterio/Gif/Passes.h"
#include "TOOLPROJ/rasterio/Gif/Writer.h"
#include "TOOLPROJ/rasterio/Settings/ExportSettings.h"

inline bool HasGifMode(const ImageDoc& image) {
    return image.mode == kGrayMode || image.mode == kIndexedMode || image.mode == kRgbMode;
}

// The place of the image's channel with an id; -1 when there is none.
int32_t FindChannelById(const ImageDoc& image, int32_t id);

// A step of progress for each row.
Status AddImageColorsToHistogram(ImageRef image, ColorHistogram& histogram);

// How many colours the palette of an animation may have. One that loses colours anyway keeps an index free
// for transparent pixels.
inline int32_t CountFrameColors(size_t colorsInImages, bool isTransparent) {
    return kMostGifColors - (isTransparent && colorsInImages > kMostGifColors);
}

struct QuantizeRequest {
    ImageRef image;
    GifFields& settings; // an exact palette of too many colours becomes adaptive
    // Gets the palette, and says which colours are transparent. Null for the frames of an animation, where
    // only what is wholly transparent counts.
    CPaletteColorList* colors;
    const ColorHistogram* histogram; // of the image, or null
    const Palette* palette;          // one that was made beforehand, or null
};

struct GifPixels {
    std::vector<uint8_t> codes;
    Palette palette;
    int32_t colorCount = 0; // with a transparent entry behind the palette
    uint16_t transparentIndex = kNoTransparentIndex;
};

// With `indexedImage` the pixels come back as a new image too, whose mask hides the transparent ones.
Status QuantizeImageForGif(const QuantizeRequest& request, ImageRef* indexedImage, GifPixels& pixels);

// Once more from such an image, after the transparency has changed.
Status EncodeIndexedImage(const QuantizeRequest& request, ImageRef indexedImage, GifPixels& pixels);

// Only chooses the palette.
Status UpdateColorList(const QuantizeRequest& request);
