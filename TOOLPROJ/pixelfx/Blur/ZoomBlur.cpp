#include "TOOLPROJ/pixelfx/Blur/Center.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>

extern const Filter zoomBlur;

namespace {
constexpr int32_t kMostSamples = 100;

struct ZoomBlurSettings {
    int32_t zoom;
    int32_t span;          // samples on the way from a pixel outward, or inward with a negative zoom
    int32_t rows, columns; // of the image, and one more
    double smoothness;
    int16_t centerRow, centerColumn;
    int32_t horizontalOffset, verticalOffset;
    uint8_t centerInImage;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(ZoomBlurSettings) == 56);

const FilterParameter kParameters[] = {
    {.name = "zoom",
     .field = SETTING(ZoomBlurSettings, zoom),
     .minimum = -100,
     .maximum = 100,
     .initial = 10,
     .key = FourCC("magf"),
     .number = 7786,
     .slider = 7785},
    {.name = "span",
     .field = SETTING(ZoomBlurSettings, span),
     .minimum = 1,
     .maximum = kMostSamples,
     .initial = 6,
     .key = FourCC("spaf"),
     .number = 7783,
     .slider = 7784},
    {.name = nullptr,
     .field = SETTING(ZoomBlurSettings, rows),
     .minimum = 0,
     .maximum = UINT16_MAX,
     .initial = 0,
     .key = FourCC("rows")},
    {.name = nullptr,
     .field = SETTING(ZoomBlurSettings, columns),
     .minimum = 0,
     .maximum = UINT16_MAX,
     .initial = 0,
     .key = FourCC("cols")},
    {.name = "smoothness",
     .field = SETTING(ZoomBlurSettings, smoothness),
     .minimum = 1,
     .maximum = 10,
     .initial = 5,
     .key = FourCC("smth"),
     .number = 7787,
     .slider = 7788},
    {.name = nullptr,
     .field = SETTING(ZoomBlurSettings, centerColumn),
     .minimum = 0,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("ctrh")},
    {.name = nullptr,
     .field = SETTING(ZoomBlurSettings, centerRow),
     .minimum = 0,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("ctrv")},
    {.name = "horizontal",
     .field = SETTING(ZoomBlurSettings, horizontalOffset),
     .minimum = -1000,
     .maximum = 1000,
     .initial = 0,
     .key = FourCC("ofth"),
     .number = 7793},
    {.name = "vertical",
     .field = SETTING(ZoomBlurSettings, verticalOffset),
     .minimum = -1000,
     .maximum = 1000,
     .initial = 0,
     .key = FourCC("oftv"),
     .number = 7794},
    {.name = "center",
     .field = SETTING(ZoomBlurSettings, centerInImage),
     .minimum = 0,
     .maximum = 1,
     .initial = 1,
     .choices = "selection,image",
     .key = FourCC("ctin"),
     .recorded = RecordedType::kBoolean},
};

Status PlaceCenter(FilterRecord& record) {
    auto& settings = SettingsOf<ZoomBlurSettings>(record);
    settings.rows = record.imageSize.v + 1;
    settings.columns = record.imageSize.h + 1;
    const ShortPoint center = FindCenter(record, settings.rows, settings.columns, settings.centerInImage,
                                         settings.verticalOffset, settings.horizontalOffset);
    settings.centerRow = center.v;
    settings.centerColumn = center.h;
    return kNoError;
}

// Averages the samples on the ray from the centre through each pixel, from the pixel itself to the edge of
// the image at most.
void ZoomBlurPixels(const ShortRect* band, FilterRecord* record, void* data) {
    const auto& settings = SettingsOf<ZoomBlurSettings>(*record);
    const float* scales = static_cast<const float*>(data);
    const int32_t rows = record->imageSize.v, columns = record->imageSize.h;
    const int32_t planes = record->outHiPlane + 1;
    const auto centerRow = float(settings.centerRow), centerColumn = float(settings.centerColumn);
    const uint8_t* samples[kMostSamples];
    for (int32_t row = band->top; row < band->bottom; ++row) {
        uint8_t* out = OutputAt(*record, row, band->left);
        const auto down = float(row - settings.centerRow);
        for (int32_t column = band->left; column < band->right; ++column, out += planes) {
            const auto across = float(column - settings.centerColumn);
            int32_t counted = 0;
            for (; counted < settings.span; ++counted) {
                const auto x = int32_t(centerColumn + scales[counted] * across);
                const auto y = int32_t(centerRow + scales[counted] * down);
                if (uint32_t(x) >= uint32_t(columns) || uint32_t(y) >= uint32_t(rows)) break;
                samples[counted] = record->inData + ptrdiff_t(y) * record->inRowBytes + x * planes;
            }
            AveragePixels(samples, counted, planes, out);
        }
    }
}

Status RunZoomBlurPlane(FilterRecord& record) {
    const auto& settings = SettingsOf<ZoomBlurSettings>(record);
    const auto step = float(settings.zoom * (settings.smoothness * 0.0001));
    float scales[kMostSamples];
    for (int32_t i = 0; i < settings.span; ++i) scales[i] = float(i) * step + 1;
    RunRowBands(record, record.outRect, ZoomBlurPixels, scales);
    return kNoError;
}

bool HandleDialog(FilterDialog& dialog, int32_t item, uint32_t message, void*) {
    return HandleCenterButtons(dialog, item, message, {.image = 7795, .selection = 7796},
                               SettingsOf<ZoomBlurSettings>(dialog.record).centerInImage);
}
} // namespace

const Filter zoomBlur = {
    .id = 18250,
    .entry = EntryOf<zoomBlur>,
    .texts = kZoomBlurTexts,
    .settings = LayoutOf<ZoomBlurSettings>(),
    .parameters = kParameters,
    .dialog = 7782,
    .previewItem = 7789,
    .groupFrames = {7790, 7791, 7792},
    .dialogHandler = HandleDialog,
    .prepare = PlaceCenter,
    .selectPlanes = SelectAllPlanes,
    .selectInput = WholeImageInput,
    .work = RunZoomBlurPlane,
};
