// The menus as the user meets them, for the host's own code. The menu bar is one tree: it holds menus such as
// "Edit", which hold commands of the host and of modules, and further menus.
#pragma once

#include "Core/API/Menus.h"
#include "Core/API/Tools.h"
#include "Core/API/Undo.h"

#include <functional>
#include <string>
#include <vector>

struct MenuItem {
    std::string text; // with its shortcut behind a tab
    std::string name; // what it is called when its text changes: "Undo", which shows as "Undo Move"
    OwnerCode owner = 0;
    int32_t command = 0;
    bool isEnabled = true;
    bool isChecked = false;
    PluginRef filter; // which the host runs when the item is chosen

    // What the host does itself, also in the name of an owner; else the owner is told.
    std::function<void(const MenuItem& item)> run;
    std::function<void(const MenuItem& item)> repeat; // "Again", when that does it otherwise
    // Brings text and state up to date as the menu opens, or the items of a menu; else the owner is asked.
    std::function<void(MenuRef item)> update;

    MenuRef parent;
    std::vector<MenuRef> items; // of a menu

    std::string PlainText() const; // as the menu shows it: "&Find...\tCtrl+F" is "Find..."
    std::string Name() const { return name.empty() ? PlainText() : name; }
    bool IsCommand() const { return items.empty() && (owner || run); } // and no menu or separator
};

// Null when it is gone.
MenuItem* FindMenu(MenuRef menu);

// A text in which an ampersand is one, and marks no access key.
std::string MenuText(std::string plain);

// ---- The menu bar

// Its items are the menus, from left to right.
MenuRef MenuBar();

// A menu of the bar, such as "Text > Show"; made when there is none.
MenuRef MenuAt(const std::string& path);

// A menu or command by its path, 0 when there is none.
MenuRef FindMenuAt(const std::string& path);

// An item's name behind those of its menus: "Filter > Blur > Gaussian Blur...".
std::string MenuPath(MenuRef item);

// A menu that makes its items anew whenever it opens, such as a list of documents.
struct ListedItem {
    std::string text; // as it is shown
    bool isChecked;
    std::function<void()> run;
    bool isEnabled = true;
};
void ListInMenu(const std::string& path, std::function<std::vector<ListedItem>()> list);

// Brings a menu with all that hangs from it up to date, as when it opens.
void UpdateMenu(MenuRef menu);
bool IsMenuUpdating(); // while a module is asked whether a command can be chosen
int CountCommandsRun();

// All commands and filters of the bar, submenus included.
std::vector<MenuRef> MenuCommands();

// What the status line says of a command while the pointer rests on it.
std::string MenuHelp(MenuRef item);

void DropMenuCommandsOf(OwnerCode owner);

// Chooses a command as the user would: it is brought up to date first, and a dimmed one isn't run. False when
// there is no such command or it is dimmed.
bool ChooseMenuCommand(OwnerCode owner, int32_t command);
bool ChooseMenuCommand(const std::string& text); // without shortcut and access key
bool ChooseMenuCommand(MenuRef item);

// ---- Menus on the screen

// The bar or a menu of it, as it is now, for the Windows layer; the caller destroys it.
HMENU MakeWindowsMenu(MenuRef menu);

// Gives the main window the menu bar as it is now.
void ShowMenuBar();

// The item that such a menu tells by this number; 0 for none.
MenuRef FindMenuByNumber(UINT number);

bool IsMenuItemEnabled(MenuRef item);

// Has the user choose from a menu at a place of the screen; 0 when nothing was chosen.
MenuRef PopUpMenu(MenuRef menu, POINT place);

// Opens a menu of the bar for the user, and does what is chosen. False when it is dimmed.
bool OpenMenu(MenuRef menu);

// Operations that modules get too: Core/API/Menus.h tells what they do.
bool AddCommandToMenu(int32_t group, MenuRef command);
MenuRef CreateMenuItem(const char* text, OwnerCode owner, int32_t command);
Status InsertMenuItem(MenuRef menu, MenuRef item, int32_t position);
MenuRef GetMenuItem(MenuRef menu, int32_t position);
MenuRef FindMenuItem(MenuRef menu, int32_t command);
void DisposeMenu(MenuRef menu);
void SetMenuItemText(MenuRef item, const char* text);
void SetMenuItemEnabled(MenuRef item, bool enabled);
int32_t GetMenuItemCommand(MenuRef item);
void DisableMenuItem(MenuRef item);
void CheckMenuItem(MenuRef item, bool checked);

// Operations that modules get too: Core/API/Undo.h tells what they do.
Status RepeatLastCommand();
bool GetAgainText(char* text, int32_t size);
