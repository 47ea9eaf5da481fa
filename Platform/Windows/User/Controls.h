// The standard controls, which are windows of the classes "Button", "Static", "Edit", "ListBox", "ComboBox"
// and "ScrollBar". A control tells its parent with WM_COMMAND what happened: its id in wParam's low word,
// what it was in the high word, and its handle in lParam.
#pragma once

#include "Platform/Windows/User/Messages.h"

// ---- Button

enum : DWORD {
    BS_PUSHBUTTON,
    BS_DEFPUSHBUTTON, // the one that Return presses
    BS_CHECKBOX,      // its owner changes the mark
    BS_AUTOCHECKBOX,
    BS_RADIOBUTTON,
    BS_3STATE,
    BS_AUTO3STATE,
    BS_GROUPBOX,
    BS_USERBUTTON,
    BS_AUTORADIOBUTTON,
    BS_OWNERDRAW = 11,
    BS_TYPEMASK = 15,
    BS_LEFTTEXT = 0x20,
    BS_ICON = 0x40,
    BS_BITMAP = 0x80,
    BS_LEFT = 0x100,
    BS_RIGHT = 0x200,
    BS_CENTER = 0x300,
    BS_TOP = 0x400,
    BS_BOTTOM = 0x800,
    BS_VCENTER = 0xC00,
    BS_PUSHLIKE = 0x1000,
    BS_MULTILINE = 0x2000,
    BS_NOTIFY = 0x4000,
    BS_FLAT = 0x8000,
};
enum : UINT {
    BM_GETCHECK = 0xF0,
    BM_SETCHECK,
    BM_GETSTATE,
    BM_SETSTATE, // pressed or not, for the look only
    BM_SETSTYLE,
    BM_CLICK,
    BM_GETIMAGE,
    BM_SETIMAGE,
};
enum { BST_UNCHECKED, BST_CHECKED, BST_INDETERMINATE, BST_PUSHED = 4, BST_FOCUS = 8 };
enum { BN_CLICKED, BN_DOUBLECLICKED = 5, BN_SETFOCUS, BN_KILLFOCUS };

// ---- Static

enum : DWORD {
    SS_LEFT,
    SS_CENTER,
    SS_RIGHT,
    SS_ICON,
    SS_BLACKRECT,
    SS_GRAYRECT,
    SS_WHITERECT,
    SS_BLACKFRAME,
    SS_GRAYFRAME,
    SS_WHITEFRAME,
    SS_USERITEM,
    SS_SIMPLE,
    SS_LEFTNOWORDWRAP,
    SS_OWNERDRAW,
    SS_BITMAP,
    SS_ETCHEDHORZ = 16,
    SS_ETCHEDVERT,
    SS_ETCHEDFRAME,
    SS_TYPEMASK = 31,
    SS_NOPREFIX = 0x80,
    SS_NOTIFY = 0x100,
    SS_CENTERIMAGE = 0x200,
    SS_REALSIZEIMAGE = 0x800,
    SS_SUNKEN = 0x1000,
};
enum : UINT { STM_SETICON = 0x170, STM_GETICON, STM_SETIMAGE, STM_GETIMAGE };
enum { STN_CLICKED, STN_DBLCLK };

// ---- Edit

enum : DWORD {
    ES_LEFT,
    ES_CENTER,
    ES_RIGHT,
    ES_MULTILINE = 4,
    ES_UPPERCASE = 8,
    ES_LOWERCASE = 0x10,
    ES_PASSWORD = 0x20,
    ES_AUTOVSCROLL = 0x40,
    ES_AUTOHSCROLL = 0x80,
    ES_NOHIDESEL = 0x100,
    ES_READONLY = 0x800,
    ES_WANTRETURN = 0x1000,
    ES_NUMBER = 0x2000,
};
enum : UINT {
    EM_GETSEL = 0xB0,
    EM_SETSEL,
    EM_GETRECT,
    EM_SETRECT,
    EM_SCROLL = 0xB5,
    EM_LINESCROLL,
    EM_SCROLLCARET,
    EM_GETMODIFY,
    EM_SETMODIFY,
    EM_GETLINECOUNT,
    EM_LINEINDEX,
    EM_LINELENGTH = 0xC1,
    EM_REPLACESEL,
    EM_GETLINE = 0xC4,
    EM_LIMITTEXT,
    EM_SETLIMITTEXT = EM_LIMITTEXT,
    EM_CANUNDO,
    EM_UNDO,
    EM_LINEFROMCHAR = 0xC9,
    EM_SETPASSWORDCHAR = 0xCC,
    EM_EMPTYUNDOBUFFER,
    EM_GETFIRSTVISIBLELINE,
    EM_SETREADONLY,
    EM_GETLIMITTEXT = 0xD5,
    EM_POSFROMCHAR,
    EM_CHARFROMPOS,
};
enum {
    EN_SETFOCUS = 0x100,
    EN_KILLFOCUS = 0x200,
    EN_CHANGE = 0x300,
    EN_UPDATE = 0x400, // before the change is drawn
    EN_MAXTEXT = 0x501,
};

// ---- ListBox. Items count from 0.

enum : DWORD {
    LBS_NOTIFY = 1,
    LBS_SORT = 2,
    LBS_NOREDRAW = 4,
    LBS_MULTIPLESEL = 8,
    LBS_OWNERDRAWFIXED = 0x10,
    LBS_OWNERDRAWVARIABLE = 0x20,
    LBS_HASSTRINGS = 0x40,
    LBS_USETABSTOPS = 0x80,
    LBS_NOINTEGRALHEIGHT = 0x100,
    LBS_WANTKEYBOARDINPUT = 0x400,
    LBS_EXTENDEDSEL = 0x800,
    LBS_DISABLENOSCROLL = 0x1000,
    LBS_NOSEL = 0x4000,
    LBS_STANDARD = 0xA00003,
};
enum : UINT {
    LB_ADDSTRING = 0x180,
    LB_INSERTSTRING,
    LB_DELETESTRING,
    LB_SELITEMRANGEEX,
    LB_RESETCONTENT,
    LB_SETSEL,
    LB_SETCURSEL,
    LB_GETSEL,
    LB_GETCURSEL,
    LB_GETTEXT,
    LB_GETTEXTLEN,
    LB_GETCOUNT,
    LB_SELECTSTRING,
    LB_GETTOPINDEX = 0x18E,
    LB_FINDSTRING,
    LB_GETSELCOUNT,
    LB_GETSELITEMS,
    LB_SETTOPINDEX = 0x197,
    LB_GETITEMRECT,
    LB_GETITEMDATA,
    LB_SETITEMDATA,
    LB_SELITEMRANGE,
    LB_SETCARETINDEX = 0x19E,
    LB_GETCARETINDEX,
    LB_SETITEMHEIGHT,
    LB_GETITEMHEIGHT,
    LB_FINDSTRINGEXACT,
    LB_ITEMFROMPOINT = 0x1A9,
};
enum { LB_ERR = -1, LB_ERRSPACE = -2 };
enum { LBN_ERRSPACE = -2, LBN_SELCHANGE = 1, LBN_DBLCLK, LBN_SELCANCEL, LBN_SETFOCUS, LBN_KILLFOCUS };

// ---- ComboBox

enum : DWORD {
    CBS_SIMPLE = 1, // the list is always shown
    CBS_DROPDOWN,
    CBS_DROPDOWNLIST, // only what the list has can be chosen
    CBS_OWNERDRAWFIXED = 0x10,
    CBS_OWNERDRAWVARIABLE = 0x20,
    CBS_AUTOHSCROLL = 0x40,
    CBS_SORT = 0x100,
    CBS_HASSTRINGS = 0x200,
    CBS_NOINTEGRALHEIGHT = 0x400,
    CBS_DISABLENOSCROLL = 0x800,
};
enum : UINT {
    CB_GETEDITSEL = 0x140,
    CB_LIMITTEXT,
    CB_SETEDITSEL,
    CB_ADDSTRING,
    CB_DELETESTRING,
    CB_GETCOUNT = 0x146,
    CB_GETCURSEL,
    CB_GETLBTEXT,
    CB_GETLBTEXTLEN,
    CB_INSERTSTRING,
    CB_RESETCONTENT,
    CB_FINDSTRING,
    CB_SELECTSTRING,
    CB_SETCURSEL,
    CB_SHOWDROPDOWN,
    CB_GETITEMDATA,
    CB_SETITEMDATA,
    CB_GETDROPPEDCONTROLRECT,
    CB_SETITEMHEIGHT,
    CB_GETITEMHEIGHT,
    CB_SETEXTENDEDUI,
    CB_GETEXTENDEDUI,
    CB_GETDROPPEDSTATE,
    CB_FINDSTRINGEXACT,
    CB_GETTOPINDEX = 0x15B,
    CB_SETTOPINDEX,
    CB_GETDROPPEDWIDTH = 0x15F,
    CB_SETDROPPEDWIDTH,
};
enum { CB_ERR = -1, CB_ERRSPACE = -2 };
enum {
    CBN_ERRSPACE = -1,
    CBN_SELCHANGE = 1,
    CBN_DBLCLK,
    CBN_SETFOCUS,
    CBN_KILLFOCUS,
    CBN_EDITCHANGE,
    CBN_EDITUPDATE,
    CBN_DROPDOWN,
    CBN_CLOSEUP,
    CBN_SELENDOK,
    CBN_SELENDCANCEL,
};

// ---- ScrollBar

enum : DWORD { SBS_HORZ, SBS_VERT };
enum : UINT {
    SBM_SETPOS = 0xE0,
    SBM_GETPOS,
    SBM_SETRANGE,
    SBM_GETRANGE,
    SBM_SETRANGEREDRAW = 0xE6,
    SBM_SETSCROLLINFO = 0xE9,
    SBM_GETSCROLLINFO,
};

// ---- Drawing by the owner: WM_MEASUREITEM, WM_DRAWITEM and so on, with the control's id in wParam (0 for a
// menu) and the address of a record in lParam.

enum { ODT_MENU = 1, ODT_LISTBOX, ODT_COMBOBOX, ODT_BUTTON, ODT_STATIC };
enum { ODA_DRAWENTIRE = 1, ODA_SELECT = 2, ODA_FOCUS = 4 };
enum {
    ODS_SELECTED = 1,
    ODS_GRAYED = 2,
    ODS_DISABLED = 4,
    ODS_CHECKED = 8,
    ODS_FOCUS = 0x10,
    ODS_DEFAULT = 0x20,
    ODS_COMBOBOXEDIT = 0x1000, // the chosen item in the closed box
};
struct MEASUREITEMSTRUCT {
    UINT CtlType, CtlID, itemID;
    UINT itemWidth, itemHeight; // set by the owner
    uintptr_t itemData;
};
struct DRAWITEMSTRUCT {
    UINT CtlType, CtlID, itemID, itemAction, itemState;
    HWND hwndItem; // for a menu item the menu's handle
    HDC hDC;
    RECT rcItem;
    uintptr_t itemData;
};
struct DELETEITEMSTRUCT {
    UINT CtlType, CtlID, itemID;
    HWND hwndItem;
    uintptr_t itemData;
};
struct COMPAREITEMSTRUCT { // the answer is -1, 0 or 1
    UINT CtlType, CtlID;
    HWND hwndItem;
    UINT itemID1;
    uintptr_t itemData1;
    UINT itemID2;
    uintptr_t itemData2;
};
