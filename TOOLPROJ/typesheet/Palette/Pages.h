// The items of the palette's pages, and the attributes that they stand for.
#pragma once

#include "TOOLPROJ/typesheet/Attributes/TypeAttributes.h"
#include "TOOLPROJ/typesheet/Palette/Palette.h"

void DeclarePageItems(HWND window, PalettePage page);

// What the selection doesn't agree on is shown empty, or mixed.
void FillPalettePage(const TypeAttributes& attributes, HWND window, PalettePage page);

// Takes what the user has entered into the current attributes; false when the item stands for none.
bool TakePageItem(HWND window, int32_t item);

// The pictures of a button: while it is off, on, and mixed (0 for none).
void SetItemPictures(HWND window, int32_t item, int32_t normal, int32_t mixed);
