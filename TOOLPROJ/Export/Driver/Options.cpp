// The dialog of the Illustrator format.
#include "TOOLPROJ/Export/Driver/CEXINSOFILT.h"
#include "TOOLPROJ/kits/tools/Dialogs.h"

#include <span>

namespace {
constexpr int16_t kDialog = 129;
constexpr int32_t kTitle = 502;
constexpr int32_t kVersionFrame = 301, kFirstVersion = 304, kLastVersion = 307, kOldestVersion = 5;
constexpr int32_t kAttributesFrame = 313, kIgnoreTransparency = 309, kBasicStrokeOnly = 310;
constexpr int32_t kResolution = 312, kPreview = 317;

struct Choice {
    const char* text;
    int32_t command;
};
constexpr Choice kResolutions[] = {{"72", 1}, {"150", 2}, {"300", 3}, {"600", 4}};
constexpr Choice kPreviews[] = {{"None", 0}, {"PC", kPreviewPc}};

void DeclarePopUp(HWND dialog, int32_t item, const char* menuName, std::span<const Choice> choices) {
    host->AddPopUpMenuItem(dialog, item, moduleInstance, 0, 0);
    const MenuRef menu = host->LoadNamedMenu(menuName);
    for (const auto& [text, command] : choices) AddCommandMenuItem(menu, text, 0, command, 0);
    host->SetDialogItemMenu(dialog, item, menu);
    host->SetDialogItemValue(dialog, item, 1);
}

int16_t ChosenCommand(HWND dialog, int32_t item) {
    const auto position = int32_t(host->GetDialogItemValue(dialog, item));
    return int16_t(
        host->GetMenuItemCommand(host->GetMenuItem(host->GetDialogItemMenu(dialog, item), position)));
}

void ChooseVersion(HWND dialog, int32_t chosen) {
    for (int32_t item = kFirstVersion; item <= kLastVersion; ++item)
        host->SetDialogItemValue(dialog, item, item == chosen);
}

void Declare(HWND dialog, const AIExportOptions& options) {
    for (int32_t item = kFirstVersion; item <= kLastVersion; ++item) host->AddRadioButtonItem(dialog, item);
    for (const int32_t item : {kVersionFrame, kAttributesFrame}) host->AddFrameItem(dialog, item);
    for (const int32_t item : {kIgnoreTransparency, kBasicStrokeOnly}) host->AddCheckBoxItem(dialog, item);
    for (const int32_t item : {kCancelItem, kOKItem}) host->AddButtonItem(dialog, item);
    DeclarePopUp(dialog, kResolution, "kPrecisionMenu", kResolutions);
    DeclarePopUp(dialog, kPreview, "kPreviewMenu", kPreviews);
    host->SetDialogItemValue(dialog, kBasicStrokeOnly, options.basicStrokeOnly);
    host->SetDialogItemValue(dialog, kIgnoreTransparency, options.ignoreTransparency);
    ChooseVersion(dialog, kLastVersion);
    host->FocusDialogItem(dialog, kOKItem);
}

void Store(HWND dialog, AIExportOptions& options) {
    options.resolutionChoice = ChosenCommand(dialog, kResolution);
    options.previewChoice = ChosenCommand(dialog, kPreview);
    options.ignoreTransparency = host->GetDialogItemValue(dialog, kIgnoreTransparency) != 0;
    options.basicStrokeOnly = host->GetDialogItemValue(dialog, kBasicStrokeOnly) != 0;
    int32_t item = kFirstVersion;
    while (item < kLastVersion && host->GetDialogItemValue(dialog, item) == 0) ++item;
    options.illustratorVersion = int16_t(kOldestVersion + item - kFirstVersion);
}

uint8_t OptionsProc(HWND dialog, int32_t item, uint32_t message, void*) {
    const auto options = [dialog] { return static_cast<AIExportOptions*>(host->GetDialogUserData(dialog)); };
    switch (message) {
    case kMsgDialogInit:
        Declare(dialog, *options());
        return 1;
    case kMsgDialogItemHit:
    case kMsgDialogItemChanged:
        if (item == kOKItem) Store(dialog, *options());
        if (item >= kFirstVersion && item <= kLastVersion) ChooseVersion(dialog, item);
        return item != kOKItem && item != kCancelItem;
    case kMsgDialogClose:
        for (const int32_t popUp : {kResolution, kPreview})
            host->DisposeMenu(host->GetDialogItemMenu(dialog, popUp));
        break;
    }
    return 0;
}
} // namespace

bool CExInsoFilter::PrepareExportOptions(void*) {
    if (IsSilentExport()) return true;
    const std::string title = LoadResString(kTitle).GetResString();
    const DialogRecord record{moduleInstance, kDialog, OptionsProc, &options, title.c_str()};
    return host->RunModalDialog(&record) != 0;
}
