#include "TOOLPROJ/rasterio/Import/Dib.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

bool HasDibBits(const BITMAPINFOHEADER& header) {
    const int bits = header.biBitCount;
    return bits == 1 || bits == 2 || bits == 4 || bits == 8 || bits == 24;
}

Dib::Dib(const BITMAPINFOHEADER& header, const void* colors)
    : width(header.biWidth), height(std::abs(header.biHeight)), bits(header.biBitCount),
      isTopDown(header.biHeight < 0), colorCount(bits <= 8 ? 1 << bits : 0),
      rowBytes((size_t(width) * size_t(bits) + 31) / 32 * 4), colors(static_cast<const RGBQUAD*>(colors)) {
    if (header.biClrUsed) colorCount = int(std::min(header.biClrUsed, DWORD(colorCount)));
    rows = reinterpret_cast<const uint8_t*>(this->colors + colorCount);
}

bool AreBlackAndWhite(const RGBQUAD* colors) {
    const auto areOpposite = [](uint8_t first, uint8_t second) {
        return (first == 0 && second == 255) || (first == 255 && second == 0);
    };
    return areOpposite(colors[0].rgbRed, colors[1].rgbRed) &&
           areOpposite(colors[0].rgbGreen, colors[1].rgbGreen) &&
           areOpposite(colors[0].rgbBlue, colors[1].rgbBlue);
}

bool TakeColors(const RGBQUAD* colors, int count, AcquireRecord& record) {
    bool areGreys = count > 2;
    for (int i = 0; i < count; ++i) {
        const RGBQUAD& color = colors[i];
        record.redLUT[i] = color.rgbRed;
        record.greenLUT[i] = color.rgbGreen;
        record.blueLUT[i] = color.rgbBlue;
        areGreys &= color.rgbRed == i && color.rgbGreen == i && color.rgbBlue == i;
    }
    return areGreys;
}

void ExpandBitsToBytes(const uint8_t* row, int bits, std::span<uint8_t> pixels) {
    const size_t inByte = size_t(8 / bits);
    for (size_t x = 0; x < pixels.size(); ++x)
        pixels[x] = uint8_t(row[x / inByte] >> (8 - size_t(bits) * (x % inByte + 1)) & ((1 << bits) - 1));
}

bool DescribeDib(const Dib& dib, AcquireRecord& record) {
    const bool isBitmap = dib.bits == 1 && (dib.colorCount < 2 || AreBlackAndWhite(dib.colors));
    record.imageMode = isBitmap ? kBitmapMode : dib.bits == 24 ? kRgbMode : kIndexedMode;
    record.depth = isBitmap ? 1 : 8;
    record.height = dib.height;
    record.width = dib.width;
    record.planes = dib.bits == 24 ? 3 : 1;
    record.hiPlane = int16_t(record.planes - 1);
    record.colBytes = record.planes;
    record.planeBytes = 1;
    if (record.planes == 3) std::swap(record.planeMap[0], record.planeMap[2]); // blue comes first
    return TakeColors(dib.colors, dib.colorCount, record);
}

Status StoreDibRows(const Dib& dib, bool invertsBits, AcquireRecord& record, ImportRequest& request) {
    std::vector<uint8_t> row(size_t(dib.width));
    for (int32_t y = 0; y < dib.height; ++y) {
        record.theRect = {y, 0, y + 1, dib.width};
        record.data = dib.Row(y);
        if (record.depth == 1 && invertsBits) {
            std::transform(record.data, record.data + (dib.width + 7) / 8, row.begin(),
                           [](uint8_t bits) { return uint8_t(~bits); });
            record.data = row.data();
        } else if (dib.bits < record.depth) {
            ExpandBitsToBytes(record.data, dib.bits, row);
            record.data = row.data();
        }
        if (const Status status = StoreAcquiredRect(record, request)) return status;
    }
    return kNoError;
}
