// Image lists and the common controls: tool bars, tabs and tool tips. Their classes are there from the start.
#pragma once

#include "Platform/Windows/User/Messages.h"

// ---- Image lists: pictures of one size, with a mask of what is transparent

using HIMAGELIST = HandleOf<HANDLE, struct ImageListName>;
constexpr int ILC_COLOR = 0, ILC_MASK = 1, ILC_COLOR4 = 4, ILC_COLOR8 = 8, ILC_COLOR24 = 24, ILC_COLOR32 = 32;
constexpr int ILD_NORMAL = 0, ILD_TRANSPARENT = 1;
constexpr COLORREF CLR_NONE = 0xFFFFFFFF;
constexpr COLORREF CLR_DEFAULT = 0xFF000000;

HIMAGELIST ImageList_Create(int width, int height, UINT flags, int count, int growBy);
// Cuts a bitmap resource into pictures of the width; pixels of the mask colour are transparent.
HIMAGELIST ImageList_LoadImageA(HINSTANCE instance, const char* bitmap, int width, int growBy, COLORREF mask,
                                UINT kind, UINT flags);
BOOL ImageList_Destroy(HIMAGELIST list);
// Both answer the first new picture's number, or -1. The bitmaps stay the caller's.
int ImageList_Add(HIMAGELIST list, HBITMAP bitmap, HBITMAP mask);
int ImageList_AddMasked(HIMAGELIST list, HBITMAP bitmap, COLORREF mask);
BOOL ImageList_Draw(HIMAGELIST list, int image, HDC dc, int x, int y, UINT style);

// ---- What all of them send with WM_NOTIFY, besides their own

constexpr UINT NM_CUSTOMDRAW = UINT(-12);
struct NMCUSTOMDRAW { // the answer tells what else the owner wants to be asked, or that it drew the thing
    NMHDR hdr;
    DWORD dwDrawStage;
    HDC hdc;
    RECT rc;
    uintptr_t dwItemSpec; // a button's command
    UINT uItemState;
    LPARAM lItemlParam;
};
constexpr int CDDS_PREPAINT = 1, CDDS_POSTPAINT = 2, CDDS_ITEM = 0x10000, CDDS_ITEMPREPAINT = 0x10001,
              CDDS_ITEMPOSTPAINT = 0x10002;
constexpr int CDRF_DODEFAULT = 0, CDRF_SKIPDEFAULT = 4, CDRF_NOTIFYPOSTPAINT = 0x10,
              CDRF_NOTIFYITEMDRAW = 0x20;
constexpr int CDIS_SELECTED = 1, CDIS_DISABLED = 4, CDIS_CHECKED = 8, CDIS_INDETERMINATE = 0x100;

// how tool bars and some others place themselves in their parent
constexpr int CCS_TOP = 1, CCS_NOMOVEY = 2, CCS_BOTTOM = 3, CCS_NORESIZE = 4, CCS_NOPARENTALIGN = 8,
              CCS_NODIVIDER = 0x40;

// ---- Tool bar: class "ToolbarWindow32". A click sends WM_COMMAND with the button's command.

struct TBBUTTON {
    int iBitmap; // the image, or a separator's width
    int idCommand;
    BYTE fsState, fsStyle;
    uintptr_t dwData;
    const char* iString; // its text, or null
};
constexpr BYTE TBSTATE_CHECKED = 1, TBSTATE_PRESSED = 2, TBSTATE_ENABLED = 4, TBSTATE_INDETERMINATE = 0x10;
constexpr BYTE TBSTATE_WRAP = 0x20; // the last of its row
// of buttons
constexpr int TBSTYLE_BUTTON = 0, TBSTYLE_SEP = 1, TBSTYLE_CHECK = 2, TBSTYLE_GROUP = 4,
              TBSTYLE_CHECKGROUP = 6, TBSTYLE_DROPDOWN = 8, TBSTYLE_AUTOSIZE = 0x10;
// of the whole tool bar
constexpr int TBSTYLE_FLAT = 0x800;
constexpr int TBSTYLE_LIST = 0x1000;       // texts beside the images
constexpr int TBSTYLE_EX_DRAWDDARROWS = 1; // an extended style: an arrow beside drop-down buttons
constexpr int TB_ENABLEBUTTON = WM_USER + 1, TB_CHECKBUTTON = WM_USER + 2, TB_PRESSBUTTON = WM_USER + 3,
              TB_INDETERMINATE = WM_USER + 5, TB_ISBUTTONENABLED = WM_USER + 9,
              TB_ISBUTTONCHECKED = WM_USER + 10, TB_ISBUTTONPRESSED = WM_USER + 11,
              TB_ISBUTTONINDETERMINATE = WM_USER + 13, TB_ADDBITMAP = WM_USER + 19,
              TB_ADDBUTTONS = WM_USER + 20, TB_BUTTONCOUNT = WM_USER + 24, TB_COMMANDTOINDEX = WM_USER + 25,
              TB_BUTTONSTRUCTSIZE = WM_USER + 30, TB_SETBUTTONSIZE = WM_USER + 31,
              TB_SETBITMAPSIZE = WM_USER + 32, TB_AUTOSIZE = WM_USER + 33, TB_SETROWS = WM_USER + 39,
              TB_GETRECT = WM_USER + 51, TB_GETBUTTONINFO = WM_USER + 65, TB_SETBUTTONINFO = WM_USER + 66,
              TB_SETEXTENDEDSTYLE = WM_USER + 84;
struct TBADDBITMAP {
    HINSTANCE hInst; // 0: nID is a bitmap's handle
    uintptr_t nID;
};
constexpr int TBIF_IMAGE = 1, TBIF_TEXT = 2, TBIF_STATE = 4, TBIF_STYLE = 8, TBIF_LPARAM = 0x10,
              TBIF_COMMAND = 0x20, TBIF_SIZE = 0x40;
struct TBBUTTONINFOA {
    UINT cbSize;
    DWORD dwMask;
    int idCommand, iImage;
    BYTE fsState, fsStyle;
    WORD cx;
    uintptr_t lParam;
    char* pszText;
    int cchText;
};
constexpr UINT TBN_DROPDOWN = UINT(-710);
constexpr int TBDDRET_DEFAULT = 0, TBDDRET_NODEFAULT = 1, TBDDRET_TREATPRESSED = 2; // answers to TBN_DROPDOWN
struct NMTOOLBARA {
    NMHDR hdr;
    int iItem; // the button's command
    TBBUTTON tbButton;
    int cchText;
    char* pszText;
    RECT rcButton;
};

// ---- Tabs: class "SysTabControl32"

constexpr int TCS_FOCUSNEVER = 0x8000;
constexpr int TCM_GETITEMCOUNT = 0x1304, TCM_GETITEM = 0x1305, TCM_INSERTITEM = 0x1307,
              TCM_GETITEMRECT = 0x130A, TCM_GETCURSEL = 0x130B, TCM_SETCURSEL = 0x130C;
constexpr int TCM_ADJUSTRECT =
    0x1328; // wParam 1: from the pages' area to the control's size, 0: the other way
constexpr int TCIF_TEXT = 1, TCIF_PARAM = 8;
struct TCITEMA {
    UINT mask;
    DWORD dwState, dwStateMask;
    char* pszText;
    int cchTextMax, iImage;
    LPARAM lParam;
};
constexpr UINT TCN_SELCHANGE = UINT(-551),
               TCN_SELCHANGING = UINT(-552); // an answer other than 0 keeps the tab

// ---- Tool tips: class "tooltips_class32"

constexpr int TTF_IDISHWND = 1;
constexpr int TTM_ADDTOOL = WM_USER + 4, TTM_DELTOOL = WM_USER + 5, TTM_RELAYEVENT = WM_USER + 7;
struct TOOLINFOA {
    UINT cbSize, uFlags; // TTF_IDISHWND
    HWND hwnd;
    uintptr_t uId; // the tool's window
    RECT rect;
    HINSTANCE hinst;
    char* lpszText;
    LPARAM lParam;
};
