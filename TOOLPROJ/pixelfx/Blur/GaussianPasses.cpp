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

static const uint8_t* At(const std::vector<uint8_t>& opacities, const ShortRect& area, int32_t row,
                         int32_t column) {
    return &opacities[size_t((row - area.top) * (area.right - area.left) + column - area.left)];
}

const uint8_t* BlurredOpacities::SharpAt(const FilterRecord& record, int32_t row, int32_t column) const {
    return At(sharp, record.inRect, row, column);
}

const uint8_t* BlurredOpacities::BlurredAt(const FilterRecord& record, int32_t row, int32_t column) const {
    return At(blurred, record.outRect, row, column);
}

Status BlurGaussian(FilterRecord& record, const int32_t* weights, int32_t kernelLength,
                    BlurredOpacities& opacities) {
    Status status = ReadOpacities(record, opacities.sharp);
    if (!status) status = BlurGaussian(record, weights, kernelLength);
    if (status || opacities.sharp.empty()) return status;

    const int32_t columns = record.outRect.right - record.outRect.left;
    opacities.blurred.resize(size_t(columns) * size_t(record.outRect.bottom - record.outRect.top));
    const FilterRecord colors = record; // bands get the run's own record
    record.inData = opacities.sharp.data();
    record.inRowBytes = record.inRect.right - record.inRect.left;
    record.outData = opacities.blurred.data();
    record.outRowBytes = columns;
    status = BlurGaussian(record, weights, kernelLength);
    record = colors;
    return status;
}
