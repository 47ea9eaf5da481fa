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
    if (!traps) Clear({kChoke, kSpread});
    if (traps && !IsChecked(trapPage, kSpread)) host->SetDialogItemValue(trapPage, kChoke, 1);
    EnableItems(trapPage, {kDontPrint}, hasSelection);
    EnableItems(trapPage, {kOverprint}, isPossible && !traps);
    EnableItems(trapPage, {kTrap}, isPossible && !IsChecked(trapPage, kOverprint));
    EnableItems(trapPage, {kChoke, kSpread}, traps);
}

uint32_t shown = 0;
uint32_t FlagsNow() {
    uint32_t flags = IsChecked(trapPage, kDontPrint) ? kObjectNotPrinted : 0;
    if (IsChecked(trapPage, kOverprint)) flags |= kObjectOverprint;
    if (IsChecked(trapPage, kTrap)) flags |= IsChecked(trapPage, kChoke) ? kObjectChoke : kObjectSpread;
    return flags;
}
void SetOutputFlags(ObjectRef object, uint32_t flags) {
    uint32_t kAll = kObjectNotPrinted | kObjectOverprint | kTrapFlags;
    if ((flags ^ shown) & ~kObjectNotPrinted && !((flags ^ shown) & kObjectNotPrinted)) kAll &= ~kObjectNotPrinted, flags &= ~kObjectNotPrinted;
    host->SetObjectFlags(object, (host->GetObjectFlags(object) & ~kAll) | flags);
    if (host->GetObjectKind(object) == kObjKindGroup)
        for (const ObjectRef member : MembersOf(object)) SetOutputFlags(member, flags);
}

void Apply() {
    UndoableChange change;
    if (change.Refusal()) return;
    if (const Status status = host->ApplyObjectOperation(kOperationOutput, nullptr))
        return host->ReportError(status, LoadResString(kTextApplyAction), nullptr);
    uint32_t flags = IsChecked(trapPage, kDontPrint) ? kObjectNotPrinted : 0;
    if (IsChecked(trapPage, kOverprint)) flags |= kObjectOverprint;
    if (IsChecked(trapPage, kTrap)) flags |= IsChecked(trapPage, kChoke) ? kObjectChoke : kObjectSpread;
    for (const ObjectRef object : MembersOf(kSelection)) SetOutputFlags(object, flags);
    host->InvalidateObject(kSelection, true);
    host->NoteDocumentChange();
    NameChange(kTextUndoModify);
    change.End();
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

// A flag shows as set when any selected object has it.
void ShowTrapping() {
    uint32_t all = 0;
    for (const ObjectRef object : MembersOf(kSelection)) all |= host->GetObjectFlags(object);
    const auto show = [&](int32_t item, uint32_t flags) {
        host->SetDialogItemValue(trapPage, item, (all & flags) != 0);
    };
    show(kDontPrint, kObjectNotPrinted);
    show(kOverprint, kObjectOverprint);
    show(kTrap, kTrapFlags);
    show(kChoke, kObjectChoke);
    show(kSpread, kObjectSpread);
    Enable();
    shown = FlagsNow();
}

uint8_t TrapPageProc(HWND, int32_t item, uint32_t message, void*) {
    if (message == kMsgDialogInit) Build();
    if (message == kPageActivated) ShowTrapping();
    if (message == kMsgDialogItemHit) item == kApply ? Apply() : Enable();
    return message == kMsgDialogInit || message == kMsgDialogItemHit;
}

} // namespace objectspecs
