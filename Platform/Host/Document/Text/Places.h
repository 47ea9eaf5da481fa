// Positions of a text and their places in its layout, which are points from the frame's top left corner.
#pragma once

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Layout.h"

// Where a line is broken, the position belongs to the lower one.
size_t LineAt(const TextLayout& layout, int32_t position);

// The last position that is shown in a line: before the blank or the like that ends it. Behind a letter it is
// also where the next line starts.
int32_t LastPositionOf(const TextLayout& layout, size_t line);

// Of a position of the line, or its end.
double LeftOf(const TextLine& line, int32_t position);

// The nearest position.
int32_t PositionInLine(const TextLayout& layout, size_t line, double left);
int32_t PositionAt(const TextLayout& layout, PathPoint place);
size_t LineNear(const TextLayout& layout, PathPoint place);

// From places of the layout to the object's own space, and to the page.
Affine LayoutToObject(const TextRecord& text);
Affine LayoutToPage(const TextRecord& text, ObjectRef object);
