#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>
#include <cmath>

extern const Filter brightnessContrast;

namespace {
struct BrightnessContrastSettings {
    int16_t brightness, contrast;
    uint8_t table[256];
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(BrightnessContrastSettings) == 276);

const FilterParameter kParameters[] = {
    {.name = "brightness",
     .field = SETTING(BrightnessContrastSettings, brightness),
     .minimum = -100,
     .maximum = 100,
     .initial = 0,
     .key = FourCC("brit"),
     .number = 102,
     .slider = 101},
    {.name = "contrast",
     .field = SETTING(BrightnessContrastSettings, contrast),
     .minimum = -100,
     .maximum = 100,
     .initial = 0,
     .key = FourCC("cont"),
     .number = 105,
     .slider = 104},
};

// More contrast is a steeper line through the middle level, up to a step; the brightness moves the line.
Status MakeTable(FilterRecord& record) {
    auto& settings = SettingsOf<BrightnessContrastSettings>(record);
    const int32_t brightness = settings.brightness;
    const int32_t contrast = settings.contrast;
    // Exactly 1 without contrast, which the tangent misses by a hair.
    const double slope = contrast == 0 ? 1 : std::tan((contrast / 100.0 + 1) * 0.7853981633974475);
    for (int32_t level = 0; level < 256; ++level) {
        int32_t value;
        if (contrast == 100)
            value = level < 128 - brightness ? 0 : 255;
        else if (contrast >= 0)
            value = int32_t((level + brightness) * slope) + int32_t((1 - slope) * 128);
        else
            value = int32_t(level * slope) + int32_t((1 - slope) * 128) + brightness;
        settings.table[level] = uint8_t(std::clamp(value, 0, 255));
    }
    return kNoError;
}

// Of Lab images the lightness alone.
Status ApplyTable(FilterRecord& record) {
    if (IsChroma(record, record.outLoPlane)) return kNoError;
    return MapOutput(record, SettingsOf<BrightnessContrastSettings>(record).table);
}
} // namespace

const Filter brightnessContrast = {
    .id = 17020,
    .entry = EntryOf<brightnessContrast>,
    .texts = kBrightnessContrastTexts,
    .settings = LayoutOf<BrightnessContrastSettings>(),
    .parameters = kParameters,
    .startsAfresh = true,
    .dialog = 5241,
    .prepare = MakeTable,
    .work = ApplyTable,
};
