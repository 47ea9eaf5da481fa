// QuickDraw pictures, which older documents hold.
#pragma once

#include "Core/API/Types.h"

#include <cstdint>
#include <span>

// Draws a picture into the rectangle. False when it has more than lines, frames and ovals; nothing is drawn
// then.
bool DrawQuickDrawPicture(std::span<const uint8_t> picture, const FixedRect& bounds);
