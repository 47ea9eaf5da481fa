// The buttons of the palette's pages, drawn as the tabs of a stack of cards.
#pragma once

#include "Core/API/PaletteBars.h"

// For the labels, as long as the palette exists.
void CreatePaletteFonts();
void DeletePaletteFonts();

void DrawPaletteTab(HDC context, HWND bar, int32_t index, bool isCurrent);
