#include "TOOLPROJ/brushwork/Frame/Pixels.h"

#include "TOOLPROJ/kits/raster/Bits.h"

#include <vector>

Status OwnedChannel::NewCopyOf(ChannelRef source) {
    const PixelRect all = BoundsOf(source);
    if (const Status status = New(all.bottom, all.right, Channels().GetChannelDepth(source))) return status;
    return Channels().CopyChannelArea(source, &all, channel, &all);
}

PixelRect BoundsOf(ChannelRef channel) {
    return {0, 0, Channels().GetChannelHeight(channel), Channels().GetChannelWidth(channel)};
}

Status ReadPixels(ChannelRef channel, const PixelRect& rect, OutRows pixels, int32_t step) {
    if (Channels().GetChannelDepth(channel) != 1)
        return Channels().ReadChannelRect(channel, &rect, pixels.data, pixels.rowBytes, step);
    const int32_t rowBytes = (Width(rect) + 7) / 8;
    std::vector<uint8_t> bits(size_t(Height(rect)) * size_t(rowBytes));
    if (const Status status = Channels().ReadChannelBits(channel, &rect, bits.data(), rowBytes, 0))
        return status;
    UnpackBitRows(Height(rect), Width(rect), bits.data(), rowBytes, pixels.data, pixels.rowBytes, 0);
    return kNoError;
}

Status WritePixels(ChannelRef channel, const PixelRect& rect, Rows pixels, int32_t step) {
    if (Channels().GetChannelDepth(channel) != 1)
        return Channels().WriteChannelRect(channel, &rect, pixels.data, pixels.rowBytes, step);
    const int32_t rowBytes = (Width(rect) + 7) / 8;
    std::vector<uint8_t> bits(size_t(Height(rect)) * size_t(rowBytes));
    PackBitRows(Height(rect), Width(rect), pixels.data, pixels.rowBytes, bits.data(), rowBytes);
    return Channels().WriteChannelBits(channel, &rect, bits.data(), rowBytes, 0);
}

static int32_t CountTiles(int32_t pixels) {
    return (pixels + kTileSide - 1) / kTileSide;
}

int32_t CountImageTiles(int32_t height, int32_t width) {
    return CountTiles(height) * CountTiles(width);
}

PixelRect GetImageTileRect(int32_t height, int32_t width, int32_t tile) {
    const int32_t across = CountTiles(width);
    const int32_t top = (tile - 1) / across * kTileSide, left = (tile - 1) % across * kTileSide;
    return {top, left, std::min(top + kTileSide, height), std::min(left + kTileSide, width)};
}

ChannelRef GetPaintMaskChannel(DocumentRef document) {
    const ImageDocInfo* info = document ? host->GetImageDocInfo(document) : nullptr;
    if (!info || !(info->image->flags & kImageHasMask)) return {};
    return info->image->channels[info->colorChannelCount].channel;
}

bool IsMaskChannelActive(DocumentRef document) {
    return GetPaintMaskChannel(document) && host->GetImageDocInfo(document)->mode != kBitmapMode;
}
