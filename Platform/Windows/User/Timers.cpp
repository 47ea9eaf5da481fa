#include "Platform/Windows/User/Timers.h"

#include "Platform/Windows/Kernel/Clock.h"

#include <algorithm>

namespace user {
namespace {
struct Timer {
    HWND window;
    uintptr_t id;
    UINT interval; // milliseconds
    TIMERPROC procedure;
    int64_t due;
};
std::vector<Timer> timers;

auto FindTimer(HWND window, uintptr_t id) {
    return std::find_if(timers.begin(), timers.end(),
                        [&](const Timer& timer) { return timer.window == window && timer.id == id; });
}
auto NextDue() {
    return std::min_element(timers.begin(), timers.end(),
                            [](const Timer& a, const Timer& b) { return a.due < b.due; });
}
} // namespace

bool NextTimer(MSG& message, const Window* window, int64_t moment, bool remove) {
    for (Timer& timer : timers) {
        if (timer.due > moment || (window && !IsBelow(*window, Find(timer.window)))) continue;
        message = {timer.window,  WM_TIMER, timer.id, reinterpret_cast<LPARAM>(timer.procedure),
                   DWORD(moment), {}};
        if (remove) timer.due = kernel::Now() + timer.interval;
        return true;
    }
    return false;
}

bool SkipToNextTimer(int64_t latest) {
    if (timers.empty() || NextDue()->due > latest) return false;
    kernel::SkipTime(std::max<int64_t>(NextDue()->due - kernel::Now(), 0));
    return true;
}

void ForgetTimersOf(HWND window) {
    std::erase_if(timers, [&](const Timer& timer) { return timer.window == window; });
}
} // namespace user

using namespace user;

uintptr_t SetTimer(HWND window, uintptr_t id, UINT milliseconds, TIMERPROC procedure) {
    constexpr UINT kShortest = 10;
    static uintptr_t lastOwnId = 0x7000;
    if (!window) id = ++lastOwnId;
    const UINT interval = std::max(milliseconds, kShortest);
    const Timer timer{window, id, interval, procedure, kernel::Now() + interval};
    const auto same = FindTimer(window, id);
    if (same == timers.end())
        timers.push_back(timer);
    else
        *same = timer;
    return id ? id : 1;
}

BOOL KillTimer(HWND window, uintptr_t id) {
    const auto timer = FindTimer(window, id);
    if (timer == timers.end()) return FALSE;
    timers.erase(timer);
    return TRUE;
}
