#include "TOOLPROJ/DXF/Import/Options.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Texts.h"

#include <initializer_list>

namespace {
constexpr int32_t kDialog = 2030;
constexpr int32_t kFitToPage = 30, kOneToOne = 31, kSetScale = 32;
constexpr int32_t kFrame = 34, kUnit = 35, kUnitsPerInch = 36;
constexpr int32_t kCentreOrigin = 33, kArcsToBeziers = 49;

constexpr struct {
    int32_t item, text;
} kHelp[] = {
    {kCancelItem, 66}, {kFitToPage, 61},    {kOneToOne, 62},
    {kSetScale, 63},   {kCentreOrigin, 64}, {kArcsToBeziers, 65},
};

void ShowScaling(HWND dialog, int32_t chosen) {
    for (const int32_t item : {kFitToPage, kOneToOne, kSetScale})
        host->SetDialogItemValue(dialog, item, item == chosen);
}

void InitDxfImportOptions(HWND dialog, DxfImportOptions& options) {
    for (const int32_t item : {kFitToPage, kOneToOne, kSetScale}) host->AddRadioButtonItem(dialog, item);
    ShowScaling(dialog, kOneToOne);
    host->AddPopUpMenuItem(dialog, kUnit, moduleInstance, int32_t(DxfUnit::Inches),
                           int32_t(DxfUnit::Centimetres));
    host->SetDialogItemValue(dialog, kUnit, 1);
    host->AddFrameItem(dialog, kFrame);
    DialogItemSpec number;
    number.item = kUnitsPerInch;
    number.maximum = 9999 * kFixedOne;
    host->AddNumberItem(dialog, &number);
    host->SetDialogItemValue(dialog, kUnitsPerInch, 1);
    host->AddCheckBoxItem(dialog, kCentreOrigin);
    host->AddCheckBoxItem(dialog, kArcsToBeziers);
    host->AddButtonItem(dialog, kOKItem);
    host->AddButtonItem(dialog, kCancelItem);
    host->SetDialogItemValue(dialog, kArcsToBeziers, 1);
    if (dxfDrawing.isIntoDocument) {
        host->DisableDialogItem(dialog, kCentreOrigin);
        options.centreOrigin = false;
    }
}

void ChooseFixedScaling(HWND dialog, DxfImportOptions& options, int32_t item) {
    ShowScaling(dialog, item);
    options.scaling = item == kFitToPage ? DxfScalingChoice::FitToPage : DxfScalingChoice::OneToOne;
    options.scale = 1;
    host->SetDialogItemValue(dialog, kUnitsPerInch, 1);
}

void TakeUnit(HWND dialog, DxfImportOptions& options) {
    options.unitChoice =
        host->GetDialogItemValue(dialog, kUnit) == 1 ? DxfUnit::Inches : DxfUnit::Centimetres;
}

void TakeScale(HWND dialog, DxfImportOptions& options) {
    ShowScaling(dialog, kSetScale);
    options.scaling = DxfScalingChoice::SetScale;
    const double scale = host->GetDialogItemValue(dialog, kUnitsPerInch);
    options.scale = scale > 0 ? scale : 1;
}

uint8_t TakeChange(HWND dialog, int32_t item, DxfImportOptions& options) {
    switch (item) {
    case kFitToPage:
    case kOneToOne:
        ChooseFixedScaling(dialog, options, item);
        return 1;
    case kSetScale:
        TakeScale(dialog, options);
        TakeUnit(dialog, options);
        return 1;
    case kUnitsPerInch:
        TakeScale(dialog, options);
        return 1;
    case kUnit:
        TakeUnit(dialog, options);
        return 1;
    case kCentreOrigin:
        options.centreOrigin = host->GetDialogItemValue(dialog, item) != 0;
        return 1;
    case kArcsToBeziers:
        options.arcsToBeziers = host->GetDialogItemValue(dialog, item) != 0;
        return 1;
    }
    return 0;
}

uint8_t DxfImportOptionHelp(DialogItemTip& tip) {
    for (const auto& [item, text] : kHelp)
        if (item == tip.item) return GiveItemTip(tip, text);
    return 0;
}

uint8_t DxfImportOptionsProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    DxfImportOptions& options = *static_cast<DxfImportOptions*>(host->GetDialogUserData(dialog));
    switch (message) {
    case kMsgDialogInit:
        InitDxfImportOptions(dialog, options);
        return 1;
    case kMsgDialogItemHit:
    case kMsgDialogItemChanged:
        return TakeChange(dialog, item, options);
    case kMsgDialogGetItemTip:
        return DxfImportOptionHelp(*static_cast<DialogItemTip*>(data));
    }
    return 0;
}
} // namespace

bool RunDxfImportOptions(DxfImportOptions& options) {
    if (host->GetPlaybackMode() == kPlaybackSilent) return true;
    DialogRecord record{};
    record.instance = moduleInstance;
    record.dialogId = kDialog;
    record.procedure = DxfImportOptionsProc;
    record.userData = &options;
    record.title = LoadResString(1140);
    if (!host->RunModalDialog(&record)) return false;
    constexpr double kCentimetresInInch = 2.54;
    if (options.scaling == DxfScalingChoice::SetScale && options.unitChoice == DxfUnit::Centimetres)
        options.scale *= kCentimetresInInch;
    return true;
}
