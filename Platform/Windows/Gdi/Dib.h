// Pictures in device-independent form: how their headers are read, and their pixels found.
#pragma once

#include "Platform/Windows/Gdi/Objects.h"
#include <optional>

namespace gdi {

struct DibFormat {
    int width, height;
    bool topDown;
    int depth;
    DWORD compression;
    size_t imageSize; // of compressed bits
    size_t size;      // of the header with masks and colours: where a packed DIB's bits start
    std::vector<Rgb> colors;
    ColorMasks masks;

    size_t Stride() const { return size_t(RowBytes(width, depth, 4)); }
    bool IsCompressed() const { return compression == BI_RLE8 || compression == BI_RLE4; }
    // Whether as many bytes hold some of the rows, or all that is compressed.
    bool FitsInto(size_t bytes, int rows) const {
        return (IsCompressed() ? imageSize : Stride() * size_t(rows)) <= bytes;
    }
};

// Nothing when the header makes no sense or doesn't fit into its size. With DIB_PAL_COLORS the table's
// entries are taken from the palette.
std::optional<DibFormat> ReadFormat(const void* info, UINT colorUse, const Palette* palette,
                                    size_t size = SIZE_MAX);

// A DIB's rows, which start with the given one from its first and lie in the bits. Compressed bits are
// unpacked.
struct DibPixels {
    Pixels pixels;
    std::vector<uint8_t> unpacked;
};
DibPixels ReadPixels(const DibFormat& format, const void* bits, int rows);

// The colours of bitmaps that bring none with them: 2, 16 or 256.
const std::vector<Rgb>& StandardColors(int depth);

} // namespace gdi
