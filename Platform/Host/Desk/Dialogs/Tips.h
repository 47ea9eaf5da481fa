#pragma once

#include "Platform/Windows/Types.h"

#include <string>

// What is shown while the pointer rests on an item: the dialog is asked, or else the item's record names a
// text of its module. Empty when there is none.
std::string TipOf(HWND control);

// The mouse does something over a control of a dialog: the tip comes when it rests there.
void LetTipFollow(HWND control, UINT mouseMessage);

// The tip that stands beside the mouse; empty when there is none.
std::string ShownTip();
