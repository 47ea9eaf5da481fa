// The controls above the ruler's scale. Each change is applied at once.
#pragma once

#include "Platform/Windows/Types.h"

void ResetRulerBars();
void InitRulerBar(HWND bar);
void ForgetRulerBar(HWND bar);

// The window messages of the controls; true for those that it takes.
bool TakeBarMessage(HWND bar, UINT message, LPARAM lParam);

// Shows the selection's attributes, and the selected stop.
void UpdateRulerBar(HWND bar);
void UpdateTabsToolbar(HWND bar);

// In the bars of all documents.
void RefillFontLists();
