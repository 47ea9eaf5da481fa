#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Stylize/EmbossDial.h"

#include <cmath>

extern const Filter emboss;

namespace {
struct EmbossSettings {
    double angle;  // degrees
    double height; // pixels
    int16_t amount;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(EmbossSettings) == 32);

enum { kAngleField = 103, kAngleSlider = 102, kHeightField = 105, kHeightSlider = 104, kDial = 107 };

// The sliders stop at whole numbers; a typed fraction is kept.
const SliderScale kWholeFromZero = {
    [](const FilterParameter& p, double position) { return std::trunc(position * p.maximum); },
    [](const FilterParameter& p, double value) { return value / p.maximum; }};
const SliderScale kAmountScale = {
    [](const FilterParameter& p, double position) { return std::trunc(position * (p.maximum - 1) + 1.5); },
    [](const FilterParameter& p, double value) { return (value - 1) / (p.maximum - 1); }};

const FilterParameter kParameters[] = {
    {.name = "angle",
     .field = SETTING(EmbossSettings, angle),
     .minimum = 0,
     .maximum = 360,
     .initial = 0,
     .key = FourCC("eang"),
     .number = kAngleField,
     .slider = kAngleSlider,
     .scale = &kWholeFromZero},
    {.name = "height",
     .field = SETTING(EmbossSettings, height),
     .minimum = 1,
     .maximum = 32,
     .initial = 2,
     .key = FourCC("ehgt"),
     .number = kHeightField,
     .slider = kHeightSlider,
     .scale = &kWholeFromZero},
    {.name = "amount",
     .field = SETTING(EmbossSettings, amount),
     .minimum = 1,
     .maximum = 500,
     .initial = 100,
     .key = FourCC("eamt"),
     .number = 101,
     .slider = 100,
     .scale = &kAmountScale},
};

class LightTracker : public DialTracker {
public:
    explicit LightTracker(FilterDialog& dialog) : dialog(dialog) {}

    void Change(const Light& light) override {
        BeginChange(dialog);
        auto& settings = SettingsOf<EmbossSettings>(dialog.record);
        settings.angle = light.angle;
        settings.height = light.height;
        ShowParameters(dialog);
        host->DrawDialogItem(dialog.window, kDial);
    }
    Status Restart() override { return RestartRun(dialog.filter, dialog.record); }
    Status PreviewIdle() override { return dialog.record.hostProc->PreviewIdle(); }

private:
    FilterDialog& dialog;
};

bool ServeDialog(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    const auto& settings = SettingsOf<EmbossSettings>(dialog.record);
    const Light light{settings.angle, settings.height};
    if (message == kMsgDialogInit) host->AddUserItem(dialog.window, kDial);
    // The dial is drawn when the values that change now are in place.
    if (message == kMsgDialogItemChanged && item >= kAngleSlider && item <= kHeightField)
        host->InvalidateDialogItem(dialog.window, kDial);
    if (item != kDial) return false;
    switch (message) {
    case kMsgDialogDrawItem:
        DrawEmbossDial(*static_cast<DialogDrawing*>(data), light);
        return true;
    case kMsgDialogItemMouseEnter:
        host->SetModuleCursor(moduleInstance, kOverDialCursor);
        return true;
    case kMsgDialogItemMouseLeave:
        host->SetStandardCursor();
        return true;
    case kMsgDialogItemMouseDown: {
        LightTracker tracker(dialog);
        if (const Status status = TrackEmbossDial(dialog.window, kDial, light, tracker))
            host->EndDialog(dialog.window, status);
        return true;
    }
    default:
        return false;
    }
}

void SelectInput(FilterRecord& record) {
    GrowInput(record, int32_t(std::ceil(SettingsOf<EmbossSettings>(record).height / 2)));
}

// The two pixels that each one is compared with, as distances in the input's bytes.
struct Offsets {
    int32_t near, far;
};
Offsets OffsetsOf(const EmbossSettings& settings, int32_t rowBytes) {
    const double turn = settings.angle * 22 / 1260; // radians, with 22/7 for pi
    const double along = std::cos(turn), up = std::sin(turn);
    const auto offset = [&](double distance) {
        const int32_t x = int32_t(distance * along + (along > 0 ? 0.5 : -0.5));
        const int32_t y = int32_t(distance * up + (up > 0 ? 0.5 : -0.5));
        return y * rowBytes - x;
    };
    return {offset(std::floor(settings.height / 2)), offset(std::ceil(settings.height / 2))};
}

void EmbossBand(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<EmbossSettings>(*record);
    const Offsets offsets = OffsetsOf(settings, record->inRowBytes);
    hostGlobals->hostServices->imageOps->EmbossRows(
        band->bottom - band->top, band->right - band->left, InputAt(*record, band->top, band->left),
        record->inRowBytes, OutputAt(*record, band->top, band->left), record->outRowBytes, offsets.near,
        offsets.far, settings.amount);
}

Status Emboss(FilterRecord& record) {
    RunRowBands(record, record.outRect, EmbossBand);
    return kNoError;
}
} // namespace

const Filter emboss = {
    .id = 16420,
    .entry = EntryOf<emboss>,
    .aboutText = 18047,
    .settings = LayoutOf<EmbossSettings>(),
    .parameters = kParameters,
    .dialog = 5256,
    .dialogTitle = 18048,
    .dialogHandler = ServeDialog,
    .selectInput = SelectInput,
    .work = Emboss,
};
