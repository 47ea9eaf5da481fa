#include "TOOLPROJ/kits/raster/Matte.h"

#include "TOOLPROJ/kits/raster/Arithmetic.h"
#include "TOOLPROJ/kits/raster/HostOperations.h"

#include <algorithm>

namespace {
struct Matted {
    static int32_t Of(int32_t value, int32_t mask) { return 255 - mask + Over255(mask * value); }
};
struct Unmatted {
    // Darker than 255 - mask is what matting never makes; it stays black.
    static int32_t Of(int32_t value, int32_t mask) {
        return Quotient(std::max(value + mask - 255, 0) * 255, std::max(mask, 1));
    }
};

template <class Change, int kPlanes>
void ChangeRow(int32_t pixels, const uint8_t* source, const uint8_t* mask, uint8_t* destination) {
    for (ptrdiff_t i = 0; i < pixels; ++i) {
        const int32_t weight = mask[i];
        for (int plane = 0; plane < kPlanes; ++plane)
            destination[i * kPlanes + plane] = uint8_t(Change::Of(source[i * kPlanes + plane], weight));
    }
}

template <class Change>
void ChangeRows(int32_t rows, int32_t pixels, int32_t planes, const uint8_t* source, int32_t sourceRowBytes,
                const uint8_t* mask, int32_t maskRowBytes, uint8_t* destination,
                int32_t destinationRowBytes) {
    for (int32_t row = 0; row < rows; ++row) {
        switch (planes) {
        case 1:
            ChangeRow<Change, 1>(pixels, source, mask, destination);
            break;
        case 2:
            ChangeRow<Change, 2>(pixels, source, mask, destination);
            break;
        case 3:
            ChangeRow<Change, 3>(pixels, source, mask, destination);
            break;
        case 4:
            ChangeRow<Change, 4>(pixels, source, mask, destination);
            break;
        }
        source += sourceRowBytes;
        mask += maskRowBytes;
        destination += destinationRowBytes;
    }
}
} // namespace

WIDE_LOOPS void MatteRows(int32_t rows, int32_t pixels, int32_t planes, const uint8_t* source,
                          int32_t sourceRowBytes, const uint8_t* mask, int32_t maskRowBytes,
                          uint8_t* destination, int32_t destinationRowBytes) {
    if (OfferToHost(&HostBitmapOps::MatteRows, rows, pixels, planes, source, sourceRowBytes, mask,
                    maskRowBytes, destination, destinationRowBytes))
        return;
    ChangeRows<Matted>(rows, pixels, planes, source, sourceRowBytes, mask, maskRowBytes, destination,
                       destinationRowBytes);
}

WIDE_LOOPS void UnmatteRows(int32_t rows, int32_t pixels, int32_t planes, const uint8_t* source,
                            int32_t sourceRowBytes, const uint8_t* mask, int32_t maskRowBytes,
                            uint8_t* destination, int32_t destinationRowBytes) {
    ChangeRows<Unmatted>(rows, pixels, planes, source, sourceRowBytes, mask, maskRowBytes, destination,
                         destinationRowBytes);
}

WIDE_LOOPS void CompositePlaneRows(int32_t rows, int32_t pixels, const uint8_t* source,
                                   int32_t sourceRowBytes, int32_t sourceStep, const uint8_t* mask,
                                   int32_t maskRowBytes, const uint8_t* coverage, int32_t coverageRowBytes,
                                   uint8_t* destination, int32_t destinationRowBytes, int32_t destinationStep,
                                   uint8_t color) {
    if (OfferToHost(&HostBitmapOps::CompositePlaneRows, rows, pixels, source, sourceRowBytes, sourceStep,
                    mask, maskRowBytes, coverage, coverageRowBytes, destination, destinationRowBytes,
                    destinationStep, color))
        return;
    for (int32_t row = 0; row < rows; ++row) {
        for (ptrdiff_t i = 0; i < pixels; ++i) {
            const int32_t overWhite = 255 - Over255(coverage[i] * (255 - color));
            const int32_t value =
                overWhite + source[i * sourceStep] + mask[i] - 255 - Over255(mask[i] * overWhite);
            destination[i * destinationStep] = uint8_t(std::max(value, 0));
        }
        source += sourceRowBytes;
        mask += maskRowBytes;
        coverage += coverageRowBytes;
        destination += destinationRowBytes;
    }
}
