#include "TOOLPROJ/pixelfx/Blur/GaussianPasses.h"

#include <algorithm>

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

void KeepSeenDetail(const ShortRect* band, FilterRecord* record, void* data) {
    MakeFromDetail(*band, *record, *static_cast<const BlurredOpacities*>(data),
                   [](int32_t, int32_t opacity, int32_t lighter) {
                       return uint8_t(std::clamp(128 + lighter * 255 / std::max(opacity, 1), 0, 255));
                   });
}

Status PassDetail(FilterRecord& record) {
    BlurredOpacities opacities;
    if (const Status status = BlurGaussian<HighPassParams>(record, opacities)) return status;
    RunRowBands(record, record.outRect, opacities.sharp.empty() ? KeepDetail : KeepSeenDetail, &opacities);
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
