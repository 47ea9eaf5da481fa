#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>

namespace user {
namespace {
struct TabItem {
    std::string text;
    LPARAM data = 0;
};

class Tabs : public StandardControl {
public:
    explicit Tabs(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    int Height() const { return TextMeasure(font).LineHeight() + 6; }
    RECT Place(int item) const;
    int ItemAt(POINT point) const;
    void Paint() const;
    void DrawItem(HDC dc, int item) const;
    void Choose(int item);
    void Adjust(bool outward, RECT& area) const;

    std::vector<TabItem> items;
    int current = -1;
};

RECT Tabs::Place(int item) const {
    constexpr int kStart = 2, kSpace = 6;
    const TextMeasure measure(font);
    int x = kStart;
    for (int i = 0; i < item; i++) x += int(measure.LabelExtent(items[size_t(i)].text).cx) + 2 * kSpace;
    return {x, 2, x + int(measure.LabelExtent(items[size_t(item)].text).cx) + 2 * kSpace, 2 + Height()};
}

int Tabs::ItemAt(POINT point) const {
    for (int i = 0; i < int(items.size()); i++) {
        const RECT place = Place(i);
        if (PtInRect(&place, point)) return i;
    }
    return -1;
}

// The chosen tab is a little larger, and open to its page.
void Tabs::DrawItem(HDC dc, int item) const {
    RECT place = Place(item);
    if (item == current) InflateRect(&place, 2, 2);
    Fill(dc, place.left, place.top, place.right, place.bottom, COLOR_BTNFACE);
    RECT frame = place;
    DrawEdge(dc, &frame, EDGE_RAISED, BF_LEFT | BF_TOP | BF_RIGHT | BF_SOFT);
    DrawLabel(dc, items[size_t(item)].text, place, DT_SINGLELINE | DT_CENTER | DT_VCENTER, IsEnabled());
    InflateRect(&place, -4, -4);
    if (item == current && HasFocus()) DrawFocusRect(dc, &place);
}

void Tabs::Paint() const {
    const ControlPaint dc(window, font, WM_CTLCOLORSTATIC);
    dc.FillBackground();
    RECT page = ClientArea();
    page.top += 2 + Height();
    DrawEdge(dc, &page, EDGE_RAISED, BF_RECT | BF_SOFT);
    for (int i = 0; i < int(items.size()); i++)
        if (i != current) DrawItem(dc, i);
    if (current >= 0) DrawItem(dc, current);
}

void Tabs::Choose(int item) {
    NMHDR header{};
    if (item < 0 || item >= int(items.size()) || item == current || NotifyWith(header, TCN_SELCHANGING) != 0)
        return;
    current = item;
    Redraw();
    NotifyWith(header, TCN_SELCHANGE);
}

void Tabs::Adjust(bool outward, RECT& area) const {
    constexpr int kEdge = 4;
    const int sign = outward ? -1 : 1;
    area = {area.left + sign * kEdge, area.top + sign * (2 + Height() + kEdge), area.right - sign * kEdge,
            area.bottom - sign * kEdge};
}

LRESULT Tabs::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const bool isItem = wParam < items.size();
    switch (message) {
    case WM_PAINT:
        Paint();
        return 0;
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_SETFOCUS:
    case WM_KILLFOCUS:
        Redraw();
        return 0;
    case WM_LBUTTONDOWN:
        if (ItemAt(PointOf(lParam)) == current && !(Style() & TCS_FOCUSNEVER)) SetFocus(window);
        Choose(ItemAt(PointOf(lParam)));
        return 0;
    case WM_KEYDOWN:
        if (wParam == VK_LEFT || wParam == VK_RIGHT) Choose(current + (wParam == VK_LEFT ? -1 : 1));
        return 0;
    case TCM_INSERTITEM: {
        const auto& added = *reinterpret_cast<const TCITEMA*>(lParam);
        const size_t place = std::min<size_t>(wParam, items.size());
        items.insert(items.begin() + ptrdiff_t(place),
                     {added.mask & TCIF_TEXT ? added.pszText : "", added.lParam});
        if (current < 0 || int(place) <= current) current++;
        Redraw();
        return LRESULT(place);
    }
    case TCM_GETITEM: {
        auto& asked = *reinterpret_cast<TCITEMA*>(lParam);
        if (!isItem) return FALSE;
        if (asked.mask & TCIF_TEXT)
            CopyText(items[wParam].text, asked.pszText, size_t(std::max(asked.cchTextMax, 0)));
        if (asked.mask & TCIF_PARAM) asked.lParam = items[wParam].data;
        return TRUE;
    }
    case TCM_GETITEMCOUNT:
        return LRESULT(items.size());
    case TCM_GETITEMRECT:
        if (isItem) *reinterpret_cast<RECT*>(lParam) = Place(int(wParam));
        return isItem;
    case TCM_GETCURSEL:
        return current;
    case TCM_SETCURSEL: {
        const int old = std::exchange(current, isItem ? int(wParam) : -1);
        Redraw();
        return old;
    }
    case TCM_ADJUSTRECT:
        Adjust(wParam != 0, *reinterpret_cast<RECT*>(lParam));
        return 0;
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}
} // namespace

LRESULT TabProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<Tabs>(window, message, wParam, lParam);
}
} // namespace user
