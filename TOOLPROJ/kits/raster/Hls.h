// The HLS arithmetic of Color.h in a form that the compiler can compute for many pixels at once: without
// branches and without integer division.
#pragma once

#include "TOOLPROJ/kits/raster/Arithmetic.h"

#include <algorithm>
#include <cstdlib>

struct Rgb {
    int32_t red, green, blue;
};

struct Hls {
    int32_t hue, saturation, lightness; // a grey colour has hue 0
};

inline Hls HlsOf(Rgb color) {
    const auto [red, green, blue] = color;
    const int32_t highest = std::max(red, std::max(green, blue));
    const int32_t lowest = std::min(red, std::min(green, blue));
    const int32_t range = highest - lowest;
    const int32_t sum = highest + lowest;
    const int32_t lightness = sum / 2;

    const int32_t room = lightness <= 127 ? sum : 510 - sum;
    const int32_t saturation = std::min(Quotient(range * 255, std::max(room, 1)), 255);

    const int32_t ahead = highest == red ? green - blue : highest == green ? blue - red : red - green;
    const int32_t start = highest == red ? 0 : highest == green ? 120 : 240;
    const int32_t hue = start + Quotient(ahead * 60, std::max(range, 1));
    return {hue < 0 ? hue + 360 : hue, saturation, lightness};
}

// High within 60 degrees of 120, low from 120 degrees on, and even in between.
inline int32_t ChannelOfHue(int32_t low, int32_t high, int32_t hue) {
    const int32_t away = std::abs(hue - 120);
    const int32_t nearest = std::min(away, std::abs(360 - away));
    return low + Quotient((high - low) * std::max(std::min(120 - nearest, 60), 0), 60);
}

inline Rgb RgbOf(Hls color) {
    const auto [hue, saturation, lightness] = color;
    const int32_t share = lightness <= 127 ? lightness * (saturation + 255) : lightness * saturation;
    const int32_t high = lightness <= 127 ? Over255(share) : lightness + saturation - Over255(share);
    const int32_t low = 2 * lightness - high;
    return {ChannelOfHue(low, high, hue + 120), ChannelOfHue(low, high, hue),
            ChannelOfHue(low, high, hue - 120)};
}
