#include "Platform/Windows/Kernel/Clock.h"

#include "Platform/Windows/Kernel.h"

#include <chrono>

namespace kernel {
static int64_t skipped;

int64_t Now() {
    const auto time = std::chrono::steady_clock::now().time_since_epoch();
    return std::chrono::duration_cast<std::chrono::milliseconds>(time).count() + skipped;
}

void SkipTime(int64_t milliseconds) {
    skipped += milliseconds;
}

} // namespace kernel

DWORD GetTickCount() {
    return DWORD(kernel::Now());
}
