// Drawing in windows: device contexts, what has to be drawn anew, and the look that all windows share.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Contexts of windows

// For the client area, or for a window of 0 the screen. It belongs to the window until ReleaseDC.
HDC GetDC(HWND window);
HDC GetWindowDC(HWND window); // the whole window with its frame
int ReleaseDC(HWND window, HDC dc);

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
BOOL GetUpdateRect(HWND window, RECT* rectangle, BOOL erase);
BOOL UpdateWindow(HWND window);
constexpr int RDW_INVALIDATE = 1, RDW_ERASE = 4, RDW_VALIDATE = 8, RDW_NOCHILDREN = 0x40,
              RDW_ALLCHILDREN = 0x80, RDW_UPDATENOW = 0x100, RDW_ERASENOW = 0x200, RDW_FRAME = 0x400;
BOOL RedrawWindow(HWND window, const RECT* rectangle, HRGN region, UINT flags);

// ---- Colours and measures

constexpr int COLOR_SCROLLBAR = 0, COLOR_BACKGROUND = 1, COLOR_ACTIVECAPTION = 2, COLOR_INACTIVECAPTION = 3,
              COLOR_MENU = 4, COLOR_WINDOW = 5, COLOR_WINDOWFRAME = 6, COLOR_MENUTEXT = 7,
              COLOR_WINDOWTEXT = 8, COLOR_CAPTIONTEXT = 9, COLOR_ACTIVEBORDER = 10, COLOR_INACTIVEBORDER = 11,
              COLOR_APPWORKSPACE = 12, COLOR_HIGHLIGHT = 13, COLOR_HIGHLIGHTTEXT = 14, COLOR_BTNFACE = 15,
              COLOR_BTNSHADOW = 16, COLOR_GRAYTEXT = 17, COLOR_BTNTEXT = 18, COLOR_INACTIVECAPTIONTEXT = 19,
              COLOR_BTNHIGHLIGHT = 20, COLOR_3DDKSHADOW = 21, COLOR_3DLIGHT = 22, COLOR_INFOTEXT = 23,
              COLOR_INFOBK = 24, COLOR_3DFACE = COLOR_BTNFACE, COLOR_3DSHADOW = COLOR_BTNSHADOW,
              COLOR_3DHIGHLIGHT = COLOR_BTNHIGHLIGHT;
COLORREF GetSysColor(int color);
HBRUSH GetSysColorBrush(int color); // never deleted

constexpr int SM_CXSCREEN = 0, SM_CYSCREEN = 1, SM_CXVSCROLL = 2, SM_CYHSCROLL = 3, SM_CYCAPTION = 4,
              SM_CXBORDER = 5, SM_CYBORDER = 6, SM_CXDLGFRAME = 7, SM_CYDLGFRAME = 8, SM_CYVTHUMB = 9,
              SM_CXHTHUMB = 10, SM_CXICON = 11, SM_CYICON = 12, SM_CXCURSOR = 13, SM_CYCURSOR = 14,
              SM_CYMENU = 15, SM_CXFULLSCREEN = 16, SM_CYFULLSCREEN = 17, SM_MOUSEPRESENT = 19,
              SM_CYVSCROLL = 20, SM_CXHSCROLL = 21, SM_CXFRAME = 32, SM_CYFRAME = 33, SM_CXDOUBLECLK = 36,
              SM_CYDOUBLECLK = 37, SM_CMOUSEBUTTONS = 43, SM_CXEDGE = 45, SM_CYEDGE = 46, SM_CXSMICON = 49,
              SM_CYSMICON = 50, SM_CYSMCAPTION = 51, SM_CXMENUCHECK = 71, SM_CYMENUCHECK = 72;
int GetSystemMetrics(int index);

// ---- Parts of the common look

// the edge's outer and inner line
constexpr int BDR_RAISEDOUTER = 1, BDR_SUNKENOUTER = 2, BDR_RAISEDINNER = 4, BDR_SUNKENINNER = 8,
              EDGE_RAISED = BDR_RAISEDOUTER | BDR_RAISEDINNER,
              EDGE_SUNKEN = BDR_SUNKENOUTER | BDR_SUNKENINNER,
              EDGE_ETCHED = BDR_SUNKENOUTER | BDR_RAISEDINNER, EDGE_BUMP = BDR_RAISEDOUTER | BDR_SUNKENINNER;
constexpr int BF_LEFT = 1, BF_TOP = 2, BF_RIGHT = 4, BF_BOTTOM = 8, BF_RECT = 15;
constexpr int BF_MIDDLE = 0x800;  // fills the inside
constexpr int BF_SOFT = 0x1000;   // as push buttons have it
constexpr int BF_ADJUST = 0x2000; // the rectangle becomes what is left inside
constexpr int BF_FLAT = 0x4000, BF_MONO = 0x8000;
BOOL DrawEdge(HDC dc, RECT* rectangle, UINT edge, UINT flags);

constexpr int DFC_CAPTION = 1, DFC_MENU = 2, DFC_SCROLL = 3, DFC_BUTTON = 4;
constexpr int DFCS_CAPTIONCLOSE = 0, DFCS_MENUARROW = 0, DFCS_MENUCHECK = 1, DFCS_MENUBULLET = 2,
              DFCS_SCROLLUP = 0, DFCS_SCROLLDOWN = 1, DFCS_SCROLLLEFT = 2, DFCS_SCROLLRIGHT = 3,
              DFCS_SCROLLCOMBOBOX = 5, DFCS_BUTTONCHECK = 0, DFCS_BUTTONRADIO = 4, DFCS_BUTTON3STATE = 8,
              DFCS_BUTTONPUSH = 0x10, DFCS_INACTIVE = 0x100, DFCS_PUSHED = 0x200, DFCS_CHECKED = 0x400,
              DFCS_FLAT = 0x4000;
BOOL DrawFrameControl(HDC dc, RECT* rectangle, UINT kind, UINT state);
BOOL DrawFocusRect(HDC dc, const RECT* rectangle); // drawing it twice restores what was there

// ---- Rectangles

BOOL SetRect(RECT* rectangle, int left, int top, int right, int bottom);
BOOL IsRectEmpty(const RECT* rectangle);
BOOL EqualRect(const RECT* first, const RECT* second);
BOOL PtInRect(const RECT* rectangle, POINT point); // not on the right and bottom edges
BOOL OffsetRect(RECT* rectangle, int dx, int dy);
BOOL InflateRect(RECT* rectangle, int dx, int dy);
// Answer whether anything is left; the result may be one of the two.
BOOL IntersectRect(RECT* result, const RECT* first, const RECT* second);
BOOL UnionRect(RECT* result, const RECT* first, const RECT* second);
