// Copying between contexts, and from device-independent pictures.
#include "Platform/Windows/Gdi/Copy.h"
#include "Platform/Windows/Gdi/Dib.h"
#include "Platform/Windows/Gdi/Draw.h"
#include "Platform/Windows/Gdi/Paint.h"
#include "Platform/Windows/User/Painting.h"
#include <algorithm>

using namespace gdi;

// ---- Without a source

BOOL PatBlt(HDC hdc, int x, int y, int width, int height, DWORD code) {
    DeviceContext* dc = ContextOf(hdc);
    const RasterOperation operation(uint8_t(code >> 16));
    if (!dc || operation.NeedsSource()) return FALSE;
    // Of the operation's eight results, those for a source of 0 are those of a pen mode.
    const int rop2 = 1 + ((code >> 16 & 3) | (code >> 18 & 12));
    Painter painter(*dc, operation.NeedsPattern() ? *dc->now.brush : *Stock<Brush>(BLACK_BRUSH), rop2);
    if (!painter.DrawsNothing()) FillBox(painter, DeviceBox(*dc, BoxAt(x, y, width, height)));
    return TRUE;
}

// In place of a brush there may be the number of a system colour, plus 1.
static BOOL FillWith(HDC dc, const RECT& r, HBRUSH brush, DWORD operation) {
    if (const HBRUSH system = GetSysColorBrush(int(brush.Number()) - 1)) brush = system;
    const HGDIOBJ old = brush ? SelectObject(dc, brush) : HGDIOBJ();
    const BOOL done = PatBlt(dc, r.left, r.top, r.right - r.left, r.bottom - r.top, operation);
    if (old) SelectObject(dc, old);
    return done;
}

int FillRect(HDC dc, const RECT* r, HBRUSH brush) {
    return FillWith(dc, *r, brush, PATCOPY);
}

int FrameRect(HDC dc, const RECT* r, HBRUSH brush) {
    if (IsEmpty(*r)) return FALSE;
    return FillWith(dc, {r->left, r->top, r->right, r->top + 1}, brush, PATCOPY) &&
           FillWith(dc, {r->left, r->bottom - 1, r->right, r->bottom}, brush, PATCOPY) &&
           FillWith(dc, {r->left, r->top, r->left + 1, r->bottom}, brush, PATCOPY) &&
           FillWith(dc, {r->right - 1, r->top, r->right, r->bottom}, brush, PATCOPY);
}

BOOL InvertRect(HDC dc, const RECT* r) {
    return FillWith(dc, *r, {}, DSTINVERT);
}

// ---- From another context

// Leads from one rectangle to another.
static Matrix Between(const RECT& from, const RECT& to) {
    const double x = (double(to.right) - to.left) / (double(from.right) - from.left);
    const double y = (double(to.bottom) - to.top) / (double(from.bottom) - from.top);
    return {x, 0, 0, y, to.left - from.left * x, to.top - from.top * y};
}

void gdi::CopyInto(DeviceContext& dc, const RECT& to, const PixelSource& source, DWORD operation) {
    const RECT& from = source.box;
    if (from.left == from.right || from.top == from.bottom) return;
    CopyPixels(dc, Between(from, to) * dc.toDevice, source, operation);
}

static PixelSource SourceOf(const DeviceContext& dc, const RECT& logical) {
    const POINT a = Rounded(dc.ToDevice(POINT{logical.left, logical.top}));
    const POINT b = Rounded(dc.ToDevice(POINT{logical.right, logical.bottom}));
    return {dc.Target(), Moved({a.x, a.y, b.x, b.y}, dc.origin.x, dc.origin.y),
            dc.now.bitmap && dc.now.bitmap->IsMonochrome(), dc.Resolve(dc.now.backColor)};
}

BOOL StretchBlt(HDC hdc, int x, int y, int width, int height, HDC source, int xFrom, int yFrom, int widthFrom,
                int heightFrom, DWORD operation) {
    if (!RasterOperation(uint8_t(operation >> 16)).NeedsSource())
        return PatBlt(hdc, x, y, width, height, operation);
    DeviceContext* dc = ContextOf(hdc);
    const DeviceContext* from = ContextOf(source);
    if (!dc || !from || !from->Target()) return FALSE;
    CopyInto(*dc, BoxAt(x, y, width, height), SourceOf(*from, BoxAt(xFrom, yFrom, widthFrom, heightFrom)),
             operation);
    return TRUE;
}

BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int xFrom, int yFrom, DWORD operation) {
    return StretchBlt(dc, x, y, width, height, source, xFrom, yFrom, width, height, operation);
}

// ---- From device-independent pictures

int StretchDIBits(HDC hdc, int x, int y, int width, int height, int xFrom, int yFrom, int widthFrom,
                  int heightFrom, const void* bits, const BITMAPINFO* info, UINT colorUse, DWORD operation) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return 0;
    if (!RasterOperation(uint8_t(operation >> 16)).NeedsSource())
        return PatBlt(hdc, x, y, width, height, operation);
    const std::optional<DibFormat> format = ReadFormat(info, colorUse, &*dc->now.palette);
    if (!format || !bits) return 0;
    const DibPixels dib = ReadPixels(*format, bits, format->height);
    const RECT from = BoxAt(xFrom, yFrom, widthFrom, heightFrom);
    CopyInto(*dc, BoxAt(x, y, width, height),
             {&dib.pixels, format->topDown ? from : Flipped(from, format->height), false, 0xFFFFFF},
             operation);
    return format->height;
}

int SetDIBitsToDevice(HDC hdc, int x, int y, DWORD width, DWORD height, int xFrom, int yFrom, UINT startRow,
                      UINT rows, const void* bits, const BITMAPINFO* info, UINT colorUse) {
    DeviceContext* dc = ContextOf(hdc);
    if (!dc) return 0;
    const std::optional<DibFormat> format = ReadFormat(info, colorUse, &*dc->now.palette);
    if (!format || !bits || startRow >= UINT(format->height)) return 0;
    rows = std::min(rows, UINT(format->height) - startRow);
    const DibPixels dib = ReadPixels(*format, bits, int(rows));
    // Of the wanted part of the picture, counted from its top, only some rows may be given.
    const RECT box = BoxAt(xFrom, yFrom, int(width), int(height));
    const RECT wanted = format->topDown ? box : Flipped(box, format->height);
    const int firstRow = format->topDown ? int(startRow) : format->height - int(startRow + rows);
    const RECT part = Intersection(wanted, {0, firstRow, format->width, firstRow + int(rows)});
    const PixelSource source{&dib.pixels, Moved(part, 0, -firstRow), false, 0xFFFFFF};
    // Sizes are in pixels whatever the mapping mode; those of a metafile grow with it.
    const Matrix outer = dc->now.mapping.outer.value_or(Matrix());
    const Vector at =
        outer.Inverse()(dc->ToDevice(POINT{x, y})) - Vector{double(wanted.left), double(wanted.top)};
    CopyPixels(*dc, Matrix{1, 0, 0, 1, at.x, at.y + firstRow} * outer, source, SRCCOPY);
    return int(rows);
}
