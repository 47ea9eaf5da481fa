// A grid of pictures that pops up below a button.
#pragma once

#include "Platform/Windows/Types.h"

namespace extrude {
struct PickerLook {
    int32_t dialog;
    int32_t width, height; // pixels
    int32_t bitmap;        // square pictures, side by side
    int32_t cellCount;
};

// The cell that was chosen, from 0; -1 for none.
int RunPresetPicker(const PickerLook& look, POINT buttonCorner);
} // namespace extrude
