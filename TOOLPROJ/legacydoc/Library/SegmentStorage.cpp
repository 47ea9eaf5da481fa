#include "TOOLPROJ/legacydoc/Library/Elements.h"

namespace {
constexpr int32_t kSegmentLimit = 0x10000;
}

Status CSegmentStorage::ISegmentArray(bool lockable) {
    const Status status = elements.IFixedArray(sizeof(TSegmentArrayElementInfo), lockable);
    return status ? status : segments.IHandArray(lockable);
}

Status CSegmentStorage::XCreate(int32_t& index, bool) {
    const Status status = elements.Add(index);
    if (!status) Element(index) = {};
    return status;
}

void CSegmentStorage::Destroy(int32_t index) {
    Purge(index);
    elements.Remove(index);
}

Status CSegmentStorage::SetCount(int32_t count) {
    if (count < 0) return kNotSupported;
    const int32_t old = Elements();
    for (int32_t i = old; i > count; --i) Purge(i);
    if (const Status status = elements.SetCount(count)) return status;
    for (int32_t i = old + 1; i <= count; ++i) Element(i) = {};
    return kNoError;
}

uint8_t* CSegmentStorage::GetPtr(int32_t index) const {
    const TSegmentArrayElementInfo& element = Element(index);
    return element.segment ? segments.GetPtr(element.segment) + element.offset : nullptr;
}

void CSegmentStorage::Lock(int32_t index) {
    if (const int32_t segment = Element(index).segment) segments.Lock(segment);
}

void CSegmentStorage::Unlock(int32_t index) {
    if (const int32_t segment = Element(index).segment) segments.Unlock(segment);
}

int32_t CSegmentStorage::FindSegment(int32_t size) const {
    int32_t segment = segments.Count();
    while (segment > 0 && segments.GetSize(segment) >= kSegmentLimit - size) --segment;
    return segment;
}

Status CSegmentStorage::Alloc(int32_t index, int32_t size) {
    int32_t segment = FindSegment(size);
    if (!segment)
        if (const Status status = segments.Add(segment)) return status;
    const int32_t offset = segments.GetSize(segment);
    const Status status = segments.SetSize(segment, offset + size);
    if (!status) Element(index) = {size, segment, offset};
    return status;
}

Status CSegmentStorage::Realloc(int32_t index, int32_t size) {
    const auto [old, segment, offset] = Element(index);
    const int32_t change = size - old, used = segments.GetSize(segment);
    if (change > INT32_MAX - used) return kOutOfMemory;
    if (change > 0)
        if (const Status status = segments.SetSize(segment, used + change)) return status;
    if (const int32_t following = used - offset - old; following > 0) {
        host->MoveBytes(GetPtr(index) + old, GetPtr(index) + size, following);
        AdjustOffsets(segment, offset, change);
    }
    if (change < 0) segments.SetSize(segment, used + change);
    Element(index).size = size;
    return kNoError;
}

void CSegmentStorage::Unalloc(int32_t index) {
    Realloc(index, 0);
    Element(index) = {};
}

void CSegmentStorage::AdjustOffsets(int32_t segment, int32_t offset, int32_t change) {
    for (int32_t i = Elements(); i > 0; --i)
        if (auto& element = Element(i); element.segment == segment && element.offset > offset)
            element.offset += change;
}

void CSegmentStorage::SwapElements() {
    constexpr SwapTemplateEntry kFields[] = {{kSwapLong, 3}, {kSwapLegacyEnd, 0}};
    for (int32_t i = 1; i <= Elements(); ++i) host->SwapRecordBytes(&Element(i), kFields);
}

Status CSegmentStorage::Read(CInputPipe& pipe) {
    Status status = elements.Read(pipe);
    if (!status && elements.GetElementSize() != sizeof(TSegmentArrayElementInfo)) status = kNotSupported;
    if (!status && pipe.swapBytes) SwapElements();
    if (!status) status = segments.Read(pipe);
    for (int32_t i = 1; i <= Elements() && !status; ++i) {
        const auto [size, segment, offset] = Element(i);
        const bool fits = segment > 0 && segment <= segments.Count() && offset >= 0 && size > 0 &&
                          size <= segments.GetSize(segment) - offset;
        if (!fits && (size || segment)) status = kNotSupported;
    }
    if (status) elements.IFixedArray(sizeof(TSegmentArrayElementInfo), false);
    return status;
}

Status CSegmentStorage::Write(COutputPipe& pipe) {
    if (pipe.swapBytes) SwapElements();
    const Status status = elements.Write(pipe);
    if (pipe.swapBytes) SwapElements();
    return status ? status : segments.Write(pipe);
}

void CSegmentStorage::SetCIdentifier(int32_t identifier) {
    elements.SetCIdentifier(identifier);
    segments.SetCIdentifier(identifier);
    CObject::SetCIdentifier(identifier);
}

int32_t CSegmentStorage::SetBaseClassMemId(int32_t base, int32_t part) {
    elements.SetBaseClassMemId(base, part + 8);
    segments.SetBaseClassMemId(base, part + 16);
    return CObject::SetBaseClassMemId(base, part);
}
