// The direction of a gradient in degrees, clockwise from straight up; 0 for the kinds that have a box.
#pragma once

#include "TOOLPROJ/Gradient/Records/Gradient.h"

double GetPaletteAngle(const Gradient& gradient);

// Moves the second point.
void SetPaletteAngle(Gradient& gradient, double degrees);
