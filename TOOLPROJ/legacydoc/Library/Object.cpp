#include "TOOLPROJ/legacydoc/Library/Object.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel.h"

void* CObject::operator new(size_t size) noexcept {
    if (!hHeap) hHeap = HeapCreate(HEAP_NO_SERIALIZE, 0, 0);
    void* const object = hHeap ? host->AllocateHeapBlock(hHeap, 0, int64_t(size)) : nullptr;
    if (object) ++numAllocsInHeap;
    return object;
}

void CObject::operator delete(void* object) {
    if (!hHeap) return;
    if (host->FreeHeapBlock(hHeap, 0, object)) --numAllocsInHeap;
    if (numAllocsInHeap == 0 && HeapDestroy(hHeap)) hHeap = {};
}

void CObject::Dispose() {
    operator delete(dynamic_cast<void*>(this));
}

int32_t CObject::SetBaseClassMemId(int32_t base, int32_t part) {
    memIdPart = part;
    return baseClassMemId = base;
}

int32_t CObject::NextIdentifier() {
    static uint32_t objectCounter = 0;
    return int32_t(++objectCounter);
}
