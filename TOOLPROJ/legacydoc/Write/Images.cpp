// Images, as bitmaps of 1, 8 or 24 bits a pixel.
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/kits/tools/AcquiredSuite.h"
#include "TOOLPROJ/legacydoc/Format/Rows.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

#include <algorithm>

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

// Null for grey levels.
const uint8_t* PaletteOf(ImageRef image) {
    return image->mode == kIndexedMode || image->mode == kDuotoneMode
               ? hostGlobals->hostServices->imageDocs->GetImageDocPalette(image)
               : nullptr;
}

// The data of an image up to its rows, which lie from the bottom up.
FieldWriter MakeHeader(PixelSize size, int16_t bits, const uint8_t* palette) {
    const auto colors = int16_t(bits <= 8 ? 1 << bits : 0);
    FieldWriter header;
    header(int32_t(kBitmapColorsOffset + 4 * colors), int16_t(RowBytes(size.width, bits, 4)), int16_t(0),
           colors)
        .At(kBitmapHeaderOffset);
    header(kBitmapHeaderSize, size.width, size.height, int16_t(1), bits).At(kBitmapColorsOffset);
    for (int32_t i = 0; i < colors; ++i) {
        for (int32_t plane = 2; plane >= 0; --plane)
            header(palette ? palette[plane * kPaletteEntries + i] : uint8_t(i * 255 / (colors - 1)));
        header.Skip(1);
    }
    return header;
}

// Row by row to blue, green and red.
Status FillChannelImage(ImageRef image, uint8_t* topRow, int32_t rowStep) {
    const HostServices& services = *hostGlobals->hostServices;
    const int32_t width = image->width, step = host->GetModeChannelCount(image->mode);
    std::vector<uint8_t> row(size_t(width) * size_t(step));
    for (int32_t y = 0; y < image->height; ++y) {
        const PixelRect area{y, 0, y + 1, width};
        for (int32_t i = 0; i < step; ++i)
            if (const Status status = services.channels->ReadChannelRect(image->channels[i].channel, &area,
                                                                         &row[size_t(i)], 0, step))
                return status;
        const PSPixelMap source{1, area, image->mode, width * step, step, 1, row.data()};
        const PSPixelMap target{1, area, kRgbMode, rowStep, 3, -1, topRow + ptrdiff_t(y) * rowStep + 2};
        if (const Status status = host->ConvertPixelMap(&source, &target, nullptr)) return status;
    }
    return kNoError;
}

Status ReadImageRows(ImageRef image, int16_t bits, uint8_t* topRow, int32_t rowStep) {
    const ChannelSuite& channels = *hostGlobals->hostServices->channels;
    const PixelRect all{0, 0, image->height, image->width};
    if (bits == 1) return channels.ReadChannelBits(image->channels[0].channel, &all, topRow, rowStep, 0);
    if (image->mode == kCmykMode || image->mode == kLabMode) return FillChannelImage(image, topRow, rowStep);
    const int32_t step = bits / 8;
    Status status = kNoError;
    for (int32_t i = 0; i < step && !status; ++i)
        status =
            channels.ReadChannelRect(image->channels[i].channel, &all, topRow + step - 1 - i, rowStep, step);
    return status;
}
} // namespace

ImageRef ImageOf(ObjectRef object) {
    const AcquiredSuite<PaintObjectSuite> paint("KTR ZV Paint Object Suite");
    return paint ? paint->GetPaintObjectImage(object) : ImageRef();
}

void AddImage(Writer& writer, const FixedRect& bounds, PixelSize size, int16_t bits, const uint8_t* palette,
              const std::function<Status(uint8_t* topRow, int32_t rowStep)>& fill) {
    ObjectRecord record = InitObjectRecord(bounds, kTypePaint);
    record.fillPattern = 0;
    const FieldWriter header = MakeHeader(size, bits, palette);
    const int64_t rowBytes = RowBytes(size.width, bits, 4), rowsSize = rowBytes * size.height;
    uint8_t* data = nullptr;
    if (!writer.Check(
            writer.state.ReserveObjectData(record, int64_t(header.Written().size()) + rowsSize, data)))
        return;
    uint8_t* const rows = std::ranges::copy(header.Written(), data).out;
    std::fill_n(rows, rowsSize, 0);
    if (writer.Check(fill(rows + rowsSize - rowBytes, int32_t(-rowBytes)))) writer.Add(record);
}

bool ConvertPaintImage(Writer& writer, ObjectRef object) {
    const ImageRef image = ImageOf(object);
    if (!image) return false;
    const int16_t bits = BitsOf(image->mode);
    if (!bits) return true;
    FixedRect bounds;
    host->GetObjectPlacedBounds(object, &bounds);
    AddImage(writer, bounds, {image->width, image->height}, bits, PaletteOf(image),
             [&](uint8_t* topRow, int32_t rowStep) { return ReadImageRows(image, bits, topRow, rowStep); });
    return true;
}
