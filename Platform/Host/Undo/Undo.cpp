// The list of changes. A change is a list of records in the order in which they were made; undo runs through
// them backwards. Changes that are open lie within each other; a closed one joins the one around it.
#include "Platform/Host/Undo/Undo.h"

#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"
#include "Platform/Host/Tools/Suites.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace {
struct Change {
    std::string undoText, redoText;
    std::vector<std::unique_ptr<UndoRecord>> records;

    // The newest goes first, as it may rest on what the older ones hold.
    Change() = default;
    Change(Change&&) = default;
    Change& operator=(Change&& other) {
        Drop();
        undoText = std::move(other.undoText);
        redoText = std::move(other.redoText);
        records = std::exchange(other.records, {});
        return *this;
    }
    ~Change() { Drop(); }
    void Drop() {
        while (!records.empty()) records.pop_back();
    }

    void Undo() {
        for (auto record = records.rbegin(); record != records.rend(); ++record) (*record)->Undo();
    }
    void Redo() {
        for (const auto& record : records) record->Redo();
    }
};

struct UndoList {
    std::vector<Change> open; // the innermost last
    std::vector<Change> done;
    std::vector<Change> undone;
    int quiet = 0;
    bool isRunning = false;         // undo or redo is at work
    bool lastIsWaiting = false;     // the change closed last can still be taken back
    uint32_t recorded = 0, ran = 0; // the edit stamp
};

void Run(Change& change, void (Change::*work)()) {
    UndoList& list = State<UndoList>();
    const bool wasRunning = std::exchange(list.isRunning, true);
    const int16_t before = std::exchange(hostGlobals->internalTextChange, int16_t(1));
    (change.*work)();
    hostGlobals->internalTextChange = before;
    list.isRunning = wasRunning;
    ++list.ran;
}

Status BeginUndoableChange() {
    UndoList& list = State<UndoList>();
    if (list.open.empty()) list.lastIsWaiting = false;
    list.open.emplace_back();
    return kNoError;
}

Status EndUndoableChange(Status status) {
    UndoList& list = State<UndoList>();
    if (list.open.empty()) return status;
    Change change = std::move(list.open.back());
    list.open.pop_back();
    if (status != kNoError) {
        Run(change, &Change::Undo);
        return status;
    }
    if (change.records.empty()) return status;
    if (!list.open.empty()) {
        Change& outer = list.open.back();
        std::move(change.records.begin(), change.records.end(), std::back_inserter(outer.records));
        change.records.clear();
        if (outer.undoText.empty()) {
            outer.undoText = change.undoText;
            outer.redoText = change.redoText;
        }
        return status;
    }
    list.undone.clear();
    list.done.push_back(std::move(change));
    list.lastIsWaiting = true;
    return status;
}

void SetUndoTexts(const char* undoText, const char* redoText) {
    UndoList& list = State<UndoList>();
    if (list.open.empty()) return;
    list.open.back().undoText = undoText;
    list.open.back().redoText = redoText;
}

void ForgetLastChange() {
    UndoList& list = State<UndoList>();
    if (std::exchange(list.lastIsWaiting, false)) list.done.pop_back();
}

void TakeBackLastChange() {
    UndoList& list = State<UndoList>();
    if (!std::exchange(list.lastIsWaiting, false)) return;
    Change change = std::move(list.done.back());
    list.done.pop_back();
    Run(change, &Change::Undo);
}

EditStamp GetEditStamp() {
    return {{State<UndoList>().recorded, State<UndoList>().ran}};
}

bool Move(std::vector<Change>& from, std::vector<Change>& to, void (Change::*work)()) {
    UndoList& list = State<UndoList>();
    if (!list.open.empty() || list.isRunning || from.empty()) return false;
    host->LeaveTextEditing(); // what was typed would come back over what is undone
    list.lastIsWaiting = false;
    Change change = std::move(from.back());
    from.pop_back();
    Run(change, work);
    to.push_back(std::move(change));
    return true;
}
} // namespace

bool IsUndoRecorded() {
    return !State<UndoList>().isRunning && State<UndoList>().quiet == 0;
}

void RecordUndo(std::unique_ptr<UndoRecord> record) {
    if (!IsUndoRecorded()) return;
    UndoList& list = State<UndoList>();
    ++list.recorded;
    const bool isAlone = list.open.empty();
    if (isAlone) host->BeginUndoableChange();
    list.open.back().records.push_back(std::move(record));
    if (isAlone) host->EndUndoableChange(kNoError);
}

bool Undo() {
    return Move(State<UndoList>().done, State<UndoList>().undone, &Change::Undo);
}

bool Redo() {
    return Move(State<UndoList>().undone, State<UndoList>().done, &Change::Redo);
}

std::string UndoText() {
    const auto& done = State<UndoList>().done;
    return done.empty() ? std::string() : done.back().undoText;
}

std::string RedoText() {
    const auto& undone = State<UndoList>().undone;
    return undone.empty() ? std::string() : undone.back().redoText;
}

void ForgetUndo() {
    UndoList& list = State<UndoList>();
    list.lastIsWaiting = false;
    list.undone.clear();
    while (!list.done.empty()) list.done.pop_back();
}

void BuildUndo(HostProcs& procs) {
    procs.BeginUndoableChange = BeginUndoableChange;
    procs.EndUndoableChange = EndUndoableChange;
    procs.SetUndoTexts = SetUndoTexts;
    procs.BeginUndoGroup = [] { host->BeginUndoableChange(); };
    procs.EndUndoGroup = [] { host->EndUndoableChange(kNoError); };
    procs.BeginQuietChange = [] { ++State<UndoList>().quiet; };
    procs.EndQuietChange = [] { --State<UndoList>().quiet; };
    procs.ForgetLastChange = ForgetLastChange;
    procs.TakeBackLastChange = TakeBackLastChange;
    procs.GetEditStamp = GetEditStamp;
    BuildUndoRecords(procs);

    auto& suite = HostSuite<UndoSuite>("KT Undo Suite", 1);
    suite.BeginUndoableChange = [] { return host->BeginUndoableChange(); };
    suite.EndUndoableChange = [](Status status) { return host->EndUndoableChange(status); };
    suite.SetUndoTexts = [](const char* undoText, const char* redoText) {
        host->SetUndoTexts(undoText, redoText);
    };
    suite.ForgetLastChange = [] { host->ForgetLastChange(); };
    suite.TakeBackLastChange = [] { host->TakeBackLastChange(); };
    suite.NewUndoStep = [](UndoRef* step, UndoStepProc procedure, int32_t dataSize, OwnerCode owner) {
        return host->NewUndoStep(step, procedure, dataSize, owner);
    };
    suite.GetUndoStepData = [](UndoRef step) { return host->GetUndoStepData(step); };
    suite.CommitUndoStep = [](UndoRef step, Status status) { return host->CommitUndoStep(step, status); };
    hostGlobals->hostServices->undo = &suite;
}
