// Patterns of 8 x 8 pixels in two colours.
#pragma once

#include "Core/API/Colors.h"

#include <array>
#include <bit>
#include <cstdint>

using BitPattern = std::array<uint8_t, 8>; // a byte a row; set bits have the foreground's colour

constexpr int kPatternPixels = 64;
constexpr int CountSetPixels(const BitPattern& pattern) {
    return std::popcount(std::bit_cast<uint64_t>(pattern));
}

// What they look like from afar when so many of the pixels show the foreground.
constexpr RGBColor MeanColor(int shown, const RGBColor& foreground, const RGBColor& background) {
    const auto mix = [&](uint16_t RGBColor::*part) {
        return uint16_t((foreground.*part * shown + background.*part * (kPatternPixels - shown)) /
                        kPatternPixels);
    };
    return {mix(&RGBColor::red), mix(&RGBColor::green), mix(&RGBColor::blue)};
}
