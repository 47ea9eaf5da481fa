// The parts that make up HostImageOps.
#pragma once

#include "Core/API/PixelOps.h"

void BuildBlendRows(HostImageOps& ops);
void BuildDissolveRows(HostImageOps& ops);
void BuildSimpleRows(HostImageOps& ops);
void BuildConvolution(HostImageOps& ops);
void BuildNeighbourhoods(HostImageOps& ops);

// x / 255, rounded down, for x up to 65534; a form that compilers turn into vector code.
constexpr uint32_t DivideBy255(uint32_t x) {
    return (x + 1 + (x >> 8)) >> 8;
}

// From a to b by weight / 255, rounded to the nearest.
constexpr uint8_t Mix(uint32_t a, uint32_t b, uint32_t weight) {
    return uint8_t(DivideBy255(a * (255 - weight) + b * weight + 127));
}
