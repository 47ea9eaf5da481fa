#include "TOOLPROJ/typesheet/Attributes/Kerning.h"

#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Attributes/Targets.h"
#include "TOOLPROJ/typesheet/NamedChange.h"

namespace {
constexpr int16_t kKerningDialog = 3004, kStepItem = 855;
constexpr Fixed kUsualStep = kFixedOne / 4;

void StoreKerningStep(Fixed step) {
    StorePreference(kPrefKerningStep, &step, sizeof step);
}

Fixed GetKerningStep() {
    if (const void* stored = FindPreference(kPrefKerningStep, sizeof(Fixed)))
        return *static_cast<const Fixed*>(stored);
    StoreKerningStep(kUsualStep);
    return kUsualStep;
}

uint8_t KerningDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    Fixed& step = *static_cast<Fixed*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        const DialogItemSpec field{.item = kStepItem, .step = host->ConvertDoubleToFixed(0.1), .decimals = 3};
        host->AddNumberItem(dialog, &field);
        host->SetDialogItemMinimum(dialog, kStepItem, 0.01);
        host->SetDialogItemMaximum(dialog, kStepItem, 5);
        host->SetDialogItemValue(dialog, kStepItem, host->ConvertFixedToDouble(step));
        return 1;
    }
    if (message != kMsgDialogItemHit || item != kStepItem) return 0;
    step = host->ConvertDoubleToFixed(host->GetDialogItemValue(dialog, kStepItem));
    return 1;
}

void ConfigureFineKerning() {
    Fixed step = GetKerningStep();
    if (RunDialog(kKerningDialog, KerningDialogProc, &step, kTextKerningTitle) > 0 && step > 0)
        StoreKerningStep(step);
}

// A caret between two characters stands for the one on its left.
void AdjustAtCaret(TextRecord* text, Fixed amount) {
    hostGlobals->pendingTextStyleMask = kApplyKerningChange;
    hostGlobals->pendingTextStyle.kerning = amount;
    const int32_t caret = text->selectionStart;
    const bool isBetween = caret > 0 && caret < text->length;
    const CharacterChange record{}; // undo brings the caret back, and takes back no earlier change
    host->RecordTextStyleChange(&record);
    if (isBetween) host->SetTextSelection(host->AdjustTextPosition(text, caret, -1), caret, text);
    host->ApplyPendingTextStyle(kApplyPendingStyle, 0);
    if (isBetween) host->SetTextSelection(caret, caret, EditedText());
    LayOutEditedText();
}

void AdjustKerning(Fixed amount) {
    StyleDefinition change{};
    change.characterMask = kApplyKerningChange;
    change.style.kerning = amount;
    TextRecord* const text = EditedText();
    if (text && text->selectionStart == text->selectionEnd)
        AdjustAtCaret(text, amount);
    else if (text)
        ApplyToEditedText(change);
    else if (SelectionHasText())
        ApplyToSelectedObjects(change);
    else
        ApplyToEditor(change);
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
}
} // namespace

void FineKerningCommand(int32_t command) {
    if (command == kCommandConfigureKerning) ConfigureFineKerning();
    if (command != kCommandTighten && command != kCommandLoosen) return;
    MakeNamedChange(kTextUndoKerning, [&] {
        AdjustKerning(command == kCommandTighten ? -GetKerningStep() : GetKerningStep());
    });
}
