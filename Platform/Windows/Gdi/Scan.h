// Which pixels shapes and lines cover. A pixel stands for the point with its whole coordinates; of the pixels
// on a shape's edge, those on the left and upper edges belong to it.
#pragma once

#include "Platform/Windows/Gdi/Area.h"
#include "Platform/Windows/Gdi/Geometry.h"
#include <functional>

namespace gdi {

// The pixels from left up to right, without it, in row y.
using RunSink = std::function<void(int y, int left, int right)>;

// The inside of the figures, whether they are closed or not, as far as it lies in the bounds.
void ScanInside(const Outline& outline, int fillMode, const RECT& bounds, const RunSink& sink);

// The inside as an area.
Area AreaInside(const Outline& outline, int fillMode);

// A line one pixel wide, without its last pixel: joined lines draw every pixel once. Answers how many pixels
// it has, in the bounds or not.
int ScanLine(Vector from, Vector to, const RECT& bounds, const RunSink& sink);

} // namespace gdi
