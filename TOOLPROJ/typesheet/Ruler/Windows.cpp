#include "TOOLPROJ/typesheet/Ruler/Windows.h"

#include "Core/API/DocumentWindow.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/typesheet/Bar/Bar.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
constexpr WORD kBarDialog = 9998, kVerticalDialog = 3003;
constexpr int kBarHeight = 36, kVerticalWidth = 16; // pixels

// Which rulers to toggle; a document stores those that it shows.
constexpr int32_t kBar = 1, kVertical = 2;

struct Rulers {
    std::map<int32_t, RulerWindows> ofDocuments;
    int32_t pendingRulerFlags = 0; // of a document that was read, until it has a window
    int16_t newTabKind = kTabLeft;
} rulers;

int32_t DocumentKey() {
    return hostGlobals->currentDocument ? hostGlobals->currentDocument->document.value : 0;
}

int32_t ShownRulers() {
    const RulerWindows* const windows = GetRulerWindows();
    return !windows ? 0 : windows->verticalShown ? kBar | kVertical : windows->barShown ? kBar : 0;
}

// Where the children of the document's window stand while it shows text rulers. Vertical text is read from
// the right, so that its ruler stands there, and takes the host's own along.
void LayOutDocumentWindow(const RulerWindows& shown) {
    const HWND window = host->GetDocumentWindow();
    RECT client;
    GetClientRect(window, &client);
    const int scrollBar = GetSystemMetrics(SM_CXVSCROLL), width = client.right - scrollBar,
              height = client.bottom - GetSystemMetrics(SM_CYHSCROLL);
    const int own = hostGlobals->currentDocument->rulersVisible ? kRulerThickness : 0,
              bar = shown.barShown ? kBarHeight : 0, vertical = shown.verticalShown ? kVerticalWidth : 0;
    const int top = own + bar;
    const auto place = [&](int item, int x, int y, int itemWidth, int itemHeight) {
        MoveWindow(GetDlgItem(window, item), x, y, itemWidth, itemHeight, TRUE);
    };
    place(kViewItem, vertical ? 0 : own, top, width - own - vertical, height - top);
    place(kVerticalRulerItem, vertical ? width - own - vertical - 1 : 0, bar, own + vertical, height - bar);
    place(kHorizontalRulerItem, 0, 0, client.right, top);
    place(kScrollBarItem, width, top, scrollBar, height - top);
    InvalidateRect(GetDlgItem(window, kHorizontalRulerItem), nullptr, TRUE); // its scale follows the view

    if (shown.barWindow) MoveWindow(shown.barWindow, 0, 0, client.right, kBarHeight, TRUE);
    if (shown.verticalWindow) MoveWindow(shown.verticalWindow, own, 0, vertical, height - own, TRUE);
}

// Makes the ruler's window when there is none; answers whether it is shown.
bool Show(HWND& ruler, WORD dialog, int32_t parent, DLGPROC procedure) {
    if (!ruler) {
        SelectRulerMarker(0);
        ruler = CreateDialogParamA(moduleInstance, MAKEINTRESOURCEA(dialog),
                                   GetDlgItem(host->GetDocumentWindow(), parent), procedure, 0);
    }
    if (ruler) host->ShowDialogItem(ruler, 0);
    return bool(ruler);
}

void ToggleVerticalRuler(RulerWindows& windows) {
    if (windows.verticalShown) host->HideDialogItem(windows.verticalWindow, 0);
    windows.verticalShown = !windows.verticalShown && Show(windows.verticalWindow, kVerticalDialog,
                                                           kVerticalRulerItem, VerticalRulerProc);
}

void ToggleBar(RulerWindows& windows) {
    if (windows.verticalShown) ToggleVerticalRuler(windows);
    if (windows.barShown) host->HideDialogItem(windows.barWindow, 0);
    windows.barShown =
        !windows.barShown && Show(windows.barWindow, kBarDialog, kHorizontalRulerItem, RulerBarProc);
}

void ToggleTextRulers(int32_t which) {
    if (!host->GetDocumentWindow()) return;
    // With it the host asks for the module's data when it saves the document.
    if (!host->GetDocResource(kToolCodeTypesheet, 0)) host->NewDocResource(kToolCodeTypesheet, 0);
    RulerWindows& windows = rulers.ofDocuments[DocumentKey()];
    if (which & kBar) ToggleBar(windows);
    if (which & kVertical) ToggleVerticalRuler(windows);
    LayOutDocumentWindow(windows);
}

void ReopenTextRulers() {
    if (!rulers.pendingRulerFlags || !host->GetDocumentWindow()) return;
    const int32_t wanted = std::exchange(rulers.pendingRulerFlags, 0);
    if (!host->GetDocResource(kToolCodeTypesheet, 0) || ShownRulers()) return;
    if (!hostGlobals->currentDocument->rulersVisible) host->ShowDocumentRulers(1);
    ToggleTextRulers(wanted);
}

uint8_t OnRulerDocumentNotice(ListenerRef, void*, uint32_t message, void* params) {
    if (message == kNotifyDocumentClosing) return rulers.ofDocuments.erase(DocumentKey()), 1;
    if (message != kNotifyDocumentOpened && message != kNotifyDocumentRulersShown) return 0;
    if (hostGlobals->suppressModuleUpdates) return 1;
    if (message == kNotifyDocumentOpened)
        ReopenTextRulers();
    else if (!*static_cast<const uint8_t*>(params) && ShownRulers())
        ToggleTextRulers(kBar);
    return 1;
}

void SuspendRulers(RulerWindows& windows, bool bringsBack) {
    if (!bringsBack) {
        windows.barSuspended = windows.barShown;
        windows.verticalSuspended = windows.verticalShown;
    }
    if (windows.barSuspended && windows.barShown != bringsBack)
        ToggleTextRulers(bringsBack && windows.verticalSuspended ? kBar | kVertical : kBar);
}

// The host has just placed the children, and doesn't know on which side a text ruler stands.
int32_t ResizeTextRulers() {
    if (!ShownRulers()) return 0;
    LayOutDocumentWindow(*GetRulerWindows());
    return 1;
}

int32_t GiveInsets(const DocumentInsetsParams& insets) {
    *insets.top = ShownRulers() ? kBarHeight : 0;
    if (ShownRulers() & kVertical) *insets.left = kVerticalWidth;
    return 1;
}

void TakeDocumentData(uint32_t message, DocumentDataParams& data) {
    const int32_t shown = ShownRulers();
    int32_t& pending = rulers.pendingRulerFlags;
    if (message == kMsgGetDocumentDataSize) return void(data.size = sizeof shown);
    if (message == kMsgSwapDocumentData && data.resource != host->GetDocResource(kToolCodeTypesheet, 0))
        return;
    Status status = kNoError;
    if (message == kMsgWriteDocumentData) status = host->WriteStreamBytes(data.stream, &shown, sizeof shown);
    if (message == kMsgReadDocumentData)
        status = host->ReadStreamBytes(data.stream, &(pending = 0), sizeof pending);
    if (message == kMsgSwapDocumentData) host->SwapLongBytes(&pending);
    data.answered = 1;
    data.succeeded = status == kNoError;
}
} // namespace

RulerWindows* GetRulerWindows() {
    const auto found = rulers.ofDocuments.find(DocumentKey());
    return found == rulers.ofDocuments.end() ? nullptr : &found->second;
}

void InstallTextRulers() {
    rulers = {};
    ResetRulerBars();
    const ListenerRef listener = NewCallbackListener(OnRulerDocumentNotice);
    for (const uint32_t notification :
         {kNotifyDocumentClosing, kNotifyDocumentRulersShown, kNotifyDocumentOpened})
        if (listener) host->SubscribeListener(notification, listener);
}

void DestroyTextRulers() {
    for (const auto& [document, windows] : std::exchange(rulers.ofDocuments, {}))
        for (const HWND window : {windows.barWindow, windows.verticalWindow})
            if (IsWindow(window)) DestroyWindow(window);
}

// The vertical ruler is never shown without the bar.
void RunRulerCommand(int32_t command) {
    if (hostGlobals->suppressModuleUpdates || !host->HasActiveDocument()) return;
    if (!hostGlobals->currentDocument->rulersVisible) host->ShowDocumentRulers(1);
    if (command == kCommandRuler)
        ToggleTextRulers(kBar);
    else if (hostGlobals->doubleByteSystem)
        ToggleTextRulers(ShownRulers() ? kVertical : kBar | kVertical);
}

// The item keeps the shortcut that it shows.
void UpdateRulerMenuItem(MenuRef item, int32_t command) {
    const bool isBar = command == kCommandRuler, isShown = ShownRulers() & (isBar ? kBar : kVertical);
    char present[256] = {};
    host->GetMenuItemText(item, present, sizeof present);
    const std::string shown = present;
    const std::string wanted =
        LoadResString((isBar ? kTextShowRuler : kTextShowVerticalRuler) + isShown).GetResString();
    const std::string shortcut = shown.substr(std::min(shown.find('\t'), shown.size()));
    host->SetMenuItemText(item, (wanted.substr(0, wanted.find('\t')) + shortcut).c_str());
}

int32_t TakeRulerMessage(uint32_t message, void* params) {
    RulerWindows* const windows = GetRulerWindows();
    if (message == kMsgGetRulerState && windows)
        *static_cast<RulerState*>(params) = {windows->barShown, windows->verticalShown, windows->barSuspended,
                                             windows->verticalSuspended};
    if (message == kMsgSuspendRulers && windows) SuspendRulers(*windows, params);
    if (hostGlobals->suppressModuleUpdates) return 0;
    switch (message) {
    case kMsgGetDocumentInsets:
        return GiveInsets(*static_cast<const DocumentInsetsParams*>(params));
    case kMsgDocumentViewResized:
        return ResizeTextRulers();
    case kMsgGetDocumentDataSize:
    case kMsgWriteDocumentData:
    case kMsgReadDocumentData:
    case kMsgSwapDocumentData:
        TakeDocumentData(message, *static_cast<DocumentDataParams*>(params));
    }
    return 0;
}

int32_t SelectedMarker() {
    return GetRulerWindows() ? GetRulerWindows()->selectedMarker : 0;
}

void SelectRulerMarker(int32_t marker) {
    if (GetRulerWindows()) GetRulerWindows()->selectedMarker = marker;
}

int16_t& NewTabKind() {
    return rulers.newTabKind;
}
