#include "TOOLPROJ/rasterio/Jpeg/Encoder.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/tools/Rectangles.h"
#include "TOOLPROJ/rasterio/AllCores.h"
#include "TOOLPROJ/rasterio/Jpeg/FileWriter.h"
#include "TOOLPROJ/rasterio/Web/ExportProgress.h"

#include <algorithm>

namespace {
constexpr int32_t kAtOnce = 32;

// Calls work(i) for each i below the count, some at once, and then done(first, end) for those. It tells of
// the progress between them.
template <class Work, class Done>
Status DoInTurns(int32_t count, int64_t stepsOfEach, const Work& work, const Done& done) {
    for (int32_t first = 0; first < count; first += kAtOnce) {
        const int32_t end = std::min(first + kAtOnce, count);
        if (const Status status = DoOnAllCores(end - first, [&](int32_t i) { return work(first + i); }))
            return status;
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

int32_t McuSide(const JpegFrame& frame) {
    return kBlockSide * frame.components[0].factor;
}

JpegMcuRow MakeMcuRow(const JpegFrame& frame) {
    JpegMcuRow row;
    for (const JpegComponent& component : frame.components) {
        const int32_t divisor = frame.components[0].factor / component.factor;
        row.emplace_back((frame.width + divisor - 1) / divisor, component.factor);
    }
    return row;
}

template <class Visit> Status ForEachStrip(const JpegFrame& frame, int32_t row, Visit visit) {
    const int32_t top = row * McuSide(frame), bottom = std::min(top + McuSide(frame), frame.height);
    Status status = kNoError;
    for (int32_t left = 0; left < frame.width && status == kNoError; left += kTileSide)
        status = visit(PixelRect{top, left, bottom, std::min(left + kTileSide, frame.width)});
    return status;
}

// Calls visit(block, its first sample, its table) for the blocks of all components in a strip.
template <class Visit>
void ForEachBlock(const JpegFrame& frame, const JpegMcuRow& row, const PixelRect& strip, JpegSource& source,
                  Visit visit) {
    for (size_t i = 0; i < row.size(); ++i) {
        const JpegBlocks& blocks = row[i];
        const int32_t blockPixels = kBlockSide * source.DivisorOf(i), left = strip.left / blockPixels;
        const int32_t columns = std::min(kTileSide / blockPixels, blocks.mcuColumns * blocks.factor - left);
        for (int32_t down = 0; down < blocks.factor; ++down)
            for (int32_t across = 0; across < columns; ++across)
                visit(blocks.At(down, left + across),
                      &source.planes[i].rows[down * kBlockSide][across * kBlockSide],
                      frame.quantTables[frame.components[i].tableId]);
    }
}

std::vector<JpegPart> DivideIntoParts(const std::vector<JpegScan>& scans, int32_t rowCount,
                                      int32_t rowsInPart) {
    std::vector<JpegPart> parts;
    for (const JpegScan& scan : scans)
        for (int32_t row = 0; row < rowCount; row = parts.back().endRow)
            parts.push_back({scan, row, scan.IsBand() ? rowCount : std::min(row + rowsInPart, rowCount)});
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
            {}} {
    if (image->mode == kIndexedMode) // which may not have one yet
        hostGlobals->hostServices->imageDocs->GetImageDocPalette(image);
    const JpegSource source(image, settings.downsampling, settings.smoothing);
    for (size_t i = 0; i < source.planes.size(); ++i) {
        const bool isLuminance = i == 0 && image->mode != kCmykMode;
        frame.components.push_back(
            {source.chromaDivisor / source.DivisorOf(i), isLuminance ? kLuminanceTable : kChrominanceTable});
    }
    rowCount = (frame.height + McuSide(frame) - 1) / McuSide(frame);
    rowsInPart = kTileSide / McuSide(frame);
    partCount = (rowCount + rowsInPart - 1) / rowsInPart;
}

int64_t JpegEncoder::CountSteps() const {
    return int64_t(partCount) * ((keepsRows ? 1 : 2) + (withPreview ? 1 : 0));
}

Status JpegEncoder::Transform(int32_t number, JpegSource& source, JpegMcuRow& row) const {
    for (size_t i = 0; i < row.size(); ++i) {
        const int32_t blockPixels = kBlockSide * source.DivisorOf(i);
        row[i].rows =
            std::min(row[i].factor, (frame.height - number * McuSide(frame) + blockPixels - 1) / blockPixels);
    }
    return ForEachStrip(frame, number, [&](const PixelRect& strip) {
        if (const Status status = source.LoadStrip(strip)) return status;
        ForEachBlock(frame, row, strip, source,
                     [&](JpegBlock& block, const float* samples, const JpegQuantTable& table) {
                         TransformBlock(samples, kTileSide, table, settings.optimized, block);
                     });
        return kNoError;
    });
}

// Calls visit(row) for the rows of MCUs in a row of tiles.
template <class Visit> Status JpegEncoder::ForEachRowOf(int32_t part, Visit visit) const {
    const int32_t first = part * rowsInPart, end = std::min(first + rowsInPart, rowCount);
    Status status = kNoError;
    for (int32_t row = first; row < end && status == kNoError; ++row) status = visit(row);
    return status;
}

Status JpegEncoder::TransformAll() {
    kept.resize(size_t(rowCount));
    const auto transform = [&](int32_t part) {
        JpegSource source(image, settings.downsampling, settings.smoothing);
        return ForEachRowOf(part, [&](int32_t row) {
            kept[size_t(row)] = MakeMcuRow(frame);
            return Transform(row, source, kept[size_t(row)]);
        });
    };
    return DoInTurns(partCount, 1, transform, Nothing);
}

// Calls work(rows) with those that are kept, or that are transformed one by one.
template <class Work> Status JpegEncoder::WithRows(const Work& work) const {
    if (keepsRows) {
        work([&](int32_t number) -> const JpegMcuRow& { return kept[size_t(number)]; });
        return kNoError;
    }
    JpegSource source(image, settings.downsampling, settings.smoothing);
    JpegMcuRow row = MakeMcuRow(frame);
    Status status = kNoError;
    work([&](int32_t number) -> const JpegMcuRow& {
        if (status == kNoError) status = Transform(number, source, row);
        return row;
    });
    return status;
}

Status JpegEncoder::Encode(std::vector<uint8_t>& file) {
    if (keepsRows)
        if (const Status status = TransformAll()) return status;
    std::vector<JpegPart> parts = DivideIntoParts(BuildScans(frame, kept), rowCount, rowsInPart);
    const int32_t count = int32_t(parts.size()), steps = keepsRows ? 0 : 1;
    const auto countSymbols = [&](int32_t i) {
        return WithRows([&](const JpegRowSource& rows) { CountSymbols(parts[size_t(i)], rows); });
    };
    if (const Status status = DoInTurns(count, steps, countSymbols, Nothing)) return status;

    const JpegHuffmanTables tables = BuildHuffmanTables(parts);
    JpegFileWriter writer(frame, tables, parts);
    std::vector<uint8_t> encoded[kAtOnce];
    const auto encode = [&](int32_t i) {
        return WithRows([&](const JpegRowSource& rows) {
            encoded[i % kAtOnce] = EncodePart(parts[size_t(i)], rows, tables);
        });
    };
    const auto add = [&](int32_t first, int32_t end) {
        for (int32_t i = first; i < end; ++i) writer.Add(parts[size_t(i)], encoded[i % kAtOnce]);
    };
    const Status status = DoInTurns(count, steps, encode, add);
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
    const auto decode = [&](int32_t part) {
        JpegSource target(*preview, settings.downsampling, 0);
        return ForEachRowOf(part, [&](int32_t row) {
            return ForEachStrip(frame, row, [&](const PixelRect& strip) {
                ForEachBlock(frame, kept[size_t(row)], strip, target,
                             [](const JpegBlock& block, float* samples, const JpegQuantTable& table) {
                                 InverseTransformBlock(block, table, samples, kTileSide);
                             });
                return target.FlushStrip(strip);
            });
        });
    };
    return DoInTurns(partCount, 1, decode, Nothing);
}
