#include "TOOLPROJ/kits/raster/Blend.h"

#include "TOOLPROJ/kits/raster/Hls.h"
#include "TOOLPROJ/kits/raster/Rows.h"

#include <array>
#include <cstddef>
#include <cstdlib>

// A mode tells the paint colour in the form it works with, the target of a pixel, and when paint changes
// nothing.
namespace {
template <class Mode> struct RgbMode {
    static constexpr int kPlanes = 3;
    using Pixel = std::array<uint8_t, 3>;
    using Planes = std::array<int32_t, 3>;
    using Paint = Hls;

    static Hls Read(Pixel pixel) { return HlsOf({pixel[0], pixel[1], pixel[2]}); }
    static Planes Target(Pixel pixel, Hls paint) {
        const Rgb target = RgbOf(Mode::Mix(Read(pixel), paint));
        return {target.red, target.green, target.blue};
    }
    static bool ChangesNothing(Hls) { return false; }
};

struct Hue : RgbMode<Hue> {
    static Hls Mix(Hls pixel, Hls paint) { return {paint.hue, pixel.saturation, pixel.lightness}; }
    static bool ChangesNothing(Hls paint) { return paint.saturation == 0; }
};
struct Saturation : RgbMode<Saturation> {
    static Hls Mix(Hls pixel, Hls paint) {
        return {pixel.hue, pixel.saturation ? paint.saturation : 0, pixel.lightness};
    }
};
struct Color : RgbMode<Color> {
    static Hls Mix(Hls pixel, Hls paint) { return {paint.hue, paint.saturation, pixel.lightness}; }
};
struct Luminosity : RgbMode<Luminosity> {
    static Hls Mix(Hls pixel, Hls paint) { return {pixel.hue, pixel.saturation, paint.lightness}; }
};

// A chroma pair as a direction from neutral grey, with its length.
struct Chroma {
    int32_t a, b, strength;
};

struct ChromaMode {
    static constexpr int kPlanes = 2;
    using Pixel = std::array<uint8_t, 2>;
    using Planes = std::array<int32_t, 2>;
    using Paint = Chroma;

    static Chroma Read(Pixel pixel) {
        const int32_t a = pixel[0] - 128;
        const int32_t b = pixel[1] - 128;
        return {a, b, std::max(std::abs(a), std::abs(b))};
    }
    // The pair in the direction of one colour with the strength of another; 128 steps up would leave the
    // byte.
    static Planes Pair(Chroma direction, int32_t strength) {
        const int32_t length = std::max(direction.strength, 1);
        return {std::min(128 + Quotient(direction.a * strength, length), 255),
                std::min(128 + Quotient(direction.b * strength, length), 255)};
    }
};

struct ChromaHue : ChromaMode {
    static Planes Target(Pixel pixel, Chroma paint) { return Pair(paint, Read(pixel).strength); }
    static bool ChangesNothing(Chroma paint) { return paint.strength == 0; }
};
struct ChromaSaturation : ChromaMode {
    static Planes Target(Pixel pixel, Chroma paint) {
        return Pair(Read(pixel), std::min(paint.strength, 126));
    }
    static bool ChangesNothing(Chroma) { return false; }
};

template <class Mode> typename Mode::Pixel Load(const uint8_t* bytes) {
    typename Mode::Pixel pixel;
    for (int plane = 0; plane < Mode::kPlanes; ++plane) pixel[plane] = bytes[plane];
    return pixel;
}

template <class Mode>
void BlendPixel(const uint8_t* source, uint8_t* destination, typename Mode::Paint paint, int32_t weight) {
    const auto pixel = Load<Mode>(source);
    const auto target = Mode::Target(pixel, paint);
    for (int plane = 0; plane < Mode::kPlanes; ++plane)
        destination[plane] = MixBytes(pixel[plane], target[plane], weight);
}

template <class Mode>
WIDE_LOOPS void BlendMasked(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                            const uint8_t* mask, int32_t maskRowBytes, uint8_t* destination,
                            int32_t destinationRowBytes, const uint8_t* paint) {
    const auto color = Mode::Read(Load<Mode>(paint));
    if (Mode::ChangesNothing(color)) {
        CopyRows(rows, pixels * Mode::kPlanes, source, sourceRowBytes, 1, destination, destinationRowBytes,
                 1);
        return;
    }
    for (int32_t row = 0; row < rows; ++row) {
        for (ptrdiff_t i = 0; i < pixels; ++i)
            BlendPixel<Mode>(source + i * Mode::kPlanes, destination + i * Mode::kPlanes, color, mask[i]);
        source += sourceRowBytes;
        mask += maskRowBytes;
        destination += destinationRowBytes;
    }
}

template <class Mode>
WIDE_LOOPS void BlendOpacity(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                             uint8_t* destination, int32_t destinationRowBytes, const uint8_t* paint,
                             uint8_t opacity) {
    const auto color = Mode::Read(Load<Mode>(paint));
    if (Mode::ChangesNothing(color)) {
        CopyRows(rows, pixels * Mode::kPlanes, source, sourceRowBytes, 1, destination, destinationRowBytes,
                 1);
        return;
    }
    for (int32_t row = 0; row < rows; ++row) {
        for (ptrdiff_t i = 0; i < pixels; ++i)
            BlendPixel<Mode>(source + i * Mode::kPlanes, destination + i * Mode::kPlanes, color, opacity);
        source += sourceRowBytes;
        destination += destinationRowBytes;
    }
}

// One table for each plane. The paint is looked up for some pixels ahead, which can then be blended at once.
template <class Mode>
WIDE_LOOPS void BlendTables(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                            const uint8_t* index, int32_t indexRowBytes, uint8_t* destination,
                            int32_t destinationRowBytes,
                            const std::array<const uint8_t*, Mode::kPlanes>& tables, uint8_t opacity) {
    typename Mode::Paint colors[256];
    for (int entry = 0; entry < 256; ++entry) {
        typename Mode::Pixel paint;
        for (int plane = 0; plane < Mode::kPlanes; ++plane) paint[plane] = tables[plane][entry];
        colors[entry] = Mode::Read(paint);
    }
    for (int32_t row = 0; row < rows; ++row) {
        constexpr int32_t kAhead = 256;
        for (int32_t first = 0; first < pixels; first += kAhead) {
            typename Mode::Paint paints[kAhead];
            const int32_t count = std::min(kAhead, pixels - first);
            const uint8_t* from = source + ptrdiff_t(first) * Mode::kPlanes;
            uint8_t* to = destination + ptrdiff_t(first) * Mode::kPlanes;
            for (ptrdiff_t i = 0; i < count; ++i) paints[i] = colors[index[first + i]];
            for (ptrdiff_t i = 0; i < count; ++i)
                BlendPixel<Mode>(from + i * Mode::kPlanes, to + i * Mode::kPlanes, paints[i],
                                 Mode::ChangesNothing(paints[i]) ? 0 : opacity);
        }
        source += sourceRowBytes;
        index += indexRowBytes;
        destination += destinationRowBytes;
    }
}

template <class Mode>
void BlendTable(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                const uint8_t* index, int32_t indexRowBytes, uint8_t* destination,
                int32_t destinationRowBytes, const uint8_t* table, uint8_t opacity) {
    BlendTables<Mode>(rows, pixels, source, sourceRowBytes, index, indexRowBytes, destination,
                      destinationRowBytes, {table, table + 256, table + 512}, opacity);
}

template <class Mode>
void BlendChromaTable(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                      const uint8_t* index, int32_t indexRowBytes, uint8_t* destination,
                      int32_t destinationRowBytes, const uint8_t* aTable, const uint8_t* bTable,
                      uint8_t opacity) {
    BlendTables<Mode>(rows, pixels, source, sourceRowBytes, index, indexRowBytes, destination,
                      destinationRowBytes, {aTable, bTable}, opacity);
}
} // namespace

BlendRowsMasked* const BlendHueRowsMasked = BlendMasked<Hue>;
BlendRowsMasked* const BlendSaturationRowsMasked = BlendMasked<Saturation>;
BlendRowsMasked* const BlendColorRowsMasked = BlendMasked<Color>;
BlendRowsMasked* const BlendLuminosityRowsMasked = BlendMasked<Luminosity>;
BlendRowsMasked* const BlendChromaHueRowsMasked = BlendMasked<ChromaHue>;
BlendRowsMasked* const BlendChromaSaturationRowsMasked = BlendMasked<ChromaSaturation>;

BlendRowsOpacity* const BlendHueRowsOpacity = BlendOpacity<Hue>;
BlendRowsOpacity* const BlendSaturationRowsOpacity = BlendOpacity<Saturation>;
BlendRowsOpacity* const BlendColorRowsOpacity = BlendOpacity<Color>;
BlendRowsOpacity* const BlendLuminosityRowsOpacity = BlendOpacity<Luminosity>;
BlendRowsOpacity* const BlendChromaHueRowsOpacity = BlendOpacity<ChromaHue>;
BlendRowsOpacity* const BlendChromaSaturationRowsOpacity = BlendOpacity<ChromaSaturation>;

BlendRowsTable* const BlendHueRowsTableOpacity = BlendTable<Hue>;
BlendRowsTable* const BlendSaturationRowsTableOpacity = BlendTable<Saturation>;
BlendRowsTable* const BlendColorRowsTableOpacity = BlendTable<Color>;
BlendRowsTable* const BlendLuminosityRowsTableOpacity = BlendTable<Luminosity>;

BlendChromaRowsTable* const BlendChromaHueRowsTableOpacity = BlendChromaTable<ChromaHue>;
BlendChromaRowsTable* const BlendChromaSaturationRowsTableOpacity = BlendChromaTable<ChromaSaturation>;
