// The shapes with which the host draws an object.
#pragma once

#include "Core/API/Colors.h"
#include "TOOLPROJ/Extrude/Geometry/Outlines.h"

namespace extrude {
// Of a text the letters alone, a shape for each run, before the text's matrix.
std::vector<Contours> LettersOf(ObjectRef text);

// The one colour for a solid made of an object: that of the first letter, the mean of a gradient, that of a
// group's first filled member. White, which looks grey, for black letters and where nothing is filled.
ColorSpec ColorForSolid(ObjectRef object);
} // namespace extrude
