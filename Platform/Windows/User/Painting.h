// Drawing in windows: device contexts, what has to be drawn anew, and the look that all windows share.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Contexts of windows

// For the client area, or for a window of 0 the screen. It belongs to the window until ReleaseDC.
HDC GetDC(HWND window);
HDC GetWindowDC(HWND window); // the whole window with its frame
int ReleaseDC(HWND window, HDC dc);
HWND WindowFromDC(HDC dc);

// ---- What has to be drawn anew. WM_PAINT comes when there is nothing else to do, or with UpdateWindow at
// once.

struct PAINTSTRUCT {
    HDC hdc;
    BOOL fErase; // the background wasn't drawn
    RECT rcPaint;
    BOOL fRestore, fIncUpdate;
    BYTE rgbReserved[32];
};
// The context shows only what was invalid, and that is valid from here on. First the background is drawn
// (WM_ERASEBKGND) where it was asked for.
HDC BeginPaint(HWND window, PAINTSTRUCT* paint);
BOOL EndPaint(HWND window, const PAINTSTRUCT* paint);

// No rectangle or region stands for all; a window of 0 for all windows.
BOOL InvalidateRect(HWND window, const RECT* rectangle, BOOL erase);
BOOL InvalidateRgn(HWND window, HRGN region, BOOL erase);
BOOL ValidateRect(HWND window, const RECT* rectangle);
BOOL GetUpdateRect(HWND window, RECT* rectangle, BOOL erase);
BOOL UpdateWindow(HWND window);
enum : UINT {
    RDW_INVALIDATE = 1,
    RDW_INTERNALPAINT = 2,
    RDW_ERASE = 4,
    RDW_VALIDATE = 8,
    RDW_NOERASE = 0x20,
    RDW_NOCHILDREN = 0x40,
    RDW_ALLCHILDREN = 0x80,
    RDW_UPDATENOW = 0x100,
    RDW_ERASENOW = 0x200,
    RDW_FRAME = 0x400,
};
BOOL RedrawWindow(HWND window, const RECT* rectangle, HRGN region, UINT flags);

// ---- Colours and measures

enum {
    COLOR_SCROLLBAR,
    COLOR_BACKGROUND,
    COLOR_ACTIVECAPTION,
    COLOR_INACTIVECAPTION,
    COLOR_MENU,
    COLOR_WINDOW,
    COLOR_WINDOWFRAME,
    COLOR_MENUTEXT,
    COLOR_WINDOWTEXT,
    COLOR_CAPTIONTEXT,
    COLOR_ACTIVEBORDER,
    COLOR_INACTIVEBORDER,
    COLOR_APPWORKSPACE,
    COLOR_HIGHLIGHT,
    COLOR_HIGHLIGHTTEXT,
    COLOR_BTNFACE,
    COLOR_BTNSHADOW,
    COLOR_GRAYTEXT,
    COLOR_BTNTEXT,
    COLOR_INACTIVECAPTIONTEXT,
    COLOR_BTNHIGHLIGHT,
    COLOR_3DDKSHADOW,
    COLOR_3DLIGHT,
    COLOR_INFOTEXT,
    COLOR_INFOBK,
    COLOR_3DFACE = COLOR_BTNFACE,
    COLOR_3DSHADOW = COLOR_BTNSHADOW,
    COLOR_3DHIGHLIGHT = COLOR_BTNHIGHLIGHT,
};
COLORREF GetSysColor(int color);
HBRUSH GetSysColorBrush(int color); // never deleted

enum {
    SM_CXSCREEN,
    SM_CYSCREEN,
    SM_CXVSCROLL,
    SM_CYHSCROLL,
    SM_CYCAPTION,
    SM_CXBORDER,
    SM_CYBORDER,
    SM_CXDLGFRAME,
    SM_CYDLGFRAME,
    SM_CYVTHUMB,
    SM_CXHTHUMB,
    SM_CXICON,
    SM_CYICON,
    SM_CXCURSOR,
    SM_CYCURSOR,
    SM_CYMENU,
    SM_CXFULLSCREEN,
    SM_CYFULLSCREEN,
    SM_MOUSEPRESENT = 19,
    SM_CYVSCROLL,
    SM_CXHSCROLL,
    SM_SWAPBUTTON = 23,
    SM_CXFRAME = 32,
    SM_CYFRAME,
    SM_CXDOUBLECLK = 36,
    SM_CYDOUBLECLK,
    SM_CMOUSEBUTTONS = 43,
    SM_CXEDGE = 45,
    SM_CYEDGE,
    SM_CXSMICON = 49,
    SM_CYSMICON,
    SM_CYSMCAPTION,
    SM_CXMENUCHECK = 71,
    SM_CYMENUCHECK,
};
int GetSystemMetrics(int index);

// ---- Parts of the common look

enum : UINT { // the edge's outer and inner line
    BDR_RAISEDOUTER = 1,
    BDR_SUNKENOUTER = 2,
    BDR_RAISEDINNER = 4,
    BDR_SUNKENINNER = 8,
    EDGE_RAISED = BDR_RAISEDOUTER | BDR_RAISEDINNER,
    EDGE_SUNKEN = BDR_SUNKENOUTER | BDR_SUNKENINNER,
    EDGE_ETCHED = BDR_SUNKENOUTER | BDR_RAISEDINNER,
    EDGE_BUMP = BDR_RAISEDOUTER | BDR_SUNKENINNER,
};
enum : UINT {
    BF_LEFT = 1,
    BF_TOP = 2,
    BF_RIGHT = 4,
    BF_BOTTOM = 8,
    BF_RECT = 15,
    BF_MIDDLE = 0x800,  // fills the inside
    BF_SOFT = 0x1000,   // as push buttons have it
    BF_ADJUST = 0x2000, // the rectangle becomes what is left inside
    BF_FLAT = 0x4000,
    BF_MONO = 0x8000,
};
BOOL DrawEdge(HDC dc, RECT* rectangle, UINT edge, UINT flags);

enum : UINT { DFC_CAPTION = 1, DFC_MENU, DFC_SCROLL, DFC_BUTTON };
enum : UINT {
    DFCS_CAPTIONCLOSE = 0,
    DFCS_MENUARROW = 0,
    DFCS_MENUCHECK = 1,
    DFCS_MENUBULLET = 2,
    DFCS_SCROLLUP = 0,
    DFCS_SCROLLDOWN = 1,
    DFCS_SCROLLLEFT = 2,
    DFCS_SCROLLRIGHT = 3,
    DFCS_SCROLLCOMBOBOX = 5,
    DFCS_BUTTONCHECK = 0,
    DFCS_BUTTONRADIO = 4,
    DFCS_BUTTON3STATE = 8,
    DFCS_BUTTONPUSH = 0x10,
    DFCS_INACTIVE = 0x100,
    DFCS_PUSHED = 0x200,
    DFCS_CHECKED = 0x400,
    DFCS_FLAT = 0x4000,
};
BOOL DrawFrameControl(HDC dc, RECT* rectangle, UINT kind, UINT state);
BOOL DrawFocusRect(HDC dc, const RECT* rectangle); // drawing it twice restores what was there

// ---- Rectangles

BOOL SetRect(RECT* rectangle, int left, int top, int right, int bottom);
BOOL SetRectEmpty(RECT* rectangle);
BOOL CopyRect(RECT* copy, const RECT* rectangle);
BOOL IsRectEmpty(const RECT* rectangle);
BOOL EqualRect(const RECT* first, const RECT* second);
BOOL PtInRect(const RECT* rectangle, POINT point); // not on the right and bottom edges
BOOL OffsetRect(RECT* rectangle, int dx, int dy);
BOOL InflateRect(RECT* rectangle, int dx, int dy);
// Answer whether anything is left; the result may be one of the two.
BOOL IntersectRect(RECT* result, const RECT* first, const RECT* second);
BOOL UnionRect(RECT* result, const RECT* first, const RECT* second);
