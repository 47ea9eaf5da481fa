#include "TOOLPROJ/DXF/Colors.h"

#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

DxfColors dxfColors;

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
constexpr int32_t kHueStep = 2730;
constexpr struct {
    uint16_t saturation, value;
} kShades[] = {
    {65534, 32767}, {65534, 49149}, {49149, 20480}, {16386, 32767}, {32767, 16386},
    {32767, 20480}, {24675, 10240}, {26214, 13107}, {65533, 6553},  {32767, 13107},
};

RGBColor WheelColor(int16_t index) {
    const int32_t shade = index % 10, hue = index / 10 - 1;
    HSVColor color{uint16_t(hue * kHueStep), kShades[shade].saturation, kShades[shade].value};
    if (shade >= 7) color.hue = uint16_t(int32_t(hue * 10 / 360.0 * 65535.0 / 0.67));
    RGBColor result;
    host->HSVToRGB(color, &result);
    return result;
}

bool Near(int32_t a, int32_t b) {
    return std::abs((a == 0 ? kHueStep : a) - b) <= 5;
}

// 0 when the colour isn't one of the wheel.
int16_t MatchDxfWheelColor(const HSVColor& color) {
    const int32_t rest = color.hue % kHueStep;
    for (int shade = 0; shade <= 6; ++shade) {
        if (!Near(color.saturation, kShades[shade].saturation) || !Near(color.value, kShades[shade].value))
            continue;
        if (shade == 0 ? rest != 0 : !Near(rest, kHueStep)) continue;
        return int16_t(color.hue / kHueStep * 10 + 10 + shade);
    }
    return 0;
}

bool IsGray(const RGBColor& color) {
    const int32_t red = color.red, green = color.green, blue = color.blue;
    return (red == blue && std::abs(green - red) < 500) || (red == green && std::abs(blue - red) < 500);
}

int32_t NearestWheelColor(const HSLColor& color) {
    int32_t hue = 0;
    if (color.hue != 0) {
        hue =
            int32_t(std::floor(((std::max<int32_t>(color.hue, 1365) - 1300.0) / 2731.0 + 1.0) * 10.0 + 0.5));
        if (hue > 10) hue -= hue % 10;
        hue = std::min(hue, 240);
    }
    const int32_t odd = color.saturation > 30590 ? 0 : 1;
    const int32_t value = color.lightness > 55000   ? 0
                          : color.lightness > 42000 ? 2
                          : color.lightness > 23000 ? 4
                          : color.lightness > 12000 ? 6
                                                    : 8;
    const int32_t base = hue == 10 || hue == 11 ? 0 : 10;
    const int32_t index = hue + odd + value + base;
    return odd && index % 2 == 0 && index > 2 ? index - 1 : index;
}
} // namespace

RGBColor DxfColorToRgb(int16_t index) {
    if (index == kDxfColorOfBlock) return dxfColors.block;
    if (index < 0 || index > 255) return {};
    if (index < 10) return kNamedColors[index - 1].color;
    if (index < 250) return WheelColor(index);
    const auto gray = uint16_t((index - 250) * 10923 + 5461);
    return {gray, gray, gray};
}

ColorSpec DxfColorRecord(int16_t index) {
    ColorSpec color;
    host->MakeColorFromRGB(DxfColorToRgb(index < 0 ? dxfColors.layer : index), &color);
    return color;
}

int16_t RgbToDxfColor(RGBColor color) {
    const auto isSame = [&](const RGBColor& other) {
        return color.red == other.red && color.green == other.green && color.blue == other.blue;
    };
    if (isSame({kFull, kFull, kFull})) return 0;
    for (const auto& [named, index] : kNamedColors)
        if (index <= 7 && isSame(named)) return index;
    HSVColor hsv;
    host->RGBToHSV(color, &hsv);
    if (const int16_t index = MatchDxfWheelColor(hsv)) return index;
    if (IsGray(color)) return int16_t((color.red / 65536.0 + 0.05) / 0.2 + 250);
    HSLColor hsl;
    host->RGBToHSL(color, &hsl);
    const int32_t index = NearestWheelColor(hsl);
    return int16_t(index < 1 || index > 255 ? kDxfBlack : index);
}
