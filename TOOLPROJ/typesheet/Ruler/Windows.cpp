#include "TOOLPROJ/typesheet/Ruler/Windows.h"

#include "Platform/Windows/User.h"
#include "TOOLPROJ/typesheet/Bar/Bar.h"
#include "TOOLPROJ/typesheet/Module.h"
#include "TOOLPROJ/typesheet/Texts.h"

#include <algorithm>
#include <map>
#include <utility>

namespace {
constexpr WORD kBarDialog = 9998, kVerticalDialog = 3003;
constexpr int kBarHeight = 36, kVerticalWidth = 16, kOwnRulers = 16; // pixels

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

// The document window without its scroll bars.
struct Room {
    const HWND window = host->GetDocumentWindow();
    const int scrollBar = GetSystemMetrics(SM_CXVSCROLL);
    const int own = hostGlobals->currentDocument->rulersVisible ? kOwnRulers : 0;
    int width, height;

    Room() {
        RECT client;
        GetClientRect(window, &client);
        width = client.right - scrollBar;
        height = client.bottom - GetSystemMetrics(SM_CYHSCROLL);
    }

    void Place(int32_t item, int left, int top, int itemWidth, int itemHeight) const {
        MoveWindow(GetDlgItem(window, item), left, top, itemWidth, itemHeight, TRUE);
    }

    void LayOutWithBar(int bar) const {
        Place(kViewItem, own, own + bar, width - own, height - own - bar);
        Place(kVerticalRulerItem, 0, bar, own, height - bar);
        Place(kHorizontalRulerItem, 0, 0, width + scrollBar, own + bar);
        Place(kScrollBarItem, width, own + bar, scrollBar, height - bar - own);
    }

    // Vertical text is read from the right, so that its ruler stands there.
    void LayOutWithVerticalRuler(const RulerWindows& windows) const {
        const int bar = windows.barShown ? kBarHeight : 0,
                  vertical = windows.verticalShown ? kVerticalWidth : 0;
        Place(kViewItem, vertical ? 0 : own, bar + own, width - vertical - own, height - bar - own);
        Place(kVerticalRulerItem, vertical ? width - own - vertical - 1 : 0, bar, own + vertical,
              height - bar);
        Place(kHorizontalRulerItem, 0, 0, width + own, bar + own);
        InvalidateRect(GetDlgItem(window, kHorizontalRulerItem), nullptr, TRUE);
        if (windows.verticalWindow) MoveWindow(windows.verticalWindow, own, 0, vertical, height - own, TRUE);
    }

    // Makes the window when there is none; answers whether it is shown.
    bool Show(HWND& ruler, WORD dialog, int32_t parent, DLGPROC procedure) const {
        if (!ruler) {
            SelectRulerMarker(0);
            ruler = CreateDialogParamA(moduleInstance, MAKEINTRESOURCEA(dialog), GetDlgItem(window, parent),
                                       procedure, 0);
        }
        if (ruler) host->ShowDialogItem(ruler, 0);
        return bool(ruler);
    }
};

void SizeRulerBar(HWND bar, int width) {
    MoveWindow(bar, 0, 0, width + GetSystemMetrics(SM_CXVSCROLL), kBarHeight, TRUE);
}

void ToggleVerticalRuler(RulerWindows& windows, const Room& room) {
    if (windows.verticalShown) host->HideDialogItem(windows.verticalWindow, 0);
    windows.verticalShown = !windows.verticalShown && room.Show(windows.verticalWindow, kVerticalDialog,
                                                                kVerticalRulerItem, VerticalRulerProc);
    room.LayOutWithVerticalRuler(windows);
}

void ToggleBar(RulerWindows& windows, const Room& room) {
    if (windows.verticalShown) ToggleVerticalRuler(windows, room);
    if (windows.barShown) host->HideDialogItem(windows.barWindow, 0);
    windows.barShown =
        !windows.barShown && room.Show(windows.barWindow, kBarDialog, kHorizontalRulerItem, RulerBarProc);
    room.LayOutWithBar(windows.barShown ? kBarHeight : 0);
    if (windows.barWindow) SizeRulerBar(windows.barWindow, room.width);
}

void ToggleTextRulers(int32_t which) {
    if (!host->GetDocumentWindow()) return;
    // With it the host asks for the module's data when it saves the document.
    if (!host->GetDocResource(kToolCodeTypesheet, 0)) host->NewDocResource(kToolCodeTypesheet, 0);
    RulerWindows& windows = rulers.ofDocuments[DocumentKey()];
    const Room room;
    if (which & kBar) ToggleBar(windows, room);
    if (which & kVertical) ToggleVerticalRuler(windows, room);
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

int32_t ResizeTextRulers(const ViewSizeParams& size) {
    const RulerWindows* const windows = GetRulerWindows();
    if (!windows || !windows->barWindow) return 0;
    SizeRulerBar(windows->barWindow, size.width);
    if (windows->verticalWindow)
        MoveWindow(windows->verticalWindow, kOwnRulers, 0, kVerticalWidth - 1, size.height, TRUE);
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
        return ResizeTextRulers(*static_cast<const ViewSizeParams*>(params));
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
