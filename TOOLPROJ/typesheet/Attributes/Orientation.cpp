#include "TOOLPROJ/typesheet/Attributes/Orientation.h"

#include "Core/API/TextFlow.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/TextData.h"
#include "TOOLPROJ/typesheet/Module.h"

#include <cstring>

namespace {
struct OrientationChange {
    ObjectRef object;
    bool isVertical;
    FixedRect former; // its frame before the change
};

void SetFrame(TextRecord& text, const FixedRect& frame) {
    host->SplitFixedRect(&frame, &text.frame, text.frameFractions);
}

// Without the insets round it.
FixedRect FrameOf(ObjectRef object) {
    FixedRect frame;
    host->GetObjectLocalBounds(object, &frame);
    TextObjectInfo info;
    if (!host->GetTextObjectInfo(object, &info) || !info.frameRecord.hasInsets) return frame;
    const TextFrameRecord& insets = info.frameRecord;
    return {frame.top + insets.top, frame.left + insets.left, frame.bottom - insets.bottom,
            frame.right - insets.right};
}

// Its width becomes its height, and back; the right edge stays.
void TurnFrame(TextRecord& text, bool isVertical) {
    FixedRect frame, laid;
    host->GetTextBounds(&text, &frame);
    if (isVertical)
        frame.bottom = frame.top + (frame.right - frame.left);
    else
        frame.left = frame.right - (frame.bottom - frame.top);
    SetFrame(text, frame);
    host->RelayoutText(&text);
    host->GetTextBounds(&text, &laid);
    host->OffsetFixedRect(&laid, frame.right - laid.right, 0);
    SetFrame(text, laid);
}

// The frames of its chain take what fits in it now.
void FitChain(ObjectRef text) {
    void* const object = reinterpret_cast<void*>(intptr_t(text.value)); // NOLINT(performance-no-int-to-ptr)
    void* const mode = reinterpret_cast<void*>(intptr_t(kFlowResized)); // NOLINT(performance-no-int-to-ptr)
    const int16_t owner = host->FindToolIndex(kToolCodeTextkit);
    if (owner != -1) host->CallTool(owner, mode, kMsgFlowTextObject, object);
}

// Into a frame that it had before, or else into its own one turned.
void SetTextOrientation(ObjectRef object, bool isVertical, const FixedRect* former) {
    TextEditingState editing;
    host->SaveTextEditing(&editing);
    if (host->InsertObject(object) == 0 && EditedText()) {
        TextRecord& text = *EditedText();
        const bool isFlowed = host->IsFlowedText(&text);
        text.flags = isVertical ? text.flags | kTextVertical : text.flags & ~kTextVertical;
        {
            const ReplacedValue noFlow(hostGlobals->textEditMode, 1);
            if (former) SetFrame(text, *former);
            former ? host->RelayoutText(&text) : TurnFrame(text, isVertical);
        }
        const ReplacedValue mode(hostGlobals->textDrawMode, kTextDrawShown);
        const ReplacedValue refreshing(hostGlobals->refreshingText, 1);
        host->DrawActiveText();
        if (isFlowed) FitChain(object);
        host->ReportObjectOperation(object, 0);
        host->NoteDocumentChange();
    }
    host->RestoreTextEditing(&editing);
}

uint8_t UndoTextOrientation(ListenerRef entry, void*, uint32_t message, void*) {
    if (message != kMsgUndo && message != kMsgRedo)
        return message == kMsgDropDone || message == kMsgDropUndone;
    const auto change = *static_cast<const OrientationChange*>(host->GetListenerData(entry));
    const bool isRedone = message == kMsgRedo;
    host->DeselectAll();
    SetTextOrientation(change.object, change.isVertical == isRedone, isRedone ? nullptr : &change.former);
    return 1;
}

bool Record(const OrientationChange& change) {
    HandlerRef& handler = typeModule.orientationUndoHandler;
    if (!handler) handler = host->NewHandler(UndoTextOrientation);
    const ListenerRef entry = host->AddUndoEntry(handler, kToolCodeTypesheet);
    if (!entry) return false;
    if (host->ResizeListenerData(entry, sizeof change) == kNoError) {
        *static_cast<OrientationChange*>(host->GetListenerData(entry)) = change;
        if (host->CommitUndoEntry(entry, kToolCodeTypesheet) == kNoError) return true;
    }
    host->DisposeListener(entry);
    return false;
}
} // namespace

bool IsVerticalText(ObjectRef object) {
    if (object == EditedObject() && EditedText()) return EditedText()->flags & kTextVertical;
    StoredTextLayout layout{};
    if (const void* data = GetTextRecordData(object)) std::memcpy(&layout, data, sizeof layout);
    return layout.flags & kTextVertical;
}

uint8_t CountTextOrientations(ObjectRef object) {
    bool occurs[2] = {};
    const auto note = [](ObjectRef text, void* occurs) {
        if (host->GetObjectKind(text) == kObjKindText)
            static_cast<bool*>(occurs)[IsVerticalText(text)] = true;
        return 0;
    };
    host->ForEachNestedObject(object, note, occurs);
    return occurs[0] && occurs[1] ? kMixed : uint8_t(occurs[1]);
}

void OrientSelectedTexts(bool isVertical) {
    const auto orient = [](ObjectRef object, void* wanted) {
        OrientationChange change{object, *static_cast<bool*>(wanted), {}};
        change.former = FrameOf(object);
        if (host->GetObjectKind(object) == kObjKindText && !host->IsObjectLocked(object) &&
            IsVerticalText(object) != change.isVertical && Record(change))
            SetTextOrientation(object, change.isVertical, nullptr);
        return 0;
    };
    host->ForEachNestedObject(kSelection, orient, &isVertical);
}
