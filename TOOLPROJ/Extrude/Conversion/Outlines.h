// The outlines of the host's plain objects in straight lines, as they lie on the page.
#pragma once

#include "Core/API/ObjectGeometry.h"
#include "TOOLPROJ/Extrude/Geometry/Outlines.h"

namespace extrude {
int32_t CountContours(ObjectRef object);
inline bool HasObjectPoints(ObjectRef object) {
    return CountContours(object) > 0;
}

// A profile that is turned about an axis.
Status ObjToPolyPoints(ObjectRef object, Contour& points);

// A shape that gets depth. What is filled is closed by straight lines.
bool IsFilled(ObjectRef object);
Status CompositeToPolyPoints(ObjectRef object, Contours& contours, bool isFilled);
inline Status CompositeToPolyPoints(ObjectRef object, Contours& contours) {
    return CompositeToPolyPoints(object, contours, IsFilled(object));
}

// An open one, of which no fill shows.
bool IsMereLine(ObjectRef object);

// The first contour as it is, perhaps open; empty for an object without one.
Contour ProfileOf(ObjectRef object);

// The lines lie within a tenth of a point beside the curves, or within so many times that. Four points make a
// segment of a curve.
Contours Flatten(const PathPoint* points, const int32_t* lengths, int16_t count, int32_t tenths = 1);
} // namespace extrude
