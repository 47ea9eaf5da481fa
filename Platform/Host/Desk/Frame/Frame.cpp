#include "Platform/Host/Desk/Frame/Frame.h"

#include "Platform/Host/Desk/Frame/Parts.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>

namespace {
struct MainWindowSize {
    SIZE usual{}, grown{};
};

// The window goes back to its usual size when what it had grown for is gone.
void GrowAround(const std::vector<HWND>& windows) {
    const HWND window = hostGlobals->mainWindow;
    const RECT place = PlaceOf(window), room = Workspace();
    auto& [usual, grown] = State<MainWindowSize>();
    const SIZE now{place.right - place.left, place.bottom - place.top};
    if (now.cx != grown.cx || now.cy != grown.cy) usual = now;
    grown = {usual.cx, std::max<LONG>(usual.cy, room.top - place.top + ToolboxHeight() + kStatusLineHeight)};
    for (const HWND other : windows) {
        const RECT needed = PlaceOf(other);
        grown.cx = std::max<LONG>(grown.cx, needed.right + kSpace - place.left);
        grown.cy = std::max<LONG>(grown.cy, needed.bottom + kSpace + kStatusLineHeight - place.top);
    }
    SetWindowPos(window, {}, 0, 0, grown.cx, grown.cy, SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void DrawInside() {
    const HWND window = hostGlobals->mainWindow;
    RECT area;
    GetClientRect(window, &area);
    const HDC context = GetDC(window);
    FillRect(context, &area, GetSysColorBrush(COLOR_APPWORKSPACE));
    const int bottom = area.bottom - kStatusLineHeight;
    DrawToolbox(context, {0, 0, kToolboxWidth, bottom});
    DrawStatusLine(context, {0, bottom, area.right, area.bottom});
    ReleaseDC(window, context);
}
} // namespace

bool SaveMainWindowPicture(const char* path) {
    const std::vector<HWND> windows = WindowsInFront();
    ShowMenuBar();
    GrowAround(windows);
    DefWindowProcA(hostGlobals->mainWindow, WM_NCPAINT, 1, 0);
    DrawInside();
    return SaveScreenPicture(hostGlobals->mainWindow, windows, path);
}
