// Menus from resources, and menus that pop up. What pops up is a menu of the Windows layer, so that a person
// chooses from it as from any other.
#include "Platform/Host/Ground/Menus/Build.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <string_view>

namespace {
// An item with this text stands for something of the host's.
constexpr std::string_view kPlaceholder = "%P";

MenuRef ConvertItem(HMENU from, UINT position, OwnerCode owner);

void ConvertItems(HMENU from, MenuRef to, OwnerCode owner) {
    for (int i = 0; i < GetMenuItemCount(from); ++i)
        if (const MenuRef item = ConvertItem(from, UINT(i), owner)) InsertMenuItem(to, item, 0);
}

MenuRef ConvertItem(HMENU from, UINT position, OwnerCode owner) {
    char text[256] = {};
    MENUITEMINFOA info{};
    info.cbSize = sizeof info;
    info.fMask = MIIM_TYPE | MIIM_STATE | MIIM_ID | MIIM_SUBMENU;
    info.dwTypeData = text;
    info.cch = sizeof text;
    GetMenuItemInfoA(from, position, TRUE, &info);
    if (text == kPlaceholder) return {};

    const bool isSeparator = info.fType & MFT_SEPARATOR;
    const bool hasCommand = !isSeparator && !info.hSubMenu;
    const MenuRef item =
        CreateMenuItem(isSeparator ? "-" : text, hasCommand ? owner : 0, hasCommand ? int32_t(info.wID) : 0);
    SetMenuItemEnabled(item, !(info.fState & MFS_DISABLED));
    CheckMenuItem(item, info.fState & MFS_CHECKED);
    ConvertItems(info.hSubMenu, item, owner);
    return item;
}

MenuRef LoadMenuResource(HINSTANCE module, int32_t id, OwnerCode owner) {
    const HMENU resource = LoadMenuA(module, MAKEINTRESOURCEA(WORD(id)));
    if (!resource) return {};
    const MenuRef menu = CreateMenuItem("", 0, 0);
    ConvertItems(resource, menu, owner);
    // The module is asked for the state of its submenu by the menu's own number.
    for (const MenuRef item : FindMenu(menu)->items)
        if (!FindMenu(item)->items.empty()) {
            FindMenu(item)->owner = owner;
            FindMenu(item)->command = id;
        }
    DestroyMenu(resource);
    return menu;
}

// Items without a command of their own get numbers that no module uses, and so do all of the menu bar, where
// the commands of modules meet.
constexpr UINT kFirstOwnNumber = 0x8000;

UINT OwnNumber(MenuRef item) {
    return kFirstOwnNumber + UINT(item.value);
}

UINT NumberInPopUp(MenuRef item) {
    const int32_t command = FindMenu(item)->command;
    return command > 0 && UINT(command) < kFirstOwnNumber ? UINT(command) : OwnNumber(item);
}

HMENU MakeWindowsMenu(MenuRef menu, UINT (*numberOf)(MenuRef item)) {
    const HMENU result = CreatePopupMenu();
    for (const MenuRef reference : FindMenu(menu)->items) {
        const MenuItem& item = *FindMenu(reference);
        const UINT state =
            (item.isEnabled ? MF_ENABLED : MF_GRAYED) | (item.isChecked ? MF_CHECKED : MF_UNCHECKED);
        if (item.text == "-") {
            AppendMenuA(result, MF_SEPARATOR, 0, nullptr);
        } else if (!item.items.empty()) {
            AppendMenuA(result, state | MF_POPUP, MakeWindowsMenu(reference, numberOf).Number(),
                        item.text.c_str());
        } else if (numberOf == NumberInPopUp || item.IsCommand() || item.update) { // no empty menu of the bar
            AppendMenuA(result, state, numberOf(reference), item.text.c_str());
        }
    }
    return result;
}

MenuRef FindByNumber(MenuRef menu, UINT number) {
    return number < kFirstOwnNumber ? FindMenuItem(menu, int32_t(number)) : FindMenuByNumber(number);
}
} // namespace

MenuRef PopUpMenu(MenuRef menu, POINT place) {
    if (!FindMenu(menu)) return {};
    const HMENU shown = MakeWindowsMenu(menu, NumberInPopUp);
    const BOOL chosen = TrackPopupMenu(shown, TPM_RETURNCMD | TPM_NONOTIFY, place.x, place.y, 0,
                                       hostGlobals->mainWindow, nullptr);
    DestroyMenu(shown);
    return chosen ? FindByNumber(menu, UINT(chosen)) : MenuRef();
}

// Such an item can be chosen when the one in the menu bar can.
static void UpdateEditItem(MenuRef item, const char* text, const char* path) {
    SetMenuItemText(item, text);
    const MenuRef own = FindMenuAt(path);
    if (!own) return;
    UpdateMenu(own);
    SetMenuItemEnabled(item, IsMenuItemEnabled(own));
}

static void UpdateCutCopyItem(bool cut, MenuRef item) {
    cut ? UpdateEditItem(item, "Cu&t\tCtrl+X", "Edit > Cut")
        : UpdateEditItem(item, "&Copy\tCtrl+C", "Edit > Copy");
}

static void UpdatePasteItem(MenuRef item) {
    UpdateEditItem(item, "&Paste\tCtrl+V", "Edit > Paste");
}

HMENU MakeWindowsMenu(MenuRef menu) {
    return MakeWindowsMenu(menu, OwnNumber);
}

void ShowMenuBar() {
    const HWND window = hostGlobals->mainWindow;
    if (const HMENU former = GetMenu(window)) DestroyMenu(former);
    SetMenu(window, MakeWindowsMenu(MenuBar()));
}

// Below the name of the menu in the bar, or of the one that it hangs from.
static POINT CornerOf(MenuRef menu) {
    while (FindMenu(menu)->parent != MenuBar()) menu = FindMenu(menu)->parent;
    const HWND window = hostGlobals->mainWindow;
    char text[256] = {};
    for (int i = 0; i < GetMenuItemCount(GetMenu(window)); ++i) {
        GetMenuStringA(GetMenu(window), UINT(i), text, sizeof text, MF_BYPOSITION);
        if (text != FindMenu(menu)->text) continue;
        const RECT place = person::PlaceInMenuBar(window, i);
        return {place.left, place.bottom};
    }
    return {};
}

MenuRef FindMenuByNumber(UINT number) {
    const MenuRef item{int32_t(number - kFirstOwnNumber)};
    return FindMenu(item) ? item : MenuRef();
}

bool OpenMenu(MenuRef menu) {
    UpdateMenu(menu);
    if (!IsMenuItemEnabled(menu)) return false;
    ShowMenuBar();
    const POINT corner = CornerOf(menu);
    const HMENU shown = MakeWindowsMenu(menu);
    const BOOL chosen =
        TrackPopupMenu(shown, TPM_RETURNCMD, corner.x, corner.y, 0, hostGlobals->mainWindow, nullptr);
    DestroyMenu(shown);
    return !chosen || ChooseMenuCommand(FindMenuByNumber(UINT(chosen)));
}

void BuildPopUpMenus(MenuProcs& procs) {
    procs.LoadMenuResource = LoadMenuResource;
    procs.LoadNamedMenu = [](const char* name) { return CreateMenuItem(name, 0, 0); };
    procs.UpdateCutCopyItem = UpdateCutCopyItem;
    procs.UpdatePasteItem = UpdatePasteItem;
}
