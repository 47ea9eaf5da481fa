// The module's colours as the host's, and back.
#pragma once

#include "Core/API/Colors.h"
#include "TOOLPROJ/Extrude/Shading/Colors.h"

namespace extrude {
PackedColor FromHostColor(const ColorSpec& color, bool asCMYK);
// Process colours stay such; all others become RGB.
PackedColor FromHostColorAuto(const ColorSpec& color);
ColorSpec ToHostColor(const Color& color);
ColorSpec HostColorOf(RGBColor color);

// Gives a colour the model of another one.
void MatchModel(PackedColor& color, const PackedColor& other);
} // namespace extrude
