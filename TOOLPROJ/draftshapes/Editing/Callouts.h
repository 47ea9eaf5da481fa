// Where callouts point. Points are fractions of the frame.
#pragma once

#include "TOOLPROJ/draftshapes/Shapes/TechShape.h"

namespace draftshapes {

// The contours between a cloud and its text area.
std::vector<Contour> BubblesOf(const TechShapeRecord& shape);

// The last bubble ends at the point, and the others line up on the way from the cloud's middle.
void MoveBubbles(TechShapeRecord& shape, DoublePoint to);

// The first contour begins and ends at the pointer's tip. Its base goes to the side of the box that faces the
// tip.
void MovePointer(TechShapeRecord& shape, const FixedRect& frame, DoublePoint tip);

} // namespace draftshapes
