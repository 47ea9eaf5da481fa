// Single colours between the modes of images. Components are bytes.
#pragma once

#include "Core/API/PixelMap.h"

struct Rgb {
    uint8_t red, green, blue;
};

Rgb RgbFromLab(uint8_t lightness, uint8_t a, uint8_t b);
void LabFromRgb(Rgb color, uint8_t* lab);
// No ink is 255.
Rgb RgbFromCmyk(const uint8_t* inks);
void CmykFromRgb(Rgb color, uint8_t* inks);
Rgb RgbFromHsl(uint8_t hue, uint8_t saturation, uint8_t lightness);
Rgb RgbFromHsb(uint8_t hue, uint8_t saturation, uint8_t brightness);

constexpr uint8_t GrayFromRgb(Rgb color) {
    return uint8_t((77 * color.red + 150 * color.green + 28 * color.blue) / 255);
}

// Whether the inks of ordinary four-colour printing come near a colour.
bool IsPrintable(uint8_t lightness, uint8_t a, uint8_t b);
