#pragma once

#include "Core/API/ZVTOOL.h"

#include <bit>

// Host memory of either kind, a plain block or a lockable handle, in four bytes. Its holder knows which kind
// it is, and frees it.
class Hand {
public:
    explicit operator bool() const { return bool(block); }

    Status New(int64_t size, bool lockable) {
        if (size < 0 || size > INT32_MAX) return kOutOfMemory;
        if (!lockable) return host->NewBlock(&block, size);
        block = std::bit_cast<AnyBlock>(host->NewLockableHandle(size, kMovable));
        return block ? kNoError : kOutOfMemory;
    }
    Status Resize(int64_t size, bool lockable) {
        if (size < 0 || size > INT32_MAX) return kOutOfMemory;
        if (!block) return New(size, lockable);
        if (!lockable) return host->ResizeBlock(&block, size);
        LockableHandle handle = Handle();
        const Status status = host->ResizeLockableHandle(&handle, size);
        block = std::bit_cast<AnyBlock>(handle);
        return status;
    }
    void Dispose(bool lockable) {
        if (block) lockable ? host->DisposeLockableHandle(Handle()) : host->DisposeBlock(block);
        block = nullptr;
    }

    uint8_t* Address(bool lockable) const { return Find(lockable, host->GetLockableHandlePtr); }
    uint8_t* Lock(bool lockable) const { return Find(lockable, host->LockHandle); }
    void Unlock(bool lockable) const {
        if (block && lockable) host->UnlockHandle(Handle());
    }

private:
    LockableHandle Handle() const { return std::bit_cast<LockableHandle>(block); }
    uint8_t* Find(bool lockable, void* (*ofHandle)(LockableHandle)) const {
        return static_cast<uint8_t*>(block && lockable ? ofHandle(Handle()) : static_cast<void*>(block));
    }

    AnyBlock block;
};
static_assert(sizeof(Hand) == 4);
