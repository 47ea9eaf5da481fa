// Windows icons: a directory of pictures, each with a mask whose set bits are transparent.
#include "TOOLPROJ/rasterio/Import/Readers.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi/Bitmaps.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/Import.h"
#include "TOOLPROJ/rasterio/Import/Samples.h"

#include <algorithm>
#include <cstring>
#include <vector>

namespace {
struct IconDirEntry {
    uint8_t width, height, colorCount, reserved;
    uint16_t planes, bitCount;
    uint32_t bytesInRes, imageOffset;
};
static_assert(sizeof(IconDirEntry) == 16);

using Bytes = std::vector<uint8_t>;

// The bytes of one picture. The pictures may lie in any order.
Status ReadPicture(StreamRef stream, const ImportRequest& request, Bytes& picture) {
    constexpr uint32_t kHeaderBytes = 6;
    int16_t reserved, type, count;
    if (host->ReadStreamShortInRange(stream, &reserved, 0, 0) != kNoError ||
        host->ReadStreamShortInRange(stream, &type, 1, 1) != kNoError ||
        host->ReadStreamShortInRange(stream, &count, 1, INT16_MAX) != kNoError)
        return kWrongFileFormat;
    if (request.currentImage > count) return kWrongFileFormat;

    std::vector<IconDirEntry> directory(size_t(request.currentImage));
    const uint32_t directoryBytes = uint32_t(directory.size() * sizeof(IconDirEntry));
    if (const Status status = host->ReadStreamBytes(stream, directory.data(), directoryBytes)) return status;
    const IconDirEntry& entry = directory.back();
    const uint32_t position = kHeaderBytes + directoryBytes;
    const uint32_t fileSize = uint32_t(hostGlobals->hostServices->files->GetFileSpecSize(request.fileSpec));
    if (entry.imageOffset < position || entry.imageOffset > fileSize ||
        entry.bytesInRes > fileSize - entry.imageOffset)
        return kWrongFileFormat;
    picture.resize(entry.bytesInRes);
    const Status status = host->ReadStreamBytes(stream, nullptr, entry.imageOffset - position);
    return status == kNoError ? host->ReadStreamBytes(stream, picture.data(), entry.bytesInRes) : status;
}

struct Icon {
    int32_t width, height;
    int bits;
    bool isTopDown;
    const uint8_t *colors, *rows, *mask;
    size_t colorCount, rowBytes, maskRowBytes;

    // Counted from the top, however they are stored.
    const uint8_t* Row(int32_t y) const { return rows + size_t(Stored(y)) * rowBytes; }
    const uint8_t* MaskRow(int32_t y) const { return mask + size_t(Stored(y)) * maskRowBytes; }

private:
    int32_t Stored(int32_t y) const { return isTopDown ? y : height - 1 - y; }
};

// False when the bytes don't hold a whole picture of a kind that icons have.
bool Parse(const Bytes& bytes, Icon& icon) {
    BITMAPINFOHEADER header;
    if (bytes.size() < sizeof header) return false;
    std::memcpy(&header, bytes.data(), sizeof header);
    const int64_t height = std::abs(int64_t(header.biHeight)) / 2;
    const int bits = header.biBitCount;
    if (bits != 1 && bits != 2 && bits != 4 && bits != 8 && bits != 24) return false;
    if (header.biSize != sizeof header || header.biWidth < 1 || header.biWidth > kMostImageSide ||
        height < 1 || height > kMostImageSide)
        return false;
    icon.width = header.biWidth;
    icon.height = int32_t(height);
    icon.bits = bits;
    icon.isTopDown = header.biHeight < 0;
    const size_t most = bits <= 8 ? size_t(1) << bits : 0;
    icon.colorCount = header.biClrUsed ? std::min<size_t>(header.biClrUsed, most) : most;
    icon.rowBytes = (size_t(icon.width) * size_t(bits) + 31) / 32 * 4;
    icon.maskRowBytes = (size_t(icon.width) + 31) / 32 * 4;
    icon.colors = bytes.data() + sizeof header;
    icon.rows = icon.colors + icon.colorCount * 4;
    icon.mask = icon.rows + icon.rowBytes * size_t(height);
    return bytes.size() - sizeof header >=
           icon.colorCount * 4 + (icon.rowBytes + icon.maskRowBytes) * size_t(height);
}

void Describe(const Icon& icon, AcquireRecord& record) {
    record.imageMode = icon.bits == 1 ? kBitmapMode : icon.bits == 24 ? kRgbMode : kIndexedMode;
    record.depth = icon.bits == 1 ? 1 : 8;
    record.height = icon.height;
    record.width = icon.width;
    record.imageHRes = record.imageVRes = 96 * kFixedOne;
    record.planes = icon.bits == 24 ? 3 : 1;
    record.hiPlane = int16_t(record.planes - 1);
    record.colBytes = record.planes;
    record.planeBytes = 1;
    if (record.planes == 3) std::swap(record.planeMap[0], record.planeMap[2]); // blue comes first
    for (size_t i = 0; i < icon.colorCount; ++i) {
        record.blueLUT[i] = icon.colors[i * 4];
        record.greenLUT[i] = icon.colors[i * 4 + 1];
        record.redLUT[i] = icon.colors[i * 4 + 2];
    }
}

// A row as the acquire record wants it: set bits are black, smaller pixels have a byte each.
const uint8_t* PixelsOf(const Icon& icon, int32_t y, bool isBlackFirst, Bytes& row) {
    const uint8_t* stored = icon.Row(y);
    if (icon.bits == 1) {
        std::transform(stored, stored + row.size(), row.begin(),
                       [=](uint8_t bits) { return uint8_t(isBlackFirst ? ~bits : bits); });
        return row.data();
    }
    if (icon.bits >= 8) return stored;
    ExpandPixels(stored, icon.bits, row);
    return row.data();
}

Status Deliver(const Icon& icon, AcquireRecord& record, ImportRequest& request) {
    Describe(icon, record);
    const bool isBlackFirst = icon.bits == 1 && !icon.colors[0] && !icon.colors[1] && !icon.colors[2];
    Bytes row(icon.bits == 1 ? (size_t(icon.width) + 7) / 8 : size_t(icon.width));
    Bytes opacity(size_t(icon.width));
    for (int32_t y = 0; y < icon.height; ++y) {
        record.theRect = {y, 0, y + 1, icon.width};
        record.data = PixelsOf(icon, y, isBlackFirst, row);
        Status status = StoreAcquiredRect(record, request);
        const uint8_t* mask = icon.MaskRow(y);
        for (size_t x = 0; x < opacity.size(); ++x) opacity[x] = mask[x / 8] >> (7 - x % 8) & 1 ? 0 : 255;
        if (status == kNoError) status = StoreOpacityRow(request, opacity.data(), y);
        if (status != kNoError) return status;
    }
    return kNoError;
}
} // namespace

Status ReadIconFile(AcquireRecord& record, ImportRequest& request) {
    StreamRef stream;
    if (const Status status = host->OpenInputFile(request.fileSpec, &stream)) return status;
    host->SetInputByteOrder(stream, kLittleEndian);
    Bytes picture;
    const Status status = ReadPicture(stream, request, picture);
    host->CloseInputFile(stream);
    if (status != kNoError) return status;
    Icon icon;
    return Parse(picture, icon) ? Deliver(icon, record, request) : kWrongFileFormat;
}
