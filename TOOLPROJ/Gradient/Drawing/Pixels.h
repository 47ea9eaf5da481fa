// Drawing a gradient as an image.
#pragma once

#include "TOOLPROJ/Gradient/Drawing/Indexes.h"
#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

// The pixels of the device that the layout's area touches, as far as the view shows them.
PixelRect PixelsOf(const FillLayout& layout);

// In a preview a checkerboard shows through transparent stops.
void DrawPixels(const Gradient& gradient, const FillLayout& layout, const PixelRect& pixels, bool isPreview);

// Indexes of a colour table at a place of the device, with their opacities if any.
void DrawIndexMap(ByteMap& indexes, const ColorTable& colors, POINT place, ByteMap* coverage = nullptr);

// The same over a checkerboard, whose two colours take the first and last place of the table.
void DrawOverCheckerboard(ByteMap& indexes, ColorTable colors, POINT place, ByteMap& coverage,
                          int32_t cellSize);
