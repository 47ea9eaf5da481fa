// What the view shows in paint mode beside the image's own pixels.
#pragma once

#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Windows/Types.h"

// Lays what floats over the image, and a chequered ground under it when that is asked for.
void ShowFloatAndTransparency(ImageRef image, RgbImage& shown);

// The edges of the selection, and the grid of fat bits, in an area of the view.
void DrawPaintMarks(HDC context, const RECT& area);
