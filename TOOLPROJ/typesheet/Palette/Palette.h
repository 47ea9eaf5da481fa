// The Type palette: six pages above the style panel. They edit the current attributes, which Apply gives to
// the selection.
#pragma once

#include "Core/API/Palettes.h"

void InstallTypePalette();
void OpenTypePalette();
void CloseTypePalette();
void ProvideTypePalette(PaletteWindowRequest& request); // makes it off screen
void RestoreTypePalette();                              // when it was open as the application quit
void SaveTypePaletteState();
bool HasUnappliedEntries(); // which are lost when the palette is filled anew

// For the palette's own parts.
enum PalettePage : int16_t {
    kCharacterPage,
    kParagraphPage,
    kIndentPage,
    kHyphensPage,
    kSpacingPage,
    kStylesPage
};
constexpr int kPageCount = kStylesPage + 1;

void FillAllPages();
void ShowDescription(); // with the example
bool ValidateShownPage();
