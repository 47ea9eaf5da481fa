// The storage of fixed elements, and the one that adds variable data to them.
#include "TOOLPROJ/legacydoc/Library/Elements.h"

Status CFixedStorage::IFixedArray(int32_t size, int32_t growCount, bool lockable) {
    Status status = slots.IStorage(size * growCount, lockable);
    if (!status) status = slots.SetSize(size);
    if (!status) elementSize = size;
    elementCount = 0;
    return status;
}

Status CFixedStorage::XCreate(int32_t& index, bool) {
    const Status status = SetCount(elementCount + 1);
    if (!status) index = elementCount;
    return status;
}

void CFixedStorage::Destroy(int32_t index) {
    if (index < elementCount)
        host->MoveBytes(GetPtr(index + 1), GetPtr(index), int64_t(elementCount - index) * elementSize);
    SetCount(--elementCount);
}

Status CFixedStorage::SetCount(int32_t count) {
    if (count < 0) return kNotSupported;
    const Status status = slots.SetSize((int64_t(count) + 1) * elementSize);
    if (!status) elementCount = count;
    return status;
}

Status CFixedStorage::Read(CInputPipe& pipe) {
    int32_t size = 0;
    if (pipe.ReadLong(size) || size <= 0) return kNotSupported;
    elementCount = 0;
    if (const Status status = slots.Read(pipe)) return status;
    if (slots.GetSize() < size) return kNotSupported;
    elementSize = size;
    elementCount = slots.GetSize() / size - 1;
    return kNoError;
}

Status CFixedStorage::Write(COutputPipe& pipe) {
    const Status status = pipe.WriteLong(elementSize);
    return status ? status : slots.Write(pipe);
}

void CFixedStorage::SetCIdentifier(int32_t identifier) {
    slots.SetCIdentifier(identifier);
    CObject::SetCIdentifier(identifier);
}

int32_t CFixedStorage::SetBaseClassMemId(int32_t base, int32_t part) {
    slots.SetBaseClassMemId(base, part + 1);
    return CObject::SetBaseClassMemId(base, part);
}

Status CDualStorage::IDualArray(int32_t fixedSize, int32_t growCount, bool lockable) {
    const Status status = fixed.IFixedArray(fixedSize, growCount, lockable);
    return status ? status : variable.ISegmentArray(lockable);
}

Status CDualStorage::XCreate(int32_t& index, bool lockable) {
    int32_t data;
    if (const Status status = variable.XCreate(data, lockable)) return status;
    const Status status = fixed.XCreate(index, lockable);
    if (status) variable.Destroy(data);
    return status;
}

void CDualStorage::Destroy(int32_t index) {
    fixed.Destroy(index);
    variable.Destroy(index);
}

Status CDualStorage::SetCount(int32_t count) {
    if (const Status status = fixed.SetCount(count)) return status;
    const Status status = variable.SetCount(count);
    if (status) fixed.SetCount(variable.Elements());
    return status;
}

Status CDualStorage::Read(CInputPipe& pipe) {
    Status status = fixed.Read(pipe);
    if (!status) status = variable.Read(pipe);
    return status || fixed.Elements() == variable.Elements() ? status : kNotSupported;
}

Status CDualStorage::Write(COutputPipe& pipe) {
    const Status status = fixed.Write(pipe);
    return status ? status : variable.Write(pipe);
}

void CDualStorage::SetCIdentifier(int32_t identifier) {
    fixed.SetCIdentifier(identifier);
    variable.SetCIdentifier(identifier);
    CObject::SetCIdentifier(identifier);
}

int32_t CDualStorage::SetBaseClassMemId(int32_t base, int32_t part) {
    fixed.SetBaseClassMemId(base, part + 32);
    variable.SetBaseClassMemId(base, part + 64);
    return CObject::SetBaseClassMemId(base, part);
}
