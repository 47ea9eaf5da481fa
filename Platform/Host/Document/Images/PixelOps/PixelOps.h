// The parts that make up HostImageOps.
#pragma once

#include "Core/API/PixelOps.h"

void BuildBlendRows(HostImageOps& ops);
void BuildDissolveRows(HostImageOps& ops);
void BuildSimpleRows(HostImageOps& ops);
void BuildConvolution(HostImageOps& ops);
void BuildNeighbourhoods(HostImageOps& ops);

// x / 255, rounded down, for x up to 65152. All stays within 16 bits, so that compilers make vectors of
// 16-bit lanes of it.
constexpr uint16_t DivideBy255(uint16_t x) {
    return uint16_t(uint16_t(x + 1 + (x >> 8)) >> 8);
}

// From a to b by weight / 255, rounded to the nearest.
constexpr uint8_t Mix(uint8_t a, uint8_t b, uint8_t weight) {
    return uint8_t(DivideBy255(uint16_t(a * (255 - weight) + b * weight + 127)));
}
