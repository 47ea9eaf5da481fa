// Which window is active, which one gets the keys, and which one the mouse.
#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

// A window that is hidden or disabled gives up the focus and the mouse; when it was active another one
// becomes so.
void LeaveHidden(const Window& window);
void LeaveDisabled(const Window& window);
void ForgetFocusOf(HWND window);

struct Caret {
    HWND window; // 0 when there is none
    RECT area{}; // in its client area
    int hidden = 1;
};
const Caret& CurrentCaret();

} // namespace user
