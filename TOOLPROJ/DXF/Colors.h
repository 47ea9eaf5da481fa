// The colours that DXF files name by an index.
#pragma once

#include "Core/API/Colors.h"

// Indices with a meaning of their own. Others up to 255 are fixed colours.
constexpr int16_t kDxfColorOfBlock = 0;
constexpr int16_t kDxfColorOfLayer = -1;
constexpr int16_t kDxfBlack = 7;   // white on a dark screen
constexpr int16_t kDxfWhite = 255; // on every screen, and on paper

RGBColor DxfColorToRgb(int16_t index); // black for those with a meaning of their own

// The nearest colour of a file, 1 to 255.
int16_t RgbToDxfColor(RGBColor color);
