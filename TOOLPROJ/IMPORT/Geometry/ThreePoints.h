#pragma once

#include "TOOLPROJ/IMPORT/Geometry/Points.h"

#include <optional>

struct CircularArc {
    FixedRect circle;
    DoublePoint centre;
    double bearing, sweep; // degrees from the top, clockwise
};

// None when the points lie on a line, or the circle reaches beyond the document's coordinates.
std::optional<CircularArc> ArcFromThreePoints(DoublePoint start, DoublePoint end, DoublePoint through);
