// Paint objects, as bitmaps of 1, 8 or 24 bits a pixel.
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/kits/raster/Matte.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/legacydoc/Format/Rows.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

namespace {
// 0 for the modes that aren't written.
int16_t BitsOf(ImageMode mode) {
    switch (mode) {
    case kBitmapMode:
        return 1;
    case kGrayMode:
    case kIndexedMode:
    case kMultichannelMode:
    case kDuotoneMode:
        return 8;
    case kRgbMode:
    case kCmykMode:
    case kLabMode:
        return 24;
    default:
        return 0;
    }
}

// What hides parts of the image; null when nothing does.
ImageRef MaskOf(ObjectRef object, const ImageDoc& image) {
    const AcquiredSuite<ObjectTransparencySuite> transparency("KTR ZV Object Transparency Suite");
    const ImageRef mask = transparency ? transparency->GetObjectTransparencyMask(object) : ImageRef();
    const bool isColored = image.mode >= kGrayMode && image.mode <= kCmykMode;
    return mask && isColored && mask->height == image.height && mask->width == image.width ? mask
                                                                                           : ImageRef();
}

FieldWriter MakeHeader(ImageRef image, int16_t bits, int64_t rowBytes) {
    const auto colors = int16_t(bits <= 8 ? 1 << bits : 0);
    FieldWriter header;
    header(int32_t(kBitmapColorsOffset + 4 * colors), int16_t(rowBytes), int16_t(0), colors)
        .At(kBitmapHeaderOffset);
    header(kBitmapHeaderSize, image->width, image->height, int16_t(1), bits).At(kBitmapColorsOffset);
    const uint8_t* const palette = image->mode == kIndexedMode || image->mode == kDuotoneMode
                                       ? hostGlobals->hostServices->imageDocs->GetImageDocPalette(image)
                                       : nullptr;
    for (int32_t i = 0; i < colors; ++i) {
        for (int32_t plane = 2; plane >= 0; --plane)
            header(palette ? palette[plane * kPaletteEntries + i] : uint8_t(i * 255 / (colors - 1)));
        header.Skip(1);
    }
    return header;
}

// Row by row to blue, green and red. The file knows no transparency, so the white paper shows through.
Status FillChannelImage(ImageRef image, ImageRef mask, uint8_t* topRow, int32_t rowStep) {
    const HostServices& services = *hostGlobals->hostServices;
    const int32_t width = image->width, step = host->GetModeChannelCount(image->mode);
    const uint8_t* const palette =
        image->mode == kIndexedMode ? services.imageDocs->GetImageDocPalette(image) : nullptr;
    std::vector<uint8_t> row(size_t(width) * size_t(step)), opacity(row.size());
    for (int32_t y = 0; y < image->height; ++y) {
        const PixelRect area{y, 0, y + 1, width};
        for (int32_t i = 0; i < step; ++i)
            if (const Status status = services.channels->ReadChannelRect(image->channels[i].channel, &area,
                                                                         &row[size_t(i)], 0, step))
                return status;
        const PSPixelMap source{1, area, image->mode, width * step, step, 1, row.data()};
        uint8_t* const colors = topRow + ptrdiff_t(y) * rowStep;
        const PSPixelMap target{1, area, kRgbMode, rowStep, 3, -1, colors + 2};
        if (const Status status = host->ConvertPixelMap(&source, &target, palette)) return status;
        if (!mask) continue;
        if (const Status status =
                services.channels->ReadChannelRect(mask->channels[0].channel, &area, opacity.data(), 0, 1))
            return status;
        MatteRows(1, width, 3, colors, 0, opacity.data(), 0, colors, 0);
    }
    return kNoError;
}

Status ReadImageRows(ImageRef image, ImageRef mask, int16_t bits, uint8_t* topRow, int32_t rowStep) {
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const PixelRect all{0, 0, image->height, image->width};
    if (bits == 1) return channels.ReadChannelBits(image->channels[0].channel, &all, topRow, rowStep, 0);
    if (mask || image->mode == kCmykMode || image->mode == kLabMode)
        return FillChannelImage(image, mask, topRow, rowStep);
    const int32_t step = bits / 8;
    Status status = kNoError;
    for (int32_t i = 0; i < step && !status; ++i)
        status =
            channels.ReadChannelRect(image->channels[i].channel, &all, topRow + step - 1 - i, rowStep, step);
    return status;
}
} // namespace

bool ConvertPaintImage(Writer& writer, ObjectRef object) {
    const AcquiredSuite<PaintObjectSuite> paint("KTR ZV Paint Object Suite");
    const ImageRef image = paint ? paint->GetPaintObjectImage(object) : ImageRef();
    if (!image) return false;
    const ImageRef mask = MaskOf(object, *image);
    const int16_t bits = mask ? 24 : BitsOf(image->mode);
    if (!bits) return true;
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    ObjectRecord record = writer.InitObjectRecord(bounds, kTypePaint);
    record.fillPattern = 0;
    const int64_t rowBytes = RowBytes(image->width, bits, 4), size = rowBytes * image->height;
    const FieldWriter header = MakeHeader(image, bits, rowBytes);
    uint8_t* data = nullptr;
    if (!writer.Check(writer.state.ReserveObjectData(record, int64_t(header.Written().size()) + size, data)))
        return true;
    uint8_t* const rows = std::ranges::copy(header.Written(), data).out;
    std::fill_n(rows, size, 0);
    if (writer.Check(ReadImageRows(image, mask, bits, rows + size - rowBytes, int32_t(-rowBytes))))
        writer.AddObject(record);
    return true;
}
