// Writes one picture of 32 x 32 pixels with its mask.
#include "TOOLPROJ/rasterio/Export/Writers.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Export/ByteWriter.h"
#include "TOOLPROJ/rasterio/Export/FileRows.h"

#include <algorithm>

namespace {
constexpr int32_t kSide = 32;
constexpr uint32_t kHeaderBytes = 40, kMaskRowBytes = 4;

uint32_t BitsOf(ImageMode mode) {
    return mode == kBitmapMode ? 1 : mode == kRgbMode ? 24 : 8;
}

void WriteIconDirectory(ImageMode mode, ByteWriter& out) {
    const uint32_t bits = BitsOf(mode), colors = bits <= 8 ? 1u << bits : 0;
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

void WriteColors(const FileRows& rows, ByteWriter& out) {
    const auto put = [&out](const RGBQUAD& color) {
        for (const uint8_t part : {color.rgbBlue, color.rgbGreen, color.rgbRed, uint8_t(0)}) out.Byte(part);
    };
    if (rows.mode == kBitmapMode) {
        put({0, 0, 0, 0});
        put({255, 255, 255, 0});
    } else if (rows.mode != kRgbMode) {
        for (int32_t i = 0; i < 256; ++i) put(rows.ColorOf(i));
    }
}

// Any other colour inverts what is behind the icon.
void Blacken(size_t x, ImageMode mode, std::vector<uint8_t>& row) {
    const size_t bytes = BitsOf(mode) / 8;
    if (mode == kBitmapMode)
        row[x / 8] |= uint8_t(0x80 >> x % 8);
    else
        std::fill_n(row.begin() + ptrdiff_t(x * bytes), bytes, uint8_t(0));
}

// The colours of all rows, the lowest first, and then their masks, in which a set bit is transparent. What is
// half transparent becomes opaque, as it looks on white.
Status WriteIconImage(FileRows& rows, ByteWriter& out) {
    std::vector<uint8_t> row(kSide * BitsOf(rows.mode) / 8), opacity(kSide, 255);
    std::vector<uint8_t> masks;
    for (int32_t y = kSide - 1; y >= 0; --y) {
        Status status = rows.Read(y, row.data(), nullptr);
        if (status == kNoError && rows.HasOpacity()) status = rows.ReadOpacity(y, opacity.data());
        if (status != kNoError) return status;
        for (size_t x = 0; x < kSide; ++x)
            if (opacity[x] == 0) Blacken(x, rows.mode, row);
        for (const uint8_t byte : row) out.Byte(rows.mode == kBitmapMode ? uint8_t(~byte) : byte);
        for (size_t x = 0; x < kSide; x += 8) {
            uint8_t bits = 0;
            for (size_t i = 0; i < 8; ++i) bits = uint8_t(bits << 1 | (opacity[x + i] == 0));
            masks.push_back(bits);
        }
    }
    out.bytes.insert(out.bytes.end(), masks.begin(), masks.end());
    return kNoError;
}
} // namespace

Status WriteIconFile(ExportRequest& request) {
    if (request.image->width != kSide || request.image->height != kSide) {
        host->ShowAlert(LoadResString(228), LoadResString(5010), "", "");
        return kFailedAndShown;
    }
    FileRows rows(request);
    ByteWriter out(false);
    WriteIconDirectory(rows.mode, out);
    WriteColors(rows, out);
    Status status = WriteIconImage(rows, out);
    if (status != kNoError) return status;

    StreamRef stream;
    status = host->CreateOutputFile(request.fileSpec, &stream, request.creation);
    if (status != kNoError) return status;
    status = host->WriteStreamBytes(stream, out.bytes.data(), uint32_t(out.bytes.size()));
    status = host->CloseOutputFile(stream, status);
    host->DisposeFileReference(stream);
    return status;
}
