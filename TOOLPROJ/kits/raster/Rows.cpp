#include "TOOLPROJ/kits/raster/Rows.h"

#include "TOOLPROJ/kits/raster/HostOperations.h"

#include <algorithm>
#include <cstring>

int32_t CopyRows(int32_t rows, int32_t count, const uint8_t* source, int32_t sourceRowBytes,
                 int32_t sourceStep, uint8_t* destination, int32_t destinationRowBytes,
                 int32_t destinationStep) {
    if (const int32_t done = OfferToHost(&HostBitmapOps::CopyRows, rows, count, source, sourceRowBytes,
                                         sourceStep, destination, destinationRowBytes, destinationStep))
        return done;
    if (count <= 0) return 0;
    for (int32_t row = 0; row < rows; ++row) {
        if (sourceStep == 1 && destinationStep == 1) {
            std::memmove(destination, source, size_t(count));
        } else {
            for (ptrdiff_t i = 0; i < count; ++i) destination[i * destinationStep] = source[i * sourceStep];
        }
        source += sourceRowBytes;
        destination += destinationRowBytes;
    }
    return 0;
}

void ReplicateRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                   int32_t sourceStep, uint8_t* destination, int32_t destinationRowBytes,
                   int32_t destinationStep, int32_t bytesPerPixel) {
    if (OfferToHost(&HostBitmapOps::ReplicateRows, rows, pixels, source, sourceRowBytes, sourceStep,
                    destination, destinationRowBytes, destinationStep, bytesPerPixel))
        return;
    if (bytesPerPixel == 1) {
        CopyRows(rows, pixels, source, sourceRowBytes, sourceStep, destination, destinationRowBytes,
                 destinationStep);
        return;
    }
    if (pixels <= 0) return;
    for (int32_t row = 0; row < rows; ++row) {
        std::memmove(destination, source, size_t(pixels) * size_t(bytesPerPixel));
        source += sourceRowBytes;
        destination += destinationRowBytes;
    }
}

void ApplyLookupTable(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                      uint8_t* destination, int32_t destinationRowBytes, const uint8_t* table) {
    constexpr int32_t kAtOnce = 8; // reading them before the first is written spares the processor most waiting
    for (int32_t row = 0; row < rows; ++row) {
        int32_t i = 0;
        for (; i + kAtOnce <= pixels; i += kAtOnce) {
            uint8_t bytes[kAtOnce];
            for (int32_t k = 0; k < kAtOnce; ++k) bytes[k] = table[source[i + k]];
            std::memcpy(destination + i, bytes, kAtOnce);
        }
        for (; i < pixels; ++i) destination[i] = table[source[i]];
        source += sourceRowBytes;
        destination += destinationRowBytes;
    }
}

int32_t SplitIntoBands(int32_t byRows, int32_t limit, const ShortRect* area, ShortRect* bands) {
    const int32_t first = byRows ? area->top : area->left;
    const int32_t end = byRows ? area->bottom : area->right;
    const int32_t extent = int16_t(end - first);
    if (extent <= 0) return 0;

    const int32_t count = std::min(extent, limit);
    const int32_t size = (extent + count - 1) / count;
    for (int32_t i = 0; i < count; ++i) {
        const int16_t from = int16_t(std::min(first + i * size, end));
        const int16_t to = int16_t(std::min(first + (i + 1) * size, end));
        bands[i] = byRows ? ShortRect{from, area->left, to, area->right}
                          : ShortRect{area->top, from, area->bottom, to};
    }
    return count;
}
