// Microsoft Paint (MSP): one bit a pixel, a set bit is white. Version 1 has plain rows, version 2 run
// lengths.
#include "Platform/Imaging/Bytes.h"

#include <algorithm>

namespace {
void UnpackRow(FileBytes packed, uint8_t* row, size_t rowBytes) {
    ByteReader reader(packed);
    size_t at = 0;
    while (reader.Left() && at < rowBytes) {
        size_t count = reader.Byte();
        const bool isRun = count == 0;
        if (isRun) count = reader.Byte();
        const FileBytes bytes = reader.Take(isRun ? 1 : count);
        count = std::min(count, rowBytes - at);
        if (isRun)
            std::fill_n(row + at, count, bytes[0]);
        else
            std::copy_n(bytes.begin(), count, row + at);
        at += count;
    }
}
} // namespace

std::unique_ptr<PictureSource> ReadMicrosoftPaint(FileBytes bytes) {
    ByteReader reader(bytes);
    const bool isPacked = reader.Take(4)[0] == 'L';
    const int32_t width = reader.LittleShort(), height = reader.LittleShort();
    reader.Take(24);

    auto picture = std::make_unique<PictureInMemory>(width, height, 1);
    picture->colors[0] = {0, 0, 0, 0};
    picture->colors[1] = {255, 255, 255, 0};
    if (!isPacked) {
        for (int32_t y = 0; y < height; ++y)
            std::ranges::copy(reader.Take(picture->rowBytes), picture->Row(y));
        return picture;
    }
    ByteReader lengths(reader.Take(size_t(height) * 2));
    for (int32_t y = 0; y < height; ++y) {
        const size_t length = lengths.LittleShort();
        if (length == 0) // an empty row is white
            std::fill_n(picture->Row(y), picture->rowBytes, uint8_t(255));
        else
            UnpackRow(reader.Take(length), picture->Row(y), picture->rowBytes);
    }
    return picture;
}
