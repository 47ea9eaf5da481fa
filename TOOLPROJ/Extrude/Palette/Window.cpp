// The palette's window: opening and closing it, and its messages.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Extrude/Palette/Items.h"
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Palette/Previews.h"
#include "TOOLPROJ/Extrude/Palette/Toolbar.h"
#include "TOOLPROJ/Extrude/Shading/HostColors.h"

#include <cstdio>

namespace extrude {
namespace {
constexpr int32_t kPaletteDialog = 117, kParametersId = 1, kCollapsedPicture = 140, kExpandedPicture = 141;
constexpr int16_t kPaletteKind = 49, kWidth = 180, kHeight = 346;
constexpr RGBColor kWhite{0xffff, 0xffff, 0xffff};

constexpr struct {
    int32_t item, minimum, maximum;
    int16_t decimals;
} kNumberFields[] = {{kAngleItem, 10, 360, 0},          {kStepsItem, kFewestSteps, kMostSteps, 0},
                     {kFirstLightItem, 0, 100, 0},      {kFirstLightItem + 1, 0, 100, 0},
                     {kFirstLightItem + 2, 0, 100, 0},  {kFirstAngleItem, -180, 180, 2},
                     {kFirstAngleItem + 1, -90, 90, 2}, {kFirstAngleItem + 2, -180, 180, 2}};

WNDPROC hostPageProc;

void SetDefaultParameters(ExtrudeParameters& parameters) {
    parameters = {.rotation = {}, .steps = 15, .size = {}, .material = {}, .light = {}};
    parameters.light.position.z = 1;
    parameters.objectColor = parameters.lightColor = HostColorOf(kWhite);
}

void SaveParameters() {
    PrefResourceRef entry = host->GetPrefResource(kToolCodeExtrude, kParametersId);
    if (!entry) entry = host->NewPrefResource(kToolCodeExtrude, kParametersId);
    if (entry && host->SetPrefResourceSize(entry, sizeof(ExtrudeParameters)) == kNoError)
        host->MoveBytes(&moduleState.parameters, host->GetPrefResourcePtr(entry), sizeof(ExtrudeParameters));
}

void LoadSavedParameters() {
    const PrefResourceRef entry = host->GetPrefResource(kToolCodeExtrude, kParametersId);
    if (entry && host->GetPrefResourceSize(entry) == int32_t(sizeof(ExtrudeParameters)))
        return host->MoveBytes(host->GetPrefResourcePtr(entry), &moduleState.parameters,
                               sizeof(ExtrudeParameters));
    SetDefaultParameters(moduleState.parameters);
    SaveParameters();
}

// The arrow beside a button of the tool bar acts like the button.
LRESULT ExtrudePaletteDialogProc(HWND page, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_NOTIFY && reinterpret_cast<const NMHDR*>(lParam)->code == TBN_DROPDOWN)
        return TBDDRET_TREATPRESSED;
    return CallWindowProcA(hostPageProc, page, message, wParam, lParam);
}

void InitPaletteControls(HWND page) {
    host->AddButtonItem(page, kApplyItem);
    host->AddPopUpMenuItem(page, kStyleItem, moduleInstance, kTextFirstStyle, kTextLastStyle);
    for (const auto& [item, minimum, maximum, decimals] : kNumberFields) {
        const DialogItemSpec spec{int16_t(item),       kItemNumber, minimum * kFixedOne,
                                  maximum * kFixedOne, kFixedOne,   decimals};
        host->AddNumberItem(page, &spec);
    }
    host->SetDialogItemValue(page, kAngleItem, kUsualSweep);
    host->SetDialogItemValue(page, kStepsItem, kUsualSteps);
    for (const int32_t item : {kLightDepthItem, kIntensityItem, kAmbientItem})
        host->AddSliderItem(page, item, 0, 1);
    moduleState.parameters.lightColor = HostColorOf(kWhite);
    host->AddColorItem(page, kLightColorItem, &moduleState.parameters.lightColor);
    for (const int32_t item : {kStylePictureItem, kPreviewItem}) host->AddUserItem(page, item);
    BuildToolbar(page);
    host->AddIconItem(page, kExpandItem);
    const HWND toggle = host->GetDialogItemWindow(page, kExpandItem);
    SendMessageA(toggle, kItemSetBitmap, moduleInstance.Number(), kCollapsedPicture);
    SendMessageA(toggle, kItemSetPressedBitmap, moduleInstance.Number(), kExpandedPicture);
    hostPageProc = reinterpret_cast<WNDPROC>(host->GetWindowData(page, GWLP_WNDPROC));
    host->SetWindowData(page, GWLP_WNDPROC, reinterpret_cast<intptr_t>(ExtrudePaletteDialogProc));
    SetPaletteExpanded(false);
    SetPaletteControls();
    RefreshExtrudePalette(false);
}

void Close(HWND page) {
    host->SaveWindowState(host->GetDialogWindow(page), kToolCodeExtrude, kWindowStateId,
                          int32_t(host->GetDialogItemValue(page, kExpandItem)));
    SaveParameters();
    moduleState.paletteDialog = moduleState.paletteWindow = {};
}

uint8_t HandlePaletteMessage(HWND page, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        moduleState.paletteDialog = page;
        LoadSavedParameters();
        InitPaletteControls(page);
        host->SubscribeWindow(page, kNotifySelectionChanged);
        return 1;
    case kMsgDialogItemHit: {
        const bool isTaken = TakeItemHit(item);
        // The keys go back to the document, unless the user goes from field to field.
        const bool isField = item == kAngleItem || item >= kStepsItem;
        if (!isField && host->GetMainWindow()) SetFocus(host->GetMainWindow());
        return isTaken;
    }
    case kMsgDialogDrawItem:
        (item == kPreviewItem ? DrawLightingPreview : DrawStylePicture)(As<DialogDrawing>(data));
        return 1;
    case kMsgDialogItemMouseDown:
    case kMsgDialogItemMouseMove:
        if (item != kPreviewItem) return 0;
        (message == kMsgDialogItemMouseDown ? PressLight : PointAtLight)(As<DialogMouse>(data));
        return 1;
    case kNotifySelectionChanged:
        RefreshExtrudePalette(false);
        return 1;
    case kMsgGetPaletteInfo: {
        auto& info = As<PaletteInfo>(data);
        host->GetDialogItemText(page, 0, info.title, sizeof info.title);
        info.owner = kToolCodeExtrude;
        info.id = info.answered = 1;
        return 1;
    }
    case kMsgDialogClose:
        Close(page);
        return 1;
    }
    return 0;
}

LRESULT ExtrudePaletteProc(HWND window, UINT message, WPARAM, LPARAM lParam) {
    if (message == kPaletteDescribe) {
        auto& description = *reinterpret_cast<PaletteDescription*>(lParam);
        description = {kPaletteKind, kWidth,  kHeight,           kWidth,          kHeight,
                       kWidth,       kHeight, description.title, kToolCodeExtrude};
        std::snprintf(description.title, 256, "%s", LoadResString(kTextPaletteTitle).GetResString());
    } else if (message == kPaletteCreate) {
        const PanelRecord panel{"APPLYDLG", 6, 0, 0};
        host->CreateEmbeddedDialog(window, moduleInstance, kPaletteDialog, HandlePaletteMessage, &panel);
    }
    return message == kPaletteDescribe || message == kPaletteCreate;
}
} // namespace

void SetPaletteExpanded(bool isExpanded) {
    const HWND page = moduleState.paletteDialog;
    ShortRect toggle;
    host->GetDialogItemRect(page, kExpandItem, &toggle);
    host->SetWindowSize(host->GetDialogWindow(page), kWidth, isExpanded ? kHeight : toggle.bottom);
    host->SetDialogItemValue(page, kExpandItem, isExpanded);
    UpdatePaletteEnabling();
}

void OpenExtrudePalette(int16_t left, int16_t top, bool shows, bool expands) {
    if (moduleState.paletteWindow) {
        host->BringWindowToFront(moduleState.paletteWindow);
    } else if (!host->FindPaletteWindow(kToolCodeExtrude, 0)) {
        moduleState.paletteWindow = host->CreatePaletteWindow(left, top, ExtrudePaletteProc);
        if (expands && moduleState.paletteDialog) SetPaletteExpanded(true);
    }
    if (shows) host->ShowPaletteWindow(moduleState.paletteWindow);
}
} // namespace extrude
