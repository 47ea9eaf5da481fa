#include "TOOLPROJ/textkit/Chains/Frames.h"

#include "TOOLPROJ/textkit/Flow/Flow.h"

#include <algorithm>
#include <cstring>

namespace textkit {

namespace {

// Reads the records of an object's data, which lie at any address and may be damaged.
class StoredText {
public:
    explicit StoredText(ObjectRef object) {
        if (!host->IsTextObject(object) || host->GetObjectDataSize(object, &size) != kNoError) size = 0;
        data = static_cast<const char*>(host->GetObjectData(object));
    }

    template <class Record> std::optional<Record> At(int64_t offset) const {
        if (offset < 0 || offset + int64_t(sizeof(Record)) > size) return std::nullopt;
        Record record;
        std::memcpy(static_cast<void*>(&record), data + offset, sizeof record);
        return record;
    }

    std::optional<StoredTextHeader> Header() const {
        const auto header = At<StoredTextHeader>(0);
        return header && header->tag == kStoredTextTag ? header : std::nullopt;
    }

private:
    const char* data;
    int32_t size = 0;
};

// The part of an extension that all kinds have.
struct ExtensionHead {
    uint16_t kind;
    uint8_t others[18];
    int16_t bandCount, slopeSign;
};
static_assert(sizeof(ExtensionHead) == sizeof(TextExtension));

OwnedBlock<TextExtension> NewFlowPart() {
    constexpr Fixed kNoShape = -10000;
    OwnedBlock<TextExtension> part(host->AllocateBlock(kLeastExtensionSize, kMovableZeroed));
    if (!part) return part;
    part->owner = kToolCodeTextkit;
    part->endRow = kNoShape;
    return part;
}

} // namespace

ScratchText::ScratchText(ObjectRef object) : record(host->NewTextRecord({0, 0, 100, 100})) {
    if (record && (object == kNoObject || host->LoadTextObject(object, record.get()) != object))
        record.reset();
}

FrameText::FrameText(ObjectRef object) : object(object), text(host->GetFrameTextRecord(object)) {
    if (!text) text = scratch.emplace(object).Get();
}

void FrameText::LayOutAndStore() const {
    host->RelayoutScratchText(text);
    Store();
    if (FlowRecordIn(*text)) Reflow(object, object);
}

FixedRect FrameOf(const TextRecord& text) {
    const auto join = [](int16_t whole, uint16_t fraction) { return whole * kFixedOne + fraction; };
    return {join(text.frame.top, text.frameFractions[0]), join(text.frame.left, text.frameFractions[1]),
            join(text.frame.bottom, text.frameFractions[2]), join(text.frame.right, text.frameFractions[3])};
}

void SetFrame(TextRecord& text, const FixedRect& frame) {
    host->SplitFixedRect(&frame, &text.frame, text.frameFractions);
}

int16_t ExtentOf(const TextRecord& text) {
    const FixedRect frame = FrameOf(text);
    const int64_t extent =
        text.flags & kTextVertical ? int64_t(frame.right) - frame.left : int64_t(frame.bottom) - frame.top;
    // No frame is to be taken for an overflow frame, also when it gets a point more.
    return int16_t(std::clamp<int64_t>((extent + kFixedOne / 2) / kFixedOne, 0, kOverflowExtent - 2));
}

TextFlowLinks* FlowRecordIn(TextRecord& text) {
    return text.flags & kTextHasExtension ? host->GetTextFlowRecord(text.extension) : nullptr;
}

int WrapKindOf(const TextRecord& text) {
    return text.flags & kTextHasExtension ? text.extension->kind & ~kTextFlows : 0;
}

Status ReplaceWrapPart(TextRecord& text, OwnedBlock<TextExtension> part) {
    if (const TextFlowLinks* links = FlowRecordIn(text)) {
        if (!part) part = NewFlowPart();
        if (!part) return kOutOfMemory;
        part->kind |= kTextFlows;
        *host->GetTextFlowRecord(part) = *links;
    }
    text.flags = part ? text.flags | kTextHasExtension : text.flags & ~kTextHasExtension;
    if (part) text.fitsWidth = 0;
    host->DisposeBlock(text.extension);
    text.extension = part.Release();
    return kNoError;
}

Status InstallFlowRecord(TextRecord& text, ObjectRef frame, TextFlowLinks values) {
    if (!(text.flags & kTextHasExtension)) {
        OwnedBlock<TextExtension> part = NewFlowPart();
        if (!part) return kOutOfMemory;
        ReplaceWrapPart(text, std::move(part));
    }
    text.extension->kind |= kTextFlows;
    TextFlowLinks* const links = FlowRecordIn(text);
    if (!links) { // a damaged shape has no room for them
        text.extension->kind &= ~kTextFlows;
        return kBadParameter;
    }
    values.frame = frame;
    *links = values;
    host->SetObjectInfo(frame, 0, kInfoFirst);
    host->SetObjectInfo(frame, int32_t(kToolCodeTextkit), kInfoOwner);
    return kNoError;
}

void ClearFlowRecord(ObjectRef frame) {
    host->SetObjectInfo(frame, 0, kInfoOwner);
    host->SetNextObject(frame, kNoObject);
    host->RemoveFromObjectLink(host->FindObjectLink(frame, kToolCodeTextkit, kFlowLinkKey), 1, &frame);
    const FrameText text(frame);
    TextFlowLinks* const links = text ? FlowRecordIn(*text) : nullptr;
    if (!links) return;
    *links = {};
    text->extension->kind &= ~kTextFlows;
    if (text->extension->kind == 0) text->flags &= ~kTextHasExtension;
    text->flags &= ~(kTextBeginsInParagraph | kTextGoesOn);
    text.LayOutAndStore();
}

std::optional<TextFlowLinks> StoredFlowRecordOf(ObjectRef object) {
    const StoredText stored(object);
    const auto header = stored.Header();
    if (!header) return std::nullopt;
    int64_t at = int64_t(sizeof *header) + header->textLength + (header->textLength & 1) + header->runsSize +
                 header->linesSize + header->stylesSize;
    const auto layout = stored.At<StoredTextLayout>(at);
    if (!layout || layout->tag != kStoredLayoutTag || !(layout->flags & kTextHasExtension))
        return std::nullopt;
    at += int64_t(sizeof *layout) + layout->lineStarts + layout->lineFlags + layout->lineWidths +
          layout->entries[0] + layout->entries[1];
    const auto head = stored.At<ExtensionHead>(at);
    if (!head || !(head->kind & kTextFlows)) return std::nullopt;
    const bool hasBands = (head->kind & ~kTextFlows) == kTextWrapShape;
    const int64_t bands = hasBands ? std::max<int16_t>(head->bandCount, 0) : 0;
    const int64_t offset = int64_t(sizeof *head) + bands * int64_t(sizeof TextExtension::bands[0]);
    if (std::max<int64_t>(offset + int64_t(sizeof(TextFlowLinks)), kLeastExtensionSize) > layout->extension)
        return std::nullopt;
    return stored.At<TextFlowLinks>(at + offset);
}

int32_t StoredLengthOf(ObjectRef object) {
    const auto header = StoredText(object).Header();
    return header ? header->textLength : 0;
}

bool IsOverflowFrame(ObjectRef object) {
    const auto links = StoredFlowRecordOf(object);
    return links && links->extent == kOverflowExtent;
}

} // namespace textkit
