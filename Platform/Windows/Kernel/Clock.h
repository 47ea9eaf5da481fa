// The clock that GetTickCount reads. Nobody sits here and waits: when a program has nothing to do until a
// timer is due, the time until then is skipped.
#pragma once

#include <cstdint>

namespace kernel {

int64_t Now(); // milliseconds
void SkipTime(int64_t milliseconds);

// A clock that is held begins at the same moment in every run and moves only when time is skipped.
void HoldClock(bool isHeld);

// Now, as a program reads it. One that keeps looking at a held clock waits for it, and sees it move.
int64_t ReadClock();

} // namespace kernel
