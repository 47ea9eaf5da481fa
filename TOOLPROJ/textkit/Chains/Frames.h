// Single text objects: their text records, and the flow record that tells their place in a chain.
#pragma once

#include "TOOLPROJ/kits/owners/Owned.h"
#include "TOOLPROJ/textkit/Module/Module.h"

#include <memory>
#include <optional>

namespace textkit {

inline bool IsText(ObjectRef object) {
    return host->GetObjectKind(object) == kObjKindText;
}

// A record of the text as its object has it.
class ScratchText {
public:
    explicit ScratchText(ObjectRef object);
    TextRecord* Get() const { return record.get(); } // null for what is no text, and without memory

private:
    struct Dispose {
        void operator()(TextRecord* text) const { host->DisposeTextRecord(text); }
    };
    std::unique_ptr<TextRecord, Dispose> record;
};

// A text to be changed: the edited one, whose editing goes on, or a scratch record.
class FrameText {
public:
    explicit FrameText(ObjectRef object);
    explicit operator bool() const { return text; }
    TextRecord& operator*() const { return *text; }
    TextRecord* operator->() const { return text; }

    void Store() const { host->DrawTextRecord(text, object); }

    // Breaks it into lines anew, lets text flow, and stores it.
    void LayOutAndStore() const;

private:
    ObjectRef object;
    std::optional<ScratchText> scratch;
    TextRecord* text;
};

FixedRect FrameOf(const TextRecord& text);
void SetFrame(TextRecord& text, const FixedRect& frame);

// Along the flow: the height, or the width of vertical text.
int16_t ExtentOf(const TextRecord& text);

// Null for a text that is in no chain.
TextFlowLinks* FlowRecordIn(TextRecord& text);

// 0, kTextWrapShape or kTextSlanted.
int WrapKindOf(const TextRecord& text);

// Gives a text another wrap shape or slant, or none for null; its flow record stays. The text owns the block.
Status ReplaceWrapPart(TextRecord& text, OwnedBlock<TextExtension> part);

Status InstallFlowRecord(TextRecord& text, ObjectRef frame, TextFlowLinks values);

// Makes a frame a plain text.
void ClearFlowRecord(ObjectRef frame);

// These read the object's data in place, whatever its size.
std::optional<TextFlowLinks> StoredFlowRecordOf(ObjectRef object);
int32_t StoredLengthOf(ObjectRef object);

inline bool IsFlowText(ObjectRef object) {
    return StoredFlowRecordOf(object).has_value();
}
bool IsOverflowFrame(ObjectRef object);

} // namespace textkit
