#pragma once

#include "Platform/Host/Document/Objects/Model.h"

#include <optional>

// What an object covers on its page, with its arrowheads, the tips of its corners and letters that reach out
// of their frame, as far as its clip path lets them show. Nothing when it isn't drawn. No line is thinner
// than a pixel, of which `scale` make a point.
std::optional<FixedRect> PaintedBounds(const Object& object, double scale);
