// The frames of a GIF file may be smaller than its picture, and then lie somewhere in it.
#include "TOOLPROJ/rasterio/Import/GifPosition.h"

#include "TOOLPROJ/rasterio/Gif/Reader.h"

#include <algorithm>

static Fixed Position(int16_t pixels) {
    return std::min<int32_t>(uint16_t(pixels), kMostImageSide) * kFixedOne;
}

void TakeGifPosition(ImportRequest& request) {
    GifStructure structure;
    ReadGifStructure(request.fileSpec, structure); // what comes before a damage is good enough
    const size_t index = size_t(request.currentImage - 1);
    const GifFrame frame = index < structure.frames.size() ? structure.frames[index] : GifFrame{};
    request.left = Position(frame.left);
    request.top = Position(frame.top);
}
