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

int ListBox::ItemTop(int item) const {
    int y = 0;
    for (int i = std::min(top, item); i < std::max(top, item); i++) y += items[size_t(i)].height;
    return item < top ? -y : y;
}

RECT ListBox::ItemRect(int item) const {
    const int y = ItemTop(item);
    return {0, y, ClientArea().right, y + items[size_t(item)].height};
}

int ListBox::ItemAt(POINT point) const {
    const RECT area = ClientArea();
    if (point.x < 0 || point.x >= area.right) return -1;
    for (int i = top; i < Count(); i++) {
        const RECT place = ItemRect(i);
        if (point.y < place.top || place.top >= area.bottom) break;
        if (point.y < place.bottom) return i;
    }
    return -1;
}

// The topmost item when the list is scrolled to its end.
int ListBox::LastTop() const {
    int room = ClientArea().bottom, item = Count();
    while (item > 0 && (room -= items[size_t(item - 1)].height) >= 0) item--;
    return std::min(item, std::max(Count() - 1, 0));
}

void ListBox::UpdateScrollBar() {
    top = std::clamp(top, 0, LastTop());
    const bool showsAlways = Style() & LBS_DISABLENOSCROLL;
    if (!hasScrollBar) return;
    const int rows = Count() - LastTop();
    const SCROLLINFO info{sizeof info,
                          UINT(SIF_RANGE | SIF_PAGE | SIF_POS | (showsAlways ? SIF_DISABLENOSCROLL : 0)),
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
    if (item < top) {
        ScrollTo(item);
        return;
    }
    int first = item, room = ClientArea().bottom - items[size_t(item)].height;
    while (first > top && (room -= items[size_t(first - 1)].height) >= 0) first--;
    ScrollTo(first);
}

// Only whole items are seen.
void ListBox::FitHeight() {
    if ((Style() & LBS_NOINTEGRALHEIGHT) || (Style() & LBS_OWNERDRAWVARIABLE) || combo) return;
    const int excess = ClientArea().bottom % itemHeight;
    if (excess > 0 && ClientArea().bottom > itemHeight)
        SetWindowPos(window, {}, 0, 0, self.Width(), self.Height() - excess,
                     SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void ListBox::DrawItem(HDC dc, int item, const RECT& place) const {
    const ListItem& drawn = items[size_t(item)];
    const bool selected = HasManySelected() ? drawn.selected : item == current;
    const bool focused = item == current && HasFocus();
    if (IsOwnerDrawn()) {
        const UINT state =
            (selected ? ODS_SELECTED : 0) | (focused ? ODS_FOCUS : 0) | (IsEnabled() ? 0 : ODS_DISABLED);
        DRAWITEMSTRUCT asked{
            OwnerType(), UINT(GetDlgCtrlID(Owner())), UINT(item), ODA_DRAWENTIRE, state, Owner(), dc, place,
            drawn.data};
        SendToOwner(WM_DRAWITEM, &asked);
        return;
    }
    const COLORREF oldColor = GetTextColor(dc);
    if (selected) {
        Fill(dc, place, COLOR_HIGHLIGHT);
        SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    } else if (!IsEnabled()) {
        SetTextColor(dc, GetSysColor(COLOR_GRAYTEXT));
    }
    RECT text{place.left + 2, place.top, place.right, place.bottom};
    DrawTextA(dc, drawn.text.c_str(), int(drawn.text.size()), &text,
              DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | (Style() & LBS_USETABSTOPS ? DT_EXPANDTABS : 0));
    SetTextColor(dc, oldColor);
    if (focused) DrawFocusRect(dc, &place);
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

void ListBox::SelectRange(int first, int last, bool select) {
    if (first > last) std::swap(first, last);
    for (int i = std::max(first, 0); i <= std::min(last, Count() - 1); i++)
        items[size_t(i)].selected = select;
    Redraw();
}

int ListBox::SelectedCount() const {
    return int(std::count_if(items.begin(), items.end(), [](const ListItem& item) { return item.selected; }));
}

// What a click or an arrow key does. With the Shift key a range is selected, with the Control key one more.
void ListBox::MoveTo(int item, bool byMouse) {
    if (item < 0 || item >= Count() || (Style() & LBS_NOSEL)) return;
    const bool shift = GetKeyState(VK_SHIFT) < 0, control = GetKeyState(VK_CONTROL) < 0;
    if (combo || !HasManySelected()) {
        if (item == current && !byMouse) return;
    } else if (Style() & LBS_EXTENDEDSEL) {
        const bool wasSelected = items[size_t(item)].selected;
        if (!control) SelectRange(0, Count() - 1, false);
        if (!shift || anchor < 0) anchor = item;
        SelectRange(anchor, item, !control || shift || !wasSelected);
    } else if (byMouse) {
        items[size_t(item)].selected ^= true;
    }
    Select(item);
    Tell(LBN_SELCHANGE);
}

LRESULT ListBox::HandleSelection(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case LB_GETCURSEL:
        return current;
    case LB_SETCURSEL:
        if (HasManySelected()) return LB_ERR;
        Select(IsItem(wParam) ? int(wParam) : -1);
        return current;
    case LB_SELECTSTRING: {
        const int found = FindText(int(wParam), reinterpret_cast<const char*>(lParam), false);
        if (found >= 0) Select(found);
        return found;
    }
    case LB_GETSEL:
        return !IsItem(wParam) ? LB_ERR : HasManySelected() ? items[wParam].selected : int(wParam) == current;
    case LB_SETSEL:
        if (!HasManySelected()) return LB_ERR;
        if (int(lParam) == -1)
            SelectRange(0, Count() - 1, wParam != 0);
        else
            SelectRange(int(lParam), int(lParam), wParam != 0);
        return 0;
    case LB_SELITEMRANGE:
        SelectRange(LOWORD(uintptr_t(lParam)), HIWORD(uintptr_t(lParam)), wParam != 0);
        return 0;
    case LB_GETSELCOUNT:
        return HasManySelected() ? SelectedCount() : LB_ERR;
    case LB_GETSELITEMS: {
        int* places = reinterpret_cast<int*>(lParam);
        WPARAM count = 0;
        for (int i = 0; i < Count() && count < wParam; i++)
            if (items[size_t(i)].selected) places[count++] = i;
        return HasManySelected() ? LRESULT(count) : LB_ERR;
    }
    case LB_GETCARETINDEX:
        return current;
    case LB_SETCARETINDEX:
        Select(IsItem(wParam) ? int(wParam) : -1);
        return 0;
    case LB_GETTOPINDEX:
        return top;
    case LB_SETTOPINDEX:
        ScrollTo(int(wParam));
        return 0;
    case LB_GETITEMRECT:
        if (!IsItem(wParam)) return LB_ERR;
        *reinterpret_cast<RECT*>(lParam) = ItemRect(int(wParam));
        return 0;
    case LB_ITEMFROMPOINT: {
        const int item = ItemAt(PointOf(lParam));
        return item >= 0 ? item : MAKELPARAM(std::max(Count() - 1, 0), 1);
    }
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
    case VK_SPACE:
        if (HasManySelected()) MoveTo(current, true);
        break;
    default:
        break;
    }
}

void ListBox::PressLetter(char letter) {
    const char text[] = {letter, 0};
    if (uint8_t(letter) > ' ' && HasTexts()) MoveTo(FindText(current, text, false), false);
}

void ListBox::PressMouse(POINT point) {
    if (!combo) SetFocus(window);
    MoveTo(ItemAt(point), true);
}

// The list has captured the mouse.
bool ListBox::HandleDropped(UINT message, POINT point) {
    const int item = ItemAt(point);
    POINT onScreen = point;
    ClientToScreen(window, &onScreen);
    switch (message) {
    case WM_MOUSEMOVE:
        if (item >= 0 && item != current) Select(item);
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
        if (item >= 0) {
            Select(item);
            Tell(LBN_SELCHANGE);
        }
        return true;
    default:
        return false;
    }
}

void ListBox::ServeCombo(HWND newCombo, bool drops) {
    combo = newCombo;
    dropsDown = drops;
    MeasureAll();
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
    if (dropsDown && HandleDropped(message, PointOf(lParam))) return 0;
    switch (message) {
    case WM_CREATE:
        hasScrollBar = Style() & WS_VSCROLL;
        MeasureAll();
        UpdateScrollBar();
        return 0;
    case WM_SETFONT:
        StandardControl::Handle(message, wParam, lParam);
        MeasureAll();
        FitHeight();
        UpdateScrollBar();
        return 0;
    case WM_SIZE:
        FitHeight();
        UpdateScrollBar();
        return 0;
    case WM_DESTROY:
        RemoveAll();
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
        return dropsDown ? LRESULT(MA_NOACTIVATE) : StandardControl::Handle(message, wParam, lParam);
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
