// What is remembered of windows from one run to the next.
#pragma once

#include "Core/API/Palettes.h"

// The application quits: what stands now comes back at the next start.
void NoteLastPalettes();

// Whether a window stands where it did in an earlier run.
bool IsAtStoredPlace(HWND window);

// A part of BuildDialogs.
void BuildWindowStates(PaletteProcs& procs);
