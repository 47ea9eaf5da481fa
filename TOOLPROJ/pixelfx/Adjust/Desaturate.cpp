#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>

extern const Filter desaturate;

static void SelectPlanes(FilterRecord& record) {
    if (record.imageMode == kLabMode)
        SelectThreePlanes(record);
    else
        SelectColors(record);
}

static void RemoveColor(PixelBlock pixels, const FilterRecord& record) {
    const auto& [data, rowBytes, rows, columns, planes] = pixels;
    if (planes == 4) {
        DesaturateRgbaRows(rows, columns, data, rowBytes, data, rowBytes);
    } else if (planes == 3 && record.imageMode == kRgbMode) {
        DesaturateRgbRows(rows, columns, data, rowBytes, data, rowBytes);
    } else if (planes == 3) {
        constexpr uint8_t kNeutral = 128;
        for (int32_t row = 0; row < rows; ++row) {
            uint8_t* lab = data + ptrdiff_t(row) * rowBytes;
            for (int32_t i = 0; i < columns; ++i) lab[3 * i + 1] = lab[3 * i + 2] = kNeutral;
        }
    }
}

// What has no colours to lose is left alone, with a beep.
static Status DesaturateImage(FilterRecord& record) {
    // Only what is neutral in Lab images differs from the white that their transparent parts lie over.
    const MaskUse maskUse = record.imageMode == kLabMode ? MaskUse::kWithColors : MaskUse::kNever;
    if (record.outHiPlane > 0) return ChangePixels(record, RemoveColor, maskUse);
    MessageBeep(0);
    return kNoError;
}

const Filter desaturate = {
    .id = 17200,
    .entry = EntryOf<desaturate>,
    .texts = kDesaturateTexts,
    .tellsProgress = false,
    .selectPlanes = SelectPlanes,
    .countPlanes = [](const FilterRecord&) { return 1; },
    .work = DesaturateImage,
};
