// Changing the outline of a selection mask by a radius.
#pragma once

#include "TOOLPROJ/brushwork/Frame/Pixels.h"

// Some rows of a mask, with `radius` more pixels all around them. A pass may overwrite all of it.
struct MaskWindow {
    int32_t rows, columns, radius;
    OutRows pixels; // the first one inside the margin
};
using MaskPass = void(const MaskWindow& mask, OutRows result);

// The most and the least in an octagon around each pixel.
MaskPass ExpandMask, ContractMask;
// The mean of what is selected in a square around each pixel, where that is more than half of it.
MaskPass SmoothMask;
// A band on both sides of the edge, which fades from its middle. It needs the whole mask at once.
MaskPass BorderMask;
