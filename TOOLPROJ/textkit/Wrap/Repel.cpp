// Objects that repel text. The host finds the texts that they touch, and has those wrapped.
#include "TOOLPROJ/textkit/Wrap/Wrap.h"
#include "TOOLPROJ/textkit/Wrap/WrapLink.h"

#include <cstring>

namespace textkit {

namespace {

struct RepelUndoData {
    ObjectRef object;
    int16_t repelling;
    StandoffRecord standoffs;
};

LinkRef StandoffLinkOf(ObjectRef object) {
    return host->FindObjectLink(object, kRepelOwner, kStandOffKey);
}

RepelUndoData StateOf(ObjectRef object) {
    const std::optional<StandoffRecord> standoffs = ReadStandoffs(object);
    return {object, standoffs.has_value(), standoffs.value_or(StandoffRecord{})};
}

int32_t RepelUndoAction(UndoRef step, UndoAction action, void*) {
    if (action != kUndoStep && action != kRedoStep) return 0;
    auto& data = *static_cast<RepelUndoData*>(host->GetUndoStepData(step));
    const RepelUndoData kept = std::exchange(data, StateOf(data.object));
    return SetRepelling(kept.object, kept.repelling ? std::optional(kept.standoffs) : std::nullopt);
}

Status StopRepelling(ObjectRef object) {
    if (!IsRepelling(object)) return kNoError;
    if (const Status status = RecordRepelUndo(object)) return status;
    return SetRepelling(object, std::nullopt);
}

// A text that wraps round objects releases them too, unless it repels text itself.
Status RemoveWrapOfText(ObjectRef text) {
    const int16_t wrapState = host->GetTextWrapState(text);
    const WrapLink wrap = ReadWrapLink(FindWrapLink(text));
    if (wrapState != kWrapStateNone) RemoveTextWrap(text, true);
    host->SetTextWrapState(text, kWrapStateAround);
    if (wrapState > kWrapStateAround) return kNoError;
    if (IsRepelling(text)) return StopRepelling(text);
    // A locked text keeps its link, and might be reached again.
    if (wrap.mode == kWrapInside || FindWrapLink(text) != kNoLink) return kNoError;
    for (size_t i = 1; i < wrap.members.size(); i++)
        if (const Status status = RemoveWrap(wrap.members[i].object)) return status;
    return kNoError;
}

} // namespace

bool IsRepelling(ObjectRef object) {
    return StandoffLinkOf(object) != kNoLink;
}

std::optional<StandoffRecord> ReadStandoffs(ObjectRef object) {
    const LinkRef link = StandoffLinkOf(object);
    if (link == kNoLink) return std::nullopt;
    int32_t values[sizeof(StandoffRecord) / sizeof(int32_t)] = {};
    if (host->GetObjectLinkDataSize(link) >= int32_t(sizeof values))
        std::memcpy(values, host->GetObjectLinkData(link), sizeof values);
    if (values[offsetof(StandoffRecord, byteOrder) / sizeof(int32_t)] != kNativeStandoffs)
        for (int32_t& value : values) host->SwapLongBytes(&value);
    StandoffRecord record;
    std::memcpy(&record, values, sizeof record);
    return record;
}

Status SetRepelling(ObjectRef object, const std::optional<StandoffRecord>& standoffs) {
    host->NoteDocumentChange();
    host->SetTextWrapState(object, kWrapStateNone);
    if (!standoffs) {
        host->RemoveFromObjectLink(host->GetRepelLink(), 1, &object);
        host->RemoveObjectLink(StandoffLinkOf(object));
        return kNoError;
    }
    LinkRef link;
    if (const Status status = host->AddRepelObject(object, &link)) return status;
    if (const Status status = host->ResizeObjectLinkData(link, sizeof(StandoffRecord))) return status;
    auto& record = *static_cast<StandoffRecord*>(host->GetObjectLinkData(link));
    record = *standoffs;
    record.byteOrder = kNativeStandoffs;
    return kNoError;
}

Status RecordRepelUndo(ObjectRef object) {
    UndoRef step;
    if (const Status status =
            host->NewUndoStep(&step, RepelUndoAction, sizeof(RepelUndoData), kToolCodeTextkit))
        return status;
    *static_cast<RepelUndoData*>(host->GetUndoStepData(step)) = StateOf(object);
    return host->CommitUndoStep(step, kNoError);
}

Status RepelObjects() {
    for (const ObjectRef object : MembersOf(kSelection)) {
        if (const Status status = RecordRepelUndo(object)) return status;
        if (const Status status = SetRepelling(object, StateOf(object).standoffs)) return status;
    }
    return kNoError;
}

Status RemoveWrap(ObjectRef object) {
    if (IsText(object)) return RemoveWrapOfText(object);
    if (host->GetObjectKind(object) == kObjKindGroup)
        for (const ObjectRef member : MembersOf(object))
            if (const Status status = RemoveWrap(member)) return status;
    return StopRepelling(object);
}

} // namespace textkit
