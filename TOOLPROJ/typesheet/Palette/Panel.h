// The style panel below the palette's pages: the choice of a style, Apply, and on the Styles page the buttons
// that make, delete, load and save styles.
#pragma once

#include "TOOLPROJ/typesheet/Palette/Palette.h"

uint8_t StylePanelProc(HWND panel, int32_t item, uint32_t message, void* data);

// Shows the items and the style that go with a page.
void FollowPage(HWND panel, PalettePage page);

// Chooses the entry of the current attributes' style, marked when they depart from it.
void ShowCurrentStyle(HWND panel);
void MarkModifiedStyle(HWND panel);

// The palette doesn't follow the selection meanwhile.
bool IsDeletingStyle();
