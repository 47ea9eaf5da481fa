// Image lists and the common controls: tool bars, track bars, up-down arrows, tabs, tool tips and progress
// bars. Their classes are there from the start.
#pragma once

#include "Platform/Windows/User/Messages.h"

// ---- Image lists: pictures of one size, with a mask of what is transparent

using HIMAGELIST = HandleOf<HANDLE, struct ImageListName>;
enum : UINT {
    ILC_COLOR = 0,
    ILC_MASK = 1,
    ILC_COLOR4 = 4,
    ILC_COLOR8 = 8,
    ILC_COLOR24 = 24,
    ILC_COLOR32 = 32
};
enum : UINT { ILD_NORMAL = 0, ILD_TRANSPARENT = 1, ILD_BLEND25 = 2, ILD_BLEND50 = 4, ILD_MASK = 0x10 };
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
BOOL ImageList_Remove(HIMAGELIST list, int image); // -1 for all
int ImageList_GetImageCount(HIMAGELIST list);
BOOL ImageList_GetIconSize(HIMAGELIST list, int* width, int* height);
COLORREF ImageList_SetBkColor(HIMAGELIST list,
                              COLORREF color); // behind transparent pixels; CLR_NONE at first
BOOL ImageList_Draw(HIMAGELIST list, int image, HDC dc, int x, int y, UINT style);

// ---- What all of them send with WM_NOTIFY, besides their own

enum : UINT { NM_CLICK = UINT(-2), NM_CUSTOMDRAW = UINT(-12) };
struct NMCUSTOMDRAW { // the answer tells what else the owner wants to be asked, or that it drew the thing
    NMHDR hdr;
    DWORD dwDrawStage;
    HDC hdc;
    RECT rc;
    uintptr_t dwItemSpec; // a button's command
    UINT uItemState;
    LPARAM lItemlParam;
};
enum : DWORD {
    CDDS_PREPAINT = 1,
    CDDS_POSTPAINT,
    CDDS_ITEM = 0x10000,
    CDDS_ITEMPREPAINT,
    CDDS_ITEMPOSTPAINT
};
enum { CDRF_DODEFAULT = 0, CDRF_SKIPDEFAULT = 4, CDRF_NOTIFYPOSTPAINT = 0x10, CDRF_NOTIFYITEMDRAW = 0x20 };
enum : UINT {
    CDIS_SELECTED = 1,
    CDIS_GRAYED = 2,
    CDIS_DISABLED = 4,
    CDIS_CHECKED = 8,
    CDIS_INDETERMINATE = 0x100
};

enum : DWORD { // how tool bars and some others place themselves in their parent
    CCS_TOP = 1,
    CCS_NOMOVEY = 2,
    CCS_BOTTOM = 3,
    CCS_NORESIZE = 4,
    CCS_NOPARENTALIGN = 8,
    CCS_NODIVIDER = 0x40,
};

// ---- Tool bar: class "ToolbarWindow32". A click sends WM_COMMAND with the button's command.

struct TBBUTTON {
    int iBitmap; // the image, or a separator's width
    int idCommand;
    BYTE fsState, fsStyle;
    uintptr_t dwData;
    intptr_t iString; // the address of a text, or the number of one that was added; 0 for none
};
enum : BYTE {
    TBSTATE_CHECKED = 1,
    TBSTATE_PRESSED = 2,
    TBSTATE_ENABLED = 4,
    TBSTATE_HIDDEN = 8,
    TBSTATE_INDETERMINATE = 0x10,
    TBSTATE_WRAP = 0x20, // the last of its row
};
enum : DWORD { // of buttons
    TBSTYLE_BUTTON = 0,
    TBSTYLE_SEP = 1,
    TBSTYLE_CHECK = 2,
    TBSTYLE_GROUP = 4,
    TBSTYLE_CHECKGROUP = 6,
    TBSTYLE_DROPDOWN = 8,
    TBSTYLE_AUTOSIZE = 0x10,
};
enum : DWORD { // of the whole tool bar
    TBSTYLE_TOOLTIPS = 0x100,
    TBSTYLE_WRAPABLE = 0x200,
    TBSTYLE_FLAT = 0x800,
    TBSTYLE_LIST = 0x1000, // texts beside the images
    TBSTYLE_TRANSPARENT = 0x8000,
    TBSTYLE_EX_DRAWDDARROWS = 1, // an extended style: an arrow beside drop-down buttons
};
enum : UINT {
    TB_ENABLEBUTTON = WM_USER + 1,
    TB_CHECKBUTTON,
    TB_PRESSBUTTON,
    TB_HIDEBUTTON,
    TB_INDETERMINATE,
    TB_ISBUTTONENABLED = WM_USER + 9,
    TB_ISBUTTONCHECKED,
    TB_ISBUTTONPRESSED,
    TB_ISBUTTONHIDDEN,
    TB_ISBUTTONINDETERMINATE,
    TB_SETSTATE = WM_USER + 17,
    TB_GETSTATE,
    TB_ADDBITMAP,
    TB_ADDBUTTONS,
    TB_INSERTBUTTON,
    TB_DELETEBUTTON,
    TB_GETBUTTON,
    TB_BUTTONCOUNT,
    TB_COMMANDTOINDEX,
    TB_ADDSTRING = WM_USER + 28,
    TB_GETITEMRECT,
    TB_BUTTONSTRUCTSIZE,
    TB_SETBUTTONSIZE,
    TB_SETBITMAPSIZE,
    TB_AUTOSIZE,
    TB_SETROWS = WM_USER + 39,
    TB_GETROWS,
    TB_SETIMAGELIST = WM_USER + 48,
    TB_GETRECT = WM_USER + 51,
    TB_GETBUTTONSIZE = WM_USER + 58,
    TB_GETBUTTONINFO = WM_USER + 65,
    TB_SETBUTTONINFO,
    TB_SETEXTENDEDSTYLE = WM_USER + 84,
    TB_GETEXTENDEDSTYLE,
};
struct TBADDBITMAP {
    HINSTANCE hInst; // 0: nID is a bitmap's handle
    uintptr_t nID;
};
enum : DWORD {
    TBIF_IMAGE = 1,
    TBIF_TEXT = 2,
    TBIF_STATE = 4,
    TBIF_STYLE = 8,
    TBIF_LPARAM = 0x10,
    TBIF_COMMAND = 0x20,
    TBIF_SIZE = 0x40,
};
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
enum : UINT { TBN_DROPDOWN = UINT(-710) };
enum { TBDDRET_DEFAULT, TBDDRET_NODEFAULT, TBDDRET_TREATPRESSED }; // answers to TBN_DROPDOWN
struct NMTOOLBARA {
    NMHDR hdr;
    int iItem; // the button's command
    TBBUTTON tbButton;
    int cchText;
    char* pszText;
    RECT rcButton;
};

// ---- Track bar: class "msctls_trackbar32". It sends WM_HSCROLL or WM_VSCROLL with the codes TB_...

enum : DWORD { TBS_AUTOTICKS = 1, TBS_VERT = 2, TBS_TOP = 4, TBS_BOTH = 8, TBS_NOTICKS = 16 };
enum : UINT {
    TBM_GETPOS = WM_USER,
    TBM_GETRANGEMIN,
    TBM_GETRANGEMAX,
    TBM_SETPOS = WM_USER + 5,
    TBM_SETRANGE,
    TBM_SETRANGEMIN,
    TBM_SETRANGEMAX,
    TBM_SETTICFREQ = WM_USER + 20,
    TBM_SETPAGESIZE,
    TBM_GETPAGESIZE,
    TBM_SETLINESIZE,
    TBM_GETLINESIZE,
    TBM_GETTHUMBRECT,
    TBM_GETCHANNELRECT,
};
enum {
    TB_LINEUP,
    TB_LINEDOWN,
    TB_PAGEUP,
    TB_PAGEDOWN,
    TB_THUMBPOSITION,
    TB_THUMBTRACK,
    TB_TOP,
    TB_BOTTOM,
    TB_ENDTRACK
};

// ---- Up-down arrows: class "msctls_updown32". They change the number in another control, their buddy.

enum : DWORD {
    UDS_WRAP = 1,
    UDS_SETBUDDYINT = 2,
    UDS_ALIGNRIGHT = 4,
    UDS_ALIGNLEFT = 8,
    UDS_AUTOBUDDY = 0x10, // the control made before it
    UDS_ARROWKEYS = 0x20,
    UDS_HORZ = 0x40,
    UDS_NOTHOUSANDS = 0x80,
};
enum : UINT {
    UDM_SETRANGE = WM_USER + 101,
    UDM_GETRANGE,
    UDM_SETPOS,
    UDM_GETPOS,
    UDM_SETBUDDY,
    UDM_GETBUDDY,
    UDM_SETRANGE32 = WM_USER + 111,
    UDM_GETRANGE32,
    UDM_SETPOS32,
    UDM_GETPOS32,
};
enum : UINT { UDN_DELTAPOS = UINT(-722) };
struct NMUPDOWN { // an answer other than 0 prevents the change
    NMHDR hdr;
    int iPos, iDelta;
};

// ---- Tabs: class "SysTabControl32"

enum : DWORD { TCS_BUTTONS = 0x100, TCS_FIXEDWIDTH = 0x400, TCS_FOCUSNEVER = 0x8000 };
enum : UINT {
    TCM_GETITEMCOUNT = 0x1304,
    TCM_GETITEM,
    TCM_SETITEM,
    TCM_INSERTITEM,
    TCM_DELETEITEM,
    TCM_DELETEALLITEMS,
    TCM_GETITEMRECT,
    TCM_GETCURSEL,
    TCM_SETCURSEL,
    TCM_HITTEST,
    TCM_ADJUSTRECT = 0x1328, // wParam 1: from the pages' area to the control's size, 0: the other way
};
enum : UINT { TCIF_TEXT = 1, TCIF_PARAM = 8 };
struct TCITEMA {
    UINT mask;
    DWORD dwState, dwStateMask;
    char* pszText;
    int cchTextMax, iImage;
    LPARAM lParam;
};
struct TCHITTESTINFO {
    POINT pt;
    UINT flags;
};
enum : UINT {
    TCN_SELCHANGE = UINT(-551),
    TCN_SELCHANGING = UINT(-552)
}; // an answer other than 0 keeps the tab

// ---- Tool tips: class "tooltips_class32"

enum : DWORD { TTS_ALWAYSTIP = 1, TTS_NOPREFIX = 2 };
enum : UINT { TTF_IDISHWND = 1, TTF_SUBCLASS = 0x10 };
enum : UINT {
    TTM_ACTIVATE = WM_USER + 1,
    TTM_ADDTOOL = WM_USER + 4,
    TTM_DELTOOL,
    TTM_NEWTOOLRECT,
    TTM_RELAYEVENT,
    TTM_GETTEXT = WM_USER + 11,
    TTM_UPDATETIPTEXT,
    TTM_GETTOOLCOUNT,
};
inline char* const LPSTR_TEXTCALLBACKA = reinterpret_cast<char*>(intptr_t(-1));
struct TOOLINFOA {
    UINT cbSize, uFlags;
    HWND hwnd;
    uintptr_t uId; // a number, or with TTF_IDISHWND a window
    RECT rect;
    HINSTANCE hinst;
    char* lpszText; // the number of a string resource of hinst, or LPSTR_TEXTCALLBACKA to be asked with
                    // TTN_NEEDTEXT
    LPARAM lParam;
};
enum : UINT { TTN_NEEDTEXT = UINT(-520) };
struct NMTTDISPINFOA {
    NMHDR hdr;
    char* lpszText;
    char szText[80];
    HINSTANCE hinst;
    UINT uFlags;
    LPARAM lParam;
};

// ---- Progress bar: class "msctls_progress32"

enum : DWORD { PBS_SMOOTH = 1, PBS_VERTICAL = 4 };
enum : UINT {
    PBM_SETRANGE = WM_USER + 1,
    PBM_SETPOS,
    PBM_DELTAPOS,
    PBM_SETSTEP,
    PBM_STEPIT,
    PBM_SETRANGE32,
    PBM_GETPOS = WM_USER + 8,
};
