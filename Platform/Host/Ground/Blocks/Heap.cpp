#include "Platform/Host/Ground/Blocks/Heap.h"

#include "Platform/Host/Ground/Blocks/PageRuns.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <deque>
#include <mutex>
#include <sanitizer/asan_interface.h>
#include <sanitizer/lsan_interface.h>
#include <sys/mman.h>

namespace {
#ifdef __SANITIZE_ADDRESS__
constexpr bool kChecked = true;
#else
constexpr bool kChecked = false;
#endif

constexpr uint32_t kPageSize = PageRuns::kPageSize;
constexpr uint32_t kPageCount = (uint64_t(1) << 32) / kPageSize;
constexpr uint32_t kRedZone = kChecked ? 64 : 0;         // behind each block, at least
constexpr size_t kQuarantine = 64 << 20;                 // bytes that wait before they are used again
constexpr uint32_t kGivenBack = 1 << 20;                 // smaller runs of pages are kept for the next block
constexpr uint32_t kLargestChunk = 32 << 10;             // more takes pages of its own
constexpr uint32_t kChunkPages = 256 * 1024 / kPageSize; // taken at once for chunks of one size

enum class State : uint32_t { Live = 0xB10C, Free = 0xF4EE };

// Stands right before each block's data.
struct Header {
    uint32_t size;     // as asked for
    uint32_t capacity; // header and red zone included
    State state;
    uint32_t next; // of a free chunk: the next one of its size
};
static_assert(sizeof(Header) == 16);

template <class T = uint8_t> T* At(uint32_t offset) {
    return reinterpret_cast<T*>(kBlockSpace + offset);
}

uint32_t OffsetOf(AnyBlock block) {
    return uint32_t(uintptr_t(static_cast<void*>(block)) - kBlockSpace);
}

// Chunk sizes go by 16 up to 256 bytes, then in eight steps to each doubling.
struct ChunkSize {
    uint32_t bytes, number;
};
ChunkSize ChunkSizeFor(uint32_t bytes) {
    if (bytes <= 256) {
        const uint32_t number = (bytes - 1) / 16;
        return {(number + 1) * 16, number};
    }
    const uint32_t doubling = std::bit_width(bytes - 1) - 9;
    const uint32_t step = 32u << doubling;
    const uint32_t steps = (bytes - 1) / step; // 8 to 15
    return {(steps + 1) * step, 16 + doubling * 8 + (steps - 8)};
}
constexpr int kChunkSizes = 16 + 7 * 8;

class Heap {
public:
    // The first page stays free for null, the last one so that the end of any block has an offset.
    Heap() : pages(1, kPageCount - 2) {
        void* const space = reinterpret_cast<void*>(kBlockSpace);
        if (mmap(space, uint64_t(1) << 32, PROT_READ | PROT_WRITE,
                 MAP_PRIVATE | MAP_ANONYMOUS | MAP_NORESERVE | MAP_FIXED_NOREPLACE, -1, 0) != space) {
            std::fputs(
                "The program can't reserve the 4 GB of address space that it needs; see ulimit -v and -d.\n",
                stderr);
            std::_Exit(EXIT_FAILURE);
        }
    }

    // A block that will go on growing gets some room, so that it doesn't move each time.
    [[gnu::no_sanitize_address]] uint32_t Allocate(int64_t size, bool growing) {
        if (size < 0 || size > heap::kLargestBlock) return 0;
        const uint32_t room = growing ? uint32_t(size) / 8 : 0;
        const uint32_t needed = uint32_t(size) + sizeof(Header) + kRedZone + room;
        const uint32_t chunk = needed <= kLargestChunk ? TakeChunk(needed) : TakePages(needed);
        if (!chunk) return 0;
        Header* const header = At<Header>(chunk);
        header->size = uint32_t(size);
        header->state = State::Live;
        ++blocks;
        ASAN_UNPOISON_MEMORY_REGION(header + 1, size_t(size));
        return chunk + sizeof(Header);
    }

    [[gnu::no_sanitize_address]] bool ResizeInPlace(uint32_t block, int64_t size) {
        if (kChecked) return false;
        Header* const header = HeaderOf(block, "resized");
        if (size < 0 || size > heap::kLargestBlock) return false;
        const uint32_t needed = uint32_t(size) + sizeof(Header);
        if (needed < header->capacity / 2) return false;
        if (needed > header->capacity) {
            if (header->capacity <= kLargestChunk) return false;
            const uint32_t end = block - sizeof(Header) + header->capacity;
            const uint32_t more = PagesFor(needed - header->capacity);
            if (!TakePagesAt(end / kPageSize, more)) return false;
            header->capacity += more * kPageSize;
        }
        header->size = uint32_t(size);
        return true;
    }

    [[gnu::no_sanitize_address]] void Release(uint32_t block) {
        Header* const header = HeaderOf(block, "freed");
        header->state = State::Free;
        --blocks;
        const uint32_t chunk = block - sizeof(Header);
        if (!kChecked) return Reuse(chunk);
        ASAN_POISON_MEMORY_REGION(At(chunk), header->capacity);
        waiting.push_back(chunk);
        waitingBytes += header->capacity;
        while (waitingBytes > kQuarantine) {
            waitingBytes -= At<Header>(waiting.front())->capacity;
            Reuse(waiting.front());
            waiting.pop_front();
        }
    }

    [[gnu::no_sanitize_address]] uint32_t SizeOf(uint32_t block) { return HeaderOf(block, "measured")->size; }

    [[gnu::no_sanitize_address]] static bool IsLive(uint32_t block) {
        return block % sizeof(Header) == 0 && block > kPageSize &&
               At<Header>(block - sizeof(Header))->state == State::Live;
    }

    void GiveFreePagesBack() {
        pages.ForEach([this](uint32_t first, uint32_t count) {
            // What lies behind the last page that was ever used is untouched.
            if (first < used) GiveBack(first, std::min(count, used - first));
        });
    }

    std::mutex mutex;
    int32_t blocks = 0;

private:
    // Ends the program when the block is none, before the lists of free memory are damaged.
    [[gnu::no_sanitize_address]] Header* HeaderOf(uint32_t block, const char* what) {
        if (!IsLive(block)) {
            std::fprintf(stderr,
                         "Something that is not a block of host memory, or no longer one, is %s: %#x\n", what,
                         block);
            std::abort();
        }
        return At<Header>(block - sizeof(Header));
    }

    static uint32_t PagesFor(uint32_t bytes) { return (bytes + kPageSize - 1) / kPageSize; }

    [[gnu::no_sanitize_address]] uint32_t TakeChunk(uint32_t needed) {
        const ChunkSize size = ChunkSizeFor(needed);
        Chunks& chunks = chunksOf[size.number];
        uint32_t chunk = chunks.firstFree;
        if (chunk) {
            chunks.firstFree = At<Header>(chunk)->next;
            return chunk;
        }
        if (chunks.end - chunks.fresh < size.bytes) {
            const uint32_t first = pages.Take(kChunkPages);
            if (!first) return 0;
            Use(first, kChunkPages);
            chunks.fresh = first * kPageSize;
            chunks.end = chunks.fresh + kChunkPages * kPageSize;
        }
        chunk = chunks.fresh;
        chunks.fresh += size.bytes;
        At<Header>(chunk)->capacity = size.bytes;
        return chunk;
    }

    [[gnu::no_sanitize_address]] uint32_t TakePages(uint32_t needed) {
        const uint32_t count = PagesFor(needed);
        const uint32_t first = pages.Take(count);
        if (!first) return 0;
        Use(first, count);
        At<Header>(first * kPageSize)->capacity = count * kPageSize;
        return first * kPageSize;
    }

    bool TakePagesAt(uint32_t first, uint32_t count) {
        if (!pages.TakeAt(first, count)) return false;
        Use(first, count);
        return true;
    }

    void Use(uint32_t first, uint32_t count) {
        if (first + count <= used) return;
#ifdef __SANITIZE_ADDRESS__
        // Blocks may hold the only address of something: the leak checker must look into them.
        if (used) __lsan_unregister_root_region(At(0), size_t(used) * kPageSize);
        __lsan_register_root_region(At(0), size_t(first + count) * kPageSize);
        ASAN_POISON_MEMORY_REGION(At(used * kPageSize), size_t(first + count - used) * kPageSize);
#endif
        used = first + count;
    }

    [[gnu::no_sanitize_address]] void Reuse(uint32_t chunk) {
        Header* const header = At<Header>(chunk);
        if (header->capacity > kLargestChunk) {
            const uint32_t first = chunk / kPageSize, count = header->capacity / kPageSize;
            if (header->capacity >= kGivenBack) GiveBack(first, count);
            pages.Give(first, count);
            return;
        }
        Chunks& chunks = chunksOf[ChunkSizeFor(header->capacity).number];
        header->next = chunks.firstFree;
        chunks.firstFree = chunk;
    }

    static void GiveBack(uint32_t first, uint32_t count) {
        madvise(At(first * kPageSize), size_t(count) * kPageSize, MADV_DONTNEED);
    }

    struct Chunks {
        uint32_t firstFree = 0;
        uint32_t fresh = 0, end = 0; // never used yet
    };
    Chunks chunksOf[kChunkSizes];
    PageRuns pages;
    uint32_t used = 0; // pages up to the last one ever taken
    std::deque<uint32_t> waiting;
    size_t waitingBytes = 0;
};

// Never destroyed: what is freed at the program's end still finds it.
Heap& TheHeap() {
    static Heap& heap = *new Heap;
    return heap;
}
} // namespace

namespace heap {
static AnyBlock New(int64_t size, bool growing) {
    Heap& heap = TheHeap();
    const std::lock_guard lock(heap.mutex);
    const uint32_t block = heap.Allocate(size, growing);
    return block ? AnyBlock::At(At(block)) : AnyBlock();
}

AnyBlock New(int64_t size) {
    return New(size, false);
}

AnyBlock Resize(AnyBlock block, int64_t size) {
    Heap& heap = TheHeap();
    int64_t oldSize;
    {
        const std::lock_guard lock(heap.mutex);
        if (heap.ResizeInPlace(OffsetOf(block), size)) return block;
        oldSize = heap.SizeOf(OffsetOf(block));
    }
    const AnyBlock moved = New(size, size > oldSize);
    if (!moved) return moved;
    std::memcpy(moved, block, size_t(std::min(oldSize, size)));
    Dispose(block);
    return moved;
}

void Dispose(AnyBlock block) {
    if (!block) return;
    Heap& heap = TheHeap();
    const std::lock_guard lock(heap.mutex);
    heap.Release(OffsetOf(block));
}

int32_t SizeOf(AnyBlock block) {
    if (!block) return 0;
    Heap& heap = TheHeap();
    const std::lock_guard lock(heap.mutex);
    return int32_t(heap.SizeOf(OffsetOf(block)));
}

void GiveFreePagesBack() {
    Heap& heap = TheHeap();
    const std::lock_guard lock(heap.mutex);
    heap.GiveFreePagesBack();
}

int32_t CountBlocks() {
    Heap& heap = TheHeap();
    const std::lock_guard lock(heap.mutex);
    return heap.blocks;
}
} // namespace heap
