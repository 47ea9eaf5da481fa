#include "Platform/Windows/User/Menu.h"

#include "Platform/Windows/HandleTable.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/Modules/ResourceReader.h"
#include "Platform/Windows/Modules/Resources.h"

namespace user {
static HandleTable<Menu>& Table() {
    static auto* menus = new HandleTable<Menu>(0x12);
    return *menus;
}

Menu* FindMenu(HMENU menu) {
    return Table().Find(menu.Number());
}

std::vector<int> PathTo(HMENU handle, UINT command) {
    const Menu* menu = FindMenu(handle);
    for (size_t i = 0; menu && i < menu->items.size(); i++) {
        const MenuItem& item = menu->items[i];
        if (!item.submenu && !item.IsSeparator() && item.command == command) return {int(i)};
        std::vector<int> path = PathTo(item.submenu, command);
        if (path.empty()) continue;
        path.insert(path.begin(), int(i));
        return path;
    }
    return {};
}

namespace {
constexpr UINT kStates = MFS_GRAYED | MFS_CHECKED | MFS_HILITE | MFS_DEFAULT;
constexpr UINT kTypes =
    MFT_SEPARATOR | MFT_OWNERDRAW | MFT_BITMAP | MFT_RADIOCHECK | MF_MENUBARBREAK | MF_MENUBREAK;

struct Place {
    Menu* menu = nullptr;
    size_t item = 0;

    MenuItem* Item() const { return menu && item < menu->items.size() ? &menu->items[item] : nullptr; }
};

// A command may name an item in a menu below.
Place FindPlace(HMENU handle, UINT item, bool byPosition) {
    Menu* menu = FindMenu(handle);
    if (!menu || byPosition) return {menu, item};
    for (size_t i = 0; i < menu->items.size(); i++) {
        if (menu->items[i].command == item && !menu->items[i].submenu) return {menu, i};
        const Place below = menu->items[i].submenu ? FindPlace(menu->items[i].submenu, item, false) : Place();
        if (below.Item()) return below;
    }
    return {menu, menu->items.size()};
}

MenuItem MakeItem(UINT flags, uintptr_t command, const char* text) {
    MenuItem item;
    item.type = flags & kTypes;
    item.state = flags & MF_DISABLED ? MFS_GRAYED | (flags & kStates) : flags & kStates;
    item.command = UINT(command);
    if (flags & MF_POPUP) item.submenu = HMENU(UINT(command));
    if (flags & MF_OWNERDRAW)
        item.data = reinterpret_cast<uintptr_t>(text);
    else if (flags & MF_BITMAP)
        item.bitmap = HBITMAP(UINT(reinterpret_cast<uintptr_t>(text)));
    else if (text)
        item.text = text;
    else if (!(flags & MF_POPUP))
        item.type |= MFT_SEPARATOR;
    return item;
}

void TakeInfo(MenuItem& item, const MENUITEMINFOA& info) {
    if (info.fMask & MIIM_STATE) item.state = info.fState & kStates;
    if (info.fMask & MIIM_ID) item.command = info.wID;
    if (info.fMask & MIIM_SUBMENU) item.submenu = info.hSubMenu;
    if (info.fMask & MIIM_DATA) item.data = info.dwItemData;
    if (info.fMask & MIIM_CHECKMARKS) {
        item.checkedMark = info.hbmpChecked;
        item.uncheckedMark = info.hbmpUnchecked;
    }
    if (!(info.fMask & MIIM_TYPE)) return;
    item.type = info.fType & kTypes;
    if (info.fType & MFT_BITMAP)
        item.bitmap = HBITMAP(UINT(reinterpret_cast<uintptr_t>(info.dwTypeData)));
    else if (info.dwTypeData && !(info.fType & (MFT_SEPARATOR | MFT_OWNERDRAW)))
        item.text = info.dwTypeData;
}

// ---- Menus from resources

enum { kLastItem = 0x80, kExtendedPopup = 1 }; // flags of the records

void ReadItems(loader::ResourceReader& reader, HMENU menu) {
    for (UINT flags = 0; !(flags & kLastItem) && !reader.Damaged();) {
        flags = reader.Next();
        const UINT command = flags & MF_POPUP ? 0 : reader.Next();
        const std::string text = FromUnicode(reader.NextText());
        MenuItem item = MakeItem(flags & ~UINT(kLastItem) & ~UINT(MF_POPUP), command,
                                 text.empty() ? nullptr : text.c_str());
        if (flags & MF_POPUP) {
            item.type &= ~UINT(MFT_SEPARATOR);
            item.submenu = CreatePopupMenu();
            ReadItems(reader, item.submenu);
        }
        FindMenu(menu)->items.push_back(item);
    }
}

void ReadExtendedItems(loader::ResourceReader& reader, HMENU menu) {
    for (UINT flags = 0; !(flags & kLastItem) && !reader.Damaged();) {
        reader.Align();
        MenuItem item;
        item.type = reader.Next<uint32_t>() & kTypes;
        item.state = reader.Next<uint32_t>() & kStates;
        item.command = reader.Next<uint32_t>();
        flags = reader.Next();
        item.text = FromUnicode(reader.NextText());
        if (flags & kExtendedPopup) {
            reader.Align();
            reader.Next<uint32_t>(); // help
            item.submenu = CreatePopupMenu();
            ReadExtendedItems(reader, item.submenu);
        }
        FindMenu(menu)->items.push_back(item);
    }
}
} // namespace
} // namespace user

using namespace user;

HMENU CreateMenu() {
    return HMENU(Table().Add(std::make_unique<Menu>()));
}

HMENU CreatePopupMenu() {
    return CreateMenu();
}

HMENU LoadMenuA(HINSTANCE instance, const char* name) {
    const std::span<const std::byte> data = loader::FindResourceData(instance, loader::kMenu, name);
    if (!name || data.empty()) return {};
    loader::ResourceReader reader(data);
    const bool isExtended = reader.Next() == 1;
    reader.Skip(reader.Next()); // more of the header
    const HMENU menu = CreateMenu();
    if (isExtended)
        ReadExtendedItems(reader, menu);
    else
        ReadItems(reader, menu);
    if (!reader.Damaged()) return menu;
    DestroyMenu(menu);
    return {};
}

BOOL DestroyMenu(HMENU handle) {
    const std::unique_ptr<Menu> menu = Table().Remove(handle.Number());
    if (!menu) return FALSE;
    for (const MenuItem& item : menu->items) DestroyMenu(item.submenu);
    return TRUE;
}

static BOOL Insert(HMENU handle, UINT item, bool byPosition, MenuItem added) {
    const Place place = FindPlace(handle, item, byPosition);
    if (!place.menu) return FALSE;
    std::vector<MenuItem>& items = place.menu->items;
    items.insert(items.begin() + ptrdiff_t(std::min(place.item, items.size())), std::move(added));
    return TRUE;
}

BOOL AppendMenuA(HMENU menu, UINT flags, uintptr_t command, const char* text) {
    return Insert(menu, UINT(-1), true, MakeItem(flags, command, text));
}

int GetMenuItemCount(HMENU handle) {
    const Menu* menu = FindMenu(handle);
    return menu ? int(menu->items.size()) : -1;
}

UINT GetMenuItemID(HMENU menu, int position) {
    const MenuItem* item = FindPlace(menu, UINT(position), true).Item();
    return item && !item->submenu ? item->command : UINT(-1);
}

HMENU GetSubMenu(HMENU menu, int position) {
    const MenuItem* item = FindPlace(menu, UINT(position), true).Item();
    return item ? item->submenu : HMENU();
}

UINT GetMenuState(HMENU menu, UINT position, UINT flags) {
    const MenuItem* item = FindPlace(menu, position, flags & MF_BYPOSITION).Item();
    if (!item) return UINT(-1);
    const UINT state = (item->type | item->state) & 0xFFF;
    return item->submenu ? state | MF_POPUP | UINT(GetMenuItemCount(item->submenu)) << 8 : state;
}

// Without a buffer the length is asked for.
static int GiveText(const std::string& text, char* buffer, int size) {
    return buffer && size > 0 ? int(CopyText(text, buffer, size_t(size))) : int(text.size());
}

int GetMenuStringA(HMENU menu, UINT position, char* text, int size, UINT flags) {
    const MenuItem* item = FindPlace(menu, position, flags & MF_BYPOSITION).Item();
    return item ? GiveText(item->text, text, size) : 0;
}

BOOL GetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, MENUITEMINFOA* info) {
    const MenuItem* item = FindPlace(menu, position, byPosition).Item();
    if (!item) return FALSE;
    if (info->fMask & MIIM_STATE) info->fState = item->state;
    if (info->fMask & MIIM_ID) info->wID = item->command;
    if (info->fMask & MIIM_SUBMENU) info->hSubMenu = item->submenu;
    if (info->fMask & MIIM_DATA) info->dwItemData = item->data;
    if (info->fMask & MIIM_CHECKMARKS) {
        info->hbmpChecked = item->checkedMark;
        info->hbmpUnchecked = item->uncheckedMark;
    }
    if (!(info->fMask & MIIM_TYPE)) return TRUE;
    info->fType = item->type;
    if (item->type & MFT_BITMAP)
        info->dwTypeData = reinterpret_cast<char*>(uintptr_t(item->bitmap.Number()));
    else
        info->cch = UINT(GiveText(item->text, info->dwTypeData, int(info->cch)));
    return TRUE;
}

BOOL SetMenuItemInfoA(HMENU menu, UINT position, BOOL byPosition, const MENUITEMINFOA* info) {
    MenuItem* item = FindPlace(menu, position, byPosition).Item();
    if (item) TakeInfo(*item, *info);
    return item != nullptr;
}

static DWORD ChangeState(HMENU menu, UINT position, UINT flags, UINT changed, UINT state) {
    MenuItem* item = FindPlace(menu, position, flags & MF_BYPOSITION).Item();
    if (!item) return DWORD(-1);
    const UINT old = std::exchange(item->state, (item->state & ~changed) | state);
    return old & changed;
}

DWORD CheckMenuItem(HMENU menu, UINT item, UINT flags) {
    return ChangeState(menu, item, flags, MFS_CHECKED, flags & MF_CHECKED);
}

HMENU GetMenu(HWND handle) {
    const Window* window = Find(handle);
    return window ? window->menu : HMENU();
}

BOOL SetMenu(HWND handle, HMENU menu) {
    Window* window = Find(handle);
    if (!window || window->Has(WS_CHILD)) return FALSE;
    window->menu = menu;
    return SetWindowPos(handle, {}, 0, 0, 0, 0,
                        SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}
