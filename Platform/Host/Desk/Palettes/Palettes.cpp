// Palettes as windows.
#include "Platform/Host/Desk/Palettes/Palettes.h"

#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

namespace {
// A palette tells itself who it is. A frame has told its owner before, and needn't have more than one
// palette.
bool IsPaletteOf(HWND window, OwnerCode owner, int32_t id) {
    PaletteInfo info{};
    if (const OwnerCode known = OwnerOfFrame(window)) {
        PaletteDialogMessage question{kMsgGetPaletteInfo, &info, 0};
        SendMessageA(window, kPaletteDialogMessage, 0, reinterpret_cast<LPARAM>(&question));
        return known == owner && (id == 0 || !info.answered || info.id == id);
    }
    SendDialogMessage(window, 0, kMsgGetPaletteInfo, &info);
    return info.answered && info.owner == owner && (id == 0 || info.id == id);
}

HWND FindPaletteWindow(OwnerCode owner, int32_t id) {
    for (HWND window = GetWindow(hostGlobals->mainWindow, GW_HWNDFIRST); window;
         window = GetWindow(window, GW_HWNDNEXT))
        if (IsPaletteOf(window, owner, id)) return window;
    return {};
}
} // namespace

void ShowPaletteWindow(HWND window) {
    ShowWindow(window, SW_SHOWNA);
}

void BuildPalettes(HostProcs& procs) {
    procs.ShowPaletteWindow = ShowPaletteWindow;
    procs.BringWindowToFront = [](HWND window) { BringWindowToTop(window); };
    procs.IsWindowShown = [](HWND window) { return IsWindowVisible(window) != 0; };
    procs.FindPaletteWindow = FindPaletteWindow;
    BuildPaletteFrames(procs);
    BuildFillPalettes(procs);
    BuildPickers(procs);
    hostGlobals->paletteBrush = GetSysColorBrush(COLOR_BTNFACE);
    hostGlobals->palettePen = HPEN(GetStockObject(NULL_PEN));
}
