#include "Platform/Host/Text/TextUndo.h"

#include "Core/API/TextEvents.h"
#include "Platform/Host/Objects/Table.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Text/Editing.h"
#include "Platform/Host/Text/Editor/Editor.h"
#include "Platform/Host/Text/Storage.h"
#include "Platform/Host/Undo/Undo.h"

#include <utility>

namespace {
struct BegunText {
    ObjectRef object = kNoObject;
};

class KeptText : public UndoRecord {
public:
    explicit KeptText(ObjectRef object) : editing(EditingNow()) {
        StoreEditedText();
        for (const ObjectRef reference : ChainOf(object))
            if (const Object* frame = FindObject(reference))
                CopyState(*frame, frames.emplace_back(reference, ObjectState{}).second);
    }
    ~KeptText() override {
        for (auto& [reference, state] : frames) FreeState(state);
        if (entry) host->DisposeListener(entry);
    }

    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

    ListenerRef entry; // for a module that asked for the record

private:
    void Exchange() {
        const TextEditingState now = EditingNow().object == kNoObject ? EditingLeft() : EditingNow();
        EndEditing(true);
        for (auto& [reference, state] : frames) {
            Object* frame = FindObject(reference);
            if (!frame) continue;
            host->NotifyObjectChange(reference, true);
            std::swap(frame->data, state.data);
            std::swap(frame->dataSize, state.dataSize);
            std::swap(frame->contents, state.contents);
            std::swap(frame->header.localBounds, state.header.localBounds);
            host->NotifyObjectChange(reference, false);
        }
        if (editing.object != kNoObject) ResumeEditingLater(std::exchange(editing, now));
        host->SendNotification(kNotifyTextStyleApplied, nullptr);
    }

    std::vector<std::pair<ObjectRef, ObjectState>> frames;
    TextEditingState editing; // where the caret was
};

// Null when nothing is recorded now.
std::unique_ptr<KeptText> RecordOfText(ObjectRef object) {
    if (!IsUndoRecorded() || !FindObject(object) || !host->IsTextObject(object)) return nullptr;
    return std::make_unique<KeptText>(object);
}

void Commit(ObjectRef object, std::unique_ptr<KeptText> record) {
    if (!record) return;
    host->BeginUndoGroup();
    if (ObjectRef& begun = State<BegunText>().object; begun == object)
        host->RecordObjectCreation(std::exchange(begun, kNoObject));
    RecordUndo(std::move(record));
    host->EndUndoGroup();
    host->NoteDocumentChange();
}

// Modules write into the head of an entry's data what kind of change it was; the host has no use for that.
ListenerRef CommitAsEntry(std::unique_ptr<KeptText> record) {
    constexpr int32_t kEntryHeadSize = 32;
    if (!record) return {};
    const ListenerRef entry = record->entry = host->NewListener();
    host->ResizeListenerData(entry, kEntryHeadSize);
    Commit(hostGlobals->currentView->editedObject, std::move(record));
    return entry;
}

ListenerRef RecordEditedText() {
    return CommitAsEntry(RecordOfText(hostGlobals->currentView->editedObject));
}

// The characters are there already: the record is taken while they are left out for a moment.
ListenerRef RecordTextInsertion() {
    ViewRecord& view = *hostGlobals->currentView;
    if (!view.text || !IsUndoRecorded() || !StoreEditedText()) return {};
    const OwnedRecord before = RecordOf(view.editedObject);
    if (!before) return {};
    host->SetTextSelection(view.text->selectionStart, view.text->selectionEnd, before.get());
    host->DeleteSelectedText(before.get());
    host->RelayoutScratchText(before.get());
    const Block<TextRecord> edited = std::exchange(view.text, AnyBlock::At(before.get()));
    std::unique_ptr<KeptText> record = RecordOfText(view.editedObject);
    view.text = edited;
    StoreEditedText();
    return CommitAsEntry(std::move(record));
}
} // namespace

void KeepText(ObjectRef object) {
    Commit(object, RecordOfText(object));
}

void KeepTextOfChange(ObjectRef object) {
    if (IsChangeOpen() && !hostGlobals->textEditMode && !hostGlobals->textBatchFlag) KeepText(object);
}

void NoteBegunText(ObjectRef object) {
    State<BegunText>().object = object;
}

void DropBegunText() {
    const ObjectRef object = std::exchange(State<BegunText>().object, kNoObject);
    if (!FindObject(object)) return;
    const CurrentText text(object);
    if (text && text->length == 0) host->DisposeObject(object);
}

void BuildTextUndo(UndoProcs& procs) {
    procs.RecordTextDeletion = RecordEditedText;
    procs.RecordTextInsertion = RecordTextInsertion;
    procs.RecordTextStyleChange = [](const CharacterChange*) { return RecordEditedText(); };
}
