#include "TOOLPROJ/legacydoc/Library/ListArrays.h"

#include <initializer_list>

void CSharedArray::ISharedArrayData(int32_t bytes, int32_t& offset) {
    offset = sharedSize;
    sharedSize += bytes;
}

int32_t& CSharedArray::SharedLong(int32_t index, int32_t offset) const {
    return *reinterpret_cast<int32_t*>(GetSharedData(index, offset));
}

void CSharedArray::SwapLongs(const CPipe& pipe, int32_t offset) {
    if (!pipe.swapBytes) return;
    for (int32_t i = 1; i <= shared.Count(); ++i) host->SwapLongBytes(GetSharedData(i, offset));
}

bool CSharedArray::HasLongAt(int32_t offset) const {
    const int32_t size = shared.GetElementSize();
    return offset >= 0 && offset <= size - 4 && offset % 4 == 0 && size % 4 == 0;
}

Status CSharedArray::Read(CInputPipe& pipe) {
    const Status status = pipe.ReadLong(sharedSize);
    return status ? status : shared.Read(pipe);
}

Status CSharedArray::Write(COutputPipe& pipe) {
    const Status status = pipe.WriteLong(sharedSize);
    return status ? status : shared.Write(pipe);
}

void CSharedArray::SetCIdentifier(int32_t identifier) {
    shared.SetCIdentifier(identifier);
    CObject::SetCIdentifier(identifier);
}

int32_t CListArray::PopFreeElement() {
    const int32_t index = freeHead;
    if (!index) return 0;
    freeHead = --freeCount > 0 ? NextFreeElement(index) : 0;
    return index;
}

Status CListArray::Add(int32_t& index) {
    index = PopFreeElement();
    if (!index) {
        if (const Status status = storage->XCreate(index, false)) return status;
        if (const Status status = shared.SetCount(index)) {
            storage->Destroy(index);
            return status;
        }
    }
    NextFreeElement(index) = kInUse;
    return kNoError;
}

void CListArray::Remove(int32_t index) {
    if (IsFreeElement(index)) return;
    int32_t* link = &freeHead;
    while (*link && *link < index) link = &NextFreeElement(*link);
    NextFreeElement(index) = *link;
    *link = index;
    ++freeCount;
    storage->Purge(index);
}

int32_t CListArray::Next(int32_t index) const {
    while (++index <= storage->Elements())
        if (!IsFreeElement(index)) return index;
    return 0;
}

int32_t CListArray::Prev(int32_t index) const {
    while (--index > 0)
        if (!IsFreeElement(index)) return index;
    return 0;
}

Status CListArray::Read(CInputPipe& pipe) {
    for (int32_t* value : {&freeHead, &freeCount, &linkOffset})
        if (const Status status = pipe.ReadLong(*value)) return status;
    if (const Status status = CSharedArray::Read(pipe)) return status;
    if (!HasLongAt(linkOffset)) return kNotSupported;
    SwapLongs(pipe, linkOffset);
    return kNoError;
}

Status CListArray::Write(COutputPipe& pipe) {
    for (const int32_t value : {freeHead, freeCount, linkOffset})
        if (const Status status = pipe.WriteLong(value)) return status;
    SwapLongs(pipe, linkOffset);
    const Status status = CSharedArray::Write(pipe);
    SwapLongs(pipe, linkOffset);
    return status;
}

Status CReferenceArray::Add(int32_t& index) {
    const Status status = CListArray::Add(index);
    if (!status) ReferenceCount(index) = 1;
    return status;
}

void CReferenceArray::Remove(int32_t index) {
    if (!IsFreeElement(index) && --ReferenceCount(index) == 0) CListArray::Remove(index);
}

Status CReferenceArray::Read(CInputPipe& pipe) {
    if (const Status status = pipe.ReadLong(countOffset)) return status;
    if (const Status status = CListArray::Read(pipe)) return status;
    if (!HasLongAt(countOffset)) return kNotSupported;
    SwapLongs(pipe, countOffset);
    return kNoError;
}

Status CReferenceArray::Write(COutputPipe& pipe) {
    if (const Status status = pipe.WriteLong(countOffset)) return status;
    SwapLongs(pipe, countOffset);
    const Status status = CListArray::Write(pipe);
    SwapLongs(pipe, countOffset);
    return status;
}
