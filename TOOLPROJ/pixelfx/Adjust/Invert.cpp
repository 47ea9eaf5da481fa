#include "TOOLPROJ/kits/raster/Bits.h"
#include "TOOLPROJ/pixelfx/Frame/Filter.h"

extern const Filter invert;

static void InvertPixels(const PixelBlock& pixels, const FilterRecord&) {
    const int32_t rowLength = pixels.columns * pixels.planes;
    for (int32_t row = 0; row < pixels.rows; ++row) {
        uint8_t* place = pixels.data + ptrdiff_t(row) * pixels.rowBytes;
        for (int32_t i = 0; i < rowLength; ++i) place[i] = uint8_t(255 - place[i]);
    }
}

static void InvertBitBand(const ShortRect* band, FilterRecord* record, void*) {
    const int32_t rows = band->bottom - band->top;
    const ptrdiff_t row = band->top - record->outRect.top;
    uint8_t* output = record->outData + row * record->outRowBytes;
    const int32_t offset = band->left % 8;
    const int32_t pixels = band->right - band->left;
    CopyBitRows(rows, pixels, record->inData + row * record->inRowBytes, record->inRowBytes, offset, output,
                record->outRowBytes, offset);
    InvertBitRows(rows, pixels, output, record->outRowBytes, offset);
}

static Status InvertImage(FilterRecord& record) {
    if (record.imageMode != kBitmapMode) return ChangePixels(record, InvertPixels);
    RunRowBands(record, record.outRect, InvertBitBand);
    return kNoError;
}

const Filter invert = {
    .id = 16900,
    .entry = EntryOf<invert>,
    .aboutText = 18063,
    .work = InvertImage,
};
