// Colours and their models.
#include "Core/API/Colors.h"

#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

constexpr double kFull = 65535;

static uint16_t ToComponent(double part) {
    return uint16_t(std::lround(std::clamp(part, 0.0, 1.0) * kFull));
}

static ColorSpec MakeColor(uint32_t model, std::initializer_list<uint16_t> components) {
    ColorSpec color{};
    color.model = model;
    std::ranges::copy(components, color.components);
    return color;
}

void MakeColorFromRGB(RGBColor color, ColorSpec* result) {
    *result = MakeColor(kModelRGB, {color.red, color.green, color.blue});
}

void MakeCMYKColor(CMYKColor color, ColorSpec* result) {
    *result = MakeColor(kModelCMYK, {color.cyan, color.magenta, color.yellow, color.black});
}

void MakeGrayColor(uint16_t level, ColorSpec* result) {
    *result = MakeColor(kModelGray, {level});
}

static void CompleteColorSpec(ColorSpec* color, uint16_t tint) {
    color->tint = tint;
}

// Black takes the place of what the three colours have in common, so that going there and back changes
// nothing.
void RGBToCMYK(RGBColor color, CMYKColor* result) {
    const uint16_t black = uint16_t(0xFFFF - std::max({color.red, color.green, color.blue}));
    *result = {uint16_t(0xFFFF - color.red - black), uint16_t(0xFFFF - color.green - black),
               uint16_t(0xFFFF - color.blue - black), black};
}

static void CMYKToRGB(CMYKColor color, RGBColor* result) {
    const auto light = [&](uint16_t ink) { return uint16_t(0xFFFF - std::min(ink + color.black, 0xFFFF)); };
    *result = {light(color.cyan), light(color.magenta), light(color.yellow)};
}

static double HueOf(double red, double green, double blue, double high, double range) {
    if (range == 0) return 0;
    const double sixths = high == red     ? (green - blue) / range
                          : high == green ? 2 + (blue - red) / range
                                          : 4 + (red - green) / range;
    return (sixths < 0 ? sixths + 6 : sixths) / 6;
}

static uint16_t ToHue(double turn) {
    return uint16_t(std::lround(turn * 65536));
}

static void RGBToHSV(RGBColor color, HSVColor* result) {
    const double red = color.red / kFull, green = color.green / kFull, blue = color.blue / kFull;
    const double high = std::max({red, green, blue}), range = high - std::min({red, green, blue});
    *result = {ToHue(HueOf(red, green, blue, high, range)), ToComponent(high > 0 ? range / high : 0),
               ToComponent(high)};
}

// The colour of a hue between two levels.
static RGBColor BetweenLevels(uint16_t hue, double low, double high) {
    const double sixths = hue / 65536.0 * 6;
    const auto level = [&](double centre) {
        const double distance = std::abs(std::remainder(sixths - centre, 6));
        return ToComponent(low + (high - low) * std::clamp(2 - distance, 0.0, 1.0));
    };
    return {level(0), level(2), level(4)};
}

static void HSVToRGB(HSVColor color, RGBColor* result) {
    const double value = color.value / kFull;
    *result = BetweenLevels(color.hue, value * (1 - color.saturation / kFull), value);
}

static RGBColor HSLToRGB(HSLColor color) {
    const double lightness = color.lightness / kFull;
    const double half = color.saturation / kFull * (1 - std::abs(2 * lightness - 1)) / 2;
    return BetweenLevels(color.hue, lightness - half, lightness + half);
}

// Lightness from 0 to 65535, a and b with their zero in the middle; seen by the light of D50.
static RGBColor LabToRGB(const uint16_t* lab) {
    const double y = (lab[0] / kFull * 100 + 16) / 116;
    const double x = y + (lab[1] - 32768) / 256.0 / 500;
    const double z = y - (lab[2] - 32768) / 256.0 / 200;
    const auto unfold = [](double f) { return f > 6.0 / 29 ? f * f * f : (f - 4.0 / 29) * 108 / 841; };
    const double xyz[3] = {0.9642 * unfold(x), unfold(y), 0.8249 * unfold(z)};
    const auto level = [&](double fromX, double fromY, double fromZ) {
        const double linear = fromX * xyz[0] + fromY * xyz[1] + fromZ * xyz[2];
        return ToComponent(linear <= 0.0031308 ? linear * 12.92 : 1.055 * std::pow(linear, 1 / 2.4) - 0.055);
    };
    return {level(3.1339, -1.6169, -0.4906), level(-0.9788, 1.9161, 0.0335), level(0.0719, -0.2290, 1.4052)};
}

// The models that name inks keep the process inks that come nearest to them, for the full tint.
static bool IsInk(uint32_t model) {
    return model == kModelCMYK || model == kModelCMY || model == kModelSpot || model == kModelPantone ||
           model == kModelToyo || model == kModelTrumatch;
}

static CMYKColor InksOf(const ColorSpec& color) {
    const uint16_t* const c = color.components;
    const uint16_t black = color.model == kModelCMY ? uint16_t(0) : c[3];
    if (!(color.flags & kColorSpot)) return {c[0], c[1], c[2], black};
    const auto tinted = [&](uint16_t ink) { return uint16_t(uint32_t(ink) * color.tint / 0xFFFF); };
    return {tinted(c[0]), tinted(c[1]), tinted(c[2]), tinted(black)};
}

void ColorToRGB(const ColorSpec* color, RGBColor* result) {
    const uint16_t* const c = color->components;
    if (IsInk(color->model))
        CMYKToRGB(InksOf(*color), result);
    else if (color->model == kModelGray)
        *result = {c[0], c[0], c[0]};
    else if (color->model == kModelLab)
        *result = LabToRGB(c);
    else if (color->model == kModelHSL)
        *result = HSLToRGB({c[0], c[1], c[2]});
    else
        *result = {c[0], c[1], c[2]};
}

void ColorToCMYK(const ColorSpec* color, CMYKColor* result) {
    if (IsInk(color->model)) {
        *result = InksOf(*color);
        return;
    }
    RGBColor rgb;
    ColorToRGB(color, &rgb);
    RGBToCMYK(rgb, result);
}

static uint16_t ColorToGray(const ColorSpec* color) {
    RGBColor rgb;
    ColorToRGB(color, &rgb);
    return uint16_t((299 * rgb.red + 587 * rgb.green + 114 * rgb.blue + 500) / 1000);
}

static void ColorToHSV(const ColorSpec* color, HSVColor* result) {
    RGBColor rgb;
    ColorToRGB(color, &rgb);
    RGBToHSV(rgb, result);
}

static void MakeColorFromHSV(HSVColor color, ColorSpec* result) {
    RGBColor rgb;
    HSVToRGB(color, &rgb);
    MakeColorFromRGB(rgb, result);
}

int16_t GetColorModel(const ColorSpec* color) {
    if (IsInk(color->model)) return kColorModelCMYK;
    if (color->model == kModelGray) return kColorModelGray;
    return color->model == kModelLab ? kColorModelOther : kColorModelRGB;
}

static void ColorToModelBytes(const ColorSpec* color, uint8_t* planes) {
    std::transform(color->components, color->components + 3, planes,
                   [](uint16_t value) { return uint8_t(value >> 8); });
}

void DescribeColor(const ColorSpec* color, char* text) {
    constexpr size_t kRoom = 64;
    const auto percent = [](uint16_t value) { return int(std::lround(value / kFull * 100)); };
    if (IsInk(color->model)) {
        const CMYKColor inks = InksOf(*color);
        std::snprintf(text, kRoom, "C %d%% M %d%% Y %d%% K %d%%", percent(inks.cyan), percent(inks.magenta),
                      percent(inks.yellow), percent(inks.black));
    } else if (color->model == kModelGray) {
        std::snprintf(text, kRoom, "Gray %d%%", 100 - percent(color->components[0]));
    } else {
        RGBColor rgb;
        ColorToRGB(color, &rgb);
        std::snprintf(text, kRoom, "R %d G %d B %d", rgb.red >> 8, rgb.green >> 8, rgb.blue >> 8);
    }
}

void BuildColors(ColorProcs& procs) {
    procs.MakeColorFromRGB = MakeColorFromRGB;
    procs.MakeCMYKColor = MakeCMYKColor;
    procs.MakeGrayColor = MakeGrayColor;
    procs.MakeColorFromHSV = MakeColorFromHSV;
    procs.CompleteColorSpec = CompleteColorSpec;
    procs.ColorToRGB = ColorToRGB;
    procs.ColorToCMYK = ColorToCMYK;
    procs.ColorToGray = ColorToGray;
    procs.ColorToHSV = ColorToHSV;
    procs.GetColorModel = GetColorModel;
    procs.ColorToModelBytes = ColorToModelBytes;
    procs.DescribeColor = DescribeColor;
    procs.HSVToRGB = HSVToRGB;
    procs.RGBToHSV = RGBToHSV;
    procs.CMYKToRGB = CMYKToRGB;
    procs.RGBToCMYK = RGBToCMYK;
}
