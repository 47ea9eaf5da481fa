#pragma once

#include "Platform/Windows/Types.h"

#include <string>

// What is shown while the pointer rests on an item: the dialog is asked, or else the item's record names a
// text of its module. Empty when there is none.
std::string TipOf(HWND control);
