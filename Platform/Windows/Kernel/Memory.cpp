#include "Platform/Windows/HandleTable.h"
#include "Platform/Windows/Kernel.h"

#include <algorithm>
#include <cstdlib>
#include <cstring>
#include <unordered_set>

namespace {
struct Block {
    void* memory = nullptr;
    size_t size = 0;
    UINT locks = 0;

    Block() = default;
    Block(const Block&) = delete;
    ~Block() { std::free(memory); }

    bool Resize(size_t newSize, bool clear) {
        void* resized = nullptr;
        if (newSize > 0 && !(resized = std::realloc(memory, newSize))) return false;
        if (newSize == 0) std::free(memory);
        memory = resized;
        if (clear && newSize > size) std::memset(static_cast<char*>(memory) + size, 0, newSize - size);
        size = newSize;
        return true;
    }
};

struct Heap {
    std::unordered_set<void*> blocks;

    ~Heap() {
        for (void* block : blocks) std::free(block);
    }
};

HandleTable<Block> blocks(0x21);
HandleTable<Heap> heaps(0x22);

template <class Thing> Thing* Find(const HandleTable<Thing>& table, HANDLE handle) {
    Thing* thing = table.Find(handle.Number());
    if (!thing) SetLastError(ERROR_INVALID_HANDLE);
    return thing;
}
} // namespace

HGLOBAL GlobalAlloc(UINT flags, size_t size) {
    auto block = std::make_unique<Block>();
    if (!block->Resize(size, flags & GMEM_ZEROINIT)) {
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        return {};
    }
    return HGLOBAL(blocks.Add(std::move(block)));
}

HGLOBAL GlobalReAlloc(HGLOBAL handle, size_t size, UINT flags) {
    Block* block = Find(blocks, handle);
    if (!block) return {};
    const bool mayMove = block->locks == 0 || (flags & GMEM_MOVEABLE);
    if ((size > block->size && !mayMove) || !block->Resize(size, flags & GMEM_ZEROINIT)) {
        SetLastError(ERROR_NOT_ENOUGH_MEMORY);
        return {};
    }
    return handle;
}

HGLOBAL GlobalFree(HGLOBAL handle) {
    if (!Find(blocks, handle)) return handle;
    blocks.Remove(handle.Number());
    return {};
}

void* GlobalLock(HGLOBAL handle) {
    Block* block = Find(blocks, handle);
    if (!block || !block->memory) return nullptr;
    block->locks++;
    return block->memory;
}

BOOL GlobalUnlock(HGLOBAL handle) {
    Block* block = Find(blocks, handle);
    if (!block || block->locks == 0) return FALSE;
    return --block->locks > 0;
}

size_t GlobalSize(HGLOBAL handle) {
    const Block* block = Find(blocks, handle);
    return block ? block->size : 0;
}

HANDLE HeapCreate(DWORD, size_t, size_t) {
    return HANDLE(heaps.Add(std::make_unique<Heap>()));
}

BOOL HeapDestroy(HANDLE handle) {
    return Find(heaps, handle) && heaps.Remove(handle.Number());
}

void* HeapAlloc(HANDLE handle, DWORD flags, size_t size) {
    Heap* heap = Find(heaps, handle);
    void* memory = nullptr;
    if (heap) memory = flags & HEAP_ZERO_MEMORY ? std::calloc(size + !size, 1) : std::malloc(size + !size);
    if (memory) heap->blocks.insert(memory);
    return memory;
}

BOOL HeapFree(HANDLE handle, DWORD, void* memory) {
    Heap* heap = Find(heaps, handle);
    if (!heap || heap->blocks.erase(memory) == 0) return FALSE;
    std::free(memory);
    return TRUE;
}
