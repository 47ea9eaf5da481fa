#include "TOOLPROJ/Find/Palette/Palette.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/Find/Objects/Matching.h"
#include "TOOLPROJ/Find/TextIds.h"
#include "TOOLPROJ/Find/Texts/Commands.h"
#include "TOOLPROJ/kits/owners/Scopes.h"
#include "TOOLPROJ/kits/texts/Texts.h"

#include <cstring>

namespace {
// Pixels.
constexpr int16_t kWidth = 180, kHeight = 275, kExpandedHeight = 423, kTabWidth = 57;
constexpr RECT kBar{0, 0, 181, 250};
constexpr int16_t kPaletteKind = 49;

constexpr int16_t kTextDialog = 1000, kObjectsDialog = 1001, kStripDialog = 1002, kOptionsDialog = 1003;
constexpr int32_t kMorePicture = 223, kLessPicture = 224;
constexpr PanelRecord kStripPanel{"CONTROLDLG", 250, 0, 0}, kOptionsPanel{"FINDEXPAND", 0, 0, 0};

void LayoutPalette() {
    const FindPaletteState state = GetPaletteState();
    const bool isText = state.page == kTextPage;
    SetValue(kOptionsToggle, state.expanded);
    Show({kChangeButton, kChangeAllButton, kFindButton}, isText);
    Show({kSelectButton, kNextPageButton, kCriteriaGrid, kOrButton, kCopyButton}, !isText);
    for (int32_t item = kFindLabel; item <= kLastChangeStyle; ++item) Show({item}, isText);
    UpdateClearButton();
    const TextFindSettings& settings = GetTextFindSettings();
    if (isText)
        EnableChangeButtons(state.expanded ? settings.HasChangeCriteria() : *settings.changeText != 0);
}

uint8_t FindDialogProc(HWND dialog, int32_t item, uint32_t message, void* data);

uint8_t ControlStripProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    if (message != kMsgDialogInit) return FindDialogProc(dialog, item, message, data);
    for (const int32_t button :
         {kChangeButton, kChangeAllButton, kFindButton, kSelectButton, kNextPageButton})
        host->AddButtonItem(dialog, button);
    host->AddIconItem(dialog, kOptionsToggle);
    SendDlgItemMessageA(dialog, kOptionsToggle, kItemSetBitmap, moduleInstance.Number(), kMorePicture);
    SendDlgItemMessageA(dialog, kOptionsToggle, kItemSetPressedBitmap, moduleInstance.Number(), kLessPicture);
    return 1;
}

uint8_t OptionsAreaProc(HWND dialog, int32_t item, uint32_t message, void* data) {
    if (message != kMsgDialogInit) return FindDialogProc(dialog, item, message, data);
    InitObjectsOptions(dialog);
    InitTextOptions(dialog);
    return 1;
}

void ExpandPalette() {
    GetPaletteState().expanded = 1;
    host->SetWindowSize(Palette(), kWidth, kExpandedHeight);
    host->CreateEmbeddedDialog(Palette(), moduleInstance, kOptionsDialog, OptionsAreaProc, &kOptionsPanel);
    ShowTextAttributes();
    RefreshObjectsPage();
}

void CollapsePalette() {
    GetPaletteState().expanded = 0;
    host->RemovePanel(Palette(), kOptionsPanel.name);
    host->SetWindowSize(Palette(), kWidth, kHeight);
}

// The host tells of each change of the selection at once, also of those that a command makes on its way.
void RunQuietly(void (*command)()) {
    if (!host->HasActiveDocument() || !host->ValidateDialogEntries(Palette())) return;
    GetPaletteState().ignoreNextSelectionChange = 1;
    const OnExit end([] { GetPaletteState().ignoreNextSelectionChange = 0; });
    command();
}

void TakeItem(int32_t item) {
    switch (item) {
    case kOptionsToggle:
        GetPaletteState().expanded ? CollapsePalette() : ExpandPalette();
        return LayoutPalette();
    case kRelayoutItem:
        return LayoutPalette();
    case kFindButton:
        return RunQuietly(FindCommand);
    case kChangeButton:
        return RunQuietly(ChangeCommand);
    case kChangeAllButton:
        return RunQuietly(ChangeAllCommand);
    case kSelectButton:
        RunQuietly(SelectMatches);
        return FollowSelection();
    case kNextPageButton:
        RunQuietly(NextPageCommand);
        return FollowSelection();
    case kClearButton:
        return GetPaletteState().page == kTextPage ? TakeTextItem(item) : TakeObjectsItem(item);
    }
    item <= kMatchCaseBox || item >= kFindLabel ? TakeTextItem(item) : TakeObjectsItem(item);
}

void DescribeOwner(PaletteInfo& info) {
    std::strcpy(info.title, LoadResString(kTextTitle));
    info.owner = kToolCodeFind;
    info.id = kPaletteRecord;
    info.answered = 1;
}

uint8_t FindDialogProc(HWND, int32_t item, uint32_t message, void* data) {
    if (message == kMsgGetPaletteInfo)
        DescribeOwner(*static_cast<PaletteInfo*>(data));
    else if (message == kMsgDialogItemHit || message == kMsgDialogItemChanged)
        TakeItem(item);
    else if (message == kMsgDialogCellClick)
        SelectCriteria(static_cast<DialogCell*>(data)->cell);
    else if (message == kMsgDialogDrawCell)
        DrawCriteriaCell(*static_cast<DialogDrawing*>(data));
    else
        return 0;
    return 1;
}

template <PalettePage page, void (*init)(HWND)>
LRESULT PageProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        init(window);
    } else if (message == kPageActivated) {
        GetPaletteState().page = page;
        LayoutPalette();
    } else {
        return host->CallDefaultPageProc(window, message, wParam, lParam);
    }
    return 1;
}
constexpr WindowProc TextPageProc = PageProc<kTextPage, InitTextPage>;
constexpr WindowProc ObjectsPageProc = PageProc<kObjectsPage, InitObjectsPage>;

void BuildPalette(HWND frame) {
    const FindPaletteState before = GetPaletteState();
    GetPaletteState().paletteWindow = frame;
    GetPaletteState().expandOnReopen = 0;
    host->SetPaletteProc(frame, FindDialogProc);
    const HWND bar = host->CreateButtonBar(frame, &kBar, 0);
    const PageRecord text{moduleInstance, kTextDialog, TextPageProc};
    const PageRecord objects{moduleInstance, kObjectsDialog, ObjectsPageProc};
    host->AddBarButton(bar, &text, LoadResString(kTextTextTab), {}, kTabWidth);
    host->AddBarButton(bar, &objects, LoadResString(kTextObjectsTab), {}, kTabWidth);
    host->SizePaletteWindow(bar, &kBar);
    host->CreateEmbeddedDialog(frame, moduleInstance, kStripDialog, ControlStripProc, &kStripPanel);
    host->SetWindowSize(frame, kWidth, kHeight);
    if (before.expandOnReopen) ExpandPalette();
    RefreshPalette();
    host->SelectBarButton(bar, before.page == kObjectsPage ? kObjectsPage : kTextPage);
}

void ClosePalette(HWND frame) {
    host->SaveWindowState(frame, kToolCodeFind, kPaletteRecord, 0);
    FindPaletteState& state = GetPaletteState();
    state.expandOnReopen = state.expanded;
    state.expanded = state.paletteOpen = 0;
    state.paletteWindow = {};
}

LRESULT FindPaletteProc(HWND window, UINT message, WPARAM, LPARAM lParam) {
    if (message == kPaletteDescribe) {
        auto& description = *reinterpret_cast<PaletteDescription*>(lParam);
        description = {kPaletteKind, kWidth,  kHeight,           kWidth,       kHeight,
                       kWidth,       kHeight, description.title, kToolCodeFind};
        std::strcpy(description.title, LoadResString(kTextTitle));
        return 1;
    }
    if (message == kPaletteCreate) {
        BuildPalette(GetParent(window));
        return 1;
    }
    if (message == kPaletteDestroyed) ClosePalette(window);
    if (message != kPaletteDialogMessage) return 0;
    const auto& relayed = *reinterpret_cast<PaletteDialogMessage*>(lParam);
    return relayed.message == kMsgGetPaletteInfo && FindDialogProc(window, 0, relayed.message, relayed.data);
}
} // namespace

HWND OpenFindPalette(int16_t left, int16_t top, bool shows) {
    if (host->FindPaletteWindow(kToolCodeFind, 0)) return {};
    WindowState stored;
    host->LoadWindowState(kToolCodeFind, kPaletteRecord, &stored);
    const HWND window = host->CreatePaletteWindow(left, top, FindPaletteProc);
    GetPaletteState().paletteOpen = bool(window);
    if (window && (stored.visible || shows)) host->ShowPaletteWindow(window);
    return window;
}

void UpdateClearButton() {
    const TextFindSettings settings = GetTextFindSettings();
    Enable(kClearButton, GetPaletteState().page == kObjectsPage
                             ? GetCriteriaList().count >= 2
                             : settings.HasFindAttributes() || settings.HasChangeAttributes());
}

void RefreshPalette() {
    RefreshTextPage();
    RefreshObjectsPage();
    Enable(kNextPageButton, host->HasActiveDocument() && Pages().GetNextPage(Pages().GetCurrentPage()));
}

void FollowSelection() {
    FindPaletteState& state = GetPaletteState();
    if (!state.paletteOpen || state.ignoreNextSelectionChange) return;
    state.restartSearch = 1;
    if (state.useSelectedAttributes) TakeSelectedAttributes();
    RefreshPalette();
    if (HasLeftMatch()) Enable(kChangeButton, false);
}
