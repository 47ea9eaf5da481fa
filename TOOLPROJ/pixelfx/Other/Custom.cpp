#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/pixelfx/Frame/ChannelMenu.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/SettingsFile.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

#include <algorithm>
#include <array>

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

constexpr int16_t kInitialKernel[kCells] = {
    0, 0,  0,  0,  0, //
    0, 0,  -5, 0,  0, //
    0, -5, 1,  -5, 0, //
    0, 0,  -5, 0,  0, //
    0, 0,  0,  0,  0,
};

constexpr auto kCellNames = [] {
    std::array<SettingName, kCells> names{};
    for (int32_t i = 0; i < kCells; ++i) names[size_t(i)] = NameForEntry("cell", i + 1);
    return names;
}();

// The scale and the offset, the cells, and whether each cell was filled in.
constexpr auto kParameters = [] {
    std::array<FilterParameter, 2 + 2 * kCells> parameters{};
    parameters[0] = {.name = "scale",
                     .field = SETTING(CustomFilterParams, scale),
                     .minimum = 0,
                     .maximum = kMostScale,
                     .initial = 1,
                     .key = FourCC("scal"),
                     .number = kScale,
                     .mayBeEmpty = true};
    parameters[1] = {.name = "offset",
                     .field = SETTING(CustomFilterParams, offset),
                     .minimum = -kMostOffset,
                     .maximum = kMostOffset,
                     .initial = 128,
                     .key = FourCC("coff"),
                     .number = kOffset,
                     .mayBeEmpty = true};
    for (int32_t i = 0; i < kCells; ++i) {
        const SettingsField weight = SETTING(CustomFilterParams, kernel[0]),
                            entered = SETTING(CustomFilterParams, entered[0]);
        const int32_t number = i + 1;
        parameters[size_t(2 + i)] = {
            .name = kCellNames[size_t(i)].text,
            .field = {weight.offset + i * int32_t(sizeof(int16_t)), weight.type},
            .minimum = -kMostWeight,
            .maximum = kMostWeight,
            .initial = double(kInitialKernel[i]),
            .key = NumberedKey(number < 10 ? "ckn" : "ck", number),
            .number = kFirstCell + i,
            .mayBeEmpty = true,
        };
        parameters[size_t(2 + kCells + i)] = {
            .name = nullptr,
            .field = {entered.offset + i, entered.type},
            .minimum = 0,
            .maximum = 1,
            .initial = double(kInitialKernel[i] != 0),
            .key = NumberedKey(number < 10 ? "con" : "co", number),
            .recorded = RecordedType::kBoolean,
        };
    }
    return parameters;
}();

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
    .texts = kCustomTexts,
    .settings = LayoutOf<CustomFilterParams>(),
    .parameters = kParameters,
    .recording = Recording::kBeginning,
    .dialog = 5260,
    .dialogHandler = HandleDialog,
    .selectInput = InputWithMargin<2>,
    .work = WorkOnSeenColors<ConvolveRows5x5, 2>,
};
