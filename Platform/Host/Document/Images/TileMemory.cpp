#include "Platform/Host/Document/Images/TileMemory.h"

#include "Core/API/Channels.h"

#include <map>
#include <mutex>
#include <new>
#include <sys/mman.h>
#include <vector>

namespace {
constexpr size_t kSlotBytes = size_t(kTileSide) * kTileSide;
constexpr size_t kPageBytes = size_t(2) << 20;
constexpr int32_t kSlots = int32_t(kPageBytes / kSlotBytes);

// Large pages, each cut into slots of one whole tile.
class TilePages {
public:
    uint8_t* Take() {
        const std::lock_guard<std::mutex> guard(lock);
        if (withRoom.empty()) AddPage();
        const auto page = withRoom.begin();
        std::vector<uint8_t*>& slots = page->second;
        if (int32_t(slots.size()) == kSlots) --emptyPages;
        uint8_t* slot = slots.back();
        slots.pop_back();
        if (slots.empty()) withRoom.erase(page);
        return slot;
    }

    void Give(uint8_t* slot) {
        const std::lock_guard<std::mutex> guard(lock);
        uint8_t* start = slot - reinterpret_cast<uintptr_t>(slot) % kPageBytes;
        std::vector<uint8_t*>& slots = withRoom[start];
        slots.push_back(slot);
        if (int32_t(slots.size()) < kSlots) return;
        if (emptyPages < kSparePages) {
            ++emptyPages;
        } else {
            withRoom.erase(start);
            munmap(start, kPageBytes);
        }
    }

private:
    static constexpr int32_t kSparePages = 64; // as much as one run of a filter takes and gives back

    void AddPage() {
        // Twice the size has room for an aligned one; the rest goes back.
        void* found =
            mmap(nullptr, 2 * kPageBytes, PROT_READ | PROT_WRITE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
        if (found == MAP_FAILED) throw std::bad_alloc();
        uint8_t* first = static_cast<uint8_t*>(found);
        const size_t before = -reinterpret_cast<uintptr_t>(first) % kPageBytes;
        if (before > 0) munmap(first, before);
        uint8_t* start = first + before;
        munmap(start + kPageBytes, kPageBytes - before);
        madvise(start, kPageBytes, MADV_HUGEPAGE);
        std::vector<uint8_t*>& slots = withRoom[start];
        for (int32_t i = kSlots; i-- > 0;) slots.push_back(start + size_t(i) * kSlotBytes);
        ++emptyPages;
    }

    std::mutex lock;
    std::map<uint8_t*, std::vector<uint8_t*>> withRoom; // free slots by page
    int32_t emptyPages = 0;
};
} // namespace

std::shared_ptr<uint8_t[]> NewTilePixels(size_t size) {
#ifndef __SANITIZE_ADDRESS__ // which finds writing beyond a tile only in memory of its own
    if (size > kSlotBytes / 2) {
        static TilePages* const pages = new TilePages; // outlives all images
        return {pages->Take(), [](uint8_t* slot) { pages->Give(slot); }};
    }
#endif
    return std::make_shared_for_overwrite<uint8_t[]>(size);
}
