// What modules add to a change: steps, whose procedure is called, and entries, whose handler gets messages.
#include "Platform/Host/Ground/RefTable.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Listeners.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Undo/Undo.h"

#include <algorithm>
#include <set>
#include <vector>

namespace {
struct Step {
    UndoStepProc procedure;
    std::vector<uint8_t> data;
};
struct Steps {
    RefTable<UndoKind, Step> all;
};

void CallStep(UndoRef step, UndoAction action, void* params = nullptr) {
    if (const Step* found = State<Steps>().all.Find(step)) found->procedure(step, action, params);
}

// What modules have in the list.
class ModuleRecord : public UndoRecord {
public:
    ModuleRecord() { State<ModuleRecords>().all.insert(this); }
    ~ModuleRecord() override { State<ModuleRecords>().all.erase(this); }
    virtual bool RefersTo(ObjectRef object) const = 0;
    virtual void CountReferences(AttributeCensus&) const {}

    struct ModuleRecords {
        std::set<const ModuleRecord*> all;
    };
};

class StepRecord : public ModuleRecord {
public:
    explicit StepRecord(UndoRef step) : step(step) {}
    ~StepRecord() override {
        CallStep(step, isUndone ? kDiscardUndoneStep : kDiscardDoneStep);
        State<Steps>().all.Remove(step);
    }
    void Undo() override {
        isUndone = true;
        CallStep(step, kUndoStep);
    }
    void Redo() override {
        isUndone = false;
        CallStep(step, kRedoStep);
    }
    bool RefersTo(ObjectRef object) const override {
        UndoQuery query{object, 0};
        CallStep(step, kStepRefersTo, &query);
        return query.answer;
    }

private:
    UndoRef step;
    bool isUndone = false;
};

class EntryRecord : public ModuleRecord {
public:
    explicit EntryRecord(ListenerRef entry) : entry(entry) {}
    ~EntryRecord() override {
        CallListener(entry, isUndone ? kMsgDropUndone : kMsgDropDone, nullptr);
        DisposeListener(entry);
    }
    void Undo() override {
        isUndone = true;
        CallListener(entry, kMsgUndo, nullptr);
    }
    void Redo() override {
        isUndone = false;
        CallListener(entry, kMsgRedo, nullptr);
    }
    bool RefersTo(ObjectRef object) const override {
        UndoQuery query{object, 0};
        CallListener(entry, kMsgUndoRefersTo, &query);
        return query.answer;
    }
    void CountReferences(AttributeCensus& census) const override {
        CallListener(entry, kMsgUndoCountReferences, &census);
    }

private:
    ListenerRef entry;
    bool isUndone = false;
};
} // namespace

Status NewUndoStep(UndoRef* step, UndoStepProc procedure, int32_t dataSize, OwnerCode) {
    *step = {};
    if (dataSize < 0) return -1;
    *step = State<Steps>().all.Add(
        std::make_unique<Step>(Step{procedure, std::vector<uint8_t>(size_t(dataSize))}));
    return kNoError;
}

void* GetUndoStepData(UndoRef step) {
    Step* found = State<Steps>().all.Find(step);
    return found ? found->data.data() : nullptr;
}

Status CommitUndoStep(UndoRef step, Status status) {
    if (status == kNoError) {
        RecordUndo(std::make_unique<StepRecord>(step));
    } else {
        State<Steps>().all.Remove(step);
    }
    return status;
}

// The step comes before what its work records. One that isn't recorded is gone once it was committed.
Status PerformUndoStep(UndoRef step, Status status) {
    const bool isKept = IsUndoRecorded();
    if (!isKept && status == kNoError) CallStep(step, kRedoStep);
    CommitUndoStep(step, status);
    if (isKept && status == kNoError) CallStep(step, kRedoStep);
    return status;
}

static ListenerRef AddUndoEntry(HandlerRef handler, OwnerCode) {
    const ListenerRef entry = NewListener();
    SetListenerHandler(entry, handler);
    return entry;
}

static Status CommitUndoEntry(ListenerRef entry, OwnerCode) {
    if (!ListenerExists(entry) || !IsUndoRecorded()) return -1;
    RecordUndo(std::make_unique<EntryRecord>(entry));
    return kNoError;
}

bool IsObjectKeptForUndo(ObjectRef object) {
    return std::ranges::any_of(State<ModuleRecord::ModuleRecords>().all,
                               [&](const ModuleRecord* record) { return record->RefersTo(object); });
}

void CountReferencesOfEntries(AttributeCensus& census) {
    for (const ModuleRecord* record : State<ModuleRecord::ModuleRecords>().all)
        record->CountReferences(census);
}

static void DropStepsOf(int16_t toolIndex) {
    auto& steps = State<Steps>().all;
    for (const UndoRef step : steps.All())
        if (ModuleOfProcedure(reinterpret_cast<const void*>(steps.Find(step)->procedure)) == toolIndex)
            steps.Remove(step);
}

void BuildUndoRecords(UndoProcs& procs) {
    DropAtUnload(DropStepsOf);
    procs.NewUndoStep = NewUndoStep;
    procs.GetUndoStepData = GetUndoStepData;
    procs.CommitUndoStep = CommitUndoStep;
    procs.PerformUndoStep = PerformUndoStep;
    procs.AddUndoEntry = AddUndoEntry;
    procs.CommitUndoEntry = CommitUndoEntry;
}
