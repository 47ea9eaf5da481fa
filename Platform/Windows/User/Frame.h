// What lies around a window's client area: borders, caption, menu bar and scroll bars.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

// Rectangles from the window's upper left corner; empty for a part that it doesn't have.
struct FrameParts {
    RECT caption{}, closeBox{}, menu{};
    RECT inside{}; // the client area with its edge and the scroll bars
    RECT vertical{}, horizontal{}, client{};
};
FrameParts LayOutFrame(DWORD style, DWORD extendedStyle, bool hasMenu, int width, int height);
FrameParts PartsOf(const Window& window);

void DrawFrame(Window& window);
LRESULT HitFrame(const Window& window, POINT screenPoint); // HTCLIENT and so on
// A press on a part of the frame.
void PressFrame(Window& window, LRESULT part, POINT screenPoint);

// Keeps the size of a window whose frame can be dragged within its limits.
void LimitSize(const Window& window, int& width, int& height);

} // namespace user
