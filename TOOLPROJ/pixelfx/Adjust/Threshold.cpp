#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Histograms.h"

#include <algorithm>

extern const Filter threshold;

namespace {
struct ThresholdSettings {
    uint8_t level; // from which on a pixel is white
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(ThresholdSettings) == 16);

// The field goes up to 255, the slider and the histogram only to the level below.
constexpr int32_t kHighestByMouse = 254;
const SliderScale kLevels = {
    [](const FilterParameter&, double position) { return std::min<double>(position * 255, kHighestByMouse); },
    [](const FilterParameter&, double value) { return value / 255; }};

const FilterParameter kParameters[] = {
    {.name = "level",
     .field = SETTING(ThresholdSettings, level),
     .minimum = 1,
     .maximum = 255,
     .initial = 128,
     .key = FourCC("tres"),
     .number = 101,
     .slider = 100,
     .scale = &kLevels},
};

// ---- Pixels

constexpr int32_t kChunk = 1024;

void ThresholdRow(const uint8_t* gray, uint8_t* output, int32_t count, uint8_t level) {
    for (int32_t i = 0; i < count; ++i) output[i] = gray[i] >= level ? 255 : 0;
}

// RGB pixels become black or white; of CMYK pixels only black is left.
void ThresholdColors(uint8_t* data, int32_t count, int32_t planes, uint8_t level) {
    uint8_t gray[kChunk];
    for (int32_t start = 0; start < count; start += kChunk) {
        const int32_t length = std::min(count - start, kChunk);
        uint8_t* pixel = data + ptrdiff_t(start) * planes;
        if (planes == 3)
            ConvertRgbRowsToGray(1, length, pixel, 0, 3, 1, gray, 0);
        else
            ComputeAlphaMeanRows(1, length, pixel, 0, 4, 1, gray, 0);
        ThresholdRow(gray, gray, length, level);
        if (planes == 3)
            for (int32_t i = 0; i < length; ++i) pixel[3 * i] = pixel[3 * i + 1] = pixel[3 * i + 2] = gray[i];
        else
            for (int32_t i = 0; i < length; ++i) {
                pixel[4 * i] = pixel[4 * i + 1] = pixel[4 * i + 2] = 255;
                pixel[4 * i + 3] = gray[i];
            }
    }
}

void ThresholdPixels(PixelBlock pixels, const FilterRecord& record) {
    constexpr uint8_t kNeutral = 128;
    const uint8_t level = SettingsOf<ThresholdSettings>(record).level;
    for (int32_t row = 0; row < pixels.rows; ++row) {
        uint8_t* data = pixels.data + ptrdiff_t(row) * pixels.rowBytes;
        if (pixels.planes > 1)
            ThresholdColors(data, pixels.columns, pixels.planes, level);
        else if (IsChroma(record, record.outLoPlane))
            std::fill_n(data, pixels.columns, kNeutral);
        else
            ThresholdRow(data, data, pixels.columns, level);
    }
}

bool HasGrayValues(const FilterRecord& record) {
    switch (record.imageMode) {
    case kBitmapMode:
    case kIndexedMode:
    case kHslMode:
    case kHsbMode:
        return false;
    default:
        return true;
    }
}

Status ThresholdImage(FilterRecord& record) {
    return HasGrayValues(record) ? ChangePixels(record, ThresholdPixels) : kNoError;
}

// ---- The dialog

enum Item { kHistogram = 200, kAuto = 201 };

HistogramStats histogram; // of the image, while the dialog is open

Status CountLevels(FilterRecord& record) {
    if (HasAllColors(record)) return CountCompositeLevels(record, &histogram);
    ResetHistogram(&histogram);
    if (!HasGrayValues(record)) return kNoError;
    Status status = kNoError;
    for (int32_t plane = 0; plane < record.planes && !status; ++plane)
        if (IsColor(record, plane) == FiltersColors(record) && !IsChroma(record, plane))
            status = AddPlaneLevels(record, plane, &histogram);
    ComputeHistogramStats(&histogram);
    return status;
}

void SetLevel(FilterDialog& dialog, int32_t level) {
    kParameters[0].Set(dialog.record.parameters, level);
    ShowParameter(dialog, kParameters[0]);
}

void DragLevel(FilterDialog& dialog, const DialogMouse& mouse) {
    const ShortRect& bounds = mouse.bounds;
    TrackMouse(dialog, kHistogram, mouse.point, [&](ShortPoint point) {
        const int32_t width = std::max(bounds.right - bounds.left - 1, 1);
        const int32_t place = std::clamp(point.h, bounds.left, bounds.right) - bounds.left;
        const uint8_t before = SettingsOf<ThresholdSettings>(dialog.record).level;
        SetLevel(dialog, std::min(int32_t(place * 255.0 / width + 0.5), kHighestByMouse));
        return SettingsOf<ThresholdSettings>(dialog.record).level != before;
    });
}

bool ServeThresholdDialog(FilterDialog& dialog, int32_t item, uint32_t message, void* data) {
    if (message == kMsgDialogInit) {
        host->AddUserItem(dialog.window, kHistogram);
        host->AddButtonItem(dialog.window, kAuto);
        return true;
    }
    if (item == kAuto && message == kMsgDialogItemHit) {
        BeginChange(dialog);
        SetLevel(dialog, FindMedianLevel(histogram, true));
        EndChange(dialog);
        return true;
    }
    if (item != kHistogram) return false;
    if (message == kMsgDialogDrawItem) {
        const auto& [dc, bounds, cell] = *static_cast<const DialogDrawing*>(data);
        const ShortRect bars{int16_t(bounds.top + 1), int16_t(bounds.left + 1), int16_t(bounds.bottom - 1),
                             int16_t(bounds.right - 1)};
        DrawHistogram(dc, bounds, bars, histogram);
        return true;
    }
    if (message == kMsgDialogItemMouseDown) {
        DragLevel(dialog, *static_cast<const DialogMouse*>(data));
        return true;
    }
    return ShowCursorOver(message, kGraphCursor);
}
} // namespace

const Filter threshold = {
    .id = 16910,
    .entry = EntryOf<threshold>,
    .texts = kThresholdTexts,
    .settings = LayoutOf<ThresholdSettings>(),
    .parameters = kParameters,
    .dialog = 5243,
    .beforeDialog = CountLevels,
    .dialogHandler = ServeThresholdDialog,
    .selectPlanes = SelectColors,
    .work = ThresholdImage,
};
