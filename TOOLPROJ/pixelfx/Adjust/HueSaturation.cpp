#include "TOOLPROJ/pixelfx/Adjust/HueSaturation.h"

#include "TOOLPROJ/kits/raster/Color.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

namespace {
constexpr FilterParameter Value(const char* name, SettingsField field, int32_t minimum, int32_t maximum,
                                int32_t initial, OwnerCode key) {
    FilterParameter parameter{};
    parameter.name = name;
    parameter.field = field;
    parameter.minimum = minimum;
    parameter.maximum = maximum;
    parameter.initial = initial;
    parameter.key = key;
    return parameter;
}

// Given in percent, kept on the scale of the pixels.
constexpr FilterParameter Percentage(const char* name, SettingsField field, int32_t minimum, int32_t initial,
                                     OwnerCode key) {
    FilterParameter parameter = Value(name, field, minimum, 100, initial, key);
    parameter.storedPerUnit = 2.55;
    parameter.rounded = true;
    return parameter;
}

#define RANGE(number, name, hueLimit, hueKey, saturationKey, lightnessKey)                                   \
    Value(name "hue", SETTING(HueSaturationSettings, ranges[number].hue), -hueLimit, hueLimit, 0,            \
          FourCC(hueKey)),                                                                                   \
        Percentage(name "saturation", SETTING(HueSaturationSettings, ranges[number].saturation), -100, 0,    \
                   FourCC(saturationKey)),                                                                   \
        Percentage(name "lightness", SETTING(HueSaturationSettings, ranges[number].lightness), -100, 0,      \
                   FourCC(lightnessKey))

const FilterParameter kParameters[] = {
    Value("colorize", SETTING(HueSaturationSettings, colorize), 0, 1, 0, FourCC("hscl")),
    Value(nullptr, SETTING(HueSaturationSettings, currentRange), 0, kMagentas, 0, FourCC("hsin")),
    RANGE(kMaster, "", 180, "hsl1", "hsl2", "hsl3"),
    RANGE(kReds, "reds-", 90, "hsl4", "hsl5", "hsl6"),
    RANGE(kYellows, "yellows-", 90, "hsl7", "hsl8", "hsl9"),
    RANGE(kGreens, "greens-", 90, "hl10", "hl11", "hl12"),
    RANGE(kCyans, "cyans-", 90, "hl13", "hl14", "hl15"),
    RANGE(kBlues, "blues-", 90, "hl16", "hl17", "hl18"),
    RANGE(kMagentas, "magentas-", 90, "hl19", "hl20", "hl21"),
    Value("colorize-hue", SETTING(HueSaturationSettings, colorizeColor.hue), -180, 180, 0, FourCC("hshu")),
    Percentage("colorize-saturation", SETTING(HueSaturationSettings, colorizeColor.saturation), 0, 100,
               FourCC("hsst")),
    Percentage("colorize-lightness", SETTING(HueSaturationSettings, colorizeColor.lightness), -100, 0,
               FourCC("hslt")),
};

constexpr int16_t kReach = 60; // degrees to the next pure colour of RGB images, and no further

// The dialog's percentages of the scale of the pixels. What was typed comes back as it was.
const NumberScale kPercent = {[](double number) { return std::trunc(number * 255 / 100 + 0.5); },
                              [](double value) { return std::round(value * 100 / 255); }};

// Three sliders with their numbers serve the chosen range, or the colour of Colorize.
std::vector<FilterParameter> ShownParameters(const FilterRecord& record) {
    enum { kHue, kSaturation, kLightness, kValues };
    constexpr int32_t kFirstRow = 2, kFirstSlider = 200;
    const auto& settings = SettingsOf<HueSaturationSettings>(record);
    const int32_t range = settings.colorize ? int32_t(kHueRanges) : settings.currentRange;
    const FilterParameter* const first = kParameters + kFirstRow + range * kValues;
    std::vector<FilterParameter> shown(first, first + kValues);
    if (range != kMaster && !settings.colorize && record.imageMode != kLabMode) {
        shown[kHue].minimum = -kReach;
        shown[kHue].maximum = kReach;
    }
    for (const int32_t value : {kSaturation, kLightness}) {
        FilterParameter& parameter = shown[size_t(value)];
        parameter.minimum = parameter.ToStored(parameter.minimum);
        parameter.maximum = parameter.ToStored(parameter.maximum);
        parameter.storedPerUnit = 1;
        parameter.numberScale = &kPercent;
    }
    for (int32_t value = 0; value < kValues; ++value) {
        shown[size_t(value)].slider = kFirstSlider + 10 * value;
        shown[size_t(value)].number = kFirstSlider + 10 * value + 1;
    }
    return shown;
}

int32_t AroundOnce(int32_t hue) {
    return hue < 0 ? hue + kHues : hue >= kHues ? hue - kHues : hue;
}

// A range acts in full at its centre and less and less up to `reach` degrees from it.
void AddRange(HueAdjustment* table, const HueAdjustment& range, int32_t centre, int32_t reach) {
    for (int32_t away = -reach; away < reach; ++away) {
        const double weight = double(reach - std::abs(away)) / reach;
        HueAdjustment& entry = table[AroundOnce(centre + away)];
        entry.hue = int16_t(AroundOnce(int32_t(entry.hue + range.hue * weight)));
        entry.saturation = int16_t(entry.saturation + range.saturation * weight);
        entry.lightness = int16_t(entry.lightness + weight * range.lightness);
    }
}

Status BuildHueTable(FilterRecord& record) {
    auto& settings = SettingsOf<HueSaturationSettings>(record);
    std::fill_n(settings.hueTable, kHues, settings.ranges[kMaster]);
    if (record.imageMode == kLabMode) {
        // Lab has four pure colours, at the ends of its axes.
        constexpr HueRange kAround[] = {kMagentas, kYellows, kGreens, kBlues};
        for (int32_t i = 0; i < 4; ++i) AddRange(settings.hueTable, settings.ranges[kAround[i]], 90 * i, 90);
    } else {
        for (int32_t range = kReds; range <= kMagentas; ++range) {
            HueAdjustment& adjustment = settings.ranges[range];
            adjustment.hue = std::clamp<int16_t>(adjustment.hue, -kReach, kReach);
            AddRange(settings.hueTable, adjustment, kReach * (range - kReds), kReach);
        }
    }
    return kNoError;
}

int16_t ToByte(int32_t value) {
    return int16_t(std::clamp(value, 0, 255));
}

// ---- Pixels

void SetLab(uint8_t* lab, int32_t hue, int32_t chroma, int32_t lightness) {
    int16_t L, a, b;
    HueChromaToLab(int16_t(hue), ToByte(chroma), ToByte(lightness), &L, &a, &b);
    lab[0] = uint8_t(L);
    lab[1] = uint8_t(a);
    lab[2] = uint8_t(b);
}

template <class Change> void ChangeLabRows(PixelBlock pixels, Change change) {
    for (int32_t row = 0; row < pixels.rows; ++row) {
        uint8_t* lab = pixels.data + ptrdiff_t(row) * pixels.rowBytes;
        for (int32_t i = 0; i < pixels.columns; ++i, lab += 3) {
            int16_t hue, chroma, lightness;
            LabToHueChroma(lab[0], lab[1], lab[2], &hue, &chroma, &lightness);
            change(lab, AroundOnce(hue), chroma, lightness);
        }
    }
}

void AdjustLabRows(PixelBlock pixels, const HueSaturationSettings& settings) {
    ChangeLabRows(pixels, [&](uint8_t* lab, int32_t hue, int32_t chroma, int32_t lightness) {
        if (chroma == 0) return SetLab(lab, 0, 0, lightness + settings.ranges[kMaster].lightness);
        // The hue moves first; saturation and lightness are those of the new one.
        hue = AroundOnce(hue + settings.hueTable[hue].hue);
        const HueAdjustment& change = settings.hueTable[hue];
        SetLab(lab, hue, chroma + change.saturation, lightness + change.lightness);
    });
}

void ColorizeLabRows(PixelBlock pixels, const HueAdjustment& color) {
    ChangeLabRows(pixels, [&](uint8_t* lab, int32_t, int32_t, int32_t lightness) {
        SetLab(lab, color.hue, color.saturation, lightness + color.lightness);
    });
}

// The new colour depends on the old lightness alone, of which there are only 256.
void ColorizeRgbRows(PixelBlock pixels, const HueAdjustment& color) {
    uint8_t colors[256][3];
    for (int32_t lightness = 0; lightness < 256; ++lightness) {
        int16_t red, green, blue;
        HlsToRgb(int16_t(AroundOnce(color.hue)), color.saturation, ToByte(lightness + color.lightness), &red,
                 &green, &blue);
        colors[lightness][0] = uint8_t(red);
        colors[lightness][1] = uint8_t(green);
        colors[lightness][2] = uint8_t(blue);
    }
    for (int32_t row = 0; row < pixels.rows; ++row) {
        uint8_t* rgb = pixels.data + ptrdiff_t(row) * pixels.rowBytes;
        for (int32_t i = 0; i < pixels.columns; ++i, rgb += 3) {
            const auto [lowest, highest] = std::minmax({rgb[0], rgb[1], rgb[2]});
            std::copy_n(colors[(lowest + highest) / 2], 3, rgb);
        }
    }
}

bool ChangesNothing(const HueSaturationSettings& settings) {
    return !settings.colorize && std::ranges::all_of(settings.ranges, [](const HueAdjustment& range) {
        return range.hue == 0 && range.saturation == 0 && range.lightness == 0;
    });
}

void ApplyHueSaturationToBand(PixelBlock pixels, const FilterRecord& record) {
    const auto& settings = SettingsOf<HueSaturationSettings>(record);
    const bool isLab = record.imageMode == kLabMode;
    const bool isRgb = record.imageMode == kRgbMode || record.imageMode == kCmykMode;
    if (pixels.planes == 3 && (isLab || isRgb)) ProcessHueSaturationPixels(pixels, settings, isLab);
}
} // namespace

void ProcessHueSaturationPixels(PixelBlock pixels, const HueSaturationSettings& settings, bool isLab) {
    if (ChangesNothing(settings)) return; // the way to a hue and back isn't exact
    if (settings.colorize) {
        (isLab ? ColorizeLabRows : ColorizeRgbRows)(pixels, settings.colorizeColor);
    } else if (isLab) {
        AdjustLabRows(pixels, settings);
    } else {
        AdjustRgbRows(pixels.rows, pixels.columns, pixels.data, pixels.rowBytes, settings.hueTable,
                      settings.ranges[kMaster].lightness);
    }
}

const Filter hueSaturation = {
    .id = 17100,
    .entry = EntryOf<hueSaturation>,
    .texts = kHueSaturationTexts,
    .settings = LayoutOf<HueSaturationSettings>(),
    .parameters = kParameters,
    .startsAfresh = true,
    .namesNote = "The hues of the color ranges end at -60 and 60, unless the picture is a Lab one.",
    .dialog = 5254,
    .dialogForLab = 5955,
    .beforeDialog =
        [](FilterRecord& record) {
            SettingsOf<HueSaturationSettings>(record).currentRange = kMaster;
            return kNoError;
        },
    .dialogHandler = HueSaturationDialogProc,
    .shownParameters = ShownParameters,
    .prepare = BuildHueTable,
    .selectPlanes = SelectThreePlanes,
    .countPlanes = [](const FilterRecord&) { return 1; },
    .work = ChangeInPlace<ApplyHueSaturationToBand>,
};
