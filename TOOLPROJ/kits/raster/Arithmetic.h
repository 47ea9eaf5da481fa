// Quotients that the compiler can compute for many pixels at once.
#pragma once

#include "Platform/Windows/Kernel/WideLoops.h"

#include <cstdint>

// value / 255 for 0 to 65534, rounded down.
inline int32_t Over255(int32_t value) {
    return (value + 1 + (value >> 8)) >> 8;
}

// The integer quotient, cut toward zero. Exact while the dividend is below 2^24: then a single-precision
// quotient that isn't whole is never rounded up to the next whole number. Processors divide floats in rows,
// but integers one by one.
inline int32_t Quotient(int32_t dividend, int32_t divisor) {
    return int32_t(float(dividend) / float(divisor));
}

// Source and target mixed by a weight of 0 to 255; the difference is cut toward zero.
inline uint8_t MixBytes(int32_t source, int32_t target, int32_t weight) {
    const int32_t change = (target - source) * weight;
    return uint8_t(source + (change < 0 ? -Over255(-change) : Over255(change)));
}
