// The module's entry: its menu command, and following documents and selections.
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Find/Objects/Inks.h"
#include "TOOLPROJ/Find/Palette/Palette.h"
#include "TOOLPROJ/Find/TextIds.h"
#include "TOOLPROJ/kits/tools/MessageParams.h"

#include <algorithm>

namespace {
constexpr int32_t kPalettesMenuGroup = 1250, kFindCommand = 1, kFindHelp = 14040, kFindShortcut = 1777;
constexpr int16_t kOffScreen = -1000;
constexpr uint32_t kNotifications[] = {kNotifyActiveDocumentChanged, kNotifyDocumentOpened,
                                       kNotifyDocumentChecked, kNotifySelectionChanged};

ListenerRef findListener;

// Each document carries its own criteria, and a search doesn't outlast its document.
void FollowDocument() {
    GetCriteriaList();
    GetTextFindSettings();
    GetPaletteState().restartSearch = 1;
    if (GetPaletteState().paletteOpen) RefreshPalette();
}

uint8_t HandleFindNotification(ListenerRef, void*, uint32_t notification, void*) {
    if (notification == kNotifySelectionChanged)
        FollowSelection();
    else if (std::ranges::count(kNotifications, notification))
        FollowDocument();
    return 0;
}

ListenerRef CreateFindListener() {
    const ListenerRef listener = host->NewTracker(HandleFindNotification, 0);
    for (const uint32_t notification : kNotifications)
        if (listener) host->SubscribeListener(notification, listener);
    return listener;
}

void RegisterFindCommand() {
    const MenuCommandRecord record{LoadResString(kHostTextFindCommand), kToolCodeFind, kFindCommand,
                                   kFindHelp};
    if (const MenuRef command = host->CreateMenuCommand(&record))
        host->AddCommandToMenu(kPalettesMenuGroup, command);
    host->AttachAccelerators(kToolCodeFind, host->GetMainWindow(),
                             LoadAcceleratorsA(moduleInstance, MAKEINTRESOURCEA(kFindShortcut)));
}

WindowState StoredPlace() {
    WindowState state;
    host->LoadWindowState(kToolCodeFind, kPaletteRecord, &state);
    return state;
}

void RunFindCommand() {
    if (Palette())
        host->BringWindowToFront(Palette());
    else
        OpenFindPalette(StoredPlace().left, StoredPlace().top, true);
}

void ReopenPaletteAtStart() {
    if (StoredPlace().open) RunFindCommand();
}

int32_t GetFindPaletteWindow(PaletteWindowRequest& request) {
    const HWND window = OpenFindPalette(kOffScreen, kOffScreen, false);
    if (window) request = {request.id, window, 1};
    return int32_t(window.Number());
}
} // namespace

int32_t DispatchToolCall() {
    switch (currentCall->message) {
    case kMsgInstall:
        findListener = EnsurePaletteState(true) ? CreateFindListener() : ListenerRef();
        RegisterFindCommand();
        return findListener ? 0 : -1;
    case kMsgUninstall:
        for (const uint32_t notification : kNotifications)
            host->UnsubscribeListener(notification, findListener);
        ReleaseHeldAttributes();
        break;
    case kMsgAppStarted:
        ReopenPaletteAtStart();
        break;
    case kMsgRunMenuCommand:
        RunFindCommand();
        break;
    case kMsgUpdateMenuCommand:
        host->SetMenuItemEnabled(ParamsAs<MenuCommand>().item, host->HasActiveDocument());
        break;
    case kMsgShowMenuCommandHelp:
        host->ShowHelpText(LoadResString(kTextHelp), kHelpLine);
        break;
    case kMsgGetDocumentDataSize:
        MeasureCriteriaInks(ParamsAs<DocumentDataParams>());
        break;
    case kMsgWriteDocumentData:
        WriteCriteriaInks(ParamsAs<DocumentDataParams>());
        break;
    case kMsgReadDocumentData:
        ReadCriteriaInks(ParamsAs<DocumentDataParams>());
        break;
    case kMsgSwapDocumentData:
        SwapFindDocumentData(ParamsAs<DocumentDataParams>());
        return 1;
    case kMsgGetPaletteWindow:
        return GetFindPaletteWindow(ParamsAs<PaletteWindowRequest>());
    }
    return 0;
}
