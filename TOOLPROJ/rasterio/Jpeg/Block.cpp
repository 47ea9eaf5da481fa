#include "TOOLPROJ/rasterio/Jpeg/Block.h"

#include "TOOLPROJ/kits/raster/Arithmetic.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>

namespace {
constexpr uint8_t kStandardTables[2][64] = {
    {16, 11,  10,  16, 24, 40, 51, 61, 12,  12,  14,  19,  26, 58, 60, 55,  14,  13,  16,  24, 40, 57,
     69, 56,  14,  17, 22, 29, 51, 87, 80,  62,  18,  22,  37, 56, 68, 109, 103, 77,  24,  35, 55, 64,
     81, 104, 113, 92, 49, 64, 78, 87, 103, 121, 120, 101, 72, 92, 95, 98,  112, 100, 103, 99},
    {17, 18, 24, 47, 99, 99, 99, 99, 18, 21, 26, 66, 99, 99, 99, 99, 24, 26, 56, 99, 99, 99,
     99, 99, 47, 66, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99,
     99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99, 99},
};
constexpr float kLevelShift = 128;

using Square = float[kBlockSide][kBlockSide];

// The transform of Arai, Agui and Nakajima with its scaling folded in. It runs down all columns side by side,
// which the processor does at once; rows are turned into columns first.
inline void ForwardDct(const Square& __restrict p, Square& __restrict o) {
    for (int i = 0; i < kBlockSide; ++i) {
        const double p0 = p[0][i], p1 = p[1][i], p2 = p[2][i], p3 = p[3][i];
        const double p4 = p[4][i], p5 = p[5][i], p6 = p[6][i], p7 = p[7][i];
        const double s07 = p0 + p7, d07 = p0 - p7, s16 = p1 + p6, d16 = p1 - p6;
        const double s25 = p2 + p5, d25 = p2 - p5, s34 = p3 + p4, d34 = p3 - p4;

        const double e = s07 - s34, c = (s16 - s25 + e) * 0.707106781;
        o[0][i] = float((s07 + s34 + (s16 + s25)) * 0.35355339);
        o[4][i] = float((s07 + s34 - (s16 + s25)) * 0.35355339);
        o[2][i] = float((e + c) * 0.27059805);
        o[6][i] = float((e - c) * 0.653281482);

        const double a = d34 + d25, b = d25 + d16, g = d16 + d07;
        const double z5 = (a - g) * 0.382683433, z3 = b * 0.707106781;
        const double z2 = a * 0.5411961 + z5, z4 = g * 1.306562965 + z5;
        const double z11 = d07 + z3, z13 = d07 - z3;
        o[5][i] = float((z13 + z2) * 0.449988111);
        o[3][i] = float((z13 - z2) * 0.300672443);
        o[1][i] = float((z11 + z4) * 0.254897789);
        o[7][i] = float((z11 - z4) * 1.281457724);
    }
}

inline void InverseDct(const Square& __restrict p, Square& __restrict o) {
    for (int i = 0; i < kBlockSide; ++i) {
        const double q0 = p[0][i] * 0.35355339, q1 = p[1][i] * 0.49039264, q2 = p[2][i] * 0.461939766;
        const double q3 = p[3][i] * 0.415734806, q4 = p[4][i] * 0.35355339, q5 = p[5][i] * 0.277785116;
        const double q6 = p[6][i] * 0.191341716, q7 = p[7][i] * 0.097545161;

        const double t = q2 + q6, u = (q2 - q6) * 1.414213562 - t, a = q0 + q4, b = q0 - q4;
        const double e0 = a + t, e3 = a - t, e1 = b + u, e2 = b - u;

        const double z10 = q5 - q3, z11 = q1 + q7, z12 = q1 - q7, z13 = q3 + q5;
        const double w7 = z11 + z13, w6 = z12 * 1.847759065 - z10 * 0.765366864 - w7;
        const double w5 = w6 - (z11 - z13) * 1.414213562;
        const double w4 = -(z12 * 0.765366864 + z10 * 1.847759065) - w5;
        o[0][i] = float(e0 + w7);
        o[7][i] = float(e0 - w7);
        o[1][i] = float(e1 + w6);
        o[6][i] = float(e1 - w6);
        o[2][i] = float(e2 - w5);
        o[5][i] = float(e2 + w5);
        o[3][i] = float(e3 - w4);
        o[4][i] = float(e3 + w4);
    }
}

inline void Turn(const Square& __restrict from, Square& __restrict to) {
    for (int row = 0; row < kBlockSide; ++row)
        for (int column = 0; column < kBlockSide; ++column) to[column][row] = from[row][column];
}

// Quotients below 2 are cut off instead of rounded, which saves bytes where it shows least.
inline int32_t Quantize(float quotient, int32_t leastKept) {
    const int32_t halves = int32_t(std::abs(quotient) * 2);
    const int32_t size = halves >= 4 ? (halves + 1) >> 1 : halves >> 1;
    const int32_t kept = size >= leastKept ? size : 0;
    return std::clamp(quotient < 0 ? -kept : kept, -1024,
                      1023); // only smoothing beyond its limits gives more
}

inline uint64_t FindNonZero(const std::array<int16_t, 64>& coefficients) {
    constexpr uint64_t kGatherBits =
        0x0102040810204080; // the lowest bits of eight bytes into the highest byte
    std::array<uint8_t, 64> flags;
    for (size_t k = 0; k < 64; ++k) flags[k] = coefficients[k] != 0;
    uint64_t bits = 0;
    for (const uint64_t eight : std::bit_cast<std::array<uint64_t, 8>>(flags))
        bits = bits >> 8 | (eight * kGatherBits & 0xFF00000000000000);
    return bits;
}
} // namespace

JpegQuantTable ScaleQuantTable(uint8_t id, int32_t scale) {
    JpegQuantTable table;
    for (size_t i = 0; i < table.size(); ++i) {
        const float scaled = float(kStandardTables[id][i] * (scale / 100.0));
        table[i] = float(int32_t(std::clamp(scaled, 1.0f, 255.0f)));
    }
    return table;
}

WIDE_LOOPS void TransformBlock(const float* samples, ptrdiff_t rowLength, const JpegQuantTable& table,
                               bool optimized, JpegBlock& block) {
    Square a, b;
    for (int row = 0; row < kBlockSide; ++row)
        for (int column = 0; column < kBlockSide; ++column)
            b[row][column] = samples[row * rowLength + column] - kLevelShift;
    Turn(b, a);
    ForwardDct(a, b);
    Turn(b, a);
    ForwardDct(a, b);

    float transform[64];
    std::memcpy(transform, b, sizeof transform);
    const int32_t leastKept = optimized ? 2 : 1;
    int16_t quantised[64];
    for (size_t i = 0; i < 64; ++i) quantised[i] = int16_t(Quantize(transform[i] / table[i], leastKept));
#pragma GCC unroll 64
    for (size_t k = 0; k < 64; ++k) block.coefficients[k] = quantised[kZigZag[k]];
    block.nonZero = FindNonZero(block.coefficients);
}

WIDE_LOOPS void InverseTransformBlock(const JpegBlock& block, const JpegQuantTable& table, float* samples,
                                      ptrdiff_t rowLength) {
    Square a, b;
#pragma GCC unroll 64
    for (size_t k = 0; k < 64; ++k)
        a[kZigZag[k] % kBlockSide][kZigZag[k] / kBlockSide] =
            float(block.coefficients[k]) * table[kZigZag[k]];
    InverseDct(a, b);
    Turn(b, a);
    InverseDct(a, b);
    for (int row = 0; row < kBlockSide; ++row)
        for (int column = 0; column < kBlockSide; ++column)
            samples[row * rowLength + column] = b[row][column] + kLevelShift;
}
