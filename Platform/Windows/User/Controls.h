// The standard controls, which are windows of the classes "Button", "Static", "Edit", "ListBox" and
// "ComboBox". A control tells its parent with WM_COMMAND what happened: its id in wParam's low word, what it
// was in the high word, and its handle in lParam.
#pragma once

#include "Platform/Windows/User/Messages.h"

// ---- Button

constexpr int BS_PUSHBUTTON = 0;
constexpr int BS_DEFPUSHBUTTON = 1; // the one that Return presses
constexpr int BS_CHECKBOX = 2;      // its owner changes the mark
constexpr int BS_AUTOCHECKBOX = 3, BS_RADIOBUTTON = 4, BS_3STATE = 5, BS_AUTO3STATE = 6, BS_GROUPBOX = 7,
              BS_AUTORADIOBUTTON = 9, BS_OWNERDRAW = 11, BS_TYPEMASK = 15, BS_LEFTTEXT = 0x20, BS_ICON = 0x40,
              BS_BITMAP = 0x80, BS_LEFT = 0x100, BS_RIGHT = 0x200, BS_CENTER = 0x300, BS_PUSHLIKE = 0x1000,
              BS_MULTILINE = 0x2000, BS_NOTIFY = 0x4000;
constexpr int BM_GETCHECK = 0xF0, BM_SETCHECK = 0xF1, BM_GETSTATE = 0xF2;
constexpr int BM_SETSTATE = 0xF3; // pressed or not, for the look only
constexpr int BM_SETSTYLE = 0xF4, BM_CLICK = 0xF5, BM_GETIMAGE = 0xF6, BM_SETIMAGE = 0xF7;
constexpr int BST_UNCHECKED = 0, BST_CHECKED = 1, BST_INDETERMINATE = 2, BST_PUSHED = 4, BST_FOCUS = 8;
constexpr int BN_CLICKED = 0, BN_DOUBLECLICKED = 5, BN_SETFOCUS = 6, BN_KILLFOCUS = 7;

// ---- Static

constexpr int SS_LEFT = 0, SS_CENTER = 1, SS_RIGHT = 2, SS_ICON = 3, SS_BLACKRECT = 4, SS_GRAYRECT = 5,
              SS_WHITERECT = 6, SS_BLACKFRAME = 7, SS_GRAYFRAME = 8, SS_WHITEFRAME = 9, SS_SIMPLE = 11,
              SS_LEFTNOWORDWRAP = 12, SS_OWNERDRAW = 13, SS_BITMAP = 14, SS_ETCHEDHORZ = 16,
              SS_ETCHEDVERT = 17, SS_ETCHEDFRAME = 18, SS_TYPEMASK = 31, SS_NOPREFIX = 0x80,
              SS_NOTIFY = 0x100, SS_CENTERIMAGE = 0x200, SS_SUNKEN = 0x1000;
constexpr int STM_SETICON = 0x170, STM_GETICON = 0x171, STM_SETIMAGE = 0x172, STM_GETIMAGE = 0x173;
constexpr int STN_CLICKED = 0, STN_DBLCLK = 1;

// ---- Edit

constexpr int ES_LEFT = 0, ES_CENTER = 1, ES_RIGHT = 2, ES_MULTILINE = 4, ES_UPPERCASE = 8,
              ES_LOWERCASE = 0x10, ES_PASSWORD = 0x20, ES_AUTOVSCROLL = 0x40, ES_AUTOHSCROLL = 0x80,
              ES_NOHIDESEL = 0x100, ES_READONLY = 0x800, ES_WANTRETURN = 0x1000, ES_NUMBER = 0x2000;
constexpr int EM_GETSEL = 0xB0, EM_SETSEL = 0xB1, EM_GETRECT = 0xB2, EM_LINESCROLL = 0xB6,
              EM_SCROLLCARET = 0xB7, EM_GETMODIFY = 0xB8, EM_SETMODIFY = 0xB9, EM_GETLINECOUNT = 0xBA,
              EM_LINEINDEX = 0xBB, EM_LINELENGTH = 0xC1, EM_REPLACESEL = 0xC2, EM_GETLINE = 0xC4,
              EM_LIMITTEXT = 0xC5, EM_SETLIMITTEXT = EM_LIMITTEXT, EM_CANUNDO = 198, EM_UNDO = 199,
              EM_LINEFROMCHAR = 0xC9, EM_SETPASSWORDCHAR = 0xCC, EM_EMPTYUNDOBUFFER = 0xCD,
              EM_GETFIRSTVISIBLELINE = 0xCE, EM_SETREADONLY = 0xCF, EM_GETLIMITTEXT = 0xD5,
              EM_POSFROMCHAR = 0xD6, EM_CHARFROMPOS = 0xD7;
constexpr int EN_SETFOCUS = 0x100, EN_KILLFOCUS = 0x200, EN_CHANGE = 0x300;
constexpr int EN_UPDATE = 0x400; // before the change is drawn
constexpr int EN_MAXTEXT = 0x501;

// ---- ListBox. Items count from 0.

constexpr int LBS_NOTIFY = 1, LBS_SORT = 2, LBS_MULTIPLESEL = 8, LBS_OWNERDRAWFIXED = 0x10,
              LBS_OWNERDRAWVARIABLE = 0x20, LBS_HASSTRINGS = 0x40, LBS_USETABSTOPS = 0x80,
              LBS_NOINTEGRALHEIGHT = 0x100, LBS_EXTENDEDSEL = 0x800, LBS_DISABLENOSCROLL = 0x1000,
              LBS_NOSEL = 0x4000, LBS_STANDARD = 0xA00003;
constexpr int LB_ADDSTRING = 0x180, LB_INSERTSTRING = 0x181, LB_DELETESTRING = 0x182, LB_RESETCONTENT = 0x184,
              LB_SETSEL = 0x185, LB_SETCURSEL = 0x186, LB_GETSEL = 0x187, LB_GETCURSEL = 0x188,
              LB_GETTEXT = 0x189, LB_GETTEXTLEN = 0x18A, LB_GETCOUNT = 0x18B, LB_SELECTSTRING = 0x18C,
              LB_GETTOPINDEX = 0x18E, LB_FINDSTRING = 0x18F, LB_GETSELCOUNT = 0x190, LB_GETSELITEMS = 0x191,
              LB_SETTOPINDEX = 0x197, LB_GETITEMRECT = 0x198, LB_GETITEMDATA = 0x199, LB_SETITEMDATA = 0x19A,
              LB_SELITEMRANGE = 0x19B, LB_SETCARETINDEX = 0x19E, LB_GETCARETINDEX = 0x19F,
              LB_SETITEMHEIGHT = 0x1A0, LB_GETITEMHEIGHT = 0x1A1, LB_FINDSTRINGEXACT = 0x1A2,
              LB_ITEMFROMPOINT = 0x1A9;
constexpr int LB_ERR = -1;
constexpr int LBN_SELCHANGE = 1, LBN_DBLCLK = 2, LBN_SETFOCUS = 4, LBN_KILLFOCUS = 5;

// ---- ComboBox

constexpr int CBS_SIMPLE = 1; // the list is always shown
constexpr int CBS_DROPDOWN = 2;
constexpr int CBS_DROPDOWNLIST = 3; // only what the list has can be chosen
constexpr int CBS_OWNERDRAWFIXED = 0x10, CBS_OWNERDRAWVARIABLE = 0x20, CBS_AUTOHSCROLL = 0x40,
              CBS_SORT = 0x100, CBS_HASSTRINGS = 0x200;
constexpr int CB_GETEDITSEL = 0x140, CB_LIMITTEXT = 0x141, CB_SETEDITSEL = 0x142, CB_ADDSTRING = 0x143,
              CB_DELETESTRING = 0x144, CB_GETCOUNT = 0x146, CB_GETCURSEL = 0x147, CB_GETLBTEXT = 0x148,
              CB_GETLBTEXTLEN = 0x149, CB_INSERTSTRING = 0x14A, CB_RESETCONTENT = 0x14B,
              CB_FINDSTRING = 0x14C, CB_SELECTSTRING = 0x14D, CB_SETCURSEL = 0x14E, CB_SHOWDROPDOWN = 0x14F,
              CB_GETITEMDATA = 0x150, CB_SETITEMDATA = 0x151, CB_GETDROPPEDCONTROLRECT = 0x152,
              CB_SETITEMHEIGHT = 0x153, CB_GETITEMHEIGHT = 0x154, CB_GETDROPPEDSTATE = 0x157,
              CB_FINDSTRINGEXACT = 0x158, CB_GETTOPINDEX = 0x15B, CB_SETTOPINDEX = 0x15C,
              CB_GETDROPPEDWIDTH = 0x15F, CB_SETDROPPEDWIDTH = 0x160;
constexpr int CB_ERR = -1;
constexpr int CBN_SELCHANGE = 1, CBN_DBLCLK = 2, CBN_SETFOCUS = 3, CBN_KILLFOCUS = 4, CBN_EDITCHANGE = 5,
              CBN_EDITUPDATE = 6, CBN_DROPDOWN = 7, CBN_CLOSEUP = 8, CBN_SELENDOK = 9, CBN_SELENDCANCEL = 10;

// ---- Drawing by the owner: WM_MEASUREITEM, WM_DRAWITEM and so on, with the control's id in wParam (0 for a
// menu) and the address of a record in lParam.

constexpr int ODT_MENU = 1, ODT_LISTBOX = 2, ODT_COMBOBOX = 3, ODT_BUTTON = 4, ODT_STATIC = 5;
constexpr int ODA_DRAWENTIRE = 1, ODA_SELECT = 2, ODA_FOCUS = 4;
constexpr int ODS_SELECTED = 1, ODS_GRAYED = 2, ODS_DISABLED = 4, ODS_CHECKED = 8, ODS_FOCUS = 0x10,
              ODS_DEFAULT = 0x20;
constexpr int ODS_COMBOBOXEDIT = 0x1000; // the chosen item in the closed box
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
