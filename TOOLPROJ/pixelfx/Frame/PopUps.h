// Pop-ups of dialogs with a menu from the module's resources.
#pragma once

#include "Core/API/Types.h"
#include "Platform/Windows/Types.h"

// Declares the item and gives it the menu; 0 when the menu is missing.
MenuRef AddPopUp(HWND dialog, int32_t item, int32_t menuId);

// When the dialog closes.
void DisposePopUpMenu(HWND dialog, int32_t item);
