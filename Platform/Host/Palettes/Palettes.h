// The parts that BuildPalettes puts together.
#pragma once

#include "Core/API/HostProcs.h"

void BuildPaletteFrames(PaletteProcs& procs);
void BuildPalettePopUps(PaletteProcs& procs);

// The procedure that SetPaletteProc gave the frame around a page, null when there is none.
DialogProc PaletteProcAround(HWND page);
