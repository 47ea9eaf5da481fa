#pragma once

#include "TOOLPROJ/legacydoc/Library/Hand.h"
#include "TOOLPROJ/legacydoc/Library/Pipes.h"

// One block of bytes that grows in steps. In a pipe: the step, the count, the bytes.
class CStorage : public CObject {
public:
    ~CStorage() override { CStorage::Dispose(); }

    Status IStorage(int32_t step, bool isLockable); // a step of 0 keeps exact sizes
    Status IStorage(CInputPipe& pipe);

    // Frees the block; the storage can be initialised again.
    void Dispose() override;

    Status SetSize(int64_t newSize); // on failure nothing changes
    int32_t GetSize() const { return size; }
    int32_t GetAllocated() const { return allocated; }

    uint8_t* GetPtr() const { return hand.Address(lockable); }
    Hand GetStorageHand() const { return hand; }
    uint8_t* Lock(); // locks nest
    void Unlock();

    Status Read(CInputPipe& pipe);
    Status Write(COutputPipe& pipe);
    int32_t Size() const { return size + 8; } // in a pipe

private:
    Hand hand;
    bool lockable = false;
    int32_t growStep = 0, size = 0, allocated = 0;
    int32_t lockCount = 0;
    uint8_t* lockedAddress = nullptr;
};
