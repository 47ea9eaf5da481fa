// The clock that GetTickCount reads. Nobody sits here and waits: when a program has nothing to do until a
// timer is due, the time until then is skipped.
#pragma once

#include <cstdint>

namespace kernel {

int64_t Now(); // milliseconds
void SkipTime(int64_t milliseconds);

} // namespace kernel
