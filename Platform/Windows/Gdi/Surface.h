// A picture in memory that device contexts draw into: what a window or a page looks like.
#pragma once

#include "Platform/Windows/Types.h"
#include <memory>
#include <vector>

namespace gdi {
class Area;
}

class Surface {
public:
    // All pixels start white, or clear. Sizes below 1 become 1.
    static constexpr uint32_t kWhite = 0xFFFFFFFF, kClear = 0;
    Surface(int width, int height, uint32_t pixel = kWhite);
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    int Width() const { return width; }
    int Height() const { return height; }

    // Pixels are 0xaarrggbb from left to right. Colours are there as far as the opacity in the top byte lets
    // them: none is greater than it.
    uint32_t* Row(int y) { return pixels.data() + ptrdiff_t(y) * width; }
    const uint32_t* Row(int y) const { return pixels.data() + ptrdiff_t(y) * width; }
    COLORREF Pixel(int x, int y) const;

    bool SavePng(const char* path) const;

    // With its opacity. Null when the file isn't a picture of this size.
    static std::shared_ptr<Surface> ReadPng(const char* path, int width, int height);

private:
    int width, height;
    std::vector<uint32_t> pixels;
};

// The colour of a pixel as it would be without its opacity; white where there is none.
inline uint32_t ColorWithin(uint32_t pixel) {
    const uint32_t opacity = pixel >> 24;
    if (opacity == 255) return pixel & 0xFFFFFF;
    if (opacity == 0) return 0xFFFFFF;
    uint32_t color = 0;
    for (const int shift : {0, 8, 16}) {
        const uint32_t part = ((pixel >> shift & 0xFF) * 255 + opacity / 2) / opacity;
        color |= (part < 255 ? part : 255) << shift;
    }
    return color;
}

// So much of the second pixel laid on the first (0 to 255).
inline uint32_t MixPixels(uint32_t below, uint32_t above, uint32_t cover) {
    constexpr uint64_t kParts = 0xFF00FF00FF00FF; // with 16 bits for each
    const auto spread = [](uint32_t pixel) {
        return (pixel & 0xFF00FF) | uint64_t(pixel & 0xFF00FF00) << 24;
    };
    const uint64_t sum = spread(below) * (255 - cover) + spread(above) * cover + 0x7F007F007F007F;
    const uint64_t mixed = (sum + (sum >> 8 & kParts) + 0x1000100010001) >> 8 & kParts; // divided by 255
    return uint32_t(mixed | mixed >> 24);
}

// A device context that draws into the surface. Its point (0, 0) lies at the origin; nothing outside the
// visible rectangle (in the surface's pixels) is ever changed. Freed with DeleteDC.
HDC NewSurfaceDC(std::shared_ptr<Surface> surface, POINT origin, const RECT& visible);
HDC NewSurfaceDC(std::shared_ptr<Surface> surface);

// Makes the context draw elsewhere from now on, as when a window moves while a program keeps its context. The
// visible area is in the surface's pixels.
void AimSurfaceDC(HDC dc, std::shared_ptr<Surface> surface, POINT origin, const gdi::Area& visible);

// Smooth edges for shapes and lines that are drawn in the mode R2_COPYPEN; off at first. Whole pixels come
// out as without it when shapes lie on whole coordinates.
void SetAntialiasing(HDC dc, bool on);
bool IsAntialiased(HDC dc);
