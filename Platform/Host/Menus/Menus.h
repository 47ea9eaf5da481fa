// The menus as the user meets them, for the host's own code.
#pragma once

#include "Core/API/Menus.h"

#include <string>
#include <vector>

struct MenuItem {
    std::string text; // with its shortcut behind a tab
    OwnerCode owner = 0;
    int32_t command = 0;
    bool isEnabled = true;
    bool isChecked = false;
    MenuRef parent;
    std::vector<MenuRef> items; // of a menu

    std::string PlainText() const; // as the menu shows it: "&Find...\tCtrl+F" is "Find..."
};

// Null when it is gone.
MenuItem* FindMenu(MenuRef menu);

// All commands that modules have put into the host's menus, submenus included.
std::vector<MenuRef> MenuCommands();

// Chooses a module's command as the user would: the module brings the item up to date first, and a dimmed one
// isn't run. False when there is no such command or it is dimmed.
bool ChooseMenuCommand(OwnerCode owner, int32_t command);
bool ChooseMenuCommand(const std::string& text); // without shortcut and access key
