#include "Platform/Host/Ground/Blocks/PageRuns.h"

void PageRuns::Add(uint32_t first, uint32_t count) {
    countAt.emplace(first, count);
    bySize.emplace(count, first);
}

void PageRuns::Remove(ByAddress::iterator run) {
    bySize.erase({run->second, run->first});
    countAt.erase(run);
}

uint32_t PageRuns::Take(uint32_t count) {
    const auto smallest = bySize.lower_bound({count, 0});
    if (smallest == bySize.end()) return 0;
    const uint32_t first = smallest->second;
    TakeAt(first, count);
    return first;
}

bool PageRuns::TakeAt(uint32_t first, uint32_t count) {
    const auto run = countAt.find(first);
    if (run == countAt.end() || run->second < count) return false;
    const uint32_t left = run->second - count;
    Remove(run);
    if (left) Add(first + count, left);
    return true;
}

void PageRuns::Give(uint32_t first, uint32_t count) {
    auto after = countAt.lower_bound(first);
    if (after != countAt.begin()) {
        const auto before = std::prev(after);
        if (before->first + before->second == first) {
            first = before->first;
            count += before->second;
            Remove(before);
        }
    }
    if (after != countAt.end() && first + count == after->first) {
        count += after->second;
        Remove(after);
    }
    Add(first, count);
}
