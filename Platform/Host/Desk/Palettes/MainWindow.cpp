#include "Platform/Host/Desk/Palettes/MainWindow.h"

#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <optional>

static constexpr char kMainWindowClass[] = "OrvaneMainWindow";

namespace {
// While a menu is open the status line has the help of the item under the pointer.
struct MenuHelpLine {
    std::optional<StatusLineStays> before;
};

void ShowHelpOfMenuItem(UINT number, UINT flags) {
    constexpr UINT kMenuHasClosed = 0xFFFF;
    std::optional<StatusLineStays>& before = State<MenuHelpLine>().before;
    if (flags == kMenuHasClosed) return before.reset();
    if (!before) before.emplace();
    const MenuRef item = flags & MF_POPUP ? MenuRef() : FindMenuByNumber(number);
    ShowHelpText(item ? MenuHelp(item).c_str() : "", 1);
    for (const int32_t area : {2, 3}) ShowHelpText("", area);
}

// Making its pixels would take a tenth of a small conversion's time, so it is drawn when somebody looks.
LRESULT MainWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    if (message == WM_MENUSELECT) ShowHelpOfMenuItem(LOWORD(wParam), HIWORD(wParam));
    const bool isPainting = message == WM_PAINT || message == WM_NCPAINT;
    const bool isClosing = message == WM_CLOSE; // which is up to the program around the application
    return isPainting || isClosing ? 0 : DefWindowProcA(window, message, wParam, lParam);
}
} // namespace

void OpenMainWindow() {
    WNDCLASSA windowClass{};
    if (!GetClassInfoA({}, kMainWindowClass, &windowClass)) {
        windowClass.lpfnWndProc = MainWindowProc;
        windowClass.hCursor = LoadCursorA({}, IDC_ARROW);
        windowClass.hbrBackground = HBRUSH(COLOR_APPWORKSPACE + 1);
        windowClass.lpszClassName = kMainWindowClass;
        RegisterClassA(&windowClass);
    }
    hostGlobals->mainWindow = CreateWindowExA(0, kMainWindowClass, "Orvane", WS_OVERLAPPEDWINDOW | WS_VISIBLE,
                                              0, 0, 1024, 768, {}, {}, {}, nullptr);
}

void CloseMainWindow() {
    DestroyWindow(hostGlobals->mainWindow);
    hostGlobals->mainWindow = {};
}
