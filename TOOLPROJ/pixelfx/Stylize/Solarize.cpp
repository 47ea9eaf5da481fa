#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/HostOperations.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

#include <algorithm>

extern const Filter solarize;

namespace {
// The upper half of the levels is turned over.
WIDE_LOOPS void SolarizeBand(PixelBlock pixels) {
    for (int32_t row = 0; row < pixels.rows; ++row) {
        uint8_t* bytes = pixels.data + ptrdiff_t(row) * pixels.rowBytes;
        for (int32_t i = 0; i < pixels.columns; ++i) bytes[i] = std::min(bytes[i], uint8_t(~bytes[i]));
    }
}

void Solarize(PixelBlock pixels, const FilterRecord&) {
    if (!OfferToHost(&HostBitmapOps::SolarizeRows, pixels.rows, pixels.columns, pixels.data, pixels.rowBytes,
                     pixels.data, pixels.rowBytes))
        SolarizeBand(pixels);
}
} // namespace

const Filter solarize = {
    .id = 16400,
    .entry = EntryOf<solarize>,
    .texts = kSolarizeTexts,
    .work = ChangeInPlace<Solarize>,
};
