#include "TOOLPROJ/pixelfx/Blur/GaussianPasses.h"

extern const Filter gaussianBlur;

namespace {
struct GaussianBlurSettings {
    int16_t radiusTenths;
    int32_t kernelLength;
    int32_t weights[2048];
    int32_t showDialog, progressDone, progressTotal, previewOn;
};
static_assert(sizeof(GaussianBlurSettings) == 8216);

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
     .scale = &kRadiusScale<4750>},
};
} // namespace

const Filter gaussianBlur = {
    .id = 16020,
    .entry = EntryOf<gaussianBlur>,
    .texts = kGaussianBlurTexts,
    .settings = LayoutOf<GaussianBlurSettings>(),
    .parameters = kParameters,
    .dialog = 5216,
    .prepare = MakeGaussianKernel<GaussianBlurSettings>,
    .countPlanes = CountAllPlanes,
    .selectInput = InputWithKernel<GaussianBlurSettings>,
    .work = BlurGaussian<GaussianBlurSettings>,
};
