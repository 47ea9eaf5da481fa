// Changes of colours by their hue.
#pragma once

#include "TOOLPROJ/pixelfx/Frame/Pixels.h"

// What is added to a colour. The hue is in degrees, the others are 0 to 255 in a colour.
struct HueAdjustment {
    int16_t hue, saturation, lightness;
};
constexpr int32_t kHues = 360;

// Pixels of three planes, red, green and blue: each gets the adjustment of its hue, from a table of 360.
// Greys have no hue and change in lightness only.
void AdjustRgbPixels(const PixelBlock& pixels, const HueAdjustment* table, int32_t grayLightness);
