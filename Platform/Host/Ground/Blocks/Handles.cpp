// Memory that modules lock before they use it. Blocks never move on their own, so a handle is its block and a
// lock has nothing to do.
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Unbuilt.h"

namespace {
LockableHandle MakeDataHandle(AnyBlock block) {
    return ReferenceTo<LockableHandle>(block);
}

LockableHandle NewLockableHandle(int64_t size, int32_t) {
    return MakeDataHandle(host->AllocateBlock(size, kMovable));
}

Status ResizeLockableHandle(LockableHandle* handle, int64_t size) {
    AnyBlock block = BlockOf(*handle);
    const Status status = host->ResizeBlock(&block, size);
    *handle = MakeDataHandle(block);
    return status;
}

void DisposeLockableHandle(LockableHandle handle) {
    host->DisposeBlock(BlockOf(handle));
}

void* GetLockableHandlePtr(LockableHandle handle) {
    return BlockOf(handle);
}
} // namespace

void BuildLockableHandles(BlockProcs& procs) {
    procs.NewLockableHandle = NewLockableHandle;
    procs.ResizeLockableHandle = ResizeLockableHandle;
    procs.DisposeLockableHandle = DisposeLockableHandle;
    procs.LockHandle = GetLockableHandlePtr;
    DoesNothing(procs.UnlockHandle);
    procs.GetLockableHandlePtr = GetLockableHandlePtr;
    procs.MakeDataHandle = MakeDataHandle;
}
