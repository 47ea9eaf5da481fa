// The host's arithmetic on rows of pixels.
//
// Unless an operation says otherwise it works on rows x columns samples of one plane, a byte each. A buffer
// is its first sample and the bytes from row to row. The destination may be one of the sources. All may be
// called from the workers of RunBands.
#pragma once

#include "Core/API/Types.h"

// Lays the source image over the input, by the coverage: 0 keeps the input, 255 takes the blend in full.
using BlendRowsProc = void(int32_t rows, int32_t columns, const uint8_t* in, int32_t inRowBytes,
                           const uint8_t* coverage, int32_t coverageRowBytes, const uint8_t* source,
                           int32_t sourceRowBytes, uint8_t* dst, int32_t dstRowBytes);
// Lays one paint value over the source, by the coverage.
using PaintRowsProc = void(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                           const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* dst,
                           int32_t dstRowBytes, uint8_t paint);
// Lays one paint value over the source, everywhere at one opacity.
using PaintRowsOpacityProc = void(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                                  uint8_t* dst, int32_t dstRowBytes, uint8_t opacity, uint8_t paint);
// Lays table[index] over the source, at one opacity.
using PaintRowsTableProc = void(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                                const uint8_t* index, int32_t indexRowBytes, uint8_t* dst,
                                int32_t dstRowBytes, const uint8_t* table, uint8_t opacity);
// Combines two buffers into a third.
using CombineRowsProc = void(int32_t rows, int32_t columns, const uint8_t* a, int32_t aRowBytes,
                             const uint8_t* b, int32_t bRowBytes, uint8_t* dst, int32_t dstRowBytes);
// Looks at each pixel's neighbours: the source has a border of one readable pixel around it, and isn't the
// destination. Note the order of the arguments.
using NeighbourProc = void(int32_t rows, int32_t columns, const uint8_t* src, uint8_t* dst,
                           int32_t srcRowBytes, int32_t dstRowBytes);

struct HostImageOps {
    // Lays b over a at one opacity, `weight`.
    void (*MixRows)(int32_t rows, int32_t columns, const uint8_t* a, int32_t aRowBytes, const uint8_t* b,
                    int32_t bRowBytes, uint8_t* dst, int32_t dstRowBytes, uint8_t weight);

    // The paint modes. Threshold takes the new value whole where the coverage is 128 or more.
    BlendRowsProc* BlendRowsNormal;
    BlendRowsProc* BlendRowsThreshold;
    BlendRowsProc* BlendRowsMultiply;
    BlendRowsProc* BlendRowsScreen;
    BlendRowsProc* BlendRowsOverlay;
    BlendRowsProc* BlendRowsSoftLight;
    BlendRowsProc* BlendRowsHardLight;
    BlendRowsProc* BlendRowsDarken;
    BlendRowsProc* BlendRowsLighten;
    BlendRowsProc* BlendRowsDifference;

    PaintRowsProc* PaintRowsNormal;
    PaintRowsProc* PaintRowsThreshold;
    PaintRowsProc* PaintRowsMultiply;
    PaintRowsProc* PaintRowsScreen;
    PaintRowsProc* PaintRowsOverlay;
    PaintRowsProc* PaintRowsSoftLight;
    PaintRowsProc* PaintRowsHardLight;
    PaintRowsProc* PaintRowsDarken;
    PaintRowsProc* PaintRowsLighten;
    PaintRowsProc* PaintRowsDifference;

    PaintRowsOpacityProc* PaintRowsNormalOpacity;
    PaintRowsOpacityProc* PaintRowsMultiplyOpacity;
    PaintRowsOpacityProc* PaintRowsScreenOpacity;
    PaintRowsOpacityProc* PaintRowsOverlayOpacity;
    PaintRowsOpacityProc* PaintRowsSoftLightOpacity;
    PaintRowsOpacityProc* PaintRowsHardLightOpacity;
    PaintRowsOpacityProc* PaintRowsDarkenOpacity;
    PaintRowsOpacityProc* PaintRowsLightenOpacity;
    PaintRowsOpacityProc* PaintRowsDifferenceOpacity;

    PaintRowsTableProc* PaintRowsNormalTable;
    PaintRowsTableProc* PaintRowsMultiplyTable;
    PaintRowsTableProc* PaintRowsScreenTable;
    PaintRowsTableProc* PaintRowsOverlayTable;
    PaintRowsTableProc* PaintRowsSoftLightTable;
    PaintRowsTableProc* PaintRowsHardLightTable;
    PaintRowsTableProc* PaintRowsDarkenTable;
    PaintRowsTableProc* PaintRowsLightenTable;
    PaintRowsTableProc* PaintRowsDifferenceTable;

    // Dissolve takes the new value whole where the image's dissolve pattern lies below the coverage. The
    // pattern of 128 x 128 bytes is tiled over the image, where the rows begin at (left, top), and shifted by
    // the seed.
    void (*BlendRowsDissolve)(int32_t rows, int32_t columns, const uint8_t* in, int32_t inRowBytes,
                              const uint8_t* coverage, int32_t coverageRowBytes, const uint8_t* source,
                              int32_t sourceRowBytes, uint8_t* dst, int32_t dstRowBytes, int32_t seed,
                              int32_t left, int32_t top, const uint8_t* pattern);
    void (*PaintRowsDissolve)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                              const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* dst,
                              int32_t dstRowBytes, uint8_t paint, int32_t seed, int32_t left, int32_t top,
                              const uint8_t* pattern);
    void (*PaintRowsDissolveOpacity)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                                     uint8_t* dst, int32_t dstRowBytes, uint8_t opacity, uint8_t paint,
                                     int32_t seed, int32_t left, int32_t top, const uint8_t* pattern);
    void (*PaintRowsDissolveTable)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                                   const uint8_t* index, int32_t indexRowBytes, uint8_t* dst,
                                   int32_t dstRowBytes, const uint8_t* table, uint8_t opacity, int32_t seed,
                                   int32_t left, int32_t top, const uint8_t* pattern);

    // Masks and transparency.
    CombineRowsProc* CombineMaskRows;        // a x b / 255
    CombineRowsProc* AddCoverageToAlphaRows; // a + b - a x b / 255: coverage b makes alpha a more opaque
    // The same with one opacity for all pixels.
    void (*AddOpacityToAlphaRows)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                                  uint8_t* dst, int32_t dstRowBytes, uint8_t opacity);
    // Lays pixels over white by their mask, and takes them off it again: m = 0 gives white, and 0 back.
    CombineRowsProc* MatteRows;   // (a x b + 255 x (255 - b)) / 255
    CombineRowsProc* UnmatteRows; // (a + b - 255) x 255 / b

    // Simple arithmetic.
    void (*FillRows)(int32_t rows, int32_t columns, uint8_t* dst, int32_t dstRowBytes, int32_t columnStep,
                     uint8_t value);
    void (*InvertRows)(int32_t rows, int32_t columns, uint8_t* dst, int32_t dstRowBytes);
    // Writes 255 where the source isn't `value`; the rest of the destination stays as it was.
    void (*MarkRowsDifferent)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                              uint8_t* dst, int32_t dstRowBytes, uint8_t value);
    // (a - b) / scale + offset, within 0 to 255. High pass subtracts the blurred pixels with offset 128.
    void (*SubtractRows)(int32_t rows, int32_t columns, const uint8_t* a, int32_t aRowBytes, const uint8_t* b,
                         int32_t bRowBytes, uint8_t* dst, int32_t dstRowBytes, int32_t scale, int32_t offset);
    // Moves the source towards table[source] in proportion to the coverage.
    void (*LookupBlendRows)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                            const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* dst,
                            int32_t dstRowBytes, const uint8_t* table);

    // Convolution along a row or column with a symmetric kernel: its middle weight and the n - 1 to one side,
    // in 65536ths, which add up to 1 over the whole kernel. The n - 1 samples on either side of the run are
    // read. MakeGaussianWeights answers n, 1 to 2048, and a single weight for radius 0.
    void (*MakeGaussianWeights)(double radius, int32_t* weights, int32_t* n);
    void (*ConvolveRun)(int32_t count, const uint8_t* src, int32_t srcStep, uint8_t* dst, int32_t dstStep,
                        const int32_t* weights, int32_t n);
    // All columns of a rectangle at once, much faster than run by run. The source isn't the destination.
    void (*ConvolveColumns)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                            uint8_t* dst, int32_t dstRowBytes, const int32_t* weights, int32_t n);

    NeighbourProc* BlurBlock;
    NeighbourProc* BlurMoreBlock; // four times the effect
    NeighbourProc* SharpenBlock;
    NeighbourProc* SharpenEdgesBlock; // only where the contrast is high
    NeighbourProc* SharpenMoreBlock;
    // A relief on grey: the difference of two samples on both sides of each pixel, by `amount` percent. One
    // lies offsetNear bytes after it, the other offsetFar bytes before it. The source isn't the destination.
    void (*EmbossRows)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes, uint8_t* dst,
                       int32_t dstRowBytes, int32_t offsetNear, int32_t offsetFar, int16_t amount);
};

// Fast twins of the modules' own row routines, for hosts that have them; this one doesn't, and leaves
// hasBitmapOps 0. While hasBitmapOps is set, a module offers its work here first, with the routine's own
// arguments: not 0 means that it's done.
struct HostBitmapOps {
    int32_t (*CopyRows)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                        int32_t srcStep, uint8_t* dst, int32_t dstRowBytes, int32_t dstStep);
    int32_t (*ReplicateRows)(int32_t rows, int32_t pixels, const uint8_t* src, int32_t srcRowBytes,
                             int32_t srcStep, uint8_t* dst, int32_t dstRowBytes, int32_t dstStep,
                             int32_t pixelBytes);
    int32_t (*ConvertRgbRowsToGray)(int32_t rows, int32_t pixels, const uint8_t* src, int32_t srcRowBytes,
                                    int32_t srcStep, int32_t planeOffset, uint8_t* dst, int32_t dstRowBytes);
    int32_t (*DesaturateRgbRows)(int32_t rows, int32_t pixels, const uint8_t* src, int32_t srcRowBytes,
                                 uint8_t* dst, int32_t dstRowBytes);
    int32_t (*DesaturateRgbaRows)(int32_t rows, int32_t pixels, const uint8_t* src, int32_t srcRowBytes,
                                  uint8_t* dst, int32_t dstRowBytes);
    int32_t (*MatteRows)(int32_t rows, int32_t pixels, int32_t planes, const uint8_t* src,
                         int32_t srcRowBytes, const uint8_t* mask, int32_t maskRowBytes, uint8_t* dst,
                         int32_t dstRowBytes);
    int32_t (*CompositePlaneRows)(int32_t rows, int32_t pixels, const uint8_t* src, int32_t srcRowBytes,
                                  int32_t srcStep, const uint8_t* mask, int32_t maskRowBytes,
                                  const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* dst,
                                  int32_t dstRowBytes, int32_t dstStep, uint8_t colour);
    int32_t (*ContourRows)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                           uint8_t* dst, int32_t dstRowBytes, uint8_t level, int32_t edge);
    int32_t (*SolarizeRows)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                            uint8_t* dst, int32_t dstRowBytes);
    int32_t (*SharpenRows)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                           uint8_t* dst, int32_t dstRowBytes, uint8_t pressure);
    int32_t (*EraseAlphaRows)(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                              const uint8_t* mask, int32_t maskRowBytes, uint8_t* dst, int32_t dstRowBytes);
    int32_t (*RaiseCoverageRows)(int32_t rows, int32_t columns, const uint8_t* mask, uint8_t* coverage,
                                 int32_t maskRowBytes, int32_t coverageRowBytes, uint8_t strength);
    int32_t (*BlendCoverageRows)(int32_t rows, int32_t columns, const uint8_t* mask, uint8_t* coverage,
                                 int32_t maskRowBytes, int32_t coverageRowBytes, uint8_t strength);
};
