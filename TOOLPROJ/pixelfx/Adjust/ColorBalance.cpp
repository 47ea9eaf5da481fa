#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <iterator>

extern const Filter colorBalance;

namespace {
enum Tone { kShadows, kMidtones, kHighlights, kTones };
constexpr int32_t kAxes = 3; // cyan to red, magenta to green, yellow to blue

struct ColorBalanceSettings {
    uint8_t showDialog;
    int16_t adjustments[kTones][kAxes];
    uint8_t toneRange; // the one that the dialog edits
    uint8_t labTables[2][kTones][256];
    uint8_t planeTables[kAxes][256];
    int32_t previewOn;
};
static_assert(sizeof(ColorBalanceSettings) == 2332);

// The dialog's items serve one tone after the other.
constexpr FilterParameter Adjustment(const char* name, Tone tone, int32_t axis, OwnerCode key) {
    FilterParameter parameter{};
    parameter.name = name;
    parameter.field = {
        int32_t(offsetof(ColorBalanceSettings, adjustments) + size_t(tone * kAxes + axis) * sizeof(int16_t)),
        FieldType::kShort};
    parameter.minimum = -100;
    parameter.maximum = 100;
    parameter.key = key;
    parameter.slider = 101 + axis;
    parameter.number = 104 + axis;
    return parameter;
}

const FilterParameter kParameters[] = {
    Adjustment("shadows-red", kShadows, 0, FourCC("clr1")),
    Adjustment("shadows-green", kShadows, 1, FourCC("clr2")),
    Adjustment("shadows-blue", kShadows, 2, FourCC("clr3")),
    Adjustment("midtones-red", kMidtones, 0, FourCC("clr4")),
    Adjustment("midtones-green", kMidtones, 1, FourCC("clr5")),
    Adjustment("midtones-blue", kMidtones, 2, FourCC("clr6")),
    Adjustment("highlights-red", kHighlights, 0, FourCC("clr7")),
    Adjustment("highlights-green", kHighlights, 1, FourCC("clr8")),
    Adjustment("highlights-blue", kHighlights, 2, FourCC("clr9")),
    {.name = nullptr,
     .field = SETTING(ColorBalanceSettings, toneRange),
     .minimum = kShadows,
     .maximum = kHighlights,
     .initial = kMidtones,
     .key = FourCC("tone"),
     .firstRadioButton = 107},
};

std::vector<FilterParameter> ShownParameters(const FilterRecord& record) {
    const FilterParameter* const ofTone =
        kParameters + SettingsOf<ColorBalanceSettings>(record).toneRange * kAxes;
    std::vector<FilterParameter> shown(ofTone, ofTone + kAxes);
    shown.push_back(std::end(kParameters)[-1]);
    return shown;
}

// How far a level can move at the most toward the middle tones.
std::array<int32_t, 256> MakeMidtoneOffsets() {
    std::array<int32_t, 256> offsets;
    for (int32_t level = 0; level < 256; ++level) {
        const int32_t step = int32_t(level * 361 / 255.0 - 0.5);
        const int32_t bend = int32_t(std::sin(step / 361.0 * 3.14159265) * 32);
        offsets[size_t(level)] = int32_t((step + bend) * 0.707 - level);
    }
    return offsets;
}

// Each tone pulls a level toward, or pushes it away from, a target of its own.
uint8_t Balance(int32_t level, int32_t shadows, int32_t midtones, int32_t highlights) {
    static const std::array<int32_t, 256> kOffsets = MakeMidtoneOffsets();
    const int32_t offset = kOffsets[size_t(level)];
    const double x = level / 255.0;
    const double midtoneTarget = 255 * (midtones < 0 ? x * x : std::sqrt(x));

    double shadowTarget;
    if (shadows > 0) {
        shadowTarget = level + offset * shadows / 100.0;
    } else {
        const double y = (255 - level) / 255.0 * (1 - shadows / 150.0);
        shadowTarget = 255 - 255 * (shadows < 0 ? std::sqrt(y) : y * y);
    }
    const double highlightTarget =
        highlights < 0 ? level + offset * -highlights / 100.0 : 255 * std::sqrt(x * (highlights / 150.0 + 1));

    const auto change = [&](double target, int32_t amount) {
        return int32_t(std::abs(level - target) * amount / 100);
    };
    const int32_t value = level + change(midtoneTarget, midtones) + change(shadowTarget, shadows) +
                          change(highlightTarget, highlights);
    return uint8_t(std::clamp(value, 0, 255));
}

void MakePlaneTables(ColorBalanceSettings& settings) {
    const auto& amounts = settings.adjustments;
    for (int32_t axis = 0; axis < kAxes; ++axis)
        for (int32_t level = 0; level < 256; ++level)
            settings.planeTables[axis][level] =
                Balance(level, amounts[kShadows][axis], amounts[kMidtones][axis], amounts[kHighlights][axis]);
}

void MakeLabTables(ColorBalanceSettings& settings) {
    for (int32_t axis = 0; axis < 2; ++axis) {
        for (int32_t tone = 0; tone < kTones; ++tone) {
            const int32_t amount = settings.adjustments[tone][axis];
            const double power = amount >= 0 ? amount / 100.0 + 1 : (amount + 100) / 200.0 + 0.5;
            for (int32_t level = 0; level < 256; ++level)
                settings.labTables[axis][tone][level] = uint8_t(std::pow(level / 255.0, power) * 255 + 0.5);
        }
    }
}

Status MakeTables(FilterRecord& record) {
    auto& settings = SettingsOf<ColorBalanceSettings>(record);
    if (record.imageMode == kLabMode)
        MakeLabTables(settings);
    else
        MakePlaneTables(settings);
    return kNoError;
}

void BalanceLab(PixelBlock pixels, const ColorBalanceSettings& settings) {
    for (int32_t row = 0; row < pixels.rows; ++row) {
        uint8_t* lab = pixels.data + ptrdiff_t(row) * pixels.rowBytes;
        for (int32_t i = 0; i < pixels.columns; ++i, lab += 3) {
            const int32_t tone = lab[0] < 96 ? kShadows : lab[0] < 160 ? kMidtones : kHighlights;
            lab[1] = settings.labTables[0][tone][lab[1]];
            lab[2] = settings.labTables[1][tone][lab[2]];
        }
    }
}

bool HasPlaneTables(const FilterRecord& record) {
    return record.imageMode == kRgbMode || record.imageMode == kCmykMode;
}

void BalancePixels(PixelBlock pixels, const FilterRecord& record) {
    const auto& settings = SettingsOf<ColorBalanceSettings>(record);
    if (pixels.planes == 3)
        BalanceLab(pixels, settings);
    else if (HasPlaneTables(record))
        MapLevels(pixels, settings.planeTables[record.outLoPlane]);
}

bool HideWhatDoesNothing(FilterDialog& dialog, int32_t, uint32_t message, void*) {
    if (message != kMsgDialogInit || dialog.record.imageMode == kLabMode || HasPlaneTables(dialog.record))
        return false;
    for (int32_t item = 101; item <= 106; ++item) host->HideDialogItem(dialog.window, item);
    return false;
}
} // namespace

const Filter colorBalance = {
    .id = 17030,
    .entry = EntryOf<colorBalance>,
    .texts = kColorBalanceTexts,
    .settings = LayoutOf<ColorBalanceSettings>(),
    .parameters = kParameters,
    .startsAfresh = true,
    .dialog = 5249,
    .dialogForLab = 5250,
    .dialogHandler = HideWhatDoesNothing,
    .shownParameters = ShownParameters,
    .prepare = MakeTables,
    .selectPlanes =
        [](FilterRecord& record) {
            if (record.imageMode == kLabMode) SelectThreePlanes(record);
        },
    .countPlanes = [](const FilterRecord& record) { return std::min<int32_t>(record.planes, kAxes); },
    .work = ChangeInPlace<BalancePixels>,
};
