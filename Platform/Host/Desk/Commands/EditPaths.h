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

// Operations that modules get too: Core/API/Input.h tells what they do.
void EndEditMode();
bool BeginEditMode(ListenerProc handler);
bool SetPathPointCount(EditPathRef path, int32_t count);
int32_t HitTestEditPoint(EditPathRef path, const ZVFixedPoint* point);
void DeselectEditPoints();
uint8_t DefaultEditHandling(ListenerRef tracker, void* auxData, uint32_t message, void* params);
EditPathRef NewEditPath();
void NudgeEditPoints(int16_t key);
void ConstrainEditPoint(EditPointDrag* drag);

void BuildEditPaths(InputProcs& procs);
