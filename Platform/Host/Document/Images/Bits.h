// Rows of one-bit pixels. Bit 0 is the highest of the first byte.
#pragma once

#include <cstdint>

void CopyBits(const uint8_t* source, int64_t sourceBit, uint8_t* destination, int64_t destinationBit,
              int64_t count);
void FillBits(uint8_t* destination, int64_t bit, int64_t count, bool set);

inline bool BitAt(const uint8_t* bits, int64_t bit) {
    return bits[bit >> 3] >> (7 - (bit & 7)) & 1;
}
