// The parts that BuildPalettes puts together.
#pragma once

#include "Core/API/HostProcs.h"
#include "Core/API/Palettes.h"

// Operations that modules get too: Core/API/Palettes.h tells what they do.
void SelectBarButton(HWND bar, int32_t page);
void ShowPaletteWindow(HWND window);

void BuildPaletteFrames(PaletteProcs& procs);
void BuildFillPalettes(HostProcs& procs);
void BuildPickers(HostProcs& procs);

// A bar takes the messages of Core/API/PaletteBars.h, and keeps for them what its buttons show.
void LetModuleDrawBar(HWND bar);
void NoteBarButton(HWND bar, const char* label, HICON icon, int32_t width);

// The module that a palette frame belongs to, 0 for other windows.
OwnerCode OwnerOfFrame(HWND window);
