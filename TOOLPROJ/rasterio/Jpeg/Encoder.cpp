#include "TOOLPROJ/rasterio/Jpeg/Encoder.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel/Parallel.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"
#include "TOOLPROJ/rasterio/Jpeg/FileWriter.h"
#include "TOOLPROJ/rasterio/Jpeg/Source.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

#include <algorithm>
#include <atomic>

namespace {
constexpr int32_t kAtOnce = 32;

// Calls work(i) for each i below the count on all cores, some at once. Between them it tells of the progress
// and calls done(first, end).
template <class Work, class Done>
Status OnAllCores(int32_t count, int64_t stepsOfEach, const Work& work, const Done& done) {
    for (int32_t first = 0; first < count; first += kAtOnce) {
        const int32_t end = std::min(first + kAtOnce, count);
        std::atomic<Status> status{kNoError};
        ParallelFor(end - first, [&](int32_t i) {
            if (const Status failure = work(first + i)) status = failure;
        });
        if (status != kNoError) return status;
        done(first, end);
        if (const Status stop = NextProgressValue(stepsOfEach * (end - first))) return stop;
    }
    return kNoError;
}
void Nothing(int32_t, int32_t) {}

// The percentage of the standard tables. The quality is a float a little off its decimal value: 0.8 gives 19.
int32_t QualityScale(float quality) {
    return int32_t(std::clamp(100 - double(quality) * 100, 0.0, 25500.0));
}

JpegTileRow MakeTileRow(const JpegFrame& frame, int32_t number) {
    const int32_t height = std::min(kTileSide, frame.height - number * kTileSide);
    JpegTileRow row;
    for (const JpegComponent& component : frame.components) {
        const int32_t divisor = frame.components[0].factor / component.factor;
        row.emplace_back((height + divisor - 1) / divisor, (frame.width + divisor - 1) / divisor,
                         component.factor);
    }
    return row;
}

template <class Visit> Status ForEachTile(const JpegFrame& frame, int32_t row, Visit visit) {
    const int32_t top = row * kTileSide, bottom = std::min(top + kTileSide, frame.height);
    Status status = kNoError;
    for (int32_t left = 0; left < frame.width && status == kNoError; left += kTileSide)
        status = visit(PixelRect{top, left, bottom, std::min(left + kTileSide, frame.width)});
    return status;
}

// Calls visit(block, its first sample, its table) for the blocks of all components in a tile.
template <class Visit>
void ForEachBlock(const JpegFrame& frame, const JpegTileRow& row, const PixelRect& tile, JpegSource& source,
                  Visit visit) {
    for (size_t i = 0; i < row.size(); ++i) {
        const JpegBlocks& blocks = row[i];
        const int32_t blockPixels = kBlockSide * source.DivisorOf(i), left = tile.left / blockPixels;
        const int32_t columns = std::min(kTileSide / blockPixels, blocks.mcuColumns * blocks.factor - left);
        for (int32_t down = 0; down < blocks.mcuRows * blocks.factor; ++down)
            for (int32_t across = 0; across < columns; ++across)
                visit(blocks.At(down, left + across),
                      &source.planes[i].rows[down * kBlockSide][across * kBlockSide],
                      frame.quantTables[frame.components[i].tableId]);
    }
}

// Each row of tiles is a part, but the symbols of a band go on from row to row.
std::vector<JpegPart> DivideIntoParts(const std::vector<JpegScan>& scans, int32_t rowCount) {
    std::vector<JpegPart> parts;
    for (const JpegScan& scan : scans)
        for (int32_t row = 0, count = scan.IsBand() ? rowCount : 1; row < rowCount; row += count)
            parts.push_back({scan, row, row + count});
    return parts;
}
} // namespace

JpegEncoder::JpegEncoder(ImageRef image, const JpegFields& settings, bool withPreview)
    : image(image), settings(settings), withPreview(withPreview),
      keepsRows(withPreview || settings.progressive),
      frame{settings.progressive != 0,
            image->height,
            image->width,
            image->hResolution >> 16,
            image->vResolution >> 16,
            {ScaleQuantTable(kLuminanceTable, QualityScale(settings.quality)),
             ScaleQuantTable(kChrominanceTable, QualityScale(settings.quality))},
            {}},
      rowCount((image->height + kTileSide - 1) / kTileSide) {
    if (image->mode == kIndexedMode) // which may not have one yet
        hostGlobals->hostServices->imageDocs->GetImageDocPalette(image);
    const JpegSource source(image, settings.downsampling, settings.smoothing);
    for (size_t i = 0; i < source.planes.size(); ++i) {
        const bool isLuminance = i == 0 && image->mode != kCmykMode;
        frame.components.push_back(
            {source.chromaDivisor / source.DivisorOf(i), isLuminance ? kLuminanceTable : kChrominanceTable});
    }
}

int64_t JpegEncoder::CountSteps() const {
    return int64_t(rowCount) * ((keepsRows ? 1 : 2) + (withPreview ? 1 : 0));
}

Status JpegEncoder::Transform(int32_t number, JpegTileRow& row) const {
    row = MakeTileRow(frame, number);
    JpegSource source(image, settings.downsampling, settings.smoothing);
    return ForEachTile(frame, number, [&](const PixelRect& tile) {
        if (const Status status = source.LoadStrip(tile)) return status;
        ForEachBlock(frame, row, tile, source,
                     [&](JpegBlock& block, const float* samples, const JpegQuantTable& table) {
                         TransformBlock(samples, kTileSide, table, settings.optimized, block);
                     });
        return kNoError;
    });
}

template <class Work> Status JpegEncoder::WithRowsOf(const JpegPart& part, Work work) const {
    if (keepsRows) {
        work(std::span(kept).subspan(size_t(part.firstRow), size_t(part.endRow - part.firstRow)));
        return kNoError;
    }
    JpegTileRow row;
    const Status status = Transform(part.firstRow, row);
    if (status == kNoError) work(std::span<const JpegTileRow>(&row, 1));
    return status;
}

Status JpegEncoder::Encode(std::vector<uint8_t>& file) {
    if (keepsRows) {
        kept.resize(size_t(rowCount));
        const auto transform = [&](int32_t i) { return Transform(i, kept[size_t(i)]); };
        if (const Status status = OnAllCores(rowCount, 1, transform, Nothing)) return status;
    }
    std::vector<JpegPart> parts = DivideIntoParts(BuildScans(frame, kept), rowCount);
    const int32_t count = int32_t(parts.size()), steps = keepsRows ? 0 : 1;
    const auto countSymbols = [&](int32_t i) {
        JpegPart& part = parts[size_t(i)];
        return WithRowsOf(part, [&](std::span<const JpegTileRow> rows) { CountSymbols(rows, part); });
    };
    if (const Status status = OnAllCores(count, steps, countSymbols, Nothing)) return status;

    const JpegHuffmanTables tables = BuildHuffmanTables(parts);
    JpegFileWriter writer(frame, tables);
    std::vector<uint8_t> encoded[kAtOnce];
    const auto encode = [&](int32_t i) {
        return WithRowsOf(parts[size_t(i)], [&](std::span<const JpegTileRow> rows) {
            encoded[i % kAtOnce] = EncodePart(rows, parts[size_t(i)], tables);
        });
    };
    const auto add = [&](int32_t first, int32_t end) {
        for (int32_t i = first; i < end; ++i) writer.Add(parts[size_t(i)], encoded[i % kAtOnce]);
    };
    const Status status = OnAllCores(count, steps, encode, add);
    if (status == kNoError) file = writer.Finish();
    return status;
}

Status JpegEncoder::Decode(ImageRef* preview) const {
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    const ImageMode mode = image->mode == kIndexedMode ? kRgbMode : image->mode;
    if (const Status status = images.NewImageDoc(mode, frame.height, frame.width, false, preview))
        return status;
    images.SetImageDocHResolution(*preview, image->hResolution);
    images.SetImageDocVResolution(*preview, image->vResolution);
    const auto decode = [&](int32_t number) {
        JpegSource target(*preview, settings.downsampling, 0);
        return ForEachTile(frame, number, [&](const PixelRect& tile) {
            ForEachBlock(frame, kept[size_t(number)], tile, target,
                         [](const JpegBlock& block, float* samples, const JpegQuantTable& table) {
                             InverseTransformBlock(block, table, samples, kTileSide);
                         });
            return target.FlushStrip(tile);
        });
    };
    return OnAllCores(rowCount, 1, decode, Nothing);
}
