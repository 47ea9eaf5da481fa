// Chains of frames that share one story: places in them. The module that owns the chains moves the text.
#include "Platform/Host/Tables.h"
#include "Platform/Host/Text/Editing.h"

#include <algorithm>

namespace {

constexpr int kMostFrames = 10000; // a damaged chain may run in a ring

// The links of a frame; zeros when it is in no chain.
TextFlowLinks LinksOf(ObjectRef frame) {
    const CurrentText text(frame);
    const bool isLinked = text && text->flags & kTextHasExtension;
    const TextFlowLinks* links = isLinked ? host->GetTextFlowRecord(text->extension) : nullptr;
    return links ? *links : TextFlowLinks{};
}

int32_t LengthOf(ObjectRef frame) {
    const CurrentText text(frame);
    return text ? text->length : 0;
}

// How many characters of the story lie before a frame.
int32_t GetFlowTextOffset(ObjectRef frame) {
    int32_t offset = 0;
    for (int i = 0; i < kMostFrames; i++) {
        frame = LinksOf(frame).previous;
        if (!frame) break;
        offset += LengthOf(frame);
    }
    return offset;
}

int32_t GetStoryOffset(ObjectRef previous) {
    return previous ? GetFlowTextOffset(previous) + LengthOf(previous) : 0;
}

int32_t GetTextEditOffset() {
    const ObjectRef frame = hostGlobals->currentView->editedObject;
    return frame == kNoObject ? 0 : GetFlowTextOffset(frame);
}

// Edits the frame in which the range begins, and selects as much of it as lies there.
void SelectFlowRange(int32_t start, int32_t end) {
    ObjectRef frame = hostGlobals->currentView->editedObject;
    if (frame == kNoObject) return;
    for (int i = 0; i < kMostFrames; i++) {
        const ObjectRef previous = LinksOf(frame).previous;
        if (!previous) break;
        frame = previous;
    }
    for (int i = 0; i < kMostFrames; i++) {
        const int32_t length = LengthOf(frame);
        const ObjectRef next = LinksOf(frame).next;
        if (start <= length || !next) break;
        start -= length;
        end -= length;
        frame = next;
    }
    if (EditText(frame)) host->SetTextSelection(start, end, nullptr);
}

// An open text is only ever the edited one.
TextRecord* GetFrameTextRecord(ObjectRef frame) {
    const ViewRecord& view = *hostGlobals->currentView;
    return view.editedObject == frame ? static_cast<TextRecord*>(view.text) : nullptr;
}

void RefreshTextFlow() {
    if (hostGlobals->currentView->text) host->RelayoutText(hostGlobals->currentView->text);
}

} // namespace

void BuildTextFlow(TextProcs& procs) {
    procs.GetFlowTextOffset = GetFlowTextOffset;
    procs.GetStoryOffset = GetStoryOffset;
    procs.GetTextEditOffset = GetTextEditOffset;
    procs.SelectFlowRange = SelectFlowRange;
    procs.GetFrameTextRecord = GetFrameTextRecord;
    procs.RefreshTextFlow = RefreshTextFlow;
}
