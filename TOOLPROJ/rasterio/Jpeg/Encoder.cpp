#include "TOOLPROJ/rasterio/Jpeg/Encoder.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

#include <algorithm>

namespace {
// The percentage of the standard tables. The quality is a float a little off its decimal value: 0.8 gives 19.
int32_t QualityScale(float quality) {
    return int32_t(std::clamp(100 - double(quality) * 100, 0.0, 25500.0));
}

template <class Visit> Status ForEachTile(const JpegFrame& frame, Visit visit) {
    for (int32_t top = 0; top < frame.height; top += kTileSide) {
        for (int32_t left = 0; left < frame.width; left += kTileSide) {
            const PixelRect tile{top, left, std::min(top + kTileSide, frame.height),
                                 std::min(left + kTileSide, frame.width)};
            if (const Status status = visit(tile)) return status;
            if (const Status status = NextProgressValue(int64_t(RectHeight(tile)) * RectWidth(tile)))
                return status;
        }
    }
    return kNoError;
}

// Calls visit(block, its first sample, its table) for the blocks of all components in a tile.
template <class Visit>
void ForEachBlock(const JpegFrame& frame, const PixelRect& tile, JpegSource& source, Visit visit) {
    for (size_t i = 0; i < frame.components.size(); ++i) {
        const JpegComponent& component = frame.components[i];
        const int32_t blockPixels = kBlockSide * source.DivisorOf(i), blocksInTile = kTileSide / blockPixels;
        const int32_t top = tile.top / blockPixels, left = tile.left / blockPixels;
        const int32_t rows = std::min(blocksInTile, component.mcuRows * component.factor - top);
        const int32_t columns = std::min(blocksInTile, component.mcusPerRow * component.factor - left);
        for (int32_t row = 0, y = 0; row < rows; ++row, y += kBlockSide)
            for (int32_t column = 0, x = 0; column < columns; ++column, x += kBlockSide)
                visit(component.GetComponentBlock(top + row, left + column), &source.planes[i].rows[y][x],
                      frame.quantTables[component.tableId]);
    }
}
} // namespace

JpegEncoder::JpegEncoder(ImageRef image, const JpegFields& settings)
    : image(image), settings(settings), source(image, settings.downsampling, settings.smoothing),
      frame{settings.progressive != 0,
            image->height,
            image->width,
            image->hResolution >> 16,
            image->vResolution >> 16,
            {ScaleQuantTable(kLuminanceTable, QualityScale(settings.quality)),
             ScaleQuantTable(kChrominanceTable, QualityScale(settings.quality))},
            {}} {
    for (size_t i = 0; i < source.planes.size(); ++i) {
        const int32_t divisor = source.DivisorOf(i);
        const bool isLuminance = i == 0 && image->mode != kCmykMode;
        frame.components.emplace_back((frame.height + divisor - 1) / divisor,
                                      (frame.width + divisor - 1) / divisor, source.chromaDivisor / divisor,
                                      isLuminance ? kLuminanceTable : kChrominanceTable);
    }
}

Status JpegEncoder::Transform() {
    return ForEachTile(frame, [&](const PixelRect& tile) {
        if (const Status status = source.LoadStrip(tile)) return status;
        ForEachBlock(frame, tile, source,
                     [&](JpegBlock& block, const float* samples, const JpegQuantTable& table) {
                         TransformBlock(samples, kTileSide, table, settings.optimized, block);
                     });
        return kNoError;
    });
}

Status JpegEncoder::Decode(ImageRef* preview) const {
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    const ImageMode mode = image->mode == kIndexedMode ? kRgbMode : image->mode;
    if (const Status status = images.NewImageDoc(mode, frame.height, frame.width, false, preview))
        return status;
    images.SetImageDocHResolution(*preview, image->hResolution);
    images.SetImageDocVResolution(*preview, image->vResolution);
    JpegSource target(*preview, settings.downsampling, 0);
    return ForEachTile(frame, [&](const PixelRect& tile) {
        ForEachBlock(frame, tile, target,
                     [](const JpegBlock& block, float* samples, const JpegQuantTable& table) {
                         InverseTransformBlock(block, table, samples, kTileSide);
                     });
        return target.FlushStrip(tile);
    });
}
