#include "Platform/Host/Palettes/MainWindow.h"

#include "Platform/Host/Tables.h"
#include "Platform/Windows/User.h"

static constexpr char kMainWindowClass[] = "OrvaneMainWindow";

void OpenMainWindow() {
    WNDCLASSA windowClass{};
    if (!GetClassInfoA({}, kMainWindowClass, &windowClass)) {
        windowClass.lpfnWndProc = DefWindowProcA;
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
