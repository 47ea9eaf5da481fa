#include "Platform/Windows/Gdi/DeviceContext.h"
#include "Platform/Windows/Gdi/Dib.h"
#include "Platform/Windows/Gdi/Draw.h"

using namespace gdi;

// ---- Brushes

// A packed DIB as the brush's pattern. Null when there is no such picture.
static std::shared_ptr<Bitmap> PatternOf(const LOGBRUSH& log) {
    const auto* info = reinterpret_cast<const BITMAPINFO*>(log.lbHatch);
    const std::optional<DibFormat> format = ReadFormat(info, log.lbColor, nullptr);
    if (!format) return nullptr;
    const void* bits = reinterpret_cast<const uint8_t*>(info) + format->size;
    const DibPixels dib = ReadPixels(*format, bits, format->height);
    const HBITMAP copy = CreateBitmap(format->width, format->height, 1, 32, nullptr);
    if (!copy) return nullptr;
    auto pattern = std::make_shared<Bitmap>(*Find<Bitmap>(copy));
    DeleteObject(copy);
    pattern->pixels.bits = pattern->storage.data();
    for (int y = 0; y < format->height; y++) CopyRow(dib.pixels, y, pattern->pixels, y);
    return pattern;
}

// False when the record describes no brush.
static bool MakeBrush(Brush& brush, const LOGBRUSH& log) {
    brush.log = log;
    switch (log.lbStyle) {
    case BS_SOLID:
    case BS_NULL:
        return true;
    case BS_HATCHED:
        return log.lbHatch <= HS_DIAGCROSS;
    case BS_DIBPATTERNPT:
        brush.pattern = PatternOf(log);
        return brush.pattern != nullptr;
    }
    return false;
}

HBRUSH CreateBrushIndirect(const LOGBRUSH* log) {
    auto brush = std::make_unique<Brush>();
    return log && MakeBrush(*brush, *log) ? Add<HBRUSH>(std::move(brush)) : HBRUSH();
}

HBRUSH CreateSolidBrush(COLORREF color) {
    const LOGBRUSH log{BS_SOLID, color, 0};
    return CreateBrushIndirect(&log);
}

HBRUSH CreateDIBPatternBrushPt(const void* packedDib, UINT colorUse) {
    const LOGBRUSH log{BS_DIBPATTERNPT, colorUse, reinterpret_cast<uintptr_t>(packedDib)};
    return packedDib ? CreateBrushIndirect(&log) : HBRUSH();
}

// ---- Pens

HPEN CreatePen(int style, int width, COLORREF color) {
    if (style < PS_SOLID || style > PS_INSIDEFRAME) style = PS_SOLID;
    auto pen = std::make_unique<Pen>();
    pen->style = DWORD(style);
    pen->width = Magnitude(width);
    pen->brush.log.lbColor = color;
    return Add<HPEN>(std::move(pen));
}

HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD dashCount, const DWORD* dashes) {
    const bool isGeometric = (style & PS_TYPE_MASK) == PS_GEOMETRIC;
    const DWORD dashing = style & PS_STYLE_MASK;
    const bool needsDashes = dashing == PS_USERSTYLE;
    if (!brush || needsDashes != (dashCount > 0) || dashCount > 16 || (needsDashes && !dashes)) return {};
    // Inside-frame pens have a width to be kept inside; every other pixel is left out in pixels only.
    if (isGeometric ? dashing == PS_ALTERNATE : width != 1 || dashing == PS_INSIDEFRAME) return {};
    auto pen = std::make_unique<Pen>(OBJ_EXTPEN);
    if (!MakeBrush(pen->brush, *brush)) return {};
    pen->style = brush->lbStyle == BS_NULL ? DWORD(PS_NULL) : style;
    pen->width = int(width);
    DWORD total = 0;
    for (DWORD i = 0; i < dashCount; i++) {
        pen->dashes.push_back(dashes[i]);
        total += dashes[i];
    }
    if (needsDashes && total == 0) return {};
    return Add<HPEN>(std::move(pen));
}
