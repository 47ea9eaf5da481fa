#include "TOOLPROJ/pixelfx/Blur/GaussianPasses.h"

namespace {
// Between the passes lie the rows of the input, as wide as the output.
struct Passes {
    const int32_t* weights;
    int32_t kernelLength;
    AnyBlock between;
    int32_t rowBytes;

    uint8_t* At(const FilterRecord& record, int32_t row, int32_t column) const {
        return static_cast<uint8_t*>(static_cast<void*>(between)) +
               ptrdiff_t(row - record.inRect.top) * rowBytes + column - record.outRect.left;
    }
};

void BlurRows(const ShortRect* band, FilterRecord* record, void* data) {
    const Passes& passes = *static_cast<const Passes*>(data);
    for (int32_t row = band->top; row < band->bottom; ++row)
        hostGlobals->hostServices->imageOps->ConvolveRun(
            band->right - band->left, InputAt(*record, row, band->left), 1,
            passes.At(*record, row, band->left), 1, passes.weights, passes.kernelLength);
}

void BlurColumns(const ShortRect* band, FilterRecord* record, void* data) {
    const Passes& passes = *static_cast<const Passes*>(data);
    hostGlobals->hostServices->imageOps->ConvolveColumns(
        band->bottom - band->top, band->right - band->left, passes.At(*record, band->top, band->left),
        passes.rowBytes, OutputAt(*record, band->top, band->left), record->outRowBytes, passes.weights,
        passes.kernelLength);
}
} // namespace

Status BlurGaussian(FilterRecord& record, const int32_t* weights, int32_t kernelLength) {
    const ShortRect rows{record.inRect.top, record.outRect.left, record.inRect.bottom, record.outRect.right};
    Passes passes{weights, kernelLength, {}, rows.right - rows.left};
    if (const Status status =
            host->NewBlock(&passes.between, int64_t(rows.bottom - rows.top) * passes.rowBytes))
        return status;
    RunRowBands(record, rows, BlurRows, &passes);
    RunColumnBands(record, record.outRect, BlurColumns, &passes);
    host->DisposeBlock(passes.between);
    return kNoError;
}
