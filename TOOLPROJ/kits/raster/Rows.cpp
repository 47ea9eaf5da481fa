#include "TOOLPROJ/kits/raster/Rows.h"

#include "TOOLPROJ/kits/raster/HostOperations.h"

#include <algorithm>
#include <cstring>
#ifdef __x86_64__
#include <immintrin.h>
#endif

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

#ifdef __x86_64__
// Processors that hold the whole table in registers look up 64 bytes at once. Answers how many are done.
[[gnu::target("avx512f,avx512bw,avx512vbmi")]] static int32_t
LookUpWide(int32_t count, const uint8_t* source, uint8_t* destination, const uint8_t* table) {
    constexpr int32_t kBytes = 64;
    const __m512i first = _mm512_loadu_si512(table), second = _mm512_loadu_si512(table + kBytes);
    const __m512i third = _mm512_loadu_si512(table + 2 * kBytes),
                  fourth = _mm512_loadu_si512(table + 3 * kBytes);
    int32_t done = 0;
    for (; done + kBytes <= count; done += kBytes) {
        const __m512i bytes = _mm512_loadu_si512(source + done);
        const __m512i dark = _mm512_permutex2var_epi8(first, bytes, second);
        const __m512i light = _mm512_permutex2var_epi8(third, bytes, fourth);
        _mm512_storeu_si512(destination + done,
                            _mm512_mask_blend_epi8(_mm512_movepi8_mask(bytes), dark, light));
    }
    return done;
}
static const bool canLookUpWide = __builtin_cpu_supports("avx512vbmi") && __builtin_cpu_supports("avx512bw");
#else
static int32_t LookUpWide(int32_t, const uint8_t*, uint8_t*, const uint8_t*) {
    return 0;
}
constexpr bool canLookUpWide = false;
#endif

void ApplyLookupTable(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                      uint8_t* destination, int32_t destinationRowBytes, const uint8_t* table) {
    for (int32_t row = 0; row < rows; ++row) {
        const int32_t done = canLookUpWide ? LookUpWide(pixels, source, destination, table) : 0;
        for (int32_t i = done; i < pixels; ++i) destination[i] = table[source[i]];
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
