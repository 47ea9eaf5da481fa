#include "Platform/Windows/User/MenuWindow.h"

#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/Menu.h"

#include <algorithm>

namespace user {
namespace {
constexpr int kGutter = 20, kSeparatorHeight = 9, kTextSpace = 4; // pixels
constexpr int kNothing = -1;

// What is going on while menus are open.
struct Tracking {
    HWND owner;
    bool tellsOwner;           // what happens before the choice
    std::vector<HWND> windows; // each opened by the one before
    bool done = false;
    UINT chosen = 0; // the command
};
Tracking* tracking;

std::pair<std::string, std::string> TextAndShortcut(const std::string& text) {
    const size_t tab = text.find('\t');
    return tab == text.npos ? std::pair(text, std::string())
                            : std::pair(text.substr(0, tab), text.substr(tab + 1));
}

class MenuWindow : public Control {
public:
    explicit MenuWindow(HWND window) : window(window) {}

    void SetMenu(HMENU newMenu) { menu = newMenu; }
    SIZE LayOut();
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

    HMENU menu;
    std::vector<RECT> places;

private:
    void Draw(HDC dc) const;
    void DrawItem(HDC dc, const MenuItem& item, const RECT& place, bool selected) const;
    int ItemAt(POINT point) const;
    void Highlight(int item);
    void Choose(int item);
    void PressKey(int key);
    bool PressLetter(char letter);

    HWND window;
    int highlighted = kNothing;
    bool mouseUsed = false; // the release of the click that opened the menu chooses nothing
};

void Tell(UINT message, WPARAM wParam, LPARAM lParam) {
    if (tracking->tellsOwner) SendMessageA(tracking->owner, message, wParam, lParam);
}

void CloseBelow(size_t count) {
    while (tracking->windows.size() > count) {
        const HWND last = tracking->windows.back();
        tracking->windows.pop_back();
        DestroyWindow(last);
    }
    SetCapture(count > 0 ? tracking->windows.back() : HWND());
}

void OpenAt(HMENU menu, POINT point, UINT flags, int positionInParent) {
    Tell(WM_INITMENUPOPUP, ToWord(menu), MAKELPARAM(positionInParent, 0));
    const HWND window = CreateWindowExA(WS_EX_TOPMOST | WS_EX_TOOLWINDOW | WS_EX_DLGMODALFRAME, "#32768", "",
                                        WS_POPUP, 0, 0, 0, 0, tracking->owner, {}, {}, nullptr);
    MenuWindow* opened = ControlOf<MenuWindow>(window);
    opened->SetMenu(menu);
    const SIZE size = opened->LayOut();
    if (flags & TPM_RIGHTALIGN) point.x -= size.cx;
    if (flags & TPM_CENTERALIGN) point.x -= size.cx / 2;
    if (flags & TPM_BOTTOMALIGN) point.y -= size.cy;
    if (flags & TPM_VCENTERALIGN) point.y -= size.cy / 2;
    point.x = std::clamp<int>(point.x, 0, std::max(0, GetSystemMetrics(SM_CXSCREEN) - int(size.cx)));
    point.y = std::clamp<int>(point.y, 0, std::max(0, GetSystemMetrics(SM_CYSCREEN) - int(size.cy)));
    tracking->windows.push_back(window);
    SetWindowPos(window, HWND_TOP, point.x, point.y, size.cx, size.cy, SWP_NOACTIVATE | SWP_SHOWWINDOW);
    SetCapture(window);
}

SIZE MenuWindow::LayOut() {
    const TextMeasure measure(SystemFont());
    const int lineHeight = std::max(measure.LineHeight() + kTextSpace, 17);
    int textWidth = 0, shortcutWidth = 0, ownWidth = 0, y = 0;
    places.clear();
    for (const MenuItem& item : FindMenu(menu)->items) {
        int height = item.IsSeparator() ? kSeparatorHeight : lineHeight;
        if (item.type & MFT_OWNERDRAW) {
            MEASUREITEMSTRUCT asked{ODT_MENU, 0, item.command, 0, 0, item.data};
            SendMessageA(tracking->owner, WM_MEASUREITEM, 0, LPARAM(&asked));
            ownWidth = std::max(ownWidth, int(asked.itemWidth) + GetSystemMetrics(SM_CXMENUCHECK));
            height = int(asked.itemHeight);
        } else {
            const auto [text, shortcut] = TextAndShortcut(item.text);
            textWidth = std::max(textWidth, int(measure.LabelExtent(text).cx));
            if (!shortcut.empty())
                shortcutWidth = std::max(shortcutWidth, int(measure.Extent(shortcut).cx) + kGutter);
        }
        places.push_back({0, y, 0, y + height});
        y += height;
    }
    const int width = std::max(ownWidth, kGutter + textWidth + shortcutWidth + kGutter);
    for (RECT& place : places) place.right = width;
    RECT whole{0, 0, width, y};
    AdjustWindowRectEx(&whole, WS_POPUP, FALSE, WS_EX_DLGMODALFRAME);
    return {whole.right - whole.left, whole.bottom - whole.top};
}

void MenuWindow::DrawItem(HDC dc, const MenuItem& item, const RECT& place, bool selected) const {
    if (item.type & MFT_OWNERDRAW) {
        const UINT state = (selected ? ODS_SELECTED : 0) |
                           (item.IsEnabled() ? 0 : ODS_GRAYED | ODS_DISABLED) |
                           (item.state & MFS_CHECKED ? ODS_CHECKED : 0);
        DRAWITEMSTRUCT asked{ODT_MENU, 0,     item.command, ODA_DRAWENTIRE, state, HWND(menu.Number()),
                             dc,       place, item.data};
        SendMessageA(tracking->owner, WM_DRAWITEM, 0, LPARAM(&asked));
        return;
    }
    if (item.IsSeparator()) {
        RECT line{place.left + 1, place.top + kSeparatorHeight / 2 - 1, place.right - 1,
                  place.top + kSeparatorHeight / 2 + 1};
        DrawEdge(dc, &line, EDGE_ETCHED, BF_TOP);
        return;
    }
    const int color = selected ? COLOR_HIGHLIGHTTEXT : item.IsEnabled() ? COLOR_MENUTEXT : COLOR_GRAYTEXT;
    Fill(dc, place, selected ? COLOR_HIGHLIGHT : COLOR_MENU);
    SetTextColor(dc, GetSysColor(color));
    const auto [text, shortcut] = TextAndShortcut(item.text);
    const bool enabled = item.IsEnabled() || selected;
    const RECT label{place.left + kGutter, place.top, place.right - kGutter, place.bottom};
    const HGDIOBJ oldFont = SelectObject(dc, item.state & MFS_DEFAULT ? BoldSystemFont() : SystemFont());
    DrawLabel(dc, text, label, DT_SINGLELINE | DT_VCENTER, enabled);
    DrawLabel(dc, shortcut, label, DT_SINGLELINE | DT_VCENTER | DT_RIGHT, enabled);
    SelectObject(dc, oldFont);
    const RECT mark{place.left, place.top, place.left + kGutter, place.bottom};
    const bool isChecked = item.state & MFS_CHECKED;
    if (const HBITMAP own = isChecked ? item.checkedMark : item.uncheckedMark)
        DrawBitmap(dc, mark, own);
    else if (isChecked)
        DrawGlyph(dc, mark, item.type & MFT_RADIOCHECK ? Glyph::kBullet : Glyph::kCheck, color);
    const RECT arrow{place.right - kGutter, place.top, place.right, place.bottom};
    if (item.submenu) DrawGlyph(dc, arrow, Glyph::kRight, color);
}

void MenuWindow::Draw(HDC dc) const {
    SetBkMode(dc, TRANSPARENT);
    const HGDIOBJ oldFont = SelectObject(dc, SystemFont()); // also for items that the owner draws
    const Menu* shown = FindMenu(menu);
    for (size_t i = 0; shown && i < std::min(places.size(), shown->items.size()); i++)
        DrawItem(dc, shown->items[i], places[i], int(i) == highlighted);
    SelectObject(dc, oldFont);
}

int MenuWindow::ItemAt(POINT point) const {
    const auto found = std::find_if(places.begin(), places.end(),
                                    [&](const RECT& place) { return PtInRect(&place, point); });
    return found == places.end() ? kNothing : int(found - places.begin());
}

void MenuWindow::Highlight(int item) {
    if (item == highlighted) return;
    highlighted = item;
    InvalidateRect(window, nullptr, TRUE);
    const Menu* shown = FindMenu(menu);
    if (!shown || item == kNothing) return;
    const MenuItem& under = shown->items[size_t(item)];
    const UINT flags = under.type | under.state | (under.submenu ? MF_POPUP : 0) | MF_HILITE;
    Tell(WM_MENUSELECT, WPARAM(MAKELPARAM(under.submenu ? item : int(under.command), int(flags))),
         LPARAM(ToWord(menu)));
}

void MenuWindow::Choose(int item) {
    const Menu* shown = FindMenu(menu);
    if (!shown || item == kNothing || !shown->items[size_t(item)].IsEnabled()) return;
    Highlight(item);
    const MenuItem& chosen = shown->items[size_t(item)];
    if (chosen.submenu) {
        RECT frame;
        GetWindowRect(window, &frame);
        const int border = (frame.right - frame.left - places[0].right) / 2;
        OpenAt(chosen.submenu, {frame.right - border, frame.top + places[size_t(item)].top}, 0, item);
        return;
    }
    tracking->chosen = chosen.command;
    NoteChosenCommand(int(chosen.command));
    tracking->done = true;
}

bool MenuWindow::PressLetter(char letter) {
    const std::vector<MenuItem>& items = FindMenu(menu)->items;
    for (size_t i = 0; i < items.size(); i++) {
        const size_t mark = items[i].text.find('&');
        const size_t place = mark == std::string::npos ? 0 : mark + 1;
        if (place >= items[i].text.size() ||
            std::tolower(uint8_t(items[i].text[place])) != std::tolower(uint8_t(letter)))
            continue;
        Choose(int(i));
        return true;
    }
    return false;
}

void MenuWindow::PressKey(int key) {
    const std::vector<MenuItem>& items = FindMenu(menu)->items;
    const int count = int(items.size());
    switch (key) {
    case VK_ESCAPE:
    case VK_LEFT:
        if (tracking->windows.size() > 1)
            CloseBelow(tracking->windows.size() - 1);
        else if (key == VK_ESCAPE)
            tracking->done = true;
        break;
    case VK_UP:
    case VK_DOWN: {
        const int step = key == VK_DOWN ? 1 : -1;
        int item = highlighted == kNothing && step < 0 ? count : highlighted;
        for (int i = 0; i < count; i++) {
            item = (item + step + count) % count;
            if (!items[size_t(item)].IsSeparator()) break;
        }
        Highlight(item);
        break;
    }
    case VK_RIGHT:
        if (highlighted != kNothing && items[size_t(highlighted)].submenu) Choose(highlighted);
        break;
    case VK_RETURN:
        Choose(highlighted);
        break;
    default:
        break;
    }
}

LRESULT MenuWindow::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point{int16_t(LOWORD(uintptr_t(lParam))), int16_t(HIWORD(uintptr_t(lParam)))};
    switch (message) {
    case WM_PAINT: {
        PAINTSTRUCT paint;
        Draw(BeginPaint(window, &paint));
        EndPaint(window, &paint);
        return 0;
    }
    case WM_MOUSEMOVE:
        mouseUsed = true;
        if (ItemAt(point) != kNothing) Highlight(ItemAt(point));
        return 0;
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN: {
        mouseUsed = true;
        if (ItemAt(point) != kNothing) return 0;
        // A press in a menu below closes those above it; one outside closes all.
        POINT onScreen = point;
        ClientToScreen(window, &onScreen);
        const auto under =
            std::find(tracking->windows.begin(), tracking->windows.end(), WindowFromPoint(onScreen));
        if (under == tracking->windows.end())
            tracking->done = true;
        else
            CloseBelow(size_t(under - tracking->windows.begin()) + 1);
        return 0;
    }
    case WM_LBUTTONUP:
    case WM_RBUTTONUP:
        if (mouseUsed) Choose(ItemAt(point));
        return 0;
    case WM_KEYDOWN:
    case WM_SYSKEYDOWN:
        PressKey(int(wParam));
        return 0;
    case WM_CHAR:
        if (wParam > ' ') PressLetter(char(wParam));
        return 0;
    case WM_MOUSEACTIVATE:
        return MA_NOACTIVATE;
    default:
        return DefWindowProcA(window, message, wParam, lParam);
    }
}

} // namespace

UINT TrackMenu(HMENU menu, POINT point, UINT flags, HWND owner, int positionInBar) {
    if (tracking || !FindMenu(menu) || FindMenu(menu)->items.empty()) return 0;
    Tracking current{owner, !(flags & TPM_NONOTIFY), {}};
    tracking = &current;
    SetCursor(LoadCursorA({}, IDC_ARROW));
    Tell(WM_ENTERMENULOOP, positionInBar < 0, 0);
    Tell(WM_INITMENU, ToWord(positionInBar < 0 ? menu : GetMenu(owner)), 0);
    OpenAt(menu, point, flags, std::max(positionInBar, 0));
    MSG message;
    while (!current.done && IsWindow(owner)) {
        if (!GetMessageA(&message, {}, 0, 0)) {
            PostQuitMessage(int(message.wParam)); // for the program's own loop
            break;
        }
        TranslateMessage(&message);
        DispatchMessageA(&message);
    }
    CloseBelow(0);
    Tell(WM_MENUSELECT, WPARAM(MAKELPARAM(0, 0xFFFF)), 0);
    Tell(WM_EXITMENULOOP, positionInBar < 0, 0);
    tracking = nullptr;
    return current.chosen;
}

LRESULT MenuWindowProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<MenuWindow>(window, message, wParam, lParam);
}

HMENU MenuOf(HWND menuWindow) {
    const MenuWindow* open = ControlOf<MenuWindow>(menuWindow);
    return open ? open->menu : HMENU();
}

std::vector<RECT> PlacesOf(HWND menuWindow) {
    const MenuWindow* open = ControlOf<MenuWindow>(menuWindow);
    return open ? open->places : std::vector<RECT>();
}

HWND OpenMenu() {
    return tracking && !tracking->done && !tracking->windows.empty() ? tracking->windows.back() : HWND();
}

HWND FirstMenu() {
    return OpenMenu() ? tracking->windows.front() : HWND();
}

bool LeaveMenus() {
    if (!OpenMenu()) return false;
    tracking->done = true;
    return true;
}

} // namespace user

using namespace user;

BOOL TrackPopupMenuEx(HMENU menu, UINT flags, int x, int y, HWND owner, const TPMPARAMS*) {
    const WindowsStay stay;
    if (!FindMenu(menu) || !IsWindow(owner) || tracking) return FALSE;
    const UINT command = TrackMenu(menu, {x, y}, flags, owner, -1);
    if (flags & TPM_RETURNCMD) return BOOL(command);
    if (command) PostMessageA(owner, WM_COMMAND, command, 0);
    return TRUE;
}

BOOL TrackPopupMenu(HMENU menu, UINT flags, int x, int y, int, HWND owner, const RECT*) {
    return TrackPopupMenuEx(menu, flags, x, y, owner, nullptr);
}
