#include "TOOLPROJ/kits/raster/HueAdjustment.h"

#include "TOOLPROJ/kits/raster/Hls.h"

#include <cstddef>

namespace {
constexpr int32_t kChunk = 256;

// A table can't be read for many pixels at once, the conversions before and after it can be done so.
struct Colors {
    int32_t hue[kChunk], saturation[kChunk], lightness[kChunk];
};

WIDE_LOOPS void ReadColors(const uint8_t* rgb, int32_t count, Colors& colors) {
    for (ptrdiff_t i = 0; i < count; ++i) {
        const Hls color = HlsOf({rgb[3 * i], rgb[3 * i + 1], rgb[3 * i + 2]});
        colors.hue[i] = color.hue;
        colors.saturation[i] = color.saturation;
        colors.lightness[i] = color.lightness;
    }
}

void Adjust(Colors& colors, int32_t count, const HueAdjustment* table, int32_t grayLightness) {
    for (int32_t i = 0; i < count; ++i) {
        const bool isGray = colors.saturation[i] == 0;
        const HueAdjustment change = table[colors.hue[i]];
        colors.hue[i] += change.hue;
        colors.saturation[i] = isGray ? 0 : colors.saturation[i] + change.saturation;
        colors.lightness[i] += isGray ? grayLightness : change.lightness;
    }
}

WIDE_LOOPS void WriteColors(const Colors& colors, int32_t count, uint8_t* rgb) {
    for (ptrdiff_t i = 0; i < count; ++i) {
        const int32_t hue = colors.hue[i];
        const auto [red, green, blue] = RgbOf({hue < 0        ? hue + kHues
                                               : hue >= kHues ? hue - kHues
                                                              : hue,
                                               std::max(std::min(colors.saturation[i], 255), 0),
                                               std::max(std::min(colors.lightness[i], 255), 0)});
        rgb[3 * i] = uint8_t(red);
        rgb[3 * i + 1] = uint8_t(green);
        rgb[3 * i + 2] = uint8_t(blue);
    }
}
} // namespace

void AdjustRgbRows(int32_t rows, int32_t pixels, uint8_t* data, int32_t rowBytes, const HueAdjustment* table,
                   int32_t grayLightness) {
    Colors colors;
    for (int32_t row = 0; row < rows; ++row) {
        for (int32_t first = 0; first < pixels; first += kChunk) {
            uint8_t* rgb = data + ptrdiff_t(row) * rowBytes + 3 * first;
            const int32_t count = std::min(pixels - first, kChunk);
            ReadColors(rgb, count, colors);
            Adjust(colors, count, table, grayLightness);
            WriteColors(colors, count, rgb);
        }
    }
}
