#include "Platform/Host/Document/Text/TextUndo.h"

#include "Core/API/TextEvents.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Documents.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Editor/Editor.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/Difference.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <utility>

namespace {
struct BegunText {
    ObjectRef object = kNoObject;
};

class KeptText;
struct LatestText {
    KeptText* record = nullptr;
};

// A text that is changed many times over has as many records, each much like the next: so a record keeps only
// the difference to the next one until that is undone.
class KeptText : public UndoRecord {
public:
    explicit KeptText(ObjectRef object) : editing(EditingNow()) {
        StoreEditedText();
        for (const ObjectRef reference : ChainOf(object))
            if (const Object* frame = FindObject(reference))
                CopyState(*frame, frames.emplace_back(reference, ObjectState{}).second);
    }
    ~KeptText() override {
        if (older) older->RestoreData();
        if (newer) newer->older = nullptr;
        if (KeptText*& latest = State<LatestText>().record; latest == this) latest = nullptr;
        for (auto& [reference, state] : frames) FreeState(state);
        if (entry) DisposeListener(entry);
    }

    void Undo() override { Exchange(); }
    void Redo() override { Exchange(); }

    // The record is about to join the document's.
    void FollowLatest() {
        KeptText* const former = std::exchange(State<LatestText>().record, this);
        if (!former || !std::ranges::equal(frames, former->frames, {}, &Frame::first, &Frame::first)) return;
        for (size_t i = 0; i < frames.size(); ++i) {
            ObjectState& state = former->frames[i].second;
            former->differences.emplace_back(DataOf(state), DataOf(frames[i].second));
            DisposeBlock(std::exchange(state.data, nullptr));
        }
        older = former;
        former->newer = this;
    }

    ListenerRef entry; // for a module that asked for the record

private:
    using Frame = std::pair<ObjectRef, ObjectState>;

    static std::string_view DataOf(const ObjectState& state) {
        return {reinterpret_cast<const char*>(static_cast<const uint8_t*>(state.data)),
                state.data ? size_t(state.dataSize) : 0};
    }

    void RestoreData() {
        if (!newer) return;
        newer->RestoreData();
        for (size_t i = 0; i < frames.size(); ++i) {
            const std::string data = differences[i].Apply(DataOf(newer->frames[i].second));
            StoreData(frames[i].second, data.data(), int32_t(data.size()));
        }
        differences.clear();
        std::exchange(newer, nullptr)->older = nullptr;
    }

    void Exchange() {
        RestoreData();
        if (older) older->RestoreData();
        EditingPlace now = EditingNow();
        if (now.state.object == kNoObject) now = EditingLeft();
        EndEditing(true);
        for (auto& [reference, state] : frames) {
            Object* frame = FindObject(reference);
            if (!frame) continue;
            NotifyObjectChange(reference, true);
            std::swap(frame->data, state.data);
            std::swap(frame->dataSize, state.dataSize);
            std::swap(frame->contents, state.contents);
            std::swap(frame->header.localBounds, state.header.localBounds);
            NotifyObjectChange(reference, false);
        }
        if (!frames.empty()) FlowAfterUndo(frames.front().first);
        if (editing.state.object != kNoObject) ResumeEditingLater(std::exchange(editing, std::move(now)));
        SendNotification(kNotifyTextStyleApplied, nullptr);
    }

    std::vector<Frame> frames;
    EditingPlace editing; // where the caret was

    KeptText *older = nullptr, *newer = nullptr;
    std::vector<Difference> differences; // of each frame's data, in its place while there is a newer record
};

// Null when nothing is recorded now.
std::unique_ptr<KeptText> RecordOfText(ObjectRef object) {
    if (!IsUndoRecorded() || !FindObject(object) || !IsTextObject(object)) return nullptr;
    return std::make_unique<KeptText>(object);
}

void Commit(ObjectRef object, std::unique_ptr<KeptText> record) {
    if (!record) return;
    BeginUndoGroup();
    if (ObjectRef& begun = State<BegunText>().object; begun == object)
        RecordObjectCreation(std::exchange(begun, kNoObject));
    record->FollowLatest();
    RecordUndo(std::move(record));
    EndUndoGroup();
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
    procs.RecordTextDeletion = RecordEditedText;
    // A text that has only begun is recorded with what is typed.
    procs.RecordTextStyleChange = RecordTextStyleChange;
}
