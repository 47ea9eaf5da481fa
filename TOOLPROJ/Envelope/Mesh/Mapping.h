// Where the points of an object go when its mesh becomes the outline.
#pragma once

#include "TOOLPROJ/Envelope/Mesh/Mesh.h"

namespace envelope {

struct Envelope {
    EnvelopeStyle style;
    Grid grid;
    FixedRect outlineBounds;
    FixedRect referenceBounds; // the object's frame when the outline last was where the object is
    Points mesh;               // a rectangle around the undistorted object
    Points outline;            // the same points as they have been moved
};

// One contour, four points for each segment.
void MapPoints(const Envelope& envelope, std::span<ZVFixedPoint> points);

} // namespace envelope
