// Pixel work on images with transparency, which keep their colours laid over white.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Pixels.h"

#include <algorithm>
#include <vector>

// Take the output's colours off the white, and lay them over it again. Other images stay as they are.
Status TakeOffWhite(FilterRecord& record);
Status LayOverWhite(FilterRecord& record);

// The opacity of the input's pixels, row by row; empty when all are opaque. It asks the host for pixels, so
// it comes before the work on them.
Status ReadOpacities(FilterRecord& record, std::vector<uint8_t>& opacities);

// How much lighter a pixel is than another one would be with its opacity. As far as the other one is less
// opaque, it counts as the pixel's own colour.
inline int32_t LighterBy(uint8_t pixel, int32_t opacity, uint8_t other, int32_t otherOpacity) {
    const int32_t difference = (255 - other) * opacity - (255 - pixel) * otherOpacity;
    return difference / std::max({opacity, otherOpacity, 1});
}

// As WorkInBands, for work that compares the pixels of one plane with those around them, up to `margin`
// pixels away: it gets their colours without the white, and as far as they are seen.
enum class OpacityWork { kNone, kLikeColors }; // what else the filter does to the transparency
Status WorkOnSeenColors(FilterRecord& record, BandWorker worker, int32_t margin, OpacityWork opacityWork);
template <BandWorker worker, int32_t margin, OpacityWork opacityWork = OpacityWork::kNone>
Status WorkOnSeenColors(FilterRecord& record) {
    return WorkOnSeenColors(record, worker, margin, opacityWork);
}
