// How the host's own code takes part in undo.
#pragma once

#include "Core/API/Undo.h"

#include <memory>
#include <string>
#include <vector>

// One thing that can be undone and redone. It is destroyed when it leaves the list: then it frees what only
// it holds, which depends on whether it was undone last.
class UndoRecord {
public:
    virtual ~UndoRecord() = default;
    virtual void Undo() = 0;
    virtual void Redo() = 0;
    // Memory that it keeps, where that may be much; asked when the change is made.
    virtual size_t Size() const { return 0; }
    // What the Edit menu calls a change without a name of its own, such as "Move"; null when it doesn't
    // matter.
    virtual const char* Name() const { return nullptr; }
    // Whether objects come or go; undo then selects what was selected before, and redo what was after it.
    virtual bool MakesOrRemovesObjects() const { return false; }
};

// False while undo or redo runs, and within a quiet change.
bool IsUndoRecorded();

bool IsChangeOpen();

// Adds a record to the open change, or as a change of its own; destroys it when nothing is recorded now.
void RecordUndo(std::unique_ptr<UndoRecord> record);

// Opens the change that was made last once more, for what has come of it since; EndUndoableChange closes it.
void ReopenLastChange();

// The Edit menu, for the current document. False when there is nothing to undo or redo.
bool Undo();
bool Redo();
std::string UndoText(); // of what Undo would do, empty when there is nothing
std::string RedoText();
// A record says that the document can't stay as it is now: undo or redo goes on until one says that it can.
void SetUndoHalfway(bool isHalfway);

// Whether the step or entry of a module needs an object that its document no longer has; the module deletes
// it then.
bool IsObjectKeptForUndo(ObjectRef object);

// Adds the attributes that the entries of modules hold.
void CountReferencesOfEntries(struct AttributeCensus& census);

// Changes of the current document are numbered; 0 when there is none. Those that came after one are undone
// for good.
uint32_t NewestChange();
void TakeBackChangesAfter(uint32_t number);

void ForgetUndo(); // of the current document, as when it is closed

// Where one is in the current document.
struct UndoView {
    PageRef page;
    std::vector<ObjectRef> selected;
};

// What undo needs of those who keep documents and edit them; they fill it in as the tables are built.
struct UndoHelpers {
    void (*goToDocument)(DocumentRef document) = [](DocumentRef) {}; // if it is open still; 0 is none
    void (*finishTyping)() = [] {}; // what was typed would come back over what is undone
    void (*leaveEditing)() = [] {}; // of whatever kind, as another page will show
    PageRef (*shownPage)() = [] { return PageRef{}; };
    void (*turnTo)(PageRef page) = [](PageRef) {}; // if it is there
    std::vector<ObjectRef> (*selected)() = [] { return std::vector<ObjectRef>(); };
    void (*select)(const std::vector<ObjectRef>& objects) = [](const std::vector<ObjectRef>&) {};
};
extern UndoHelpers undoHelpers;

// Operations that modules get too: Core/API/Undo.h tells what they do.
Status NewUndoStep(UndoRef* step, UndoStepProc procedure, int32_t dataSize, OwnerCode owner);
void* GetUndoStepData(UndoRef step);
Status CommitUndoStep(UndoRef step, Status status);
Status PerformUndoStep(UndoRef step, Status status);
Status BeginUndoableChange();
Status EndUndoableChange(Status status);
void SetUndoTexts(const char* undoText, const char* redoText);
EditStamp GetEditStamp();
void BeginUndoGroup();
void EndUndoGroup();
void BeginQuietChange();
void EndQuietChange();

void BuildUndoRecords(UndoProcs& procs);
