// Fills that a module draws: inside of a path, and as the mask that fades an object.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Views/Paths.h"

#include <optional>

// Where the fill or pen of an object lies, seen from an area of it. All zeros for no object.
BoxGeometry PlaceOfFill(ObjectRef object, const FixedRect& area, bool withPen);

// Where only shapes can be drawn, a line that a module would fill has the mean of its colours.
std::optional<ColorSpec> PlainColorOfPen(AttributeRef pen);

// With the drawing state's fill, or its pen.
void FillByOwner(const ViewPath& path, bool withPen);

// Makes a picture of the object as transparent as its mask says. The first pixel lies at the settings'
// origin.
void ApplyMask(const Object& object, const ViewSettings& place, RgbImage& picture);

// The area grown to the borders of the view's pixels, so that a picture of it needn't be resampled.
FixedRect OnWholePixels(const FixedRect& area, const ViewSettings& settings);
