#include "Platform/Windows/User/Control.h"

#include "Platform/Windows/User/Look.h"

namespace user {
LRESULT StandardControl::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETFONT:
        font = FromWord<HFONT>(wParam);
        if (lParam) Redraw();
        return 0;
    case WM_GETFONT:
        return LRESULT(ToWord(font));
    case WM_ENABLE:
        Redraw();
        return 0;
    case WM_SETTEXT: {
        const LRESULT result = DefWindowProcA(window, message, wParam, lParam);
        Redraw();
        return result;
    }
    case WM_ERASEBKGND:
        return TRUE; // drawn with the rest
    default:
        return DefWindowProcA(window, message, wParam, lParam);
    }
}

LRESULT StandardControl::Notify(int code) const {
    return SendMessageA(GetParent(window), WM_COMMAND, WPARAM(MAKELPARAM(self.id, code)) & 0xFFFFFFFF,
                        LPARAM(ToWord(window)));
}

LRESULT StandardControl::NotifyWith(NMHDR& header, UINT code) const {
    header = {window, uintptr_t(self.id), code};
    return SendMessageA(GetParent(window), WM_NOTIFY, WPARAM(self.id), LPARAM(&header));
}

ControlPaint::ControlPaint(HWND control, HFONT font, UINT colorMessage) : control(control) {
    BeginPaint(control, &paint);
    oldFont = SelectObject(paint.hdc, font ? font : SystemFont());
    SetBkMode(paint.hdc, TRANSPARENT);
    const LPARAM handle = LPARAM(ToWord(control));
    background = FromWord<HBRUSH>(
        uintptr_t(SendMessageA(GetParent(control), colorMessage, ToWord(paint.hdc), handle)));
    // A dialog procedure that has no wish answers 0.
    if (!background)
        background =
            FromWord<HBRUSH>(uintptr_t(DefWindowProcA(control, colorMessage, ToWord(paint.hdc), handle)));
}

ControlPaint::~ControlPaint() {
    SelectObject(paint.hdc, oldFont);
    EndPaint(control, &paint);
}

void ControlPaint::FillBackground() const {
    RECT area;
    GetClientRect(control, &area);
    FillRect(paint.hdc, &area, background);
}
} // namespace user
