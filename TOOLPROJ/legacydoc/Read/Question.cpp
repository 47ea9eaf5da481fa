// Whether a document with slide settings becomes an illustration or a presentation.
#include "TOOLPROJ/legacydoc/Read/Reader.h"

namespace {
constexpr int16_t kDialog = 128;
constexpr int32_t kFrame = 101, kIllustration = 104, kPresentation = 105;

uint8_t ImportKindProc(HWND dialog, int32_t item, uint32_t message, void*) {
    int32_t& chosen = *static_cast<int32_t*>(host->GetDialogUserData(dialog));
    if (message == kMsgDialogInit) {
        host->AddRadioButtonItem(dialog, kIllustration);
        host->AddRadioButtonItem(dialog, kPresentation);
        host->AddFrameItem(dialog, kFrame);
        host->AddButtonItem(dialog, kOKItem);
        host->AddButtonItem(dialog, kCancelItem);
    } else if ((message != kMsgDialogItemHit && message != kMsgDialogItemChanged) || item == kOKItem ||
               item == kCancelItem) {
        return 0;
    } else if (item == kIllustration || item == kPresentation) {
        chosen = item;
    }
    for (const int32_t button : {kIllustration, kPresentation})
        host->SetDialogItemValue(dialog, button, button == chosen);
    return 1;
}
} // namespace

std::optional<int16_t> AskImportKind() {
    int32_t chosen = kIllustration;
    const std::string title = LoadModuleString(kTextImportOptions);
    DialogRecord record{};
    record.instance = moduleInstance;
    record.dialogId = kDialog;
    record.procedure = ImportKindProc;
    record.userData = &chosen;
    record.title = title.c_str();
    if (!host->RunModalDialog(&record)) return std::nullopt;
    return chosen == kPresentation ? kDocumentPresentation : kDocumentIllustration;
}
