#include "TOOLPROJ/legacydoc/Library/Elements.h"

Status CVariableStorage::SetSize(int32_t index, int32_t size) {
    if (size < 0) return kNotSupported;
    const int32_t old = GetSize(index);
    if (size > old) return old == 0 ? Alloc(index, size) : Realloc(index, size);
    if (size == 0 && old > 0)
        Unalloc(index);
    else if (size < old)
        Realloc(index, size);
    return kNoError;
}

CHandStorage::~CHandStorage() {
    for (int32_t i = hands.Count(); i > 0; --i) CHandStorage::Unalloc(i);
}

Status CHandStorage::IHandArray(bool isLockable) {
    lockable = isLockable;
    const Status status = hands.IFixedArray(sizeof(Hand), lockable);
    return status ? status : infos.IFixedArray(sizeof(HandInfo), lockable);
}

Status CHandStorage::XCreate(int32_t& index, bool isLockable) {
    if (const Status status = SetCount(Elements() + 1)) return status;
    index = Elements();
    GetHandInfo(index).lockable = isLockable;
    return kNoError;
}

void CHandStorage::Destroy(int32_t index) {
    Purge(index);
    hands.Remove(index);
    infos.Remove(index);
}

Status CHandStorage::SetCount(int32_t count) {
    if (count < 0) return kNotSupported;
    const int32_t old = Elements();
    for (int32_t i = old; i > count; --i) Purge(i);
    Status status = hands.SetCount(count);
    if (!status) status = infos.SetCount(count);
    if (status) {
        hands.SetCount(old);
        return status;
    }
    for (int32_t i = old + 1; i <= count; ++i) {
        GetHand(i) = {};
        GetHandInfo(i) = {0, 0, lockable};
    }
    return kNoError;
}

Status CHandStorage::Realloc(int32_t index, int32_t size) {
    HandInfo& info = GetHandInfo(index);
    host->EnterMemoryOwner(GetCIdentifier());
    const Status status = GetHand(index).Resize(size, info.lockable);
    host->LeaveMemoryOwner(GetCIdentifier());
    if (!status) info.size = size;
    return status;
}

void CHandStorage::Unalloc(int32_t index) {
    HandInfo& info = GetHandInfo(index);
    GetHand(index).Dispose(info.lockable);
    info.size = info.lockCount = 0;
}

uint8_t* CHandStorage::Lock(int32_t index) {
    HandInfo& info = GetHandInfo(index);
    return info.lockCount++ == 0 ? GetHand(index).Lock(info.lockable) : GetPtr(index);
}

void CHandStorage::Unlock(int32_t index) {
    HandInfo& info = GetHandInfo(index);
    if (info.lockCount > 0 && --info.lockCount == 0) GetHand(index).Unlock(info.lockable);
}

Status CHandStorage::Read(CInputPipe& pipe) {
    int32_t count = 0;
    Status status = hands.GetElementSize() ? kNoError : IHandArray(lockable);
    if (!status) status = pipe.ReadLong(count);
    if (!status) status = SetCount(count);
    for (int32_t i = 1; i <= count && !status; ++i) {
        int32_t length = 0;
        status = pipe.ReadLong(length);
        if (!status) status = SetSize(i, length);
        if (status || length == 0) continue;
        uint8_t* const bytes = Lock(i);
        status = bytes ? pipe.Read(bytes, length) : kOutOfMemory;
        Unlock(i);
    }
    return status;
}

Status CHandStorage::Write(COutputPipe& pipe) {
    Status status = pipe.WriteLong(Elements());
    for (int32_t i = 1; i <= Elements() && !status; ++i) {
        status = pipe.WriteLong(GetSize(i));
        if (status || GetSize(i) == 0) continue;
        const uint8_t* const bytes = Lock(i);
        status = bytes ? pipe.Write(bytes, GetSize(i)) : kOutOfMemory;
        Unlock(i);
    }
    return status;
}

int32_t CHandStorage::Size() const {
    int32_t size = 4;
    for (int32_t i = 1; i <= Elements(); ++i) size += GetSize(i) + 4;
    return size;
}

void CHandStorage::SetCIdentifier(int32_t identifier) {
    hands.SetCIdentifier(identifier);
    infos.SetCIdentifier(identifier);
    CObject::SetCIdentifier(identifier);
}

int32_t CHandStorage::SetBaseClassMemId(int32_t base, int32_t part) {
    hands.SetBaseClassMemId(base, part + 2);
    infos.SetBaseClassMemId(base, part + 4);
    return CObject::SetBaseClassMemId(base, part);
}
