#include "TOOLPROJ/DXF/Colors.h"

#include "Core/API/ImageDocs.h"
#include "Core/API/ZVTOOL.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>
#include <vector>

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

struct SeenColor {
    explicit SeenColor(const RGBColor& color) {
        const uint8_t rgb[] = {uint8_t(color.red >> 8), uint8_t(color.green >> 8), uint8_t(color.blue >> 8)};
        uint8_t lab[3];
        hostGlobals->hostServices->imageModes->ConvertRgbToLabRows(1, 1, rgb, 3, 3, 1, lab, 3, 3, 1);
        lightness = lab[0] / 2.55;
        a = lab[1];
        b = lab[2];
        HSVColor hsv;
        host->RGBToHSV(color, &hsv);
        hue = hsv.hue;
    }
    double lightness, a, b;
    uint16_t hue;
};

// The nearest to the eye of the shades of its hue, or a grey when that is much nearer: no shade of the wheel
// is pale. Lines would be lost on paper in white, so that isn't taken.
int16_t MatchDxfWheelColor(const RGBColor& color) {
    constexpr double kWorthOfLightness = 1.5, kWorthOfHue = 1.6;
    constexpr int kNearestHue = kHueStep / 2 + 100;
    static const auto palette = [] {
        std::vector<SeenColor> colors;
        for (int16_t i = kFirstOfWheel; i < kDxfWhite; ++i) colors.emplace_back(DxfColorToRgb(i));
        return colors;
    }();
    const SeenColor seen(color);
    const auto nearest = std::ranges::min_element(palette, {}, [&](const SeenColor& each) {
        const double distance = std::hypot(kWorthOfLightness * (seen.lightness - each.lightness),
                                           seen.a - each.a, seen.b - each.b);
        if (&each - palette.data() >= kEndOfWheel - kFirstOfWheel) return distance * kWorthOfHue;
        const bool isItsHue = std::abs(int16_t(seen.hue - each.hue)) <= kNearestHue; // round the circle
        return isItsHue ? distance : std::numeric_limits<double>::max();
    });
    return int16_t(kFirstOfWheel + (nearest - palette.begin()));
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
    return MatchDxfWheelColor(color);
}
