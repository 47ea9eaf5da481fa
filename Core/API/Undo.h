// Changes that can be undone.
//
// A change is a bracket: BeginUndoableChange, SetUndoTexts, the work, EndUndoableChange. Changes nest, and
// only the outermost one appears in the Edit menu. What the host's own operations do inside is recorded by
// the host; a module adds what only it can take back, in one of two ways:
//   - a step: its procedure is called with an action, its data lies in the step;
//   - an entry: a listener, whose handler gets the kMsgUndo... messages.
// Both usually keep the other state in their data and exchange it with the present one, so that undo and redo
// are the same work.
#pragma once

#include "Core/API/Types.h"

// What a step's procedure is called for.
enum UndoAction : int32_t {
    kUndoStep = 1,
    kRedoStep = 2,
    kDiscardDoneStep = 3,   // the step leaves the list: free what its data holds
    kDiscardUndoneStep = 4, // the same for a step that was undone and can't come back
    kStepRefersTo = 10,     // UndoQuery
};
using UndoStepProc = int32_t (*)(UndoRef step, UndoAction action, void* params);

// Messages to the handler of an entry; it answers 1 when it did the work.
constexpr uint32_t kMsgUndo = 0x9000000;
constexpr uint32_t kMsgRedo = 0x9000001;
constexpr uint32_t kMsgDropUndone = 0x9000002; // the entry goes: free what its data holds
constexpr uint32_t kMsgDropDone = 0x9000003;
constexpr uint32_t kMsgUndoRefersTo = 0x9000004;        // UndoQuery
constexpr uint32_t kMsgUndoCountReferences = 0x9000005; // AttributeCensus: add what the data names

// Does the data hold on to an object that the document no longer has? Then the host keeps it.
struct UndoQuery {
    ObjectRef object;
    int32_t answer; // set to 1 when it does
};

// Two words that differ after any change of the document.
struct EditStamp {
    uint32_t words[2];
    friend bool operator==(EditStamp a, EditStamp b) {
        return a.words[0] == b.words[0] && a.words[1] == b.words[1];
    }
};

struct CharacterChange;

struct UndoProcs {
    // 0 when the change was opened; anything else means that nothing may be changed now.
    Status (*BeginUndoableChange)();

    // Status 0 keeps the change; any other takes back all that was recorded since it began. Answers the
    // status. After a refused beginning its code may be passed on here, which does nothing.
    Status (*EndUndoableChange)(Status status);

    // Names the open change for the Edit menu; redoText may be empty. The texts are copied.
    void (*SetUndoTexts)(const char* undoText, const char* redoText);

    // Entries recorded between these are undone together.
    void (*BeginUndoGroup)();
    void (*EndUndoGroup)();

    // Between these nothing is recorded.
    void (*BeginQuietChange)();
    void (*EndQuietChange)();

    // Steps. The data block is zeroed and may be written as long as the step exists.
    Status (*NewUndoStep)(UndoRef* step, UndoStepProc procedure, int32_t dataSize, OwnerCode owner);
    void* (*GetUndoStepData)(UndoRef step);

    // Gives the step to the open change, or discards it when the status isn't 0. Answers the status.
    Status (*CommitUndoStep)(UndoRef step, Status status);

    // The same, then calls the procedure with kRedoStep, which does the work.
    Status (*PerformUndoStep)(UndoRef step, Status status);

    // Entries. Their data is a listener's: ResizeListenerData, GetListenerData. 0 when none could be made.
    ListenerRef (*AddUndoEntry)(HandlerRef handler, OwnerCode owner);

    // 0 when the host took the entry; otherwise the caller disposes of it with DisposeListener.
    Status (*CommitUndoEntry)(ListenerRef entry, OwnerCode owner);

    // Records an object that was made and stands in its place.
    bool (*RecordObjectCreation)(ObjectRef object);

    // Record changes of the edited text: a deletion before the selection is deleted, and a new style. 0 when
    // nothing is recorded.
    ListenerRef (*RecordTextDeletion)();
    ListenerRef (*RecordTextStyleChange)(const CharacterChange* change);

    // The change that was closed last: leave it standing but take it off the list, or undo it for good. Both
    // do nothing when it is gone already.
    void (*ForgetLastChange)();
    void (*TakeBackLastChange)();

    EditStamp (*GetEditStamp)();

    // Does the last command again. Its name goes into a menu; false when there is none.
    Status (*RepeatLastCommand)();
    bool (*GetAgainText)(char* text, int32_t size);
};

// The same operations as a suite, "KT Undo Suite" version 1.
struct UndoSuite {
    void (*unused0[5])();
    Status (*BeginUndoableChange)();
    Status (*EndUndoableChange)(Status status);
    void (*SetUndoTexts)(const char* undoText, const char* redoText);
    void (*unused8[3])();
    void (*ForgetLastChange)();
    void (*TakeBackLastChange)();
    void (*unused13[9])();
    Status (*NewUndoStep)(UndoRef* step, UndoStepProc procedure, int32_t dataSize, OwnerCode owner);
    void* (*GetUndoStepData)(UndoRef step);
    Status (*CommitUndoStep)(UndoRef step, Status status);
};

struct UndoGlobals {};
