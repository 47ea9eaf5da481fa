// The diagram of a brush's angle and roundness, in which the user drags them.
#pragma once

#include "Core/API/Brushes.h"
#include "Core/API/Dialogs.h"

#include <functional>

void DrawBrushTip(const DialogDrawing& drawing, const BrushInfo& brush);

// Follows a drag in the item. Calls `changed` after each change of the brush, and `rested` when it has stayed
// so for a moment and at the end.
void TrackBrushTip(HWND dialog, int32_t item, const DialogMouse& press, BrushInfo& brush,
                   const std::function<void()>& changed, const std::function<void()>& rested);
