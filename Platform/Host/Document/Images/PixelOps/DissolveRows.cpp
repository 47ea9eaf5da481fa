// Dissolve: the paint takes whole pixels, the more of them the higher the coverage.
#include "Platform/Host/Document/Images/PixelOps/PixelOps.h"

#include <cstdlib>

namespace {
constexpr int32_t kPatternSide = 128;

// The thresholds for the rows of a rectangle. The same pixel of the image always meets the same threshold, so
// that neighbouring rectangles join without a seam.
class Thresholds {
public:
    Thresholds(int32_t seed, int32_t left, int32_t top, const uint8_t* pattern)
        : pattern(pattern), column(left + std::abs(int64_t(seed)) % kPatternSide),
          row(top + std::abs(int64_t(seed)) / kPatternSide) {}

    uint8_t At(int32_t x, int32_t y) const {
        return pattern[((row + y) & (kPatternSide - 1)) * kPatternSide + ((column + x) & (kPatternSide - 1))];
    }

private:
    const uint8_t* pattern;
    int64_t column, row;
};

void BlendRowsDissolve(int32_t rows, int32_t columns, const uint8_t* in, int32_t inRowBytes,
                       const uint8_t* coverage, int32_t coverageRowBytes, const uint8_t* source,
                       int32_t sourceRowBytes, uint8_t* dst, int32_t dstRowBytes, int32_t seed, int32_t left,
                       int32_t top, const uint8_t* pattern) {
    const Thresholds thresholds(seed, left, top, pattern);
    for (int32_t y = 0; y < rows; ++y) {
        for (int32_t x = 0; x < columns; ++x) dst[x] = thresholds.At(x, y) < coverage[x] ? source[x] : in[x];
        in += inRowBytes, coverage += coverageRowBytes, source += sourceRowBytes, dst += dstRowBytes;
    }
}

void PaintRowsDissolve(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                       const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* dst, int32_t dstRowBytes,
                       uint8_t paint, int32_t seed, int32_t left, int32_t top, const uint8_t* pattern) {
    const Thresholds thresholds(seed, left, top, pattern);
    for (int32_t y = 0; y < rows; ++y) {
        for (int32_t x = 0; x < columns; ++x) dst[x] = thresholds.At(x, y) < coverage[x] ? paint : src[x];
        src += srcRowBytes, coverage += coverageRowBytes, dst += dstRowBytes;
    }
}

void PaintRowsDissolveOpacity(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                              uint8_t* dst, int32_t dstRowBytes, uint8_t opacity, uint8_t paint, int32_t seed,
                              int32_t left, int32_t top, const uint8_t* pattern) {
    const Thresholds thresholds(seed, left, top, pattern);
    for (int32_t y = 0; y < rows; ++y) {
        for (int32_t x = 0; x < columns; ++x) dst[x] = thresholds.At(x, y) < opacity ? paint : src[x];
        src += srcRowBytes, dst += dstRowBytes;
    }
}

void PaintRowsDissolveTable(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                            const uint8_t* index, int32_t indexRowBytes, uint8_t* dst, int32_t dstRowBytes,
                            const uint8_t* table, uint8_t opacity, int32_t seed, int32_t left, int32_t top,
                            const uint8_t* pattern) {
    const Thresholds thresholds(seed, left, top, pattern);
    for (int32_t y = 0; y < rows; ++y) {
        for (int32_t x = 0; x < columns; ++x)
            dst[x] = thresholds.At(x, y) < opacity ? table[index[x]] : src[x];
        src += srcRowBytes, index += indexRowBytes, dst += dstRowBytes;
    }
}
} // namespace

void BuildDissolveRows(HostImageOps& ops) {
    ops.BlendRowsDissolve = BlendRowsDissolve;
    ops.PaintRowsDissolve = PaintRowsDissolve;
    ops.PaintRowsDissolveOpacity = PaintRowsDissolveOpacity;
    ops.PaintRowsDissolveTable = PaintRowsDissolveTable;
}
