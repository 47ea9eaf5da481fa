// Making wraps, renewing them and taking them away.
#include "TOOLPROJ/textkit/Wrap/Wrap.h"

#include "TOOLPROJ/textkit/Chains/Chains.h"
#include "TOOLPROJ/textkit/Wrap/Shape.h"
#include "TOOLPROJ/textkit/Wrap/Width.h"

#include <algorithm>

namespace textkit {

namespace {

// The data of an undo entry; the record of the wrap link follows, if there is one.
struct KeptWrap {
    ObjectRef text;
    int32_t stackIndex;
};

std::vector<uint8_t> DescribeWrap(ObjectRef text) {
    const KeptWrap kept{text, host->GetObjectStackIndex(text)};
    const LinkRef link = FindWrapLink(text);
    std::vector<uint8_t> data = link == kNoLink ? std::vector<uint8_t>() : ReadWrapLink(link).Record();
    const auto* const bytes = reinterpret_cast<const uint8_t*>(&kept);
    data.insert(data.begin(), bytes, bytes + sizeof kept);
    return data;
}

bool SetData(ListenerRef entry, const std::vector<uint8_t>& data) {
    if (host->ResizeListenerData(entry, int32_t(data.size())) != kNoError) return false;
    host->MoveBytes(data.data(), host->GetListenerData(entry), int64_t(data.size()));
    return true;
}

uint8_t WrapUndoHandler(ListenerRef entry, void*, uint32_t message, void*) {
    if (message != kMsgUndo && message != kMsgRedo) return 0;
    OwnerCode code = kToolCodeTextkit;
    host->SendToolEvent(kMsgTrackerCancel, &code);
    const auto* const data = static_cast<const KeptWrap*>(host->GetListenerData(entry));
    const KeptWrap kept = *data;
    const WrapLink wrap =
        WrapLink::FromRecord(data + 1, host->GetListenerDataSize(entry) - int32_t(sizeof kept));
    SetData(entry, DescribeWrap(kept.text));
    host->RemoveObjectLink(FindWrapLink(kept.text));
    if (!wrap.members.empty()) NewWrapLink(wrap);
    host->SetObjectStackIndex(kept.text, kept.stackIndex);
    return 1;
}

void StackTextAbove(ObjectRef text, ObjectRef shape) {
    const bool areTogether = Pages().GetObjectLayer(text) == Pages().GetObjectLayer(shape) &&
                             host->GetEnclosingGroup(text) == host->GetEnclosingGroup(shape);
    // The shape moves down by one when the text leaves its place.
    if (const int32_t above = host->GetObjectStackIndex(shape);
        areTogether && host->GetObjectStackIndex(text) < above)
        host->SetObjectStackIndex(text, above);
}

// What doesn't fit the shape goes into an overflow frame.
void FlowWrappedText(ObjectRef text) {
    if (IsFlowText(text)) return;
    ChainChange change({text});
    FlowTextObject(text, 0, change);
}

// The text first; empty when there is none among them.
std::vector<ObjectRef> TextFirst(std::vector<ObjectRef> objects) {
    const auto text = std::ranges::find_if(objects, IsText);
    if (text == objects.end()) return {};
    std::rotate(objects.begin(), text, text + 1);
    return objects;
}

bool HasShapeOfItsOwn(ObjectRef text) {
    int16_t shape = 0;
    host->GetTextWrapInfo(text, &shape);
    return shape > 1;
}

// A text has one shape: another one, a slant or none takes the place of its frame's own.
void GiveUpOwnShape(ObjectRef text) {
    constexpr int16_t kRectangle = 1;
    if (HasShapeOfItsOwn(text)) host->SetTextFrameShape(text, kRectangle);
}

bool LiesInShape(const WrapLink& wrap) {
    return wrap.mode == kWrapInside && wrap.members.size() > 1;
}

void WrapAroundSelection(bool recordsUndo) {
    if (!host->CanModifyDocument(LoadResString(kActionWrap))) return;
    PerformWrap(kWrapAround, recordsUndo, TextFirst(MembersOf(kSelection)));
    FinishWrapCommand();
}

uint8_t RunRewraps(ListenerRef call, void*, uint32_t message, void*) {
    if (message != kMsgDeferredCallDue) return 0;
    for (const ObjectRef text : state.rewraps.Take(call))
        if (Pages().GetObjectLayer(text)) RewrapFromLink(FindWrapLink(text));
    return 1;
}

} // namespace

void RecordWrapUndo(ObjectRef text) {
    const UndoGroup oneStep;
    if (TextRecord* const edited = host->GetFrameTextRecord(text)) host->DrawTextRecord(edited, text);
    KeepObjects(kOperationText, {text}); // the host adds its chain
    const ListenerRef entry = host->AddUndoEntry(host->NewHandler(WrapUndoHandler), kToolCodeTextkit);
    if (entry && (!SetData(entry, DescribeWrap(text)) || host->CommitUndoEntry(entry, kToolCodeTextkit)))
        host->DisposeListener(entry);
}

void PerformWrap(int16_t mode, bool recordsUndo, const std::vector<ObjectRef>& objects) {
    if (objects.empty() || !IsText(objects[0])) return;
    if (mode == kWrapInside && objects.size() != 2 && !(objects.size() == 1 && HasShapeOfItsOwn(objects[0])))
        return;
    host->SpinWaitCursor();
    WrapLink wrap{mode, {}};
    for (const ObjectRef object : objects) wrap.members.push_back({object, true});
    if (recordsUndo) RecordWrapUndo(wrap.Text());
    host->RemoveObjectLink(FindWrapLink(wrap.Text()));
    if (mode == kWrapInside && objects.size() > 1) GiveUpOwnShape(wrap.Text());
    ComputeWrapShape(wrap);
    if (objects.size() > 1) NewWrapLink(wrap);
}

void WrapInside(bool recordsUndo, ObjectRef text) {
    if (!host->CanModifyDocument(LoadResString(kActionWrap))) return;
    const std::vector<ObjectRef> objects =
        text == kNoObject ? TextFirst(MembersOf(kSelection)) : std::vector{text};
    const UndoGroup oneStep;
    PerformWrap(kWrapInside, recordsUndo, objects);
    host->UpdateGroupBounds(kSelection);
    if (objects.size() != 2) return;
    StackTextAbove(objects[0], objects[1]);
    if (host->GetTextWrapState(objects[0]) == kWrapStateInside) FlowWrappedText(objects[0]);
    FinishWrapCommand();
}

void RemoveWrapShape(ObjectRef object, TextRecord& text) {
    if (WrapKindOf(text) >= kTextSlanted)
        SetFrame(text, UnslantFrame(*text.extension, FrameOf(text), text.flags & kTextVertical));
    GiveWidthBack(text, FormerWidthOf(object, text));
    ReplaceWrapPart(text, {});
    text.flags &= ~kTextInsideShape;
}

void RemoveTextWrap(ObjectRef object, bool recordsUndo) {
    if (!IsText(object) || host->IsObjectLocked(object)) return;
    if (recordsUndo) RecordWrapUndo(object);
    host->RemoveObjectLink(FindWrapLink(object));
    GiveUpOwnShape(object);
    const FrameText text(object);
    if (!text || !(WrapKindOf(*text) || text->flags & kTextInsideShape)) return;
    RemoveWrapShape(object, *text);
    text.LayOutAndStore();
}

void FinishWrapCommand() {
    host->UpdateGroupBounds(kSelection);
    host->NoteDocumentChange();
}

void WrapObject(const WrapObjectParams& params) {
    const bool recordsUndo = uint8_t(params.recordUndo);
    if (params.around) {
        WrapAroundSelection(recordsUndo);
    } else if (params.object == kNoObject || HasShapeOfItsOwn(params.object)) {
        WrapInside(recordsUndo, params.object);
    } else if (const LinkRef link = FindWrapLink(params.object); LiesInShape(ReadWrapLink(link))) {
        RewrapFromLink(link);
    } else {
        RemoveTextWrap(params.object, false);
        host->SetTextWrapState(params.object, kWrapStateAround);
    }
}

void RewrapObjects(const RewrapObjectsParams& params) {
    if (!params.objects) return;
    const ObjectRef* const first = params.objects;
    const std::vector<ObjectRef> objects(first,
                                         first + size_t(host->GetBlockSize(params.objects)) / sizeof *first);
    if (objects.size() != 1)
        PerformWrap(params.mode, params.recordUndo, objects);
    else if (host->GetTextWrapState(objects[0]) != kWrapStateNone)
        RemoveTextWrap(objects[0], false);
}

void RewrapFromLink(LinkRef link) {
    const WrapLink wrap = ReadWrapLink(link);
    // Redo brings back the shape of a frame's own, for which nothing else is in the text's way.
    if (wrap.mode != kWrapInside && host->GetTextWrapState(wrap.Text()) == kWrapStateInside)
        return host->RemoveObjectLink(link);
    if (wrap.members.size() > 1) ComputeWrapShape(wrap);
}

void ScheduleRewrap(ObjectRef text) {
    state.rewraps.Add(text, RunRewraps, kLayoutPriority);
}

} // namespace textkit
