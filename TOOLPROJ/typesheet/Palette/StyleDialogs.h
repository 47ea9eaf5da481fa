// The dialogs for making and deleting styles. They answer false when they are cancelled.
#pragma once

#include "TOOLPROJ/typesheet/Palette/StyleLists.h"
#include "TOOLPROJ/typesheet/Styles/Changes.h"

// The name that comes back is valid, and either new or to be replaced.
bool RunCreateStyleDialog(StyleOptions& options);

// `entry` is the one to begin with, and then the one that was chosen.
bool RunDeleteStyleDialog(std::string& entry);

// The two radio buttons for type styles and paragraph styles, whose numbers follow each other.
void DeclareSideButtons(HWND dialog, int32_t characterItem, int32_t paragraphItem);
