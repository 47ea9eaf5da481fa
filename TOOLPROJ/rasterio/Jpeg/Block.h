// Blocks of 8 x 8 samples, and their quantised coefficients (ITU-T T.81, annex A).
#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

constexpr int32_t kBlockSide = 8;

// The natural place, row x 8 + column, of each zig-zag position.
constexpr std::array<uint8_t, 64> kZigZag = {0,  1,  8,  16, 9,  2,  3,  10, 17, 24, 32, 25, 18, 11, 4,  5,
                                             12, 19, 26, 33, 40, 48, 41, 34, 27, 20, 13, 6,  7,  14, 21, 28,
                                             35, 42, 49, 56, 57, 50, 43, 36, 29, 22, 15, 23, 30, 37, 44, 51,
                                             58, 59, 52, 45, 38, 31, 39, 46, 53, 60, 61, 54, 47, 55, 62, 63};

// Whole numbers from 1 to 255 in natural order.
using JpegQuantTable = std::array<float, 64>;

constexpr uint8_t kLuminanceTable = 0, kChrominanceTable = 1;

// The table of annex K at a percentage of its values.
JpegQuantTable ScaleQuantTable(uint8_t id, int32_t scale);

struct JpegBlock {
    std::array<int16_t, 64> coefficients; // in zig-zag order
    uint64_t nonZero;                     // bit k for coefficient k
};

// Samples are 0 to 255, and their rows lie `rowLength` apart. Optimized, coefficients of 1 and -1 are
// dropped.
void TransformBlock(const float* samples, ptrdiff_t rowLength, const JpegQuantTable& table, bool optimized,
                    JpegBlock& block);
void InverseTransformBlock(const JpegBlock& block, const JpegQuantTable& table, float* samples,
                           ptrdiff_t rowLength);
