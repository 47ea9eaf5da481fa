// The outlines of the host's plain objects in straight lines, as they lie on the page.
#pragma once

#include "Core/API/ObjectGeometry.h"
#include "TOOLPROJ/Extrude/Geometry/Outlines.h"

namespace extrude {
int32_t CountContours(ObjectRef object);
inline bool HasObjectPoints(ObjectRef object) {
    return CountContours(object) > 0;
}

// Of an object with one contour, and with any number of them.
Status ObjToPolyPoints(ObjectRef object, Contour& points);
Status CompositeToPolyPoints(ObjectRef object, Contours& contours);

// The first contour as it is, perhaps open; empty for an object without one.
Contour ProfileOf(ObjectRef object);

// The lines lie within a tenth of a point beside the curves, or within so many times that. Four points make a
// segment of a curve.
Contours Flatten(const PathPoint* points, const int32_t* lengths, int16_t count, int32_t tenths = 1);
} // namespace extrude
