// What Radial Blur and Zoom Blur share: the point that they go around, and the mean of the pixels that they
// gather.
#pragma once

#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

// The middle of an image, or of the filtered area, moved by the offsets but not out of it.
ShortPoint FindCenter(const FilterRecord& record, int32_t imageRows, int32_t imageColumns, bool inImage,
                      int32_t verticalOffset, int32_t horizontalOffset);

// The mean of at least one pixel, plane by plane. `together` planes are summed up at once.
template <int32_t together>
void AveragePlanes(const uint8_t* const* pixels, int32_t count, int32_t plane, uint8_t* out) {
    int32_t sums[together] = {};
    for (int32_t i = 0; i < count; ++i)
        for (int32_t j = 0; j < together; ++j) sums[j] += pixels[i][plane + j];
    for (int32_t j = 0; j < together; ++j) out[plane + j] = uint8_t(Quotient(sums[j], count));
}
inline void AveragePixels(const uint8_t* const* pixels, int32_t count, int32_t planes, uint8_t* out) {
    int32_t plane = 0;
    for (; plane + 3 <= planes; plane += 3) AveragePlanes<3>(pixels, count, plane, out);
    for (; plane < planes; ++plane) AveragePlanes<1>(pixels, count, plane, out);
}

// The two buttons that choose between image and selection. Where the document leaves no choice, one of them
// is disabled. A DialogHandler calls this first.
struct CenterButtons {
    int32_t image, selection;
};
bool HandleCenterButtons(FilterDialog& dialog, int32_t item, uint32_t message, CenterButtons buttons,
                         uint8_t& centerInImage);
