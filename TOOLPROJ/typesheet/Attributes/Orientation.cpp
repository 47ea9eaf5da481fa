#include "TOOLPROJ/typesheet/Attributes/Orientation.h"

#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/tools/TextData.h"
#include "TOOLPROJ/typesheet/Module.h"

#include <cstring>

namespace {
struct OrientationChange {
    ObjectRef object;
    bool isVertical;
};

// The frame stays as it is, since the host sets all lines from left to right.
void SetTextOrientation(ObjectRef object, bool isVertical) {
    TextEditingState editing;
    host->SaveTextEditing(&editing);
    if (host->InsertObject(object) == 0 && EditedText()) {
        uint32_t& flags = EditedText()->flags;
        flags = isVertical ? flags | kTextVertical : flags & ~kTextVertical;
        const ReplacedValue mode(hostGlobals->textDrawMode, kTextDrawShown);
        const ReplacedValue refreshing(hostGlobals->refreshingText, 1);
        host->DrawActiveText();
        host->ReportObjectOperation(object, 0);
        host->NoteDocumentChange();
    }
    host->RestoreTextEditing(&editing);
}

uint8_t UndoTextOrientation(ListenerRef entry, void*, uint32_t message, void*) {
    if (message != kMsgUndo && message != kMsgRedo)
        return message == kMsgDropDone || message == kMsgDropUndone;
    const auto change = *static_cast<const OrientationChange*>(host->GetListenerData(entry));
    host->DeselectAll();
    SetTextOrientation(change.object, change.isVertical == (message == kMsgRedo));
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
        const OrientationChange change{object, *static_cast<bool*>(wanted)};
        if (host->GetObjectKind(object) == kObjKindText && !host->IsObjectLocked(object) &&
            IsVerticalText(object) != change.isVertical && Record(change))
            SetTextOrientation(object, change.isVertical);
        return 0;
    };
    host->ForEachNestedObject(kSelection, orient, &isVertical);
}
