// Which windows lie in front of the main window, and where.
#include "Platform/Host/Desk/Dialogs/WindowStates.h"
#include "Platform/Host/Desk/Frame/Frame.h"
#include "Platform/Host/Desk/Frame/Parts.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <map>

namespace {
bool IsDocument(HWND window) {
    return std::ranges::any_of(OpenDocuments(),
                               [=](const auto& document) { return document->window == window; });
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

bool CoversDocument(const RECT& place) {
    return std::ranges::any_of(OpenDocuments(),
                               [&](const auto& document) { return Overlap(place, document->window); });
}

// What hangs from a control or menu, such as a list or a tip, belongs where it is. A palette that nobody has
// moved gives way to a document that has grown.
bool NeedsPlace(HWND window) {
    const RECT place = PlaceOf(window);
    const bool isOfMain = GetWindow(window, GW_OWNER) == hostGlobals->mainWindow &&
                          !(GetWindowLongA(window, GWL_EXSTYLE) & WS_EX_TOPMOST);
    const auto [known, isNew] =
        State<KnownWindows>().corners.try_emplace(window.Number(), POINT{place.left, place.top});
    if (!isOfMain || IsAtGivenPlace(window)) return false;
    const bool isMoved = known->second.x != place.left || known->second.y != place.top;
    return isNew || (!isMoved && !IsDocument(window) && IsWindowEnabled(hostGlobals->mainWindow) &&
                     CoversDocument(place));
}

RECT MovedTo(POINT corner, const RECT& place) {
    return {corner.x, corner.y, corner.x + place.right - place.left, corner.y + place.bottom - place.top};
}

// Below those that are there, and then in the next column.
RECT FreePlace(const RECT& size, POINT corner, const std::vector<HWND>& others) {
    const RECT room = Workspace();
    for (;;) {
        const RECT place = MovedTo(corner, size);
        const auto other = std::ranges::find_if(others, [&](HWND each) { return Overlap(place, each); });
        if (other == others.end()) return place;
        corner.y = PlaceOf(*other).bottom + kSpace;
        if (MovedTo(corner, size).bottom > room.bottom)
            corner = {PlaceOf(*other).right + kSpace, room.top + kSpace};
    }
}

// To the right of the document in front.
RECT PlaceForPalette(HWND window, const std::vector<HWND>& others) {
    const RECT room = Workspace();
    const HWND document = GetDocumentWindow();
    return FreePlace(PlaceOf(window),
                     {(document ? PlaceOf(document).right : room.left) + kSpace, room.top + kSpace}, others);
}

// Beside the other documents, or over them when there is no room.
RECT PlaceForDocument(HWND window, std::vector<HWND> others) {
    constexpr int kStep = 24;
    std::erase_if(others, [](HWND other) { return !IsDocument(other); });
    const RECT room = Workspace();
    POINT corner{room.left + kSpace, room.top + kSpace};
    const RECT free = FreePlace(PlaceOf(window), corner, others);
    if (free.right <= room.right && free.bottom <= room.bottom) return free;
    const auto isThere = [&](HWND other) {
        return PlaceOf(other).left == corner.x && PlaceOf(other).top == corner.y;
    };
    while (std::ranges::any_of(others, isThere)) corner = {corner.x + kStep, corner.y + kStep};
    return MovedTo(corner, PlaceOf(window));
}

RECT PlaceInTheMiddle(HWND window) {
    const RECT size = PlaceOf(window), room = Workspace();
    return MovedTo({std::max(room.left + kSpace, (room.left + room.right - (size.right - size.left)) / 2),
                    std::max(room.top + kSpace, (room.top + room.bottom - (size.bottom - size.top)) / 3)},
                   size);
}
} // namespace

RECT PlaceOf(HWND window) {
    RECT place;
    GetWindowRect(window, &place);
    return place;
}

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

RECT Workspace() {
    RECT area;
    GetClientRect(hostGlobals->mainWindow, &area);
    POINT corner{};
    ClientToScreen(hostGlobals->mainWindow, &corner);
    OffsetRect(&area, corner.x, corner.y);
    // The menu bar comes when somebody looks.
    if (!GetMenu(hostGlobals->mainWindow)) area.top += GetSystemMetrics(SM_CYMENU);
    return {area.left + kToolboxWidth, area.top, area.right, area.bottom - kStatusLineHeight};
}

void PlaceNewWindows() {
    std::vector<HWND> windows = WindowsInFront();
    const auto firstNew = std::stable_partition(windows.begin(), windows.end(),
                                                [](HWND window) { return !NeedsPlace(window); });
    const bool isDialog = !IsWindowEnabled(hostGlobals->mainWindow);
    for (auto window = firstNew; window != windows.end(); ++window) {
        const std::vector<HWND> others(windows.begin(), window);
        const RECT place = IsDocument(*window) ? PlaceForDocument(*window, others)
                           : isDialog          ? PlaceInTheMiddle(*window)
                                               : PlaceForPalette(*window, others);
        SetWindowPos(*window, {}, place.left, place.top, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
        State<KnownWindows>().corners[window->Number()] = {place.left, place.top};
    }
}
