// The sizes that a window with a thick frame may have, which it is asked for before it changes.
#pragma once

#include "Platform/Windows/Types.h"

constexpr int WM_GETMINMAXINFO = 0x24; // lParam MINMAXINFO, filled with limits that hold nobody up

struct MINMAXINFO {
    POINT ptReserved, ptMaxSize, ptMaxPosition;
    POINT ptMinTrackSize, ptMaxTrackSize; // with the frame
};
