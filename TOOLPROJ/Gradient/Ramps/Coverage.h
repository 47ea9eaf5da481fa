// How much a gradient with transparent stops covers of what lies below it.
#pragma once

#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"

// A copy that is black where the gradient is opaque and white where it is transparent, or the other way
// round. With `marksWhite` the white stops stay transparent.
Gradient MakeMaskGradient(const Gradient& gradient, bool inverts, bool marksWhite);

// For each entry of the full ramp, 255 opaque.
ByteTable BuildCoverageTable(const Gradient& gradient);
