#include "TOOLPROJ/rasterio/Preview/Handlers.h"

#include "Core/API/ObjectSelection.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/kits/tools/Dialogs.h"
#include "TOOLPROJ/rasterio/Formats.h"

namespace {
constexpr int16_t kPreviewDialog = 100;
constexpr int32_t kTitleText = 5001, kSelectedColorsText = 5012;

// They keep their distance from the lower edge.
constexpr int32_t kStripItems[] = {
    kTileModeSingleButtonID,    kTileModeVerticalButtonID, kTileModeHorizontalButtonID,
    kTileModeFourTiledButtonID, kFormatStaticTextID,       kFormatPopUpMenuID,
    kQualityStaticTextID,       kQualityEditTextID,        kProgressiveCheckBoxID,
    kOptimizedJPEGCheckBoxID,   kDownSamplingCheckBoxID,   kSmoothingStaticTextID,
    kSmoothingEditTextID,       kOptimizedCheckBoxID,      kPaletteStaticTextID,
    kPalettePopUpMenuID,        kDitherCheckBoxID,         kDitherAmountEditTextID,
    kInterlacedCheckBoxID,      kMaxColorsStaticTextID,    kMaxColorsComboBoxID,
    kColorTableGridItemID,      kDropperOverrideButtonID,  kDropperToggleButtonID,
    kMagnifyButtonID,           kMagnificationPopUpMenuID, kPixelColorOwnerDrawID,
    kPreviewMouseStaticBoxID,   kPreviewOriginOwnerDrawID, kPreviewOriginStaticBoxID,
};

void DeclareLayout(HWND dialog) {
    for (const int32_t item : kStripItems) host->AddLayoutItem(dialog, item, false, true, false, true);
    for (const int32_t item : {kMiscFrameAID, kTransparencyModePopUpMenuID})
        host->AddLayoutItem(dialog, item, false, true, true, true);
    for (const int32_t item : {kOKItem, kCancelItem})
        host->AddLayoutItem(dialog, item, true, true, true, true);

    constexpr int32_t kLeastWidth = 12, kLeastHeight = 16, kMostWidth = 20, kMostHeight = 24;
    for (const auto& [limit, pixels] :
         {std::pair(kLeastWidth, 600), {kLeastHeight, 500}, {kMostWidth, 10000}, {kMostHeight, 10000}})
        host->SetWindowData(host->GetDialogWindow(dialog), limit, pixels);
}

// With a menu of the texts, to which more may be added.
MenuRef DeclarePopUp(ExportPreviewState& state, int32_t item, const char* menuName,
                     std::initializer_list<int32_t> texts = {}) {
    host->AddPopUpMenuItem(state.dialog, item, moduleInstance, 0, 0);
    const MenuRef menu = state.menus.emplace_back(host->LoadNamedMenu(menuName)).Get();
    for (const int32_t text : texts) AddCommandMenuItem(menu, LoadResString(text), 0, 0, 0);
    host->SetDialogItemMenu(state.dialog, item, menu);
    return menu;
}

// Without an edge it has room for just 256 cells.
void DeclareColorTable(HWND dialog) {
    constexpr int32_t kCellSide = 8;
    host->AddGridItem(dialog, kColorTableGridItemID, nullptr, kCellSide, kCellSide, 0);
    const HWND table = host->GetDialogItemWindow(dialog, kColorTableGridItemID);
    SetWindowLongA(table, GWL_EXSTYLE, GetWindowLongA(table, GWL_EXSTYLE) & ~LONG(WS_EX_CLIENTEDGE));
    SetWindowLongA(table, GWL_STYLE, GetWindowLongA(table, GWL_STYLE) & ~LONG(WS_VSCROLL));
    SetWindowPos(table, {}, 0, 0, 0, 0,
                 SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}

void DeclareItems(ExportPreviewState& state) {
    const HWND dialog = state.dialog;
    for (const CPreviewTile& tile : state.tiles) {
        AddSettingNames(DeclarePopUp(state, tile.id + kTileSettingsPopUp, "kFormatxxPopUpMenuID"));
        host->AddUserItem(dialog, tile.id + kTileImage);
        host->AddUserItem(dialog, tile.id + kTileBorder);
        const HWND border = host->GetDialogItemWindow(dialog, tile.id + kTileBorder); // the image lies on it
        SetWindowLongA(border, GWL_STYLE, GetWindowLongA(border, GWL_STYLE) | LONG(WS_CLIPSIBLINGS));
        host->AddCheckBoxItem(dialog, tile.id + kTileShowPreviewBox);
    }
    DeclarePopUp(state, kPalettePopUpMenuID, "kPalettePopUpMenuID", {5022, 5023, 5024, 5028});
    DeclarePopUp(state, kFormatPopUpMenuID, "kFormatPopUpMenuID", {5003, 5004});
    AddZoomItems(DeclarePopUp(state, kMagnificationPopUpMenuID, "kMagnificationPopUpMenuID"));
    DeclarePopUp(state, kTransparencyModePopUpMenuID, "kTransparencyModePopUpMenuID", {kSelectedColorsText});
    AddChannelTransparencyItems(state);
    DeclareSettingsItems(dialog);
    for (const auto& [button, look] : state.buttonState) host->AddUserItem(dialog, button);
    host->AddUserItem(dialog, kPixelColorOwnerDrawID);
    host->AddUserItem(dialog, kPreviewOriginOwnerDrawID);
    DeclareColorTable(dialog);
}

void RebuildPreviews(ExportPreviewState& state) {
    state.SetPreviewSourceImage(state.request.source);
    state.SetPreviewOrigin({});
    for (CPreviewTile& tile : state.tiles) UpdateTileInfo(state, tile);
    FillSettingsItems(state);
    ShowZoomAndOrigin(state);
}

void SetUpExportPreview(ExportPreviewState& state) {
    MeasureInPixels(state.dialog);
    DeclareItems(state);
    DeclareLayout(state.dialog);
    host->SubscribeWindow(state.dialog, kNotifySelectionChanged);
    LoadPreviewState(state);
    for (CPreviewTile& tile : state.tiles) TakeTransparencyOf(*state.request.source, tile.Gif());
    state.isOpen = true;
    LayoutTiles(state);
    RebuildPreviews(state);
}

void CloseExportPreview(ExportPreviewState& state) {
    host->SaveWindowState(state.dialog, kToolCodeRasterio, kPreviewDialog, 0);
    host->UnsubscribeWindow(state.dialog, kNotifySelectionChanged);
    SavePreviewState(state);
    state.isOpen = false;
}

// A stale tile's file is one of other settings, and without a preview there is none. A JPEG file is then made
// by who asked for the dialog, but only the tile knows which colours of a GIF were marked.
void EncodeMarkedColors(ExportPreviewState& state, CPreviewTile& tile) {
    if (tile.isStale) tile.output.reset();
    if (tile.output || !tile.IsTileGif()) return;
    const bool showsPreview = std::exchange(tile.showPreview, true);
    state.Render(tile);
    tile.showPreview = showsPreview;
}

void FinishExportPreview(ExportPreviewState& state, int32_t item) {
    if (item == kOKItem) {
        if (!host->ValidateDialogEntries(state.dialog)) return;
        CPreviewTile& tile = state.GetActiveTile();
        EncodeMarkedColors(state, tile);
        state.request.output = std::move(tile.output);
        state.request.settings = tile.CopyTileSettings();
    }
    host->EndDialog(state.dialog, item == kOKItem);
}

void OnItemHit(ExportPreviewState& state, int32_t item) {
    if (item == kOKItem || item == kCancelItem) return FinishExportPreview(state, item);
    if (IsTileItem(item, kTileShowPreviewBox)) return OnShowPreview(state, item);
    if (IsTileItem(item, kTileSettingButton)) return OnSettingButton(state, item);
    OnSettingChanged(state, item);
}

void OnMenuChoice(ExportPreviewState& state, int32_t item, int32_t command) {
    if (item == kFormatPopUpMenuID) OnFormatChosen(state);
    if (item == kMagnificationPopUpMenuID) OnZoomChosen(state, command);
    if (item == kPalettePopUpMenuID) OnSettingChanged(state, item);
    if (item == kTransparencyModePopUpMenuID) OnTransparencyModeChosen(state, command);
    if (IsTileItem(item, kTileSettingsPopUp)) OnNamedSettingChosen(state, item);
}

void OnModeButtonMouse(ExportPreviewState& state, int32_t item, uint32_t message) {
    if (message == kMsgDialogItemMouseMove) return;
    const bool isDown = message == kMsgDialogItemMouseDown;
    state.buttonState[item] = isDown                                ? kButtonPressed
                              : message == kMsgDialogItemMouseLeave ? kButtonFlat
                                                                    : kButtonRaised;
    host->DrawDialogItem(state.dialog, item);
    if (isDown) SwitchTileMode(state, TileModeOfButton(item));
}

// The colour under the pointer is outlined in the table only while the pointer is on a tile or the table.
void SetPointerItem(ExportPreviewState& state, int32_t item) {
    state.pointerItem = item;
    host->InvalidateDialogItem(state.dialog, kColorTableGridItemID);
}

void OnMouse(ExportPreviewState& state, int32_t item, uint32_t message, ShortPoint point) {
    ShowChanges(state);
    // These items take no focus, and what was typed belongs to the tile that is active now.
    if (message == kMsgDialogItemMouseDown && !host->ValidateDialogEntries(state.dialog)) return;
    if (TileModeOfButton(item)) return OnModeButtonMouse(state, item, message);
    const bool isImage = IsTileItem(item, kTileImage), isTable = item == kColorTableGridItemID;
    switch (message) {
    case kMsgDialogItemMouseDown:
        if (isImage) OnTileImageMouseDown(state, item, point);
        if (item == kMagnifyButtonID) ToggleMagnifier(state);
        if (item == kDropperToggleButtonID) SelectDropper(state, DropperMode::Toggle);
        if (item == kDropperOverrideButtonID) SelectDropper(state, DropperMode::Override);
        break;
    case kMsgDialogItemMouseMove:
        if (isImage) OnTileImageMouseMove(state, item, point);
        break;
    case kMsgDialogItemMouseEnter:
        if (isImage || isTable) SetPointerItem(state, item);
        break;
    case kMsgDialogItemMouseLeave:
        if (isTable) host->SetCursorShape(kArrowCursor);
        if (isImage || isTable) SetPointerItem(state, 0);
        break;
    }
}

void DescribeWindow(HWND dialog, PaletteInfo& info) {
    host->GetDialogItemText(dialog, 0, info.title, sizeof info.title - 1);
    info.owner = kToolCodeRasterio;
    info.id = kPreviewDialog;
    info.answered = 1;
}

uint8_t ExportPreviewProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    ExportPreviewState& state = *static_cast<ExportPreviewState*>(host->GetDialogUserData(dialog));
    if (!state.isOpen && message != kMsgDialogInit) return 0;
    switch (message) {
    case kMsgDialogInit:
        state.dialog = dialog;
        SetUpExportPreview(state);
        break;
    case kMsgDialogClose:
        CloseExportPreview(state);
        break;
    case kMsgDialogItemHit:
        OnItemHit(state, item);
        break;
    case kMsgDialogMenuChoice:
        OnMenuChoice(state, item, static_cast<DialogMenuChoice*>(data)->command);
        break;
    case kMsgDialogDrawItem:
        DrawPreviewItem(state, item, *static_cast<DialogDrawing*>(data));
        break;
    case kMsgDialogItemMouseDown:
    case kMsgDialogItemMouseUp:
    case kMsgDialogItemMouseEnter:
    case kMsgDialogItemMouseMove:
    case kMsgDialogItemMouseLeave:
        OnMouse(state, item, message, static_cast<DialogMouse*>(data)->point);
        break;
    case kMsgDialogDrawCell:
        DrawColorCell(state, *static_cast<DialogDrawing*>(data));
        break;
    case kMsgDialogCellClick:
        TrackColorTable(state, static_cast<DialogCell*>(data)->cell);
        break;
    case kMsgDialogCellHover:
        OnColorCellHover(state, static_cast<DialogCell*>(data)->cell);
        break;
    case kMsgDialogGridSetCursor:
        SetDropperCursor(state);
        break;
    case kMsgDialogKeyDown:
        OnZoomKeyDown(state, *static_cast<DialogKey*>(data));
        break;
    case kMsgDialogKeyUp:
        OnZoomKeyUp(state, *static_cast<DialogKey*>(data));
        break;
    case kMsgDialogWindowEvent:
        if (static_cast<DialogWindowEvent*>(data)->message != kPaletteSizeRequest) return 0;
        LayoutTiles(state);
        ShowZoomAndOrigin(state);
        break;
    case kNotifySelectionChanged:
        RebuildPreviews(state);
        break;
    case kMsgGetPaletteInfo:
        DescribeWindow(dialog, *static_cast<PaletteInfo*>(data));
        break;
    default:
        return 0;
    }
    return 1;
}
} // namespace

bool RunExportPreviewDialog(ExportPreviewRequest& request) {
    constexpr int16_t kSizableFrame = 2;
    ExportPreviewState state(request);
    DialogRecord record{moduleInstance, kPreviewDialog, ExportPreviewProc, &state, LoadResString(kTitleText)};
    record.frame = kSizableFrame;
    return host->RunModalDialog(&record) == 1;
}
