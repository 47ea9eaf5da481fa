// A bar is a tab control. When a module draws its buttons, their places, painting and clicks are taken over
// here.
#include "Core/API/PaletteBars.h"
#include "Platform/Host/Desk/Palettes/Palettes.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <map>
#include <string>
#include <vector>

namespace {
constexpr int kUsualWidth = 60, kPageEdge = 4; // pixels

struct Button {
    std::string label;
    HICON icon;
    int width;
};
struct DrawnBar {
    WNDPROC tabs = nullptr;
    DrawBarButtonProc draw = nullptr;
    std::vector<Button> buttons;
};
struct DrawnBars {
    std::map<uint32_t, DrawnBar> all;
};

DrawnBar& BarOf(HWND window) {
    return State<DrawnBars>().all[window.Number()];
}

// The buttons are shared evenly among as few rows as hold them, and stretched to fill those.
class Layout {
public:
    explicit Layout(HWND window)
        : window(window), buttons(BarOf(window).buttons), count(int(buttons.size())),
          current(int(SendMessageA(window, TCM_GETCURSEL, 0, 0))) {
        GetClientRect(window, &area);
        const int needed = std::max(WidthOf(0, count) - 1, 0) / std::max<int>(area.right - kPageEdge, 1) + 1;
        perRow = std::max((count + needed - 1) / needed, 1);
        rows = std::max((count + perRow - 1) / perRow, 1);
    }

    BarButton At(int index) const {
        const int first = index - index % perRow, end = std::min(first + perRow, count);
        const int length = area.right - kPageEdge - kBarRowShift * (rows - 1);
        const auto edge = [&](int before) { return length * WidthOf(first, before) / WidthOf(first, end); };
        const int behind = (std::max(current, 0) / perRow - index / perRow + rows) % rows;
        const Button& button = buttons[size_t(index)];
        return {button.label.c_str(),
                button.icon,
                IsWindowEnabled(window) != 0,
                index + 1 == end,
                rows - behind,
                rows,
                edge(index),
                edge(index + 1),
                0,
                length};
    }

    // From the back to the front.
    std::vector<int> InDrawingOrder() const {
        std::vector<int> order;
        for (int row = 1; row <= rows; row++)
            for (int i = 0; i < count; i++)
                if (i != current && At(i).row == row) order.push_back(i);
        if (current >= 0 && current < count) order.push_back(current);
        return order;
    }

    void Adjust(bool outward, RECT& place) const {
        const int sign = outward ? -1 : 1;
        place.left += sign * kPageEdge;
        place.top += sign * (kBarRowTop + kBarRowStep * rows + kBarButtonHeight + kPageEdge);
        place.right -= sign * (2 * kPageEdge + kBarRowShift * (rows - 1));
        place.bottom -= sign * kPageEdge;
    }

    void Paint() const {
        PAINTSTRUCT paint;
        const HDC context = BeginPaint(window, &paint);
        FillRect(context, &area, hostGlobals->paletteBrush);
        for (const int index : InDrawingOrder()) BarOf(window).draw(context, window, index, index == current);
        EndPaint(window, &paint);
    }

    void Click(POINT point) const {
        int hit = current;
        for (const int index : InDrawingOrder())
            if (const RECT place = GetPaletteTabRect(At(index)); PtInRect(&place, point)) hit = index;
        if (hit != current) SelectBarButton(window, hit);
    }

private:
    int WidthOf(int first, int end) const {
        int width = 0;
        for (int i = first; i < end; i++) width += buttons[size_t(i)].width;
        return width;
    }

    const HWND window;
    const std::vector<Button>& buttons;
    const int count, current;
    RECT area{};
    int perRow, rows;
};

LRESULT BarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    DrawnBar& bar = BarOf(window);
    const WNDPROC tabs = bar.tabs;
    if (message == kBarSetDrawProc) return bar.draw = reinterpret_cast<DrawBarButtonProc>(lParam), 0;
    if (message == WM_NCDESTROY) State<DrawnBars>().all.erase(window.Number());
    if (message == WM_NCDESTROY || !bar.draw) return CallWindowProcA(tabs, window, message, wParam, lParam);
    const bool isButton = wParam < bar.buttons.size();
    switch (message) {
    case WM_PAINT:
        Layout(window).Paint();
        return 0;
    case WM_LBUTTONDOWN:
        Layout(window).Click({int16_t(LOWORD(uintptr_t(lParam))), int16_t(HIWORD(uintptr_t(lParam)))});
        return 0;
    case kBarGetButton:
        if (isButton) *reinterpret_cast<BarButton*>(lParam) = Layout(window).At(int(wParam));
        return isButton;
    case TCM_GETITEMRECT:
        if (isButton) *reinterpret_cast<RECT*>(lParam) = GetPaletteTabRect(Layout(window).At(int(wParam)));
        return isButton;
    case TCM_ADJUSTRECT:
        Layout(window).Adjust(wParam != 0, *reinterpret_cast<RECT*>(lParam));
        return 0;
    default:
        return CallWindowProcA(tabs, window, message, wParam, lParam);
    }
}
} // namespace

void LetModuleDrawBar(HWND bar) {
    BarOf(bar).tabs = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrA(bar, GWLP_WNDPROC, reinterpret_cast<intptr_t>(BarProcedure)));
}

void NoteBarButton(HWND bar, const char* label, HICON icon, int32_t width) {
    BarOf(bar).buttons.push_back({label, icon, width > 0 ? width : kUsualWidth});
}
