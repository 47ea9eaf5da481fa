#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

// The message of a timer that is due; it is due again after its time.
bool NextTimer(MSG& message, const Window* window, bool remove);
// Skips the time until the next one is due; false when there is none.
bool SkipToNextTimer();
void ForgetTimersOf(HWND window);

} // namespace user
