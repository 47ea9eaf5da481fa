#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/pixelfx/Blur/GaussianPasses.h"

#include <algorithm>

extern const Filter unsharpMask;

namespace {
struct UnsharpMaskParams {
    int16_t radiusTenths;
    int32_t kernelLength;
    uint8_t unused8[1040];
    int32_t weights[2048];
    double amount; // percent
    int16_t threshold;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
    uint8_t unused9264[4096];
};
static_assert(sizeof(UnsharpMaskParams) == 13360 && offsetof(UnsharpMaskParams, amount) == 9240);

const FilterParameter kParameters[] = {
    {.name = "radius",
     .field = SETTING(UnsharpMaskParams, radiusTenths),
     .minimum = 0.1,
     .maximum = 250,
     .initial = 1,
     .storedPerUnit = 10,
     .key = FourCC("urad"),
     .number = 103,
     .slider = 102,
     .decimals = 1,
     .step = 0.1,
     .scale = &kRadiusScale<4875>},
    {.name = "amount",
     .field = SETTING(UnsharpMaskParams, amount),
     .minimum = 1,
     .maximum = 500,
     .initial = 100,
     .key = FourCC("uamt"),
     .number = 101,
     .slider = 100,
     .scale = &kFromZero},
    {.name = "threshold",
     .field = SETTING(UnsharpMaskParams, threshold),
     .minimum = 0,
     .maximum = 255,
     .initial = 0,
     .key = FourCC("uthd"),
     .number = 105,
     .slider = 104},
};

// Pushes what is brighter than its blur further up; darker pixels stay.
WIDE_LOOPS void SharpenRow(int32_t count, const uint8_t* pixels, uint8_t* blurred, int32_t threshold,
                           int32_t thirtySeconds) {
    for (int32_t i = 0; i < count; ++i) {
        const int32_t pixel = pixels[i];
        const int32_t difference = pixel - blurred[i];
        const int32_t pushed = std::min(pixel + ((difference * thirtySeconds) >> 5), 255);
        blurred[i] = uint8_t(difference > threshold ? pushed : pixel);
    }
}

int32_t ThirtySeconds(const UnsharpMaskParams& settings) {
    return int32_t(settings.amount * 160 / 500);
}

void SharpenBand(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<UnsharpMaskParams>(*record);
    for (int32_t row = band->top; row < band->bottom; ++row)
        SharpenRow(band->right - band->left, InputAt(*record, row, band->left),
                   OutputAt(*record, row, band->left), settings.threshold, ThirtySeconds(settings));
}

void SharpenSeenBand(const ShortRect* band, FilterRecord* record, void* data) {
    const auto& settings = SettingsOf<UnsharpMaskParams>(*record);
    MakeFromDetail(*band, *record, *static_cast<const BlurredOpacities*>(data),
                   [&](int32_t pixel, int32_t opacity, int32_t lighter) {
                       const int32_t pushed =
                           std::min(pixel + ((lighter * ThirtySeconds(settings)) >> 5), 255);
                       return uint8_t(lighter * 255 > settings.threshold * opacity ? pushed : pixel);
                   });
}

Status Sharpen(FilterRecord& record) {
    BlurredOpacities opacities;
    const Status status = BlurGaussian<UnsharpMaskParams>(record, opacities);
    if (!status)
        RunRowBands(record, record.outRect, opacities.sharp.empty() ? SharpenBand : SharpenSeenBand,
                    &opacities);
    return status;
}
} // namespace

const Filter unsharpMask = {
    .id = 16330,
    .entry = EntryOf<unsharpMask>,
    .texts = kUnsharpMaskTexts,
    .settings = LayoutOf<UnsharpMaskParams>(),
    .parameters = kParameters,
    .recording = Recording::kBeginning,
    .dialog = 5255,
    .prepare = MakeGaussianKernel<UnsharpMaskParams>,
    .selectInput = InputWithKernel<UnsharpMaskParams>,
    .work = Sharpen,
};
