#include "TOOLPROJ/kits/raster/Bits.h"

#include <algorithm>
#include <cstddef>
#include <cstring>

// All work goes in steps of up to eight pixels: as a byte with the first pixel in its highest bit, or as
// eight bytes.
namespace {
using EightBytes [[gnu::vector_size(8)]] = uint8_t;

EightBytes LoadBytes(const uint8_t* bytes, int32_t count) {
    EightBytes loaded = {};
    if (count == 8)
        std::memcpy(&loaded, bytes, 8);
    else
        std::memcpy(&loaded, bytes, size_t(count));
    return loaded;
}

void StoreBytes(EightBytes stored, uint8_t* bytes, int32_t count) {
    if (count == 8)
        std::memcpy(bytes, &stored, 8);
    else
        std::memcpy(bytes, &stored, size_t(count));
}

// The highest bits of the eight bytes.
uint8_t BitsOf(EightBytes bytes) {
    uint64_t word;
    std::memcpy(&word, &bytes, 8);
    // The factor brings each of the eight bits to its place in the highest byte, where no others fall.
    return uint8_t((word >> 7 & 0x0101010101010101) * 0x8040201008040201 >> 56);
}

// 255 for each set bit.
EightBytes BytesOf(uint8_t bits) {
    constexpr EightBytes kPlaces = {128, 64, 32, 16, 8, 4, 2, 1};
    return EightBytes(((EightBytes{} + bits) & kPlaces) != 0);
}

uint8_t Select(uint8_t base, uint8_t where, uint8_t paint) {
    return uint8_t((base & ~where) | (paint & where));
}

uint8_t Paint(uint8_t base, uint8_t where, uint8_t flags) {
    return Select(base, where, flags & kPaintWhite ? 0 : 0xff);
}

struct BitSource {
    const uint8_t* bits;
    int32_t rowBytes, offset;

    // The pixels from the given one on; what follows the last of them is undefined.
    uint8_t At(int32_t row, int32_t pixel, int32_t count) const {
        const int32_t place = (offset & 7) + pixel;
        const uint8_t* byte = bits + ptrdiff_t(row) * rowBytes + place / 8;
        const int shift = place & 7;
        uint8_t found = uint8_t(byte[0] << shift);
        if (shift + count > 8) found |= uint8_t(byte[1] >> (8 - shift));
        return found;
    }
};

struct ByteSource {
    const uint8_t* bytes;
    int32_t rowBytes;

    EightBytes At(int32_t row, int32_t pixel, int32_t count) const {
        return LoadBytes(bytes + ptrdiff_t(row) * rowBytes + pixel, count);
    }
};

// The threshold pattern as it lies over a rectangle.
class Dissolve {
public:
    Dissolve(int32_t seed, int32_t x, int32_t y, const uint8_t* pattern) : pattern(pattern) {
        const uint32_t shift = seed < 0 ? 0u - uint32_t(seed) : uint32_t(seed);
        column = x + int32_t(shift % kSize);
        row = y + int32_t(shift / kSize);
    }

    // The pixels whose weight lies above the pattern.
    uint8_t Where(int32_t atRow, int32_t atPixel, EightBytes weights) const {
        const uint8_t* thresholds = pattern + ((row + atRow) & (kSize - 1)) * kSize;
        const int32_t first = (column + atPixel) & (kSize - 1);
        const int32_t beforeEdge = std::min(8, kSize - first);
        EightBytes under;
        std::memcpy(&under, thresholds + first, size_t(beforeEdge));
        if (beforeEdge < 8)
            std::memcpy(reinterpret_cast<uint8_t*>(&under) + beforeEdge, thresholds, size_t(8 - beforeEdge));
        return BitsOf(EightBytes(under < weights));
    }

private:
    static constexpr int32_t kSize = 128;
    const uint8_t* pattern;
    int32_t column, row;
};

// Writes what pixelsAt(row, first pixel, count, present pixels) answers for each byte that the rectangle
// touches.
template <class PixelsAt>
void WriteBits(int32_t rows, int32_t pixels, uint8_t* bits, int32_t rowBytes, int32_t offset,
               PixelsAt pixelsAt) {
    if (pixels <= 0) return;
    const int32_t start = offset & 7;
    for (int32_t row = 0; row < rows; ++row) {
        uint8_t* byte = bits + ptrdiff_t(row) * rowBytes;
        int32_t pixel = 0;
        const auto write = [&](int32_t skipped, int32_t count) {
            const uint8_t inside = uint8_t(uint8_t(0xff << (8 - count)) >> skipped);
            const uint8_t found = pixelsAt(row, pixel, count, uint8_t(*byte << skipped));
            *byte = Select(*byte, inside, uint8_t(found >> skipped));
            ++byte;
            return count;
        };
        if (start) pixel += write(start, std::min(pixels, 8 - start));
        while (pixels - pixel >= 8) pixel += write(0, 8);
        if (pixel < pixels) write(0, pixels - pixel);
    }
}

// Calls work(row, first pixel, count) along the rows, eight pixels at a time.
template <class Work> void InEights(int32_t rows, int32_t pixels, Work work) {
    for (int32_t row = 0; row < rows; ++row) {
        int32_t pixel = 0;
        for (; pixels - pixel >= 8; pixel += 8) work(row, pixel, 8);
        if (pixel < pixels) work(row, pixel, pixels - pixel);
    }
}
} // namespace

void UnpackBitRows(int32_t rows, int32_t pixels, const uint8_t* bits, int32_t bitsRowBytes, uint8_t* bytes,
                   int32_t bytesRowBytes, int32_t offset) {
    const BitSource source{bits, bitsRowBytes, offset};
    InEights(rows, pixels, [&](int32_t row, int32_t pixel, int32_t count) {
        StoreBytes(~BytesOf(source.At(row, pixel, count)), bytes + ptrdiff_t(row) * bytesRowBytes + pixel,
                   count);
    });
}

void PackBitRows(int32_t rows, int32_t pixels, const uint8_t* bytes, int32_t bytesRowBytes, uint8_t* bits,
                 int32_t bitsRowBytes) {
    const ByteSource source{bytes, bytesRowBytes};
    InEights(rows, pixels, [&](int32_t row, int32_t pixel, int32_t count) {
        const uint8_t inside = uint8_t(0xff << (8 - count));
        bits[ptrdiff_t(row) * bitsRowBytes + pixel / 8] =
            uint8_t(~BitsOf(source.At(row, pixel, count))) & inside;
    });
}

void CopyBitRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                 int32_t sourceOffset, uint8_t* destination, int32_t destinationRowBytes,
                 int32_t destinationOffset) {
    const BitSource from{source, sourceRowBytes, sourceOffset};
    WriteBits(rows, pixels, destination, destinationRowBytes, destinationOffset,
              [&](int32_t row, int32_t pixel, int32_t count, uint8_t) { return from.At(row, pixel, count); });
}

void FillBitRows(int32_t rows, int32_t pixels, uint8_t* bits, int32_t rowBytes, int32_t offset,
                 uint8_t flags) {
    const uint8_t paint = flags & kPaintWhite ? 0 : 0xff;
    WriteBits(rows, pixels, bits, rowBytes, offset,
              [&](int32_t, int32_t, int32_t, uint8_t) { return paint; });
}

void InvertBitRows(int32_t rows, int32_t pixels, uint8_t* bits, int32_t rowBytes, int32_t offset) {
    WriteBits(rows, pixels, bits, rowBytes, offset,
              [](int32_t, int32_t, int32_t, uint8_t present) { return uint8_t(~present); });
}

void MarkBytesFromBits(int32_t rows, int32_t pixels, const uint8_t* bits, int32_t bitsRowBytes,
                       int32_t offset, uint8_t* bytes, int32_t bytesRowBytes, uint8_t flags) {
    const BitSource source{bits, bitsRowBytes, offset};
    const uint8_t other = flags & kPaintWhite ? 0 : 0xff;
    InEights(rows, pixels, [&](int32_t row, int32_t pixel, int32_t count) {
        uint8_t* at = bytes + ptrdiff_t(row) * bytesRowBytes + pixel;
        StoreBytes(LoadBytes(at, count) | BytesOf(source.At(row, pixel, count) ^ other), at, count);
    });
}

void OutlineBitMask(int32_t rows, int32_t pixels, const uint8_t* source, uint8_t* destination,
                    int32_t sourceRowBytes, int32_t destinationRowBytes) {
    if (rows < 3 || pixels < 3) return;
    const int32_t last = (pixels - 1) / 8;
    const uint8_t insideLast = uint8_t(0xff << (8 * (last + 1) - pixels));
    for (int32_t row = 0; row < rows; ++row) {
        for (int32_t i = 0; i <= last; ++i) {
            uint8_t kept = i == last ? source[i] & insideLast : source[i];
            if (row > 0 && row < rows - 1) {
                const uint8_t toLeft = uint8_t(kept >> 1 | (i > 0 ? source[i - 1] << 7 : 0));
                const uint8_t toRight = uint8_t(kept << 1 | (i < last ? source[i + 1] >> 7 : 0));
                kept &=
                    uint8_t(~(source[i - sourceRowBytes] & source[i + sourceRowBytes] & toLeft & toRight));
            }
            destination[i] = kept;
        }
        source += sourceRowBytes;
        destination += destinationRowBytes;
    }
}

void PaintBitsFromMask(int32_t rows, int32_t pixels, const uint8_t* mask, int32_t maskRowBytes, uint8_t* bits,
                       int32_t bitsRowBytes, int32_t offset, uint8_t flags) {
    const ByteSource weights{mask, maskRowBytes};
    WriteBits(rows, pixels, bits, bitsRowBytes, offset,
              [&](int32_t row, int32_t pixel, int32_t count, uint8_t present) {
                  return Paint(present, BitsOf(weights.At(row, pixel, count)), flags);
              });
}

void MaskSelectBitRows(int32_t rows, int32_t pixels, const uint8_t* base, int32_t baseRowBytes,
                       int32_t baseOffset, const uint8_t* mask, int32_t maskRowBytes, const uint8_t* paint,
                       int32_t paintRowBytes, int32_t paintOffset, uint8_t* destination,
                       int32_t destinationRowBytes, int32_t destinationOffset) {
    const BitSource under{base, baseRowBytes, baseOffset};
    const BitSource over{paint, paintRowBytes, paintOffset};
    const ByteSource weights{mask, maskRowBytes};
    WriteBits(rows, pixels, destination, destinationRowBytes, destinationOffset,
              [&](int32_t row, int32_t pixel, int32_t count, uint8_t) {
                  return Select(under.At(row, pixel, count), BitsOf(weights.At(row, pixel, count)),
                                over.At(row, pixel, count));
              });
}

void DissolveSelectBitRows(int32_t rows, int32_t pixels, const uint8_t* base, int32_t baseRowBytes,
                           int32_t baseOffset, const uint8_t* weights, int32_t weightRowBytes,
                           const uint8_t* paint, int32_t paintRowBytes, int32_t paintOffset,
                           uint8_t* destination, int32_t destinationRowBytes, int32_t destinationOffset,
                           int32_t seed, int32_t x, int32_t y, const uint8_t* pattern) {
    const BitSource under{base, baseRowBytes, baseOffset};
    const BitSource over{paint, paintRowBytes, paintOffset};
    const ByteSource weight{weights, weightRowBytes};
    const Dissolve dissolve(seed, x, y, pattern);
    WriteBits(rows, pixels, destination, destinationRowBytes, destinationOffset,
              [&](int32_t row, int32_t pixel, int32_t count, uint8_t) {
                  return Select(under.At(row, pixel, count),
                                dissolve.Where(row, pixel, weight.At(row, pixel, count)),
                                over.At(row, pixel, count));
              });
}

void DissolvePaintBitRows(int32_t rows, int32_t pixels, const uint8_t* weights, int32_t weightRowBytes,
                          uint8_t* bits, int32_t bitsRowBytes, int32_t offset, uint8_t flags, int32_t seed,
                          int32_t x, int32_t y, const uint8_t* pattern) {
    const ByteSource weight{weights, weightRowBytes};
    const Dissolve dissolve(seed, x, y, pattern);
    WriteBits(rows, pixels, bits, bitsRowBytes, offset,
              [&](int32_t row, int32_t pixel, int32_t count, uint8_t present) {
                  return Paint(present, dissolve.Where(row, pixel, weight.At(row, pixel, count)), flags);
              });
}

void DissolveBitRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                     int32_t sourceOffset, const uint8_t* weights, int32_t weightRowBytes,
                     uint8_t* destination, int32_t destinationRowBytes, int32_t destinationOffset,
                     uint8_t flags, int32_t seed, int32_t x, int32_t y, const uint8_t* pattern) {
    const BitSource under{source, sourceRowBytes, sourceOffset};
    const ByteSource weight{weights, weightRowBytes};
    const Dissolve dissolve(seed, x, y, pattern);
    WriteBits(rows, pixels, destination, destinationRowBytes, destinationOffset,
              [&](int32_t row, int32_t pixel, int32_t count, uint8_t) {
                  return Paint(under.At(row, pixel, count),
                               dissolve.Where(row, pixel, weight.At(row, pixel, count)), flags);
              });
}

void DissolveCopyBitRows(int32_t rows, int32_t pixels, const uint8_t* source, int32_t sourceRowBytes,
                         int32_t sourceOffset, uint8_t* destination, int32_t destinationRowBytes,
                         int32_t destinationOffset, uint8_t flags, uint8_t weight, int32_t seed, int32_t x,
                         int32_t y, const uint8_t* pattern) {
    const BitSource under{source, sourceRowBytes, sourceOffset};
    const EightBytes weights = EightBytes{} + weight;
    const Dissolve dissolve(seed, x, y, pattern);
    WriteBits(rows, pixels, destination, destinationRowBytes, destinationOffset,
              [&](int32_t row, int32_t pixel, int32_t count, uint8_t) {
                  return Paint(under.At(row, pixel, count), dissolve.Where(row, pixel, weights), flags);
              });
}
