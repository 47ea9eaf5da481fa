#include "Platform/Host/Desk/Frame/Frame.h"

#include "Platform/Host/Desk/Frame/Parts.h"
#include "Platform/Host/Desk/Palettes/Palettes.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Ground/Menus/Menus.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>
#include <map>
#include <vector>

namespace {
constexpr int kSpace = 8; // between windows

bool IsDocument(HWND window) {
    return std::ranges::any_of(OpenDocuments(),
                               [=](const auto& document) { return document->window == window; });
}

RECT PlaceOf(HWND window) {
    RECT place;
    GetWindowRect(window, &place);
    return place;
}

// Those that the main window owns, also through others, from the back to the front. Documents lie behind the
// rest.
std::vector<HWND> WindowsInFront() {
    std::vector<HWND> windows;
    for (const auto& document : OpenDocuments())
        if (IsWindowVisible(document->window)) windows.insert(windows.begin(), document->window);
    for (HWND window = GetWindow(hostGlobals->mainWindow, GW_HWNDLAST); window;
         window = GetWindow(window, GW_HWNDPREV))
        if (window != hostGlobals->mainWindow && !IsDocument(window) && IsWindowVisible(window) &&
            GetAncestor(window, GA_ROOTOWNER) == hostGlobals->mainWindow)
            windows.push_back(window);
    return windows;
}

// Where documents and palettes lie. The menu bar may still be missing.
RECT Workspace() {
    RECT area;
    GetClientRect(hostGlobals->mainWindow, &area);
    POINT corner{};
    ClientToScreen(hostGlobals->mainWindow, &corner);
    OffsetRect(&area, corner.x, corner.y);
    if (!GetMenu(hostGlobals->mainWindow)) area.top += GetSystemMetrics(SM_CYMENU);
    return {area.left + kToolboxWidth, area.top, area.right, area.bottom - kStatusLineHeight};
}

// The corners where windows were put, or had been before.
struct KnownWindows {
    std::map<uint32_t, POINT> corners;
};

bool Overlap(const RECT& place, HWND other) {
    const RECT taken = PlaceOf(other);
    RECT common;
    return IntersectRect(&common, &place, &taken) != 0;
}

// What hangs from a control or menu, such as a list or a tip, belongs where it is. A palette that nobody has
// moved gives way to a document that has grown.
bool NeedsPlace(HWND window) {
    const RECT place = PlaceOf(window);
    const bool isOfMain = GetWindow(window, GW_OWNER) == hostGlobals->mainWindow &&
                          !(GetWindowLongA(window, GWL_EXSTYLE) & WS_EX_TOPMOST);
    const auto [known, isNew] =
        State<KnownWindows>().corners.try_emplace(window.Number(), POINT{place.left, place.top});
    if (!isOfMain || IsAtStoredPlace(window)) return false;
    if (isNew) return true;
    const HWND document = host->GetDocumentWindow();
    return document && !IsDocument(window) && IsWindowEnabled(hostGlobals->mainWindow) &&
           known->second.x == place.left && known->second.y == place.top && Overlap(place, document);
}

// Below each other, and then in the next column.
POINT PlaceForPalette(HWND window, const std::vector<HWND>& others) {
    const RECT size = PlaceOf(window), room = Workspace();
    const int width = size.right - size.left, height = size.bottom - size.top;
    const HWND document = host->GetDocumentWindow();
    POINT corner{document ? PlaceOf(document).right + kSpace : room.left + kSpace, room.top + kSpace};
    for (;;) {
        const RECT place{corner.x, corner.y, corner.x + width, corner.y + height};
        const auto other = std::ranges::find_if(others, [&](HWND each) { return Overlap(place, each); });
        if (other == others.end()) return corner;
        corner.y = PlaceOf(*other).bottom + kSpace;
        if (corner.y + height > room.bottom) corner = {PlaceOf(*other).right + kSpace, room.top + kSpace};
    }
}

POINT PlaceForDocument(const std::vector<HWND>& others) {
    constexpr int kStep = 24;
    const RECT room = Workspace();
    POINT corner{room.left + kSpace, room.top + kSpace};
    const auto isThere = [&](HWND other) {
        return PlaceOf(other).left == corner.x && PlaceOf(other).top == corner.y;
    };
    while (std::ranges::any_of(others, isThere)) corner = {corner.x + kStep, corner.y + kStep};
    return corner;
}

POINT PlaceInTheMiddle(HWND window) {
    const RECT size = PlaceOf(window), room = Workspace();
    return {std::max(room.left + kSpace, (room.left + room.right - (size.right - size.left)) / 2),
            std::max(room.top + kSpace, (room.top + room.bottom - (size.bottom - size.top)) / 3)};
}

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

void PlaceNewWindows() {
    std::vector<HWND> windows = WindowsInFront();
    const auto firstNew = std::stable_partition(windows.begin(), windows.end(),
                                                [](HWND window) { return !NeedsPlace(window); });
    const bool isDialog = !IsWindowEnabled(hostGlobals->mainWindow);
    for (auto window = firstNew; window != windows.end(); ++window) {
        std::vector<HWND> others(windows.begin(), window);
        std::erase_if(others, [=](HWND other) { return IsDocument(other) != IsDocument(*window); });
        const POINT corner = IsDocument(*window) ? PlaceForDocument(others)
                             : isDialog          ? PlaceInTheMiddle(*window)
                                                 : PlaceForPalette(*window, others);
        SetWindowPos(*window, {}, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        State<KnownWindows>().corners[window->Number()] = corner;
    }
}

bool SaveMainWindowPicture(const char* path) {
    const std::vector<HWND> windows = WindowsInFront();
    ShowMenuBar();
    GrowAround(windows);
    DefWindowProcA(hostGlobals->mainWindow, WM_NCPAINT, 1, 0);
    DrawInside();
    return SaveScreenPicture(hostGlobals->mainWindow, windows, path);
}
