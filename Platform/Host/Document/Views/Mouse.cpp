// The mouse and the keys that go with it, as they are now.
#include "Platform/Host/Document/Views/Procs.h"
#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Document/Views/ViewPress.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Kernel/Clock.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

static double GetTimeSeconds() {
    return double(kernel::ReadClock()) / 1000;
}

static bool IsDown(int key) {
    return GetAsyncKeyState(key) < 0;
}

static int16_t GetModifierKeys() {
    return int16_t((IsDown(VK_SHIFT) ? kConstrainKey : 0) | (IsDown(VK_CONTROL) ? kControlKey : 0) |
                   (IsDown(VK_MENU) ? kOptionKey : 0));
}

// A press that waits behind the release belongs to the next click.
bool IsMouseStillDown() {
    if (IsDragGivenUp()) return false;
    if (person::IsPressed(VK_LBUTTON)) {
        ViewPress* const press = PressUnderWay();
        return IsDown(VK_LBUTTON) && (!press || press->GoesOn(IsDown(VK_ESCAPE)));
    }
    person::NoteWaiting();
    return false;
}

static void GetMousePosition(ShortPoint* screenPoint) {
    POINT point;
    GetCursorPos(&point);
    *screenPoint = {int16_t(point.y), int16_t(point.x)};
}

void GetMouseViewPoint(ShortPoint* viewPoint) {
    POINT point;
    GetCursorPos(&point);
    Document* const document = CurrentDocument();
    ScreenToClient(document && document->window ? DrawingView(*document) : hostGlobals->mainWindow, &point);
    *viewPoint = {int16_t(point.y), int16_t(point.x)};
}

MenuRef PopUpMenuAt(MenuRef menu, const ShortPoint* viewPoint) {
    Document* const document = CurrentDocument();
    POINT point{viewPoint->h, viewPoint->v};
    ClientToScreen(document ? DrawingView(*document) : hostGlobals->mainWindow, &point);
    return PopUpMenu(menu, point);
}

bool DetectDrag(const ShortPoint* screenPoint) {
    const int slack = GetSystemMetrics(SM_CXDOUBLECLK);
    while (IsMouseStillDown()) {
        ShortPoint now;
        GetMousePosition(&now);
        if (std::abs(now.h - screenPoint->h) > slack || std::abs(now.v - screenPoint->v) > slack) return true;
    }
    return false;
}

bool IsOptionKeyDown() {
    return IsDown(VK_MENU);
}

bool IsMouseButtonDown() {
    return IsDown(VK_LBUTTON);
}

bool IsConstrainKeyDown() {
    return IsDown(VK_SHIFT);
}

void BuildMouse(HostProcs& procs) {
    procs.GetTimeSeconds = GetTimeSeconds;
    procs.GetEditSessionLevel = GetEditSessionLevel;
    procs.GetModifierKeys = GetModifierKeys;
    procs.IsConstrainKeyDown = IsConstrainKeyDown;
    procs.IsOptionKeyDown = IsOptionKeyDown;
    procs.IsControlKeyDown = [] { return IsDown(VK_CONTROL); };
    procs.IsMouseStillDown = IsMouseStillDown;
    procs.IsMouseButtonDown = IsMouseButtonDown;
    procs.IsDeletionBlocked = IsMouseButtonDown; // a drag still marks letters
    procs.GetMousePosition = GetMousePosition;
    procs.GetMouseViewPoint = GetMouseViewPoint;
    procs.DetectDrag = DetectDrag;
    procs.PopUpMenuAt = PopUpMenuAt;
    procs.IsPressureAvailable = [] { return State<Tablet>().isThere; };
}
