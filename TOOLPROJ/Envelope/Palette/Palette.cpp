#include "TOOLPROJ/Envelope/Palette/Palette.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/Envelope/Objects/Apply.h"
#include "TOOLPROJ/Envelope/Objects/Eligibility.h"
#include "TOOLPROJ/Envelope/Objects/Templates.h"
#include "TOOLPROJ/kits/drafting/Feedback.h"

#include <string>

namespace envelope {

namespace {

constexpr int16_t kPaletteDialog = 100;
constexpr int32_t kWindowStateId = 1000, kPaletteId = 1;
enum Item : int16_t {
    kApplyItem = 3,
    kStyleItem = 150,
    kColumnsItem = 152,
    kRowsItem = 153,
    kColumnsLabel = 156,
    kRowsLabel = 157,
    kPreviewItem = 158,
    kTemplatesItem = 160,
    kAcquireItem = 162,
    kDeleteItem = 163,
};
constexpr int32_t kCellWidth = 42, kCellHeight = 40; // pixels

EnvelopeSettings& settings = moduleData.settings;

void ShowItemsForStyle(HWND palette) {
    const auto show = [&](bool isShown, std::initializer_list<Item> items) {
        for (const Item item : items) (isShown ? host->ShowDialogItem : host->HideDialogItem)(palette, item);
    };
    show(settings.style == kStyleTemplate, {kTemplatesItem, kAcquireItem, kDeleteItem});
    show(settings.style != kStyleTemplate, {kPreviewItem});
    show(settings.style == kStyleWarp, {kColumnsItem, kRowsItem, kColumnsLabel, kRowsLabel});
}

void ShowTemplates(HWND palette, int32_t chosen) {
    host->SetDialogListCount(palette, kTemplatesItem, CountTemplates());
    host->SetDialogItemValue(palette, kTemplatesItem, chosen);
    settings.templateNumber = int16_t(chosen);
    host->InvalidateDialogItem(palette, kTemplatesItem);
}

void ShowGrid(HWND palette) {
    host->SetDialogItemValue(palette, kColumnsItem, settings.columns);
    host->SetDialogItemValue(palette, kRowsItem, settings.rows);
}

void Declare(HWND palette) {
    constexpr int16_t kPreviewTip = 1500, kColumnsTip = 1501, kRowsTip = 1502;
    constexpr int32_t kItemRecord = -21;
    moduleData.palette = palette;
    for (const Item item : {kApplyItem, kAcquireItem, kDeleteItem}) host->AddButtonItem(palette, item);
    host->AddPopUpMenuItem(palette, kStyleItem, moduleInstance, kTextFirstStyle, kTextLastStyle);
    for (const Item item : {kColumnsItem, kRowsItem}) {
        const DialogItemSpec number{item, kItemNumber, kFixedOne, kMostSegments * kFixedOne, kFixedOne, 0};
        host->AddNumberItem(palette, &number);
    }
    host->AddUserItem(palette, kPreviewItem);
    host->AddGridItem(palette, kTemplatesItem, nullptr, kCellWidth, kCellHeight, 0);
    for (const auto& [item, tip] :
         {std::pair{kPreviewItem, kPreviewTip}, {kColumnsItem, kColumnsTip}, {kRowsItem, kRowsTip}})
        if (const intptr_t record =
                host->GetWindowData(host->GetDialogItemWindow(palette, item), kItemRecord))
            reinterpret_cast<DialogItemRecord*>(record)->tip = tip;
    ShowGrid(palette);
    host->SetDialogItemValue(palette, kStyleItem, settings.style);
    ShowTemplates(palette, settings.templateNumber >= 1 && settings.templateNumber <= CountTemplates()
                               ? settings.templateNumber
                               : 1);
    ShowItemsForStyle(palette);
    UpdatePaletteButtons();
}

void TakeItem(HWND palette, int32_t item) {
    const auto number = [&] {
        return int32_t(std::clamp<double>(host->GetDialogItemValue(palette, item), INT16_MIN, INT16_MAX));
    };
    switch (item) {
    case kApplyItem:
        if (host->CanModifyDocument(LoadResString(kTextAction))) ApplyFromPalette(settings);
        ShowGrid(palette);
        if (const DocumentRef document = hostGlobals->hostServices->documents->GetCurrentDocument())
            SetFocus(host->GetWindowOfDocument(document));
        break;
    case kStyleItem:
        settings.style = EnvelopeStyle(number());
        ShowItemsForStyle(palette);
        host->InvalidateDialogItem(palette, 0);
        host->InvalidateDialogItem(palette, kPreviewItem);
        break;
    case kColumnsItem:
        settings.columns = number();
        break;
    case kRowsItem:
        settings.rows = number();
        break;
    case kAcquireItem:
        if (AcquireTemplate()) ShowTemplates(palette, CountTemplates());
        break;
    case kDeleteItem:
        if (settings.templateNumber <= CountTemplates() && RemoveTemplate(settings.templateNumber))
            ShowTemplates(palette, settings.templateNumber - 1);
        break;
    }
    UpdatePaletteButtons();
}

void DrawPreview(const DialogDrawing& drawing) {
    constexpr int32_t kWarpBitmap = 351;
    constexpr DWORD kCopy = 0xcc0020;
    constexpr RGBColor kWhite{0xffff, 0xffff, 0xffff};
    host->FillRectangle(drawing.dc, &drawing.bounds, &kWhite, kColorGiven);
    if (settings.style != kStyleTemplate)
        host->DrawResourceBitmapInRect(drawing.dc, &drawing.bounds, moduleInstance,
                                       kWarpBitmap + settings.style - kStyleWarp, kCopy);
    host->DrawFrameRect(drawing.dc, &drawing.bounds);
}

void DrawTemplateCell(const DialogDrawing& drawing) {
    constexpr Fixed kMargin = 4 * kFixedOne;
    std::optional<Envelope> stored = FetchTemplate(drawing.cell);
    if (!stored) return;
    FixedRect cell;
    host->RectToFixedRect(&drawing.bounds, &cell);
    host->InsetFixedRect(&cell, kMargin, kMargin);
    Points& outline = stored->outline;
    MapPointsBetweenRects(outline, BoundsOf(outline), cell);
    host->FillRectangle(drawing.dc, &drawing.bounds, nullptr, kColorGround);
    if (drawing.cell == settings.templateNumber)
        host->FrameRectangle(drawing.dc, &drawing.bounds, nullptr, kColorSelected);
    host->PushDrawingPort(drawing.dc, 0, 1);
    DrawProcs().DrawViewBezier(kDrawFrame, outline.data(),
                               int16_t(std::min<size_t>(outline.size(), INT16_MAX - 3)));
    host->PopDrawingPort(1);
}

uint8_t EnvelopePaletteProc(HWND palette, int32_t item, uint32_t message, void* data) {
    switch (message) {
    case kMsgDialogInit:
        Declare(palette);
        return 1;
    case kMsgDialogItemHit:
        TakeItem(palette, item);
        return item != kOKItem && item != kCancelItem;
    case kMsgDialogDrawItem:
        if (item == kPreviewItem) DrawPreview(*static_cast<const DialogDrawing*>(data));
        return item == kPreviewItem;
    case kMsgDialogCellSelected:
        settings.templateNumber = int16_t(static_cast<const DialogCell*>(data)->cell);
        return 1;
    case kMsgDialogDrawCell:
        DrawTemplateCell(*static_cast<const DialogDrawing*>(data));
        return 1;
    case kMsgGetPaletteInfo: {
        auto& info = *static_cast<PaletteInfo*>(data) = {"", kToolCodeEnvelope, kPaletteId, 1};
        host->GetDialogItemText(palette, 0, info.title, sizeof info.title);
        return 1;
    }
    case kMsgDialogClose:
        host->SaveWindowState(palette, kToolCodeEnvelope, kWindowStateId, 0);
        moduleData.palette = {};
        StoreSettings();
        return 1;
    default:
        return 0;
    }
}

} // namespace

WindowState LoadPaletteState() {
    constexpr int16_t kFirstPlace = 100;
    WindowState state;
    state.left = state.top = kFirstPlace;
    host->LoadWindowState(kToolCodeEnvelope, kWindowStateId, &state);
    return state;
}

HWND CreateEnvelopePalette(const WindowState& state, bool shows) {
    const std::string title = LoadResString(kTextTitle).GetResString();
    const DialogRecord record{moduleInstance, kPaletteDialog, EnvelopePaletteProc, nullptr, title.c_str()};
    moduleData.palette = host->CreateModelessDialog(&record, state.left, state.top);
    if (moduleData.palette && shows) host->ShowPaletteWindow(moduleData.palette);
    return moduleData.palette;
}

void UpdatePaletteButtons() {
    if (!moduleData.palette) return;
    const auto enable = [](Item item, bool isEnabled) {
        (isEnabled ? host->EnableDialogItem : host->DisableDialogItem)(moduleData.palette, item);
    };
    const ObjectRef object = host->CountMembers(kSelection) == 1 ? host->GetMember(kSelection, 0) : kNoObject;
    enable(kApplyItem, object != kNoObject && CheckObjectEligibility(object, settings, false));
    enable(kAcquireItem, settings.style == kStyleTemplate && IsEnvelopedObject(object));
    enable(kDeleteItem, settings.style != kStyleTemplate || CountTemplates() > 0);
}

} // namespace envelope
