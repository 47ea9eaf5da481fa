// Between a gradient and the description in which it is edited.
#pragma once

#include "TOOLPROJ/Gradient/Records/Gradient.h"

constexpr Fixed kNoOpacity = -kFixedOne; // the object has no transparency yet
constexpr Fixed kFullOpacity = 100 * kFixedOne;

GradientDescription EmptyDescription();
GradientDescription Describe(const Gradient& gradient, bool isColor);

// Empty for a description without a valid kind.
std::optional<Gradient> GradientOf(const GradientDescription& description);

// Takes the points in percent as the authority, and works the fractions out from them.
void SetPercentPoints(Gradient& gradient, ZVFixedPoint firstPercent, ZVFixedPoint secondPercent);
