// What only tests do and look at on the screen.
#pragma once

#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/Paint.h"

namespace person {
inline bool MoveMouse(HWND window, POINT point) {
    ClientToScreen(window, &point);
    user::AddAct({.kind = user::Act::kMove, .top = GetAncestor(window, GA_ROOT), .point = point});
    user::LetProgramWork();
    return true;
}
} // namespace person

// What a window shows, row by row, as 0xRRGGBB.
inline std::vector<uint32_t> WindowPixels(HWND handle) {
    UpdateWindow(handle);
    UpdateWindow(handle); // drawing an item may have changed another one
    user::Window& window = *user::Find(handle);
    user::Window& top = user::TopOf(window);
    const RECT whole = user::OnScreen(top), place = user::OnScreen(window);
    RECT seen;
    IntersectRect(&seen, &place, &whole);
    std::vector<uint32_t> pixels;
    for (int y = seen.top; y < seen.bottom; y++)
        for (int x = seen.left; x < seen.right; x++)
            pixels.push_back(user::SurfaceOf(top)->Row(y - whole.top)[x - whole.left] & 0xFFFFFF);
    return pixels;
}
