#include "Core/API/Blocks.h"

#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Blocks/Heap.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"
#include "Platform/Windows/Kernel.h"

#include <algorithm>
#include <cstring>

AnyBlock AllocateBlock(int64_t size, int32_t flags) {
    const AnyBlock block = heap::New(size);
    if (block && flags == kMovableZeroed) std::memset(block, 0, size_t(size));
    return block;
}

Status NewBlock(AnyBlock* block, int64_t size) {
    *block = heap::New(size);
    return *block ? kNoError : kOutOfMemory;
}

Status ResizeBlock(AnyBlock* block, int64_t size) {
    const AnyBlock resized = *block ? heap::Resize(*block, size) : heap::New(size);
    if (resized) *block = resized;
    return resized ? kNoError : kOutOfMemory;
}

static Status VerifyMemResult(Status status) {
    return status;
}

void MoveBytes(const void* source, void* destination, int64_t count) {
    if (count > 0) std::memmove(destination, source, size_t(count));
}

static void ExchangeBytes(void* first, void* second, int64_t count) {
    auto* const bytes = static_cast<uint8_t*>(first);
    if (count > 0) std::swap_ranges(bytes, bytes + count, static_cast<uint8_t*>(second));
}

void ZeroBytes(void* bytes, int64_t count) {
    if (count > 0) std::memset(bytes, 0, size_t(count));
}

static void* AllocateHeapBlock(HANDLE heap, uint32_t flags, int64_t size) {
    return size < 0 ? nullptr : HeapAlloc(heap, flags, size_t(size));
}

static bool CompareBytes(const void* first, const void* second, int64_t count) {
    return count <= 0 || std::memcmp(first, second, size_t(count)) == 0;
}

int32_t GetBlockSize(AnyBlock block) {
    return heap::SizeOf(block);
}

void DisposeBlock(AnyBlock block) {
    heap::Dispose(block);
}

void BuildBlocks(HostProcs& procs) {
    procs.NewBlock = NewBlock;
    procs.AllocateBlock = AllocateBlock;
    procs.ResizeBlock = ResizeBlock;
    procs.DisposeBlock = DisposeBlock;
    procs.GetBlockSize = GetBlockSize;
    // Blocks live until they are disposed: nothing to do.
    DoesNothing(procs.RetainParameterBlock);
    procs.CompactHostMemory = heap::GiveFreePagesBack;
    // Memory is not kept by its owner: nothing to do.
    DoesNothing(procs.EnterMemoryOwner);
    DoesNothing(procs.LeaveMemoryOwner);
    procs.VerifyMemResult = VerifyMemResult;
    procs.MoveBytes = MoveBytes;
    procs.ExchangeBytes = ExchangeBytes;
    procs.ZeroBytes = ZeroBytes;
    procs.CompareBytes = CompareBytes;
    procs.AllocateHeapBlock = AllocateHeapBlock;
    procs.FreeHeapBlock = HeapFree;
    BuildLockableHandles(procs);
    BuildArrays(procs);
}
