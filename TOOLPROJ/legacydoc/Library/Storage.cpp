#include "TOOLPROJ/legacydoc/Library/Storage.h"

Status CStorage::IStorage(int32_t step, bool isLockable) {
    Dispose();
    lockable = isLockable;
    const Status status = hand.New(step, lockable);
    if (!status) growStep = allocated = step;
    return status;
}

Status CStorage::IStorage(CInputPipe& pipe) {
    const Status status = IStorage(0, true);
    return status ? status : Read(pipe);
}

void CStorage::Dispose() {
    hand.Dispose(lockable);
    size = allocated = lockCount = 0;
}

Status CStorage::SetSize(int64_t newSize) {
    if (newSize < 0) return kNotSupported;
    int64_t wanted = growStep > 0 ? newSize + growStep - newSize % growStep : newSize;
    Status status = hand && wanted == allocated ? kNoError : hand.Resize(wanted, lockable);
    if (status && wanted > newSize) {
        host->CompactHostMemory();
        wanted = newSize;
        status = hand.Resize(wanted, lockable);
    }
    if (status) return status;
    allocated = int32_t(wanted);
    size = int32_t(newSize);
    return kNoError;
}

uint8_t* CStorage::Lock() {
    if (lockCount++ == 0) lockedAddress = hand.Lock(lockable);
    return lockedAddress;
}

void CStorage::Unlock() {
    if (lockCount == 0 || --lockCount > 0) return;
    hand.Unlock(lockable);
    lockedAddress = nullptr;
}

Status CStorage::Read(CInputPipe& pipe) {
    int32_t count = 0;
    Status status = pipe.ReadLong(growStep);
    if (!status) status = pipe.ReadLong(count);
    if (!status) status = SetSize(count);
    if (status || size == 0) return status;
    uint8_t* const bytes = Lock();
    status = bytes ? pipe.Read(bytes, size) : kOutOfMemory;
    Unlock();
    return status;
}

Status CStorage::Write(COutputPipe& pipe) {
    Status status = pipe.WriteLong(growStep);
    if (!status) status = pipe.WriteLong(size);
    if (status || size == 0) return status;
    const uint8_t* const bytes = Lock();
    status = bytes ? pipe.Write(bytes, size) : kOutOfMemory;
    Unlock();
    return status;
}
