#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/psdx/Reading/Reader.h"

namespace {
constexpr int16_t kOptionsDialog = 5380;
constexpr int32_t kLayersFrame = 120, kPathsFrame = 121;

constexpr struct Button {
    int32_t item;
    int32_t PsdImportOptions::*choice;
    int32_t value;
    bool PsdImportOptions::*isEnabled;
} kButtons[] = {
    {100, &PsdImportOptions::layerChoice, kSeparateObjects, &PsdImportOptions::layersEnabled},
    {103, &PsdImportOptions::layerChoice, kSeparateLayers, &PsdImportOptions::layersEnabled},
    {101, &PsdImportOptions::layerChoice, kMergedResult, &PsdImportOptions::layersEnabled},
    {104, &PsdImportOptions::pathChoice, kClippingPathOnly, &PsdImportOptions::hasClippingPath},
    {105, &PsdImportOptions::pathChoice, kAllPaths, &PsdImportOptions::pathsEnabled},
    {106, &PsdImportOptions::pathChoice, kIgnorePaths, &PsdImportOptions::pathsEnabled},
};

uint8_t OptionsDialogProc(HWND dialog, int32_t item, uint32_t message, void*) {
    PsdImportOptions& options = *static_cast<PsdImportOptions*>(host->GetDialogUserData(dialog));
    const Button* const hit = std::ranges::find(kButtons, item, &Button::item);
    if (message == kMsgDialogInit) {
        for (const Button& button : kButtons) {
            host->AddRadioButtonItem(dialog, button.item);
            (options.*button.isEnabled ? host->EnableDialogItem : host->DisableDialogItem)(dialog,
                                                                                           button.item);
        }
        host->AddFrameItem(dialog, kLayersFrame);
        host->AddFrameItem(dialog, kPathsFrame);
    } else if (message == kMsgDialogItemHit && hit != std::end(kButtons)) {
        options.*hit->choice = hit->value;
    } else {
        return 0;
    }
    for (const Button& button : kButtons)
        host->SetDialogItemValue(dialog, button.item, options.*button.choice == button.value);
    return 1;
}
} // namespace

bool RunOptionsDialog(PsdImportOptions& options) {
    const DocumentSuite& documents = *hostGlobals->hostServices->documents;
    const OnExit restore(
        [&, saved = documents.SaveDocumentState()] { documents.RestoreDocumentState(saved); });
    const DialogRecord dialog{moduleInstance, kOptionsDialog, OptionsDialogProc, &options,
                              LoadResString(kTextOptionsTitle)};
    return host->RunModalDialog(&dialog) == 1;
}
