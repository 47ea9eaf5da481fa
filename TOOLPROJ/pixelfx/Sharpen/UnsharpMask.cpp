#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/pixelfx/Blur/GaussianPasses.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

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

// The white under a transparent image makes no pixel brighter than its surroundings.
void SharpenSeenBand(const ShortRect* band, FilterRecord* record, void* data) {
    const BlurredOpacities& opacities = *static_cast<const BlurredOpacities*>(data);
    const auto& settings = SettingsOf<UnsharpMaskParams>(*record);
    for (int32_t row = band->top; row < band->bottom; ++row) {
        const uint8_t* pixels = InputAt(*record, row, band->left);
        const uint8_t* sharp = opacities.SharpAt(*record, row, band->left);
        const uint8_t* blurred = opacities.BlurredAt(*record, row, band->left);
        uint8_t* out = OutputAt(*record, row, band->left);
        for (int32_t i = 0; i < band->right - band->left; ++i) {
            const int32_t difference = LighterBy(pixels[i], sharp[i], out[i], blurred[i]);
            const int32_t pushed = std::min(pixels[i] + ((difference * ThirtySeconds(settings)) >> 5), 255);
            out[i] = difference * 255 > settings.threshold * sharp[i] ? uint8_t(pushed) : pixels[i];
        }
    }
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
