// What is remembered of windows from one run to the next.
#pragma once

#include "Core/API/Palettes.h"

// The application quits: what stands now comes back at the next start.
void NoteLastPalettes();

// The corners where windows are to open: where they were in an earlier run, or where the user has put them.
void NoteGivenPlace(POINT corner);
bool IsAtGivenPlace(HWND window);

// A part of BuildDialogs.
// Operations that modules get too: Core/API/Palettes.h tells what they do.
void LoadWindowState(OwnerCode owner, int32_t id, WindowState* state);

void BuildWindowStates(PaletteProcs& procs);
