// What the brushes of the paint tools look like: a byte a pixel, 255 in the middle and 0 outside.
#pragma once

#include "Core/API/Brushes.h"

#include <vector>

struct BrushShape {
    int32_t height = 0, width = 0;
    std::vector<uint8_t> pixels;
};

// An ellipse whose edge is as soft as the info says.
BrushShape ComputeBrush(const BrushInfo& info);

// The shape as small as needed to fit a space, in its proportions.
BrushShape ShrinkToFit(const BrushShape& shape, int32_t height, int32_t width);
