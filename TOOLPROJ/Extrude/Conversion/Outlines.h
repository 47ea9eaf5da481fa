// The outlines of the host's objects in straight lines, as they lie on the page.
#pragma once

#include "Core/API/Colors.h"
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

// The shapes that the host draws for the letters of a text, before its matrix.
Status CaptureText(ObjectRef text, std::vector<Contours>& shapes);

// The one colour for a solid made of an object: that of the first letter, the mean of a gradient, that of a
// group's first filled member. White, which looks grey, for black letters and where nothing is filled.
ColorSpec ColorForSolid(ObjectRef object);
} // namespace extrude
