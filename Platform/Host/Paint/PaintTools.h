// Paint tools at work.
#pragma once

#include "Platform/Host/Paint/PaintDocuments.h"

#include <vector>

// The tool that has a letter as its key, chosen as in the toolbox; false when no tool has it.
bool SelectPaintToolByKey(char letter);

// Where a stroke goes, in pixels of the image.
struct StrokePoint {
    double v, h;
    double pressure = 0; // 0 to 1; 0 when the mouse or pen tells none
};

// Where the pointer is; during a drag host->IsMouseStillDown lets it move on.
bool GetPointerPosition(DocumentRef document, StrokePoint* point);

// Scrolls when the pointer has left what the view shows.
bool AutoScrollPaintView(DocumentRef document, int32_t* eventWord);

// Presses the chosen paint tool on a document's image, drags it along the points and lets go. False when the
// tool did nothing with it.
bool DragPaintTool(DocumentRef document, const std::vector<StrokePoint>& points, int16_t modifiers = 0);
