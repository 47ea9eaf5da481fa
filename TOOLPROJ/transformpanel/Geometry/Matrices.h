// Matrices that turn and skew. Angles are radians, counter-clockwise.
#pragma once

#include "Core/API/Types.h"

#include <optional>

namespace transform {

// Whether it only moves, turns and mirrors, as far as its entries can tell.
bool KeepsLengths(const Matrix& matrix);

// In degrees from 0 to 180, whichever way it turns; none when the matrix does more than turn.
std::optional<double> RotationFromMatrix(const Matrix& matrix);

// After what the matrix did.
void BuildRotationAbout(ZVFixedPoint centre, Fixed angle, Matrix& matrix);

// Before what the matrix did. False when a matrix can't hold so steep a skew.
bool BuildSkewAbout(int16_t direction, ZVFixedPoint centre, Fixed angle, Matrix& matrix);

} // namespace transform
