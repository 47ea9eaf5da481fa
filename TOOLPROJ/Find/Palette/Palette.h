// The palette: a bar of two pages, a strip of buttons, and below that an area of options that may be hidden.
#pragma once

#include "TOOLPROJ/Find/Palette/Items.h"

// 0 when it is open already. It shows if it did when it was last there, or when it is asked to.
HWND OpenFindPalette(int16_t left, int16_t top, bool shows);
void RefreshPalette();
void FollowSelection();
void UpdateClearButton();

// The Text page, with its part of the options.
void InitTextPage(HWND page);
void InitTextOptions(HWND area);
void RefreshTextPage();
void ShowTextAttributes();
void TakeTextItem(int32_t item);

// The Objects page, with the list of criteria sets.
void InitObjectsPage(HWND page);
void InitObjectsOptions(HWND area);
void RefreshObjectsPage();
void SelectCriteria(int32_t number);
void TakeObjectsItem(int32_t item);
void DrawCriteriaCell(const DialogDrawing& row);
LRESULT TypePopupProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam);
