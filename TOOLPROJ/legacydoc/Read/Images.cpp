// Paint objects.
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/legacydoc/Format/Rows.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

#include <cstdlib>

namespace {
// The pixels where they lie in the file's data.
struct Pixels {
    int32_t width, height, bits;
    const uint8_t* topRow;
    int32_t rowStep; // downwards; negative in Windows files

    const uint8_t* Row(int32_t row) const { return topRow + ptrdiff_t(row) * rowStep; }
};

std::optional<Pixels> FindRows(Bytes rows, int64_t width, int64_t height, int32_t bits, bool isMacFile) {
    if (width <= 0 || height <= 0 || bits <= 0) return std::nullopt;
    const int64_t rowBytes = RowBytes(width, bits, isMacFile ? 2 : 4);
    if (height > int64_t(rows.size()) / rowBytes || width > INT32_MAX) return std::nullopt;
    return Pixels{int32_t(width), int32_t(height), bits,
                  rows.data() + (isMacFile ? 0 : (height - 1) * rowBytes),
                  int32_t(isMacFile ? rowBytes : -rowBytes)};
}

std::optional<Pixels> ReadWindowsPixels(FieldReader data) {
    const auto start = data.Get<int32_t>();
    int32_t width, height;
    int16_t planes, bits;
    data.At(kBitmapHeaderOffset + 4)(width, height, planes, bits).At(start);
    if (bits != 1 && bits != 4 && bits != 8 && bits != 24) return std::nullopt;
    return FindRows(data.Take(data.Left()), width, height, bits, false);
}

std::optional<Pixels> ReadMacPixels(FieldReader data, const ObjectRecord& record) {
    const int32_t bits = record.first ? record.first : 1;
    const int64_t scale = std::max(std::abs(record.dash), 1);
    if (bits != 1 && bits != 8 && bits != 32) return std::nullopt;
    const auto& [top, left, bottom, right] = record.bounds;
    return FindRows(data.Take(data.Left()), (right - left) * scale, (bottom - top) * scale, bits, true);
}

void SetEntry(uint8_t* palette, int32_t index, RGBColor color) {
    palette[index] = uint8_t(color.red >> 8);
    palette[kPaletteEntries + index] = uint8_t(color.green >> 8);
    palette[2 * kPaletteEntries + index] = uint8_t(color.blue >> 8);
}

void BuildReaderPalette(const LegacyDocState& state, const ObjectRecord& record, int32_t bits,
                        uint8_t* palette) {
    std::fill_n(palette, 3 * kPaletteEntries, 0xFF);
    if (bits == 1) {
        if (record.patternMode == 0 || record.patternMode == kModeCopy)
            SetEntry(palette, 0, record.fillColor);
        SetEntry(palette, 1, record.penColor);
    } else if (state.isMacFile) {
        FieldReader colors = state.Fields(Contents(state.colorTable));
        for (int32_t i = 0; i < kPaletteEntries; ++i) SetEntry(palette, i, colors.Get<RGBColor>());
    } else {
        FieldReader colors = state.GetLegacyObjectData(record).At(kBitmapColorsOffset);
        for (int32_t i = 0; i < 1 << bits; ++i) {
            uint8_t quad[4];
            colors(quad);
            SetEntry(palette, i, {uint16_t(quad[2] << 8), uint16_t(quad[1] << 8), uint16_t(quad[0] << 8)});
        }
    }
}

// Pixels of one or four bits become bytes, times a factor.
Status UnpackBitRows(const Pixels& pixels, int factor, ChannelRef channel) {
    std::vector<uint8_t> row(size_t(pixels.width), 0);
    const int32_t perByte = 8 / pixels.bits, mask = (1 << pixels.bits) - 1;
    for (int32_t y = 0; y < pixels.height; ++y) {
        const uint8_t* const packed = pixels.Row(y);
        for (int32_t x = 0; x < pixels.width; ++x)
            row[size_t(x)] =
                uint8_t((packed[x / perByte] >> (perByte - 1 - x % perByte) * pixels.bits & mask) * factor);
        const PixelRect area{y, 0, y + 1, pixels.width};
        if (const Status status = hostGlobals->hostServices->channels->WriteChannelRect(
                channel, &area, row.data(), pixels.width, 1))
            return status;
    }
    return kNoError;
}

// The transparency of a bitmap is its own pixels once more.
Status WriteImagePixels(const Pixels& pixels, ImageRef image) {
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const PixelRect all{0, 0, pixels.height, pixels.width};
    Status status = kNoError;
    for (int32_t i = 0; i < image->channelCount && !status; ++i) {
        const ChannelRef channel = image->channels[i].channel;
        const int32_t place = pixels.bits == 24 ? 2 - i : pixels.bits == 32 ? 1 + i : 0;
        if (channels.GetChannelDepth(channel) == 1)
            status = channels.WriteChannelBits(channel, &all, pixels.topRow, pixels.rowStep, 0);
        else if (pixels.bits < 8)
            status = UnpackBitRows(pixels, i == 0 ? 1 : 0xFF, channel);
        else
            status = channels.WriteChannelRect(channel, &all, pixels.topRow + place, pixels.rowStep,
                                               pixels.bits / 8);
    }
    return status;
}

ImageMode ModeOf(const ObjectRecord& record, int32_t bits) {
    const auto equals = [](RGBColor a, RGBColor b) { return std::ranges::equal(BytesOf(a), BytesOf(b)); };
    if (bits == 1 && equals(record.penColor, kBlack) && equals(record.fillColor, kWhite)) return kBitmapMode;
    return bits <= 8 ? kIndexedMode : kRgbMode;
}

Fixed ResolutionOf(const Pixels& pixels, const FixedRect& bounds) {
    const double points = (double(bounds.right) - bounds.left) / kFixedOne;
    return host->ConvertDoubleToFixed(points > 0 ? pixels.width * 72.0 / points : 72);
}
} // namespace

Converted ConvertPaintObject(Reader& reader, const ObjectRecord& record) {
    const LegacyDocState& state = reader.state;
    const FieldReader data = state.GetLegacyObjectData(record);
    const std::optional<Pixels> pixels =
        state.isMacFile ? ReadMacPixels(data, record) : ReadWindowsPixels(data);
    if (!pixels) return Outcome::Unrecognised;
    const AcquiredSuite<PaintObjectSuite> paint("KTR ZV Paint Object Suite");
    const ImageDocSuite& images = *hostGlobals->hostServices->imageDocs;
    const ImageMode mode = ModeOf(record, pixels->bits);
    const bool isTransparent = record.patternMode == 1 || record.patternMode == 9;
    const FixedRect bounds = state.GetRecordBounds(record);

    ImageRef image;
    ObjectRef object = kNoObject;
    Status status = paint.status;
    if (!status)
        status = images.NewImageDoc(mode, pixels->height, pixels->width, isTransparent && mode == kBitmapMode,
                                    &image);
    if (!status) {
        image->hResolution = image->vResolution = ResolutionOf(*pixels, bounds);
        uint8_t* const palette = mode == kIndexedMode ? images.GetImageDocPalette(image) : nullptr;
        if (palette) BuildReaderPalette(state, record, pixels->bits, palette);
        status = WriteImagePixels(*pixels, image);
        if (!status) status = paint->NewPaintObjectWithImage(&bounds, image, &object);
        if (status) images.DisposeImageDoc(image);
    }
    reader.errorByte = status;
    if (status) return Outcome::Failed;
    if (isTransparent) host->SetObjectFill(object, kFillNone, nullptr, 0, "");
    return object;
}
