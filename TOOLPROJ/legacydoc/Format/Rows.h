// Rows of pixels. A Windows file's image is the offset of its rows, four words, a bitmap's header and
// colours, and the rows from the bottom up; a Mac file's is the rows alone, from the top down.
#pragma once

#include <cstdint>

constexpr int32_t kBitmapHeaderOffset = 12, kBitmapHeaderSize = 40;
constexpr int32_t kBitmapColorsOffset = kBitmapHeaderOffset + kBitmapHeaderSize;
constexpr int32_t kPaletteEntries = 256;

// Padded to a multiple of `alignment` bytes.
constexpr int64_t RowBytes(int64_t width, int32_t bits, int32_t alignment) {
    return (width * bits + 8 * alignment - 1) / (8 * alignment) * alignment;
}
