// Menus and keyboard shortcuts.
#pragma once

#include "Platform/Windows/User/Messages.h"

// ---- Menus

constexpr int MF_BYCOMMAND = 0; // an item is named by its command, also one in a menu below
constexpr int MF_BYPOSITION = 0x400, MF_ENABLED = 0, MF_GRAYED = 1, MF_DISABLED = 2, MF_UNCHECKED = 0,
              MF_CHECKED = 8, MF_STRING = 0, MF_BITMAP = 4;
constexpr int MF_POPUP = 0x10; // the command is the handle of a menu
constexpr int MF_MENUBARBREAK = 0x20, MF_MENUBREAK = 0x40, MF_HILITE = 0x80, MF_OWNERDRAW = 0x100,
              MF_SEPARATOR = 0x800, MFT_STRING = MF_STRING, MFT_BITMAP = MF_BITMAP,
              MFT_OWNERDRAW = MF_OWNERDRAW;
constexpr int MFT_RADIOCHECK = 0x200; // the check is a dot
constexpr int MFT_SEPARATOR = MF_SEPARATOR, MFS_GRAYED = 3, MFS_DISABLED = MFS_GRAYED,
              MFS_CHECKED = MF_CHECKED, MFS_HILITE = MF_HILITE, MFS_DEFAULT = 0x1000;
constexpr int MIIM_STATE = 1, MIIM_ID = 2, MIIM_SUBMENU = 4, MIIM_CHECKMARKS = 8, MIIM_TYPE = 16,
              MIIM_DATA = 32;
struct MENUITEMINFOA {
    UINT cbSize, fMask, fType, fState, wID;
    HMENU hSubMenu;
    HBITMAP hbmpChecked, hbmpUnchecked;
    uintptr_t dwItemData;
    char* dwTypeData; // the text; to read it, a buffer with cch bytes, or null to learn the length
    UINT cch;
};

HMENU CreateMenu(); // a menu bar
HMENU CreatePopupMenu();
HMENU LoadMenuA(HINSTANCE instance, const char* name);
BOOL DestroyMenu(HMENU menu); // those below it too

BOOL AppendMenuA(HMENU menu, UINT flags, uintptr_t command, const char* text);

int GetMenuItemCount(HMENU menu);             // -1 for no menu
UINT GetMenuItemID(HMENU menu, int position); // 0xFFFFFFFF for an item that opens a menu, and for none
HMENU GetSubMenu(HMENU menu, int position);
UINT GetMenuState(HMENU menu, UINT item, UINT flags); // 0xFFFFFFFF for none
int GetMenuStringA(HMENU menu, UINT item, char* text, int size, UINT flags);
BOOL GetMenuItemInfoA(HMENU menu, UINT item, BOOL byPosition, MENUITEMINFOA* info);
BOOL SetMenuItemInfoA(HMENU menu, UINT item, BOOL byPosition, const MENUITEMINFOA* info);
// Answers the old state, or 0xFFFFFFFF.
DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags);

HMENU GetMenu(HWND window);
BOOL SetMenu(HWND window, HMENU menu);

constexpr int TPM_LEFTALIGN = 0, TPM_RIGHTBUTTON = 2, TPM_CENTERALIGN = 4, TPM_RIGHTALIGN = 8,
              TPM_VCENTERALIGN = 0x10, TPM_BOTTOMALIGN = 0x20, TPM_NONOTIFY = 0x80, TPM_RETURNCMD = 0x100;
struct TPMPARAMS {
    UINT cbSize;
    RECT rcExclude;
};
// Shows a menu at a point of the screen until the person has chosen or left it. The owner gets WM_COMMAND,
// unless the command is asked for as the answer.
BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int reserved, HWND owner, const RECT* ignored);
BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS* exclude);

// ---- Shortcuts

struct ACCEL {
    BYTE fVirt;
    WORD key, cmd;
};
constexpr int FVIRTKEY = 1, FSHIFT = 4, FCONTROL = 8, FALT = 16;
HACCEL LoadAcceleratorsA(HINSTANCE instance, const char* name);
HACCEL CreateAcceleratorTableA(const ACCEL* entries, int count);
// Sends the window WM_COMMAND with 1 in the high word when the message is a key of the table; then it is done
// with.
int TranslateAcceleratorA(HWND window, HACCEL table, const MSG* message);
