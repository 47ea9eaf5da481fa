// Images as the frames of one GIF file.
#pragma once

#include "Core/API/ImageIOSuite.h"
#include "TOOLPROJ/rasterio/Gif/Format.h"

#include <vector>

struct AnimationFrame {
    ImageRef image; // lies at its `area`; the last of its extra channels is its transparency
    uint16_t delay; // hundredths of a second
};
using GifFrameList = std::vector<AnimationFrame>;

// The picture is as wide as the widest frame and as high as the highest. `disposal` is kGifRestoreBackground,
// or 0 to leave it open.
Status WriteAnimatedGifFrames(const GifFrameList& frames, const AnimatedGifOptions& options, uint8_t disposal,
                              std::vector<uint8_t>& file);
