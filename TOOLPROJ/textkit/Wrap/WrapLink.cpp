// The record of a wrap link.
#include "TOOLPROJ/textkit/Wrap/WrapLink.h"

#include "TOOLPROJ/kits/owners/Owned.h"

#include <cstring>

namespace textkit {

namespace {

// Stored in documents. The references of `count` objects follow, then a byte for each: 1 while it is active.
struct WrapLinkRecord {
    int32_t count;
    uint8_t reserved4[2];
    int16_t mode;
    int16_t reserved8[2];
    int32_t reserved12[5];
};
static_assert(sizeof(WrapLinkRecord) == 32);
constexpr size_t kSizePerObject = sizeof(ObjectRef) + 1, kSpareSize = 8;

constexpr uint32_t kAroundFlags = kMsgLinkedObjectsExchanged;
constexpr uint32_t kInsideFlags = 0x651078D; // all messages but those about resizing by hand

bool IsWhole(const WrapLinkRecord& record, int32_t size) {
    return record.count >= 0 && sizeof record + size_t(record.count) * kSizePerObject <= size_t(size);
}

} // namespace

std::vector<uint8_t> WrapLink::Record() const {
    std::vector<uint8_t> data(sizeof(WrapLinkRecord) + members.size() * kSizePerObject + kSpareSize);
    const WrapLinkRecord record{int32_t(members.size()), {}, mode, {}, {}};
    std::memcpy(data.data(), &record, sizeof record);
    uint8_t* const objects = data.data() + sizeof record;
    for (size_t i = 0; i < members.size(); i++) {
        std::memcpy(objects + i * sizeof(ObjectRef), &members[i].object, sizeof(ObjectRef));
        objects[members.size() * sizeof(ObjectRef) + i] = members[i].isActive;
    }
    return data;
}

WrapLink WrapLink::FromRecord(const void* data, int32_t size) {
    WrapLinkRecord record;
    if (size < int32_t(sizeof record)) return {};
    std::memcpy(&record, data, sizeof record);
    if (!IsWhole(record, size)) return {};
    WrapLink wrap{record.mode, std::vector<Member>(size_t(record.count))};
    const uint8_t* const objects = static_cast<const uint8_t*>(data) + sizeof record;
    for (size_t i = 0; i < wrap.members.size(); i++) {
        std::memcpy(&wrap.members[i].object.value, objects + i * sizeof(ObjectRef), sizeof(ObjectRef));
        wrap.members[i].isActive = objects[wrap.members.size() * sizeof(ObjectRef) + i];
    }
    return wrap;
}

// A text may be in the way of other texts, and so be in their links too.
LinkRef FindWrapLink(ObjectRef text) {
    for (int32_t i = 0; i < host->CountObjectLinks(text); i++)
        if (const LinkRef link = host->GetNthObjectLink(text, i); ReadWrapLink(link).Text() == text)
            return link;
    return kNoLink;
}

WrapLink ReadWrapLink(LinkRef link) {
    if (host->GetObjectLinkOwner(link) != kToolCodeTextkit || host->GetObjectLinkKey(link) != kWrapLinkKey)
        return {};
    return WrapLink::FromRecord(host->GetObjectLinkData(link), host->GetObjectLinkDataSize(link));
}

LinkRef NewWrapLink(const WrapLink& wrap) {
    const std::vector<uint8_t> record = wrap.Record();
    OwnedBlock<uint8_t> data;
    if (data.Allocate(int64_t(record.size())) != kNoError) return kNoLink;
    std::memcpy(data, record.data(), record.size());
    std::vector<ObjectRef> objects;
    for (const WrapLink::Member& member : wrap.members) objects.push_back(member.object);
    return host->NewObjectLink(int32_t(objects.size()), objects.data(), kToolCodeTextkit,
                               wrap.mode == kWrapInside ? kInsideFlags : kAroundFlags, data.Get(),
                               kWrapLinkKey);
}

void SwapWrapLinkRecord(void* data, int32_t size) {
    constexpr SwapTemplateEntry kFields[] = {
        {kSwapLong, 1}, {kSwapByte, 2}, {kSwapShort, 3}, {kSwapLong, 5}, {kSwapLegacyEnd, 1}};
    if (size < int32_t(sizeof(WrapLinkRecord))) return;
    host->SwapRecordBytes(data, kFields);
    auto* const record = static_cast<WrapLinkRecord*>(data);
    auto* const objects = reinterpret_cast<ObjectRef*>(record + 1);
    for (int32_t i = 0; IsWhole(*record, size) && i < record->count; i++) host->SwapLongBytes(&objects[i]);
}

} // namespace textkit
