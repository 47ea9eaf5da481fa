#include "Platform/Host/Document/Views/ShownChannels.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Views/View.h"

#include <algorithm>

namespace {
// Null unless it is the image that is being painted, in the window.
const ImageDocInfo* PaintedInWindow(ImageRef image) {
    const ImageDocInfo* info = GetImageDocInfo(GetPaintEditDocument());
    return info && info->image == image && CurrentView().purpose.IsForWindow() ? info : nullptr;
}

// The transparency shows in the image's opacity.
std::vector<int32_t> ChannelsThatAreOn(const ImageDocInfo& info) {
    const int32_t transparency = info.image->flags & kImageHasMask ? info.colorChannelCount : -1;
    std::vector<int32_t> on;
    for (int32_t i = 0; i < info.image->channelCount; ++i)
        if (info.channels[i].visible && i != transparency) on.push_back(i);
    return on;
}

std::vector<uint8_t> LevelsOf(const ImageDoc& image, int32_t index, const RgbImage& shown) {
    const int32_t top = image.area.top + shown.top, left = image.area.left + shown.left;
    std::vector<uint8_t> levels(shown.pixels.size() / 3);
    if (const Channel* channel = FindChannel(image.channels[index].channel))
        channel->Read({top, left, top + shown.height, left + shown.width}, levels.data(), shown.width, 1);
    return levels;
}

// Also where the image is transparent.
void LayColorOver(RgbImage& shown, const std::vector<uint8_t>& levels, const ImageChannel& channel) {
    const uint8_t color[3] = {channel.red, channel.green, channel.blue};
    constexpr uint32_t kFull = 255 * 255;
    for (size_t i = 0; i < levels.size(); ++i) {
        const uint32_t opacity = shown.opacity.empty() ? 255 : shown.opacity[i],
                       strength = (255u - levels[i]) * uint32_t(channel.opacity),
                       below = (kFull - strength) * opacity, whole = below + strength * 255;
        if (strength == 0) continue;
        for (size_t c = 0; c < 3; ++c) {
            uint8_t& value = shown.pixels[i * 3 + c];
            value = uint8_t((value * below + color[c] * strength * 255 + whole / 2) / whole);
        }
        if (!shown.opacity.empty()) shown.opacity[i] = uint8_t((whole + kFull / 2) / kFull);
    }
}
} // namespace

uint32_t HiddenColors(ImageRef image) {
    const ImageDocInfo* info = PaintedInWindow(image);
    uint32_t hidden = 0;
    for (int32_t i = 0; info && i < info->colorChannelCount; ++i)
        if (!info->channels[i].visible) hidden |= 1u << i;
    return hidden;
}

uint8_t NothingOf(ImageMode mode, int32_t color) {
    if (mode == kCmykMode) return 255; // no ink
    return mode == kLabMode && color > 0 ? 128 : 0;
}

void ShowChannelsThatAreOn(ImageRef image, RgbImage& shown) {
    const ImageDocInfo* painted = PaintedInWindow(image);
    if (!painted) return;
    const ImageDocInfo& info = *painted;
    const std::vector<int32_t> on = ChannelsThatAreOn(info);
    const bool isAlone = on.size() == 1 && (on[0] > 0 || info.colorChannelCount > 1);
    if (isAlone) {
        const std::vector<uint8_t> levels = LevelsOf(*info.image, on[0], shown);
        for (size_t i = 0; i < shown.pixels.size(); ++i) shown.pixels[i] = levels[i / 3];
        if (on[0] >= info.colorChannelCount) shown.opacity.clear(); // a selection has none
        return;
    }
    for (const int32_t index : on)
        if (index >= info.colorChannelCount)
            LayColorOver(shown, LevelsOf(*info.image, index, shown), info.image->channels[index]);
}
