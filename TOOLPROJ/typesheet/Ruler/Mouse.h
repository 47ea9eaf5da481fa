// The mouse on a ruler's strip. Points are those of the ruler's window messages.
#pragma once

#include "Platform/Windows/Types.h"

// Drags the marker there, opens the Tabs dialog for a double click on a stop, or adds a stop: one change.
void HandleRulerMouseDown(HWND ruler, LPARAM point, bool isDoubleClick, bool isHorizontal);

// Shows with the cursor and the status line what a press would do.
void TrackRulerPointer(HWND ruler, LPARAM point, bool isHorizontal);
