#include "Platform/Host/Document/Text/TextUndo.h"

#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/KeptTexts.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Listeners.h"

#include <utility>

namespace {
struct BegunText {
    ObjectRef object = kNoObject;
};

struct LatestTextChange {
    DocumentRef document;
    EditStamp stamp{};
    bool operator==(const LatestTextChange&) const = default;
};

LatestTextChange Present() {
    return {hostGlobals->currentDocument ? hostGlobals->currentDocument->document : DocumentRef(),
            GetEditStamp()};
}

// Null when nothing is recorded now.
std::unique_ptr<KeptText> RecordOfText(ObjectRef object) {
    if (!IsUndoRecorded() || !FindObject(object) || !IsTextObject(object)) return nullptr;
    return KeepWholeText(object);
}

void Commit(ObjectRef object, std::unique_ptr<KeptText> record) {
    if (!record) return;
    BeginUndoGroup();
    if (ObjectRef& begun = State<BegunText>().object; begun == object)
        RecordObjectCreation(std::exchange(begun, kNoObject));
    KeptText& kept = *record;
    RecordUndo(std::move(record));
    kept.Join();
    EndUndoGroup();
    State<LatestTextChange>() = Present();
    NoteDocumentChange();
}

// Modules write into the head of an entry's data what kind of change it was; the host has no use for that.
ListenerRef CommitAsEntry(std::unique_ptr<KeptText> record) {
    constexpr int32_t kEntryHeadSize = 32;
    if (!record) return {};
    const ListenerRef entry = record->entry = NewListener();
    ResizeListenerData(entry, kEntryHeadSize);
    Commit(hostGlobals->currentView->editedObject, std::move(record));
    return entry;
}

ListenerRef RecordEditedText() {
    return CommitAsEntry(RecordOfText(hostGlobals->currentView->editedObject));
}

ListenerRef RecordTextDeletion() {
    std::unique_ptr<KeptText> letters = IsUndoRecorded() ? KeepSelectedLetters() : nullptr;
    return letters ? CommitAsEntry(std::move(letters)) : RecordEditedText();
}
} // namespace

void KeepText(ObjectRef object) {
    Commit(object, RecordOfText(object));
}

void KeepTextOfChange(ObjectRef object) {
    if (IsChangeOpen() && !hostGlobals->textEditMode && !hostGlobals->textBatchFlag) KeepText(object);
}

void FollowTextChange(const std::function<void()>& work) {
    const bool isLatest = State<LatestTextChange>() == Present();
    if (IsChangeOpen()) {
        work();
    } else if (isLatest) {
        ReopenLastChange();
        work();
        EndUndoableChange(kNoError);
    } else {
        BeginQuietChange();
        work();
        EndQuietChange();
    }
    if (isLatest) State<LatestTextChange>() = Present();
}

void NoteBegunText(ObjectRef object) {
    State<BegunText>().object = object;
}

void DropBegunText() {
    const ObjectRef object = std::exchange(State<BegunText>().object, kNoObject);
    if (!FindObject(object)) return;
    const CurrentText text(object);
    if (!text) return;
    // A module begins the text of its shape with a blank.
    if (CharactersOf(*text).find_first_not_of(' ') != std::string_view::npos) return;
    for (const ObjectRef frame : ChainOf(object)) DisposeObject(frame);
}

ListenerRef RecordTextStyleChange(const CharacterChange*) {
    return State<BegunText>().object == hostGlobals->currentView->editedObject ? ListenerRef()
                                                                               : RecordEditedText();
}

void BuildTextUndo(UndoProcs& procs) {
    procs.RecordTextDeletion = RecordTextDeletion;
    // A text that has only begun is recorded with what is typed.
    procs.RecordTextStyleChange = RecordTextStyleChange;
}
