// Paint tools at work.
#pragma once

#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Views/Views.h"

const PaintSessionSuite& PaintSession();

// Chooses the tool that has a letter as its key, of a group the one that the toolbox shows; false when none
// has it.
bool SelectPaintToolByKey(char letter);

// Where a stroke goes, in pixels of the image.
struct StrokePoint {
    double v, h;
    double pressure = 0; // 0 to 1; 0 when the mouse or pen tells none
};

// Where the pointer is; during a drag IsMouseStillDown lets it move on.
bool GetPointerPosition(DocumentRef document, StrokePoint* point);

// The pointer's events for the chosen paint tool. A press outside paint mode begins it on the image that lies
// there.
void PressPaintTool(ObjectRef pictureThere, int16_t modifiers);
void MovePaintTool(int16_t modifiers);
void TellPaintModifier(int virtualKey, bool isDown, int16_t modifiers);

// The outline of the brush, where that is the pointer, is drawn by inverting: it goes while the view is
// painted.
void HideBrushOutline();
void ShowBrushOutline();

// Presses the chosen paint tool on a document's image and follows the pointer. False when the tool left the
// press to the host, which then moves the selection.
bool BeginPaintDrag(DocumentRef document, int16_t modifiers);
