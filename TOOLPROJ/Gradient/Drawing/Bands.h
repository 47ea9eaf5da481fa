// Drawing a gradient as shapes of one colour each, which print and export as vectors.
#pragma once

#include "TOOLPROJ/Gradient/Drawing/Layout.h"

// The view must be clipped to the shape that is filled.
void DrawBands(const Gradient& gradient, const FillLayout& layout, int32_t count);

// The same bands as an image, with a mask for transparent stops.
Status DrawMaskedBands(const Gradient& gradient, const FillLayout& layout, int32_t count);
