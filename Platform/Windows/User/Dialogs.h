// Dialogs from resource templates, and message boxes.
//
// A template's units are a quarter of the average width and an eighth of the height of the dialog font's
// characters.
#pragma once

#include "Platform/Windows/User/Messages.h"

// styles
constexpr int DS_ABSALIGN = 1, DS_3DLOOK = 4, DS_FIXEDSYS = 8, DS_SETFONT = 0x40, DS_MODALFRAME = 0x80,
              DS_SETFOREGROUND = 0x200;
constexpr int DS_CONTROL = 0x400; // a page in another dialog
constexpr int DS_CENTER = 0x800;
constexpr int IDOK = 1, IDCANCEL = 2, IDABORT = 3, IDRETRY = 4, IDIGNORE = 5, IDYES = 6, IDNO = 7;

// Answers 1 for a message that it has dealt with. An answer that a message needs is put into DWLP_MSGRESULT
// first; those to WM_CTLCOLOR... are given as they are. For WM_INITDIALOG, 1 lets the system put the focus on
// the first control.
using DLGPROC = intptr_t (*)(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

// A window class for dialogs needs so many extra bytes; its own follow them.
constexpr int DLGWINDOWEXTRA = 3 * sizeof(void*);
// places for SetWindowLongPtrA
constexpr int DWLP_MSGRESULT = 0, DWLP_DLGPROC = sizeof(void*), DWLP_USER = 2 * sizeof(void*),
              DWL_MSGRESULT = DWLP_MSGRESULT;

// Runs a dialog until EndDialog, and answers its result; -1 when it can't be made.
intptr_t DialogBoxParamA(HINSTANCE instance, const char* name, HWND owner, DLGPROC procedure,
                         LPARAM parameter);
BOOL EndDialog(HWND dialog, intptr_t result);

// Makes a dialog and leaves it open.
HWND CreateDialogParamA(HINSTANCE instance, const char* name, HWND parent, DLGPROC procedure,
                        LPARAM parameter);
// Does what the Tab, arrow, Return and Escape keys and the underlined letters do in dialogs. Answers 1 when
// the message is done with.
BOOL IsDialogMessageA(HWND dialog, MSG* message);
// The procedure of the dialogs' own window class, and the base for others.
LRESULT DefDlgProcA(HWND dialog, UINT message, WPARAM wParam, LPARAM lParam);

HWND GetDlgItem(HWND dialog, int id);
int GetDlgCtrlID(HWND control);
LRESULT SendDlgItemMessageA(HWND dialog, int id, UINT message, WPARAM wParam, LPARAM lParam);
HWND GetNextDlgTabItem(HWND dialog, HWND control, BOOL previous);
HWND GetNextDlgGroupItem(HWND dialog, HWND control, BOOL previous);
BOOL MapDialogRect(HWND dialog, RECT* rectangle); // from dialog units to pixels

constexpr int DM_GETDEFID = WM_USER; // the default button's id in the low word, DC_HASDEFID in the high word
constexpr int DM_SETDEFID = WM_USER + 1, DC_HASDEFID = 0x534B;
// answers to WM_GETDLGCODE
constexpr int DLGC_WANTARROWS = 1, DLGC_WANTTAB = 2, DLGC_WANTALLKEYS = 4, DLGC_WANTMESSAGE = 4,
              DLGC_HASSETSEL = 8, DLGC_DEFPUSHBUTTON = 16, DLGC_UNDEFPUSHBUTTON = 32, DLGC_RADIOBUTTON = 64,
              DLGC_WANTCHARS = 128, DLGC_STATIC = 256, DLGC_BUTTON = 0x2000;
