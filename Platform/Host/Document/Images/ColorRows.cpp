#include "Platform/Host/Document/Images/ColorRows.h"

#include <algorithm>
#include <array>
#include <cmath>

namespace {
// Of sRGB, with the white point D65.
constexpr float kWhite[3] = {0.95047f, 1.0f, 1.08883f};
constexpr float kToXyz[3][3] = {{0.4124564f, 0.3575761f, 0.1804375f},
                                {0.2126729f, 0.7151522f, 0.0721750f},
                                {0.0193339f, 0.1191920f, 0.9503041f}};
constexpr float kFromXyz[3][3] = {{3.2404542f, -1.5371385f, -0.4985314f},
                                  {-0.9692660f, 1.8760108f, 0.0415560f},
                                  {0.0556434f, -0.2040259f, 1.0572252f}};

float Linear(float value) {
    return value <= 0.04045f ? value / 12.92f : std::pow((value + 0.055f) / 1.055f, 2.4f);
}
float Gamma(float value) {
    return value <= 0.0031308f ? value * 12.92f : 1.055f * std::pow(value, 1 / 2.4f) - 0.055f;
}
// Lab's own curve, near to a cube root.
float Curve(float value) {
    return value > 216.0f / 24389 ? std::cbrt(value) : (24389.0f / 27 * value + 16) / 116;
}
float CurveBack(float value) {
    const float cube = value * value * value;
    return cube > 216.0f / 24389 ? cube : (116 * value - 16) * 27 / 24389;
}

// A curve over 0 to 1 as a table that is read between its entries.
class Tabulated {
public:
    explicit Tabulated(float (*curve)(float)) {
        for (int i = 0; i <= kSteps; ++i) values[size_t(i)] = curve(float(i) / kSteps);
        values[kSteps + 1] = values[kSteps];
    }
    float At(float place) const {
        const float scaled = std::clamp(place, 0.0f, 1.0f) * kSteps;
        const size_t index = size_t(scaled);
        return values[index] + (values[index + 1] - values[index]) * (scaled - float(index));
    }

private:
    static constexpr int kSteps = 4096;
    std::array<float, kSteps + 2> values;
};

std::array<float, 256> LinearBytes() {
    std::array<float, 256> values;
    for (size_t i = 0; i < 256; ++i) values[i] = Linear(float(i) / 255);
    return values;
}

uint8_t ToByte(float value) {
    return uint8_t(std::clamp(value + 0.5f, 0.0f, 255.0f));
}
} // namespace

void LabFromRgb(Rgb color, uint8_t* lab) {
    static const std::array<float, 256> linear = LinearBytes();
    static const Tabulated curve(Curve);
    const float rgb[3] = {linear[color.red], linear[color.green], linear[color.blue]};
    float f[3];
    for (int i = 0; i < 3; ++i)
        f[i] = curve.At((kToXyz[i][0] * rgb[0] + kToXyz[i][1] * rgb[1] + kToXyz[i][2] * rgb[2]) / kWhite[i]);
    lab[0] = ToByte((116 * f[1] - 16) * 2.55f);
    lab[1] = ToByte(500 * (f[0] - f[1]) + 128);
    lab[2] = ToByte(200 * (f[1] - f[2]) + 128);
}

Rgb RgbFromLab(uint8_t lightness, uint8_t a, uint8_t b) {
    static const Tabulated gamma(Gamma);
    const float y = (lightness / 2.55f + 16) / 116;
    const float xyz[3] = {CurveBack(y + float(a - 128) / 500) * kWhite[0], CurveBack(y) * kWhite[1],
                          CurveBack(y - float(b - 128) / 200) * kWhite[2]};
    uint8_t rgb[3];
    for (int i = 0; i < 3; ++i)
        rgb[i] = ToByte(
            255 * gamma.At(kFromXyz[i][0] * xyz[0] + kFromXyz[i][1] * xyz[1] + kFromXyz[i][2] * xyz[2]));
    return {rgb[0], rgb[1], rgb[2]};
}

Rgb RgbFromCmyk(const uint8_t* inks) {
    const auto seen = [=](int i) { return uint8_t((inks[i] * inks[3] + 127) / 255); };
    return {seen(0), seen(1), seen(2)};
}

void CmykFromRgb(Rgb color, uint8_t* inks) {
    const int black = std::max({color.red, color.green, color.blue});
    const auto ink = [=](int value) { return uint8_t(black == 0 ? 255 : (value * 255 + black / 2) / black); };
    inks[0] = ink(color.red);
    inks[1] = ink(color.green);
    inks[2] = ink(color.blue);
    inks[3] = uint8_t(black);
}

namespace {
// A hue goes round once in 256 steps; `low` and `high` are the least and greatest component.
Rgb FromHue(uint8_t hue, float low, float high) {
    const auto component = [=](float turn) {
        float sixth = hue * 6.0f / 256 + turn;
        sixth = std::fmod(sixth + 6, 6.0f);
        const float part = std::clamp(sixth < 3 ? sixth : 6 - sixth, 0.0f, 2.0f);
        return ToByte(low + (high - low) * std::clamp(2 - part, 0.0f, 1.0f));
    };
    return {component(0), component(-2), component(2)};
}
} // namespace

Rgb RgbFromHsl(uint8_t hue, uint8_t saturation, uint8_t lightness) {
    const float spread = float(std::min<int>(lightness, 255 - lightness)) * saturation / 255;
    return FromHue(hue, lightness - spread, lightness + spread);
}

Rgb RgbFromHsb(uint8_t hue, uint8_t saturation, uint8_t brightness) {
    return FromHue(hue, brightness - float(brightness) * saturation / 255, brightness);
}

bool IsPrintable(uint8_t lightness, uint8_t a, uint8_t b) {
    // The strongest colours on coated paper, around the circle of hues: lightness, a, b.
    struct Ink {
        float lightness, a, b;
    };
    static constexpr Ink kInks[] = {{47, 68, 48},   {89, -5, 93},  {50, -68, 33},
                                    {55, -37, -50}, {24, 17, -46}, {48, 74, -3}};
    static constexpr float kPaper = 95, kBlack = 10, kTolerance = 3;
    const float level = lightness / 2.55f, x = float(a - 128), y = float(b - 128), chroma = std::hypot(x, y);
    if (chroma <= kTolerance) return true;
    for (size_t i = 0; i < std::size(kInks); ++i) {
        const Ink &first = kInks[i], &second = kInks[(i + 1) % std::size(kInks)];
        // The colour's direction as a sum of the two inks' directions.
        const float turn = first.a * second.b - first.b * second.a;
        const float s = (x * second.b - y * second.a) / turn, t = (first.a * y - first.b * x) / turn;
        if (s < 0 || t < 0) continue;
        // From the mixture of the two, chroma falls evenly towards paper and black.
        const float strongest = chroma / (s + t),
                    peak = (s * first.lightness + t * second.lightness) / (s + t);
        const float room =
            level > peak ? (kPaper - level) / (kPaper - peak) : (level - kBlack) / (peak - kBlack);
        return chroma <= strongest * std::max(room, 0.0f) + kTolerance;
    }
    return true;
}
