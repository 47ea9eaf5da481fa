#include "TOOLPROJ/rasterio/Web/EncoderCopy.h"

#include "TOOLPROJ/kits/raster/Matte.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"
#include "TOOLPROJ/rasterio/AllCores.h"
#include "TOOLPROJ/rasterio/Export/FileRows.h"

#include <algorithm>
#include <vector>

namespace {
const ChannelSuite& Channels() {
    return *hostGlobals->hostServices->channels;
}

// ---- The mask of a picture that may stay as it is otherwise

// Shares the memory of both; whole tiles that are opaque keep it.
Status ShareChannels(const ExportRequest& request, const ImageDoc& copy, int32_t colors) {
    const PixelRect all{0, 0, copy.height, copy.width};
    for (int32_t i = 0; i <= colors; ++i) {
        const ImageChannel& source = i < colors ? request.image->channels[i] : request.mask->channels[0];
        if (const Status status =
                Channels().CopyChannelArea(source.channel, &all, copy.channels[i].channel, &all))
            return status;
    }
    return kNoError;
}

Status LayTileOnWhite(const ImageDoc& image, int32_t colors, int32_t tile) {
    uint8_t cover[kTileSide * kTileSide], samples[kTileSide * kTileSide];
    PixelRect rect;
    Channels().GetChannelTileOrigin(image.channels[colors].channel, tile, &rect);
    const int32_t height = RectHeight(rect), width = RectWidth(rect);
    Status status = Channels().ReadChannelRect(image.channels[colors].channel, &rect, cover, width, 1);
    const auto isOpaque = [](uint8_t level) { return level == 255; };
    if (status != kNoError || std::all_of(cover, cover + height * width, isOpaque)) return status;
    for (int32_t i = 0; i < colors && status == kNoError; ++i) {
        status = Channels().ReadChannelRect(image.channels[i].channel, &rect, samples, width, 1);
        MatteRows(height, width, 1, samples, width, cover, width, samples, width);
        if (status == kNoError)
            status = Channels().WriteChannelRect(image.channels[i].channel, &rect, samples, width, 1);
    }
    return status;
}

Status JoinMask(const ExportRequest& request, const ImageDoc& copy) {
    const int32_t colors = host->GetModeChannelCount(copy.mode);
    if (const Status status = ShareChannels(request, copy, colors)) return status;
    return DoOnAllCores(Channels().CountChannelTiles(copy.channels[0].channel),
                        [&](int32_t i) { return LayTileOnWhite(copy, colors, i + 1); });
}

// ---- All else: row by row, as files get it

Status CopyPalette(const ImageDoc& image, ImageRef copy) {
    uint8_t* const palette = hostGlobals->hostServices->imageDocs->GetImageDocPalette(copy);
    if (!palette) return kOutOfMemory;
    std::copy_n(&image.palette[0], 768, palette);
    return kNoError;
}

Status CopyRows(FileRows& rows, const ImageDoc& copy) {
    const int32_t planes = host->GetModeChannelCount(rows.mode);
    std::vector<uint8_t> row(size_t(copy.width) * size_t(planes)), opacity(size_t(copy.width));
    Status status = kNoError;
    for (int32_t y = 0; y < copy.height && status == kNoError; ++y) {
        const auto write = [&](int32_t channel, const uint8_t* samples, int32_t step) {
            const PixelRect rect{y, 0, y + 1, copy.width};
            if (status == kNoError)
                status = Channels().WriteChannelRect(copy.channels[channel].channel, &rect, samples, 0, step);
        };
        status = rows.Read(y, row.data(), nullptr);
        for (int32_t plane = 0; plane < planes; ++plane)
            write(plane, &row[size_t(planes - 1 - plane)], planes);
        if (status != kNoError || !rows.HasOpacity()) continue;
        status = rows.ReadOpacity(y, opacity.data());
        write(planes, opacity.data(), 1);
    }
    return status;
}

Status CopyPixels(const ExportRequest& request, FileRows& rows, const OwnedImage& copy) {
    const ImageDoc& image = *request.image;
    const bool fits =
        request.mask && request.mask->height == image.height && request.mask->width == image.width;
    if (fits && rows.mode == image.mode && (image.mode == kGrayMode || image.mode == kRgbMode))
        return JoinMask(request, *copy.Get());
    if (rows.mode == kIndexedMode && image.palette)
        if (const Status status = CopyPalette(image, copy.Get())) return status;
    return CopyRows(rows, *copy.Get());
}

// Beside the colours and the image's own transparency. One of them may say what is to be transparent.
Status AddOtherChannels(const ImageDoc& image, ImageDoc& copy) {
    const PixelRect all{0, 0, copy.height, copy.width};
    const int32_t first = host->GetModeChannelCount(image.mode) + (image.flags & kImageHasMask ? 1 : 0);
    for (int32_t i = first; i < image.channelCount && copy.channelCount < kMostImageChannels; ++i) {
        const ChannelRef source = image.channels[i].channel;
        ImageChannel added = image.channels[i];
        added.id = ++copy.nextChannelId;
        if (const Status status = Channels().NewChannel(copy.height, copy.width,
                                                        Channels().GetChannelDepth(source), &added.channel))
            return status;
        copy.channels[copy.channelCount++] = added;
        if (const Status status = Channels().CopyChannelArea(source, &all, added.channel, &all))
            return status;
    }
    return kNoError;
}
} // namespace

Status CopyForEncoder(const ExportRequest& request, OwnedImage& copy) {
    const ImageDoc& image = *request.image;
    FileRows rows(request);
    const bool isKept = rows.mode == image.mode;
    const bool isJpegMode =
        request.libraryFormat == kRouteJpeg && image.mode >= kGrayMode && image.mode <= kCmykMode;
    if ((isKept || isJpegMode) && !request.mask) return kNoError;

    if (const Status status = hostGlobals->hostServices->imageDocs->NewImageDoc(
            rows.mode, image.height, image.width, rows.HasOpacity(), copy.Place()))
        return status;
    copy->hResolution = image.hResolution;
    copy->vResolution = image.vResolution;
    const Status status = CopyPixels(request, rows, copy);
    return status == kNoError ? AddOtherChannels(image, *copy.Get()) : status;
}
