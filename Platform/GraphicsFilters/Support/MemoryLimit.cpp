#include "Platform/GraphicsFilters/Support/MemoryLimit.h"

#include <algorithm>
#include <atomic>
#include <fstream>
#include <unistd.h>

namespace filters {
namespace {
std::atomic<bool> isReached;

double TakenBytes() {
    double pages = 0;
    std::ifstream sizes("/proc/self/statm");
    for (int i = 0; i < 6; ++i) sizes >> pages; // the sixth is of data
    return pages * double(sysconf(_SC_PAGESIZE));
}
} // namespace

MemoryLimit::MemoryLimit() {
    constexpr double kMost = 3.0 * (1 << 30);
    isReached = false;
    getrlimit(RLIMIT_DATA, &before);
    most = TakenBytes();
    Raise(kMost);
    handler = std::set_new_handler([] {
        Reach();
        throw std::bad_alloc();
    });
}

MemoryLimit::~MemoryLimit() {
    std::set_new_handler(handler);
    setrlimit(RLIMIT_DATA, &before);
}

void MemoryLimit::Raise(double bytes) {
    most += bytes;
#ifndef __SANITIZE_ADDRESS__ // which counts memory otherwise
    rlimit limit = before;
    limit.rlim_cur = std::min(limit.rlim_cur, rlim_t(most));
    setrlimit(RLIMIT_DATA, &limit);
#endif
}

bool MemoryLimit::IsReached() {
    return isReached;
}

void MemoryLimit::Reach() {
    isReached = true;
}

} // namespace filters
