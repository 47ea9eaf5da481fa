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
    // All pixels start white. Sizes below 1 become 1.
    Surface(int width, int height);
    Surface(const Surface&) = delete;
    Surface& operator=(const Surface&) = delete;

    int Width() const { return width; }
    int Height() const { return height; }

    // Pixels are 0xXXrrggbb from left to right; the top byte means nothing.
    uint32_t* Row(int y) { return pixels.data() + ptrdiff_t(y) * width; }
    const uint32_t* Row(int y) const { return pixels.data() + ptrdiff_t(y) * width; }
    COLORREF Pixel(int x, int y) const;

    bool SavePng(const char* path) const;

private:
    int width, height;
    std::vector<uint32_t> pixels;
};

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
