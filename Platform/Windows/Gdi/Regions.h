// Regions, which are areas of whole pixels, and clipping with them.
#pragma once

#include "Platform/Windows/Gdi/Contexts.h"

enum { ERROR_REGION, NULLREGION, SIMPLEREGION, COMPLEXREGION }; // a region's complexity
enum { RGN_AND = 1, RGN_OR, RGN_XOR, RGN_DIFF, RGN_COPY };
enum { RDH_RECTANGLES = 1 };

struct RGNDATAHEADER {
    DWORD dwSize, iType, nCount, nRgnSize;
    RECT rcBound;
};
struct RGNDATA {
    RGNDATAHEADER rdh;
    char Buffer[1]; // nCount rectangles
};

// The right and bottom edges of rectangles don't belong to them.
HRGN CreatePolygonRgn(const POINT* points, int count, int fillMode);
HRGN CreatePolyPolygonRgn(const POINT* points, const int* counts, int polygons, int fillMode);
HRGN ExtCreateRegion(const XFORM* transform, DWORD size, const RGNDATA* data);

// The result's complexity goes into an existing region, which may be one of the sources.
int CombineRgn(HRGN result, HRGN first, HRGN second, int mode);

// Regions are drawn in logical coordinates, but clip in device coordinates.
BOOL FillRgn(HDC dc, HRGN region, HBRUSH brush);
BOOL FrameRgn(HDC dc, HRGN region, HBRUSH brush, int width, int height);
BOOL PaintRgn(HDC dc, HRGN region);
BOOL InvertRgn(HDC dc, HRGN region);

// The context keeps a copy. A region of 0 takes the clip region away, which ExtSelectClipRgn allows with
// RGN_COPY.
int SelectClipRgn(HDC dc, HRGN region);
int ExtSelectClipRgn(HDC dc, HRGN region, int mode);
int IntersectClipRect(HDC dc, int left, int top, int right, int bottom);
int ExcludeClipRect(HDC dc, int left, int top, int right, int bottom);
int OffsetClipRgn(HDC dc, int dx, int dy);
// Logical coordinates, of what is really visible.
int GetClipBox(HDC dc, RECT* box);
