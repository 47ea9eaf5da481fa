// The outlines of the host's objects in straight lines, as they lie on the page.
#pragma once

#include "TOOLPROJ/Extrude/Geometry/Outlines.h"

namespace extrude {
int32_t CountContours(ObjectRef object);
inline bool HasObjectPoints(ObjectRef object) {
    return CountContours(object) > 0;
}

// Of an object with one contour, and with any number of them.
Status ObjToPolyPoints(ObjectRef object, Contour& points);
Status CompositeToPolyPoints(ObjectRef object, Contours& contours);

// The shapes that the host draws for a text, before its matrix.
Status CaptureText(ObjectRef text, std::vector<Contours>& shapes);
} // namespace extrude
