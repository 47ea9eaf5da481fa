#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/SettingsFile.h"

#include <algorithm>

extern const Filter custom;

namespace {
constexpr int32_t kSide = 5, kCells = kSide * kSide;

struct CustomFilterParams {
    int16_t scale; // divides the sum; 0 leaves the image as it is
    int16_t offset;
    int16_t kernel[kCells];  // row by row
    uint8_t entered[kCells]; // 0 for a cell that was left empty
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(CustomFilterParams) == 92);

constexpr int32_t kFirstCell = 105, kScale = 130, kOffset = 131, kLoad = 1001, kSave = 1002;
constexpr int16_t kMostWeight = 999, kMostScale = 9999, kMostOffset = 9999;

#define CELL(place, recordedAs, value)                                                                       \
    {                                                                                                        \
        .name = "cell-" #place, .field = SETTING(CustomFilterParams, kernel[place - 1]),                     \
        .minimum = -kMostWeight, .maximum = kMostWeight, .initial = value, .key = FourCC(recordedAs),        \
        .number = kFirstCell + place - 1                                                                     \
    }
#define ENTERED(place, recordedAs, value)                                                                    \
    {                                                                                                        \
        .name = nullptr, .field = SETTING(CustomFilterParams, entered[place - 1]), .minimum = 0,             \
        .maximum = 1, .initial = value, .key = FourCC(recordedAs), .recorded = RecordedType::kBoolean        \
    }

const FilterParameter kParameters[] = {
    {.name = "scale",
     .field = SETTING(CustomFilterParams, scale),
     .minimum = 0,
     .maximum = kMostScale,
     .initial = 1,
     .key = FourCC("scal"),
     .number = kScale},
    {.name = "offset",
     .field = SETTING(CustomFilterParams, offset),
     .minimum = -kMostOffset,
     .maximum = kMostOffset,
     .initial = 128,
     .key = FourCC("coff"),
     .number = kOffset},
    CELL(1, "ckn1", 0),
    CELL(2, "ckn2", 0),
    CELL(3, "ckn3", 0),
    CELL(4, "ckn4", 0),
    CELL(5, "ckn5", 0),
    CELL(6, "ckn6", 0),
    CELL(7, "ckn7", 0),
    CELL(8, "ckn8", -5),
    CELL(9, "ckn9", 0),
    CELL(10, "ck10", 0),
    CELL(11, "ck11", 0),
    CELL(12, "ck12", -5),
    CELL(13, "ck13", 1),
    CELL(14, "ck14", -5),
    CELL(15, "ck15", 0),
    CELL(16, "ck16", 0),
    CELL(17, "ck17", 0),
    CELL(18, "ck18", -5),
    CELL(19, "ck19", 0),
    CELL(20, "ck20", 0),
    CELL(21, "ck21", 0),
    CELL(22, "ck22", 0),
    CELL(23, "ck23", 0),
    CELL(24, "ck24", 0),
    CELL(25, "ck25", 0),
    ENTERED(1, "con1", 0),
    ENTERED(2, "con2", 0),
    ENTERED(3, "con3", 0),
    ENTERED(4, "con4", 0),
    ENTERED(5, "con5", 0),
    ENTERED(6, "con6", 0),
    ENTERED(7, "con7", 0),
    ENTERED(8, "con8", 1),
    ENTERED(9, "con9", 0),
    ENTERED(10, "co10", 0),
    ENTERED(11, "co11", 0),
    ENTERED(12, "co12", 1),
    ENTERED(13, "co13", 1),
    ENTERED(14, "co14", 1),
    ENTERED(15, "co15", 0),
    ENTERED(16, "co16", 0),
    ENTERED(17, "co17", 0),
    ENTERED(18, "co18", 1),
    ENTERED(19, "co19", 0),
    ENTERED(20, "co20", 0),
    ENTERED(21, "co21", 0),
    ENTERED(22, "co22", 0),
    ENTERED(23, "co23", 0),
    ENTERED(24, "co24", 0),
    ENTERED(25, "co25", 0),
};

// The image goes on for two pixels around the rectangle.
WIDE_LOOPS void ConvolveRow(int32_t count, const uint8_t* source, ptrdiff_t sourceRowBytes, uint8_t* out,
                            const CustomFilterParams& settings) {
    const int32_t scale = settings.scale, offset = settings.offset;
    int32_t kernel[kCells];
    std::copy_n(settings.kernel, kCells, kernel);
    for (int32_t i = 0; i < count; ++i) {
        int32_t sum = 0;
#pragma GCC unroll 5
        for (int32_t row = 0; row < kSide; ++row)
#pragma GCC unroll 5
            for (int32_t column = 0; column < kSide; ++column)
                sum += source[(row - 2) * sourceRowBytes + i + column - 2] * kernel[row * kSide + column];
        out[i] = uint8_t(std::clamp(offset + Quotient(sum, scale), 0, 255));
    }
}

void ConvolveRows5x5(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<CustomFilterParams>(*record);
    const int32_t count = band->right - band->left;
    for (int32_t row = band->top; row < band->bottom; ++row) {
        const uint8_t* source = InputAt(*record, row, band->left);
        uint8_t* out = OutputAt(*record, row, band->left);
        if (settings.scale == 0)
            std::copy_n(source, count, out);
        else
            ConvolveRow(count, source, record->inRowBytes, out, settings);
    }
}

// ---- The dialog and its files

// Zeros are left out, so that the shape of the kernel shows.
void ShowKernel(FilterDialog& dialog) {
    const auto& settings = SettingsOf<CustomFilterParams>(dialog.record);
    ShowParameters(dialog);
    for (int32_t i = 0; i < kCells; ++i)
        if (settings.kernel[i] == 0) host->SetDialogItemText(dialog.window, kFirstCell + i, "");
    if (settings.offset == 0) host->SetDialogItemText(dialog.window, kOffset, "");
}

Status Write(StreamRef file, const FilterRecord& record) {
    const auto& settings = SettingsOf<CustomFilterParams>(record);
    Status status = kNoError;
    for (const int16_t weight : settings.kernel)
        if (!status) status = host->WriteStreamShort(file, weight);
    if (!status) status = host->WriteStreamShort(file, settings.scale);
    if (!status) status = host->WriteStreamShort(file, settings.offset);
    return status;
}

Status Read(const SettingsSource& source, FilterRecord& record) {
    int16_t kernel[kCells], scale, offset;
    Status status = kNoError;
    for (int16_t& weight : kernel)
        if (!status) status = host->ReadStreamShortInRange(source.file, &weight, -kMostWeight, kMostWeight);
    if (!status) status = host->ReadStreamShortInRange(source.file, &scale, 1, kMostScale);
    if (!status) status = host->ReadStreamShortInRange(source.file, &offset, -kMostOffset, kMostOffset);
    if (status) return status;
    auto& settings = SettingsOf<CustomFilterParams>(record);
    std::copy_n(kernel, kCells, settings.kernel);
    settings.scale = scale;
    settings.offset = offset;
    return kNoError;
}

constexpr SettingsFileKind kSavedKernel = {".ACF", FourCC("8BCK"), 18098, 18010};
constexpr SettingsFileKind kLoadedKernel = {".ACF", FourCC("8BCK"), 18098, 18011};

bool HandleDialog(FilterDialog& dialog, int32_t item, uint32_t message, void*) {
    if (message == kMsgDialogInit) {
        host->SetDialogItemRange(dialog.window, kScale, 1, kMostScale, 0, 1);
        host->AddButtonItem(dialog.window, kLoad);
        host->AddButtonItem(dialog.window, kSave);
        ShowKernel(dialog);
        return true;
    }
    const bool isCell = item >= kFirstCell && item < kFirstCell + kCells;
    if (message == kMsgDialogItemHit && isCell) {
        // The dialog goes on without a preview when there can't be one.
        if (RestartRun(dialog.filter, dialog.record)) BeginChange(dialog);
        return true;
    }
    if (message == kMsgDialogItemChanged && item == kScale) {
        // An empty field doesn't divide by 0.
        BeginChange(dialog);
        const double scale = host->GetDialogItemValue(dialog.window, kScale);
        SettingsOf<CustomFilterParams>(dialog.record).scale =
            int16_t(std::clamp<double>(scale, 1, kMostScale));
        return true;
    }
    if (message == kMsgDialogItemChanged && isCell) {
        char text[256];
        host->GetDialogItemText(dialog.window, item, text, sizeof(text));
        SettingsOf<CustomFilterParams>(dialog.record).entered[item - kFirstCell] = *text != 0;
        return false; // the frame takes the value
    }
    if (message != kMsgDialogItemHit || (item != kLoad && item != kSave)) return false;
    if (item == kSave)
        SaveSettingsFile(dialog, kSavedKernel, Write);
    else if (LoadSettingsFile(dialog, {&kLoadedKernel, 1}, Read))
        ShowKernel(dialog);
    return true;
}
} // namespace

const Filter custom = {
    .id = 16500,
    .entry = EntryOf<custom>,
    .aboutText = 18042,
    .settings = LayoutOf<CustomFilterParams>(),
    .parameters = kParameters,
    .takesSingleValues = true,
    .dialog = 5260,
    .dialogTitle = 18041,
    .dialogHandler = HandleDialog,
    .selectInput = InputWithMargin<2>,
    .work = WorkInBands<ConvolveRows5x5>,
};
