// The handles and guides of the running session on the screen, and what the pointer does with them.
#pragma once

#include "TOOLPROJ/Gradient/Editing/Session.h"

// Of the kind kGradientNone while there is nothing to edit yet.
HandleLayout CurrentHandles();

// Takes the editor off the screen, and perhaps shows it as the description is now. Nothing without a session.
void RefreshGradientEditor(bool shows);

// Where the view was just painted anew.
void RestoreGradientEditor();

// Follows the drag that begins at a point of the document, and applies what it did. False without a session.
bool PressGradientEditor(ZVFixedPoint point);

// The host's cursors.
enum CursorShape : int32_t {
    kArrowCursor = 1,
    kHandCursor = 2,
    kCrossCursor = 5,
    kRemoveStopCursor = 16,
    kMoveStopCursor = 58,
    kHandleCursor = 60,
};
void AdjustGradientCursor(ZVFixedPoint point);

// What a context click means: an end, a stop, or a position for a new stop.
struct ClickedValue {
    GradientHandle handle;
    float position;
};
std::optional<ClickedValue> FindClickedValue(ZVFixedPoint point);

// Where a pop-up opens for a point of the view.
POINT ScreenPointOf(ShortPoint viewPoint);
