// What the Lasso, the Marquees and the Wand share: the keys that choose a mode, and the cursors that show it.
#pragma once

#include "TOOLPROJ/brushwork/Frame/PaintTool.h"
#include "TOOLPROJ/brushwork/Select/SelectionChange.h"

SelectionMode SelectionModeOf(const PaintPointer& pointer);

// The texts for adding, subtracting and intersecting follow each other.
uint8_t HandleSelectionEvent(ListenerRef tool, uint32_t message, void* params, int32_t addText);

// Takes the edges of a selection down while a new one is drawn. They come back when that fails.
class HiddenEdges {
public:
    explicit HiddenEdges(const PaintBegin& press);
    Status Finish(Status status);

private:
    const PaintContext paint;
    const bool wereShown;
};
