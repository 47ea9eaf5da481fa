#include "TOOLPROJ/typesheet/Palette/Palette.h"

#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/typesheet/Attributes/Gather.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Palette/PageButtons.h"
#include "TOOLPROJ/typesheet/Palette/Pages.h"
#include "TOOLPROJ/typesheet/Palette/Panel.h"
#include "TOOLPROJ/typesheet/Palette/Preview.h"
#include "TOOLPROJ/typesheet/Styles/Description.h"
#include "TOOLPROJ/typesheet/Texts.h"

namespace {
constexpr int32_t kWindowId = 75;
constexpr int16_t kPanelDialog = 2006, kPageIcon = 900;
constexpr int32_t kExampleItem = 700, kDescriptionItem = 701;
constexpr int16_t kWidth = 180, kHeight = 288, kBarHeight = 196; // the host makes room for what is put in
constexpr int32_t kOffScreen = -5000;

struct PalettePlacement {
    uint8_t isOpen;
    int16_t top, left;
};
static_assert(sizeof(PalettePlacement) == 6);

struct Palette {
    HWND paletteWindow, bar, panel;
    HWND pages[kPageCount];
    ListenerRef listener;
} palette;

PalettePlacement GetPalettePlacement() {
    const void* const stored = FindPreference(kPrefPlacement, sizeof(PalettePlacement));
    return stored ? *static_cast<const PalettePlacement*>(stored) : PalettePlacement{0, 100, 100};
}

void StorePalettePlacement(const PalettePlacement& placement) {
    StorePreference(kPrefPlacement, &placement, sizeof placement);
}

void StoreIsOpen(bool isOpen) {
    PalettePlacement placement = GetPalettePlacement();
    placement.isOpen = isOpen;
    StorePalettePlacement(placement);
}

uint8_t OnPaletteNotification(ListenerRef, void*, uint32_t message, void*) {
    if (message == kMsgHandlerInit || message == kMsgHandlerDispose || !palette.panel || IsDeletingStyle())
        return 0;
    GatherCurrentAttributes();
    FillAllPages();
    ShowCurrentStyle(palette.panel);
    ShowDescription();
    return 1;
}

void ShowPage(PalettePage page) {
    GetCurrentTypeAttributes().palettePage = page;
    if (palette.panel) FollowPage(palette.panel, page);
    ShowDescription();
}

bool HandlePaletteMessage(HWND page, const PaletteDialogMessage& message) {
    if (message.message == kMsgDialogDrawItem && message.item == kExampleItem) {
        DrawTypePreview(*static_cast<const DialogDrawing*>(message.data));
        return true;
    }
    if (message.message != kMsgDialogItemHit || !TakePageItem(page, message.item)) return false;
    MarkModifiedStyle(palette.panel);
    return true;
}

template <PalettePage kPage> LRESULT PageProc(HWND page, UINT message, WPARAM, LPARAM lParam) {
    if (message == WM_INITDIALOG) {
        DeclarePageItems(page, kPage);
        if (kPage == kStylesPage) {
            host->AddUserItem(page, kExampleItem);
            host->AddTextItem(page, kDescriptionItem);
        }
        FillPalettePage(GetCurrentTypeAttributes(), page, kPage);
    }
    if (message == kPageActivated) ShowPage(kPage);
    return message == kPaletteDialogMessage &&
           HandlePaletteMessage(page, *reinterpret_cast<const PaletteDialogMessage*>(lParam));
}

constexpr struct {
    TextNumber label;
    int16_t dialog;
    WindowProc procedure;
    bool hasIcon;
    int32_t width, metricWidth;
} kPages[kPageCount] = {
    {kTextCharacterPage, 2003, PageProc<kCharacterPage>, false, 61, 64},
    {kTextParagraphPage, 2005, PageProc<kParagraphPage>, false, 63, 65},
    {kTextIndentPage, 2004, PageProc<kIndentPage>, true, 47, 62},
    {kTextHyphensPage, 2000, PageProc<kHyphensPage>, true, 61, 68},
    {kTextSpacingPage, 2055, PageProc<kSpacingPage>, true, 60, 67},
    {kTextStylesPage, 2002, PageProc<kStylesPage>, false, 50, 56},
};

bool Build(HWND container) {
    GatherCurrentAttributes();
    const RECT place{0, 0, kWidth, kBarHeight};
    palette.bar = host->CreateButtonBar(container, &place, 0);
    if (!palette.bar) return false;
    CreatePaletteFonts();
    SendMessageA(palette.bar, kBarSetDrawProc, 0, reinterpret_cast<LPARAM>(DrawPaletteTab));
    const HICON icon = LoadIconA(moduleInstance, MAKEINTRESOURCEA(kPageIcon));
    for (int i = 0; i < kPageCount; i++) {
        const auto& page = kPages[i];
        const PageRecord record{moduleInstance, page.dialog, page.procedure};
        palette.pages[i] =
            host->AddBarButton(palette.bar, &record, LoadResString(page.label), page.hasIcon ? icon : HICON(),
                               hostGlobals->measureSystem == 1 ? page.metricWidth : page.width);
    }
    const PanelRecord panel{"SAVAPPDLG", 10, 0, 0};
    palette.panel =
        host->CreateEmbeddedDialog(container, moduleInstance, kPanelDialog, StylePanelProc, &panel);
    ShowPage(kCharacterPage);
    StoreIsOpen(true);
    return true;
}

void TearDown(HWND container) {
    RECT place;
    GetWindowRect(container, &place);
    if (!typeModule.isQuitting) {
        StorePalettePlacement({0, int16_t(place.top), int16_t(place.left)});
        ShowWindow(container, SW_HIDE); // so that the next run leaves it closed
        host->SaveWindowState(container, kToolCodeTypesheet, kWindowId, 0);
    }
    DeletePaletteFonts();
    if (palette.listener) host->DisposeListener(palette.listener);
    palette = {};
}

LRESULT TypePaletteProc(HWND window, UINT message, WPARAM, LPARAM lParam) {
    constexpr int16_t kPlainPalette = 49;
    if (message == kPaletteDescribe) {
        auto& description = *reinterpret_cast<PaletteDescription*>(lParam);
        description = {kPlainPalette,     kWidth, kHeight, kWidth,
                       kHeight,           kWidth, kHeight, description.title,
                       kToolCodeTypesheet};
        return LoadStringA(moduleInstance, kTextPaletteTitle, description.title, sizeof(PascalString)) > 0;
    }
    if (message == kPaletteCreate) return Build(GetParent(window));
    if (message == kPaletteDestroyed) TearDown(window);
    const auto* const asked = reinterpret_cast<const PaletteDialogMessage*>(lParam);
    if (message == kPaletteDialogMessage && asked->message == kMsgGetPaletteInfo) {
        auto& info = *static_cast<PaletteInfo*>(asked->data) = {{}, kToolCodeTypesheet, 1, 1};
        LoadStringA(moduleInstance, kTextPaletteTitle, info.title, sizeof info.title);
    }
    return message == kPaletteDestroyed;
}

void MakePalette(int32_t left, int32_t top) {
    palette.paletteWindow = host->CreatePaletteWindow(left, top, TypePaletteProc);
    palette.listener = NewCallbackListener(OnPaletteNotification);
    for (const uint32_t notification : {kNotifySelectionChanged, kNotifyTextStyleApplied,
                                        kNotifyActiveDocumentChanged, kNotifyDocumentSetupChanged})
        host->SubscribeListener(notification, palette.listener);
}

WindowState StoredState() {
    const PalettePlacement placement = GetPalettePlacement();
    WindowState state{.left = placement.left, .top = placement.top};
    host->LoadWindowState(kToolCodeTypesheet, kWindowId, &state);
    return state;
}
} // namespace

void InstallTypePalette() {
    palette = {};
    if (!FindPreference(kPrefPlacement, sizeof(PalettePlacement))) StorePalettePlacement({0, 50, 300});
}

void OpenTypePalette() {
    if (!palette.paletteWindow) MakePalette(StoredState().left, StoredState().top);
    if (!palette.paletteWindow) return;
    host->BringWindowToFront(palette.paletteWindow);
    if (host->IsWindowShown(palette.paletteWindow)) return;
    host->ShowPaletteWindow(palette.paletteWindow);
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
}

void CloseTypePalette() {
    if (palette.paletteWindow) DestroyWindow(palette.paletteWindow);
}

void ProvideTypePalette(PaletteWindowRequest& request) {
    if (!palette.paletteWindow) MakePalette(kOffScreen, kOffScreen);
    request.answered = bool(palette.paletteWindow);
    if (!request.answered) return;
    request.window = palette.paletteWindow;
    host->SendNotification(kNotifyTextStyleApplied, nullptr);
}

void RestoreTypePalette() {
    if (const WindowState state = StoredState(); state.open && state.visible) OpenTypePalette();
}

void SaveTypePaletteState() {
    StoreIsOpen(false);
    if (palette.paletteWindow) host->SaveWindowState(palette.paletteWindow, kToolCodeTypesheet, kWindowId, 0);
}

bool HasUnappliedEntries() {
    const TypeAttributes& attributes = GetCurrentTypeAttributes();
    return palette.panel &&
           (attributes.charChanged || attributes.HasParagraphChanges() || attributes.styleChanged);
}

void FillAllPages() {
    for (int16_t i = 0; i < kPageCount; i++)
        if (palette.pages[i]) FillPalettePage(GetCurrentTypeAttributes(), palette.pages[i], PalettePage(i));
}

void ShowDescription() {
    const HWND page = palette.pages[kStylesPage];
    if (!page || GetCurrentTypeAttributes().palettePage != kStylesPage) return;
    const std::string text =
        hostGlobals->currentView ? DescribeTypeAttributes(GetCurrentTypeAttributes()) : "";
    host->SetDialogItemText(page, kDescriptionItem, text.c_str());
    host->InvalidateDialogItem(page, kExampleItem);
}

bool ValidateShownPage() {
    return host->ValidateDialogEntries(host->GetBarCurrentPage(palette.bar));
}
