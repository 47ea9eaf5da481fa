// Pixels in memory from any mode to grey, RGB or CMYK.
#include "Platform/Host/Images/Bits.h"
#include "Platform/Host/Images/ColorRows.h"
#include "Platform/Host/Images/Images.h"
#include "Platform/Host/Images/Parallel.h"

#include <algorithm>

namespace {
constexpr Status kBadPixels = -50;

int32_t GetModeChannelCount(ImageMode mode) {
    switch (mode) {
    case kRgbMode:
    case kHslMode:
    case kHsbMode:
    case kLabMode:
        return 3;
    case kCmykMode:
        return 4;
    default:
        return 1;
    }
}

// Reads the pixels of one row as RGB. Samples of two bytes have the higher one first.
class RgbReader {
public:
    RgbReader(const PSPixelMap& map, const uint8_t* palette) : map(map), palette(palette) {}

    Rgb At(const uint8_t* row, int32_t x) const {
        if (map.imageMode == kBitmapMode) {
            const uint8_t value = BitAt(row, (map.bounds.left & 7) + x) ? 0 : 255;
            return {value, value, value};
        }
        const uint8_t* pixel = row + ptrdiff_t(x) * map.colBytes;
        const uint8_t first = pixel[0];
        const auto plane = [&](int32_t i) { return pixel[ptrdiff_t(i) * map.planeBytes]; };
        switch (map.imageMode) {
        case kRgbMode:
        case kRgb48Mode:
            return {first, plane(1), plane(2)};
        case kCmykMode: {
            const uint8_t inks[4] = {first, plane(1), plane(2), plane(3)};
            return RgbFromCmyk(inks);
        }
        case kIndexedMode:
            if (palette) return {palette[first], palette[256 + first], palette[512 + first]};
            return {first, first, first};
        case kHslMode:
            return RgbFromHsl(first, plane(1), plane(2));
        case kHsbMode:
            return RgbFromHsb(first, plane(1), plane(2));
        case kLabMode:
            return RgbFromLab(first, plane(1), plane(2));
        default:
            return {first, first, first};
        }
    }

private:
    const PSPixelMap& map;
    const uint8_t* palette;
};

Status ConvertPixelMap(const PSPixelMap* source, const PSPixelMap* destination, const uint8_t* palette) {
    const int32_t rows = std::min(source->bounds.bottom - source->bounds.top,
                                  destination->bounds.bottom - destination->bounds.top);
    const int32_t columns = std::min(source->bounds.right - source->bounds.left,
                                     destination->bounds.right - destination->bounds.left);
    const int32_t mode = destination->imageMode;
    if (source->imageMode < kBitmapMode || source->imageMode > kRgb48Mode) return kBadPixels;
    if (mode != kGrayMode && mode != kRgbMode && mode != kCmykMode) return kBadPixels;
    const RgbReader reader(*source, palette);
    constexpr int32_t kRowsAtOnce = 16;
    ParallelFor((std::max(rows, 0) + kRowsAtOnce - 1) / kRowsAtOnce, [&](int32_t part) {
        const int32_t end = std::min(rows, (part + 1) * kRowsAtOnce);
        for (int32_t row = part * kRowsAtOnce; row < end; ++row) {
            const uint8_t* from = source->baseAddr + ptrdiff_t(row) * source->rowBytes;
            uint8_t* to = destination->baseAddr + ptrdiff_t(row) * destination->rowBytes;
            for (int32_t x = 0; x < columns; ++x, to += destination->colBytes) {
                const Rgb color = reader.At(from, x);
                if (mode == kGrayMode) {
                    *to = GrayFromRgb(color);
                    continue;
                }
                uint8_t values[4] = {color.red, color.green, color.blue, 0};
                if (mode == kCmykMode) CmykFromRgb(color, values);
                for (int32_t i = 0; i < GetModeChannelCount(ImageMode(mode)); ++i)
                    to[ptrdiff_t(i) * destination->planeBytes] = values[i];
            }
        }
    });
    return kNoError;
}
} // namespace

void BuildPixelMaps(ImageProcs& procs) {
    procs.GetModeChannelCount = GetModeChannelCount;
    procs.ConvertPixelMap = ConvertPixelMap;
}
