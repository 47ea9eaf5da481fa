// Scroll bars as windows have them at their edges and as the ScrollBar control is one.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

void DrawScrollBar(HDC dc, const RECT& area, bool vertical, const ScrollState& state);

// Follows the mouse from a press on the bar until the button is released, and sends the receiver WM_HSCROLL
// or WM_VSCROLL with what was done. The control is 0 for a bar at the window's edge.
void TrackScrollBar(HWND receiver, HWND control, bool vertical, const RECT& onScreen, ScrollState& state,
                    POINT press);

// Takes over what the record gives. Answers whether anything changed.
bool ChangeScrollState(ScrollState& state, const SCROLLINFO& info);
void ReadScrollState(const ScrollState& state, SCROLLINFO& info);

} // namespace user
