// Rows of pixels that share bytes.
#pragma once

#include <cstdint>
#include <vector>

// Gives each pixel of 1, 2 or 4 bits a byte of its own; the first one lies in the highest bits.
inline void ExpandPixels(const uint8_t* row, int bits, std::vector<uint8_t>& pixels) {
    const size_t inByte = size_t(8 / bits);
    for (size_t x = 0; x < pixels.size(); ++x)
        pixels[x] = uint8_t(row[x / inByte] >> (8 - size_t(bits) * (x % inByte + 1)) & ((1 << bits) - 1));
}
