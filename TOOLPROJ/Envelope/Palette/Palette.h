// The palette "Envelope".
#pragma once

#include "Core/API/Palettes.h"

namespace envelope {

// As it was when it was last open.
WindowState LoadPaletteState();

// At the place of the state; 0 when it can't be made.
HWND CreateEnvelopePalette(const WindowState& state, bool shows);

void UpdatePaletteButtons();

} // namespace envelope
