#include "Platform/Host/Desk/Palettes/MainWindow.h"

#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

static constexpr char kMainWindowClass[] = "OrvaneMainWindow";

// It shows nothing of its own, and making its pixels would take a tenth of a small conversion's time.
static LRESULT MainWindowProc(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isPainting = message == WM_PAINT || message == WM_NCPAINT;
    return isPainting ? 0 : DefWindowProcA(window, message, wParam, lParam);
}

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
