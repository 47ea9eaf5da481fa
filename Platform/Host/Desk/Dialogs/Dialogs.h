#pragma once

#include "Core/API/Attributes.h"
#include "Core/API/Dialogs.h"
#include "Core/API/Input.h"
#include "Core/API/Palettes.h"

// Operations that modules get too: Core/API/Attributes.h tells what they do.
AttributeRef ChooseColourPopup(HWND owner, AttributeRef current, int16_t left, int16_t bottom);
AttributeRef ChooseLineStylePopup(HWND owner, int16_t palette, int16_t left, int16_t bottom);

// Operations that modules get too: Core/API/Dialogs.h tells what they do.
bool AddButtonItem(HWND dialog, int32_t item);
bool AddCheckBoxItem(HWND dialog, int32_t item);
bool AddNumberItem(HWND dialog, const DialogItemSpec* spec);
int32_t GetDialogListCount(HWND dialog, int32_t item);
void DrawResourceBitmap(HDC dc, HINSTANCE module, int32_t bitmap, int32_t left, int32_t top, DWORD operation);
HFONT GetDialogFont();
double GetDialogItemValue(HWND dialog, int32_t item);
void SetDialogItemValue(HWND dialog, int32_t item, double value);
bool ValidateDialogEntries(HWND dialog);
void GetDialogItemText(HWND dialog, int32_t item, char* text, int32_t size);
void SetDialogItemText(HWND dialog, int32_t item, const char* text);
void SelectDialogItemText(HWND dialog, int32_t item, int32_t start, int32_t end);
HWND GetDialogWindow(HWND dialog);

// Operations that modules get too: Core/API/Input.h tells what they do.
void BeginFillDrag(const FillDrag* drag);

// Operations that modules get too: Core/API/Palettes.h tells what they do.
bool RunColorPopup(int32_t h, int32_t v, ColorSpec* color);
