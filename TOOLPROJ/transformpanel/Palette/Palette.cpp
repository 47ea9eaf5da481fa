#include "TOOLPROJ/transformpanel/Palette/Palette.h"

#include "TOOLPROJ/kits/drafting/Palettes.h"
#include "TOOLPROJ/kits/tools/Dialogs.h"
#include "TOOLPROJ/transformpanel/Selection/Applying.h"
#include "TOOLPROJ/transformpanel/Selection/Reading.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

namespace transform {
namespace {
using drafting::ShowItems;

constexpr int16_t kPaletteDialog = 4999;
constexpr int32_t kWindowStateId = 1, kChangeMarkBitmap = 227, kToggleSize = 18;

// By mode, which is also their order in the menu.
constexpr struct ModeChoice {
    Mode mode;
    Text name;
    int32_t command;
    Text labels;
} kModes[] = {{kModeRelative, kTextRelative, 132, kTextWidthLabel},
              {kModeAbsolute, kTextAbsolute, 133, kTextWidthLabel},
              {kModeStartEnd, kTextStartEnd, 135, kTextEndLabel},
              {kModeDistanceAngle, kTextDistanceAngle, 134, kTextDistanceLabel}};

constexpr struct Tip {
    Item item;
    int32_t text, relativeText = 0;
} kTips[] = {{kProxy, 2020},         {kFieldX, 2021, 2042},   {kFieldY, 2022, 2043},
             {kFieldWidth, 2023},    {kFieldHeight, 2024},    {kFieldEndX, 2025},
             {kFieldEndY, 2026},     {kFieldDistance, 2027},  {kFieldAngle, 2028},
             {kModeMenu, 2029},      {kFieldScaleH, 2030},    {kFieldScaleV, 2031},
             {kFieldRotation, 2032}, {kFieldSkew, 2033},      {kProportionalToggle, 2034},
             {kGroupToggle, 2035},   {kRotationToggle, 2036}, {kSkewToggle, 2037}};

TransformState& state = toolData.state;
int32_t lastField;       // left for a button or the menu; the caret goes back there
bool suppressNextCommit; // a percentage was copied, not typed

bool IsLine() {
    return state.objectKind == kObjKindLine;
}

bool IsAnchorEnabled(int anchor) {
    if (state.mode == kModeStartEnd) return !IsLine() && IsCorner(anchor);
    return !IsLine() || IsCorner(anchor) || (anchor == kCentre && state.mode != kModeDistanceAngle);
}

void MarkChosenAnchor(ProxyItemRecord& proxy) {
    for (int i = 0; i < kAnchorCount; ++i)
        proxy.marked[i] = IsLine() && state.mode == kModeDistanceAngle && i == proxy.selected;
}

void UpdateProxyItem(HWND dialog) {
    ProxyItemRecord proxy{0, state.referenceIndex, 1, {}, {}, state.rotationIndex, 0};
    for (int i = 0; i < kAnchorCount; ++i) proxy.enabled[i] = IsAnchorEnabled(i);
    MarkChosenAnchor(proxy);
    host->SetProxyItem(dialog, kProxy, &proxy);
}

void ShowFieldsForMode(HWND dialog) {
    UpdateProxyItem(dialog);
    ShowItems(dialog, {kChangeMarkX, kChangeMarkY}, state.mode == kModeRelative);
    ShowItems(dialog, {kFieldWidth, kFieldHeight}, state.mode <= kModeAbsolute);
    ShowItems(dialog, {kFieldEndX, kFieldEndY}, state.mode == kModeStartEnd);
    ShowItems(dialog, {kFieldDistance, kFieldAngle, kDegreesOfAngle}, state.mode == kModeDistanceAngle);
    const Text labels = kModes[state.mode - 1].labels;
    host->SetDialogItemText(dialog, kLabelWidth, LoadResString(labels));
    host->SetDialogItemText(dialog, kLabelHeight, LoadResString(labels + 1));
    host->SetDialogItemValue(dialog, kModeMenu, state.mode);
}

void UpdateToggleButtons(HWND dialog) {
    // The pressed look follows the normal one.
    const std::pair<Item, LPARAM> bitmaps[] = {
        {kRotationToggle, state.rotationDirection == kClockwise ? 206 : 203},
        {kProportionalToggle, state.proportional ? 221 : 224},
        {kSkewToggle, state.skewDirection == kSkewHorizontal ? 212 : 209},
        {kGroupToggle, state.asGroup ? 215 : 218}};
    for (const auto& [item, bitmap] : bitmaps) {
        const HWND button = host->GetDialogItemWindow(dialog, item);
        SendMessageA(button, kItemSetBitmap, moduleInstance.Number(), bitmap);
        SendMessageA(button, kItemSetPressedBitmap, moduleInstance.Number(), bitmap + 1);
    }
    host->SetDialogItemValue(dialog, kProportionalToggle, state.proportional);
    host->SetDialogItemValue(dialog, kGroupToggle, state.asGroup);
    drafting::EnableItems(dialog, {kFieldScaleV}, !state.proportional);
}

void RefreshTransformPalette(HWND dialog) {
    const Mode before = state.mode;
    ReadSelection(state);
    toolData.shownStamp = host->GetEditStamp();
    if (state.mode != before) ShowFieldsForMode(dialog);
    UpdateProxyItem(dialog);
    ShowStateValues(dialog);
}

void SetUp(HWND dialog) {
    lastField = 0;
    suppressNextCommit = false;
    host->SubscribeWindow(dialog, kNotifySelectionChanged);
    host->SubscribeWindow(dialog, kNotifyDocumentSetupChanged);
    DeclareFields(dialog);
    const ProxyItemRecord proxy{0, kNoAnchor, 1, {}, {}, kNoAnchor, 1};
    host->AddProxyItem(dialog, kProxy, &proxy);
    for (const Item toggle : {kProportionalToggle, kGroupToggle, kRotationToggle, kSkewToggle}) {
        host->AddButtonItem(dialog, toggle);
        SetWindowPos(host->GetDialogItemWindow(dialog, toggle), {}, 0, 0, kToggleSize, kToggleSize,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    }
    for (const Item mark : {kChangeMarkX, kChangeMarkY}) host->AddUserItem(dialog, mark);
    host->AddPopUpMenuItem(dialog, kModeMenu, moduleInstance, 0, 0);
    const MenuRef menu = host->LoadNamedMenu(LoadResString(kTextRelative));
    for (const ModeChoice& choice : kModes)
        AddCommandMenuItem(menu, LoadResString(choice.name), kToolCode, choice.command, 0);
    host->SetDialogItemMenu(dialog, kModeMenu, menu);
    ShowFieldsForMode(dialog);
    FollowSelection(dialog);
    UpdateToggleButtons(dialog);
}

void Close(HWND dialog) {
    SaveWindowState();
    toolData.selection.clear();
    toolData.window = {};
    host->UnsubscribeWindow(dialog, kNotifySelectionChanged);
    host->UnsubscribeWindow(dialog, kNotifyDocumentSetupChanged);
    host->DisposeMenu(host->GetDialogItemMenu(dialog, kModeMenu));
}

void PutCaretBack(HWND dialog) {
    if (lastField) host->SelectDialogItemText(dialog, lastField, 0, 0);
}

void TakeProxyClick(HWND dialog) {
    ProxyItemRecord proxy{};
    host->GetProxyItem(dialog, kProxy, &proxy);
    state.rotationIndex = proxy.second;
    SetRotationPoint(proxy.second, state);
    if (proxy.selected != state.referenceIndex && !IsLine()) {
        state.referenceIndex = proxy.selected;
        ReadSelection(state);
        ShowModeFields(dialog);
    }
    MarkChosenAnchor(proxy);
    host->SetProxyItem(dialog, kProxy, &proxy);
}

void ToggleProportional(HWND dialog) {
    state.proportional = !state.proportional;
    const double vertical = host->GetDialogItemValue(dialog, kFieldScaleV);
    if (!state.proportional || host->GetDialogItemValue(dialog, kFieldScaleH) != 100 || vertical == 100)
        return;
    host->SetDialogItemValue(dialog, kFieldScaleH, vertical);
    suppressNextCommit = true;
    host->SelectDialogItemText(dialog, kFieldScaleH, 0, 0);
}

bool TakeHit(HWND dialog, int32_t item) {
    switch (item) {
    case kProxy:
        TakeProxyClick(dialog);
        return true;
    case kProportionalToggle:
        ToggleProportional(dialog);
        break;
    case kSkewToggle:
        state.skewDirection = state.skewDirection == kSkewHorizontal ? kSkewVertical : kSkewHorizontal;
        break;
    case kRotationToggle:
        state.rotationDirection = state.rotationDirection == kClockwise ? kCounterClockwise : kClockwise;
        break;
    case kGroupToggle:
        state.asGroup = !state.asGroup;
        RefreshTransformPalette(dialog);
        break;
    default:
        return KindOfField(item) != kChangeNone;
    }
    UpdateToggleButtons(dialog);
    PutCaretBack(dialog);
    return true;
}

void ResetAppliedValues(ChangeKind kind) {
    if (kind == kChangeScale) state.scaleH = state.scaleV = 100;
    if (kind == kChangeSkew) state.skewAngle = 0;
    if (kind == kChangeRotation) state.rotationAngle = 0;
}

bool CommitField(HWND dialog, int32_t item) {
    if (!host->HasActiveDocument()) return false;
    lastField = 0;
    const ChangeKind changeKind = KindOfField(item);
    const int32_t focused = host->GetControlItemId(host->GetFocusControl());
    if (changeKind == kChangeNone || focused == 0) return false;
    if (std::exchange(suppressNextCommit, false) || KindOfField(focused) == kChangeNone) {
        lastField = item;
    } else if (ReadCommittedField(dialog, item)) {
        ApplyTransform(state, changeKind);
        ResetAppliedValues(changeKind);
        host->SendNotification(kNotifySelectionChanged, nullptr);
    }
    return true;
}

void SetUpModeMenu(MenuRef menu) {
    for (const ModeChoice& choice : kModes) {
        const MenuRef item = host->FindMenuItem(menu, choice.command);
        host->CheckMenuItem(item, choice.mode == state.mode);
        if (choice.mode == kModeDistanceAngle) host->SetMenuItemEnabled(item, IsLine());
    }
}

void ChooseMode(HWND dialog, int32_t command) {
    for (const ModeChoice& choice : kModes)
        if (choice.command == command) state.mode = choice.mode;
    ShowFieldsForMode(dialog);
    RefreshTransformPalette(dialog);
    PutCaretBack(dialog);
}

void GiveTip(DialogItemTip& answer) {
    answer.width = -1;
    answer.answered = 1;
    const Tip* tip = std::ranges::find(kTips, answer.item, &Tip::item);
    if (tip == std::end(kTips)) return;
    const char* text =
        LoadResString(state.mode == kModeRelative && tip->relativeText ? tip->relativeText : tip->text);
    const auto size = int16_t(std::strlen(text) + 1);
    if (host->NewBlock(&answer.text, size) != kNoError) return;
    host->MoveBytes(text, answer.text, size);
    answer.size = size;
}

bool TakeWindowEvent(const DialogWindowEvent& event) {
    if (!toolData.window) return false; // it is still being made
    if (event.message == kPaletteSizeRequest)
        SnapPaletteSize(*reinterpret_cast<PaletteSizeChange*>(event.lParam));
    else if (event.message == WM_WINDOWPOSCHANGED)
        LayoutTransformPalette(event.window);
    else
        return false;
    return true;
}

// Enter commits the field and leaves its text selected, for the next number.
bool TakeKey(HWND dialog, int32_t item, DialogKey& key) {
    if ((key.code != kCodeReturn && key.code != kCodeEnter) || KindOfField(item) == kChangeNone) return false;
    host->SelectDialogItemText(dialog, item, 0, -1);
    return true;
}

uint8_t TransformPaletteProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogSetup:
        SetUp(dialog);
        return 1;
    case kMsgDialogItemHit:
        return TakeHit(dialog, item);
    case kMsgDialogDrawItem:
        host->DrawResourceBitmap(static_cast<DialogDrawing*>(data)->dc, moduleInstance, kChangeMarkBitmap, 0,
                                 0, SRCCOPY);
        return 1;
    case kMsgDialogClose:
        Close(dialog);
        return 0;
    case kMsgDialogWindowEvent:
        return TakeWindowEvent(*static_cast<DialogWindowEvent*>(data));
    case kMsgDialogKeyUp:
        return TakeKey(dialog, item, *static_cast<DialogKey*>(data));
    case kMsgDialogPopUpSetup:
        SetUpModeMenu(static_cast<DialogMenuChoice*>(data)->menu);
        return 1;
    case kMsgDialogMenuChoice:
        ChooseMode(dialog, static_cast<DialogMenuChoice*>(data)->command);
        return 1;
    case kMsgDialogGetItemTip:
        GiveTip(*static_cast<DialogItemTip*>(data));
        return 1;
    case kMsgDialogFieldCommitted:
        return CommitField(dialog, item);
    case kNotifySelectionChanged:
        FollowSelection(dialog);
        return 1;
    case kNotifyDocumentSetupChanged:
        RefreshTransformPalette(dialog);
        return 1;
    case kMsgGetPaletteInfo: {
        PaletteInfo& info = *static_cast<PaletteInfo*>(data) = {"", kToolCode, int32_t(kPaletteCode), 1};
        std::snprintf(info.title, sizeof info.title, "%s", LoadResString(kTextTitle).GetResString());
        return 1;
    }
    default:
        return 0;
    }
}
} // namespace

void FollowSelection(HWND dialog) {
    TrackSelection();
    RefreshTransformPalette(dialog);
}

WindowState SavedWindowState() {
    WindowState saved;
    host->LoadWindowState(kToolCode, kWindowStateId, &saved);
    return saved;
}

void SaveWindowState() {
    if (toolData.window) host->SaveWindowState(toolData.window, kToolCode, kWindowStateId, 0);
}

Status CreatePalette(int32_t left, int32_t top) {
    const DialogRecord record{moduleInstance,
                              kPaletteDialog,
                              TransformPaletteProc,
                              nullptr,
                              LoadResString(kTextTitle),
                              2,
                              1,
                              700,
                              1,
                              700,
                              1,
                              4,
                              0};
    const HWND window = host->CreateModelessDialog(&record, left, top);
    if (!window) return -1;
    const SIZE size = SizeOfLayout(toolData.layout);
    host->SetWindowSize(window, size.cx, size.cy);
    toolData.window = window;
    LayoutTransformPalette(window);
    host->ShowDialogItem(window, 0);
    return kNoError;
}

void OpenPalette() {
    if (toolData.window) return host->BringWindowToFront(toolData.window);
    const WindowState saved = SavedWindowState();
    if (const Status status = CreatePalette(saved.left, saved.top))
        return host->ReportError(status, "display palette", nullptr);
    if (saved.visible) host->ShowPaletteWindow(toolData.window);
}

} // namespace transform
