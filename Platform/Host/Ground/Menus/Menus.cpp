#include "Platform/Host/Ground/Menus/Menus.h"

#include "Platform/Host/Ground/Menus/Build.h"
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cstring>

namespace {
struct Menus {
    RefTable<MenuKind, MenuItem> all;
};

template <class Visitor> bool ForEachItem(MenuRef menu, Visitor visit) {
    const MenuItem* found = FindMenu(menu);
    if (!found) return false;
    for (const MenuRef item : std::vector<MenuRef>(found->items))
        if (visit(item) || ForEachItem(item, visit)) return true;
    return false;
}

void TakeOut(MenuRef item) {
    MenuItem* found = FindMenu(item);
    if (MenuItem* parent = found ? FindMenu(found->parent) : nullptr) std::erase(parent->items, item);
    if (found) found->parent = {};
}
} // namespace

MenuRef CreateMenuItem(const char* text, OwnerCode owner, int32_t command) {
    auto item = std::make_unique<MenuItem>();
    item->text = text;
    item->owner = owner;
    item->command = command;
    return State<Menus>().all.Add(std::move(item));
}

static MenuRef CreateMenuCommand(const MenuCommandRecord* record) {
    return CreateMenuItem(record->title, record->owner, record->command);
}

Status InsertMenuItem(MenuRef menu, MenuRef item, int32_t position) {
    MenuItem* parent = FindMenu(menu);
    MenuItem* child = FindMenu(item);
    if (!parent || !child || parent == child || position < 0) return -1;
    TakeOut(item);
    const size_t place =
        position == 0 ? parent->items.size() : std::min(size_t(position - 1), parent->items.size());
    parent->items.insert(parent->items.begin() + ptrdiff_t(place), item);
    child->parent = menu;
    return kNoError;
}

MenuRef GetMenuItem(MenuRef menu, int32_t position) {
    const MenuItem* found = FindMenu(menu);
    return found && position >= 1 && size_t(position) <= found->items.size()
               ? found->items[size_t(position - 1)]
               : MenuRef();
}

MenuRef FindMenuItem(MenuRef menu, int32_t command) {
    MenuRef result;
    ForEachItem(menu, [&](MenuRef item) {
        const MenuItem* found = FindMenu(item);
        if (found->items.empty() && found->command == command) result = item;
        return bool(result);
    });
    return result;
}

void DisposeMenu(MenuRef menu) {
    const MenuItem* found = FindMenu(menu);
    if (!found) return;
    TakeOut(menu);
    for (const MenuRef item : std::vector<MenuRef>(found->items)) DisposeMenu(item);
    State<Menus>().all.Remove(menu);
}

static int32_t CountMenuItems(MenuRef menu) {
    const MenuItem* found = FindMenu(menu);
    return found ? int32_t(found->items.size()) : 0;
}

static void GetMenuItemText(MenuRef item, char* text, int32_t size) {
    const MenuItem* found = FindMenu(item);
    if (size > 0) std::snprintf(text, size_t(size), "%s", found ? found->text.c_str() : "");
}

void SetMenuItemText(MenuRef item, const char* text) {
    if (MenuItem* found = FindMenu(item)) found->text = text;
}

void SetMenuItemEnabled(MenuRef item, bool enabled) {
    if (MenuItem* found = FindMenu(item)) found->isEnabled = enabled;
}

static void CheckItem(MenuRef item, bool checked) {
    if (MenuItem* found = FindMenu(item)) found->isChecked = checked;
}

int32_t GetMenuItemCommand(MenuRef item) {
    const MenuItem* found = FindMenu(item);
    return found ? found->command : 0;
}

MenuItem* FindMenu(MenuRef menu) {
    return State<Menus>().all.Find(menu);
}

void DisableMenuItem(MenuRef item) {
    SetMenuItemEnabled(item, false);
}

bool IsMenuItemEnabled(MenuRef item) {
    return FindMenu(item) && FindMenu(item)->isEnabled;
}

void CheckMenuItem(MenuRef item, bool checked) {
    CheckItem(item, checked);
}

void BuildMenus(HostProcs& procs) {
    procs.CreateMenuCommand = CreateMenuCommand;
    procs.CreateMenuItem = CreateMenuItem;
    procs.InsertMenuItem = InsertMenuItem;
    procs.RemoveMenuItem = [](MenuRef menu, int32_t position) { DisposeMenu(GetMenuItem(menu, position)); };
    procs.CountMenuItems = CountMenuItems;
    procs.GetMenuItem = GetMenuItem;
    procs.FindMenuItem = FindMenuItem;
    procs.GetMenuItemCommand = GetMenuItemCommand;
    procs.GetMenuItemText = GetMenuItemText;
    procs.SetMenuItemText = SetMenuItemText;
    procs.SetMenuItemEnabled = SetMenuItemEnabled;
    procs.DisableMenuItem = DisableMenuItem;
    procs.CheckMenuItem = CheckMenuItem;
    procs.DisposeMenu = DisposeMenu;
    BuildMenuBar(procs);
    BuildPopUpMenus(procs);
    BuildShortcuts(procs);
}
