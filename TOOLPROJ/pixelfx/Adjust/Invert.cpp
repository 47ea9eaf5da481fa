#include "TOOLPROJ/kits/raster/Bits.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter invert;

static void InvertPixels(PixelBlock pixels, const FilterRecord&) {
    const int32_t rowLength = pixels.columns * pixels.planes;
    for (int32_t row = 0; row < pixels.rows; ++row) {
        uint8_t* place = pixels.data + ptrdiff_t(row) * pixels.rowBytes;
        for (int32_t i = 0; i < rowLength; ++i) place[i] = uint8_t(255 - place[i]);
    }
}

static void InvertBitBand(const ShortRect* band, FilterRecord* record, void*) {
    const int32_t rows = band->bottom - band->top;
    uint8_t* output = record->outData + ptrdiff_t(band->top - record->outRect.top) * record->outRowBytes;
    InvertBitRows(rows, band->right - band->left, output, record->outRowBytes, band->left % 8);
}

static Status InvertImage(FilterRecord& record) {
    if (record.imageMode != kBitmapMode) return ChangePixels(record, InvertPixels);
    RunRowBands(record, record.outRect, InvertBitBand);
    return kNoError;
}

const Filter invert = {
    .id = 16900,
    .entry = EntryOf<invert>,
    .texts = kInvertTexts,
    .work = InvertImage,
};
