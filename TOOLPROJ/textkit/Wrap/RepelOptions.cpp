// The dialog that sets how far text keeps away from the selected objects.
#include "TOOLPROJ/textkit/Wrap/Wrap.h"

namespace textkit {

namespace {

constexpr int16_t kDialog = 2006;
constexpr int32_t kApplyItem = 3, kFirstField = 2007, kFrameItem = 2011;
constexpr int32_t StandoffRecord::*kFields[] = {&StandoffRecord::top, &StandoffRecord::bottom,
                                                &StandoffRecord::left, &StandoffRecord::right};
constexpr auto kFieldCount = int32_t(std::size(kFields));
constexpr Fixed kMostStandoff = 99 * kFixedOne;

struct RepelOptionsState {
    StandoffRecord standoffs;
    bool changed = false;      // since it was applied last
    bool undoRecorded = false; // by the first applying, which serves the later ones too
};

Status ApplyStandoffs(const RepelOptionsState& options) {
    for (const ObjectRef object : MembersOf(kSelection)) {
        if (!options.undoRecorded)
            if (const Status status = RecordRepelUndo(object)) return status;
        if (const Status status = SetRepelling(object, options.standoffs)) return status;
    }
    return kNoError;
}

Status ApplyInOneChange(const RepelOptionsState& options) {
    if (options.undoRecorded) return ApplyStandoffs(options);
    UndoableChange change = NamedChange(kUndoRepelOptions);
    return change.Refusal() ? change.Refusal() : change.End(ApplyStandoffs(options));
}

void ApplyRepelOptions(RepelOptionsState& options) {
    if (const Status status = ApplyInOneChange(options))
        return host->ReportError(status, LoadResString(kActionStandoffs), nullptr);
    options.undoRecorded = true;
    options.changed = false;
    host->UpdateTextDisplay();
}

void DeclareItems(HWND dialog, const StandoffRecord& standoffs) {
    for (int32_t i = 0; i < kFieldCount; i++) {
        const DialogItemSpec field{int16_t(kFirstField + i), kItemNumber, -kMostStandoff, kMostStandoff};
        host->AddNumberItem(dialog, &field);
        host->SetDialogItemValue(dialog, field.item, standoffs.*kFields[i]);
    }
    host->AddButtonItem(dialog, kCancelItem);
    host->AddButtonItem(dialog, kOKItem);
    host->AddFrameItem(dialog, kFrameItem);
}

uint8_t RepelOptionsProc(HWND dialog, int32_t item, uint32_t message, void*) {
    if (message != kMsgDialogInit && message != kMsgDialogItemHit) return 0;
    auto& options = *static_cast<RepelOptionsState*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        DeclareItems(dialog, options.standoffs);
    } else if (item == kApplyItem) {
        if (host->ValidateDialogEntries(dialog) && options.changed) ApplyRepelOptions(options);
    } else if (item >= kFirstField && item < kFirstField + kFieldCount) {
        options.changed = true;
        options.standoffs.*kFields[item - kFirstField] = int16_t(host->GetDialogItemValue(dialog, item));
    } else {
        return 0;
    }
    return 1;
}

} // namespace

void RunRepelOptions() {
    RepelOptionsState options{ReadStandoffs(host->GetMember(kSelection, 0)).value_or(StandoffRecord{})};
    const DialogRecord dialog{moduleInstance, kDialog, RepelOptionsProc, &options,
                              LoadResString(kTextRepelOptions)};
    if (host->RunModalDialog(&dialog) > 0)
        ApplyRepelOptions(options);
    else if (options.undoRecorded)
        host->TakeBackLastChange();
}

} // namespace textkit
