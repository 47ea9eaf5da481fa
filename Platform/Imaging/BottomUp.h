// Formats that hold the lowest row first.
#pragma once

#include "Platform/Imaging/Picture.h"

#include <algorithm>
#include <cstring>
#include <unistd.h>

// The rows of such a picture where they lie in a file.
class BottomUpRows {
public:
    // Throws when they aren't all there.
    BottomUpRows(FileBytes bytes, size_t rowBytes, int32_t height, bool isTopDown)
        : bytes(bytes), height(height), isTopDown(isTopDown), row(rowBytes) {
        if (bytes.size() / rowBytes < size_t(height)) throw ImagingError{kImagingDamaged};
    }
    uint8_t* Take(int32_t number) {
        const size_t stored = size_t(isTopDown ? number : height - 1 - number);
        std::memcpy(row.data(), bytes.data() + stored * row.size(), row.size());
        return row.data();
    }

private:
    FileBytes bytes;
    int32_t height;
    bool isTopDown;
    std::vector<uint8_t> row;
};

// Writes rows from the file's position on, some at a time, from the end upwards. takeRow(place, number) is
// asked for them from the top.
template <class TakeRow>
void WriteBottomUp(int32_t file, size_t rowBytes, int32_t height, const TakeRow& takeRow) {
    const off_t begin = lseek(file, 0, SEEK_CUR);
    const int32_t most = std::max(int32_t((1 << 20) / rowBytes), 1);
    std::vector<uint8_t> band;
    for (int32_t top = 0, count; top < height; top += count) {
        count = std::min(most, height - top);
        band.resize(size_t(count) * rowBytes);
        for (int32_t y = 0; y < count; ++y) takeRow(&band[size_t(count - 1 - y) * rowBytes], top + y);
        lseek(file, begin + off_t(height - top - count) * off_t(rowBytes), SEEK_SET);
        WriteBytes(file, band);
    }
    lseek(file, begin + off_t(height) * off_t(rowBytes), SEEK_SET);
}
