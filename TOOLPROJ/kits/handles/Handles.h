// Blocks of the host's memory that hold a number of elements; how many is the caller's knowledge.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/kits/handles/Exceptions.h"

#include <utility>

namespace zv {
// Names a block. It is freed by Dispose only, so that a handle may be copied.
template <class T> class THandle {
public:
    THandle() = default;

    // These throw ZvBadAllocException when memory is short.
    explicit THandle(int32_t count) {
        if (THandle::Allocate(count) != kNoError) throw ZvBadAllocException();
    }
    THandle(const void* data, int32_t size) requires(sizeof(T) == 1) : THandle(size) {
        host->MoveBytes(data, Lock(), size);
        Unlock();
    }
    virtual ~THandle() = default;

    virtual void Dispose() {
        if (block) host->DisposeBlock(std::exchange(block, nullptr));
    }

    // Makes a block for so many elements. One that the handle named before isn't freed.
    virtual Status Allocate(int32_t count) {
        return host->NewBlock(&block, int64_t(count) * int64_t(sizeof(T)));
    }

    // The elements, null without a block; each use ends with Unlock.
    T* Lock() {
        if (block) ++lockCount;
        return block;
    }
    void Unlock() {
        if (block && lockCount > 0) --lockCount;
    }

    Block<T> GetBlock() const { return block; }
    uint32_t GetByteSize() const { return block ? uint32_t(host->GetBlockSize(block)) : 0; }

protected:
    uint32_t lockCount = 0;
    Block<T> block;
};

// Owns the block that it allocated or took over.
template <class T> class TAutoHandle : public THandle<T> {
public:
    TAutoHandle() = default;
    TAutoHandle(const TAutoHandle&) = delete;
    TAutoHandle& operator=(const TAutoHandle&) = delete;
    ~TAutoHandle() override { Release(); }

    // Without ownership the handle keeps naming the block.
    void Dispose() override { Release(); }

    Status Allocate(int32_t count) override {
        owns = true;
        return THandle<T>::Allocate(count);
    }

    // The other one keeps naming the block, but no longer owns it.
    virtual void TakeOver(TAutoHandle& other) {
        if (&other == this) return;
        Dispose();
        owns = std::exchange(other.owns, false);
        this->block = other.block;
    }

private:
    void Release() {
        if (std::exchange(owns, false)) THandle<T>::Dispose();
    }

    bool owns = false;
};
} // namespace zv
