#include "TOOLPROJ/brushwork/Fills/ComparedColors.h"

#include "TOOLPROJ/brushwork/Frame/PaintModes.h"
#include "TOOLPROJ/kits/raster/Arithmetic.h"

namespace {
WIDE_LOOPS void ClearPixelsOutsideRange(size_t count, const uint8_t* pixels, ChannelRange range,
                                        uint8_t* __restrict marks) {
    for (size_t i = 0; i < count; ++i)
        marks[i] = pixels[i] < range.low || pixels[i] > range.high ? 0 : marks[i];
}

// The range is laid over white for each pixel, since a faint one tells its colour but roughly.
WIDE_LOOPS void ClearPixelsOutsideRange(size_t count, const uint8_t* pixels, const uint8_t* opacities,
                                        ChannelRange range, uint8_t* __restrict marks) {
    const int32_t low = std::max(range.low, 0), high = std::min<int32_t>(range.high, kFull);
    for (size_t i = 0; i < count; ++i) {
        const int32_t opacity = opacities[i], white = kFull - opacity, slack = opacity < kFull;
        const bool isOutside = pixels[i] < white + Over255(opacity * low) - slack ||
                               pixels[i] > white + Over255(opacity * high) + slack;
        marks[i] = isOutside ? 0 : marks[i];
    }
}

bool IsOutside(int32_t value, ChannelRange range) {
    return value < range.low || value > range.high;
}

// What the colour of a pixel over white may be.
ChannelRange RangeOf(int32_t pixel, int32_t opacity) {
    if (opacity == kFull) return {pixel, pixel};
    if (opacity == 0) return {0, kFull};
    const int32_t shown = pixel + opacity - kFull;
    return {std::clamp((shown - 1) * kFull / opacity, 0, 255),
            std::clamp((shown + 1) * kFull / opacity, 0, 255)};
}

// 0 or 255 when the tiles of one value settle it, else kTileMixed.
int32_t JudgeTile(const ComparedChannels& compared, const ChannelRanges& ranges, int32_t tile) {
    const auto valueOf = [tile](ChannelRef channel, const uint8_t* palette = nullptr) -> int32_t {
        if (Channels().GetChannelDepth(channel) != 8) return kTileMixed;
        const int32_t value = Channels().GetChannelTileValue(channel, tile);
        return value >= 0 && palette ? palette[value] : value;
    };
    const int32_t opacity = compared.transparency ? valueOf(compared.transparency) : kFull;
    if (compared.transparency && opacity >= 0 && IsOutside(opacity, ranges.opacity)) return 0;
    int32_t verdict = opacity < 0 ? kTileMixed : kFull;
    for (size_t i = 0; i < compared.channels.size(); ++i) {
        const auto [channel, isOverWhite, palette] = compared.channels[i];
        const int32_t value = isOverWhite && opacity != kFull ? kTileMixed : valueOf(channel, palette);
        if (value < 0)
            verdict = kTileMixed;
        else if (IsOutside(value, ranges.colors[i]))
            return 0;
    }
    return verdict;
}
} // namespace

void CompareColors(const ImageDocInfo& info, ChannelRef channel, bool isOverWhite,
                   std::vector<ComparedChannel>& compared) {
    if (info.mode != kIndexedMode) return compared.push_back({channel, isOverWhite});
    const uint8_t* const palette = hostGlobals->hostServices->imageDocs->GetImageDocPalette(info.image);
    for (const int32_t component : {0, 256, 512})
        compared.push_back({channel, isOverWhite, palette + component});
}

Status ReadLevels(const ComparedChannel& compared, const PixelRect& rect, uint8_t* levels) {
    const Status status = ReadPixels(compared.channel, rect, {levels, Width(rect)});
    if (compared.palette)
        for (uint8_t& level : std::span(levels, size_t(Area(rect)))) level = compared.palette[level];
    return status;
}

ComparedChannels EditedChannels(DocumentRef document) {
    const ImageDocInfo& info = *host->GetImageDocInfo(document);
    const ChannelRef transparency =
        IsMaskChannelActive(document) ? GetPaintMaskChannel(document) : ChannelRef();
    ComparedChannels compared;
    for (int32_t i = 0; i < info.image->channelCount; ++i) {
        if (!info.channels[i].targeted) continue;
        const ChannelRef channel = info.image->channels[i].channel;
        const bool isColor = i < info.colorChannelCount;
        if (transparency && (isColor || channel == transparency)) compared.transparency = transparency;
        if (transparency && channel == transparency)
            compared.isTransparencyEdited = true;
        else if (isColor)
            CompareColors(info, channel, transparency && !HasFixedColors(info.mode), compared.channels);
        else
            compared.channels.push_back({channel});
    }
    return compared;
}

Status ReadOpacities(const ComparedChannels& compared, const PixelRect& rect,
                     std::vector<uint8_t>& opacities) {
    if (!compared.transparency) return kNoError;
    opacities.resize(size_t(Area(rect)));
    return ReadPixels(compared.transparency, rect, {opacities.data(), Width(rect)});
}

void WidenChannelRanges(const ComparedChannels& compared, ChannelRanges& ranges, int32_t tolerance) {
    const auto widen = [tolerance](ChannelRange& range) {
        range = {range.low - tolerance, range.high + tolerance};
    };
    // Where no pixel told its colour well, it is between those that they told.
    for (ChannelRange& range : ranges.colors) {
        if (range.low > range.high) std::swap(range.low, range.high);
        widen(range);
    }
    // What is seen has nothing in common with what isn't. How much it is seen counts only by itself.
    const ChannelRange opacity = ranges.opacity;
    if (compared.channels.empty()) {
        ranges.opacity = {opacity.low ? std::max(opacity.low - tolerance, 1) : 0, opacity.high + tolerance};
        return;
    }
    const int32_t clear = compared.isTransparencyEdited ? kHardlySeen : 0;
    ranges.opacity = {opacity.low || !compared.isTransparencyEdited,
                      opacity.high > kHardlySeen ? kFull : clear};
}

Status MeasureChannelRanges(const ComparedChannels& compared, const PixelRect& rect,
                            std::span<const uint8_t> marks, ChannelRanges& ranges) {
    std::vector<uint8_t> opacities, pixels(marks.size());
    if (const Status status = ReadOpacities(compared, rect, opacities)) return status;
    for (size_t i = 0; i < opacities.size(); ++i)
        if (marks[i])
            ranges.opacity = {std::min<int32_t>(ranges.opacity.low, opacities[i]),
                              std::max<int32_t>(ranges.opacity.high, opacities[i])};
    ranges.colors.resize(compared.channels.size());
    for (size_t channel = 0; channel < compared.channels.size(); ++channel) {
        const bool isOverWhite = compared.channels[channel].isOverWhite;
        if (const Status status = ReadLevels(compared.channels[channel], rect, pixels.data())) return status;
        ChannelRange& range = ranges.colors[channel];
        for (size_t i = 0; i < marks.size(); ++i) {
            if (!marks[i]) continue;
            const ChannelRange own = RangeOf(pixels[i], isOverWhite ? opacities[i] : kFull);
            range = {std::min(range.low, own.high), std::max(range.high, own.low)};
        }
    }
    return kNoError;
}

Status MarkPixelsInRanges(const ComparedChannels& compared, const ChannelRanges& ranges,
                          const PixelRect& rect, uint8_t* marks) {
    std::vector<uint8_t> opacities, pixels(size_t(Area(rect)));
    if (const Status status = ReadOpacities(compared, rect, opacities)) return status;
    std::fill_n(marks, pixels.size(), kFull);
    if (compared.transparency)
        ClearPixelsOutsideRange(pixels.size(), opacities.data(), ranges.opacity, marks);
    for (size_t i = 0; i < compared.channels.size(); ++i) {
        if (const Status status = ReadLevels(compared.channels[i], rect, pixels.data())) return status;
        if (compared.channels[i].isOverWhite)
            ClearPixelsOutsideRange(pixels.size(), pixels.data(), opacities.data(), ranges.colors[i], marks);
        else
            ClearPixelsOutsideRange(pixels.size(), pixels.data(), ranges.colors[i], marks);
    }
    return kNoError;
}

Status SelectSimilarTiles(const ComparedChannels& compared, ChannelRanges ranges, ChannelRef destination) {
    // Fainter pixels, at the edges of any shape, could have every colour.
    constexpr int32_t kLeastTelling = 5;
    const bool goesByColor = std::ranges::any_of(compared.channels, &ComparedChannel::isOverWhite);
    if (goesByColor && ranges.opacity.low > 0)
        ranges.opacity.low = std::max(ranges.opacity.low, kLeastTelling);
    Status status = kNoError;
    for (int32_t tile = 1; tile <= Channels().CountChannelTiles(destination) && !status; ++tile) {
        if (const int32_t value = JudgeTile(compared, ranges, tile); value != kTileMixed) {
            status = Channels().SetChannelTileValue(destination, tile, value);
            continue;
        }
        PixelRect rect;
        Channels().GetChannelTileOrigin(destination, tile, &rect);
        TileBuffer marks;
        status = MarkPixelsInRanges(compared, ranges, rect, marks.data());
        if (!status) status = WritePixels(destination, rect, {marks.data(), Width(rect)});
    }
    return status;
}

Status MarkPixelsWithinTolerance(int32_t x, int32_t y, const ComparedChannels& compared,
                                 ChannelRef destination, int32_t tolerance) {
    constexpr uint8_t kMarked[] = {kFull};
    ChannelRanges ranges;
    if (const Status status = MeasureChannelRanges(compared, {y, x, y + 1, x + 1}, kMarked, ranges))
        return status;
    WidenChannelRanges(compared, ranges, tolerance);
    return SelectSimilarTiles(compared, ranges, destination);
}
