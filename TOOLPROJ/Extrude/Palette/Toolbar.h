// The palette's tool bar: turning in steps, and presets.
#pragma once

#include "Platform/Windows/Types.h"

namespace extrude {
void BuildToolbar(HWND page);
// The presets of the two kinds of solid, and the buttons that turn.
void EnablePaletteToolbar(bool parallel, bool revolved, bool turns);
// False for the palette's other items.
bool TakeToolbarButton(int32_t button);
} // namespace extrude
