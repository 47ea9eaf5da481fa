#include "Core/API/Input.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/kits/tools/NumberFields.h"
#include "TOOLPROJ/pixelfx/Frame/PopUps.h"
#include "TOOLPROJ/pixelfx/Frame/SettingsFile.h"
#include "TOOLPROJ/pixelfx/Select/ColorRangeRun.h"

#include <algorithm>

namespace {
enum Item {
    kPreview = 100,
    kEyedroppers = 101,
    kSlider = 102,
    kField = 103,
    kSelect = 104,
    kLoad = 105,
    kSave = 106,
    kShowMembers = 110,
    kShowImage = 111,
    kDocumentPreview = 120,
    kFrame = 121,
};
enum Eyedropper : int16_t { kPlain = 1, kAdd = 2, kSubtract = 3 };

struct RangeDialog {
    HWND window;
    ColorRangeState& run;
    int16_t chosen = kPlain;  // with the buttons
    int16_t current = kPlain; // also by the keys held while the plain one is chosen

    bool IsSampling() const { return run.range.mode == kSelectSampledColors; }
};

// ---- The menu of ranges

// What the items stand for; 0 for separators.
struct SelectMenu {
    int32_t id;
    SelectMode modes[14];
};
constexpr SelectMode kLine{};
constexpr SelectMenu kRgbMenu = {5264,
                                 {kSelectSampledColors, kLine, kSelectReds, kSelectYellows, kSelectGreens,
                                  kSelectCyans, kSelectBlues, kSelectMagentas, kLine, kSelectHighlights,
                                  kSelectMidtones, kSelectShadows, kLine, kSelectOutOfGamut}};
constexpr SelectMenu kGrayMenu = {
    5265, {kSelectSampledColors, kLine, kSelectHighlights, kSelectMidtones, kSelectShadows}};
constexpr SelectMenu kInkMenu = {5266,
                                 {kSelectSampledColors, kLine, kSelectReds, kSelectYellows, kSelectGreens,
                                  kSelectCyans, kSelectBlues, kSelectMagentas, kLine, kSelectHighlights,
                                  kSelectMidtones, kSelectShadows}};
constexpr SelectMenu kLabMenu = {5267,
                                 {kSelectSampledColors, kLine, kSelectYellows, kSelectGreens, kSelectBlues,
                                  kSelectMagentas, kLine, kSelectHighlights, kSelectMidtones, kSelectShadows,
                                  kLine, kSelectOutOfGamut}};

const SelectMenu& MenuFor(ImageMode mode) {
    switch (mode) {
    case kRgbMode:
        return kRgbMenu;
    case kIndexedMode:
    case kCmykMode:
        return kInkMenu;
    case kLabMode:
        return kLabMenu;
    default:
        return kGrayMenu;
    }
}

int32_t MenuItemForSelectMode(const SelectMenu& menu, SelectMode mode) {
    const SelectMode* found = std::find(std::begin(menu.modes), std::end(menu.modes), mode);
    return found == std::end(menu.modes) ? 1 : int32_t(found - menu.modes) + 1;
}

SelectMode SelectModeForMenuItem(const SelectMenu& menu, int32_t item, SelectMode present) {
    const bool isMode = item >= 1 && item <= int32_t(std::size(menu.modes)) && menu.modes[item - 1] != kLine;
    return isMode ? menu.modes[item - 1] : present;
}

// ---- Changes

// The mask is begun anew; the idle dialog goes on with it.
void FollowChange(RangeDialog& dialog) {
    dialog.run.ComputeRangePreview();
    if (!dialog.run.showsImage) host->DrawDialogItem(dialog.window, kPreview);
    if (const Status status = dialog.run.RestartRangeTiles()) host->EndDialog(dialog.window, status);
}

void ShowFuzziness(RangeDialog& dialog, int32_t changedItem = 0) {
    const int16_t fuzziness = dialog.run.range.fuzziness;
    if (changedItem != kSlider)
        host->SetDialogItemValue(dialog.window, kSlider, double(fuzziness) / kMostFuzziness);
    if (changedItem != kField) host->SetDialogItemValue(dialog.window, kField, fuzziness);
}

void TakeFuzziness(RangeDialog& dialog, int32_t item) {
    const double value = host->GetDialogItemValue(dialog.window, item);
    const auto fuzziness =
        int16_t(std::clamp<double>(item == kSlider ? value * kMostFuzziness : value, 0, kMostFuzziness));
    if (fuzziness == dialog.run.range.fuzziness) return; // the hit that follows a change
    dialog.run.range.fuzziness = fuzziness;
    ShowFuzziness(dialog, item);
    FollowChange(dialog);
}

// Only sampled colours have a fuzziness, and something to save.
void EnableSampling(const RangeDialog& dialog) {
    for (const int32_t item : {kField, kSlider, kSave})
        (dialog.IsSampling() ? host->EnableDialogItem : host->DisableDialogItem)(dialog.window, item);
    host->InvalidateDialogItem(dialog.window, kEyedroppers);
}

void ShowRadioButtons(const RangeDialog& dialog) {
    host->SetDialogItemValue(dialog.window, kShowImage, dialog.run.showsImage);
    host->SetDialogItemValue(dialog.window, kShowMembers, !dialog.run.showsImage);
    host->InvalidateDialogItem(dialog.window, kPreview);
}

// "None", a separator, then the kinds.
void SetRangePreviewKind(const RangeDialog& dialog, int32_t item) {
    if (item == 1)
        dialog.run.ShowMask(kPreviewNone);
    else if (item >= 3 && item <= kPreviewMask + 2)
        dialog.run.ShowMask(RangePreviewKind(item - 2));
}

// ---- Files

constexpr SettingsFileKind kSavedKind = {".AXT", FourCC("8BXT"), 18132, 18133};
constexpr SettingsFileKind kLoadedKind = {".AXT", OwnerCode(0x00415854), 18132, 18134};
constexpr int16_t kFileVersion = 1, kColorFile = 7, kGrayFile = 8;

void SaveColorRangeFile(const RangeDialog& dialog) {
    const ColorRange& range = dialog.run.range;
    SaveChosenFile(dialog.window, kSavedKind, [&](StreamRef file) {
        Status status = kNoError;
        const auto write = [&](int16_t value) {
            if (!status) status = host->WriteStreamShort(file, value);
        };
        write(kFileVersion);
        write(dialog.run.imageMode == kGrayMode ? kGrayFile : kColorFile);
        if (!status) status = host->WriteStreamBytes(file, &range.box, sizeof range.box);
        for (const int16_t value : {range.fuzziness, int16_t(0), int16_t(0), int16_t(0)}) write(value);
        return status;
    });
}

void LoadColorRangeFile(RangeDialog& dialog) {
    ColorRange loaded;
    const bool isLoaded = LoadChosenFile(dialog.window, {&kLoadedKind, 1}, [&](const SettingsSource& source) {
        int16_t version, kind;
        Status status = host->ReadStreamShortInRange(source.file, &version, kFileVersion, kFileVersion);
        if (!status) status = host->ReadStreamShortInRange(source.file, &kind, kColorFile, kGrayFile);
        if (!status) status = host->ReadStreamBytes(source.file, &loaded.box, sizeof loaded.box);
        if (!status) status = host->ReadStreamShortInRange(source.file, &loaded.fuzziness, 0, kMostFuzziness);
        return status;
    });
    if (!isLoaded) return;
    dialog.run.range = loaded;
    host->SetDialogItemValue(dialog.window, kSelect, 1);
    ShowFuzziness(dialog);
    EnableSampling(dialog);
    FollowChange(dialog);
}

// ---- The preview and its eyedroppers

// The small copy stands in the middle of its item.
ShortRect PlaceOfProxy(const RangeDialog& dialog, const ShortRect& item) {
    const RangeProxy& proxy = dialog.run.proxy;
    const int32_t top = (item.top + item.bottom) / 2 - proxy.rows / 2,
                  left = (item.left + item.right) / 2 - proxy.columns / 2;
    return {int16_t(top), int16_t(left), int16_t(top + proxy.rows), int16_t(left + proxy.columns)};
}

bool IsInside(const ShortRect& place, ShortPoint point) {
    return point.v >= place.top && point.v < place.bottom && point.h >= place.left && point.h < place.right;
}

void DrawRangePreview(const RangeDialog& dialog, const DialogDrawing& drawing) {
    RangeProxy& proxy = dialog.run.proxy;
    const ShortRect place = PlaceOfProxy(dialog, drawing.bounds);
    const ShortRect frame{int16_t(place.top - 1), int16_t(place.left - 1), int16_t(place.bottom + 1),
                          int16_t(place.right + 1)};
    host->FrameRectangle(drawing.dc, &frame, nullptr, kColorFrame);
    const PixelRect all{0, 0, proxy.rows, proxy.columns};
    const ImageMode mode = dialog.run.imageMode;
    const bool isLab = mode == kRgbMode || mode == kCmykMode || mode == kLabMode;
    const PSPixelMap image{1, all, isLab ? kLabMode : kRgbMode, proxy.columns * 3, 3, 1, proxy.colors.data()};
    const PSPixelMap members{1, all, kGrayMode, proxy.columns, 1, 1, proxy.members.data()};
    dialog.run.session.DrawSessionPixels(dialog.run.document, dialog.run.showsImage ? &image : &members, &all,
                                         place.top, place.left, drawing.dc);
}

void UpdateSampleBox(SampleBox& box, const uint8_t* color, int16_t eyedropper) {
    for (int32_t i = 0; i < 3; ++i) {
        auto& [low, high] = box.components[i];
        const uint8_t value = color[i];
        if (eyedropper == kPlain) {
            low = high = value;
        } else if (eyedropper == kAdd) {
            low = std::min(low, value);
            high = std::max(high, value);
        } else if (value > (low + high) / 2) {
            high = std::min(high, value);
        } else {
            low = std::max(low, value);
        }
    }
}

void SampleRangeColor(RangeDialog& dialog, const ShortRect& place, ShortPoint point) {
    const RangeProxy& proxy = dialog.run.proxy;
    const size_t pixel = size_t(point.v - place.top) * size_t(proxy.columns) + size_t(point.h - place.left);
    UpdateSampleBox(dialog.run.range.box, &proxy.colors[pixel * 3], dialog.current);
    FollowChange(dialog);
}

void TrackRangeSample(RangeDialog& dialog, const DialogMouse& mouse) {
    const ShortRect place = PlaceOfProxy(dialog, mouse.bounds);
    if (!IsInside(place, mouse.point)) return;
    SampleRangeColor(dialog, place, mouse.point);
    ShortPoint last = mouse.point;
    while (host->IsMouseStillDown()) {
        ShortPoint point;
        host->GetMousePosition(&point);
        host->ConvertPointToItem(dialog.window, kPreview, &point);
        if (!IsInside(place, point) || (point.v == last.v && point.h == last.h)) continue;
        SampleRangeColor(dialog, place, point);
        last = point;
    }
}

constexpr int32_t kButtonHeight = 25;

void DrawEyedropperItem(const RangeDialog& dialog, const DialogDrawing& drawing) {
    constexpr int32_t kButtons = 5300, kDimmedButtons = 5315;
    const auto& [dc, bounds, cell] = drawing;
    host->DrawResourceBitmap(dc, moduleInstance, dialog.IsSampling() ? kButtons : kDimmedButtons, bounds.left,
                             bounds.top, SRCCOPY);
    if (!dialog.IsSampling()) return;
    const int32_t top = bounds.top + 3 + (dialog.current - 1) * kButtonHeight;
    const ShortRect button{int16_t(top), int16_t(bounds.left + 3), int16_t(top + kButtonHeight),
                           int16_t(bounds.left + 24)};
    host->InvertRectangle(dc, &button);
}

void ClickEyedropperItem(RangeDialog& dialog, const DialogMouse& mouse) {
    if (!dialog.IsSampling()) return;
    const int32_t button = (mouse.point.v - mouse.bounds.top - 1) / (kButtonHeight + 1) + 1;
    if (button < kPlain || button > kSubtract || button == dialog.chosen) return;
    dialog.chosen = dialog.current = int16_t(button);
    host->InvalidateDialogItem(dialog.window, kEyedroppers);
}

int16_t EyedropperFor(const RangeDialog& dialog, int16_t modifiers) {
    if (dialog.chosen != kPlain) return dialog.chosen;
    if (modifiers == kAlternateKey || modifiers == kControlKey) return kSubtract;
    return modifiers == kConstrainKey ? kAdd : kPlain;
}

// Over the image the pointer shows the eyedropper. Answers whether it is there.
bool ShowEyedropper(RangeDialog& dialog, const ShortRect& item, ShortPoint point, int16_t modifiers) {
    constexpr int32_t kFirstCursor = 5300;
    const int16_t before = dialog.current;
    dialog.current = EyedropperFor(dialog, modifiers);
    if (dialog.current != before) host->InvalidateDialogItem(dialog.window, kEyedroppers);
    if (!IsInside(PlaceOfProxy(dialog, item), point)) return false;
    host->SetModuleCursor(moduleInstance, kFirstCursor + dialog.current - 1);
    return true;
}

bool TakeKey(RangeDialog& dialog, uint32_t message, int16_t modifiers) {
    const bool isOne = modifiers == kAlternateKey || modifiers == kControlKey || modifiers == kConstrainKey;
    if (!dialog.IsSampling() || (message == kMsgDialogKeyDown && !isOne)) return false;
    ShortPoint point;
    host->GetMousePosition(&point);
    host->ConvertPointToItem(dialog.window, kPreview, &point);
    ShortRect item;
    host->GetDialogItemRect(dialog.window, kPreview, &item);
    const ShortRect own{0, 0, int16_t(item.bottom - item.top), int16_t(item.right - item.left)};
    return ShowEyedropper(dialog, own, point, modifiers);
}

// ---- The dialog

void InitColorRangeDialog(RangeDialog& dialog) {
    const HWND window = dialog.window;
    host->AddSliderItem(window, kSlider, 0, 1);
    DialogItemSpec field;
    field.item = kField;
    field.maximum = kMostFuzziness * kFixedOne;
    field.decimals = 0;
    host->AddNumberItem(window, &field);
    host->SetDialogItemRange(window, kField, 0, kMostFuzziness, 0, 1);
    for (const int32_t item : {kPreview, kEyedroppers}) host->AddUserItem(window, item);
    SetItemPixels(window, kPreview, kMostProxyColumns + 2, kMostProxyRows + 2); // with a frame
    host->AddFrameItem(window, kFrame);
    for (const int32_t item : {kShowMembers, kShowImage}) host->AddRadioButtonItem(window, item);
    for (const int32_t item : {kLoad, kSave}) host->AddButtonItem(window, item);

    constexpr int32_t kPreviewMenu = 5263;
    const SelectMenu& menu = MenuFor(dialog.run.imageMode);
    const int32_t selected = MenuItemForSelectMode(menu, dialog.run.range.mode);
    dialog.run.range.mode = menu.modes[selected - 1];
    AddPopUp(window, kSelect, menu.id);
    AddPopUp(window, kDocumentPreview, kPreviewMenu);
    host->SetDialogItemValue(window, kSelect, selected);
    const RangePreviewKind kind = dialog.run.previewKind;
    host->SetDialogItemValue(window, kDocumentPreview, kind ? kind + 2 : 1);
    dialog.run.ShowMask(kind);

    EnableSampling(dialog);
    ShowFuzziness(dialog);
    ShowRadioButtons(dialog);
    FollowChange(dialog);
}

bool TakeHit(RangeDialog& dialog, int32_t item) {
    const HWND window = dialog.window;
    const auto value = [&] { return int32_t(host->GetDialogItemValue(window, item)); };
    switch (item) {
    case kOKItem:
        if (ValidateNumbers(window, {{kField}})) host->EndDialog(window, kNoError);
        return true;
    case kCancelItem:
        host->EndDialog(window, kUserCanceled);
        return true;
    case kSlider:
    case kField:
        TakeFuzziness(dialog, item);
        return true;
    case kSelect:
        dialog.run.range.mode =
            SelectModeForMenuItem(MenuFor(dialog.run.imageMode), value(), dialog.run.range.mode);
        EnableSampling(dialog);
        FollowChange(dialog);
        return true;
    case kLoad:
        LoadColorRangeFile(dialog);
        return true;
    case kSave:
        SaveColorRangeFile(dialog);
        return true;
    case kShowMembers:
    case kShowImage:
        dialog.run.showsImage = item == kShowImage;
        ShowRadioButtons(dialog);
        return true;
    case kDocumentPreview:
        SetRangePreviewKind(dialog, value());
        return true;
    default:
        return false;
    }
}

// As many as nobody has to wait for: large pictures have hundreds.
Status ComputeSomeTiles(ColorRangeState& run) {
    constexpr double kUnnoticed = 0.05;
    const double end = host->GetTimeSeconds() + kUnnoticed;
    Status status = kNoError;
    while (!status && run.CountLeft() && host->GetTimeSeconds() < end) status = run.ComputeRangeTile();
    return status;
}

bool Serve(RangeDialog& dialog, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        InitColorRangeDialog(dialog);
        return true;
    case kMsgDialogClose:
        for (const int32_t popUp : {kSelect, kDocumentPreview}) DisposePopUpMenu(dialog.window, popUp);
        return true;
    case kMsgDialogItemHit:
        return TakeHit(dialog, item);
    case kMsgDialogItemChanged:
        if (item != kSlider && item != kField) return false;
        TakeFuzziness(dialog, item);
        return true;
    case kMsgDialogIdle:
        if (const Status status = ComputeSomeTiles(dialog.run)) host->EndDialog(dialog.window, status);
        return true;
    case kMsgDialogDrawItem: {
        const DialogDrawing& drawing = *static_cast<const DialogDrawing*>(data);
        if (item == kPreview) DrawRangePreview(dialog, drawing);
        if (item == kEyedroppers) DrawEyedropperItem(dialog, drawing);
        return item == kPreview || item == kEyedroppers;
    }
    case kMsgDialogItemMouseDown: {
        const DialogMouse& mouse = *static_cast<const DialogMouse*>(data);
        if (item == kPreview) TrackRangeSample(dialog, mouse);
        if (item == kEyedroppers) ClickEyedropperItem(dialog, mouse);
        return item == kPreview || item == kEyedroppers;
    }
    case kMsgDialogItemMouseMove: {
        if (item != kPreview || !dialog.IsSampling()) return false;
        const DialogMouse& mouse = *static_cast<const DialogMouse*>(data);
        if (!ShowEyedropper(dialog, mouse.bounds, mouse.point, host->GetModifierKeys()))
            host->SetStandardCursor();
        return true;
    }
    case kMsgDialogKeyDown:
    case kMsgDialogKeyUp:
        return TakeKey(dialog, message, static_cast<const DialogKey*>(data)->modifiers);
    default:
        return false;
    }
}

uint8_t ColorRangeDialogProc(HWND window, int32_t item, uint32_t message, void* data) {
    RangeDialog& dialog = *static_cast<RangeDialog*>(host->GetDialogUserData(window));
    dialog.window = window;
    return Serve(dialog, item, message, data);
}
} // namespace

Status RunColorRangeDialog(ColorRangeState& run) {
    constexpr int32_t kDialog = 5263, kTitle = 18121;
    RangeDialog dialog{{}, run};
    DialogRecord record{};
    record.instance = moduleInstance;
    record.dialogId = kDialog;
    record.procedure = ColorRangeDialogProc;
    record.userData = &dialog;
    record.title = LoadResString(kTitle);
    return Status(host->RunModalDialog(&record));
}
