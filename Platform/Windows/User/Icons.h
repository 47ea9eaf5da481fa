#pragma once

#include "Platform/Windows/User.h"

#include <memory>

namespace user {

struct Icon {
    bool isCursor = false;
    POINT hotSpot{};
    int width = 0, height = 0;
    // 1 keeps what is there, which the colours then invert. Without a colour bitmap the mask is twice as
    // high, and its lower half has the colours.
    HBITMAP mask, color;

    Icon() = default;
    Icon(const Icon&) = delete;
    ~Icon();
};
HICON AddIcon(std::unique_ptr<Icon> icon);
const Icon* FindIcon(HICON icon);

void DrawPicture(HDC dc, const Icon& icon, int x, int y, int width, int height, UINT flags);

// The picture of a message box, made by drawing it.
std::unique_ptr<Icon> DrawSystemIcon(WORD number);

// The arrow, for numbers that nothing uses.
std::unique_ptr<Icon> DrawSystemCursor(WORD number);

} // namespace user
