// Bitmaps, copying between contexts, pictures in device-independent form (DIB), and palettes.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Records

struct BITMAP {
    LONG bmType, bmWidth, bmHeight;
    LONG bmWidthBytes; // a row's length, a multiple of 2
    WORD bmPlanes, bmBitsPixel;
    void* bmBits; // null for a bitmap whose bits the program can't reach
};

enum { BI_RGB, BI_RLE8, BI_RLE4, BI_BITFIELDS };
struct RGBQUAD {
    BYTE rgbBlue, rgbGreen, rgbRed, rgbReserved;
};
struct BITMAPCOREHEADER {
    DWORD bcSize;
    WORD bcWidth, bcHeight, bcPlanes, bcBitCount;
};
struct BITMAPINFOHEADER {
    DWORD biSize;
    LONG biWidth;
    LONG biHeight; // below 0 when the rows go from top to bottom
    WORD biPlanes, biBitCount;
    DWORD biCompression, biSizeImage;
    LONG biXPelsPerMeter, biYPelsPerMeter;
    DWORD biClrUsed, biClrImportant;
};
struct BITMAPINFO {
    BITMAPINFOHEADER bmiHeader;
    RGBQUAD bmiColors[1];
};
static_assert(sizeof(BITMAPINFOHEADER) == 40);

// ---- Bitmaps

// The bits, when given, are rows from the top, each a multiple of 2 bytes. In a monochrome bitmap 1 is white.
HBITMAP CreateBitmap(int width, int height, UINT planes, UINT bitsPerPixel, const void* bits);
// Like the bitmap selected into the context: monochrome for a fresh memory context.
HBITMAP CreateCompatibleBitmap(HDC dc, int width, int height);
LONG SetBitmapBits(HBITMAP bitmap, DWORD size, const void* bits);

// ---- Device-independent pictures. Rows are multiples of 4 bytes.

enum { DIB_RGB_COLORS, DIB_PAL_COLORS }; // the colour table holds colours, or WORD places in the palette

// A bitmap whose bits the program reads and writes at *bits. They go with the bitmap.
HBITMAP CreateDIBSection(HDC dc, const BITMAPINFO* info, UINT colorUse, void** bits, HANDLE section,
                         DWORD offset);
UINT SetDIBColorTable(HDC dc, UINT start, UINT count, const RGBQUAD* colors);
// The source is measured from the picture's lower left corner. Answers the rows read.
int StretchDIBits(HDC dc, int x, int y, int width, int height, int xFrom, int yFrom, int widthFrom,
                  int heightFrom, const void* bits, const BITMAPINFO* info, UINT colorUse, DWORD operation);
int SetDIBitsToDevice(HDC dc, int x, int y, DWORD width, DWORD height, int xFrom, int yFrom, UINT startRow,
                      UINT rows, const void* bits, const BITMAPINFO* info, UINT colorUse);

// ---- Copying. An operation's third byte tells how brush, source and destination make the new pixel.

enum : DWORD {
    SRCCOPY = 0xCC0020,
    SRCPAINT = 0xEE0086,
    SRCAND = 0x8800C6,
    SRCINVERT = 0x660046,
    SRCERASE = 0x440328,
    NOTSRCCOPY = 0x330008,
    NOTSRCERASE = 0x1100A6,
    MERGECOPY = 0xC000CA,
    MERGEPAINT = 0xBB0226,
    PATCOPY = 0xF00021,
    PATPAINT = 0xFB0A09,
    PATINVERT = 0x5A0049,
    DSTINVERT = 0x550009,
    BLACKNESS = 0x000042,
    WHITENESS = 0xFF0062,
};

// From a monochrome bitmap, bits of 0 take the destination's text colour and bits of 1 its background colour;
// into one, pixels of the source's background colour become 1.
BOOL BitBlt(HDC dc, int x, int y, int width, int height, HDC source, int xFrom, int yFrom, DWORD operation);
// Negative sizes mirror.
BOOL StretchBlt(HDC dc, int x, int y, int width, int height, HDC source, int xFrom, int yFrom, int widthFrom,
                int heightFrom, DWORD operation);
BOOL PatBlt(HDC dc, int x, int y, int width, int height, DWORD operation);

// ---- Palettes

struct PALETTEENTRY {
    BYTE peRed, peGreen, peBlue, peFlags;
};
struct LOGPALETTE {
    WORD palVersion; // 0x300
    WORD palNumEntries;
    PALETTEENTRY palPalEntry[1];
};
HPALETTE CreatePalette(const LOGPALETTE* palette);
HPALETTE SelectPalette(HDC dc, HPALETTE palette, BOOL background);
UINT RealizePalette(HDC dc);
