// Changes of colours by their hue.
#pragma once

#include <cstdint>

// What is added to a colour. The hue is in degrees, the others are 0 to 255 in a colour.
struct HueAdjustment {
    int16_t hue, saturation, lightness;
};
constexpr int32_t kHues = 360;

// Changes pixels of three bytes, red, green and blue, in place: each by the adjustment of its hue, from a
// table of 360. Greys have no hue and change in lightness only.
void AdjustRgbRows(int32_t rows, int32_t pixels, uint8_t* data, int32_t rowBytes, const HueAdjustment* table,
                   int32_t grayLightness);
