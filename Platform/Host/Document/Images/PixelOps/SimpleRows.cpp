// Masks, transparency and what else looks at one pixel at a time.
#include "Platform/Host/Document/Images/PixelOps/PixelOps.h"

#include <algorithm>
#include <cstring>

namespace {
// Calls an operation on the bytes of two buffers at the same place.
template <class Operation>
void Combine(int32_t rows, int32_t columns, const uint8_t* a, int32_t aRowBytes, const uint8_t* b,
             int32_t bRowBytes, uint8_t* dst, int32_t dstRowBytes, Operation operation) {
    for (int32_t row = 0; row < rows; ++row) {
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) dst[x] = uint8_t(operation(a[x], b[x]));
        a += aRowBytes, b += bRowBytes, dst += dstRowBytes;
    }
}

template <class Operation>
void Change(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes, uint8_t* dst,
            int32_t dstRowBytes, Operation operation) {
    for (int32_t row = 0; row < rows; ++row) {
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) dst[x] = uint8_t(operation(src[x]));
        src += srcRowBytes, dst += dstRowBytes;
    }
}

uint8_t AddCoverage(uint8_t alpha, uint8_t coverage) {
    return uint8_t(255 - DivideBy255(uint16_t((255 - alpha) * (255 - coverage))));
}

void CombineMaskRows(int32_t rows, int32_t columns, const uint8_t* a, int32_t aRowBytes, const uint8_t* b,
                     int32_t bRowBytes, uint8_t* dst, int32_t dstRowBytes) {
    Combine(rows, columns, a, aRowBytes, b, bRowBytes, dst, dstRowBytes,
            [](uint8_t a, uint8_t b) { return DivideBy255(uint16_t(a * b)); });
}

void AddCoverageToAlphaRows(int32_t rows, int32_t columns, const uint8_t* a, int32_t aRowBytes,
                            const uint8_t* b, int32_t bRowBytes, uint8_t* dst, int32_t dstRowBytes) {
    Combine(rows, columns, a, aRowBytes, b, bRowBytes, dst, dstRowBytes, AddCoverage);
}

void AddOpacityToAlphaRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                           uint8_t* dst, int32_t dstRowBytes, uint8_t opacity) {
    Change(rows, columns, src, srcRowBytes, dst, dstRowBytes,
           [=](uint8_t alpha) { return AddCoverage(alpha, opacity); });
}

void MatteRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes, const uint8_t* mask,
               int32_t maskRowBytes, uint8_t* dst, int32_t dstRowBytes) {
    Combine(rows, columns, src, srcRowBytes, mask, maskRowBytes, dst, dstRowBytes,
            [](uint8_t v, uint8_t m) { return 255 - m + DivideBy255(uint16_t(m * v)); });
}

void UnmatteRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes, const uint8_t* mask,
                 int32_t maskRowBytes, uint8_t* dst, int32_t dstRowBytes) {
    Combine(rows, columns, src, srcRowBytes, mask, maskRowBytes, dst, dstRowBytes, [](uint8_t v, uint8_t m) {
        // A pixel darker than matting can make it counts as black. Floats divide many pixels at once, and
        // exactly enough.
        const int32_t shown = v + m > 255 ? v + m - 255 : 0;
        return m == 0 ? 0 : int32_t(float(shown * 255) / float(m));
    });
}

void FillRows(int32_t rows, int32_t columns, uint8_t* dst, int32_t dstRowBytes, int32_t columnStep,
              uint8_t value) {
    for (int32_t row = 0; row < rows; ++row, dst += dstRowBytes) {
        if (columnStep == 1) {
            std::memset(dst, value, size_t(std::max(columns, 0)));
        } else {
            for (int32_t x = 0; x < columns; ++x) dst[ptrdiff_t(x) * columnStep] = value;
        }
    }
}

void InvertRows(int32_t rows, int32_t columns, uint8_t* dst, int32_t dstRowBytes) {
    Change(rows, columns, dst, dstRowBytes, dst, dstRowBytes, [](uint8_t v) { return 255 - v; });
}

void MarkRowsDifferent(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes, uint8_t* dst,
                       int32_t dstRowBytes, uint8_t value) {
    Combine(rows, columns, src, srcRowBytes, dst, dstRowBytes, dst, dstRowBytes,
            [=](uint8_t v, uint8_t mark) { return v == value ? mark : uint8_t(255); });
}

void SubtractRows(int32_t rows, int32_t columns, const uint8_t* a, int32_t aRowBytes, const uint8_t* b,
                  int32_t bRowBytes, uint8_t* dst, int32_t dstRowBytes, int32_t scale, int32_t offset) {
    if (scale == 1) {
        Combine(rows, columns, a, aRowBytes, b, bRowBytes, dst, dstRowBytes,
                [=](int32_t a, int32_t b) { return std::clamp(a - b + offset, 0, 255); });
    } else {
        Combine(rows, columns, a, aRowBytes, b, bRowBytes, dst, dstRowBytes,
                [=](int32_t a, int32_t b) { return std::clamp((a - b) / scale + offset, 0, 255); });
    }
}

void LookupBlendRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                     const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* dst, int32_t dstRowBytes,
                     const uint8_t* table) {
    Combine(rows, columns, src, srcRowBytes, coverage, coverageRowBytes, dst, dstRowBytes,
            [=](uint8_t v, uint8_t weight) { return Mix(v, table[v], weight); });
}
} // namespace

void BuildSimpleRows(HostImageOps& ops) {
    ops.CombineMaskRows = CombineMaskRows;
    ops.AddCoverageToAlphaRows = AddCoverageToAlphaRows;
    ops.AddOpacityToAlphaRows = AddOpacityToAlphaRows;
    ops.MatteRows = MatteRows;
    ops.UnmatteRows = UnmatteRows;
    ops.FillRows = FillRows;
    ops.InvertRows = InvertRows;
    ops.MarkRowsDifferent = MarkRowsDifferent;
    ops.SubtractRows = SubtractRows;
    ops.LookupBlendRows = LookupBlendRows;
}
