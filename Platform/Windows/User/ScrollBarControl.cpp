#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/ScrollBars.h"
#include "Platform/Windows/User/StandardControls.h"

namespace user {
namespace {
class ScrollBar : public StandardControl {
public:
    using StandardControl::StandardControl;
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    bool IsVertical() const { return Style() & SBS_VERT; }
    void Change(const SCROLLINFO& info, bool redraw);
    void PressKey(int key) const;

    ScrollState state{.maximum = 0};
};

void ScrollBar::Change(const SCROLLINFO& info, bool redraw) {
    if (ChangeScrollState(state, info) && redraw) Redraw();
}

void ScrollBar::PressKey(int key) const {
    constexpr struct {
        int key, code;
    } kCodes[] = {{VK_LEFT, SB_LINEUP},   {VK_UP, SB_LINEUP},    {VK_RIGHT, SB_LINEDOWN},
                  {VK_DOWN, SB_LINEDOWN}, {VK_PRIOR, SB_PAGEUP}, {VK_NEXT, SB_PAGEDOWN},
                  {VK_HOME, SB_TOP},      {VK_END, SB_BOTTOM}};
    for (const auto& entry : kCodes)
        if (entry.key == key)
            SendMessageA(GetParent(window), IsVertical() ? WM_VSCROLL : WM_HSCROLL, WPARAM(entry.code),
                         LPARAM(ToWord(window)));
}

LRESULT ScrollBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT: {
        const ControlPaint dc(window, font, WM_CTLCOLORSCROLLBAR);
        ScrollState shown = state;
        shown.enabled = IsEnabled();
        DrawScrollBar(dc, ClientArea(), IsVertical(), shown);
        return 0;
    }
    case WM_GETDLGCODE:
        return DLGC_WANTARROWS;
    case WM_LBUTTONDOWN:
    case WM_LBUTTONDBLCLK: {
        const POINT origin = ClientOrigin(self), point = PointOf(lParam);
        if (Style() & WS_TABSTOP) SetFocus(window);
        TrackScrollBar(GetParent(window), window, IsVertical(), gdi::Moved(ClientArea(), origin.x, origin.y),
                       state, {origin.x + point.x, origin.y + point.y});
        return 0;
    }
    case WM_KEYDOWN:
        PressKey(int(wParam));
        return 0;
    case SBM_SETPOS: {
        const int old = state.position;
        Change({sizeof(SCROLLINFO), SIF_POS, 0, 0, 0, int(wParam), 0}, lParam != 0);
        return old;
    }
    case SBM_GETPOS:
        return state.position;
    case SBM_SETRANGE:
    case SBM_SETRANGEREDRAW:
        Change({sizeof(SCROLLINFO), SIF_RANGE, int(wParam), int(lParam), 0, 0, 0},
               message == SBM_SETRANGEREDRAW);
        return state.position;
    case SBM_GETRANGE:
        *reinterpret_cast<int*>(wParam) = state.minimum;
        *reinterpret_cast<int*>(lParam) = state.maximum;
        return 0;
    case SBM_SETSCROLLINFO:
        Change(*reinterpret_cast<const SCROLLINFO*>(lParam), wParam != 0);
        return state.position;
    case SBM_GETSCROLLINFO:
        ReadScrollState(state, *reinterpret_cast<SCROLLINFO*>(lParam));
        return TRUE;
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}
} // namespace

LRESULT ScrollBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<ScrollBar>(window, message, wParam, lParam);
}
} // namespace user
