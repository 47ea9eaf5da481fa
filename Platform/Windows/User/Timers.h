#pragma once

#include "Platform/Windows/User/Window.h"

namespace user {

// The message of a timer that was due by a moment; taking it makes it due again after its time.
bool NextTimer(MSG& message, const Window* window, int64_t moment, bool remove);
// Skips the time until the next one is due; false when there is none until the latest moment.
bool SkipToNextTimer(int64_t latest = INT64_MAX);
void ForgetTimersOf(HWND window);

} // namespace user
