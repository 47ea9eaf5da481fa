// Grey images that are shown in colours.
#include "Core/API/HostServices.h"
#include "Core/API/ImageDocs.h"
#include "Platform/Host/Document/Images/Images.h"

#include <array>
#include <new>
#include <utility>

namespace {
using Levels = std::array<uint8_t, 256>;

// What each level is in a plane of the colours, or in the transparency after them.
Levels PlaneOf(const ImageColorTable& table, int32_t plane) {
    constexpr int32_t kTransparency = 3;
    Levels values;
    for (int32_t level = 0; level < 256; ++level)
        values[size_t(level)] = plane == kTransparency ? 255 : table.colors[plane * 256 + level];
    // Colours are laid over white, so what isn't shown is white.
    if (table.transparentEntry >= 0 && table.transparentEntry < 256)
        values[size_t(table.transparentEntry)] = plane == kTransparency ? 0 : 255;
    return values;
}

void LookUp(const Channel& levels, const Levels& values, Channel& result) {
    uint8_t pixels[kTileSide * kTileSide] = {};
    for (int32_t tile = 1; tile <= levels.CountTiles(); ++tile) {
        const PixelRect rect = levels.TileRect(tile);
        levels.Read(rect, pixels, kTileSide, 1);
        for (uint8_t& pixel : pixels) pixel = values[pixel];
        result.Write(rect, pixels, kTileSide, 1);
    }
}

Status ConvertImageTable(ImageRef image) {
    if (!image->colorTable || image->mode != kGrayMode) return kBadParameter;
    const ImageColorTable& table = *image->colorTable;
    ImageRef colored;
    const bool withMask = table.transparentEntry >= 0;
    const Status status = NewImageDoc(kRgbMode, image->height, image->width, withMask, &colored);
    if (status != kNoError) return status;
    const Channel& levels = *FindChannel(image->channels[0].channel);
    try {
        for (int32_t plane = 0; plane < colored->channelCount; ++plane)
            LookUp(levels, PlaneOf(table, plane), *FindChannel(colored->channels[plane].channel));
    } catch (const std::bad_alloc&) {
        DisposeImageDoc(colored);
        return kOutOfMemory;
    }
    // The image stays the one that others know; what it was goes.
    colored->hResolution = image->hResolution;
    colored->vResolution = image->vResolution;
    std::swap(colored->name, image->name);
    std::swap(*colored, *image);
    DisposeImageDoc(colored);
    return kNoError;
}
} // namespace

void BuildColorTables(ImageProcs& procs) {
    procs.ConvertImageTable = ConvertImageTable;
}
