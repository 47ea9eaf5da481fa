#include "TOOLPROJ/brushwork/Strokes/Stamps.h"

#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/HostOperations.h"

#include <algorithm>

namespace {
template <class Rule>
void Accumulate(int32_t rows, int32_t columns, const uint8_t* stamp, uint8_t* coverage, int32_t stampRowBytes,
                int32_t coverageRowBytes, Rule rule) {
    for (int32_t row = 0; row < rows; ++row, stamp += stampRowBytes, coverage += coverageRowBytes)
        for (int32_t i = 0; i < columns; ++i) coverage[i] = uint8_t(rule(stamp[i], coverage[i]));
}

int32_t Sixteenths(Fixed position) {
    return int32_t(((uint32_t(position) + 0x8000) & 0xFFFF) >> 12);
}

// Each sample gives a part to the next one; the last part is one more sample.
void Shift(int32_t count, const uint8_t* from, uint8_t* to, ptrdiff_t step, int32_t sixteenths) {
    int32_t carry = 0;
    for (int32_t i = 0; i < count; ++i) {
        const int32_t sample = from[i * step], given = sample * sixteenths / 16;
        to[i * step] = uint8_t(sample - given + carry);
        carry = given;
    }
    to[count * step] = uint8_t(carry);
}
} // namespace

WIDE_LOOPS void StampCoverageHard(int32_t rows, int32_t columns, const uint8_t* stamp, uint8_t* coverage,
                                  int32_t stampRowBytes, int32_t coverageRowBytes, uint8_t strength) {
    if (OfferToHost(&HostBitmapOps::RaiseCoverageRows, rows, columns, stamp, coverage, stampRowBytes,
                    coverageRowBytes, strength))
        return;
    Accumulate(rows, columns, stamp, coverage, stampRowBytes, coverageRowBytes,
               [=](int32_t weight, int32_t level) { return weight && level < strength ? strength : level; });
}

WIDE_LOOPS void StampCoverageToLevel(int32_t rows, int32_t columns, const uint8_t* stamp, uint8_t* coverage,
                                     int32_t stampRowBytes, int32_t coverageRowBytes, uint8_t strength) {
    if (OfferToHost(&HostBitmapOps::BlendCoverageRows, rows, columns, stamp, coverage, stampRowBytes,
                    coverageRowBytes, strength))
        return;
    Accumulate(rows, columns, stamp, coverage, stampRowBytes, coverageRowBytes,
               [=](int32_t weight, int32_t level) {
                   return level + Over255(weight * std::max(strength - level, 0));
               });
}

WIDE_LOOPS void StampCoverageBuildUp(int32_t rows, int32_t columns, const uint8_t* stamp, uint8_t* coverage,
                                     int32_t stampRowBytes, int32_t coverageRowBytes, uint8_t strength) {
    Accumulate(rows, columns, stamp, coverage, stampRowBytes, coverageRowBytes,
               [=](int32_t weight, int32_t level) {
                   return level + weight * strength * (255 - level) / (255 * 255);
               });
}

void ShiftStampSubpixel(Fixed x, Fixed y, int32_t rows, int32_t columns, const uint8_t* stamp,
                        int32_t stampRowBytes, uint8_t* out, int32_t outRowBytes) {
    for (ptrdiff_t row = 0; row < rows; ++row)
        Shift(columns, stamp + row * stampRowBytes, out + row * outRowBytes, 1, Sixteenths(x));
    for (int32_t column = 0; column <= columns; ++column)
        Shift(rows, out + column, out + column, outRowBytes, Sixteenths(y));
}
