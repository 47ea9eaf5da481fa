// Circles and arcs from points. Lengths are points.
#pragma once

#include "TOOLPROJ/kits/drafting/Points.h"

#include <optional>

namespace draftshapes {

using namespace drafting;

struct Circle {
    DoublePoint centre;
    double radius;

    // Empty when it reaches beyond what coordinates can hold, or is no circle.
    std::optional<FixedRect> Square() const;
};

Circle CircleAround(DoublePoint centre, DoublePoint on);
Circle CircleOverDiameter(DoublePoint a, DoublePoint b);

// Of three points on a horizontal or vertical line, the outer two are a diameter.
Circle CircleThrough(DoublePoint p, DoublePoint q, DoublePoint r);

// Degrees, counter-clockwise from the right.
struct ArcAngles {
    double start, sweep;
};

// The way that passes `through`; the shorter one when that is the end itself.
ArcAngles AnglesOfArc(DoublePoint centre, DoublePoint start, DoublePoint end, DoublePoint through);

} // namespace draftshapes
