// How BMP and TIFF files are to be compressed.
#include "TOOLPROJ/rasterio/Export/Writers.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Imaging/Imaging.h"

#include <span>

namespace {
struct Choice {
    int32_t button, option;
    bool (*suits)(ImageMode mode);
};
struct OptionsDialog {
    int16_t resource;
    int32_t title;
    std::span<const Choice> choices; // the first one is chosen when the dialog opens
};
struct DialogState {
    const OptionsDialog& dialog;
    ImageMode mode;
    int32_t option;
};

bool SuitsAll(ImageMode) {
    return true;
}
bool SuitsBytes(ImageMode mode) {
    return mode == kGrayMode || mode == kIndexedMode;
}
bool SuitsBits(ImageMode mode) {
    return mode == kBitmapMode;
}

constexpr Choice kBmpChoices[] = {
    {4010, kBmpPlain, SuitsAll},
    {4020, kBmpCompressed, SuitsBytes},
};
constexpr Choice kTiffChoices[] = {
    {3010, kTiffPlain, SuitsAll},   {3050, kTiffRle, SuitsAll},     {3040, kTiffHuffman, SuitsBits},
    {3020, kTiffGroup3, SuitsBits}, {3030, kTiffGroup4, SuitsBits}, {3070, kTiffLzw, SuitsAll},
};
constexpr OptionsDialog kBmpDialog{1000, 8001, kBmpChoices};
constexpr OptionsDialog kTiffDialog{3000, 8003, kTiffChoices};

void SetUp(HWND window, const DialogState& state) {
    for (const Choice& choice : state.dialog.choices) {
        host->AddRadioButtonItem(window, choice.button);
        host->SetDialogItemValue(window, choice.button, choice.option == state.option);
        if (!choice.suits(state.mode)) host->DisableDialogItem(window, choice.button);
    }
}

bool Choose(HWND window, int32_t item, DialogState& state) {
    bool isChoice = false;
    for (const Choice& choice : state.dialog.choices) {
        if (choice.button != item) continue;
        isChoice = true;
        state.option = choice.option;
    }
    for (const Choice& choice : state.dialog.choices)
        if (isChoice && choice.button != item) host->SetDialogItemValue(window, choice.button, 0);
    return isChoice;
}

uint8_t OptionsDialogProc(HWND window, int32_t item, uint32_t message, void*) {
    DialogState& state = *static_cast<DialogState*>(host->GetDialogUserData(window));
    if (message == kMsgDialogItemHit) return Choose(window, item, state);
    if (message != kMsgDialogInit) return 0;
    SetUp(window, state);
    return 1;
}

bool RunOptionsDialog(const OptionsDialog& dialog, ImageMode mode, int32_t& option) {
    DialogState state{dialog, mode, dialog.choices[0].option};
    DialogRecord record{};
    record.instance = moduleInstance;
    record.dialogId = dialog.resource;
    record.procedure = OptionsDialogProc;
    record.userData = &state;
    record.title = LoadResString(dialog.title);
    const bool isConfirmed = host->RunModalDialog(&record) != 0;
    option = state.option;
    return isConfirmed;
}
} // namespace

bool RunBmpOptionsDialog(ImageMode mode, int32_t& option) {
    return RunOptionsDialog(kBmpDialog, mode, option);
}
bool RunTiffOptionsDialog(ImageMode mode, int32_t& option) {
    return RunOptionsDialog(kTiffDialog, mode, option);
}
bool TiffNoCompressionPreset(ImageMode, int32_t& option) {
    option = kTiffPlain;
    return true;
}
bool TiffLzwPreset(ImageMode, int32_t& option) {
    option = kTiffLzw;
    return true;
}
