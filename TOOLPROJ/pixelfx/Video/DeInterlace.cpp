#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>

extern const Filter deInterlace;

namespace {
struct DeInterlaceSettings {
    uint8_t eliminateOdd;
    uint8_t interpolate;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(DeInterlaceSettings) == 16);

enum { kOddFields = 101, kEvenFields, kDuplication, kInterpolation };

// The buttons stand for 1 first, then 0, or the other way round: see HandleDialog.
const FilterParameter kParameters[] = {
    {.name = "eliminate",
     .field = SETTING(DeInterlaceSettings, eliminateOdd),
     .minimum = 0,
     .maximum = 1,
     .initial = 1,
     .choices = "even,odd",
     .key = FourCC("oddf"),
     .recorded = RecordedType::kBoolean},
    {.name = "create",
     .field = SETTING(DeInterlaceSettings, interpolate),
     .minimum = 0,
     .maximum = 1,
     .initial = 1,
     .choices = "duplicate,interpolate",
     .key = FourCC("intp"),
     .recorded = RecordedType::kBoolean},
};

// Palette entries have no mean.
bool Interpolates(const FilterRecord& record) {
    return record.imageMode != kIndexedMode && SettingsOf<DeInterlaceSettings>(record).interpolate;
}

WIDE_LOOPS void AverageRow(int32_t count, const uint8_t* above, const uint8_t* below, uint8_t* out) {
    for (int32_t i = 0; i < count; ++i) out[i] = uint8_t((above[i] + below[i]) / 2);
}

// The first row is the first odd one. A row at the edge of the image that has no neighbour to both sides
// stays.
void DeInterlaceBand(const ShortRect* band, FilterRecord* record, void*) {
    const int32_t eliminated = SettingsOf<DeInterlaceSettings>(*record).eliminateOdd ? 0 : 1;
    const int32_t width = band->right - band->left;
    for (int32_t row = band->top; row < band->bottom; ++row) {
        uint8_t* out = OutputAt(*record, row, band->left);
        const auto rowAt = [&](int32_t other) { return InputAt(*record, other, band->left); };
        const bool stays = row % 2 != eliminated || row == 0 || row == record->imageSize.v - 1;
        if (!stays && Interpolates(*record))
            AverageRow(width, rowAt(row - 1), rowAt(row + 1), out);
        else
            std::copy_n(rowAt(stays ? row : eliminated == 0 ? row + 1 : row - 1), width, out);
    }
}

void ShowButtons(FilterDialog& dialog) {
    const auto& settings = SettingsOf<DeInterlaceSettings>(dialog.record);
    const bool interpolates = Interpolates(dialog.record);
    host->SetDialogItemValue(dialog.window, kOddFields, settings.eliminateOdd);
    host->SetDialogItemValue(dialog.window, kEvenFields, !settings.eliminateOdd);
    host->SetDialogItemValue(dialog.window, kDuplication, !interpolates);
    host->SetDialogItemValue(dialog.window, kInterpolation, interpolates);
}

bool HandleDialog(FilterDialog& dialog, int32_t item, uint32_t message, void*) {
    if (message == kMsgDialogInit) {
        for (int32_t button = kOddFields; button <= kInterpolation; ++button)
            host->AddRadioButtonItem(dialog.window, button);
        if (dialog.record.imageMode == kIndexedMode) host->DisableDialogItem(dialog.window, kInterpolation);
        ShowButtons(dialog);
        return true;
    }
    if (message != kMsgDialogItemHit || item < kOddFields || item > kInterpolation) return false;
    auto& settings = SettingsOf<DeInterlaceSettings>(dialog.record);
    BeginChange(dialog);
    if (item <= kEvenFields)
        settings.eliminateOdd = item == kOddFields;
    else
        settings.interpolate = item == kInterpolation;
    ShowButtons(dialog);
    EndChange(dialog);
    return true;
}
} // namespace

const Filter deInterlace = {
    .id = 16600,
    .entry = EntryOf<deInterlace>,
    .texts = kDeInterlaceTexts,
    .settings = LayoutOf<DeInterlaceSettings>(),
    .parameters = kParameters,
    .dialog = 5261,
    .groupFrames = {105, 106},
    .dialogHandler = HandleDialog,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithMargin<1>,
    .work = WorkInBands<DeInterlaceBand>,
};
