// Gradient fills, which the Gradient module makes; without it there is no fill.
#pragma once

#include "TOOLPROJ/IMPORT/Picture/Attributes.h"

namespace import {

OwnedAttribute MakeFill(const GradientFill& gradient);
OwnedAttribute MakeFill(const InterpolatedFill& gradient, const DoubleRect& objectBounds);

} // namespace import
