#include "TOOLPROJ/Knife/Tool/Options.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/Knife/Tool/Texts.h"

namespace knife {

namespace {

constexpr int32_t kSettingsEntry = 0;
constexpr int16_t kOptionsDialog = 1817;
constexpr int32_t kCutAllItem = 1818, kCutSelectedItem = 1819;

KnifeSettings* StoredSettings() {
    const PrefResourceRef entry = host->GetPrefResource(kToolCodeKnife, kSettingsEntry);
    return entry ? static_cast<KnifeSettings*>(host->GetPrefResourcePtr(entry)) : nullptr;
}

uint8_t KnifeOptionsProc(HWND dialog, int32_t item, uint32_t message, void*) {
    const bool isChoice = message == kMsgDialogItemHit && (item == kCutAllItem || item == kCutSelectedItem);
    if (message != kMsgDialogInit && !isChoice) return 0;

    auto& settings = *static_cast<KnifeSettings*>(host->GetDialogUserData(dialog));
    if (isChoice) {
        settings.cutAllObjects = item == kCutAllItem;
    } else {
        host->AddRadioButtonItem(dialog, kCutSelectedItem);
        host->AddRadioButtonItem(dialog, kCutAllItem);
    }
    host->SetDialogItemValue(dialog, kCutSelectedItem, settings.cutAllObjects == 0);
    host->SetDialogItemValue(dialog, kCutAllItem, settings.cutAllObjects != 0);
    return 1;
}

} // namespace

Status InstallKnifeSettings() {
    if (host->GetPrefResource(kToolCodeKnife, kSettingsEntry)) return kNoError;
    const PrefResourceRef entry = host->NewPrefResource(kToolCodeKnife, kSettingsEntry);
    if (!entry || host->SetPrefResourceSize(entry, sizeof(KnifeSettings)) != kNoError) return kOutOfMemory;
    *StoredSettings() = {};
    return kNoError;
}

KnifeSettings ReadKnifeSettings() {
    const KnifeSettings* stored = StoredSettings();
    return stored ? *stored : KnifeSettings{};
}

void ShowKnifeOptions() {
    KnifeSettings settings = ReadKnifeSettings();
    DialogRecord dialog{moduleInstance, kOptionsDialog, KnifeOptionsProc, &settings,
                        LoadResString(kTextOptionsTitle)};
    if (host->RunModalDialog(&dialog) == 0) return;
    if (KnifeSettings* stored = StoredSettings()) *stored = settings;
}

} // namespace knife
