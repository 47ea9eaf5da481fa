// Pens and brushes, and the lines, shapes and paths that are drawn with them.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Pens

enum { // pen styles
    PS_SOLID,
    PS_DASH,
    PS_DOT,
    PS_DASHDOT,
    PS_DASHDOTDOT,
    PS_NULL,
    PS_INSIDEFRAME,
    PS_USERSTYLE,
    PS_ALTERNATE,
    PS_STYLE_MASK = 0xF,
    PS_ENDCAP_ROUND = 0,
    PS_ENDCAP_SQUARE = 0x100,
    PS_ENDCAP_FLAT = 0x200,
    PS_ENDCAP_MASK = 0xF00,
    PS_JOIN_ROUND = 0,
    PS_JOIN_BEVEL = 0x1000,
    PS_JOIN_MITER = 0x2000,
    PS_JOIN_MASK = 0xF000,
    PS_COSMETIC = 0,        // always one pixel wide
    PS_GEOMETRIC = 0x10000, // a width in logical units
    PS_TYPE_MASK = 0xF0000,
};
struct LOGPEN {
    UINT lopnStyle;
    POINT lopnWidth; // y is unused
    COLORREF lopnColor;
};

// A pen up to one pixel wide draws one pixel wide; only such a pen can be dashed.
HPEN CreatePen(int style, int width, COLORREF color);

// ---- Brushes

enum { // brush styles
    BS_SOLID,
    BS_NULL,
    BS_HOLLOW = BS_NULL,
    BS_HATCHED,
    BS_DIBPATTERNPT = 6,
};
enum { HS_HORIZONTAL, HS_VERTICAL, HS_FDIAGONAL, HS_BDIAGONAL, HS_CROSS, HS_DIAGCROSS };
struct LOGBRUSH {
    UINT lbStyle;
    COLORREF lbColor;  // for a DIB pattern DIB_RGB_COLORS or DIB_PAL_COLORS
    uintptr_t lbHatch; // the hatch, or the address of a packed DIB
};

// A pen that draws with a brush. Dash lengths are in pixels for a cosmetic pen, else in logical units.
HPEN ExtCreatePen(DWORD style, DWORD width, const LOGBRUSH* brush, DWORD dashCount, const DWORD* dashes);

HBRUSH CreateSolidBrush(COLORREF color);
HBRUSH CreateDIBPatternBrushPt(const void* packedDib, UINT colorUse);
HBRUSH CreateBrushIndirect(const LOGBRUSH* brush);

// ---- Lines, drawn with the pen. The last point isn't drawn by a pen one pixel wide.

BOOL MoveToEx(HDC dc, int x, int y, POINT* old);
BOOL LineTo(HDC dc, int x, int y);
BOOL Polyline(HDC dc, const POINT* points, int count);
BOOL PolylineTo(HDC dc, const POINT* points, DWORD count);
BOOL PolyBezier(HDC dc, const POINT* points, DWORD count);
BOOL PolyBezierTo(HDC dc, const POINT* points, DWORD count);
enum { PT_CLOSEFIGURE = 1, PT_LINETO, PT_BEZIERTO = 4, PT_MOVETO = 6 };

// Arcs run on the ellipse inside the rectangle, between the rays from its centre through the start and the
// end.
BOOL Arc(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd, int yEnd);
BOOL SetMiterLimit(HDC dc, float limit, float* old);

// ---- Shapes, filled with the brush and outlined with the pen. Their right and bottom edges lie outside.

BOOL Rectangle(HDC dc, int left, int top, int right, int bottom);
BOOL RoundRect(HDC dc, int left, int top, int right, int bottom, int cornerWidth, int cornerHeight);
BOOL Ellipse(HDC dc, int left, int top, int right, int bottom);
BOOL Chord(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd, int yEnd);
BOOL Pie(HDC dc, int left, int top, int right, int bottom, int xStart, int yStart, int xEnd, int yEnd);
BOOL Polygon(HDC dc, const POINT* points, int count);
BOOL PolyPolygon(HDC dc, const POINT* points, const int* counts, int polygons);

// With a brush of their own, without the pen, and always in the mode R2_COPYPEN. The answer isn't 0.
int FillRect(HDC dc, const RECT* rectangle, HBRUSH brush);
int FrameRect(HDC dc, const RECT* rectangle, HBRUSH brush); // a frame one unit wide
BOOL InvertRect(HDC dc, const RECT* rectangle);

// ---- Single pixels; what they answer is the colour that was set, or CLR_INVALID for a point outside

COLORREF SetPixel(HDC dc, int x, int y, COLORREF color);
BOOL SetPixelV(HDC dc, int x, int y, COLORREF color);
COLORREF GetPixel(HDC dc, int x, int y);
// Fills with the brush up to pixels of the color, or all connected pixels that have it.
enum { FLOODFILLBORDER, FLOODFILLSURFACE };
BOOL ExtFloodFill(HDC dc, int x, int y, COLORREF color, UINT how);

// ---- Paths. Between BeginPath and EndPath, lines, shapes and texts add to the path instead of being drawn.

BOOL BeginPath(HDC dc);
BOOL EndPath(HDC dc);
BOOL AbortPath(HDC dc);
BOOL CloseFigure(HDC dc);
BOOL FillPath(HDC dc);
BOOL StrokePath(HDC dc);
BOOL FlattenPath(HDC dc);
BOOL WidenPath(HDC dc);
HRGN PathToRegion(HDC dc);
// Answers the number of points, which it writes when size is as large; -1 on failure.
int GetPath(HDC dc, POINT* points, BYTE* types, int size);
