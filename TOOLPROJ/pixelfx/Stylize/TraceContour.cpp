#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/HostOperations.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"
#include "TOOLPROJ/pixelfx/Frame/Transparency.h"

extern const Filter traceContour;

namespace {
struct TraceContourParams {
    int16_t level;
    uint8_t upperEdge;
    uint8_t showDialog;
    int32_t progressDone, progressTotal, previewOn;
};
static_assert(sizeof(TraceContourParams) == 16);

const FilterParameter kParameters[] = {
    {.name = "level",
     .field = SETTING(TraceContourParams, level),
     .minimum = 0,
     .maximum = 255,
     .initial = 128,
     .key = FourCC("tclv"),
     .number = 101,
     .slider = 100},
    {.name = "edge",
     .field = SETTING(TraceContourParams, upperEdge),
     .minimum = 0,
     .maximum = 1,
     .initial = 0,
     .choices = "lower,upper",
     .key = FourCC("tcup"),
     .recorded = RecordedType::kBoolean,
     .firstRadioButton = 104},
};

// Black is what lies on the chosen side of the level and touches the other side: the lower edge is made of
// the pixels above the level, the upper edge of those below it.
WIDE_LOOPS void ContourRows(int32_t rows, int32_t columns, const uint8_t* source, int32_t sourceRowBytes,
                            uint8_t* destination, int32_t destinationRowBytes, uint8_t level, bool upper) {
    for (int32_t row = 0; row < rows; ++row) {
        const uint8_t *up = source - sourceRowBytes, *down = source + sourceRowBytes;
        for (int32_t i = 0; i < columns; ++i) {
            const bool isAbove = source[i] >= level;
            const bool differs = ((up[i] >= level) != isAbove) | ((down[i] >= level) != isAbove) |
                                 ((source[i - 1] >= level) != isAbove) |
                                 ((source[i + 1] >= level) != isAbove);
            destination[i] = uint8_t((isAbove != upper) & differs ? 0 : 255);
        }
        source += sourceRowBytes;
        destination += destinationRowBytes;
    }
}

void TraceBand(const ShortRect* band, FilterRecord* record, void*) {
    const auto& settings = SettingsOf<TraceContourParams>(*record);
    const int32_t rows = band->bottom - band->top, columns = band->right - band->left;
    const uint8_t* source = InputAt(*record, band->top, band->left);
    uint8_t* destination = OutputAt(*record, band->top, band->left);
    const auto level = uint8_t(settings.level);
    if (!OfferToHost(&HostBitmapOps::ContourRows, rows, columns, source, record->inRowBytes, destination,
                     record->outRowBytes, level, settings.upperEdge))
        ContourRows(rows, columns, source, record->inRowBytes, destination, record->outRowBytes, level,
                    settings.upperEdge != 0);
}

// The drawing has no colour.
void MakeNeutral(const ShortRect* band, FilterRecord* record, void*) {
    hostGlobals->hostServices->imageOps->FillRows(band->bottom - band->top, band->right - band->left,
                                                  OutputAt(*record, band->top, band->left),
                                                  record->outRowBytes, 1, 128);
}

Status Trace(FilterRecord& record) {
    RunRowBands(record, record.outRect, IsChroma(record, record.outLoPlane) ? MakeNeutral : TraceBand);
    return LayOverWhite(record);
}
} // namespace

const Filter traceContour = {
    .id = 16410,
    .entry = EntryOf<traceContour>,
    .texts = kTraceContourTexts,
    .settings = LayoutOf<TraceContourParams>(),
    .parameters = kParameters,
    .dialog = 5259,
    .groupFrames = {106},
    .selectInput = InputWithMargin<1>,
    .work = Trace,
};
