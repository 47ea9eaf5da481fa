#include "Platform/Windows/User/Frame.h"
#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/Menu.h"
#include "Platform/Windows/User/MenuWindow.h"

#include <algorithm>

namespace user {
static std::vector<RECT> BarPlaces(const Window& window, const RECT& bar) {
    constexpr int kSpace = 6;
    const TextMeasure measure(SystemFont());
    std::vector<RECT> places;
    int x = bar.left;
    const Menu* menu = FindMenu(window.menu);
    for (size_t i = 0; menu && i < menu->items.size(); i++) {
        const int width = int(measure.LabelExtent(menu->items[i].text).cx) + 2 * kSpace;
        places.push_back({x, bar.top, x + width, bar.bottom});
        x += width;
    }
    return places;
}

// Whether the open menu hangs from an item of the bar.
static bool IsOpenBelow(const Window& window, const RECT& item) {
    const Window* menu = Find(FirstMenu());
    const RECT frame = OnScreen(window);
    return menu && OnScreen(*menu).left == frame.left + item.left &&
           OnScreen(*menu).top == frame.top + item.bottom;
}

void DrawMenuBarItems(HDC dc, const Window& window, const RECT& bar) {
    Fill(dc, bar, COLOR_MENU);
    const Menu* menu = FindMenu(window.menu);
    if (!menu) return;
    const HGDIOBJ oldFont = SelectObject(dc, SystemFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(COLOR_MENUTEXT));
    const std::vector<RECT> places = BarPlaces(window, bar);
    for (size_t i = 0; i < places.size(); i++) {
        RECT edge = places[i];
        if (IsOpenBelow(window, edge)) DrawEdge(dc, &edge, BDR_SUNKENOUTER, BF_RECT);
        DrawLabel(dc, menu->items[i].text, places[i], DT_SINGLELINE | DT_CENTER | DT_VCENTER,
                  menu->items[i].IsEnabled());
    }
    SelectObject(dc, oldFont);
}

void OpenMenuBar(Window& window, POINT point) {
    const std::vector<RECT> places = BarPlaces(window, PartsOf(window).menu);
    const auto place =
        std::find_if(places.begin(), places.end(), [&](const RECT& r) { return PtInRect(&r, point); });
    if (place == places.end()) return;
    const int position = int(place - places.begin());
    const MenuItem item = FindMenu(window.menu)->items[size_t(position)];
    if (!item.IsEnabled()) return;
    const RECT frame = OnScreen(window);
    const UINT command = item.submenu
                             ? TrackMenu(item.submenu, {frame.left + place->left, frame.top + place->bottom},
                                         0, window.handle, position)
                             : item.command;
    if (!item.submenu) NoteChosenCommand(int(command));
    if (command) PostMessageA(window.handle, WM_COMMAND, command, 0);
}

// ---- The person's way to a command

static int wantedCommand, latestCommand;

void SetWantedCommand(int command) {
    wantedCommand = command;
    latestCommand = 0;
}

void NoteChosenCommand(int command) {
    latestCommand = command;
}

int ChosenCommand() {
    return latestCommand;
}

static void ClickMiddle(HWND top, const RECT& onScreen) {
    const POINT point{(onScreen.left + onScreen.right) / 2, (onScreen.top + onScreen.bottom) / 2};
    AddAct({.kind = Act::kMove, .top = top, .point = point});
    AddAct({.kind = Act::kPress, .key = VK_LBUTTON, .top = top, .point = point});
    AddAct({.kind = Act::kRelease, .key = VK_LBUTTON, .top = top, .point = point});
}

bool GoTowardCommand() {
    if (wantedCommand == 0) return false;
    const HWND open = OpenMenu();
    const Window* window = Find(open ? open : GetActiveWindow());
    if (!window) return false;
    const HMENU menu = open ? MenuOf(open) : window->menu;
    const std::vector<int> path = PathTo(menu, UINT(wantedCommand));
    const bool canGo = !path.empty() && FindMenu(menu)->items[size_t(path[0])].IsEnabled();
    if (!canGo || path.size() == 1) wantedCommand = 0;
    if (!canGo) return false;
    const POINT origin = open ? ClientOrigin(*window) : POINT{OnScreen(*window).left, OnScreen(*window).top};
    const std::vector<RECT> places = open ? PlacesOf(open) : BarPlaces(*window, PartsOf(*window).menu);
    ClickMiddle(window->handle, gdi::Moved(places[size_t(path[0])], origin.x, origin.y));
    return true;
}
} // namespace user

RECT person::PlaceInMenuBar(HWND handle, int position) {
    const user::Window* window = user::Find(handle);
    const std::vector<RECT> places =
        window ? user::BarPlaces(*window, user::PartsOf(*window).menu) : std::vector<RECT>();
    if (position < 0 || size_t(position) >= places.size()) return {};
    const RECT frame = user::OnScreen(*window);
    return gdi::Moved(places[size_t(position)], frame.left, frame.top);
}
