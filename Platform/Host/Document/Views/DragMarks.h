// Lines over the page that show where something goes while the host follows the pointer.
#pragma once

#include "Platform/Host/Document/Objects/Outlines.h"

// While one lives nothing but painting draws in the view, so it is painted only when somebody looks, also in
// the middle of the drag.
class DragMarks {
public:
    DragMarks();
    ~DragMarks();
    DragMarks(const DragMarks&) = delete;
    DragMarks& operator=(const DragMarks&) = delete;

    // On the page, in place of those before.
    void Show(const Outline& lines);
};

bool HasDragMarks();

// The window paints them over all else.
void DrawDragMarks();
