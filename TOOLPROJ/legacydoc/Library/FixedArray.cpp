#include "TOOLPROJ/legacydoc/Library/FixedArray.h"

#include <algorithm>

Status CFixedArray::IFixedArray(int32_t size, bool isLockable) {
    hand.Dispose(lockable);
    lockable = isLockable;
    elementSize = size;
    elementCount = 0;
    return hand.New(0, lockable);
}

Status CFixedArray::Add(int32_t& index) {
    const Status status = SetCount(elementCount + 1);
    if (!status) index = elementCount;
    return status;
}

bool CFixedArray::Insert(int32_t index) {
    int32_t last;
    if (Add(last)) return false;
    index = std::max(index, 1);
    if (index < last) host->MoveBytes(GetPtr(index), GetPtr(index + 1), int64_t(last - index) * elementSize);
    return true;
}

void CFixedArray::Remove(int32_t index) {
    if (index < elementCount)
        host->MoveBytes(GetPtr(index + 1), GetPtr(index), int64_t(elementCount - index) * elementSize);
    SetCount(--elementCount);
}

Status CFixedArray::SetCount(int32_t count) {
    if (count < 0) return kNotSupported;
    const Status status = hand.Resize((int64_t(count) + 1) * elementSize, lockable);
    if (!status) elementCount = count;
    return status;
}

uint8_t* CFixedArray::GetPtr(int32_t index) const {
    uint8_t* const slots = hand.Address(lockable);
    return slots ? slots + ptrdiff_t(index) * elementSize : nullptr;
}

Status CFixedArray::Read(CInputPipe& pipe) {
    int32_t count = 0;
    Status status = pipe.ReadLong(elementSize);
    if (!status) status = pipe.ReadLong(count);
    if (!status) status = SetCount(count);
    if (!status && count > 0) {
        uint8_t* const slots = Lock();
        status = slots ? pipe.Read(slots + elementSize, count * elementSize) : kOutOfMemory;
        Unlock();
    }
    if (status) SetCount(elementCount = 0);
    return status;
}

Status CFixedArray::Write(COutputPipe& pipe) {
    Status status = pipe.WriteLong(elementSize);
    if (!status) status = pipe.WriteLong(elementCount);
    if (status || elementCount == 0) return status;
    const uint8_t* const slots = Lock();
    status = slots ? pipe.Write(slots + elementSize, elementCount * elementSize) : kOutOfMemory;
    Unlock();
    return status;
}

int32_t BinarySearch(const void* key, int32_t count, CompareProc compare, const void* userData, bool* found) {
    if (found) *found = false;
    if (count <= 0) return 0;
    int32_t low = 1;
    for (int32_t high = count; low <= high;) {
        const int32_t middle = low + (high - low) / 2;
        const int16_t order = compare(key, middle, userData);
        if (order == 0) {
            if (found) *found = true;
            return middle;
        }
        if (order < 0)
            high = middle - 1;
        else
            low = middle + 1;
    }
    return low;
}

int16_t CompareElementBytes(const void* key, int32_t index, const void* array) {
    const auto& elements = *static_cast<const CFixedArray*>(array);
    const auto* const first = static_cast<const uint8_t*>(key);
    const uint8_t* const end = first + elements.GetElementSize();
    const auto [ofKey, ofElement] = std::mismatch(first, end, elements.GetPtr(index));
    return int16_t(ofKey == end ? 0 : *ofKey - *ofElement);
}

Status CFixedSortedArray::IFixedSortedArray(int32_t size, CompareProc compare, bool isLockable) {
    compareProc = compare ? compare : CompareElementBytes;
    return IFixedArray(size, isLockable);
}

int32_t CFixedSortedArray::FindData(const void* key, bool* found) const {
    const CFixedArray* const array = this;
    return std::max(BinarySearch(key, Count(), compareProc, array, found), 1);
}

int32_t CFixedSortedArray::AddData(const void* data) {
    const CFixedArray* const array = this;
    bool found = false;
    const bool comesLast = Count() == 0 || compareProc(data, Count(), array) > 0; // which needs no search
    const int32_t position = comesLast ? Count() + 1 : FindData(data, &found);
    if (found) return position;
    if (!Insert(position)) return 0;
    host->MoveBytes(data, GetPtr(position), GetElementSize());
    return position;
}

bool CFixedSortedArray::RemoveData(const void* key) {
    bool found;
    const int32_t position = FindData(key, &found);
    if (found) Remove(position);
    return found;
}
