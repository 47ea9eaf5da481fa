// The host's own shapes and texts, as the command line and tools make them. The new object is selected. The
// user is told when the layer takes none.
#pragma once

#include "Core/API/Objects.h"

#include <string_view>
#include <vector>

// A line, rectangle or oval through two points, a polygon, or a Bezier path with four points for each
// segment.
void DrawShape(int16_t kind, const std::vector<ZVFixedPoint>& points);
void DrawText(ZVFixedPoint topLeft, std::u16string_view text);
void DrawCopiedText(); // near the page's top left corner, in lines that lie on the page
