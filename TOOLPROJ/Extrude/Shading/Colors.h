// The colours of solids and of their light, in steps of 1/255.
#pragma once

#include <array>

namespace extrude {
// Red, green and blue, or the four inks, each from 0 to 1.
struct Color {
    bool isCMYK = false;
    std::array<double, 4> channels{1, 1, 1, 0};
};

// The stored form. Each number holds three digits: red, cyan, magenta; green, yellow, black; blue, the model.
struct PackedColor {
    double numbers[3] = {1, 1, 1}; // white
};

// Digits count from 1. The second and third can't hold more than 254/255, which would run over into the one
// before.
double GetChannel(double number, int digit);
void SetChannel(double& number, int digit, double value);

Color Unpack(const PackedColor& packed);
// Leaves the channels of the other model as they are.
void Pack(const Color& color, PackedColor& packed);

// The red, green and blue that inks leave, and the inks for them with as much black as possible.
Color LightsOf(const Color& color);
Color InksFor(const Color& lights);

// Arithmetic on lights.
Color Interpolate(const Color& from, const Color& to, double part);
Color ScaleColor(const Color& color, double factor); // a negative one changes nothing
Color ScaleColorAlways(const Color& color, double factor);
Color AddColor(const Color& first, const Color& second);
Color MultiplyColor(const Color& first, const Color& second);

// From 0 to 255.
int LevelOf(double channel);
} // namespace extrude
