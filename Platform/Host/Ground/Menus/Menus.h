// The menus as the user meets them, for the host's own code.
#pragma once

#include "Core/API/Menus.h"
#include "Core/API/Tools.h"

#include <string>
#include <vector>

struct MenuItem {
    std::string text; // with its shortcut behind a tab
    OwnerCode owner = 0;
    int32_t command = 0;
    bool isEnabled = true;
    bool isChecked = false;
    PluginRef filter;                                // which the host runs when the item is chosen
    void (*run)(const MenuItem& item) = nullptr;     // what the host does itself in the name of the owner
    bool (*isReady)(const MenuItem& item) = nullptr; // whether that can be done now; else the owner says it
    MenuRef parent;
    std::vector<MenuRef> items; // of a menu

    std::string PlainText() const; // as the menu shows it: "&Find...\tCtrl+F" is "Find..."
};

// Null when it is gone.
MenuItem* FindMenu(MenuRef menu);

// An item's text behind those of its menus: "Filter > Blur > Gaussian Blur...".
std::string MenuPath(MenuRef item);

// All commands and filters that modules have put into the host's menus, submenus included.
std::vector<MenuRef> MenuCommands();

// What the status line says of a command while the pointer rests on it.
std::string MenuHelp(MenuRef item);

// Lets the modules bring their texts and states up to date, as when the menus open.
void UpdateMenuCommands();

// A submenu of the Filter menu, or that menu itself without a category.
MenuRef FilterMenu(const std::string& category);

void DropMenuCommandsOf(OwnerCode owner);

// Chooses a module's command as the user would: the module brings the item up to date first, and a dimmed one
// isn't run. False when there is no such command or it is dimmed.
bool ChooseMenuCommand(OwnerCode owner, int32_t command);
bool ChooseMenuCommand(const std::string& text); // without shortcut and access key
bool ChooseMenuCommand(MenuRef item);
