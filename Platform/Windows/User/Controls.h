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
constexpr int BM_GETCHECK = 0xF0, BM_SETCHECK = 0xF1;
constexpr int BM_SETSTYLE = 0xF4, BM_CLICK = 0xF5, BM_SETIMAGE = 0xF7;
constexpr int BST_UNCHECKED = 0, BST_CHECKED = 1, BST_INDETERMINATE = 2, BST_PUSHED = 4, BST_FOCUS = 8;
constexpr int BN_CLICKED = 0, BN_DOUBLECLICKED = 5, BN_SETFOCUS = 6, BN_KILLFOCUS = 7;

// ---- Static

constexpr int SS_LEFT = 0, SS_CENTER = 1, SS_RIGHT = 2, SS_ICON = 3, SS_BLACKRECT = 4, SS_GRAYRECT = 5,
              SS_WHITERECT = 6, SS_BLACKFRAME = 7, SS_GRAYFRAME = 8, SS_WHITEFRAME = 9, SS_SIMPLE = 11,
              SS_LEFTNOWORDWRAP = 12, SS_OWNERDRAW = 13, SS_BITMAP = 14, SS_ETCHEDHORZ = 16,
              SS_ETCHEDVERT = 17, SS_ETCHEDFRAME = 18, SS_TYPEMASK = 31, SS_NOPREFIX = 0x80,
              SS_NOTIFY = 0x100, SS_CENTERIMAGE = 0x200, SS_SUNKEN = 0x1000;
constexpr int STN_CLICKED = 0, STN_DBLCLK = 1;

// ---- Edit

constexpr int ES_MULTILINE = 4, ES_AUTOHSCROLL = 0x80, ES_NOHIDESEL = 0x100, ES_READONLY = 0x800,
              ES_WANTRETURN = 0x1000;
constexpr int EM_GETSEL = 0xB0, EM_SETSEL = 0xB1, EM_LIMITTEXT = 0xC5, EM_UNDO = 199;
constexpr int EN_SETFOCUS = 0x100, EN_KILLFOCUS = 0x200, EN_CHANGE = 0x300;
constexpr int EN_UPDATE = 0x400; // before the change is drawn
constexpr int EN_MAXTEXT = 0x501;

// ---- ListBox. Items count from 0.

constexpr int LBS_NOTIFY = 1, LBS_NOINTEGRALHEIGHT = 0x100;
constexpr int LB_ADDSTRING = 0x180, LB_INSERTSTRING = 0x181, LB_DELETESTRING = 0x182, LB_RESETCONTENT = 0x184,
              LB_SETCURSEL = 0x186, LB_GETCURSEL = 0x188, LB_GETTEXT = 0x189, LB_GETTEXTLEN = 0x18A,
              LB_GETCOUNT = 0x18B, LB_SELECTSTRING = 0x18C, LB_GETTOPINDEX = 0x18E, LB_FINDSTRING = 0x18F,
              LB_SETTOPINDEX = 0x197, LB_GETITEMRECT = 0x198, LB_GETITEMDATA = 0x199, LB_SETITEMDATA = 0x19A,
              LB_FINDSTRINGEXACT = 0x1A2;
constexpr int LB_ERR = -1;
constexpr int LBN_SELCHANGE = 1, LBN_DBLCLK = 2, LBN_SETFOCUS = 4, LBN_KILLFOCUS = 5;

// ---- ComboBox

constexpr int CBS_DROPDOWN = 2;
constexpr int CBS_DROPDOWNLIST = 3; // only what the list has can be chosen
constexpr int CBS_AUTOHSCROLL = 0x40, CBS_HASSTRINGS = 0x200;
constexpr int CB_SETEDITSEL = 0x142, CB_ADDSTRING = 0x143, CB_DELETESTRING = 0x144, CB_GETCOUNT = 0x146,
              CB_GETCURSEL = 0x147, CB_GETLBTEXT = 0x148, CB_GETLBTEXTLEN = 0x149, CB_INSERTSTRING = 0x14A,
              CB_RESETCONTENT = 0x14B, CB_FINDSTRING = 0x14C, CB_SELECTSTRING = 0x14D, CB_SETCURSEL = 0x14E,
              CB_GETITEMDATA = 0x150, CB_SETITEMDATA = 0x151, CB_GETDROPPEDSTATE = 0x157,
              CB_FINDSTRINGEXACT = 0x158, CB_GETTOPINDEX = 0x15B, CB_SETTOPINDEX = 0x15C,
              CB_SETDROPPEDWIDTH = 0x160;
constexpr int CB_ADDSEPARATOR = 0x1A0; // our own: a line between items, which counts but can't be chosen
constexpr int CB_ERR = -1;
constexpr int CBN_SELCHANGE = 1, CBN_DBLCLK = 2, CBN_SETFOCUS = 3, CBN_KILLFOCUS = 4, CBN_EDITCHANGE = 5,
              CBN_EDITUPDATE = 6, CBN_DROPDOWN = 7, CBN_CLOSEUP = 8, CBN_SELENDOK = 9, CBN_SELENDCANCEL = 10;

// ---- Drawing by the owner: WM_MEASUREITEM, WM_DRAWITEM and so on, with the control's id in wParam (0 for a
// menu) and the address of a record in lParam.

constexpr int ODT_MENU = 1, ODT_BUTTON = 4, ODT_STATIC = 5;
constexpr int ODA_DRAWENTIRE = 1;
constexpr int ODS_SELECTED = 1, ODS_GRAYED = 2, ODS_DISABLED = 4, ODS_CHECKED = 8, ODS_FOCUS = 0x10;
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
