#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter posterize;

namespace {
struct PosterizeSettings {
    int16_t levels;
    uint8_t showDialog;
    int32_t progressDone, progressTotal;
    uint8_t table[256];
    int32_t previewOn;
};
static_assert(sizeof(PosterizeSettings) == 272);

const FilterParameter kParameters[] = {
    {.name = "levels",
     .field = SETTING(PosterizeSettings, levels),
     .minimum = 2,
     .maximum = 255,
     .initial = 4,
     .key = FourCC("ptlv"),
     .number = 101,
     .slider = 100,
     .scale = &kFromZero},
};

Status MakeTable(FilterRecord& record) {
    auto& settings = SettingsOf<PosterizeSettings>(record);
    const double step = 255.0 / (settings.levels - 1);
    for (int32_t level = 0; level < 255; ++level)
        settings.table[level] = uint8_t(int32_t(level / 255.0 * settings.levels) * step);
    settings.table[255] = 255;
    return kNoError;
}

void ApplyTable(PixelBlock pixels, const FilterRecord& record) {
    MapLevels(pixels, SettingsOf<PosterizeSettings>(record).table);
}
} // namespace

const Filter posterize = {
    .id = 16920,
    .entry = EntryOf<posterize>,
    .texts = kPosterizeTexts,
    .settings = LayoutOf<PosterizeSettings>(),
    .parameters = kParameters,
    .dialog = 5242,
    .prepare = MakeTable,
    .countPlanes = CountAllPlanes,
    .work = ChangeInPlace<ApplyTable, MaskUse::kNever>,
};
