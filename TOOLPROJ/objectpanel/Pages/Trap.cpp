// The Trap page: whether the selection is printed, and how it meets its neighbours in colour separations.
#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/objectpanel/Module.h"

#include <algorithm>

namespace objectspecs {
namespace {
constexpr int32_t kDontPrint = 251, kChoke = 253, kSpread = 254, kOverprint = 255, kTrap = 256, kFrame = 301;
constexpr uint32_t kTrapFlags = kObjectChoke | kObjectSpread;

void Clear(Items items) {
    for (const int32_t item : items) host->SetDialogItemValue(trapPage, item, 0);
}

// Overprinting and trapping exclude each other, and images can do neither.
void Enable() {
    const bool hasSelection = host->CountMembers(kSelection) > 0;
    const auto isImage = [](ObjectRef object) { return IsOwnedBy(object, kOwnerPaint); };
    const bool isPossible = hasSelection && std::ranges::none_of(LeavesOf(kSelection), isImage);
    if (!isPossible) Clear({kOverprint, kTrap});
    if (IsChecked(trapPage, kOverprint)) Clear({kTrap});
    const bool traps = IsChecked(trapPage, kTrap);
    if (traps) Clear({kOverprint});
    if (!traps) Clear({kChoke, kSpread});
    if (traps && !IsChecked(trapPage, kSpread)) host->SetDialogItemValue(trapPage, kChoke, 1);
    EnableItems(trapPage, {kDontPrint}, hasSelection);
    EnableItems(trapPage, {kOverprint}, isPossible && !traps);
    EnableItems(trapPage, {kTrap}, isPossible && !IsChecked(trapPage, kOverprint));
    EnableItems(trapPage, {kChoke, kSpread}, traps);
}

// What is half set or dimmed leaves the objects as they are.
struct FlagChange {
    uint32_t set = 0, clear = 0;

    void Add(int32_t box, uint32_t flags, uint32_t excluded = 0) {
        if (!host->IsDialogItemEnabled(trapPage, box)) return;
        const double value = host->GetDialogItemValue(trapPage, box);
        if (value == 0) clear |= flags;
        if (value != 1) return;
        set |= flags;
        clear |= excluded;
    }
};

FlagChange ChosenFlags() {
    FlagChange change;
    change.Add(kDontPrint, kObjectNotPrinted);
    change.Add(kOverprint, kObjectOverprint, kTrapFlags);
    change.Add(kTrap, kTrapFlags, kObjectOverprint);
    if (change.set & kTrapFlags) {
        const uint32_t other = IsChecked(trapPage, kChoke) ? kObjectSpread : kObjectChoke;
        change.set &= ~other;
        change.clear |= other;
    }
    return change;
}

void ChangeFlags(ObjectRef object, const FlagChange& change) {
    host->SetObjectFlags(object, (host->GetObjectFlags(object) & ~change.clear) | change.set);
    if (host->GetObjectKind(object) == kObjKindGroup)
        for (const ObjectRef member : MembersOf(object)) ChangeFlags(member, change);
}

void Apply() {
    UndoableChange change;
    if (change.Refusal()) return;
    if (const Status status = host->ApplyObjectOperation(kOperationOutput, nullptr))
        return host->ReportError(status, LoadResString(kTextApplyAction), nullptr);
    const FlagChange flags = ChosenFlags();
    for (const ObjectRef object : MembersOf(kSelection)) ChangeFlags(object, flags);
    host->InvalidateObject(kSelection, true);
    host->NoteDocumentChange();
    NameChange(kTextUndoModify);
    change.End();
}

// Those of all that isn't a group. What a group has goes for its members.
void AddFlags(ObjectRef object, uint32_t ofGroup, std::vector<uint32_t>& all) {
    const uint32_t flags = ofGroup | host->GetObjectFlags(object);
    // Either bit shows that an object overprints.
    if (host->GetObjectKind(object) != kObjKindGroup)
        return all.push_back(flags & kObjectOverprint ? flags | kObjectOverprint : flags);
    for (const ObjectRef member : MembersOf(object)) AddFlags(member, flags, all);
}

void Build() {
    host->AddFrameItem(trapPage, kFrame);
    for (const int32_t item : {kDontPrint, kTrap, kOverprint}) host->AddCheckBoxItem(trapPage, item);
    for (const int32_t item : {kChoke, kSpread}) host->AddRadioButtonItem(trapPage, item);
    host->GroupRadioButtons(trapPage, kChoke, kSpread);
    for (const int32_t line : {260, 261}) host->AddVerticalLineItem(trapPage, line);
    for (const int32_t line : {262, 263, 534}) host->AddHorizontalLineItem(trapPage, line);
}
} // namespace

// A box is half set when the objects differ.
void ShowTrapping() {
    std::vector<uint32_t> all;
    for (const ObjectRef object : MembersOf(kSelection)) AddFlags(object, 0, all);
    const auto show = [&](int32_t item, uint32_t flags) {
        const auto isSame = [&](uint32_t each) { return (each & flags) == (all.front() & flags); };
        const bool isMixed = !std::ranges::all_of(all, isSame), isSet = !all.empty() && all.front() & flags;
        host->SetDialogItemValue(trapPage, item, isMixed ? 2 : isSet);
    };
    show(kDontPrint, kObjectNotPrinted);
    show(kOverprint, kObjectOverprint);
    show(kTrap, kTrapFlags);
    show(kChoke, kObjectChoke);
    show(kSpread, kObjectSpread);
    Enable();
}

uint8_t TrapPageProc(HWND, int32_t item, uint32_t message, void*) {
    if (message == kMsgDialogInit) Build();
    if (message == kPageActivated) ShowTrapping();
    if (message == kMsgDialogItemHit) item == kApply ? Apply() : Enable();
    return message == kMsgDialogInit || message == kMsgDialogItemHit;
}

} // namespace objectspecs
