#include "Platform/Host/Desk/Frame/Frame.h"

#include "Platform/Host/Desk/Frame/Parts.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>

namespace {
void GrowAround(const std::vector<HWND>& windows) {
    const HWND window = hostGlobals->mainWindow;
    const RECT place = PlaceOf(window), room = Workspace();
    int right = place.right,
        bottom = std::max<int>(place.bottom, room.top + ToolboxHeight() + kStatusLineHeight);
    for (const HWND other : windows) {
        const RECT needed = PlaceOf(other);
        right = std::max<int>(right, needed.right + kSpace);
        bottom = std::max<int>(bottom, needed.bottom + kSpace + kStatusLineHeight);
    }
    SetWindowPos(window, {}, 0, 0, right - place.left, bottom - place.top,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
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
