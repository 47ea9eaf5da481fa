// The list of changes. A change is a list of records in the order in which they were made; undo runs through
// them backwards. Changes that are open lie within each other; a closed one joins the one around it.
//
// Each document has its own list. A change belongs to the document in which it began: what a module does
// meanwhile in a scratch document is no part of it.
#include "Platform/Host/Ground/Undo/Undo.h"

#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Ground/Tools/Tools.h"
#include "Platform/Host/Ground/Undo/UndoneChanges.h"

#include <algorithm>
#include <deque>
#include <map>
#include <optional>
#include <utility>
#include <vector>

UndoHelpers undoHelpers;

namespace {
struct ChangeNotes {
    DocumentRef document; // 0 until something is recorded, when it began without one
    std::string undoText, redoText;
    std::optional<UndoView> before, after; // of a change that lies in no other
    size_t begin = 0, end = 0;             // in bytes, as if all done changes lay one behind the other
    uint32_t number = 0;                   // from 1; one that is opened once more keeps its own
};

struct Change : ChangeNotes {
    std::vector<std::unique_ptr<UndoRecord>> records;

    // The newest goes first, as it may rest on what the older ones hold.
    Change() = default;
    Change(Change&&) = default;
    Change& operator=(Change&& other) {
        Drop();
        records = std::exchange(other.records, {});
        ChangeNotes::operator=(std::move(other));
        return *this;
    }
    ~Change() { Drop(); }
    void Drop() {
        while (!records.empty()) records.pop_back();
    }

    void Undo() {
        TurnTo(before);
        for (auto record = records.rbegin(); record != records.rend(); ++record) (*record)->Undo();
        Show(before);
    }
    void Redo() {
        TurnTo(after);
        for (const auto& record : records) record->Redo();
        Show(after);
    }

    bool MakesOrRemovesObjects() const {
        return std::ranges::any_of(records, [](const auto& each) { return each->MakesOrRemovesObjects(); });
    }

private:
    static void TurnTo(const std::optional<UndoView>& view) {
        if (view) undoHelpers.turnTo(view->page);
    }
    void Show(const std::optional<UndoView>& view) const {
        TurnTo(view); // it may be a page that has just come back
        if (view && MakesOrRemovesObjects()) undoHelpers.select(view->selected);
    }
};

UndoView PresentView() {
    return {undoHelpers.shownPage(), undoHelpers.selected()};
}

struct History {
    std::deque<Change> done;
    std::deque<Change> undone;
    bool lastIsWaiting = false; // the change closed last can still be taken back
    bool isHalfway = false;

    void Forget() {
        lastIsWaiting = false;
        undone.clear();
        while (!done.empty()) done.pop_back();
    }
};

struct UndoList {
    std::vector<Change> open;             // the innermost last
    std::map<int32_t, History> histories; // by document
    uint32_t numbered = 0;
    int quiet = 0;
    int undoneStays = 0;
    bool isRunning = false;         // undo or redo is at work
    uint32_t recorded = 0, ran = 0; // the edit stamp
};

// The oldest changes go when all together keep too much memory, but never the last one.
void AddNewest(std::deque<Change>& done, Change change) {
    constexpr size_t kMostBytes = size_t(1) << 30;
    change.begin = change.end = done.empty() ? 0 : done.back().end;
    for (const auto& record : change.records) change.end += record->Size();
    done.push_back(std::move(change));
    while (done.size() > 1 && done.back().end - done.front().begin > kMostBytes) done.pop_front();
}

DocumentRef Current() {
    return hostGlobals->currentDocument ? hostGlobals->currentDocument->document : DocumentRef{};
}

History& HistoryOf(DocumentRef document = Current()) {
    return State<UndoList>().histories[document.value];
}

// The innermost one; null when none is open.
Change* OpenChangeOf(DocumentRef document) {
    auto& open = State<UndoList>().open;
    const auto found = std::find_if(open.rbegin(), open.rend(), [&](const Change& change) {
        return change.document == document || !change.document;
    });
    if (found == open.rend()) return nullptr;
    found->document = document;
    return &*found;
}

void Run(Change& change, void (Change::*work)()) {
    UndoList& list = State<UndoList>();
    const DocumentRef former = Current();
    const bool isElsewhere = change.document && !(change.document == former);
    if (isElsewhere) undoHelpers.goToDocument(change.document);
    const bool wasRunning = std::exchange(list.isRunning, true);
    const int16_t before = std::exchange(hostGlobals->internalTextChange, int16_t(1));
    (change.*work)();
    hostGlobals->internalTextChange = before;
    list.isRunning = wasRunning;
    if (isElsewhere) undoHelpers.goToDocument(former);
    ++list.ran;
}
} // namespace

Status BeginUndoableChange() {
    const bool isOutermost = !OpenChangeOf(Current());
    if (isOutermost) HistoryOf().lastIsWaiting = false;
    Change& change = State<UndoList>().open.emplace_back();
    change.document = Current();
    if (isOutermost) change.before = PresentView();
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
    if (Change* const outer = OpenChangeOf(change.document)) {
        std::move(change.records.begin(), change.records.end(), std::back_inserter(outer->records));
        change.records.clear();
        if (outer->undoText.empty()) {
            outer->undoText = change.undoText;
            outer->redoText = change.redoText;
        }
        return status;
    }
    History& history = HistoryOf(change.document);
    if (list.undoneStays == 0 || change.MakesOrRemovesObjects()) history.undone.clear();
    if (!change.number) change.number = ++list.numbered;
    change.after = change.document == Current() ? PresentView() : change.before;
    AddNewest(history.done, std::move(change));
    history.lastIsWaiting = true;
    return status;
}

void SetUndoTexts(const char* undoText, const char* redoText) {
    UndoList& list = State<UndoList>();
    if (list.open.empty()) return;
    list.open.back().undoText = undoText;
    list.open.back().redoText = redoText;
}

static void ForgetLastChange() {
    History& history = HistoryOf();
    if (std::exchange(history.lastIsWaiting, false)) history.done.pop_back();
}

static void TakeBackLastChange() {
    History& history = HistoryOf();
    if (!std::exchange(history.lastIsWaiting, false)) return;
    Change change = std::move(history.done.back());
    history.done.pop_back();
    Run(change, &Change::Undo);
}

uint32_t NewestChange() {
    const auto& done = HistoryOf().done;
    return done.empty() ? 0 : done.back().number;
}

void TakeBackChangesAfter(uint32_t number) {
    if (!State<UndoList>().open.empty()) return;
    while (NewestChange() > number) {
        HistoryOf().lastIsWaiting = true;
        TakeBackLastChange();
    }
}

EditStamp GetEditStamp() {
    return {{State<UndoList>().recorded, State<UndoList>().ran}};
}

static void MoveLast(std::deque<Change>& from, std::deque<Change>& to, void (Change::*work)()) {
    Change change = std::move(from.back());
    from.pop_back();
    Run(change, work);
    to.push_back(std::move(change));
}

static bool TurnsPage(const std::deque<Change>& from, void (Change::*work)()) {
    if (from.empty()) return false;
    const auto& view = work == &Change::Undo ? from.back().before : from.back().after;
    return view && !(view->page == undoHelpers.shownPage());
}

static bool Move(std::deque<Change>& from, std::deque<Change>& to, void (Change::*work)(),
                 void (Change::*takeBack)()) {
    UndoList& list = State<UndoList>();
    if (!list.open.empty() || list.isRunning || from.empty()) return false;
    undoHelpers.finishTyping();
    EndTrackersBegunAfter(NewestChange());
    const uint32_t wanted = from.empty() ? 0 : from.back().number;
    if (TurnsPage(from, work)) undoHelpers.leaveEditing();
    if (from.empty()) return false; // what was edited has become a change
    HistoryOf().lastIsWaiting = false;
    const bool isUndo = work == &Change::Undo;
    int moved = 0;
    do { // one that only leaving has made is undone with the one before it
        MoveLast(from, to, work);
        ++moved;
    } while ((HistoryOf().isHalfway || (isUndo && to.back().number > wanted)) && !from.empty());
    if (!std::exchange(HistoryOf().isHalfway, false)) return true;
    // The changes that led on from there are forgotten.
    while (moved-- > 0) MoveLast(to, from, takeBack);
    HistoryOf().isHalfway = false;
    return false;
}

static std::string TextOfLast(const std::deque<Change>& changes, std::string Change::*text,
                              const char* verb) {
    if (changes.empty()) return {};
    const Change& last = changes.back();
    if (!(last.*text).empty()) return last.*text;
    for (const auto& record : last.records)
        if (const char* const name = record->Name()) return verb + (" " + std::string(name));
    return verb;
}

bool IsUndoRecorded() {
    return !State<UndoList>().isRunning && State<UndoList>().quiet == 0;
}

bool IsChangeOpen() {
    return OpenChangeOf(Current());
}

void RecordUndo(std::unique_ptr<UndoRecord> record) {
    if (!IsUndoRecorded()) return;
    ++State<UndoList>().recorded;
    const bool isAlone = !OpenChangeOf(Current());
    if (isAlone) BeginUndoableChange();
    OpenChangeOf(Current())->records.push_back(std::move(record));
    if (isAlone) EndUndoableChange(kNoError);
}

bool Undo() {
    return Move(HistoryOf().done, HistoryOf().undone, &Change::Undo, &Change::Redo);
}

bool Redo() {
    return Move(HistoryOf().undone, HistoryOf().done, &Change::Redo, &Change::Undo);
}

UndoneChangesStay::UndoneChangesStay() {
    ++State<UndoList>().undoneStays;
}

UndoneChangesStay::~UndoneChangesStay() {
    --State<UndoList>().undoneStays;
}

void ReopenLastChange() {
    BeginUndoableChange();
    auto& done = HistoryOf().done;
    if (State<UndoList>().open.size() > 1 || done.empty()) return;
    State<UndoList>().open.back() = std::move(done.back());
    done.pop_back();
}

void SetUndoHalfway(bool isHalfway) {
    HistoryOf().isHalfway = isHalfway;
}

std::string UndoText() {
    return TextOfLast(HistoryOf().done, &Change::undoText, "Undo");
}

std::string RedoText() {
    return TextOfLast(HistoryOf().undone, &Change::redoText, "Redo");
}

void ForgetUndo() {
    for (Change& change : State<UndoList>().open)
        if (change.document == Current()) change.Drop();
    HistoryOf().Forget();
}

void BeginUndoGroup() {
    BeginUndoableChange();
}

void EndUndoGroup() {
    EndUndoableChange(kNoError);
}

void BeginQuietChange() {
    ++State<UndoList>().quiet;
}

void EndQuietChange() {
    --State<UndoList>().quiet;
}

void BuildUndo(HostProcs& procs) {
    procs.BeginUndoableChange = BeginUndoableChange;
    procs.EndUndoableChange = EndUndoableChange;
    procs.SetUndoTexts = SetUndoTexts;
    procs.BeginUndoGroup = BeginUndoGroup;
    procs.EndUndoGroup = EndUndoGroup;
    procs.BeginQuietChange = BeginQuietChange;
    procs.EndQuietChange = EndQuietChange;
    procs.ForgetLastChange = ForgetLastChange;
    procs.TakeBackLastChange = TakeBackLastChange;
    procs.GetEditStamp = GetEditStamp;
    BuildUndoRecords(procs);
    NoteChangesOfTrackers([] { return IsUndoRecorded() ? NewestChange() : kNoChange; });

    auto& suite = HostSuite<UndoSuite>("KT Undo Suite", 1);
    suite.BeginUndoableChange = [] { return BeginUndoableChange(); };
    suite.EndUndoableChange = [](Status status) { return EndUndoableChange(status); };
    suite.SetUndoTexts = [](const char* undoText, const char* redoText) { SetUndoTexts(undoText, redoText); };
    suite.ForgetLastChange = [] { ForgetLastChange(); };
    suite.TakeBackLastChange = [] { TakeBackLastChange(); };
    suite.NewUndoStep = [](UndoRef* step, UndoStepProc procedure, int32_t dataSize, OwnerCode owner) {
        return NewUndoStep(step, procedure, dataSize, owner);
    };
    suite.GetUndoStepData = [](UndoRef step) { return GetUndoStepData(step); };
    suite.CommitUndoStep = [](UndoRef step, Status status) { return CommitUndoStep(step, status); };
    hostGlobals->hostServices->undo = &suite;
}
