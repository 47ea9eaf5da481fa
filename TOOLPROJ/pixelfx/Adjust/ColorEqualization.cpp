#include "TOOLPROJ/pixelfx/Adjust/ColorEqualization.h"

#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/kits/raster/CurveSplines.h"

#include <algorithm>

namespace {
#define POINT_AT(number, degrees, hueKey, valueKey)                                                          \
    {.name = nullptr,                                                                                        \
     .field = SETTING(EqualizationSettings, points[number].hue),                                             \
     .minimum = 0,                                                                                           \
     .maximum = kHues,                                                                                       \
     .initial = degrees,                                                                                     \
     .key = FourCC(hueKey)},                                                                                 \
    {                                                                                                        \
        .name = degrees == kHues ? nullptr : "saturation-at-" #degrees,                                      \
        .field = SETTING(EqualizationSettings, points[number].value), .minimum = -100, .maximum = 100,       \
        .initial = 0, .key = FourCC(valueKey)                                                                \
    }

const FilterParameter kParameters[] = {
    POINT_AT(0, 0, "ept1", "ept2"),    POINT_AT(1, 30, "ept3", "ept4"),   POINT_AT(2, 60, "ept5", "ept6"),
    POINT_AT(3, 90, "ept7", "ept8"),   POINT_AT(4, 120, "ept9", "ep10"),  POINT_AT(5, 150, "ep11", "ep12"),
    POINT_AT(6, 180, "ep13", "ep14"),  POINT_AT(7, 210, "ep15", "ep16"),  POINT_AT(8, 240, "ep17", "ep18"),
    POINT_AT(9, 270, "ep19", "ep20"),  POINT_AT(10, 300, "ep21", "ep22"), POINT_AT(11, 330, "ep23", "ep24"),
    POINT_AT(12, 360, "ep25", "ep26"),
};

// A smooth curve that passes all but exactly through the points.
Status ComputeEqualizationTable(FilterRecord& record) {
    constexpr float kStiffness = 0.00001f;
    auto& settings = SettingsOf<EqualizationSettings>(record);
    // By name only the first point is set, and a file may hold something else.
    settings.points[kHuePoints - 1].value = settings.points[0].value;
    float weights[kHues + 1] = {}, values[kHues + 1] = {}, smoothed[kHues + 1];
    for (const HueControlPoint& point : settings.points) {
        weights[point.hue] = 1;
        values[point.hue] = point.value;
    }
    SolveCurveSpline(weights, values, smoothed, kStiffness, kHues + 1);
    for (int32_t hue = 0; hue <= kHues; ++hue)
        settings.hueTable[hue] = int16_t(std::clamp(smoothed[hue], -100.0f, 100.0f));
    return kNoError;
}

// The table's percentage of the whole range.
int16_t SaturationChange(const EqualizationSettings& settings, int32_t hue) {
    return int16_t(settings.hueTable[hue] * 255 / 100);
}

void EqualizeLabRows(PixelBlock pixels, const EqualizationSettings& settings) {
    for (int32_t row = 0; row < pixels.rows; ++row) {
        uint8_t* lab = pixels.data + ptrdiff_t(row) * pixels.rowBytes;
        for (int32_t i = 0; i < pixels.columns; ++i, lab += 3) {
            int16_t hue, chroma, lightness, L, a, b;
            LabToHueChroma(lab[0], lab[1], lab[2], &hue, &chroma, &lightness);
            if (lab[0] == 0 || lab[0] == 255 || chroma == 0) continue; // black, white and grey have no hue
            chroma = std::clamp<int16_t>(int16_t(chroma + SaturationChange(settings, hue)), 0, 255);
            HueChromaToLab(hue, chroma, lightness, &L, &a, &b);
            lab[0] = uint8_t(L);
            lab[1] = uint8_t(a);
            lab[2] = uint8_t(b);
        }
    }
}

void EqualizeBand(PixelBlock pixels, const FilterRecord& record) {
    const auto& settings = SettingsOf<EqualizationSettings>(record);
    const bool changesNothing = std::ranges::all_of(settings.hueTable, [](int16_t value) { return !value; });
    if (pixels.planes != 3 || changesNothing) return; // the way to a hue and back isn't exact
    if (record.imageMode == kLabMode) {
        EqualizeLabRows(pixels, settings);
    } else if (record.imageMode == kRgbMode || record.imageMode == kCmykMode) {
        HueAdjustment table[kHues] = {};
        for (int32_t hue = 0; hue < kHues; ++hue) table[hue].saturation = SaturationChange(settings, hue);
        AdjustRgbRows(pixels.rows, pixels.columns, pixels.data, pixels.rowBytes, table, 0);
    }
}
} // namespace

const Filter colorEqualization = {
    .id = 16550,
    .entry = EntryOf<colorEqualization>,
    .texts = kColorEqualizationTexts,
    .settings = LayoutOf<EqualizationSettings>(),
    .parameters = kParameters,
    .startsAfresh = true,
    .dialog = 5278,
    .dialogHandler = EqualizationDialogProc,
    .prepare = ComputeEqualizationTable,
    .selectPlanes = SelectThreePlanes,
    .countPlanes = [](const FilterRecord&) { return 1; },
    .work = ChangeInPlace<EqualizeBand>,
};
