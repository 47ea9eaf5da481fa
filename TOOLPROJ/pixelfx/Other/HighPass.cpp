#include "TOOLPROJ/pixelfx/Blur/GaussianPasses.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

extern const Filter highPass;

namespace {
struct HighPassParams {
    int16_t radiusTenths;
    int32_t kernelLength;
    uint8_t unused8[1040];
    int32_t weights[2048];
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(HighPassParams) == 9256);

const FilterParameter kParameters[] = {
    {.name = "radius",
     .field = SETTING(HighPassParams, radiusTenths),
     .minimum = 0.1,
     .maximum = 250,
     .initial = 1,
     .storedPerUnit = 10,
     .key = FourCC("hrad"),
     .number = 101,
     .slider = 100,
     .decimals = 1,
     .step = 0.1,
     .scale = &kRadiusScale<4750>},
};

// What the blur takes away, around the middle grey.
void KeepDetail(const ShortRect* band, FilterRecord* record, void*) {
    uint8_t* blurred = OutputAt(*record, band->top, band->left);
    hostGlobals->hostServices->imageOps->SubtractRows(
        band->bottom - band->top, band->right - band->left, InputAt(*record, band->top, band->left),
        record->inRowBytes, blurred, record->outRowBytes, blurred, record->outRowBytes, 1, 128);
}

Status PassDetail(FilterRecord& record) {
    if (const Status status = BlurGaussian<HighPassParams>(record)) return status;
    RunRowBands(record, record.outRect, KeepDetail);
    return LayOverWhite(record);
}
} // namespace

const Filter highPass = {
    .id = 16530,
    .entry = EntryOf<highPass>,
    .texts = kHighPassTexts,
    .settings = LayoutOf<HighPassParams>(),
    .parameters = kParameters,
    .dialog = 5251,
    .prepare = MakeGaussianKernel<HighPassParams>,
    .selectInput = InputWithKernel<HighPassParams>,
    .work = PassDetail,
};
