// The pointer over the image: its cursor, the events that go to the eyedropper, and lines that follow it.
#pragma once

#include "TOOLPROJ/brushwork/Frame/PaintTool.h"

// What the user prefers, as far as the chosen tool and its brush allow.
PaintCursor GetPaintCursorKind();
void SetPaintCursor(const PaintTool& row);

// These answer whether the eyedropper took the event.
bool SendToolMessageAtPointer(const ToolPointer& pointer);
bool SendToolMessageAtMouse(ListenerRef tool);
bool SendToolPositionMessage(const ToolPointer& pointer, bool asPress);
bool ForwardClickToTarget(const ToolKey& key);

// Draws lines that invert the view, in its pixels: drawn again they are gone.
class InvertingPen {
public:
    InvertingPen();
    ~InvertingPen();
    InvertingPen(const InvertingPen&) = delete;
    InvertingPen& operator=(const InvertingPen&) = delete;

    void DrawLine(POINT from, POINT to) const; // without its last pixel

private:
    HDC context;
    HGDIOBJ penBefore;
    int modeBefore;
};

// Where a corner of an image pixel lies in the view.
POINT DocumentToViewPixel(const ImageDocInfo& info, double x, double y);
