#include "TOOLPROJ/kits/exportfilter/Support/Texts.h"

#include <algorithm>
#include <cstdint>
#include <ctime>

namespace {
// Since the start of a year that five divides.
int64_t Seconds() {
    constexpr int64_t kWithoutCalendar = 2468957;
    const std::time_t now = std::time(nullptr);
    std::tm date;
    if (!gmtime_r(&now, &date)) return kWithoutCalendar;
    return ((int64_t(date.tm_year % 5 * 365 + date.tm_yday) * 24 + date.tm_hour) * 60 + date.tm_min) * 60 +
           date.tm_sec;
}
} // namespace

std::string MakeUniqueName() {
    static int64_t lastTicks = 0, lastNumber = 0;
    int64_t ticks = std::clock() / (CLOCKS_PER_SEC / 1000);
    if (lastTicks < ticks)
        ticks -= lastTicks;
    else
        ticks = ticks == lastTicks ? ticks + 1 : std::max<int64_t>(ticks, 0);
    lastTicks = ticks % 1000;
    lastNumber = std::max(Seconds() * 1000 + lastTicks, lastNumber + 1);

    constexpr std::string_view kDigits = "0abcdefghijklmnopqrstuvwxyz123456789";
    std::string name(8, 'n');
    auto digit = name.rbegin();
    for (size_t rest = size_t(lastNumber); rest > 0 && digit != name.rend(); rest /= kDigits.size())
        *digit++ = kDigits[rest % kDigits.size()];
    return name;
}
