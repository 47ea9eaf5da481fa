#include "Core/API/PixelOps.h"
#include "TOOLPROJ/kits/raster/Hls.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>
#include <cmath>

extern const Filter wheel;

namespace {
// The hue goes round the centre, the lightness grows from the centre to the ellipse in the rectangle; what
// lies outside of it is white. The black plane of CMYK images gets no ink.
void PaintWheelBand(const ShortRect* band, FilterRecord* record, void*) {
    const ShortRect& area = record->filterRect;
    const double width = area.right - area.left + 1, height = area.bottom - area.top + 1;
    const int32_t centerX = (area.left + area.right) / 2, centerY = (area.top + area.bottom) / 2;
    const int32_t planes = record->outHiPlane - record->outLoPlane + 1;
    for (int32_t row = band->top; row < band->bottom; ++row) {
        const double y = row - centerY;
        uint8_t* pixel = OutputAt(*record, row, band->left);
        for (int32_t column = band->left; column < band->right; ++column, pixel += planes) {
            const double x = column - centerX;
            const double distance = std::sqrt(x / width * (x / width) + y / height * (y / height));
            const auto hue = int32_t(std::atan2(-y, x) * 360 / 6.28);
            const auto lightness = int32_t(std::min(distance * 400 + 55, 255.0));
            const Rgb color = RgbOf({hue, 255, lightness});
            pixel[0] = uint8_t(color.red);
            pixel[1] = uint8_t(color.green);
            pixel[2] = uint8_t(color.blue);
            for (int32_t plane = 3; plane < planes; ++plane) pixel[plane] = 255;
        }
    }
}

void MakeOpaque(const ShortRect* band, FilterRecord* record, void*) {
    hostGlobals->hostServices->imageOps->FillRows(band->bottom - band->top, band->right - band->left,
                                                  OutputAt(*record, band->top, band->left),
                                                  record->outRowBytes, 1, 255);
}

// An extra channel has no hues.
Status PaintWheel(FilterRecord& record) {
    if (record.outHiPlane > record.outLoPlane) RunRowBands(record, record.outRect, PaintWheelBand);
    if (record.outLoPlane == record.planes) RunRowBands(record, record.outRect, MakeOpaque);
    return kNoError;
}
} // namespace

const Filter wheel = {
    .id = 16210,
    .entry = EntryOf<wheel>,
    .texts = kWheelTexts,
    .selectPlanes = SelectColors,
    .countPlanes = CountAllPlanes,
    .work = PaintWheel,
};
