#include "TOOLPROJ/kits/drafting/Tools.h"
#include "TOOLPROJ/objectpanel/Data/Data.h"
#include "TOOLPROJ/objectpanel/Styles/Styles.h"

#include <utility>

namespace objectspecs {

Palette palette;
HWND dataPage, infoPage, trapPage, stylePage;

static Status Install() {
    constexpr int32_t kOpenCommand = 4, kHelpId = 11306, kAccelerators = 3284;
    constexpr std::pair<int32_t, Text> kMenus[] = {{1112, kTextMenuCommand}, {1250, kTextPaletteCommand}};
    for (const auto& [menu, title] : kMenus) {
        const MenuCommandRecord record{LoadResString(title), kToolCode, kOpenCommand, kHelpId};
        const MenuRef command = host->CreateMenuCommand(&record);
        if (command && !host->AddCommandToMenu(menu, command)) return -1;
    }
    if (const HACCEL keys = LoadAcceleratorsA(moduleInstance, MAKEINTRESOURCEA(kAccelerators)))
        host->AttachAccelerators(kToolCode, hostGlobals->mainWindow, keys);
    for (const int32_t key : {kFillVariable, kPenVariable})
        if (!host->NewModuleVariable(kToolCode, key, 0)) return -1;
    return kNoError;
}

// A drag or an undo changes objects and leaves the selection as it is.
static void FollowChanges() {
    if (!dataPage || IsDataUpToDate() || IsEntryActive()) return;
    LoadStyles();
    for (const HWND page : {dataPage, infoPage})
        SendMessageA(page, kPaletteNotification, kNotifySelectionChanged, 0);
}

} // namespace objectspecs

int32_t DispatchToolCall() {
    using namespace objectspecs;
    switch (currentCall->message) {
    case kMsgInstall:
        return Install();
    case kMsgNumericEntry:
        TakeNumericEntry(ParamsAs<NumericEntryRecord>());
        break;
    case kMsgAppStarted:
        if (SavedWindowState().open && !OpenPalette()) break;
        if (palette.paletteWindow && !SavedWindowState().visible)
            host->HideDialogItem(palette.paletteWindow, 0);
        break;
    case kMsgAppQuitting: // a window that is being destroyed is hidden already
        SaveWindowState();
        palette.isQuitting = true;
        break;
    case kMsgRunMenuCommand:
        return int32_t(OpenPalette().Number());
    case kMsgUpdateMenuCommand:
        host->SetMenuItemEnabled(ParamsAs<MenuCommand>().item, host->HasActiveDocument());
        break;
    case kMsgShowMenuCommandHelp:
        host->ShowHelpText(LoadResString(kTextHelp), kHelpLine);
        break;
    case kMsgUpdatePalette:
        FollowChanges();
        break;
    case kMsgGetPaletteWindow:
        if (const HWND window = GetPaletteWindow(-1000, -1000)) {
            ParamsAs<PaletteWindowRequest>().window = window;
            ParamsAs<PaletteWindowRequest>().answered = 1;
            return int32_t(window.Number());
        }
        break;
    }
    return 0;
}
