#include "TOOLPROJ/kits/raster/Matte.h"
#include "TOOLPROJ/kits/raster/Rows.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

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

void PosterizeBand(const ShortRect* band, FilterRecord* record, void*) {
    MapLevels({OutputAt(*record, band->top, band->left), record->outRowBytes, band->bottom - band->top,
               band->right - band->left, 1},
              SettingsOf<PosterizeSettings>(*record).table);
}

// The transparency gets its steps after the colours, which lie over white by the new one.
Status PosterizeImage(FilterRecord& record) {
    std::vector<uint8_t> opacities;
    Status status = ReadOpacities(record, opacities);
    if (!status && !opacities.empty()) status = TakeOffWhite(record);
    if (status) return status;
    RunRowBands(record, record.outRect, PosterizeBand);
    if (opacities.empty()) return kNoError;
    const int32_t rows = record.outRect.bottom - record.outRect.top,
                  columns = record.outRect.right - record.outRect.left;
    if (record.outTransparencyMask)
        ApplyLookupTable(rows, columns, opacities.data(), columns, opacities.data(), columns,
                         SettingsOf<PosterizeSettings>(record).table);
    MatteRows(rows, columns, 1, record.outData, record.outRowBytes, opacities.data(), columns, record.outData,
              record.outRowBytes);
    return kNoError;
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
    .selectInput =
        [](FilterRecord& record) {
            if (record.inTransparencyMask) GrowInput(record, 0);
        },
    .work = PosterizeImage,
};
