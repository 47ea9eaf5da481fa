// The angle between two straight pieces.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Figure.h"

#include <optional>

namespace measure {

namespace angular {
// Where two stand together, they are those of the first and of the second arm.
enum PointName {
    kVertex = 0,
    kArmEnd = 1,
    kWitness = 3,
    kArcEnd = 5,
    kWitnessEnd = 7,
    kPlace = 9,
    kOtherEnd = 10,
    kLineStart = 12, // the pieces as they were picked
    kLineEnd = 14,
    kCount = 16,
};
} // namespace angular

// None for parallel lines, for one without a length, and for a vertex out of reach.
std::optional<Point> IntersectPickedLines(const Segment& first, const Segment& second);

// Each arm runs from the vertex along its piece; where the vertex lies within that, to the side of the click.
void OrientArms(Points& points, Point firstClick, Point secondClick);

// The next of the four angles at a crossing; other arms stay as they are.
void NextQuadrantArms(Points& points);

// From kVertex, kArmEnd, kPlace and the two pieces.
Figure LayOutAngular(const Points& points, int16_t subtype, const Style& style);

} // namespace measure
