#include "Platform/Windows/Kernel/Clock.h"

#include "Platform/Windows/Kernel.h"

#include <chrono>

namespace kernel {
static int64_t skipped;
static bool held;
static int readings; // since the clock last moved

int64_t Now() {
    constexpr int64_t kFirstMoment = 1'000'000;
    if (held) return kFirstMoment + skipped;
    const auto time = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(time).count() + skipped;
}

void SkipTime(int64_t milliseconds) {
    skipped += milliseconds;
    readings = 0;
}

void HoldClock(bool isHeld) {
    held = isHeld;
    skipped = readings = 0;
}

int64_t ReadClock() {
    constexpr int kReadingsInAMillisecond = 100;
    if (held && ++readings >= kReadingsInAMillisecond) SkipTime(1);
    return Now();
}

} // namespace kernel

DWORD GetTickCount() {
    return DWORD(kernel::ReadClock());
}
