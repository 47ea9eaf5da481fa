// Windows icons: a directory of pictures, each with a mask whose set bits are transparent.
#include "TOOLPROJ/rasterio/Import/Readers.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/rasterio/Errors.h"
#include "TOOLPROJ/rasterio/Import/Dib.h"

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
Status ReadIconDirectory(StreamRef stream, const ImportRequest& request, Bytes& picture) {
    constexpr uint32_t kHeaderBytes = 6;
    int16_t reserved, type, count;
    if (host->ReadStreamShortInRange(stream, &reserved, 0, 0) != kNoError ||
        host->ReadStreamShortInRange(stream, &type, 1, 1) != kNoError ||
        host->ReadStreamShortInRange(stream, &count, 1, INT16_MAX) != kNoError)
        return kErrBadImageFormat;
    if (request.currentImage > count) return kErrBadImageFormat;

    std::vector<IconDirEntry> directory(size_t(request.currentImage));
    const uint32_t directoryBytes = uint32_t(directory.size() * sizeof(IconDirEntry));
    if (const Status status = host->ReadStreamBytes(stream, directory.data(), directoryBytes)) return status;
    const IconDirEntry& entry = directory.back();
    const uint32_t position = kHeaderBytes + directoryBytes;
    const uint32_t fileSize = uint32_t(hostGlobals->hostServices->files->GetFileSpecSize(request.fileSpec));
    if (entry.imageOffset < position || entry.imageOffset > fileSize ||
        entry.bytesInRes > fileSize - entry.imageOffset)
        return kErrBadImageFormat;
    picture.resize(entry.bytesInRes);
    const Status status = host->ReadStreamBytes(stream, nullptr, entry.imageOffset - position);
    return status == kNoError ? host->ReadStreamBytes(stream, picture.data(), entry.bytesInRes) : status;
}

// The mask lies behind the picture, and the height counts both.
Status ReadIconImage(const Bytes& bytes, AcquireRecord& record, ImportRequest& request) {
    BITMAPINFOHEADER header;
    if (bytes.size() < sizeof header) return kErrBadImageFormat;
    std::memcpy(&header, bytes.data(), sizeof header);
    const bool isPng = std::memcmp(bytes.data(), "\x89PNG", 4) == 0;
    if (isPng || (header.biSize == sizeof header && header.biBitCount == 32)) return kErrIconKind;
    header.biHeight /= 2;
    const auto isSide = [](int64_t side) { return side >= 1 && side <= kMostImageSide; };
    if (header.biSize != sizeof header || !HasDibBits(header) || !isSide(header.biWidth) ||
        !isSide(std::abs(header.biHeight)))
        return kErrBadImageFormat;

    const Dib picture(header, bytes.data() + sizeof header);
    Dib mask = picture;
    mask.rowBytes = (size_t(picture.width) + 31) / 32 * 4;
    const size_t height = size_t(picture.height), colorBytes = size_t(picture.colorCount) * sizeof(RGBQUAD);
    if (bytes.size() - sizeof header < colorBytes + (picture.rowBytes + mask.rowBytes) * height)
        return kErrBadImageFormat;
    mask.rows = picture.rows + picture.rowBytes * height;

    DescribeDib(picture, record);
    record.imageHRes = record.imageVRes = 96 * kFixedOne;
    const RGBQUAD& first = picture.colors[0];
    const bool isBlackFirst = !first.rgbRed && !first.rgbGreen && !first.rgbBlue;
    Status status = StoreDibRows(picture, isBlackFirst, record, request);
    Bytes opacity(size_t(mask.width));
    for (int32_t y = 0; status == kNoError && y < mask.height; ++y) {
        ExpandBitsToBytes(mask.Row(y), 1, opacity);
        for (uint8_t& pixel : opacity) pixel = pixel ? 0 : 255;
        status = StoreOpacityRows(request, opacity.data(), y, 1);
    }
    return status;
}
} // namespace

Status ReadIconFile(AcquireRecord& record, ImportRequest& request) {
    StreamRef stream;
    if (const Status status = host->OpenInputFile(request.fileSpec, &stream)) return status;
    host->SetInputByteOrder(stream, kLittleEndian);
    Bytes picture;
    const Status status = ReadIconDirectory(stream, request, picture);
    host->CloseInputFile(stream);
    if (status != kNoError) return status;
    return ReadIconImage(picture, record, request);
}
