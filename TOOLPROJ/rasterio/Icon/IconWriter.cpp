// Writes one picture of 32 x 32 pixels with its mask.
#include "TOOLPROJ/rasterio/Export/Writers.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Export/ByteWriter.h"
#include "TOOLPROJ/rasterio/Export/Export.h"

#include <algorithm>

namespace {
constexpr int32_t kSide = 32;
constexpr uint32_t kHeaderBytes = 40, kMaskRowBytes = 4;

uint32_t BitsOf(const ImageDoc& image) {
    return image.mode == kBitmapMode ? 1 : image.mode == kRgbMode ? 24 : 8;
}

void WriteHeaders(const ImageDoc& image, ByteWriter& out) {
    const uint32_t bits = BitsOf(image), colors = bits <= 8 ? 1u << bits : 0;
    const uint32_t size = kHeaderBytes + kSide * (kSide * bits / 8 + kMaskRowBytes) + colors * 4;
    for (const uint32_t value : {0, 1, 1}) out.Short(value); // an icon file of one picture
    for (const uint32_t value : {kSide, kSide, bits == 1 ? 2 : 0, 0}) out.Byte(value);
    out.Short(1);
    out.Short(bits);
    out.Long(size);
    out.Long(uint32_t(out.bytes.size()) + 4);

    out.Long(kHeaderBytes);
    out.Long(kSide);
    out.Long(kSide * 2); // the mask lies in the same picture
    out.Short(1);
    out.Short(bits);
    out.Long(0);
    out.Long(size - kHeaderBytes);
    for (int i = 0; i < 4; ++i) out.Long(0);
}

void WriteColors(const ImageDoc& image, ByteWriter& out) {
    const auto put = [&out](uint8_t red, uint8_t green, uint8_t blue) {
        for (const uint8_t part : {blue, green, red, uint8_t(0)}) out.Byte(part);
    };
    if (image.mode == kBitmapMode) {
        put(0, 0, 0);
        put(255, 255, 255);
    } else if (image.mode != kRgbMode) {
        const uint8_t* palette = image.mode == kIndexedMode ? image.palette : Block<uint8_t>();
        for (int i = 0; i < 256; ++i)
            palette ? put(palette[i], palette[256 + i], palette[512 + i])
                    : put(uint8_t(i), uint8_t(i), uint8_t(i));
    }
}

Status WriteRows(ImageRef image, ByteWriter& out) {
    const int32_t planes = image->mode == kRgbMode ? 3 : 1;
    std::vector<uint8_t> row(kSide * BitsOf(*image) / 8);
    for (int32_t y = kSide - 1; y >= 0; --y) {
        for (int32_t plane = 0; plane < planes; ++plane) // blue comes first
            if (const Status status = ReadImageRow(image, plane, y, row.data() + planes - 1 - plane, planes))
                return status;
        for (const uint8_t byte : row) out.Byte(image->mode == kBitmapMode ? uint8_t(~byte) : byte);
    }
    return kNoError;
}

// A set bit is transparent.
Status WriteMask(const ExportRequest& request, ByteWriter& out) {
    const bool hasOwn = request.image->flags & kImageHasMask;
    const ImageRef source = request.mask ? request.mask : hasOwn ? request.image : ImageRef();
    std::vector<uint8_t> opacity(kSide, 255);
    for (int32_t y = kSide - 1; y >= 0; --y) {
        const int32_t plane = request.mask ? 0 : host->GetModeChannelCount(request.image->mode);
        if (source)
            if (const Status status = ReadImageRow(source, plane, y, opacity.data(), 1)) return status;
        for (int32_t x = 0; x < kSide; x += 8) {
            uint32_t bits = 0;
            for (int32_t i = 0; i < 8; ++i) bits = bits << 1 | (opacity[size_t(x + i)] == 0);
            out.Byte(bits);
        }
    }
    return kNoError;
}
} // namespace

Status WriteIconFile(ExportRequest& request) {
    const ImageRef image = request.image;
    if (image->width != kSide || image->height != kSide) {
        host->ShowAlert(LoadResString(228), LoadResString(5010), "", "");
        return kFailedAndShown;
    }
    if (image->mode > kRgbMode) return kErrUnsupportedBitDepth;
    ByteWriter out(false);
    WriteHeaders(*image, out);
    WriteColors(*image, out);
    Status status = WriteRows(image, out);
    if (status == kNoError) status = WriteMask(request, out);
    if (status != kNoError) return status;

    StreamRef stream;
    status = host->CreateOutputFile(request.fileSpec, &stream, request.creation);
    if (status != kNoError) return status;
    status = host->WriteStreamBytes(stream, out.bytes.data(), uint32_t(out.bytes.size()));
    status = host->CloseOutputFile(stream, status);
    host->DisposeFileReference(stream);
    return status;
}
