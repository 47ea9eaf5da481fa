// Device contexts: what is selected into them, colours and modes, and their coordinates.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Contexts

// A context with a monochrome bitmap of one pixel, until another bitmap is selected. It doesn't matter which
// context is given, or whether one is.
HDC CreateCompatibleDC(HDC dc);
// "DISPLAY" gives a context that knows the screen's measures and fonts; what it draws is seen nowhere.
HDC CreateDCA(const char* driver, const char* device, const char* output, const void* settings);
BOOL DeleteDC(HDC dc);

// Answers the number of the saved state, from 1. RestoreDC takes such a number, or -1 for the latest state,
// and drops it and those saved after it.
int SaveDC(HDC dc);
BOOL RestoreDC(HDC dc, int saved);

BOOL GdiFlush();

// ---- Objects

enum { // kinds of objects
    OBJ_PEN = 1,
    OBJ_BRUSH,
    OBJ_DC,
    OBJ_METADC,
    OBJ_PAL,
    OBJ_FONT,
    OBJ_BITMAP,
    OBJ_REGION,
    OBJ_METAFILE,
    OBJ_MEMDC,
    OBJ_EXTPEN,
    OBJ_ENHMETADC,
    OBJ_ENHMETAFILE,
};
enum { // objects that always exist and are never deleted
    WHITE_BRUSH,
    LTGRAY_BRUSH,
    GRAY_BRUSH,
    DKGRAY_BRUSH,
    BLACK_BRUSH,
    NULL_BRUSH,
    HOLLOW_BRUSH = NULL_BRUSH,
    WHITE_PEN,
    BLACK_PEN,
    NULL_PEN,
    OEM_FIXED_FONT = 10,
    ANSI_FIXED_FONT,
    ANSI_VAR_FONT,
    SYSTEM_FONT,
    DEVICE_DEFAULT_FONT,
    DEFAULT_PALETTE,
    SYSTEM_FIXED_FONT,
    DEFAULT_GUI_FONT,
};
HGDIOBJ GetStockObject(int object);

// Answers the object of the same kind that was selected before. A region becomes the clip region (a copy of
// it), and the answer's number is its complexity. A bitmap can be selected into one context at a time.
HGDIOBJ SelectObject(HDC dc, HGDIOBJ object);
HGDIOBJ GetCurrentObject(HDC dc, UINT kind);
// The kind of an object or a context; 0 when there is none.
DWORD GetObjectType(HANDLE object);
// Writes the object's record (LOGPEN, LOGBRUSH, LOGFONTA or BITMAP; a WORD with the number of colours of a
// palette), cut to size; answers the bytes written, or those needed when there is no record.
int GetObjectA(HGDIOBJ object, int size, void* record);
BOOL DeleteObject(HGDIOBJ object);

// ---- Colours and modes; the setters answer the old value

constexpr COLORREF CLR_INVALID = 0xFFFFFFFF;
COLORREF SetTextColor(HDC dc, COLORREF color);
COLORREF GetTextColor(HDC dc);
COLORREF SetBkColor(HDC dc, COLORREF color);

enum { TRANSPARENT = 1, OPAQUE };
int SetBkMode(HDC dc, int mode);

enum { // how a pen or brush (P) and what is there (D) make the new pixel
    R2_BLACK = 1,
    R2_NOTMERGEPEN,
    R2_MASKNOTPEN,
    R2_NOTCOPYPEN,
    R2_MASKPENNOT,
    R2_NOT,
    R2_XORPEN,
    R2_NOTMASKPEN,
    R2_MASKPEN,
    R2_NOTXORPEN,
    R2_NOP,
    R2_MERGENOTPEN,
    R2_COPYPEN,
    R2_MERGEPENNOT,
    R2_MERGEPEN,
    R2_WHITE,
};
int SetROP2(HDC dc, int mode);
int GetROP2(HDC dc);

enum { ALTERNATE = 1, WINDING };
int SetPolyFillMode(HDC dc, int mode);

enum { BLACKONWHITE = 1, WHITEONBLACK, COLORONCOLOR, HALFTONE };
int SetStretchBltMode(HDC dc, int mode);

// ---- Coordinates

struct XFORM { // x' = x * eM11 + y * eM21 + eDx, y' = x * eM12 + y * eM22 + eDy
    float eM11, eM12, eM21, eM22, eDx, eDy;
};

enum {
    MM_TEXT = 1,  // one unit is one pixel, y goes down
    MM_LOMETRIC,  // 0.1 mm; here and in the next four y goes up
    MM_HIMETRIC,  // 0.01 mm
    MM_LOENGLISH, // 0.01 inch
    MM_HIENGLISH, // 0.001 inch
    MM_TWIPS,     // 1/1440 inch
    MM_ISOTROPIC, // by the window and viewport extents, both axes alike
    MM_ANISOTROPIC,
};
int SetMapMode(HDC dc, int mode);
BOOL SetWindowOrgEx(HDC dc, int x, int y, POINT* old);
BOOL GetWindowOrgEx(HDC dc, POINT* origin);
BOOL OffsetWindowOrgEx(HDC dc, int dx, int dy, POINT* old);
BOOL SetWindowExtEx(HDC dc, int width, int height, SIZE* old);
BOOL ScaleWindowExtEx(HDC dc, int xTimes, int xBy, int yTimes, int yBy, SIZE* old);
BOOL SetViewportOrgEx(HDC dc, int x, int y, POINT* old);
BOOL GetViewportOrgEx(HDC dc, POINT* origin);
BOOL OffsetViewportOrgEx(HDC dc, int dx, int dy, POINT* old);
BOOL SetViewportExtEx(HDC dc, int width, int height, SIZE* old);
BOOL ScaleViewportExtEx(HDC dc, int xTimes, int xBy, int yTimes, int yBy, SIZE* old);

// A world transform works in the mode GM_ADVANCED only, in which the right and bottom edges of shapes are
// drawn too.
enum { GM_COMPATIBLE = 1, GM_ADVANCED };
int SetGraphicsMode(HDC dc, int mode);
enum { MWT_IDENTITY = 1, MWT_LEFTMULTIPLY, MWT_RIGHTMULTIPLY };
BOOL ModifyWorldTransform(HDC dc, const XFORM* transform, DWORD how);

BOOL LPtoDP(HDC dc, POINT* points, int count);
BOOL DPtoLP(HDC dc, POINT* points, int count);
