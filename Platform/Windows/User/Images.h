// Cursors, icons and bitmaps, from a module's resources or made by the program.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Cursors and icons

// The system's own, with an instance of 0.
inline const char* const IDC_ARROW = MAKEINTRESOURCEA(32512);
inline const char* const IDC_IBEAM = MAKEINTRESOURCEA(32513);
inline const char* const IDC_WAIT = MAKEINTRESOURCEA(32514);
inline const char* const IDC_CROSS = MAKEINTRESOURCEA(32515);
inline const char* const IDC_UPARROW = MAKEINTRESOURCEA(32516);
inline const char* const IDC_SIZENWSE = MAKEINTRESOURCEA(32642);
inline const char* const IDC_SIZENESW = MAKEINTRESOURCEA(32643);
inline const char* const IDC_SIZEWE = MAKEINTRESOURCEA(32644);
inline const char* const IDC_SIZENS = MAKEINTRESOURCEA(32645);
inline const char* const IDC_SIZEALL = MAKEINTRESOURCEA(32646);
inline const char* const IDC_NO = MAKEINTRESOURCEA(32648);
inline const char* const IDI_APPLICATION = MAKEINTRESOURCEA(32512);
inline const char* const IDI_HAND = MAKEINTRESOURCEA(32513);
inline const char* const IDI_QUESTION = MAKEINTRESOURCEA(32514);
inline const char* const IDI_EXCLAMATION = MAKEINTRESOURCEA(32515);
inline const char* const IDI_ASTERISK = MAKEINTRESOURCEA(32516);

// The same resource always gives the same handle, and needs no freeing. 0 when there is none.
HCURSOR LoadCursorA(HINSTANCE instance, const char* name);
HICON LoadIconA(HINSTANCE instance, const char* name);

// Two masks of one bit a pixel, rows a multiple of 2 bytes: AND 0 with XOR 0 is black and with 1 white, AND 1
// leaves the screen (0) or inverts it (1).
HCURSOR CreateCursor(HINSTANCE instance, int xHotSpot, int yHotSpot, int width, int height,
                     const void* andMask, const void* xorMask);
BOOL DestroyCursor(HCURSOR cursor);
BOOL DestroyIcon(HICON icon);

BOOL DrawIcon(HDC dc, int x, int y, HICON icon);
constexpr int DI_MASK = 1, DI_IMAGE = 2, DI_NORMAL = 3;
BOOL DrawIconEx(HDC dc, int x, int y, HICON icon, int width, int height, UINT step, HBRUSH background,
                UINT flags);

// The one that the mouse shows now; both answer the one before.
HCURSOR SetCursor(HCURSOR cursor);
HCURSOR GetCursor();

// ---- Bitmaps

HBITMAP LoadBitmapA(HINSTANCE instance, const char* name);
constexpr int IMAGE_BITMAP = 0, IMAGE_ICON = 1, IMAGE_CURSOR = 2;
constexpr int LR_DEFAULTCOLOR = 0;
constexpr int LR_LOADMAP3DCOLORS = 0x1000; // three greys become the colours of buttons
constexpr int LR_SHARED = 0x8000;          // no difference here
// The size is the resource's own.
HANDLE LoadImageA(HINSTANCE instance, const char* name, UINT kind, int width, int height, UINT flags);

struct COLORMAP {
    COLORREF from, to;
};
// A bitmap resource with some colours replaced; without a map the greys and black of a tool bar's picture.
HBITMAP CreateMappedBitmap(HINSTANCE instance, intptr_t bitmap, UINT flags, COLORMAP* map, int count);
