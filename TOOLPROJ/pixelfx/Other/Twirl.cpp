#include "TOOLPROJ/pixelfx/Other/Distortion.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

extern const Filter twirl;

namespace {
struct TwirlSettings {
    double angle;                  // degrees, at the centre
    int16_t halfHeight, halfWidth; // of the filtered rectangle
    int16_t mode;                  // 0 turns; 1 and 2 are variants that only a recording can ask for
    int16_t unused14;
    int32_t radius; // only recorded
    uint8_t antiAlias, showDialog;
    uint8_t unused22[2];
    int32_t progressDone, progressTotal, previewOn, unused36;
};
static_assert(sizeof(TwirlSettings) == 40);

constexpr int32_t kMostDegrees = 999;
constexpr int32_t kNoAntiAliasBox = 6751;

const FilterParameter kParameters[] = {
    {.name = "angle",
     .field = SETTING(TwirlSettings, angle),
     .minimum = -kMostDegrees,
     .maximum = kMostDegrees,
     .initial = 90,
     .key = FourCC("angl"),
     .number = 6745,
     .slider = 6743},
    {.name = nullptr,
     .field = SETTING(TwirlSettings, halfWidth),
     .minimum = 0,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("cenh")},
    {.name = nullptr,
     .field = SETTING(TwirlSettings, halfHeight),
     .minimum = 0,
     .maximum = INT16_MAX,
     .initial = 0,
     .key = FourCC("cenv")},
    {.name = nullptr,
     .field = SETTING(TwirlSettings, mode),
     .minimum = 0,
     .maximum = 2,
     .initial = 0,
     .key = FourCC("mode")},
    {.name = nullptr,
     .field = SETTING(TwirlSettings, radius),
     .minimum = 0,
     .maximum = INT32_MAX,
     .initial = 0,
     .key = FourCC("rads")},
    {.name = "antialias",
     .field = SETTING(TwirlSettings, antiAlias),
     .minimum = 0,
     .maximum = 1,
     .initial = 1,
     .key = FourCC("anti"),
     .recorded = RecordedType::kBoolean},
};

bool ServeDialog(FilterDialog& dialog, int32_t item, uint32_t message, void*) {
    return ServeNoAntiAlias(dialog, kNoAntiAliasBox, SettingsOf<TwirlSettings>(dialog.record).antiAlias, item,
                            message);
}

void SelectInput(FilterRecord& record) {
    FilteredRectInput(record);
    auto& settings = SettingsOf<TwirlSettings>(record);
    settings.halfWidth = int16_t((record.filterRect.right - record.filterRect.left + 1) / 2);
    settings.halfHeight = int16_t((record.filterRect.bottom - record.filterRect.top + 1) / 2);
}

// Turns are made in whole degrees, so there are few of them.
struct Turn {
    double along, across;
};
using Turns = std::array<Turn, 2 * kMostDegrees + 1>;

Turns MakeTurns(int16_t mode) {
    Turns turns;
    for (int32_t degrees = -kMostDegrees; degrees <= kMostDegrees; ++degrees) {
        const double cosine = std::cos(-degrees * std::numbers::pi / 180);
        const double sine = std::sin(-degrees * std::numbers::pi / 180);
        turns[size_t(degrees + kMostDegrees)] = mode == 1   ? Turn{1 + cosine, 1 + sine}
                                                : mode == 2 ? Turn{cosine + sine, sine - cosine}
                                                            : Turn{cosine, sine};
    }
    return turns;
}

double Limited(double place, int32_t size) {
    return place + 1 < 0 ? 0 : place + 1 > size ? size - 1 : place;
}

void TwirlBand(const ShortRect* band, FilterRecord* record, void* data) {
    const auto& turns = *static_cast<const Turns*>(data);
    const auto& settings = SettingsOf<TwirlSettings>(*record);
    const ShortRect& area = record->filterRect;
    const int32_t width = area.right - area.left, height = area.bottom - area.top;
    const int32_t planes = record->outHiPlane + 1;
    const double halfWidth = settings.halfWidth, halfHeight = settings.halfHeight;
    for (int32_t row = band->top; row < band->bottom; ++row) {
        uint8_t* out = OutputAt(*record, row, band->left);
        const double y = row - area.top - halfHeight;
        for (int32_t column = band->left; column < band->right; ++column, out += planes) {
            const double x = column - area.left - halfWidth;
            const double part = x / halfWidth * (x / halfWidth) + y / halfHeight * (y / halfHeight);
            const int32_t degrees = part < 1 ? int32_t((1 - part) * settings.angle) : 0;
            const Turn turn = turns[size_t(degrees + kMostDegrees)];
            const double fromX = Limited(halfWidth + x * turn.along - y * turn.across, width);
            const double fromY = Limited(halfHeight + y * turn.along + x * turn.across, height);
            if (settings.antiAlias)
                SamplePixel(*record, fromX, fromY, out);
            else
                CopyPixel(*record, int32_t(fromX + 0.5), int32_t(fromY + 0.5), out);
        }
    }
}

Status RunTwirlPlane(FilterRecord& record) {
    Turns turns = MakeTurns(SettingsOf<TwirlSettings>(record).mode);
    RunRowBands(record, record.outRect, TwirlBand, &turns);
    return kNoError;
}
} // namespace

const Filter twirl = {
    .id = 17247,
    .entry = EntryOf<twirl>,
    .texts = kTwirlTexts,
    .settings = LayoutOf<TwirlSettings>(),
    .parameters = kParameters,
    .dialog = 6742,
    .previewItem = 6744,
    .dialogHandler = ServeDialog,
    .selectPlanes = SelectAllPlanes,
    .selectInput = SelectInput,
    .work = RunTwirlPlane,
};
