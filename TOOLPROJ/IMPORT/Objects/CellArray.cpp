#include "TOOLPROJ/IMPORT/Objects/CellArray.h"

#include "TOOLPROJ/IMPORT/Suites.h"
#include "TOOLPROJ/IMPORT/Texts.h"

namespace import {
namespace {
constexpr int32_t kPaletteSize = 256;

std::vector<uint8_t> InvertBytes(const uint8_t* bytes, size_t count) {
    std::vector<uint8_t> inverted(count);
    std::transform(bytes, bytes + count, inverted.begin(), [](uint8_t byte) { return uint8_t(~byte); });
    return inverted;
}

// A byte for each pixel of 1, 2 or 4 bits, in rows without padding.
std::vector<uint8_t> UnpackPackedPixels(const uint8_t* rows, const CCellArrayAtt& cells) {
    const int bits = std::max(cells.bitsPerPixel, 1), inByte = 8 / bits, mask = (1 << bits) - 1;
    std::vector<uint8_t> pixels(size_t(cells.rows) * size_t(cells.columns));
    uint8_t* pixel = pixels.data();
    for (int32_t row = 0; row < cells.rows; ++row, rows += cells.RowBytes())
        for (int32_t column = 0; column < cells.columns; ++column)
            *pixel++ = uint8_t(rows[column / inByte] >> (8 - bits * (column % inByte + 1)) & mask);
    return pixels;
}

// Whether each entry is the grey of its own number, so that the pixels are levels.
bool IsGreyRamp(const ColorTable& table) {
    for (int32_t level = 0; level < kPaletteSize; ++level)
        if (!LookupColorDef(table, level).IsSameColor(CColorDef::Gray(uint8_t(level)))) return false;
    return true;
}

Fixed Resolution(int32_t pixels, double points) {
    const double inInch = pixels * 72.0 / std::abs(points);
    return host->ConvertDoubleToFixed(inInch > 1 ? inInch : 72);
}
} // namespace

bool CCellArrayAtt::IsValid() const {
    constexpr int32_t kDepths[] = {0, 1, 2, 4, 8, 24, 32};
    return rows > 0 && columns > 0 && std::ranges::count(kDepths, bitsPerPixel) && RowBytes() <= INT32_MAX;
}

CImageCellArray::~CImageCellArray() {
    if (image) suites.imageDocSuite->DisposeImageDoc(image);
}

void CImageCellArray::MakeImage(ImageMode mode) {
    if (!suites.imageDocSuite || !suites.channelSuite) ThrowHostFailure();
    const ImageDocSuite& images = *suites.imageDocSuite;
    if (images.NewImageDoc(mode, cells.rows, cells.columns, false, &image) != kNoError) ThrowHostFailure();
    for (int32_t i = 0; i < image->channelCount; ++i)
        suites.channelSuite->FillChannel(images.GetImageDocChannel(image, i), 255);
    images.SetImageDocHResolution(image, Resolution(cells.columns, place.frame.Width()));
    images.SetImageDocVResolution(image, Resolution(cells.rows, place.frame.Height()));
    images.SetImageDocDisplayResolution(image, 72 * kFixedOne);
}

void CImageCellArray::SetPalette(const ColorTable& table) const {
    uint8_t* const palette = suites.imageDocSuite->GetImageDocPalette(image);
    if (!palette) throw zv::ZvBadAllocException();
    for (int32_t i = 0; i < kPaletteSize; ++i) {
        const RGBColor color = LookupColorDef(table, i).GetRgb16();
        palette[i] = uint8_t(color.red >> 8);
        palette[kPaletteSize + i] = uint8_t(color.green >> 8);
        palette[2 * kPaletteSize + i] = uint8_t(color.blue >> 8);
    }
}

void CImageCellArray::ConvertCellArrayPixels(const ColorTable& table, CColorDef colour0, CColorDef colour1) {
    const int32_t depth = cells.bitsPerPixel;
    if (depth == 24) return MakeImage(kRgbMode);
    if (depth == 32) {
        invert = true; // the host's 255 is no ink
        return MakeImage(kCmykMode);
    }
    if (depth == 8 && IsGreyRamp(table)) return MakeImage(kGrayMode);

    const ColorTable twoColour{{0, colour0}, {1, colour1}};
    const ColorTable& colors = depth == 0 ? twoColour : table;
    const auto are = [&](CColorDef first, CColorDef second) {
        return depth <= 1 && LookupColorDef(colors, 0).IsSameColor(first) &&
               LookupColorDef(colors, 1).IsSameColor(second);
    };
    invert = are(CColorDef::Black(), CColorDef::White());
    if (invert || are(CColorDef::White(), CColorDef::Black())) return MakeImage(kBitmapMode);
    MakeImage(kIndexedMode);
    SetPalette(colors);
}

void CImageCellArray::ReadCellArrayBlock(const uint8_t* data, const CCellArrayAtt& given) {
    if (!image || rowsReceived >= cells.rows ||
        std::max(given.bitsPerPixel, 1) != std::max(cells.bitsPerPixel, 1))
        return;
    CCellArrayAtt block = given;
    block.rows = std::min(block.rows, cells.rows - rowsReceived);
    int32_t rowBytes = int32_t(block.RowBytes());
    std::vector<uint8_t> converted;
    if (invert) {
        converted = InvertBytes(data, block.ByteCount());
    } else if (image->mode == kIndexedMode && block.bitsPerPixel < 8) {
        converted = UnpackPackedPixels(data, block);
        rowBytes = block.columns;
    }
    WriteRowsToChannels(converted.empty() ? data : converted.data(), rowBytes, block.rows,
                        std::min(block.columns, cells.columns));
    rowsReceived += block.rows;
}

void CImageCellArray::WriteRowsToChannels(const uint8_t* data, int32_t rowBytes, int32_t rows,
                                          int32_t columns) {
    PixelRect rect{rowsReceived, 0, rowsReceived + rows, columns};
    if (place.verticalFlip) { // the image fills from the bottom up
        rect = {cells.rows - rect.bottom, 0, cells.rows - rect.top, columns};
        data += ptrdiff_t(rows - 1) * rowBytes;
        rowBytes = -rowBytes;
    }
    const ChannelSuite& channels = *suites.channelSuite;
    const int32_t count = image->channelCount;
    for (int32_t i = 0; i < count; ++i) {
        const ChannelRef channel = suites.imageDocSuite->GetImageDocChannel(image, i);
        const Status status = image->mode == kBitmapMode
                                  ? channels.WriteChannelBits(channel, &rect, data, rowBytes, 0)
                                  : channels.WriteChannelRect(channel, &rect, data + i, rowBytes, count);
        if (status != kNoError) ThrowHostFailure();
    }
}

void CImageCellArray::SetMask(const CCellArrayAtt& size, const uint8_t* data) {
    mask = std::make_unique<CImageCellArray>(place, size);
    mask->MakeImage(kGrayMode);
    mask->ReadCellArrayPixels(data);
}

obj::CObjBase CImageCellArray::FlushCellArrayImage() {
    obj::CObjBase object;
    if (!image) return object;
    const FixedRect bounds = Bounds();
    if (!suites.paintObjectSuite ||
        suites.paintObjectSuite->NewPaintObjectWithImage(&bounds, image, &object.hostObject) != kNoError)
        ThrowHostFailure();
    image = nullptr;
    if (mask && suites.objectTransparencySuite &&
        suites.objectTransparencySuite->SetObjectTransparencyMask(object.hostObject, mask->image) == kNoError)
        mask->image = nullptr;
    object.PlacePaintObject(obj::PlacementOf(place));
    return object;
}

} // namespace import
