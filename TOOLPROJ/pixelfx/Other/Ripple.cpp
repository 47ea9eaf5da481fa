#include "TOOLPROJ/pixelfx/Other/Distortion.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <string_view>

extern const Filter ripple;

namespace {
struct RippleSettings {
    double spin; // degrees
    int16_t frequency, clustering;
    int32_t unused12;
    double waveDecay; // 0 to 1
    uint8_t bullseye, highFrequency;
    uint8_t modifierOptions; // those two act only when it is set
    uint8_t includeCorners;
    int32_t previewOn;
    uint8_t showDialog;
    uint8_t unused33[3];
    int32_t progressDone, progressTotal, unused44;
};
static_assert(sizeof(RippleSettings) == 48);

enum { kBullseyeButton = 7651, kHighFrequencyButton = 7652, kModifierBox = 7655 };

const FilterParameter kParameters[] = {
    {.name = "spin",
     .field = SETTING(RippleSettings, spin),
     .minimum = -100,
     .maximum = 100,
     .initial = 90,
     .key = FourCC("rang"),
     .number = 7645,
     .slider = 7643},
    {.name = "frequency",
     .field = SETTING(RippleSettings, frequency),
     .minimum = 0,
     .maximum = 50,
     .initial = 3,
     .key = FourCC("rwav"),
     .number = 7648,
     .slider = 7647},
    {.name = "clustering",
     .field = SETTING(RippleSettings, clustering),
     .minimum = 0,
     .maximum = 30,
     .initial = 0,
     .key = FourCC("rclt"),
     .number = 7650,
     .slider = 7649},
    {.name = "decay",
     .field = SETTING(RippleSettings, waveDecay),
     .minimum = 0,
     .maximum = 100,
     .initial = 0,
     .storedPerUnit = 0.01,
     .key = FourCC("rdec"),
     .number = 7657,
     .slider = 7658},
    {.name = nullptr,
     .field = SETTING(RippleSettings, bullseye),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .key = FourCC("rbul"),
     .recorded = RecordedType::kBoolean},
    {.name = nullptr,
     .field = SETTING(RippleSettings, highFrequency),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .key = FourCC("rmul"),
     .recorded = RecordedType::kBoolean},
    {.name = nullptr,
     .field = SETTING(RippleSettings, modifierOptions),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .key = FourCC("rmod"),
     .recorded = RecordedType::kBoolean},
    {.name = "corners",
     .field = SETTING(RippleSettings, includeCorners),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .key = FourCC("rcrn"),
     .recorded = RecordedType::kBoolean,
     .checkBox = 7656},
};

constexpr SettingName kModifier[] = {{"modifier"}};
Status SetModifier(void* settings, int32_t, const char* text) {
    auto& ripple = *static_cast<RippleSettings*>(settings);
    const std::string_view modifier = text;
    const bool isBullseye = modifier == "bullseye", isHighFrequency = modifier == "high-frequency";
    if (!isBullseye && !isHighFrequency && modifier != "none") return kBadParameter;
    ripple.modifierOptions = isBullseye || isHighFrequency;
    ripple.bullseye = isBullseye;
    ripple.highFrequency = isHighFrequency;
    return kNoError;
}

void ShowModifiers(HWND dialog, const RippleSettings& settings) {
    for (const int32_t button : {kBullseyeButton, kHighFrequencyButton})
        settings.modifierOptions ? host->EnableDialogItem(dialog, button)
                                 : host->DisableDialogItem(dialog, button);
    host->SetDialogItemValue(dialog, kModifierBox, settings.modifierOptions);
    host->SetDialogItemValue(dialog, kBullseyeButton, settings.modifierOptions && settings.bullseye);
    host->SetDialogItemValue(dialog, kHighFrequencyButton,
                             settings.modifierOptions && settings.highFrequency);
}

bool ServeDialog(FilterDialog& dialog, int32_t item, uint32_t message, void*) {
    auto& settings = SettingsOf<RippleSettings>(dialog.record);
    if (message == kMsgDialogInit) {
        host->AddCheckBoxItem(dialog.window, kModifierBox);
        host->AddRadioButtonItem(dialog.window, kBullseyeButton);
        host->AddRadioButtonItem(dialog.window, kHighFrequencyButton);
        ShowModifiers(dialog.window, settings);
        return true;
    }
    const bool isModifier = item == kBullseyeButton || item == kHighFrequencyButton;
    if (message != kMsgDialogItemHit || (!isModifier && item != kModifierBox)) return false;
    BeginChange(dialog);
    if (isModifier) {
        settings.bullseye = item == kBullseyeButton;
        settings.highFrequency = !settings.bullseye;
    } else {
        settings.modifierOptions = host->GetDialogItemValue(dialog.window, kModifierBox) != 0;
        if (settings.modifierOptions && !settings.bullseye) settings.highFrequency = 1;
    }
    ShowModifiers(dialog.window, settings);
    EndChange(dialog);
    return true;
}

// How the angle swings with the distance from the centre.
class Wave {
public:
    Wave(const RippleSettings& settings, int32_t width, int32_t height)
        : settings(settings), innerRadius(std::min(width / 2, height / 2)) {
        const double diagonal = std::sqrt(double(width) * width + double(height) * height);
        largestAngle = settings.spin * std::numbers::pi / 180;
        slope = settings.frequency * 2 * std::numbers::pi / (diagonal / 2);
        decay = settings.waveDecay / (settings.includeCorners ? diagonal : innerRadius);
    }

    bool Reaches(double distance) const { return settings.includeCorners || distance <= innerRadius; }

    double AngleAt(double distance) const {
        double angle =
            (settings.clustering + 1) * std::sin(slope * distance * (1 - decay * distance)) * largestAngle;
        if (!settings.modifierOptions) return angle;
        if (settings.bullseye) angle = std::max(angle, 0.0);
        return settings.highFrequency ? std::sqrt(std::abs(angle)) : angle;
    }

private:
    const RippleSettings& settings;
    int32_t innerRadius; // of the circle inside the rectangle
    double largestAngle, slope, decay;
};

struct Place {
    double x, y; // from the centre
};
Place MapRipplePoint(const Wave& wave, double x, double y) {
    const double distance = std::sqrt(x * x + y * y);
    if (!wave.Reaches(distance)) return {x, y};
    const double angle = wave.AngleAt(distance), cosine = std::cos(angle), sine = std::sin(angle);
    return {x * cosine - y * sine, y * cosine + x * sine};
}

void RippleBand(const ShortRect* band, FilterRecord* record, void*) {
    const ShortRect& area = record->filterRect;
    const int32_t width = area.right - area.left, height = area.bottom - area.top;
    const int32_t centerX = width / 2, centerY = height / 2, planes = record->outHiPlane + 1;
    const Wave wave(SettingsOf<RippleSettings>(*record), width, height);
    const auto nearest = [](double place, int32_t size) {
        return place > 0 ? std::min(int32_t(std::min(place, double(size)) + 0.5), size - 1) : 0;
    };
    for (int32_t row = band->top; row < band->bottom; ++row) {
        uint8_t* out = OutputAt(*record, row, band->left);
        for (int32_t column = band->left; column < band->right; ++column, out += planes) {
            const auto [x, y] = MapRipplePoint(wave, column - area.left - centerX, row - area.top - centerY);
            CopyPixel(*record, nearest(centerX + x, width), nearest(centerY + y, height), out);
        }
    }
}

Status RunRipplePlane(FilterRecord& record) {
    // A rectangle without a middle has nothing to turn around it.
    const ShortRect& area = record.filterRect;
    if (area.right - area.left > 1 && area.bottom - area.top > 1)
        RunRowBands(record, record.outRect, RippleBand);
    return kNoError;
}
} // namespace

const Filter ripple = {
    .id = 18247,
    .entry = EntryOf<ripple>,
    .texts = kRippleTexts,
    .settings = LayoutOf<RippleSettings>(),
    .parameters = kParameters,
    .textNames = kModifier,
    .textForm = "none,bullseye,high-frequency",
    .setText = SetModifier,
    .dialog = 7642,
    .previewItem = 7644,
    .groupFrames = {7653, 7654},
    .dialogHandler = ServeDialog,
    .selectPlanes = SelectAllPlanes,
    .selectInput = FilteredRectInput,
    .work = RunRipplePlane,
};
