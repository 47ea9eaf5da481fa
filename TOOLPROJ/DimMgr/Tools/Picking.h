// What a click finds to measure: on the current layer, the topmost first. All places are those on the page.
#pragma once

#include "TOOLPROJ/DimMgr/Layout/Radial.h"

#include <optional>

namespace measure {

struct DimensionTarget {
    ObjectRef object; // in a group, the member
    Segment piece;    // a line, a side, an edge, the chord of a curve or an axis of an oval
    Oval oval;        // the whole one, also of an arc
};

// The tools of ovals get the oval, those of areas and perimeters only the object, all others the piece.
std::optional<DimensionTarget> PickDimensionTarget(Point click, int16_t tool);

} // namespace measure
