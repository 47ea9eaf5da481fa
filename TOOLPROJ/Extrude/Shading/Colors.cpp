#include "TOOLPROJ/Extrude/Shading/Colors.h"

#include <algorithm>
#include <functional>

namespace extrude {
namespace {
constexpr int kLevels = 255;
constexpr int kWeights[] = {kLevels * kLevels, kLevels, 1}; // of the digits
constexpr double kSlack = 1e-6; // a level that division has left a hair too small is still that level

struct Place {
    int number, digit;
};
constexpr Place kLights[] = {{0, 1}, {1, 1}, {2, 1}};
constexpr Place kInks[] = {{0, 2}, {0, 3}, {1, 2}, {1, 3}};
constexpr Place kModel{2, 2};

int DigitOf(double number, int digit) {
    const double within = number >= 0 ? std::min(number, 2.0) : 0;
    const int value = int(within * kLevels * kWeights[0] + kSlack) / kWeights[digit - 1];
    return digit == 1 ? std::min(value, kLevels) : value % kLevels;
}

template <class Operation> Color Combine(const Color& first, const Color& second, Operation operation) {
    Color result;
    for (size_t i = 0; i < 3; ++i)
        result.channels[i] = double(LevelOf(operation(first.channels[i], second.channels[i]))) / kLevels;
    return result;
}
} // namespace

int LevelOf(double channel) {
    return channel >= 0 ? int(std::min(channel, 1.0) * kLevels + kSlack) : 0;
}

double GetChannel(double number, int digit) {
    return double(DigitOf(number, digit)) / kLevels;
}

void SetChannel(double& number, int digit, double value) {
    int digits[] = {DigitOf(number, 1), DigitOf(number, 2), DigitOf(number, 3)};
    digits[digit - 1] = std::min(LevelOf(value), digit == 1 ? kLevels : kLevels - 1);
    number = digits[0] / 255.0 + digits[1] / 65025.0 + digits[2] / 16581375.0;
}

Color Unpack(const PackedColor& packed) {
    const auto read = [&](Place place) { return GetChannel(packed.numbers[place.number], place.digit); };
    if (read(kModel) == 0) return {false, {read(kLights[0]), read(kLights[1]), read(kLights[2]), 0}};
    return {true, {read(kInks[0]), read(kInks[1]), read(kInks[2]), read(kInks[3])}};
}

void Pack(const Color& color, PackedColor& packed) {
    const auto write = [&](Place place, double value) {
        SetChannel(packed.numbers[place.number], place.digit, value);
    };
    write(kModel, color.isCMYK);
    for (size_t i = 0; i < (color.isCMYK ? 4u : 3u); ++i)
        write(color.isCMYK ? kInks[i] : kLights[i], color.channels[i]);
}

Color LightsOf(const Color& color) {
    if (!color.isCMYK) return color;
    const auto& [cyan, magenta, yellow, black] = color.channels;
    return {false,
            {1 - std::min(cyan + black, 1.0), 1 - std::min(magenta + black, 1.0),
             1 - std::min(yellow + black, 1.0), 0}};
}

Color InksFor(const Color& lights) {
    const auto& [red, green, blue, unused] = lights.channels;
    const double brightest = std::max({red, green, blue});
    return {true, {brightest - red, brightest - green, brightest - blue, 1 - brightest}};
}

Color Interpolate(const Color& from, const Color& to, double part) {
    return Combine(from, to, [&](double x, double y) { return (1 - part) * x + part * y; });
}

Color ScaleColor(const Color& color, double factor) {
    return factor >= 0 ? ScaleColorAlways(color, factor) : color;
}

Color ScaleColorAlways(const Color& color, double factor) {
    return Combine(color, color, [&](double x, double) { return factor * x; });
}

Color AddColor(const Color& first, const Color& second) {
    return Combine(first, second, std::plus());
}

Color MultiplyColor(const Color& first, const Color& second) {
    return Combine(first, second, std::multiplies());
}
} // namespace extrude
