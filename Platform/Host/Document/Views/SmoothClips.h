// Drawing inside of a path, whose edge is as smooth as that of a filled shape.
#pragma once

#include "Platform/Host/Document/Views/Paths.h"

#include <cstdint>
#include <functional>
#include <vector>

class Surface;
struct View;

FixedRect BoundsOf(const ViewPath& path);

// Whether the view's shapes and pictures end as pixels, and nobody has taken them over.
bool DrawsPixels(const View& view);

// The pixels that an area touches, as far as the context shows them.
PixelRect ShownPixels(const FixedRect& area, const ViewSettings& settings);

// What is drawn on these pixels of the device shows on what was there before, on each as far as its level
// says.
using LevelsOfPixels = std::function<std::vector<uint8_t>(const Surface& drawn)>;
void DrawOnPixels(const PixelRect& place, const std::function<void()>& draw, const LevelsOfPixels& levels);

// What is drawn shows within the path, which lies as the drawing state says. Nobody looks for its edge beyond
// the pixels.
void DrawWithin(const ViewPath& path, const PixelRect& pixels, const std::function<void()>& draw);
