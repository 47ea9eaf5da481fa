// Pixels where they lie in memory, in any of the depths that bitmaps have.
#pragma once

#include "Platform/Windows/Gdi/Bitmaps.h"
#include <vector>

namespace gdi {

using Rgb = uint32_t; // 0xrrggbb

constexpr Rgb RgbOf(COLORREF color) {
    return uint32_t(GetRValue(color)) << 16 | uint32_t(GetGValue(color)) << 8 | GetBValue(color);
}
constexpr COLORREF ColorOf(Rgb rgb) {
    return RGB(int(rgb >> 16), int(rgb >> 8), int(rgb));
}
constexpr Rgb RgbOf(const RGBQUAD& color) {
    return uint32_t(color.rgbRed) << 16 | uint32_t(color.rgbGreen) << 8 | color.rgbBlue;
}

// The closest of the colours; 0 when there are none.
size_t NearestColor(const std::vector<Rgb>& colors, Rgb wanted);

// Which bits of a 16 or 32-bit value hold a part of the colour.
struct ColorMasks {
    uint32_t red, green, blue;
    friend bool operator==(const ColorMasks&, const ColorMasks&) = default;
};
constexpr ColorMasks kMasks555{0x7C00, 0x3E0, 0x1F};
constexpr ColorMasks kMasks888{0xFF0000, 0xFF00, 0xFF};

struct Pixels {
    uint8_t* bits = nullptr; // the top row
    ptrdiff_t stride = 0;    // bytes from a row to the one below it; negative when rows go upwards
    int width = 0, height = 0;
    int depth = 32;          // 1, 4, 8, 16, 24 or 32 bits
    std::vector<Rgb> colors; // of each value, up to 8 bits
    ColorMasks masks = kMasks888;
    uint32_t opaque = 0; // the bits of a value that say how much hides what lies below

    uint8_t* Row(int y) const { return bits + y * stride; }
    RECT Bounds() const { return {0, 0, width, height}; }
    // Whether values are colours as they stand.
    bool IsPlain() const { return depth == 24 || (depth == 32 && masks == kMasks888); }
    bool IsLike(const Pixels& other) const;

    // Copy values as they are stored.
    void Read(int x, int y, int count, uint32_t* values) const;
    void Write(int x, int y, int count, const uint32_t* values) const;

    uint32_t ValueOf(Rgb rgb) const;
    Rgb RgbAt(uint32_t value) const;
};

// A run of values to be changed: where they lie if they are 32 bits wide, otherwise in the room given, from
// where they go back in the end.
class OpenRun {
public:
    OpenRun(const Pixels& pixels, int x, int y, int count, std::vector<uint32_t>& room);
    ~OpenRun();
    OpenRun(const OpenRun&) = delete;

    uint32_t& operator[](int i) { return values[i]; }
    uint32_t* begin() { return values; }
    uint32_t* end() { return values + count; }

private:
    const Pixels& pixels;
    int x, y, count;
    uint32_t* values;
};

// Copies as much of a row as both have, in the other's colours.
void CopyRow(const Pixels& from, int yFrom, const Pixels& to, int yTo);

// The length of a row in which rows are multiples of some bytes.
constexpr int64_t RowBytes(int64_t width, int depth, int multiple) {
    return (width * depth + multiple * 8 - 1) / (multiple * 8) * multiple;
}

} // namespace gdi
