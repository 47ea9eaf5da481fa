// A menu as this layer keeps it.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

struct MenuItem {
    UINT type = 0;  // MFT_...
    UINT state = 0; // MFS_...
    UINT command = 0;
    std::string text; // a tab divides it from its shortcut
    HMENU submenu;
    uintptr_t data = 0;
    HBITMAP bitmap, checkedMark, uncheckedMark;

    bool IsSeparator() const { return type & MFT_SEPARATOR; }
    bool IsEnabled() const { return !(state & MFS_GRAYED) && !IsSeparator(); }
};

struct Menu {
    std::vector<MenuItem> items;
};
Menu* FindMenu(HMENU menu);

// Where an item with the command lies: the places to go through from the menu down. Empty when there is none.
std::vector<int> PathTo(HMENU menu, UINT command);

} // namespace user
