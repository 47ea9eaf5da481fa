// The module's start and end, its command, and who serves its other messages.
#include "Core/API/ObjectMessages.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/Extrude/Module.h"
#include "TOOLPROJ/Extrude/Palette/Palette.h"
#include "TOOLPROJ/Extrude/Record/Messages.h"
#include "TOOLPROJ/Extrude/Sessions/EditSession.h"

#include <new>

namespace extrude {
ExtrudeModuleState moduleState;

namespace {
constexpr int32_t kPrivateDataSize = 392;
constexpr int32_t kCommand = 10001, kCommandHelp = 11510, kMenuGroup = 1185, kShortcuts = 1502;
constexpr int16_t kOffScreen = -1000;
constexpr uint32_t kFollowed[] = {kNotifyDocumentStateChanged, kNotifyActiveDocumentChanged,
                                  kNotifyDocumentChecked};

uint8_t ExtrudeNotificationHandler(ListenerRef, void*, uint32_t message, void*) {
    for (const uint32_t followed : kFollowed)
        if (message == followed) RefreshExtrudePalette(true);
    return 0;
}

void RegisterExtrudeListener() {
    moduleState.listener = host->NewTracker(ExtrudeNotificationHandler, 0);
    if (!moduleState.listener) return;
    for (const uint32_t followed : kFollowed) host->SubscribeListener(followed, moduleState.listener);
}

void DoInitTool() {
    moduleState = {};
    host->ResizeToolData(toolIndex, kPrivateDataSize);
    const MenuCommandRecord record{LoadResString(kTextMenuTitle), kToolCodeExtrude, kCommand, kCommandHelp};
    const MenuRef command = host->CreateMenuCommand(&record);
    if (command && host->AddCommandToMenu(kMenuGroup, command))
        host->AttachAccelerators(kToolCodeExtrude, hostGlobals->mainWindow,
                                 LoadAcceleratorsA(moduleInstance, MAKEINTRESOURCEA(kShortcuts)));
    for (const ModuleVariable key : {kEditSessionVariable, kSweepIsOpenVariable})
        host->NewModuleVariable(kToolCodeExtrude, key, 0);
    RegisterExtrudeListener();
}

void Uninstall() {
    if (moduleState.paletteWindow) DestroyWindow(moduleState.paletteWindow);
    if (moduleState.listener) host->DisposeListener(moduleState.listener);
    moduleState = {};
}

void OpenPaletteAsItWas(bool isAskedFor) {
    WindowState state;
    host->LoadWindowState(kToolCodeExtrude, kWindowStateId, &state);
    if (isAskedFor || state.open)
        OpenExtrudePalette(state.left, state.top, isAskedFor || state.visible, state.value);
}
} // namespace
} // namespace extrude

int32_t DispatchToolCall() try {
    using namespace extrude;
    void* const params = currentCall->params;
    switch (const uint32_t message = currentCall->message) {
    case kMsgInstall:
        DoInitTool();
        break;
    case kMsgUninstall:
        Uninstall();
        break;
    case kMsgAppStarted:
    case kMsgRunMenuCommand:
        OpenPaletteAsItWas(message == kMsgRunMenuCommand);
        break;
    case kMsgUpdatePalette: // also after what leaves the selection as it is, such as locking or an undo
        RefreshExtrudePalette(false);
        break;
    case kMsgUpdateMenuCommand:
        host->SetMenuItemEnabled(As<MenuCommand>(params).item, host->HasActiveDocument());
        break;
    case kMsgShowMenuCommandHelp:
        host->ShowHelpText(LoadResString(kTextMenuHelp), kHelpLine);
        break;
    case kMsgGetPaletteWindow:
        if (!moduleState.paletteWindow) OpenExtrudePalette(kOffScreen, kOffScreen, false, false);
        As<PaletteWindowRequest>(params).window = moduleState.paletteWindow;
        As<PaletteWindowRequest>(params).answered = bool(moduleState.paletteWindow);
        break;
    case kMsgEditObject:
    case kMsgEditObjectAlt:
        EnterEditSessionWithUndo(As<EditObjectParams>(params).object);
        break;
    default:
        return ServeObjectMessage(message, params);
    }
    return 0;
} catch (const std::bad_alloc&) {
    return 0;
}
