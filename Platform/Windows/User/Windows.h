// Window classes and windows: making, placing and finding them, and what they keep.
//
// A window belongs to a class, whose procedure gets its messages. A child lies in its parent's client area
// and is placed there; the others lie on the screen, each in front of the window that owns it. Siblings are
// in an order from the front to the back.
#pragma once

#include "Platform/Windows/Types.h"

// ---- Classes

using WNDPROC = LRESULT (*)(HWND window, UINT message, WPARAM wParam, LPARAM lParam);

constexpr int CS_VREDRAW = 1; // all is drawn anew when the height or width changes
constexpr int CS_HREDRAW = 2;
constexpr int CS_DBLCLKS = 8; // wants double clicks
constexpr int CS_OWNDC = 0x20, CS_SAVEBITS = 0x800, CS_GLOBALCLASS = 0x4000;
struct WNDCLASSA {
    UINT style;
    WNDPROC lpfnWndProc;
    int cbClsExtra, cbWndExtra; // bytes of its own that each window has, all 0 at first
    HINSTANCE hInstance;
    HICON hIcon;
    HCURSOR hCursor;
    HBRUSH hbrBackground; // or a system colour: HBRUSH(COLOR_BTNFACE + 1)
    const char* lpszMenuName;
    const char* lpszClassName;
};
// Answers 0 when the name is taken. Class names have no case.
ATOM RegisterClassA(const WNDCLASSA* windowClass);
BOOL GetClassInfoA(HINSTANCE instance, const char* name, WNDCLASSA* windowClass);
int GetClassNameA(HWND window, char* name, int size);

// ---- Making and ending windows

constexpr DWORD WS_POPUP = 0x80000000;
// styles, with WS_POPUP
constexpr int WS_OVERLAPPED = 0, WS_CHILD = 0x40000000, WS_VISIBLE = 0x10000000, WS_DISABLED = 0x8000000,
              WS_CLIPSIBLINGS = 0x4000000, WS_CLIPCHILDREN = 0x2000000, WS_CAPTION = 0xC00000,
              WS_BORDER = 0x800000, WS_DLGFRAME = 0x400000, WS_VSCROLL = 0x200000, WS_HSCROLL = 0x100000,
              WS_SYSMENU = 0x80000, WS_THICKFRAME = 0x40000;
constexpr int WS_GROUP = 0x20000; // the first control of a group, which the arrow keys go through
constexpr int WS_TABSTOP = 0x10000, WS_MINIMIZEBOX = 0x20000, WS_MAXIMIZEBOX = 0x10000,
              WS_OVERLAPPEDWINDOW = WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_MINIMIZEBOX | WS_MAXIMIZEBOX;
constexpr int WS_EX_DLGMODALFRAME = 1, WS_EX_NOPARENTNOTIFY = 4, WS_EX_TOPMOST = 8, WS_EX_TOOLWINDOW = 0x80;
constexpr int WS_EX_CLIENTEDGE = 0x200;      // a sunken edge
constexpr int WS_EX_CONTROLPARENT = 0x10000; // the Tab key goes through its children too
constexpr int WS_EX_STATICEDGE = 0x20000;
constexpr int CW_USEDEFAULT = int(0x80000000);
struct CREATESTRUCTA { // WM_CREATE and WM_NCCREATE come with its address
    void* lpCreateParams;
    HINSTANCE hInstance;
    HMENU hMenu;
    HWND hwndParent;
    int cy, cx, y, x;
    LONG style;
    const char *lpszName, *lpszClass;
    DWORD dwExStyle;
};
// A child has its number in place of the menu: HMENU(100). Answers 0 when its procedure refuses WM_CREATE
// with -1.
HWND CreateWindowExA(DWORD extendedStyle, const char* className, const char* text, DWORD style, int x, int y,
                     int width, int height, HWND parent, HMENU menuOrId, HINSTANCE instance, void* parameter);
BOOL DestroyWindow(HWND window);
BOOL IsWindow(HWND window);

// What every window does with a message that its own procedure has no use for.
LRESULT DefWindowProcA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
LRESULT CallWindowProcA(WNDPROC procedure, HWND window, UINT message, WPARAM wParam, LPARAM lParam);

// ---- Showing and placing

constexpr int SW_HIDE = 0, SW_SHOWNORMAL = 1, SW_SHOWNOACTIVATE = 4, SW_SHOW = 5, SW_SHOWNA = 8,
              SW_RESTORE = 9;
// Answers whether it was visible before.
BOOL ShowWindow(HWND window, int how);
BOOL IsWindowVisible(HWND window); // its parents too
// Answers whether it was disabled before.
BOOL EnableWindow(HWND window, BOOL enable);
BOOL IsWindowEnabled(HWND window);

constexpr int SWP_NOSIZE = 1, SWP_NOMOVE = 2, SWP_NOZORDER = 4, SWP_NOREDRAW = 8, SWP_NOACTIVATE = 0x10,
              SWP_FRAMECHANGED = 0x20, SWP_SHOWWINDOW = 0x40, SWP_HIDEWINDOW = 0x80,
              SWP_NOSENDCHANGING = 0x400;
constexpr HWND HWND_TOP{};
constexpr HWND HWND_BOTTOM{1};
constexpr HWND HWND_TOPMOST{0xFFFFFFFF};
constexpr HWND HWND_NOTOPMOST{0xFFFFFFFE};
struct WINDOWPOS { // WM_WINDOWPOSCHANGING and WM_WINDOWPOSCHANGED come with its address
    HWND hwnd, hwndInsertAfter;
    int x, y, cx, cy;
    UINT flags;
};
BOOL SetWindowPos(HWND window, HWND behind, int x, int y, int width, int height, UINT flags);
BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL redraw);
BOOL BringWindowToTop(HWND window);

BOOL GetWindowRect(HWND window, RECT* rectangle); // on the screen
BOOL GetClientRect(HWND window, RECT* rectangle);
// Makes a client area's rectangle that of the whole window.
BOOL AdjustWindowRectEx(RECT* rectangle, DWORD style, BOOL menu, DWORD extendedStyle);
BOOL ClientToScreen(HWND window, POINT* point);
BOOL ScreenToClient(HWND window, POINT* point);
// A window of 0 is the screen. A rectangle is two points.
int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count);

// ---- Finding

HWND GetDesktopWindow();
// The parent of a child, the owner of another window, or 0.
HWND GetParent(HWND window);
HWND SetParent(HWND window, HWND parent);
constexpr int GW_HWNDFIRST = 0, GW_HWNDLAST = 1, GW_HWNDNEXT = 2, GW_HWNDPREV = 3, GW_OWNER = 4, GW_CHILD = 5;
HWND GetWindow(HWND window, UINT relation);
constexpr int GA_PARENT = 1, GA_ROOT = 2, GA_ROOTOWNER = 3;
HWND GetAncestor(HWND window, UINT which);
BOOL IsChild(HWND parent, HWND window); // at any depth
HWND WindowFromPoint(POINT screenPoint);
HWND ChildWindowFromPoint(HWND parent, POINT clientPoint);

// ---- What a window keeps

BOOL SetWindowTextA(HWND window, const char* text);
int GetWindowTextA(HWND window, char* text, int size);
int GetWindowTextLengthA(HWND window);

// Places in a window's own bytes count from 0; these are below them.
constexpr int GWL_WNDPROC = -4; // the Ptr forms only
constexpr int GWL_HINSTANCE = -6;
constexpr int GWL_HWNDPARENT = -8; // also changes the owner
constexpr int GWL_ID = -12, GWL_STYLE = -16, GWL_EXSTYLE = -20, GWL_USERDATA = -21,
              GWLP_WNDPROC = GWL_WNDPROC, GWLP_HINSTANCE = GWL_HINSTANCE, GWLP_HWNDPARENT = GWL_HWNDPARENT,
              GWLP_ID = GWL_ID, GWLP_USERDATA = GWL_USERDATA;
// The Ptr forms keep a native address. The setters answer the old value.
LONG GetWindowLongA(HWND window, int index);
LONG SetWindowLongA(HWND window, int index, LONG value);
intptr_t GetWindowLongPtrA(HWND window, int index);
intptr_t SetWindowLongPtrA(HWND window, int index, intptr_t value);

BOOL SetPropA(HWND window, const char* name, HANDLE value);
HANDLE GetPropA(HWND window, const char* name);

// ---- Scroll bars at a window's edges

constexpr int SB_HORZ = 0, SB_VERT = 1;
constexpr int SIF_RANGE = 1, SIF_PAGE = 2, SIF_POS = 4, SIF_DISABLENOSCROLL = 8, SIF_ALL = 0x17;
struct SCROLLINFO {
    UINT cbSize, fMask;
    int nMin, nMax;
    UINT nPage;
    int nPos, nTrackPos;
};
// the low word of WM_HSCROLL's and WM_VSCROLL's wParam
constexpr int SB_LINEUP = 0, SB_LINELEFT = SB_LINEUP, SB_LINEDOWN = 1, SB_LINERIGHT = SB_LINEDOWN,
              SB_PAGEUP = 2, SB_PAGELEFT = SB_PAGEUP, SB_PAGEDOWN = 3, SB_PAGERIGHT = SB_PAGEDOWN,
              SB_THUMBPOSITION = 4, SB_THUMBTRACK = 5, SB_TOP = 6, SB_LEFT = SB_TOP, SB_BOTTOM = 7,
              SB_RIGHT = SB_BOTTOM, SB_ENDSCROLL = 8;
// An edge's bar is hidden while there is nothing to scroll, unless SIF_DISABLENOSCROLL is given. Answers the
// position.
int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw);
BOOL ShowScrollBar(HWND window, int bar, BOOL show);
