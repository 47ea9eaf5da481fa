#include "Platform/Host/Desk/Dialogs/DrawnItem.h"

#include "Platform/Host/Desk/Dialogs/DialogWindow.h"
#include "Platform/Host/Ground/State.h"

namespace {
constexpr UINT kLeave = WM_APP;

struct Hover {
    HWND item;
};

POINT PointOf(LPARAM lParam) {
    return {int16_t(LOWORD(uintptr_t(lParam))), int16_t(HIWORD(uintptr_t(lParam)))};
}
} // namespace

void LeaveHoveredItem(HWND newItem) {
    HWND& hovered = State<Hover>().item;
    if (hovered == newItem) return;
    const std::shared_ptr<DialogItem> old = FindItem(hovered);
    hovered = newItem;
    if (old) SendMessageA(old->control, kLeave, 0, 0);
}

bool DrawnItem::TellMouse(uint32_t message, POINT point) const {
    DialogMouse mouse{Bounds(), {int16_t(point.y), int16_t(point.x)}, ModifiersNow()};
    return Tell(message, &mouse);
}

LRESULT DrawnItem::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const POINT point = PointOf(lParam);
    switch (message) {
    case WM_PAINT: {
        PAINTSTRUCT paint;
        Draw(BeginPaint(control, &paint));
        EndPaint(control, &paint);
        return 0;
    }
    case WM_ERASEBKGND: {
        const RECT area = Area();
        FillRect(HDC(uint32_t(wParam)), &area, GetSysColorBrush(COLOR_BTNFACE));
        return 1;
    }
    case WM_LBUTTONDOWN:
        MouseDown(point);
        return 0;
    case WM_LBUTTONDBLCLK:
        DoubleClick(point);
        return 0;
    case WM_LBUTTONUP:
        MouseUp(point);
        return 0;
    case WM_MOUSEMOVE:
        if (State<Hover>().item != control) {
            LeaveHoveredItem(control);
            MouseEnter(point);
        }
        MouseMove(point);
        return 0;
    case kLeave:
        MouseLeave();
        return 0;
    }
    return DialogItem::Handle(message, wParam, lParam);
}
