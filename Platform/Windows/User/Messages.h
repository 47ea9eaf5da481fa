// Messages, and where they come from: the queue, timers, the mouse and the keyboard.
#pragma once

#include "Platform/Windows/Types.h"

constexpr int WM_NULL = 0, WM_CREATE = 0x1, WM_DESTROY = 0x2, WM_MOVE = 0x3, WM_SIZE = 0x5, WM_ACTIVATE = 0x6,
              WM_SETFOCUS = 0x7, WM_KILLFOCUS = 0x8, WM_ENABLE = 0xA, WM_SETTEXT = 0xC, WM_GETTEXT = 0xD,
              WM_GETTEXTLENGTH = 0xE, WM_PAINT = 0xF, WM_CLOSE = 0x10, WM_QUIT = 0x12, WM_ERASEBKGND = 0x14,
              WM_SHOWWINDOW = 0x18, WM_SETCURSOR = 0x20, WM_MOUSEACTIVATE = 0x21, WM_DRAWITEM = 0x2B,
              WM_MEASUREITEM = 0x2C, WM_SETFONT = 0x30, WM_GETFONT = 0x31, WM_WINDOWPOSCHANGING = 0x46,
              WM_WINDOWPOSCHANGED = 0x47, WM_NOTIFY = 0x4E, WM_CONTEXTMENU = 0x7B, WM_NCCREATE = 0x81,
              WM_NCDESTROY = 0x82, WM_NCCALCSIZE = 0x83, WM_NCHITTEST = 0x84, WM_NCPAINT = 0x85,
              WM_NCACTIVATE = 0x86, WM_GETDLGCODE = 0x87, WM_NCMOUSEMOVE = 0xA0, WM_NCLBUTTONDOWN = 0xA1,
              WM_NCLBUTTONUP = 0xA2, WM_NCLBUTTONDBLCLK = 0xA3, WM_NCRBUTTONDOWN = 0xA4,
              WM_NCRBUTTONUP = 0xA5, WM_KEYFIRST = 0x100, WM_KEYDOWN = 0x100, WM_KEYUP = 0x101,
              WM_CHAR = 0x102, WM_SYSKEYDOWN = 0x104, WM_SYSKEYUP = 0x105, WM_SYSCHAR = 0x106,
              WM_KEYLAST = 0x108, WM_INITDIALOG = 0x110, WM_COMMAND = 0x111, WM_SYSCOMMAND = 0x112,
              WM_TIMER = 0x113, WM_HSCROLL = 0x114, WM_VSCROLL = 0x115, WM_INITMENU = 0x116,
              WM_INITMENUPOPUP = 0x117, WM_MENUSELECT = 0x11F, WM_CTLCOLORMSGBOX = 0x132,
              WM_CTLCOLOREDIT = 0x133, WM_CTLCOLORLISTBOX = 0x134, WM_CTLCOLORBTN = 0x135,
              WM_CTLCOLORDLG = 0x136, WM_CTLCOLORSCROLLBAR = 0x137, WM_CTLCOLORSTATIC = 0x138,
              WM_MOUSEFIRST = 0x200, WM_MOUSEMOVE = 0x200, WM_LBUTTONDOWN = 0x201, WM_LBUTTONUP = 0x202,
              WM_LBUTTONDBLCLK = 0x203, WM_RBUTTONDOWN = 0x204, WM_RBUTTONUP = 0x205,
              WM_RBUTTONDBLCLK = 0x206, WM_MBUTTONDOWN = 0x207, WM_MBUTTONUP = 0x208,
              WM_MBUTTONDBLCLK = 0x209, WM_MOUSELAST = 0x20A, WM_PARENTNOTIFY = 0x210,
              WM_ENTERMENULOOP = 0x211, WM_EXITMENULOOP = 0x212, WM_CAPTURECHANGED = 0x215, WM_CUT = 0x300,
              WM_COPY = 0x301, WM_PASTE = 0x302, WM_USER = 0x400, WM_APP = 0x8000;
constexpr int WA_INACTIVE = 0, WA_ACTIVE = 1; // WM_ACTIVATE's low word
constexpr int SIZE_RESTORED = 0;              // WM_SIZE's wParam
constexpr int MA_ACTIVATE = 1, MA_ACTIVATEANDEAT = 2, MA_NOACTIVATE = 3,
              MA_NOACTIVATEANDEAT = 4; // answers to WM_MOUSEACTIVATE
constexpr int SC_CLOSE = 0xF060;       // WM_SYSCOMMAND's wParam
constexpr int MK_LBUTTON = 1, MK_RBUTTON = 2, MK_SHIFT = 4, MK_CONTROL = 8,
              MK_MBUTTON = 16; // a mouse message's wParam
// answers to WM_NCHITTEST
constexpr int HTTRANSPARENT = -1; // the window below gets the mouse
constexpr int HTNOWHERE = 0, HTCLIENT = 1, HTCAPTION = 2, HTMENU = 5, HTHSCROLL = 6, HTVSCROLL = 7,
              HTBORDER = 18, HTCLOSE = 20;
struct NMHDR { // WM_NOTIFY comes with the address of one, or of a record that begins with one
    HWND hwndFrom;
    uintptr_t idFrom;
    UINT code;
};

// ---- The queue

struct MSG {
    HWND hwnd;
    UINT message;
    WPARAM wParam;
    LPARAM lParam;
    DWORD time;
    POINT pt;
};
// Calls the window's procedure and answers its result.
LRESULT SendMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
BOOL PostMessageA(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
void PostQuitMessage(int exitCode);

constexpr int PM_NOREMOVE = 0, PM_REMOVE = 1, PM_NOYIELD = 2;
// Takes the next message of a window and those below it (0: of all), within a range (0 and 0: any). A request
// to paint stays until the window is painted.
BOOL PeekMessageA(MSG* message, HWND window, UINT first, UINT last, UINT remove);
// Waits for one. While nothing happens the person at the screen is asked to act (User/Person.h). Answers 0
// for WM_QUIT.
BOOL GetMessageA(MSG* message, HWND window, UINT first, UINT last);
// Posts WM_CHAR for a pressed key that writes one.
BOOL TranslateMessage(const MSG* message);
LRESULT DispatchMessageA(const MSG* message);

using TIMERPROC = void (*)(HWND window, UINT message, uintptr_t timer, DWORD time);
// A timer without a window gets a number of its own, which is answered.
uintptr_t SetTimer(HWND window, uintptr_t timer, UINT milliseconds, TIMERPROC procedure);
BOOL KillTimer(HWND window, uintptr_t timer);

// ---- Mouse and keyboard

constexpr int VK_LBUTTON = 1, VK_RBUTTON = 2, VK_MBUTTON = 4, VK_BACK = 8, VK_TAB = 9, VK_RETURN = 13,
              VK_SHIFT = 16, VK_CONTROL = 17;
constexpr int VK_MENU = 18; // Alt
constexpr int VK_CAPITAL = 20, VK_ESCAPE = 27, VK_SPACE = 32, VK_PRIOR = 33, VK_NEXT = 34, VK_END = 35,
              VK_HOME = 36, VK_LEFT = 37, VK_UP = 38, VK_RIGHT = 39, VK_DOWN = 40, VK_INSERT = 45,
              VK_DELETE = 46, VK_NUMPAD0 = 96, VK_MULTIPLY = 106, VK_ADD = 107, VK_SUBTRACT = 109,
              VK_DECIMAL = 110, VK_DIVIDE = 111, VK_F1 = 112, VK_F24 = 135;
// Below 0 while the key is down; the lowest bit is on while a key such as Caps Lock is. GetKeyState tells how
// it was at the latest message that was taken, GetAsyncKeyState how it is now.
int16_t GetKeyState(int key);
int16_t GetAsyncKeyState(int key);
constexpr int KEYEVENTF_EXTENDEDKEY = 1, KEYEVENTF_KEYUP = 2;
void keybd_event(BYTE key, BYTE scanCode, DWORD flags, uintptr_t extra);

BOOL GetCursorPos(POINT* screenPoint);
UINT GetDoubleClickTime();

// The mouse's messages go to the window that has captured it. Both answer the window that had it.
HWND SetCapture(HWND window);
HWND GetCapture();
BOOL ReleaseCapture();

// Those of the keyboard go to the window with the focus, which lies in the active window.
HWND SetFocus(HWND window);
HWND GetFocus();
HWND SetActiveWindow(HWND window);
HWND GetActiveWindow();

// The place where typed characters appear in the window with the focus. It doesn't blink here.
BOOL CreateCaret(HWND window, HBITMAP bitmap, int width, int height);
BOOL SetCaretPos(int x, int y);
BOOL ShowCaret(HWND window);
BOOL DestroyCaret();
UINT GetCaretBlinkTime();

BOOL MessageBeep(UINT sound);
