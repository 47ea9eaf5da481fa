// Pixels in memory from any mode to grey, RGB or CMYK.
#include "Platform/Host/Document/Images/Bits.h"
#include "Platform/Host/Document/Images/ColorRows.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel/Parallel.h"

#include <algorithm>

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

namespace {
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

// Gradients are drawn as such rows, and are large.
void LookUpRow(const uint8_t* from, ptrdiff_t fromStep, const uint8_t* palette, uint8_t* to, ptrdiff_t toStep,
               ptrdiff_t planeStep, int32_t count) {
    for (; count > 0; --count, from += fromStep, to += toStep) {
        const uint8_t* const entry = palette + *from;
        for (ptrdiff_t plane = 0; plane < 3; ++plane) to[plane * planeStep] = entry[256 * plane];
    }
}

void CopyRow(const uint8_t* from, ptrdiff_t fromStep, ptrdiff_t fromPlane, uint8_t* to, ptrdiff_t toStep,
             ptrdiff_t toPlane, ptrdiff_t planes, int32_t count) {
    for (; count > 0; --count, from += fromStep, to += toStep)
        for (ptrdiff_t plane = 0; plane < planes; ++plane) to[plane * toPlane] = from[plane * fromPlane];
}
} // namespace

Status ConvertPixelMap(const PSPixelMap* source, const PSPixelMap* destination, const uint8_t* palette) {
    const int32_t rows = std::min(source->bounds.bottom - source->bounds.top,
                                  destination->bounds.bottom - destination->bounds.top);
    const int32_t columns = std::min(source->bounds.right - source->bounds.left,
                                     destination->bounds.right - destination->bounds.left);
    const int32_t mode = destination->imageMode;
    if (source->imageMode < kBitmapMode || source->imageMode > kRgb48Mode) return kBadParameter;
    if (mode != kGrayMode && mode != kRgbMode && mode != kCmykMode) return kBadParameter;
    const RgbReader reader(*source, palette);
    constexpr int32_t kPixelsAtOnce = 1 << 15; // for fewer, no other thread is worth waking
    const int32_t rowsAtOnce = kPixelsAtOnce / std::clamp(columns, 1, kPixelsAtOnce);
    ParallelFor((std::max(rows, 0) + rowsAtOnce - 1) / rowsAtOnce, [&](int32_t part) {
        const int32_t end = std::min(rows, (part + 1) * rowsAtOnce);
        for (int32_t row = part * rowsAtOnce; row < end; ++row) {
            const uint8_t* from = source->baseAddr + ptrdiff_t(row) * source->rowBytes;
            uint8_t* to = destination->baseAddr + ptrdiff_t(row) * destination->rowBytes;
            if (source->imageMode == kIndexedMode && palette && mode == kRgbMode) {
                LookUpRow(from, source->colBytes, palette, to, destination->colBytes, destination->planeBytes,
                          columns);
                continue;
            }
            if (source->imageMode == mode) {
                CopyRow(from, source->colBytes, source->planeBytes, to, destination->colBytes,
                        destination->planeBytes, GetModeChannelCount(ImageMode(mode)), columns);
                continue;
            }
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

Status DisplayPixels(const PSPixelMap* source, const PixelRect* part, int32_t row, int32_t column,
                     HDC context) {
    const PixelRect shown = Intersect(*part, source->bounds);
    if (IsEmpty(shown)) return kNoError;
    const int32_t rows = shown.bottom - shown.top, columns = shown.right - shown.left;
    PSPixelMap from = *source;
    from.bounds = shown;
    from.baseAddr += ptrdiff_t(shown.top - source->bounds.top) * source->rowBytes;
    if (source->imageMode == kBitmapMode) {
        from.baseAddr += ((source->bounds.left & 7) + shown.left - source->bounds.left) / 8;
    } else {
        from.baseAddr += ptrdiff_t(shown.left - source->bounds.left) * source->colBytes;
    }
    // The context takes blue, green, red and a byte without meaning.
    std::vector<uint8_t> pixels(size_t(rows) * size_t(columns) * 4);
    const PSPixelMap to = {1, shown, kRgbMode, columns * 4, 4, -1, pixels.data() + 2};
    const Status status = ConvertPixelMap(&from, &to, nullptr);
    if (status != kNoError) return status;
    BITMAPINFO info{};
    info.bmiHeader = {sizeof(BITMAPINFOHEADER), columns, -rows, 1, 32, BI_RGB, 0, 0, 0, 0, 0};
    StretchDIBits(context, column + shown.left - part->left, row + shown.top - part->top, columns, rows, 0, 0,
                  columns, rows, pixels.data(), &info, DIB_RGB_COLORS, SRCCOPY);
    return kNoError;
}

void BuildPixelMaps(ImageProcs& procs) {
    procs.GetModeChannelCount = GetModeChannelCount;
    procs.ConvertPixelMap = ConvertPixelMap;
}
