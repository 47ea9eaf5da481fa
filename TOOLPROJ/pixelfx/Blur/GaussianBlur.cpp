#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter gaussianBlur;

namespace {
struct GaussianBlurSettings {
    int16_t radiusTenths;
    int32_t kernelLength; // the middle weight and those to one side of it
    int32_t weights[2048];
    int32_t showDialog, progressDone, progressTotal, previewOn;
};
static_assert(sizeof(GaussianBlurSettings) == 8216);

// The slider gives the small radii more room: up to 10 pixels on its first 0.3, up to 60 on the next.
const SliderScale kRadiusScale = {
    [](const FilterParameter&, double position) {
        if (position <= 0.3) return double(int32_t(position * 334)) / 10;
        const double tenths = position <= 0.6 ? (position - 0.3) * 1667 + 100 : (position - 0.6) * 4750 + 600;
        return double((int32_t(tenths) + 5) / 10); // whole pixels
    },
    [](const FilterParameter&, double radius) {
        const double tenths = radius * 10;
        if (tenths <= 100) return tenths / 334;
        return tenths <= 600 ? (tenths - 100) / 1667 + 0.3 : (tenths - 600) / 4750 + 0.6;
    }};

const FilterParameter kParameters[] = {
    {.name = "radius",
     .field = SETTING(GaussianBlurSettings, radiusTenths),
     .minimum = 0.1,
     .maximum = 250,
     .initial = 1,
     .storedPerUnit = 10,
     .key = FourCC("radi"),
     .number = 101,
     .slider = 100,
     .decimals = 1,
     .step = 0.1,
     .scale = &kRadiusScale},
};

Status MakeKernel(FilterRecord& record) {
    auto& settings = SettingsOf<GaussianBlurSettings>(record);
    hostGlobals->hostServices->imageOps->MakeGaussianWeights(settings.radiusTenths / 10.0, settings.weights,
                                                             &settings.kernelLength);
    return kNoError;
}

void InputWithKernel(FilterRecord& record) {
    GrowInput(record, SettingsOf<GaussianBlurSettings>(record).kernelLength - 1);
}

// Between the passes lie the rows of the input, as wide as the output.
int32_t BetweenRowBytes(const FilterRecord& record) {
    return record.outRect.right - record.outRect.left;
}
uint8_t* BetweenAt(const FilterRecord& record, void* between, int32_t row, int32_t column) {
    return static_cast<uint8_t*>(between) + ptrdiff_t(row - record.inRect.top) * BetweenRowBytes(record) +
           column - record.outRect.left;
}

void BlurRows(const ShortRect* band, FilterRecord* record, void* between) {
    const auto& settings = SettingsOf<GaussianBlurSettings>(*record);
    for (int32_t row = band->top; row < band->bottom; ++row)
        hostGlobals->hostServices->imageOps->ConvolveRun(
            band->right - band->left, InputAt(*record, row, band->left), 1,
            BetweenAt(*record, between, row, band->left), 1, settings.weights, settings.kernelLength);
}

void BlurColumns(const ShortRect* band, FilterRecord* record, void* between) {
    const auto& settings = SettingsOf<GaussianBlurSettings>(*record);
    hostGlobals->hostServices->imageOps->ConvolveColumns(
        band->bottom - band->top, band->right - band->left,
        BetweenAt(*record, between, band->top, band->left), BetweenRowBytes(*record),
        OutputAt(*record, band->top, band->left), record->outRowBytes, settings.weights,
        settings.kernelLength);
}

Status Blur(FilterRecord& record) {
    const ShortRect rows{record.inRect.top, record.outRect.left, record.inRect.bottom, record.outRect.right};
    AnyBlock between;
    if (const Status status =
            host->NewBlock(&between, int64_t(rows.bottom - rows.top) * BetweenRowBytes(record)))
        return status;
    RunRowBands(record, rows, BlurRows, between);
    RunColumnBands(record, record.outRect, BlurColumns, between);
    host->DisposeBlock(between);
    return kNoError;
}
} // namespace

const Filter gaussianBlur = {
    .id = 16020,
    .entry = EntryOf<gaussianBlur>,
    .aboutText = 18055,
    .settings = LayoutOf<GaussianBlurSettings>(),
    .parameters = kParameters,
    .dialog = 5216,
    .dialogTitle = 18054,
    .prepare = MakeKernel,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithKernel,
    .work = Blur,
};
