// The paint modes, each with a source image, a paint value by coverage, at one opacity, and from a table.
#include "Platform/Host/Document/Images/PixelOps/PixelOps.h"

namespace {
// What a mode makes of a pixel and the paint at full strength.
struct Normal {
    static uint8_t Blend(uint8_t, uint8_t paint) { return paint; }
};
struct Multiply {
    static uint8_t Blend(uint8_t pixel, uint8_t paint) {
        return uint8_t(DivideBy255(uint16_t(pixel * paint)));
    }
};
struct Screen {
    static uint8_t Blend(uint8_t pixel, uint8_t paint) {
        return uint8_t(255 - Multiply::Blend(uint8_t(255 - pixel), uint8_t(255 - paint)));
    }
};
// Multiplies where `decider` is dark and screens where it's light, twice as strongly.
inline uint8_t Harden(uint8_t decider, uint8_t pixel, uint8_t paint) {
    const uint8_t dark = uint8_t(DivideBy255(uint16_t(2 * pixel * paint)));
    const uint8_t light = uint8_t(255 - DivideBy255(uint16_t(2 * (255 - pixel) * (255 - paint))));
    return decider < 128 ? dark : light;
}
struct Overlay {
    static uint8_t Blend(uint8_t pixel, uint8_t paint) { return Harden(pixel, pixel, paint); }
};
struct HardLight {
    static uint8_t Blend(uint8_t pixel, uint8_t paint) { return Harden(paint, pixel, paint); }
};
// Between multiplying the pixel with itself (black paint) and screening it with itself (white).
struct SoftLight {
    static uint8_t Blend(uint8_t pixel, uint8_t paint) {
        const uint8_t square = uint8_t(DivideBy255(uint16_t(pixel * pixel + 127)));
        return Mix(square, uint8_t(2 * pixel - square), paint);
    }
};
struct Darken {
    static uint8_t Blend(uint8_t pixel, uint8_t paint) { return pixel < paint ? pixel : paint; }
};
struct Lighten {
    static uint8_t Blend(uint8_t pixel, uint8_t paint) { return pixel > paint ? pixel : paint; }
};
struct Difference {
    static uint8_t Blend(uint8_t pixel, uint8_t paint) {
        return uint8_t(pixel > paint ? pixel - paint : paint - pixel);
    }
};

// "ivdep" in all row loops: buffers are the same or apart, never shifted against each other.
template <class Mode>
void BlendRows(int32_t rows, int32_t columns, const uint8_t* in, int32_t inRowBytes, const uint8_t* coverage,
               int32_t coverageRowBytes, const uint8_t* source, int32_t sourceRowBytes, uint8_t* dst,
               int32_t dstRowBytes) {
    for (int32_t row = 0; row < rows; ++row) {
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) dst[x] = Mix(in[x], Mode::Blend(in[x], source[x]), coverage[x]);
        in += inRowBytes, coverage += coverageRowBytes, source += sourceRowBytes, dst += dstRowBytes;
    }
}

template <class Mode>
void PaintRows(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
               const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* dst, int32_t dstRowBytes,
               uint8_t paint) {
    for (int32_t row = 0; row < rows; ++row) {
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) dst[x] = Mix(src[x], Mode::Blend(src[x], paint), coverage[x]);
        src += srcRowBytes, coverage += coverageRowBytes, dst += dstRowBytes;
    }
}

template <class Mode>
void PaintRowsOpacity(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes, uint8_t* dst,
                      int32_t dstRowBytes, uint8_t opacity, uint8_t paint) {
    for (int32_t row = 0; row < rows; ++row) {
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) dst[x] = Mix(src[x], Mode::Blend(src[x], paint), opacity);
        src += srcRowBytes, dst += dstRowBytes;
    }
}

template <class Mode>
void PaintRowsTable(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                    const uint8_t* index, int32_t indexRowBytes, uint8_t* dst, int32_t dstRowBytes,
                    const uint8_t* table, uint8_t opacity) {
    for (int32_t row = 0; row < rows; ++row) {
        for (int32_t x = 0; x < columns; ++x)
            dst[x] = Mix(src[x], Mode::Blend(src[x], table[index[x]]), opacity);
        src += srcRowBytes, index += indexRowBytes, dst += dstRowBytes;
    }
}

void BlendRowsThreshold(int32_t rows, int32_t columns, const uint8_t* in, int32_t inRowBytes,
                        const uint8_t* coverage, int32_t coverageRowBytes, const uint8_t* source,
                        int32_t sourceRowBytes, uint8_t* dst, int32_t dstRowBytes) {
    for (int32_t row = 0; row < rows; ++row) {
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) dst[x] = coverage[x] >= 128 ? source[x] : in[x];
        in += inRowBytes, coverage += coverageRowBytes, source += sourceRowBytes, dst += dstRowBytes;
    }
}

void PaintRowsThreshold(int32_t rows, int32_t columns, const uint8_t* src, int32_t srcRowBytes,
                        const uint8_t* coverage, int32_t coverageRowBytes, uint8_t* dst, int32_t dstRowBytes,
                        uint8_t paint) {
    for (int32_t row = 0; row < rows; ++row) {
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) dst[x] = coverage[x] >= 128 ? paint : src[x];
        src += srcRowBytes, coverage += coverageRowBytes, dst += dstRowBytes;
    }
}

void MixRows(int32_t rows, int32_t columns, const uint8_t* a, int32_t aRowBytes, const uint8_t* b,
             int32_t bRowBytes, uint8_t* dst, int32_t dstRowBytes, uint8_t weight) {
    for (int32_t row = 0; row < rows; ++row) {
#pragma GCC ivdep
        for (int32_t x = 0; x < columns; ++x) dst[x] = Mix(a[x], b[x], weight);
        a += aRowBytes, b += bRowBytes, dst += dstRowBytes;
    }
}
} // namespace

void BuildBlendRows(HostImageOps& ops) {
    ops.MixRows = MixRows;
    ops.BlendRowsThreshold = BlendRowsThreshold;
    ops.PaintRowsThreshold = PaintRowsThreshold;
#define MODE(Name)                                                                                           \
    ops.BlendRows##Name = BlendRows<Name>;                                                                   \
    ops.PaintRows##Name = PaintRows<Name>;                                                                   \
    ops.PaintRows##Name##Opacity = PaintRowsOpacity<Name>;                                                   \
    ops.PaintRows##Name##Table = PaintRowsTable<Name>;
    MODE(Normal)
    MODE(Multiply)
    MODE(Screen)
    MODE(Overlay)
    MODE(SoftLight)
    MODE(HardLight)
    MODE(Darken)
    MODE(Lighten)
    MODE(Difference)
#undef MODE
}
