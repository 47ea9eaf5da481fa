// The frames of a GIF file may be smaller than its picture, and then lie somewhere in it.
#include "TOOLPROJ/rasterio/Import/GifPosition.h"

#include "TOOLPROJ/rasterio/Gif/Reader.h"

#include <algorithm>
#include <utility>

static Fixed Position(int16_t pixels) {
    return std::min<int32_t>(uint16_t(pixels), kMostImageSide) * kFixedOne;
}

void TakeGifPosition(ImportRequest& request) {
    if (request.frames.empty()) {
        GifStructure structure;
        ReadGifStructure(request.fileSpec, structure); // what comes before a damage is good enough
        request.screenWidth = uint16_t(structure.screenWidth);
        request.screenHeight = uint16_t(structure.screenHeight);
        request.frames = std::move(structure.frames);
    }
    const size_t index = size_t(request.currentImage - 1);
    const GifFrame frame = index < request.frames.size() ? request.frames[index] : GifFrame{};
    const bool isOutside =
        uint16_t(frame.left) >= request.screenWidth || uint16_t(frame.top) >= request.screenHeight;
    if (isOutside && request.firstImage == request.lastImage)
        return; // alone it lies in the corner, to be seen
    request.left = Position(frame.left);
    request.top = Position(frame.top);
}
