// Small services for a module's dialogs and their menus.
#pragma once

#include "Core/API/Dialogs.h"
#include "Core/API/Menus.h"

// Puts a new command into a menu, at a position from 1 on or 0 for the end; answers it, or 0.
MenuRef AddCommandMenuItem(MenuRef menu, const char* text, OwnerCode owner, int32_t command,
                           int32_t position);
// Not in submenus. The index counts from 1; it is 0 when there is none.
MenuRef FindMenuItemByCommand(MenuRef menu, int32_t command, int32_t* index);

// Where the mouse is, in the item's own window, or in the whole one with item 0.
void GetMousePointInWindow(HWND window, ShortPoint* point, int32_t item);
// Whether the key that zooms is held.
bool QueryHostFlag();

// The first and last row that a list shows; 0 for an empty one.
void GetVisibleListRows(HWND dialog, int32_t item, int32_t* first, int32_t* last);

// What the dialog was ended with; 0 as well when no tool with the code is loaded.
uint8_t RunToolDialog(OwnerCode tool, int16_t dialogId, DialogProc procedure, void* userData,
                      const char* title);
