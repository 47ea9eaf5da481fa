#include "Platform/Windows/User/ListBox.h"

#include "Platform/Windows/User/Frame.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>
#include <cctype>

namespace user {
void ListBox::Tell(int code) const {
    if (combo)
        SendMessageA(combo, WM_COMMAND, WPARAM(MAKELPARAM(self.id, code)) & 0xFFFFFFFF,
                     LPARAM(ToWord(window)));
    else if (Style() & LBS_NOTIFY)
        Notify(code);
}

// ---- What is in view

RECT ListBox::ItemRect(int item) const {
    const int y = (item - top) * itemHeight;
    return {0, y, ClientArea().right, y + itemHeight};
}

int ListBox::ItemAt(POINT point) const {
    const RECT area = ClientArea();
    if (point.x < 0 || point.x >= area.right || point.y < 0) return -1;
    const int item = top + int(point.y) / itemHeight;
    return item < Count() && ItemRect(item).top < area.bottom ? item : -1;
}

// The topmost item when the list is scrolled to its end.
int ListBox::LastTop() const {
    return std::max(std::min(Count() - int(ClientArea().bottom) / itemHeight, Count() - 1), 0);
}

void ListBox::UpdateScrollBar() {
    top = std::clamp(top, 0, LastTop());
    if (!hasScrollBar) return;
    const int rows = Count() - LastTop();
    const SCROLLINFO info{sizeof info,
                          SIF_RANGE | SIF_PAGE | SIF_POS,
                          0,
                          std::max(Count() - 1, 0),
                          UINT(std::max(rows, 1)),
                          top,
                          0};
    SetScrollInfo(window, SB_VERT, &info, TRUE);
}

void ListBox::ScrollTo(int item) {
    const int old = std::exchange(top, std::clamp(item, 0, LastTop()));
    if (old == top) return;
    UpdateScrollBar();
    Redraw();
}

void ListBox::ShowItem(int item) {
    if (item < 0 || item >= Count()) return;
    const int rows = std::max(int(ClientArea().bottom) / itemHeight, 1);
    ScrollTo(std::clamp(top, item - rows + 1, item));
}

// Only whole items are seen.
void ListBox::FitHeight() {
    if ((Style() & LBS_NOINTEGRALHEIGHT) || combo) return;
    const int excess = ClientArea().bottom % itemHeight;
    if (excess > 0 && ClientArea().bottom > itemHeight)
        SetWindowPos(window, {}, 0, 0, self.Width(), self.Height() - excess,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void ListBox::DrawItem(HDC dc, int item, const RECT& place) const {
    const ListItem& drawn = items[size_t(item)];
    if (drawn.isSeparator) {
        const LONG middle = (place.top + place.bottom) / 2;
        return Fill(dc, {place.left + 2, middle, place.right - 2, middle + 1}, COLOR_BTNSHADOW);
    }
    const bool selected = item == current;
    const COLORREF oldColor = GetTextColor(dc);
    if (selected) {
        Fill(dc, place, COLOR_HIGHLIGHT);
        SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    } else if (!IsEnabled()) {
        SetTextColor(dc, GetSysColor(COLOR_GRAYTEXT));
    }
    RECT text{place.left + 2, place.top, place.right, place.bottom};
    DrawTextA(dc, drawn.text.c_str(), int(drawn.text.size()), &text,
              DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX);
    SetTextColor(dc, oldColor);
    if (selected && HasFocus()) DrawFocusRect(dc, &place);
}

void ListBox::Paint() const {
    const ControlPaint dc(window, font, WM_CTLCOLORLISTBOX);
    dc.FillBackground();
    for (int i = top; i < Count(); i++) {
        const RECT place = ItemRect(i);
        if (place.top >= ClientArea().bottom) break;
        DrawItem(dc, i, place);
    }
}

// ---- Selection

void ListBox::Select(int item) {
    current = item;
    ShowItem(item);
    Redraw();
}

bool ListBox::CanChoose(int item) const {
    return item >= 0 && item < Count() && !items[size_t(item)].isSeparator;
}

int ListBox::NextChoice(int from, int step) const {
    int item = from + step;
    while (item >= 0 && item < Count() && !CanChoose(item)) item += step;
    return CanChoose(item) ? item : from;
}

// What a click or an arrow key does.
void ListBox::MoveTo(int item, bool byMouse) {
    if (!CanChoose(item) || (item == current && !byMouse)) return;
    Select(item);
    Tell(LBN_SELCHANGE);
}

LRESULT ListBox::HandleSelection(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case LB_GETCURSEL:
        return current;
    case LB_SETCURSEL:
        Select(IsItem(wParam) ? int(wParam) : -1);
        return current;
    case LB_SELECTSTRING: {
        const int found = FindText(int(wParam), reinterpret_cast<const char*>(lParam), false);
        if (found >= 0) Select(found);
        return found;
    }
    case LB_GETTOPINDEX:
        return top;
    case LB_SETTOPINDEX:
        ScrollTo(int(wParam));
        return 0;
    case LB_GETITEMRECT:
        if (!IsItem(wParam)) return LB_ERR;
        *reinterpret_cast<RECT*>(lParam) = ItemRect(int(wParam));
        return 0;
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}

// ---- The person

void ListBox::PressKey(int key) {
    const int page = std::max(1, ClientArea().bottom / itemHeight - 1), last = Count() - 1;
    switch (key) {
    case VK_UP:
    case VK_LEFT:
        MoveTo(std::max(current - 1, 0), false);
        break;
    case VK_DOWN:
    case VK_RIGHT:
        MoveTo(std::min(current + 1, last), false);
        break;
    case VK_PRIOR:
        MoveTo(std::max(current - page, 0), false);
        break;
    case VK_NEXT:
        MoveTo(std::min(current + page, last), false);
        break;
    case VK_HOME:
        MoveTo(0, false);
        break;
    case VK_END:
        MoveTo(last, false);
        break;
    default:
        break;
    }
}

void ListBox::PressLetter(char letter) {
    const char text[] = {letter, 0};
    if (uint8_t(letter) > ' ') MoveTo(FindText(current, text, false), false);
}

void ListBox::PressMouse(POINT point) {
    SetFocus(window);
    MoveTo(ItemAt(point), true);
}

// The list has captured the mouse.
bool ListBox::HandleDropped(UINT message, POINT point) {
    const int item = ItemAt(point);
    POINT onScreen = point;
    ClientToScreen(window, &onScreen);
    switch (message) {
    case WM_MOUSEMOVE:
        if (CanChoose(item) && item != current) Select(item);
        return true;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK:
        if (HitFrame(self, onScreen) == HTVSCROLL) {
            SendMessageA(window, WM_NCLBUTTONDOWN, HTVSCROLL, MAKELPARAM(onScreen.x, onScreen.y));
            SetCapture(window);
        } else if (HitFrame(self, onScreen) == HTNOWHERE) {
            Tell(kClickedOutside);
        }
        return true;
    case WM_LBUTTONUP:
        if (CanChoose(item)) {
            Select(item);
            Tell(LBN_SELCHANGE);
        }
        return true;
    default:
        return false;
    }
}

void ListBox::Scroll(WPARAM wParam) {
    const int page = std::max(1, ClientArea().bottom / itemHeight);
    switch (LOWORD(wParam)) {
    case SB_LINEUP:
        ScrollTo(top - 1);
        break;
    case SB_LINEDOWN:
        ScrollTo(top + 1);
        break;
    case SB_PAGEUP:
        ScrollTo(top - page);
        break;
    case SB_PAGEDOWN:
        ScrollTo(top + page);
        break;
    case SB_THUMBTRACK:
    case SB_THUMBPOSITION:
        ScrollTo(HIWORD(wParam));
        break;
    default:
        break;
    }
}

LRESULT ListBox::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    if (combo && HandleDropped(message, PointOf(lParam))) return 0;
    switch (message) {
    case WM_CREATE:
        hasScrollBar = Style() & WS_VSCROLL;
        itemHeight = TextMeasure(font).LineHeight();
        UpdateScrollBar();
        return 0;
    case WM_SETFONT:
        StandardControl::Handle(message, wParam, lParam);
        itemHeight = TextMeasure(font).LineHeight();
        FitHeight();
        UpdateScrollBar();
        return 0;
    case WM_SIZE:
        FitHeight();
        UpdateScrollBar();
        return 0;
    case WM_PAINT:
        Paint();
        return 0;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS | DLGC_WANTCHARS;
    case WM_SETFOCUS:
        Redraw();
        Tell(LBN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        Redraw();
        Tell(LBN_KILLFOCUS);
        return 0;
    case WM_LBUTTONDOWN:
        PressMouse(PointOf(lParam));
        return 0;
    case WM_MOUSEACTIVATE:
        return combo ? LRESULT(MA_NOACTIVATE) : StandardControl::Handle(message, wParam, lParam);
    case WM_LBUTTONDBLCLK:
        if (ItemAt(PointOf(lParam)) >= 0) Tell(LBN_DBLCLK);
        return 0;
    case WM_KEYDOWN:
        PressKey(int(wParam));
        return 0;
    case WM_CHAR:
        PressLetter(char(wParam));
        return 0;
    case WM_VSCROLL:
        Scroll(wParam);
        return 0;
    default:
        return HandleItems(message, wParam, lParam);
    }
}

LRESULT ListBoxProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<ListBox>(window, message, wParam, lParam);
}
} // namespace user
