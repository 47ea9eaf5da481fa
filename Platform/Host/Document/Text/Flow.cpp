// Chains of frames that share one story: places in them. The module that owns the chains moves the text.
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Layers/Layers.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Unbuilt.h"

#include <algorithm>
#include <unordered_set>

constexpr int kMostFrames = 10000; // a damaged chain may run in a ring

// The links of a frame; zeros when it is in no chain.
static TextFlowLinks LinksOf(ObjectRef frame) {
    const CurrentText text(frame);
    const bool isLinked = text && text->flags & kTextHasExtension;
    const TextFlowLinks* links = isLinked ? GetTextFlowRecord(text->extension) : nullptr;
    return links ? *links : TextFlowLinks{};
}

static int32_t LengthOf(ObjectRef frame) {
    const CurrentText text(frame);
    return text ? text->length : 0;
}

// How many characters of the story lie before a frame.
static int32_t GetFlowTextOffset(ObjectRef frame) {
    int32_t offset = 0;
    for (int i = 0; i < kMostFrames; i++) {
        frame = LinksOf(frame).previous;
        if (!frame) break;
        offset += LengthOf(frame);
    }
    return offset;
}

int32_t GetTextEditOffset() {
    const ObjectRef frame = hostGlobals->currentView->editedObject;
    return frame == kNoObject ? 0 : GetFlowTextOffset(frame);
}

// Edits the frame in which the range begins, and selects as much of it as lies there.
void SelectFlowRange(int32_t start, int32_t end) {
    ObjectRef frame = hostGlobals->currentView->editedObject;
    if (frame == kNoObject) return;
    const std::vector<ObjectRef> chain = ChainOf(frame);
    for (size_t i = 0; i < chain.size(); i++) {
        frame = chain[i];
        const int32_t length = LengthOf(frame);
        if (i + 1 == chain.size()) break;
        // A caret stands where the frame ends, but letters only in the next one.
        const bool hasLettersBehind = start == length && end > start && !IsOverflowFrame(chain[i + 1]);
        if (start <= length && !hasLettersBehind) break;
        start -= length;
        end -= length;
    }
    if (!EditText(frame)) return;
    ShowPageOf(frame);
    SetTextSelection(start, end, nullptr);
}

// An open text is only ever the edited one.
TextRecord* GetFrameTextRecord(ObjectRef frame) {
    const ViewRecord& view = *hostGlobals->currentView;
    return view.editedObject == frame ? static_cast<TextRecord*>(view.text) : nullptr;
}

void RefreshTextFlow() {
    if (hostGlobals->currentView->text) RelayoutText(hostGlobals->currentView->text);
}

static void SetTextFlowMode(int32_t mode) {
    CallTool(FindToolIndex(kToolCodeTextkit), nullptr, kMsgSetTextFlowMode,
             reinterpret_cast<void*>(intptr_t(mode))); // NOLINT(performance-no-int-to-ptr)
}

static void FinishFlowChange(int32_t) {
    InvalidateEditedText();
}

std::vector<ObjectRef> ChainOf(ObjectRef frame) {
    std::vector<ObjectRef> chain{frame};
    std::unordered_set<int32_t> seen{frame.value};
    const auto follow = [&](ObjectRef TextFlowLinks::*link) {
        for (ObjectRef next = LinksOf(frame).*link; next && seen.insert(next.value).second;
             next = LinksOf(next).*link)
            chain.push_back(next);
    };
    follow(&TextFlowLinks::previous);
    std::ranges::reverse(chain);
    follow(&TextFlowLinks::next);
    return chain;
}

std::string TextBehind(const TextRecord& text) {
    const TextFlowLinks* links = text.extension ? GetTextFlowRecord(text.extension) : nullptr;
    ObjectRef frame = links ? links->next : ObjectRef{};
    for (int i = 0; frame && i < kMostFrames; i++, frame = LinksOf(frame).next)
        if (const CurrentText next(frame); next && next->length > 0) return std::string(CharactersOf(*next));
    return "";
}

void BuildTextFlow(TextProcs& procs) {
    procs.GetTextEditOffset = GetTextEditOffset;
    procs.SelectFlowRange = SelectFlowRange;
    procs.GetFrameTextRecord = GetFrameTextRecord;
    procs.RefreshTextFlow = RefreshTextFlow;
    procs.SetTextFlowMode = SetTextFlowMode;
    procs.FinishFlowChange = FinishFlowChange;
    procs.BeginFlowUndo = [] { EndEditing(true); };
    procs.RecordSelectionMove = GoOnTypingIn;
    DoesNothing(procs.CancelContinuationFrame); // the host keeps nothing about a frame that is being placed
}
