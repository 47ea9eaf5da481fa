#include "Platform/Host/Dialogs/DialogWindow.h"
#include "Platform/Host/Input/Tracking.h"
#include "Platform/Host/State.h"
#include "Platform/Host/Tables.h"
#include "Platform/Windows/User.h"

#include <chrono>

namespace {
double GetTimeSeconds() {
    using namespace std::chrono;
    return duration<double>(steady_clock::now().time_since_epoch()).count();
}

bool IsDown(int key) {
    return GetAsyncKeyState(key) < 0;
}

void GetMousePosition(ShortPoint* screenPoint) {
    POINT point;
    GetCursorPos(&point);
    *screenPoint = {int16_t(point.y), int16_t(point.x)};
}

void GetMouseViewPoint(ShortPoint* viewPoint) {
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(hostGlobals->mainWindow, &point);
    *viewPoint = {int16_t(point.y), int16_t(point.x)};
}

bool DetectDrag(const ShortPoint* screenPoint) {
    const int slack = GetSystemMetrics(SM_CXDOUBLECLK);
    while (host->IsMouseStillDown()) {
        ShortPoint now;
        host->GetMousePosition(&now);
        if (std::abs(now.h - screenPoint->h) > slack || std::abs(now.v - screenPoint->v) > slack) return true;
    }
    return false;
}

bool IsSecondClick(const ShortPoint* point, const ShortRect* bounds) {
    return point->h >= bounds->left && point->h <= bounds->right && point->v >= bounds->top &&
           point->v <= bounds->bottom;
}
} // namespace

void BuildInput(HostProcs& procs) {
    procs.GetTimeSeconds = GetTimeSeconds;
    procs.GetModifierKeys = ModifiersNow;
    procs.IsConstrainKeyDown = [] { return IsDown(VK_SHIFT); };
    procs.IsOptionKeyDown = [] { return IsDown(VK_MENU); };
    procs.IsControlKeyDown = [] { return IsDown(VK_CONTROL); };
    procs.IsMouseStillDown = [] { return IsDown(VK_LBUTTON); };
    procs.IsMouseButtonDown = [] { return IsDown(VK_LBUTTON); };
    procs.GetMousePosition = GetMousePosition;
    procs.GetMouseViewPoint = GetMouseViewPoint;
    procs.DetectDrag = DetectDrag;
    procs.IsSecondClick = IsSecondClick;
    procs.IsPressureAvailable = [] { return false; };
    BuildTracking(procs);
}
