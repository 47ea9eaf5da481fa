// Menu bars, menu commands and pop-up menus.
//
// A menu, an item and a command are all a MenuRef: a submenu is an item that holds others. A module makes
// commands at kMsgInstall and puts them into a group of the host's menus; from then on it gets the messages
// below for them. Texts are copied; what follows a tab is the shortcut, an ampersand marks the access key.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// To the module that owns the command.
constexpr uint32_t kMsgRunMenuCommand = 0xa000028; // MenuCommand: chosen, or its shortcut pressed
constexpr uint32_t kMsgUpdateMenuCommand =
    0xa000029; // MenuCommand: its menu opens; enable, dim, check or rename it
constexpr uint32_t kMsgShowMenuCommandHelp =
    0xa00002a; // MenuCommand: show its help with ShowHelpText(text, 1)
struct MenuCommand {
    MenuRef item;
    int32_t command;
};

// To the owner of an object: its context menu is about to open, and one of the items it added was chosen.
constexpr uint32_t kMsgObjectContextClick = 0x1d000022;  // ObjectContextClick
constexpr uint32_t kMsgAddObjectMenuItems = 0x1d000023;  // ObjectMenu
constexpr uint32_t kNotifyObjectMenuCommand = 0xb00002e; // ObjectMenuCommand
struct ObjectContextClick {
    uint8_t handled; // set to 1 when the owner showed a menu of its own
    ShortPoint viewPoint;
    ObjectRef object;
};
struct ObjectMenu {
    MenuRef menu;
    ObjectRef object;
};
struct ObjectMenuCommand {
    OwnerCode owner;
    int32_t command;
    int32_t handled; // set to 1 by the owner
};

// To the running tracker: enable or dim items of the Edit menu.
constexpr uint32_t kMsgUpdateCutCopy = 0x3d000001; // EditMenuItem
constexpr uint32_t kMsgUpdatePaste = 0x3d000002;   // EditMenuItem
constexpr uint32_t kMsgUpdateEditItem = 0x300004f; // EditMenuItem
struct EditMenuItem {
    MenuRef item;
    MenuRef cutCopyItem;   // the item again, for kMsgUpdateCutCopy
    const void* clipboard; // for kMsgUpdatePaste
};

struct MenuCommandRecord {
    const char* title;
    OwnerCode owner;
    int32_t command;
    int32_t helpId; // a text or picture of the host's
};

struct MenuProcs {
    // A command that belongs to a module, not yet in a menu; 0 when it can't be made.
    MenuRef (*CreateMenuCommand)(const MenuCommandRecord* record);

    // Puts a command, an item, or what a menu from resources holds at the end of a group of the host's menus.
    // False when there is no such group; the caller then disposes of it.
    bool (*AddCommandToMenu)(int32_t group, MenuRef command);

    // Commands in the host's Acquire and Export menus.
    void (*AddAcquireMenuItem)(const char* text, OwnerCode owner, int32_t command, int32_t helpId);
    void (*AddExportMenuItem)(const char* text, OwnerCode owner, int32_t command, int32_t helpId);

    // An item for a menu of the module's own; the text "-" makes a separator.
    MenuRef (*CreateMenuItem)(const char* text, OwnerCode owner, int32_t command);

    // Position counts from 1; 0 puts the item at the end. The item belongs to the menu afterwards.
    Status (*InsertMenuItem)(MenuRef menu, MenuRef item, int32_t position);
    void (*RemoveMenuItem)(MenuRef menu, int32_t position); // and frees it

    // Separators count too.
    int32_t (*CountMenuItems)(MenuRef menu);
    MenuRef (*GetMenuItem)(MenuRef menu, int32_t position);
    MenuRef (*FindMenuItem)(MenuRef menu, int32_t command); // also in submenus; 0 when there is none
    int32_t (*GetMenuItemCommand)(MenuRef item);

    // The text as it is shown, with its shortcut.
    void (*GetMenuItemText)(MenuRef item, char* text, int32_t size);
    void (*SetMenuItemText)(MenuRef item, const char* text);

    void (*SetMenuItemEnabled)(MenuRef item, bool enabled);
    void (*DisableMenuItem)(MenuRef item);
    void (*CheckMenuItem)(MenuRef item, bool checked);

    // A menu of a module's resources, 0 when there is none; the caller disposes of it. The owner is asked for
    // the state of the submenus directly in it, too: their command is the menu's number.
    MenuRef (*LoadMenuResource)(HINSTANCE module, int32_t id, OwnerCode owner);

    // A fresh, empty menu of that name for a pop-up, which the caller fills.
    MenuRef (*LoadNamedMenu)(const char* name);

    // Frees a menu with its items, or a command, and takes it out of the menus where it stands.
    void (*DisposeMenu)(MenuRef menu);

    // Lets the user choose from a menu at a point of the view; 0 when nothing was chosen. The item may lie in
    // a submenu.
    MenuRef (*PopUpMenuAt)(MenuRef menu, const ShortPoint* viewPoint);

    // The host's own context menu for the text being edited.
    void (*ShowEditorContextMenu)(const ShortPoint* viewPoint, int16_t modifiers, ObjectRef text);

    // Set the text and state of Cut, Copy and Paste items in a menu of the module's own.
    void (*UpdateCutCopyItem)(bool cut, MenuRef item);
    void (*UpdatePasteItem)(MenuRef item);

    // Keys that run a module's commands while a window has the focus; the table stays the module's resource.
    void (*AttachAccelerators)(OwnerCode owner, HWND window, HACCEL accelerators);
};

struct MenuGlobals {};
