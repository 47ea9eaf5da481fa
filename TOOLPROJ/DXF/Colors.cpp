#include "TOOLPROJ/DXF/Colors.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <array>

namespace {
constexpr uint16_t kFull = 65535;

constexpr struct {
    RGBColor color;
    int16_t index;
} kNamedColors[] = {
    {{kFull, 0, 0}, 1},     {{kFull, kFull, 0}, 2},     {{0, kFull, 0}, 3},
    {{0, kFull, kFull}, 4}, {{0, 0, kFull}, 5},         {{kFull, 0, kFull}, 6},
    {{0, 0, 0}, 7},         {{32768, 32768, 32768}, 8}, {{49152, 49152, 49152}, 9},
};

// The wheel has 24 hues with ten shades each, from index 10 on.
constexpr int16_t kFirstOfWheel = 10, kEndOfWheel = 250;
constexpr int32_t kHueStep = 2730;
constexpr struct {
    uint16_t saturation, lightness;
} kShades[] = {
    {65534, 32767}, {65534, 49149}, {49149, 20480}, {16386, 32767}, {32767, 16386},
    {32767, 20480}, {24675, 10240}, {26214, 13107}, {65533, 6553},  {32767, 13107},
};

RGBColor WheelColor(int16_t index) {
    const int32_t shade = index % 10, turn = index / 10 - 1;
    const auto hue = uint16_t(shade < 7 ? turn * kHueStep : int32_t(turn * 10 / 360.0 * 65535.0 / 0.67));
    ColorSpec color{};
    color.model = kModelHSL;
    color.components[0] = hue;
    color.components[1] = kShades[shade].saturation;
    color.components[2] = kShades[shade].lightness;
    RGBColor result;
    host->ColorToRGB(&color, &result);
    return result;
}

// The greys of printing inks have a slight hue, for which the wheel has a brown.
bool IsGray(const RGBColor& color) {
    constexpr int32_t kSlightHue = 2000;
    const auto [least, most] = std::minmax({color.red, color.green, color.blue});
    return most - least < kSlightHue;
}

// Such as 35, 31, 32 of 255. Programs with dark grounds show black in white, and dark greys not at all.
bool IsBlackInk(const RGBColor& color) {
    constexpr uint16_t kDarkest = 0x2800;
    return IsGray(color) && color.red < kDarkest && (color.red != color.green || color.red != color.blue);
}

int64_t SquareDistance(const RGBColor& a, const RGBColor& b) {
    const int64_t red = a.red - b.red, green = a.green - b.green, blue = a.blue - b.blue;
    return red * red + green * green + blue * blue;
}

int16_t MatchDxfWheelColor(const RGBColor& color) {
    static const auto wheel = [] {
        std::array<RGBColor, kEndOfWheel - kFirstOfWheel> colors;
        for (size_t i = 0; i < colors.size(); ++i) colors[i] = WheelColor(int16_t(kFirstOfWheel + i));
        return colors;
    }();
    const auto nearest = std::ranges::min_element(
        wheel, {}, [&](const RGBColor& each) { return SquareDistance(each, color); });
    return int16_t(kFirstOfWheel + (nearest - wheel.begin()));
}
// But for white, in which lines would be lost on paper.
int16_t MatchGray(const RGBColor& color) {
    constexpr int32_t kStep = 10923, kLightest = 4;
    return int16_t(kEndOfWheel + std::min((color.red + color.green + color.blue) / 3 / kStep, kLightest));
}

// The wheel has few colours that are near to grey, and none that are near to white: a bluish paper would
// become bright cyan.
bool IsNearerToGray(const RGBColor& color, int16_t onWheel, int16_t gray) {
    const auto distance = [&](int16_t index) { return SquareDistance(DxfColorToRgb(index), color); };
    return 3 * distance(gray) < 2 * distance(onWheel); // otherwise its hue is worth more
}
} // namespace

RGBColor DxfColorToRgb(int16_t index) {
    if (index <= 0 || index > 255) return {};
    if (index < 10) return kNamedColors[index - 1].color;
    if (index < kEndOfWheel) return WheelColor(index);
    if (index == kDxfWhite) return {kFull, kFull, kFull};
    const auto gray = uint16_t((index - kEndOfWheel) * 10923 + 5461);
    return {gray, gray, gray};
}

int16_t RgbToDxfColor(RGBColor color) {
    const auto isSame = [&](const RGBColor& other) {
        return color.red == other.red && color.green == other.green && color.blue == other.blue;
    };
    for (const auto& [named, index] : kNamedColors)
        if (index <= 7 && isSame(named)) return index;
    if (IsBlackInk(color)) return kDxfBlack;
    if (IsGray(color)) return int16_t((color.red / 65536.0 + 0.05) / 0.2 + 250);
    const int16_t onWheel = MatchDxfWheelColor(color), gray = MatchGray(color);
    return IsNearerToGray(color, onWheel, gray) ? gray : onWheel;
}
