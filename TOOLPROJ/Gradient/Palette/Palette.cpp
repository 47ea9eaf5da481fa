#include "TOOLPROJ/Gradient/Palette/Palette.h"

#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Gradient/Editing/Apply.h"
#include "TOOLPROJ/Gradient/Editing/Session.h"
#include "TOOLPROJ/Gradient/Editing/VectorTool.h"
#include "TOOLPROJ/Gradient/Palette/Angle.h"
#include "TOOLPROJ/Gradient/Palette/GeometryControl.h"
#include "TOOLPROJ/Gradient/Palette/Pictures.h"
#include "TOOLPROJ/Gradient/Palette/Ramp.h"
#include "TOOLPROJ/Gradient/Ramps/ColorRamp.h"
#include "TOOLPROJ/Gradient/Texts.h"
#include "TOOLPROJ/kits/owners/Undo.h"
#include "TOOLPROJ/kits/tools/NameField.h"

namespace {

constexpr size_t kLongestName = 29;
constexpr int32_t kDrawnItems[] = {kGeometryItem, kRampItem, kPreviewItem};

std::optional<PaletteState> state;
WNDPROC hostItemProc; // of the drawn items

bool IsOn(int32_t item) {
    return host->GetDialogItemValue(Palette().window, item) != 0;
}

void Show(int32_t item, bool isShown) {
    (isShown ? host->ShowDialogItem : host->HideDialogItem)(Palette().window, item);
}

void ShowOption(int32_t item, bool isShown, bool isOn) {
    host->SetDialogItemValue(Palette().window, item, isOn);
    Show(item, isShown);
}

std::string ItemText(int32_t item) {
    char text[kLongestName + 1];
    host->GetDialogItemText(Palette().window, item, text, sizeof text);
    return text;
}

void RefreshSweepItems() {
    const Gradient& gradient = Palette().working;
    const bool sweeps = IsSweepKind(gradient->kind), isFull = gradient.Has(kGradientFullSweep);
    ShowOption(kFullSweepItem, sweeps, isFull);
    ShowOption(kReverseSweepItem, sweeps && isFull, gradient.Has(kGradientReverseSweep));
}

void RefreshPaletteKindItems() {
    const Gradient& gradient = Palette().working;
    host->SetDialogItemValue(Palette().window, kKindItem, gradient->kind);
    host->SetDialogItemValue(Palette().window, kRainbowItem, gradient.Has(kGradientHueBlend));
    for (const int32_t item : {kAngleItem, kDegreeSignItem}) Show(item, !IsBoxKind(gradient->kind));
}

void RefreshPaletteAngle() {
    const double degrees = std::round(GetPaletteAngle(Palette().working));
    host->SetDialogItemValue(Palette().window, kAngleItem, degrees < 360 ? degrees : 0);
}

bool CanEditSelectedGradient() {
    return !CurrentSession() && CanUseGradientToolOnSelection() && HasEditableGradient(OnlySelectedObject());
}

// As objects get it: laid out by their own bounds.
const Gradient& FinishedGradient() {
    Gradient& gradient = Palette().working;
    ClearGradientMark(gradient.Record());
    RefreshRampCache(gradient);
    return gradient;
}

void Apply() {
    // Ending a session selects its object, whose gradient the palette then takes.
    const Gradient gradient = FinishedGradient();
    const std::string name = Palette().name;
    const ObjectRef edited = GetCurrentGradientObject();
    EndGradientEdit(false);
    LoadPaletteGradient(gradient, name);
    if (host->IsObjectLocked(kSelection)) return ShowFailure(kTextCannotChange);
    UndoableChange change(LoadResString(kTextUndoGradient), LoadResString(kTextRedoGradient));
    if (change.Refusal()) return;
    const Status status = host->ApplyFillToSelection(kFillGradient, gradient.Record(), gradient.Size(),
                                                     name.c_str(), host->IsPenColorTarget());
    change.End(status);
    if (CanUseGradientToolOnSelection()) EnterGradientEditing(edited);
    RefreshEditItem();
}

void DragPreview() {
    const Gradient gradient = FinishedGradient();
    const std::string name =
        Palette().name.empty() ? LoadResString(kTextUntitled).GetResString() : Palette().name;
    const FillDrag drag{Palette().window, kToolCodeGradient, gradient.Record(), gradient.Size(),
                        name.c_str()};
    host->BeginFillDrag(&drag);
}

void TakeStopColorName() {
    ZVGradientColor& stop = Palette().SelectedStop();
    stop.color = Palette().currentColor;
    std::snprintf(stop.name, sizeof stop.name, "%s", IsSpot(stop) ? ItemText(kColorItem).c_str() : "");
}

void ChangeKind(Gradient& gradient, int32_t kind) {
    if (kind == gradient->kind || kind < kGradientRadial) return;
    const double angle = GetPaletteAngle(gradient);
    const bool wasBox = IsBoxKind(gradient->kind);
    gradient->kind = kind;
    if (!IsBoxKind(kind)) {
        gradient->first = {kFixedHalf, kFixedHalf};
        if (FromFixed(gradient->second) == FromFixed(gradient->first)) gradient->second.v = 0; // no direction
        SetPaletteAngle(gradient, angle);
    } else if (!wasBox) {
        gradient->first = ToFixed(Point{0.4, 0.4});
        gradient->second = ToFixed(Point{0.6, 0.6});
    }
}

void TakeAngle(Gradient& gradient) {
    SetPaletteAngle(gradient,
                    std::fmod(std::max(host->GetDialogItemValue(Palette().window, kAngleItem), 0.0), 360));
}

bool TakeItem(int32_t item) {
    Gradient& gradient = Palette().working;
    switch (item) {
    case kApplyItem:
        Apply();
        return true;
    case kEditItem:
        if (CanEditSelectedGradient()) EnterGradientEditing(OnlySelectedObject());
        return true;
    case kNameItem:
        Palette().name = ItemText(kNameItem);
        return true;
    case kAngleItem: // the field stays as it is being typed
        TakeAngle(gradient);
        RefreshPaletteItems();
        return true;
    case kColorItem:
        TakeStopColorName();
        break;
    case kRainbowItem:
    case kHueForwardItem:
    case kHueBackwardItem:
        gradient.Set(kGradientHueBlend, IsOn(kRainbowItem));
        gradient.Set(kGradientHueBackward, IsOn(kRainbowItem) && IsOn(kHueBackwardItem));
        break;
    case kKindItem:
        ChangeKind(gradient, int32_t(host->GetDialogItemValue(Palette().window, kKindItem)));
        break;
    case kFullSweepItem:
    case kReverseSweepItem:
        gradient.Set(kGradientFullSweep, IsOn(kFullSweepItem));
        gradient.Set(kGradientReverseSweep, IsOn(kFullSweepItem) && IsOn(kReverseSweepItem));
        break;
    default:
        return false;
    }
    RefreshPaletteControls();
    return true;
}

void HandlePreview(uint32_t message, void* data) {
    if (message == kMsgDialogDrawItem)
        DrawGradientPreview(*static_cast<const DialogDrawing*>(data), Palette().working);
    if (message == kMsgDialogItemDoubleClick) Apply();
    if (message == kMsgPreviewDragStart) DragPreview();
}

void SetPictures(int32_t item, int32_t normal, int32_t pressed) {
    const HWND control = host->GetDialogItemWindow(Palette().window, item);
    SendMessageA(control, kItemSetBitmap, moduleInstance.Number(), normal);
    SendMessageA(control, kItemSetPressedBitmap, moduleInstance.Number(), pressed);
}

void InitGradientPalette(HWND window) {
    Palette().window = window;
    Palette().selectedStop = 0;
    host->AddPopUpMenuItem(window, kKindItem, moduleInstance, kTextFirstKind, kTextLastKind);
    host->AddColorItem(window, kColorItem, &Palette().currentColor);
    const DialogItemSpec angle{.item = kAngleItem, .maximum = 360 * kFixedOne, .decimals = 0};
    host->AddNumberItem(window, &angle);
    AddNameField(window, kNameItem, kLongestName);
    for (const int32_t item : {kApplyItem, kEditItem}) host->AddButtonItem(window, item);
    for (const int32_t item : {kRainbowItem, kFullSweepItem}) host->AddCheckBoxItem(window, item);
    host->AddIconItem(window, kReverseSweepItem);
    for (const int32_t item : {kHueBackwardItem, kHueForwardItem}) host->AddRadioButtonItem(window, item);
    host->GroupRadioButtons(window, kHueBackwardItem, kHueForwardItem);
    SetPictures(kReverseSweepItem, 1480, 1490);
    SetPictures(kHueBackwardItem, 130, 131);
    SetPictures(kHueForwardItem, 132, 133);
    for (const int32_t item : kDrawnItems) host->AddUserItem(window, item);
    host->SetDialogItemText(window, kNameItem, Palette().name.c_str());
    RefreshPaletteControls();
}

uint8_t HandlePaletteItem(HWND window, int32_t item, uint32_t message, void* data) {
    if (message == kMsgDialogInit) InitGradientPalette(window);
    if (message == kMsgDialogClose) Palette().window = {};
    if (!Palette().window) return 0;
    if (item == kRampItem)
        HandleRamp(message, data);
    else if (item == kPreviewItem)
        HandlePreview(message, data);
    else if (item == kGeometryItem)
        HandleGeometryControl(message, data);
    else
        return (message == kMsgDialogItemHit || message == kMsgDialogItemChanged) && TakeItem(item);
    return 1;
}

// The host tells of the left button; the drawn items also take the right one, and the preview is dragged.
LRESULT DrawnItemProc(HWND control, UINT message, WPARAM wParam, LPARAM lParam) {
    const int32_t item = host->GetControlItemId(control);
    uint32_t meaning = 0;
    if (message == WM_RBUTTONDOWN) meaning = item == kRampItem ? kMsgRampRightClick : kMsgDialogItemMouseDown;
    if (message == WM_RBUTTONDBLCLK) meaning = kMsgDialogItemDoubleClick;
    if (message == WM_LBUTTONDOWN && item == kPreviewItem) {
        ShortPoint press;
        host->GetMousePosition(&press);
        if (!host->DetectDrag(&press)) return 1;
        meaning = kMsgPreviewDragStart;
    }
    if (!meaning) return CallWindowProcA(hostItemProc, control, message, wParam, lParam);
    RECT area;
    GetClientRect(control, &area);
    DialogMouse mouse{{},
                      {int16_t(HIWORD(uintptr_t(lParam))), int16_t(LOWORD(uintptr_t(lParam)))},
                      host->GetModifierKeys()};
    host->WindowsRectToRect(&area, &mouse.bounds);
    return HandlePaletteItem(GetParent(control), item, meaning, &mouse);
}

} // namespace

PaletteState& Palette() {
    if (!state) state = {Gradient::Default(), LoadResString(kTextUntitled).GetResString(), {}};
    return *state;
}

void ReleasePalette() {
    if (state && state->window) DestroyWindow(state->window);
    state.reset();
}

LRESULT GradientPaletteProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_INITDIALOG:
        HandlePaletteItem(window, 0, kMsgDialogInit, nullptr);
        for (const int32_t item : kDrawnItems) {
            const HWND control = host->GetDialogItemWindow(window, item);
            hostItemProc = reinterpret_cast<WNDPROC>(host->GetWindowData(control, GWLP_WNDPROC));
            host->SetWindowData(control, GWLP_WNDPROC, reinterpret_cast<intptr_t>(DrawnItemProc));
        }
        return 1;
    case WM_DESTROY:
        return HandlePaletteItem(window, 0, kMsgDialogClose, nullptr);
    case kPaletteDialogMessage: {
        const auto& event = *reinterpret_cast<const PaletteDialogMessage*>(lParam);
        return HandlePaletteItem(window, event.item, event.message, event.data);
    }
    case kPaletteTakeFill: {
        const AttributeRef fill{int32_t(wParam)};
        Palette().selectedStop = 0;
        if (const std::optional<Gradient> gradient = Gradient::Of(fill))
            LoadPaletteGradient(*gradient, NameOf(fill));
        RefreshPaletteControls();
        return 1;
    }
    }
    return 0;
}

void LoadPaletteGradient(const Gradient& gradient, const std::string& name) {
    PaletteState& palette = Palette();
    palette.working = gradient;
    palette.working.Set(kGradientTransparency, false); // the palette edits colours
    NormalizeGradientStops(palette.working);
    RefreshRampCache(palette.working);
    palette.selectedStop = std::min(palette.selectedStop, palette.working->stopCount - 1);
    palette.name = name.empty() ? LoadResString(kTextUntitled).GetResString() : CutName(name, kLongestName);
    if (!palette.window) return;
    host->SetDialogItemText(palette.window, kNameItem, palette.name.c_str());
    RefreshPaletteControls();
}

void ShowStopColor() {
    const ZVGradientColor& stop = Palette().SelectedStop();
    host->SetColorItem(Palette().window, kColorItem, &stop.color);
    host->SetDialogItemText(Palette().window, kColorItem, IsSpot(stop) ? stop.name : "");
}

void RefreshPaletteItems() {
    Gradient& gradient = Palette().working;
    RefreshRampCache(gradient);
    const bool isRainbow = gradient.Has(kGradientHueBlend), isBackward = gradient.Has(kGradientHueBackward);
    ShowOption(kHueBackwardItem, isRainbow, isBackward);
    ShowOption(kHueForwardItem, isRainbow, !isBackward);
    RefreshSweepItems();
    for (const int32_t item : kDrawnItems) host->InvalidateDialogItem(Palette().window, item);
}

void RefreshPaletteControls() {
    if (!Palette().window) return;
    ShowStopColor();
    RefreshPaletteKindItems();
    RefreshPaletteAngle();
    RefreshPaletteItems();
    RefreshEditItem();
}

void RefreshEditItem() {
    if (const HWND window = Palette().window)
        (CanEditSelectedGradient() ? host->EnableDialogItem : host->DisableDialogItem)(window, kEditItem);
}
