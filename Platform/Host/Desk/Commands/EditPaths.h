// Editing the points of paths: those that a module shows, and those of polygons and curves.
#pragma once

#include "Core/API/Input.h"

#include <vector>

struct EditPath {
    std::vector<ZVFixedPoint> points; // four for each segment, unless it is a polygon
    std::vector<bool> isSelected;
    bool isPolygon = false;
    AnyBlock data;
};

// Null when there is none.
EditPath* FindEditPath(EditPathRef path);

// Begins editing the points of a polygon or a Bezier path; false for other objects.
bool EditPointsOf(ObjectRef object);

void BuildEditPaths(InputProcs& procs);
