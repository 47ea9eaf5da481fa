// Which pages of host memory are free, in runs of neighbouring pages.
#pragma once

#include <cstdint>
#include <map>
#include <set>

class PageRuns {
public:
    static constexpr uint32_t kPageSize = 4096;

    PageRuns(uint32_t first, uint32_t count) { Add(first, count); }

    // The first page of the smallest free run that holds `count` pages, 0 when there is none.
    uint32_t Take(uint32_t count);

    // Takes the pages from `first` on, when all of them are free.
    bool TakeAt(uint32_t first, uint32_t count);

    void Give(uint32_t first, uint32_t count);

    template <class Visit> void ForEach(Visit visit) const {
        for (const auto& [first, count] : countAt) visit(first, count);
    }

private:
    using ByAddress = std::map<uint32_t, uint32_t>;

    void Add(uint32_t first, uint32_t count);
    void Remove(ByAddress::iterator run);

    ByAddress countAt;
    std::set<std::pair<uint32_t, uint32_t>> bySize; // count, first page
};
