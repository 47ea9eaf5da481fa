// The Brushes palette: the brushes, and a slider and a pop-up that the chosen tool fills. It keeps these
// values while it is closed too; a tool reads them back when it paints.
#pragma once

#include "Core/API/ToolRequests.h"

constexpr int32_t kBrushesPaletteId = 1;

BrushPaletteState GetBrushPaletteState();
void SetBrushPopupMenu(MenuRef menu);      // stays the tool's; 0 dims the pop-up
void SetBrushPopupValue(int32_t item);     // -1 shows the first one; 0 dims the pop-up
void SetBrushSlider(int32_t percent);      // 0 dims it
void SetBrushSliderName(const char* name); // null or empty hides it
int16_t SelectBrush(int32_t number);       // answers the nearest one that there is; 0 is none
void ClearBrushesPalette();                // of all that a tool has put in

void ShowBrushList(); // after it has changed

Status OpenBrushesPalette(int32_t left, int32_t top);
void ShowBrushesPalette();
void ToggleBrushesPalette();
bool IsBrushesPaletteShown();
void RestoreBrushesPalette();
void RememberPaletteVisible();

// The brushes pop up over a control of the host's.
void ShowBrushPicker(HWND control);
