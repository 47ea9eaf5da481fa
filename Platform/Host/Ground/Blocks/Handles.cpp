// Memory that modules lock before they use it. Blocks never move on their own, so a handle is its block and a
// lock has nothing to do.
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Unbuilt.h"

LockableHandle MakeDataHandle(AnyBlock block) {
    return ReferenceTo<LockableHandle>(block);
}

static LockableHandle NewLockableHandle(int64_t size, int32_t) {
    return MakeDataHandle(AllocateBlock(size, kMovable));
}

static Status ResizeLockableHandle(LockableHandle* handle, int64_t size) {
    AnyBlock block = BlockOf(*handle);
    const Status status = ResizeBlock(&block, size);
    *handle = MakeDataHandle(block);
    return status;
}

void DisposeLockableHandle(LockableHandle handle) {
    DisposeBlock(BlockOf(handle));
}

static void* GetLockableHandlePtr(LockableHandle handle) {
    return BlockOf(handle);
}

void* LockHandle(LockableHandle handle) {
    return GetLockableHandlePtr(handle);
}

void BuildLockableHandles(BlockProcs& procs) {
    procs.NewLockableHandle = NewLockableHandle;
    procs.ResizeLockableHandle = ResizeLockableHandle;
    procs.DisposeLockableHandle = DisposeLockableHandle;
    procs.LockHandle = LockHandle;
    DoesNothing(procs.UnlockHandle);
    procs.GetLockableHandlePtr = GetLockableHandlePtr;
    procs.MakeDataHandle = MakeDataHandle;
}
