// The right mouse button's menu of the paint tools.
#pragma once

#include "Core/API/Types.h"

// False when no menu could be shown.
bool RunToolContextMenu(ListenerRef tool, ShortPoint viewPoint);
