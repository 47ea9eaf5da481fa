#include "TOOLPROJ/rasterio/Gif/Rows.h"

#include "Core/API/ZVTOOL.h"

static const ChannelSuite& Channels() {
    return *hostGlobals->hostServices->channels;
}

// Set bits are black.
static Status ReadBitmapRow(ImageRef image, const PixelRect& rect, std::span<Rgb> colors) {
    std::vector<uint8_t> bits(size_t(image->width + 7) / 8);
    const Status status =
        Channels().ReadChannelBits(image->channels[0].channel, &rect, bits.data(), int32_t(bits.size()), 0);
    for (size_t x = 0; x < colors.size(); ++x)
        colors[x].fill(bits[x / 8] & (0x80 >> x % 8) ? uint8_t(0) : uint8_t(255));
    return status;
}

Status RenderImagePlanes(ImageRef image, int32_t row, std::span<Rgb> colors) {
    const PixelRect rect{row, 0, row + 1, image->width};
    if (image->mode == kBitmapMode) return ReadBitmapRow(image, rect, colors);
    for (size_t i = 0; i < (image->mode == kRgbMode ? 3 : 1); ++i)
        if (const Status status = Channels().ReadChannelRect(image->channels[i].channel, &rect, &colors[0][i],
                                                             image->width * 3, 3))
            return status;
    if (image->mode == kGrayMode)
        for (Rgb& color : colors) color[1] = color[2] = color[0];
    if (image->mode != kIndexedMode) return kNoError;
    const uint8_t* palette = hostGlobals->hostServices->imageDocs->GetImageDocPalette(image);
    if (!palette) return kOutOfMemory;
    for (Rgb& color : colors) color = {palette[color[0]], palette[256 + color[0]], palette[512 + color[0]]};
    return kNoError;
}
