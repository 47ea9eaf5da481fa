// The colours of pixels, for tools that look for more of a kind, and ranges of them.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Pixels.h"

#include <span>
#include <vector>

struct ComparedChannel {
    ChannelRef channel;
    bool isOverWhite = false;         // its colours lie over white, as far as the image is transparent
    const uint8_t* palette = nullptr; // one component of the colours that the pixels are numbers of
};
// A channel of colours as it is compared: those of a palette by what they look like, not by their numbers.
void CompareColors(const ImageDocInfo& info, ChannelRef channel, bool isOverWhite,
                   std::vector<ComparedChannel>& compared);
Status ReadLevels(const ComparedChannel& compared, const PixelRect& rect, uint8_t* levels);

constexpr int32_t kHardlySeen = 1; // pixels of no more opacity belong to what is clear around a soft edge

// What the pixels of an image are compared by. Where it is clear there is no colour.
struct ComparedChannels {
    std::vector<ComparedChannel> channels; // without the transparency
    ChannelRef transparency;               // 0 when there is none to heed
    bool isTransparencyEdited = false;     // else nothing begins where the image is clear
};
// Those that are edited.
ComparedChannels EditedChannels(DocumentRef document);

// Empty when there is no transparency.
Status ReadOpacities(const ComparedChannels& compared, const PixelRect& rect,
                     std::vector<uint8_t>& opacities);

struct ChannelRange {
    int32_t low = 255, high = 0; // both included; this one is empty
};
// One for each channel, and one for the transparency.
struct ChannelRanges {
    std::vector<ChannelRange> colors;
    ChannelRange opacity;
};
void WidenChannelRanges(const ComparedChannels& compared, ChannelRanges& ranges, int32_t tolerance);

// Widens the ranges as far as the marked pixels of a rectangle need it.
Status MeasureChannelRanges(const ComparedChannels& compared, const PixelRect& rect,
                            std::span<const uint8_t> marks, ChannelRanges& ranges);
// Sets the bytes of a rectangle to 255 where each channel lies in its range, and to 0 elsewhere.
Status MarkPixelsInRanges(const ComparedChannels& compared, const ChannelRanges& ranges,
                          const PixelRect& rect, uint8_t* marks);
// The same for the whole image, connected or not.
Status SelectSimilarTiles(const ComparedChannels& compared, ChannelRanges ranges, ChannelRef destination);
Status MarkPixelsWithinTolerance(int32_t x, int32_t y, const ComparedChannels& compared,
                                 ChannelRef destination, int32_t tolerance);
