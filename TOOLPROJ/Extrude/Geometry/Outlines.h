// Flat outlines, made ready to be extruded: closed, and clockwise on the page around what is solid.
#pragma once

#include "Core/API/Types.h"

#include <vector>

namespace extrude {
using Contour = std::vector<ZVFixedPoint>;
using Contours = std::vector<Contour>;

constexpr Status kNoOutline = -1;
constexpr Status kTooManyPoints = -2;
constexpr Status kTooManyContours = -3;

bool IsOpen(const Contour& points);
bool HasTooManyPoints(const Contour& points);
// Of neighbours that are equal the first stays.
void RemoveDuplicatePoints(Contour& points);
void ReversePoints(Contour& points);
// Whether a closed contour runs clockwise.
bool IsTurnPositive(const Contour& points);
// Within their bounds: about a vertical axis, or a horizontal one.
void MirrorPoints(bool isAxisVertical, Contour& points);

// An open contour is closed by going back along itself.
Status CloseContour(Contour& points);
// The contours of one shape; holes run the other way.
Status CloseContours(Contours& contours);
// The letters of a font run all one way or all the other, and may overlap.
void OrientLetters(Contours& letters);
} // namespace extrude
