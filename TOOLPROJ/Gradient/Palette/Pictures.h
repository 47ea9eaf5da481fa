// What the palette draws itself, in the pixels of its items.
#pragma once

#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/Gradient/Records/Gradient.h"

// Draws with a pen of one pixel in a colour while it lives; shapes are filled with it, or not at all.
class [[nodiscard]] Ink {
public:
    Ink(HDC dc, COLORREF color, bool fills = false);
    ~Ink();
    Ink(const Ink&) = delete;

    // The last pixel is left out.
    void Line(POINT from, POINT to) const;
    void Rectangle(const RECT& rect) const { ::Rectangle(dc, rect.left, rect.top, rect.right, rect.bottom); }
    void Ellipse(const RECT& rect) const { ::Ellipse(dc, rect.left, rect.top, rect.right, rect.bottom); }

private:
    HDC dc;
    HPEN pen;
    HBRUSH brush;
    int saved;
};

inline RECT Inset(const RECT& rect, int32_t by) {
    return {rect.left + by, rect.top + by, rect.right - by, rect.bottom - by};
}
RECT AreaOf(const ShortRect& bounds);

// Answers what lies inside of it.
RECT DrawSunkenFrame(HDC dc, const RECT& rect);

void DrawPaletteRamp(const DialogDrawing& drawing, const Gradient& gradient, int32_t selectedStop);
void DrawGradientPreview(const DialogDrawing& drawing, Gradient gradient);

// Where the pointer is in an item of the palette.
POINT PointerIn(int32_t item);
