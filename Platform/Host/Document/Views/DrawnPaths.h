// The paths that an object is drawn with.
#pragma once

#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Paths.h"

struct DrawnLine {
    AttributeRef style;
    Fixed width = 0;
    int32_t cap = 0, join = 0;
    uint8_t hasDash = 0;

    bool operator==(const DrawnLine&) const = default;
};

// Before the object's matrix.
struct DrawnPath {
    int32_t kind;
    ViewPath path;
    ViewInk fill, pen;
    DrawnLine line;
    bool hasStyledLine; // else a line that the drawing made up, such as that of outlined letters
};

// From the lowest to the topmost. What is drawn with images gives nothing.
std::vector<DrawnPath> DrawnPathsOf(ObjectRef object);

// Four points for each segment, also of a polygon.
Outline PartsOf(const ViewPath& path);
