// The scroll bars at the edges of windows.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

void DrawScrollBar(HDC dc, const RECT& area, bool vertical, const ScrollState& state);

// Follows the mouse from a press on the bar until the button is released, and sends the window WM_HSCROLL or
// WM_VSCROLL with what was done.
void TrackScrollBar(HWND window, bool vertical, const RECT& onScreen, const ScrollState& state, POINT press);

// Takes over what the record gives. Answers whether anything changed.
bool ChangeScrollState(ScrollState& state, const SCROLLINFO& info);

} // namespace user
