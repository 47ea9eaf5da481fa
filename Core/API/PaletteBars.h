// Bars of pages (CreateButtonBar) whose buttons a module draws. The host lays them out in rows of equal
// length; the row of the current button stands in front, next to the page.
#pragma once

#include "Platform/Windows/User.h"

#include <cstdint>

// Called for each button, from the back to the front and the current one last. It also draws the page's
// frame.
using DrawBarButtonProc = void (*)(HDC context, HWND bar, int32_t button, bool isCurrent);

// Window messages to a bar.
constexpr UINT kBarSetDrawProc = WM_USER + 1; // lParam: DrawBarButtonProc; before any button is added
constexpr UINT kBarGetButton = WM_USER + 2;   // wParam: the button, from 0; lParam: BarButton*

// Pixels. A row lies 17 lower than the one behind it, and 5 further left.
constexpr int kBarRowTop = -13, kBarRowStep = 17, kBarRowShift = 5, kBarButtonHeight = 20;

struct BarButton {
    const char* label; // good until a button is added
    HICON icon;
    bool isEnabled;
    bool endsRow;
    int32_t row, frontRow;       // from 1, at the back
    int32_t left, right;         // as if its row stood in front
    int32_t pageLeft, pageRight; // the limits of the front row, and of the page's frame
};

inline RECT GetPaletteTabRect(const BarButton& button) {
    const int shift = kBarRowShift * (button.frontRow - button.row),
              top = kBarRowTop + kBarRowStep * button.row;
    return {button.left + shift, top, button.right + shift, top + kBarButtonHeight};
}
