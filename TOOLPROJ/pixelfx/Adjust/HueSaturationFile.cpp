// Settings files of the Hue/Saturation filter: all values are spread over -100 to 100.
#include "TOOLPROJ/pixelfx/Adjust/HueSaturation.h"
#include "TOOLPROJ/pixelfx/Frame/SettingsFile.h"

#include <algorithm>

namespace {
constexpr int16_t kVersion = 1;

// The value that -100 stands for, the span up to 100, and what is added before a loaded value is cut.
struct Spread {
    double lowest, span, rounding;
    int16_t FromFile(int16_t value) const {
        return int16_t((value + 100) / 200.0 * span + lowest + rounding);
    }
    int16_t ToFile(int16_t value) const { return int16_t((value - lowest) / span * 200 - 100 + 0.5); }
};
constexpr Spread kTurn = {-180, 360, 0.5};
constexpr Spread kSixth = {-60, 120, 0};
constexpr Spread kQuarter = {-90, 180, 0}; // of the ranges in Lab images
constexpr Spread kAmount = {-255, 510, 0.5};
constexpr Spread kColorizeSaturation = {-255, 512, 0.5};

struct FileValue {
    int16_t* value;
    const Spread* spread;
};
constexpr int32_t kValues = 3 + 3 * kHueRanges;

// In the order of the file.
void ListValues(HueSaturationSettings& settings, bool isLab, FileValue (&values)[kValues]) {
    FileValue* next = values;
    *next++ = {&settings.colorizeColor.hue, &kTurn};
    *next++ = {&settings.colorizeColor.saturation, &kColorizeSaturation};
    *next++ = {&settings.colorizeColor.lightness, &kAmount};
    for (HueAdjustment& range : settings.ranges)
        *next++ = {&range.hue, &range == settings.ranges ? &kTurn : isLab ? &kQuarter : &kSixth};
    for (HueAdjustment& range : settings.ranges) *next++ = {&range.saturation, &kAmount};
    for (HueAdjustment& range : settings.ranges) *next++ = {&range.lightness, &kAmount};
}

Status Write(StreamRef file, const FilterRecord& record) {
    auto& settings = SettingsOf<HueSaturationSettings>(record);
    FileValue values[kValues];
    ListValues(settings, record.imageMode == kLabMode, values);
    const uint8_t colorize[2] = {settings.colorize != 0, 0};
    Status status = host->WriteStreamShort(file, kVersion);
    if (!status) status = host->WriteStreamBytes(file, colorize, sizeof(colorize));
    for (const auto& [value, spread] : values)
        if (!status) status = host->WriteStreamShort(file, spread->ToFile(*value));
    return status;
}

Status Read(const SettingsSource& source, FilterRecord& record) {
    int16_t version, loaded[kValues];
    uint8_t colorize[2];
    Status status = host->ReadStreamShortInRange(source.file, &version, kVersion, kVersion);
    if (!status) status = host->ReadStreamBytes(source.file, colorize, sizeof(colorize));
    for (int16_t& value : loaded)
        if (!status) status = host->ReadStreamShortInRange(source.file, &value, -100, 100);
    if (status) return status;

    auto& settings = SettingsOf<HueSaturationSettings>(record);
    FileValue values[kValues];
    ListValues(settings, record.imageMode == kLabMode, values);
    for (int32_t i = 0; i < kValues; ++i) *values[i].value = values[i].spread->FromFile(loaded[i]);
    settings.colorizeColor.saturation = std::clamp<int16_t>(settings.colorizeColor.saturation, 0, 255);
    settings.colorize = colorize[0] != 0;
    settings.currentRange = kMaster;
    return kNoError;
}

constexpr SettingsFileKind kSaved = {".AHU", FourCC("8BHA"), 18099, 18122};
constexpr SettingsFileKind kLoaded = {".AHU", FourCC("8BHA"), 18099, 18123};
} // namespace

void SaveHueSaturationFile(FilterDialog& dialog) {
    SaveSettingsFile(dialog, kSaved, Write);
}

bool LoadHueSaturationFile(FilterDialog& dialog) {
    return LoadSettingsFile(dialog, {&kLoaded, 1}, Read);
}
