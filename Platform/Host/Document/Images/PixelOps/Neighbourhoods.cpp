// Operations that look at the pixels around each one.
#include "Platform/Host/Document/Images/PixelOps/PixelOps.h"

#include <algorithm>

namespace {
// The mean of a pixel and its eight neighbours in sixteenths; nearer ones count more.
template <class Operation>
void FromNeighbours(int32_t rows, int32_t columns, const uint8_t* src, uint8_t* dst, int32_t srcRowBytes,
                    int32_t dstRowBytes, Operation operation) {
    for (int32_t row = 0; row < rows; ++row) {
        const uint8_t *above = src - srcRowBytes, *below = src + srcRowBytes;
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) {
            const int32_t corners = above[x - 1] + above[x + 1] + below[x - 1] + below[x + 1];
            const int32_t sides = above[x] + below[x] + src[x - 1] + src[x + 1];
            dst[x] = uint8_t(std::clamp(operation(src[x], corners + 2 * sides + 4 * src[x]), 0, 255));
        }
        src += srcRowBytes, dst += dstRowBytes;
    }
}

void BlurBlock(int32_t rows, int32_t columns, const uint8_t* src, uint8_t* dst, int32_t srcRowBytes,
               int32_t dstRowBytes) {
    FromNeighbours(rows, columns, src, dst, srcRowBytes, dstRowBytes,
                   [](int32_t pixel, int32_t mean) { return (48 * pixel + mean + 32) >> 6; });
}

void BlurMoreBlock(int32_t rows, int32_t columns, const uint8_t* src, uint8_t* dst, int32_t srcRowBytes,
                   int32_t dstRowBytes) {
    FromNeighbours(rows, columns, src, dst, srcRowBytes, dstRowBytes,
                   [](int32_t, int32_t mean) { return (mean + 8) >> 4; });
}

// Sharpening adds half, or twice, of what the mean takes away.
int32_t Sharpen(int32_t pixel, int32_t mean) {
    return (48 * pixel - mean + 16) >> 5;
}

void SharpenBlock(int32_t rows, int32_t columns, const uint8_t* src, uint8_t* dst, int32_t srcRowBytes,
                  int32_t dstRowBytes) {
    FromNeighbours(rows, columns, src, dst, srcRowBytes, dstRowBytes, Sharpen);
}

void SharpenMoreBlock(int32_t rows, int32_t columns, const uint8_t* src, uint8_t* dst, int32_t srcRowBytes,
                      int32_t dstRowBytes) {
    FromNeighbours(rows, columns, src, dst, srcRowBytes, dstRowBytes,
                   [](int32_t pixel, int32_t mean) { return (24 * pixel - mean + 4) >> 3; });
}

void SharpenEdgesBlock(int32_t rows, int32_t columns, const uint8_t* src, uint8_t* dst, int32_t srcRowBytes,
                       int32_t dstRowBytes) {
    constexpr int32_t kEdge = 12 * 16; // how far a pixel at an edge is from the mean, at least
    FromNeighbours(rows, columns, src, dst, srcRowBytes, dstRowBytes, [](int32_t pixel, int32_t mean) {
        const int32_t difference = 16 * pixel - mean;
        return difference >= kEdge || difference <= -kEdge ? Sharpen(pixel, mean) : pixel;
    });
}

void EmbossRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes, uint8_t* dst,
                int32_t dstRowBytes, int32_t offsetNear, int32_t offsetFar, int16_t amount) {
    for (int32_t row = 0; row < rows; ++row) {
        const uint8_t *near = src + offsetNear, *far = src - offsetFar;
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x)
            dst[x] = uint8_t(std::clamp(128 + (near[x] - far[x]) * amount / 100, 0, 255));
        src += srcRowBytes, dst += dstRowBytes;
    }
}
} // namespace

void BuildNeighbourhoods(HostImageOps& ops) {
    ops.BlurBlock = BlurBlock;
    ops.BlurMoreBlock = BlurMoreBlock;
    ops.SharpenBlock = SharpenBlock;
    ops.SharpenMoreBlock = SharpenMoreBlock;
    ops.SharpenEdgesBlock = SharpenEdgesBlock;
    ops.EmbossRows = EmbossRows;
}
