#include "Core/API/Channels.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"
#include "TOOLPROJ/pixelfx/Noise/Random.h"

#include <algorithm>
#include <cmath>

extern const Filter addNoise;

namespace {
struct AddNoiseSettings {
    int32_t amount, gaussian, monochromatic;
    int32_t seed;
    uint8_t showDialog;
    uint8_t unused17[3];
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(AddNoiseSettings) == 32);

enum { kGaussianButton = 102, kUniformButton = 103 };

// Small amounts have most of the slider.
double SliderToNoiseAmount(const FilterParameter&, double position) {
    const double amount = position <= 0.8   ? position * 100
                          : position <= 0.9 ? (position - 0.8) * 1000 + 80
                                            : (position - 0.9) * 8000 + 199.5;
    return std::max(std::trunc(amount), 1.0);
}
double NoiseAmountToSlider(const FilterParameter&, double amount) {
    if (amount < 80) return amount / 100;
    return amount < 200 ? (amount - 80) / 1700 + 0.8 : (amount - 199) / 8000 + 0.9;
}
const SliderScale kAmountScale = {SliderToNoiseAmount, NoiseAmountToSlider};

const FilterParameter kParameters[] = {
    {.name = "amount",
     .field = SETTING(AddNoiseSettings, amount),
     .minimum = 1,
     .maximum = 999,
     .initial = 128,
     .key = FourCC("amnt"),
     .number = 101,
     .slider = 100,
     .scale = &kAmountScale},
    {.name = "distribution",
     .field = SETTING(AddNoiseSettings, gaussian),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .choices = "uniform,gaussian",
     .key = FourCC("gaus")},
    {.name = "monochromatic",
     .field = SETTING(AddNoiseSettings, monochromatic),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .key = FourCC("mono"),
     .checkBox = 104},
    {.name = nullptr,
     .field = SETTING(AddNoiseSettings, seed),
     .minimum = INT32_MIN,
     .maximum = INT32_MAX,
     .initial = 0,
     .key = FourCC("strt")},
};

void ChooseSeed(FilterRecord& record) {
    SettingsOf<AddNoiseSettings>(record).seed = int32_t(GetTickCount() * 123456u);
}

bool ServeDialog(FilterDialog& dialog, int32_t item, uint32_t message, void*) {
    auto& settings = SettingsOf<AddNoiseSettings>(dialog.record);
    const bool isButton = item == kGaussianButton || item == kUniformButton;
    if (message == kMsgDialogInit) {
        host->AddRadioButtonItem(dialog.window, kGaussianButton);
        host->AddRadioButtonItem(dialog.window, kUniformButton);
    } else if (message != kMsgDialogItemHit || !isButton) {
        return false;
    } else {
        BeginChange(dialog);
        settings.gaussian = item == kGaussianButton;
        EndChange(dialog);
    }
    host->SetDialogItemValue(dialog.window, kGaussianButton, settings.gaussian);
    host->SetDialogItemValue(dialog.window, kUniformButton, !settings.gaussian);
    return true;
}

void AddGaussianNoiseRows(uint8_t* pixels, int32_t count, uint32_t seed, int32_t amount) {
    GaussianNoise noise{int32_t(seed)};
    for (int32_t i = 0; i < count; ++i)
        pixels[i] = uint8_t(std::clamp(noise.GaussianDeviate() * amount + pixels[i], 0.0, 255.0));
}

void AddUniformNoiseRows(uint8_t* pixels, int32_t count, uint32_t seed, int32_t amount) {
    UniformNoise noise{seed};
    for (int32_t i = 0; i < count; ++i) {
        const int32_t change = int32_t(noise.Next() % uint32_t(2 * amount)) - amount;
        pixels[i] = uint8_t(std::clamp(pixels[i] + change, 0, 255));
    }
}

// Each row of a tile starts its own sequence, so that the noise is the same however the image is divided.
void AddNoiseBandWorker(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<AddNoiseSettings>(*record);
    const uint32_t width = uint32_t(record->filterRect.right - record->filterRect.left);
    const uint32_t plane = settings.monochromatic ? 0 : uint32_t(record->outLoPlane);
    const auto addNoise = settings.gaussian ? AddGaussianNoiseRows : AddUniformNoiseRows;
    for (int32_t row = band->top; row < band->bottom; ++row)
        for (int32_t left = band->left; left < band->right;) {
            const int32_t right = std::min<int32_t>((left / kTileSide + 1) * kTileSide, band->right);
            uint32_t seed =
                ScatterSeed(uint32_t(row) * width + uint32_t(left) + uint32_t(settings.seed) + plane);
            if (int32_t(seed) > 0) seed = 0 - seed;
            addNoise(OutputAt(*record, row, left), right - left, seed, settings.amount);
            left = right;
        }
}

// In a Lab image the lightness alone is noisy when all planes would get the same noise.
Status AddNoiseToColors(FilterRecord& record) {
    if (SettingsOf<AddNoiseSettings>(record).monochromatic && IsChroma(record, record.outLoPlane))
        return kNoError;
    if (const Status status = TakeOffWhite(record)) return status;
    RunRowBands(record, record.outRect, AddNoiseBandWorker);
    return LayOverWhite(record);
}
} // namespace

const Filter addNoise = {
    .id = 16100,
    .entry = EntryOf<addNoise>,
    .texts = kAddNoiseTexts,
    .settings = LayoutOf<AddNoiseSettings>(),
    .parameters = kParameters,
    .renew = ChooseSeed,
    .dialog = 5245,
    .dialogHandler = ServeDialog,
    .work = AddNoiseToColors,
};
