#include "Platform/Windows/Gdi/Dib.h"
#include <algorithm>
#include <cstring>

namespace gdi {

template <class Record> static Record Load(const void* from, size_t offset = 0) {
    Record record;
    std::memcpy(&record, static_cast<const uint8_t*>(from) + offset, sizeof record);
    return record;
}

static bool HasSoundFormat(const BITMAPINFOHEADER& header) {
    constexpr int kMostPixels = 1 << 28;
    const int depth = header.biBitCount;
    if (header.biWidth <= 0 || header.biHeight == 0 || header.biHeight == INT32_MIN) return false;
    if (int64_t(header.biWidth) * std::abs(header.biHeight) > kMostPixels) return false;
    switch (header.biCompression) {
    case BI_RGB:
        return depth == 1 || depth == 4 || depth == 8 || depth == 16 || depth == 24 || depth == 32;
    case BI_RLE8:
        return depth == 8 && header.biHeight > 0;
    case BI_RLE4:
        return depth == 4 && header.biHeight > 0;
    case BI_BITFIELDS:
        return depth == 16 || depth == 32;
    }
    return false;
}

static Rgb PaletteColor(const Palette& palette, size_t index) {
    if (index >= palette.entries.size()) return 0;
    const PALETTEENTRY& entry = palette.entries[index];
    return RgbOf(RGB(entry.peRed, entry.peGreen, entry.peBlue));
}

std::optional<DibFormat> ReadFormat(const void* info, UINT colorUse, const Palette* palette, size_t size) {
    if (!info || size < sizeof(BITMAPCOREHEADER)) return {};
    BITMAPINFOHEADER header{};
    const size_t headerSize = Load<DWORD>(info);
    const bool isCore = headerSize == sizeof(BITMAPCOREHEADER);
    if (isCore) {
        const auto core = Load<BITMAPCOREHEADER>(info);
        header.biWidth = core.bcWidth;
        header.biHeight = core.bcHeight;
        header.biBitCount = core.bcBitCount;
    } else if (headerSize >= sizeof header && headerSize <= size) {
        header = Load<BITMAPINFOHEADER>(info);
    }
    if (!HasSoundFormat(header)) return {};

    DibFormat format{header.biWidth,
                     std::abs(header.biHeight),
                     header.biHeight < 0,
                     header.biBitCount,
                     header.biCompression,
                     0,
                     headerSize,
                     {},
                     header.biBitCount == 16 ? kMasks555 : kMasks888};
    if (format.IsCompressed()) format.imageSize = header.biSizeImage;
    if (format.compression == BI_BITFIELDS) {
        // Longer headers have the masks inside, at the same place.
        if (headerSize == sizeof header) format.size += sizeof(ColorMasks);
        if (format.size > size) return {};
        format.masks = Load<ColorMasks>(info, sizeof header);
    }
    size_t count = header.biClrUsed;
    if (format.depth <= 8 && (count == 0 || count > size_t(1) << format.depth))
        count = size_t(1) << format.depth;
    const size_t entrySize = colorUse == DIB_PAL_COLORS ? 2 : isCore ? 3 : 4;
    if (count > 0x10000 || format.size + count * entrySize > size) return {};
    if (format.depth <= 8) {
        for (size_t i = 0; i < count; i++) {
            const size_t at = format.size + i * entrySize;
            if (entrySize == 2) {
                format.colors.push_back(palette ? PaletteColor(*palette, Load<WORD>(info, at)) : 0);
            } else {
                const uint8_t* bgr = static_cast<const uint8_t*>(info) + at;
                format.colors.push_back(uint32_t(bgr[2] << 16 | bgr[1] << 8 | bgr[0]));
            }
        }
    }
    format.size += count * entrySize;
    return format;
}

// ---- Run-length compression

namespace {

class Unpacker {
public:
    Unpacker(const DibFormat& format, const uint8_t* bits)
        : next(bits), end(bits + format.imageSize), width(format.width), height(format.height),
          fourBits(format.depth == 4), pixels(size_t(width) * size_t(height)) {}

    // One byte a pixel, with the lowest row first.
    std::vector<uint8_t> Unpack() {
        while (end - next >= 2 && y < height) {
            const int count = *next++, value = *next++;
            if (count > 0) {
                for (int i = 0; i < count; i++) Put(PixelOf(value, i));
            } else if (!Escape(value)) {
                break;
            }
        }
        return std::move(pixels);
    }

private:
    // With four bits, the two halves of a byte take turns.
    int PixelOf(int byte, int index) const { return !fourBits ? byte : index % 2 ? byte & 15 : byte >> 4; }

    void Put(int pixel) {
        if (x < width) pixels[size_t(y) * size_t(width) + size_t(x)] = uint8_t(pixel);
        x++;
    }

    // Answers false at the end of the picture.
    bool Escape(int code) {
        if (code == 0) {
            x = 0;
            y++;
        } else if (code == 1) {
            return false;
        } else if (code == 2) {
            if (end - next < 2) return false;
            x += next[0];
            y += next[1];
            next += 2;
        } else {
            // Pixels one by one, filled up to a whole number of words.
            const int bytes = fourBits ? (code + 1) / 2 : code;
            if (end - next < bytes) return false;
            for (int i = 0; i < code; i++) Put(PixelOf(next[fourBits ? i / 2 : i], i));
            next += std::min<ptrdiff_t>((bytes + 1) & ~1, end - next);
        }
        return true;
    }

    const uint8_t* next;
    const uint8_t* end;
    int width, height;
    bool fourBits;
    int x = 0, y = 0;
    std::vector<uint8_t> pixels;
};

} // namespace

DibPixels ReadPixels(const DibFormat& format, const void* bits, int rows) {
    DibPixels result;
    Pixels& pixels = result.pixels;
    pixels.width = format.width;
    pixels.height = rows;
    pixels.depth = format.depth;
    pixels.colors = format.colors;
    pixels.masks = format.masks;
    pixels.bits = static_cast<uint8_t*>(const_cast<void*>(bits));
    pixels.stride = ptrdiff_t(format.Stride());
    if (format.IsCompressed()) {
        result.unpacked = Unpacker(format, pixels.bits).Unpack();
        pixels.bits = result.unpacked.data();
        pixels.stride = format.width;
        pixels.depth = 8;
    }
    if (!format.topDown) {
        pixels.bits += pixels.stride * (rows - 1);
        pixels.stride = -pixels.stride;
    }
    return result;
}

// ---- Colours

const std::vector<Rgb>& StandardColors(int depth) {
    static const std::vector<Rgb> two{0x000000, 0xFFFFFF};
    static const std::vector<Rgb> sixteen{0x000000, 0x800000, 0x008000, 0x808000, 0x000080, 0x800080,
                                          0x008080, 0xC0C0C0, 0x808080, 0xFF0000, 0x00FF00, 0xFFFF00,
                                          0x0000FF, 0xFF00FF, 0x00FFFF, 0xFFFFFF};
    static const std::vector<Rgb> many = [] {
        // The screen's own colours at both ends, between them evenly spread ones and greys.
        std::vector<Rgb> colors(sixteen.begin(), sixteen.begin() + 8);
        colors.insert(colors.end(), {0xC0DCC0, 0xA6CAF0});
        for (Rgb i = 0; i < 216; i++)
            colors.push_back((i / 36 * 51) << 16 | (i / 6 % 6 * 51) << 8 | i % 6 * 51);
        for (Rgb i = 1; i <= 20; i++) colors.push_back(i * 12 * 0x010101);
        colors.insert(colors.end(), {0xFFFBF0, 0xA0A0A4});
        colors.insert(colors.end(), sixteen.begin() + 8, sixteen.end());
        return colors;
    }();
    static const std::vector<Rgb> none;
    return depth == 1 ? two : depth == 4 ? sixteen : depth == 8 ? many : none;
}

} // namespace gdi
