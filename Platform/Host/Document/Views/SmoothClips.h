// Drawing inside of a path, whose edge is as smooth as that of a filled shape.
#pragma once

#include "Platform/Host/Document/Views/Paths.h"

#include <functional>

FixedRect BoundsOf(const ViewPath& path);

// What is drawn shows within the path, which lies as the drawing state says. Nobody looks for its edge beyond
// the pixels.
void DrawWithin(const ViewPath& path, const PixelRect& pixels, const std::function<void()>& draw);
