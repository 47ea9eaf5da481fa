#include "TOOLPROJ/kits/raster/Color.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <cmath>

extern const Filter wheel;

namespace {
// Red, green and blue, and with them the transparency; in CMYK images it comes after the black plane.
void SelectPlanes(FilterRecord& record) {
    record.outLoPlane = 0;
    record.outHiPlane = record.outTransparencyMask ? record.outLayerPlanes : 2;
}

// The hue goes round the centre, the lightness grows from the centre to the ellipse in the rectangle; what
// lies outside of it is white.
void PaintBand(const ShortRect* band, FilterRecord* record, void*) {
    const ShortRect& area = record->filterRect;
    const double width = area.right - area.left + 1, height = area.bottom - area.top + 1;
    const int32_t centerX = (area.left + area.right) / 2, centerY = (area.top + area.bottom) / 2;
    const int32_t planes = record->outHiPlane - record->outLoPlane + 1;
    for (int32_t row = band->top; row < band->bottom; ++row) {
        const double y = row - centerY;
        uint8_t* pixel = record->outData + ptrdiff_t(row - record->outRect.top) * record->outRowBytes +
                         ptrdiff_t(band->left - record->outRect.left) * planes;
        for (int32_t column = band->left; column < band->right; ++column, pixel += planes) {
            const double x = column - centerX;
            const double distance = std::sqrt(x / width * (x / width) + y / height * (y / height));
            const int16_t hue = int16_t(std::atan2(-y, x) * 360 / 6.28);
            const bool isInside = distance < 0.5;
            int16_t red = 0, green = 0, blue = 0;
            HlsToRgb(hue, int16_t(isInside ? 255 : 255 - (distance - 0.5) * 510),
                     int16_t(isInside ? distance * 400 + 55 : 255), &red, &green, &blue);
            pixel[0] = uint8_t(red);
            pixel[1] = uint8_t(green);
            pixel[2] = uint8_t(blue);
            for (int32_t plane = 3; plane < planes; ++plane) pixel[plane] = 255;
        }
    }
}
} // namespace

const Filter wheel = {
    .id = 16210,
    .entry = EntryOf<wheel>,
    .aboutText = 18085,
    .selectPlanes = SelectPlanes,
    .work = WorkInBands<PaintBand>,
};
