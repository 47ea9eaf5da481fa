#include "Platform/Windows/User/ScrollBars.h"

#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/Look.h"

#include <algorithm>

namespace user {
namespace {
constexpr int kArrow = 16, kSmallestThumb = 8;

// The bar along its direction, from its start.
struct Layout {
    int length, arrow;             // an arrow at both ends
    int thumbStart = 0, thumb = 0; // no thumb when there is nothing to scroll

    Layout(int length, const ScrollState& state) : length(length), arrow(std::min(kArrow, length / 2)) {
        const int track = length - 2 * arrow;
        const int range = state.maximum - state.minimum + 1;
        const int steps = state.LastPosition() - state.minimum;
        if (!state.enabled || steps <= 0 || track <= kSmallestThumb) return;
        thumb = state.page > 0 ? std::max(int(int64_t(track) * state.page / range), kSmallestThumb)
                               : std::min(kArrow, track);
        thumbStart = arrow + int(int64_t(track - thumb) * (state.position - state.minimum) / steps);
    }
    int PositionAt(int start, const ScrollState& state) const {
        const int room = length - 2 * arrow - thumb, steps = state.LastPosition() - state.minimum;
        if (room <= 0) return state.minimum;
        const int offset = std::clamp(start - arrow, 0, room);
        return state.minimum + int((int64_t(offset) * steps + room / 2) / room);
    }
};

RECT Part(const RECT& area, bool vertical, int start, int end) {
    return vertical ? RECT{area.left, area.top + start, area.right, area.top + end}
                    : RECT{area.left + start, area.top, area.left + end, area.bottom};
}
} // namespace

void DrawScrollBar(HDC dc, const RECT& area, bool vertical, const ScrollState& state) {
    const Layout layout(vertical ? area.bottom - area.top : area.right - area.left, state);
    const UINT inactive = layout.thumb ? 0 : DFCS_INACTIVE;
    RECT first = Part(area, vertical, 0, layout.arrow);
    RECT last = Part(area, vertical, layout.length - layout.arrow, layout.length);
    RECT track = Part(area, vertical, layout.arrow, layout.length - layout.arrow);
    RECT thumb = Part(area, vertical, layout.thumbStart, layout.thumbStart + layout.thumb);
    Fill(dc, track, COLOR_SCROLLBAR);
    // The track is between the colours of buttons and their highlight.
    for (int y = track.top; y < track.bottom; y++)
        for (int x = track.left + (y & 1); x < track.right; x += 2)
            SetPixelV(dc, x, y, GetSysColor(COLOR_BTNHIGHLIGHT));
    DrawFrameControl(dc, &first, DFC_SCROLL, (vertical ? DFCS_SCROLLUP : DFCS_SCROLLLEFT) | inactive);
    DrawFrameControl(dc, &last, DFC_SCROLL, (vertical ? DFCS_SCROLLDOWN : DFCS_SCROLLRIGHT) | inactive);
    if (layout.thumb) DrawEdge(dc, &thumb, EDGE_RAISED, BF_RECT | BF_MIDDLE);
}

void TrackScrollBar(HWND window, bool vertical, const RECT& onScreen, const ScrollState& state, POINT press) {
    const auto along = [&](POINT point) {
        return vertical ? point.y - onScreen.top : point.x - onScreen.left;
    };
    const auto send = [&](int code, int position) {
        SendMessageA(window, vertical ? WM_VSCROLL : WM_HSCROLL, WPARAM(MAKELPARAM(code, position)), 0);
    };
    const Layout layout(vertical ? onScreen.bottom - onScreen.top : onScreen.right - onScreen.left, state);
    if (!layout.thumb) return;
    const int start = along(press);
    const bool onThumb = start >= layout.thumbStart && start < layout.thumbStart + layout.thumb;
    if (!onThumb)
        send(start < layout.arrow                    ? SB_LINEUP
             : start >= layout.length - layout.arrow ? SB_LINEDOWN
             : start < layout.thumbStart             ? SB_PAGEUP
                                                     : SB_PAGEDOWN,
             0);

    SetCapture(window);
    int position = state.position;
    for (MSG message = NextWhilePressed(); message.message != WM_LBUTTONUP; message = NextWhilePressed()) {
        if (!onThumb || message.message != WM_MOUSEMOVE) continue;
        const int wanted = layout.PositionAt(layout.thumbStart + along(message.pt) - start, state);
        if (std::exchange(position, wanted) == wanted) continue;
        send(SB_THUMBTRACK, position);
    }
    ReleaseCapture();
    if (onThumb) send(SB_THUMBPOSITION, position);
    send(SB_ENDSCROLL, 0);
}

bool ChangeScrollState(ScrollState& state, const SCROLLINFO& info) {
    const ScrollState old = state;
    if (info.fMask & SIF_RANGE) {
        state.minimum = info.nMin;
        state.maximum = std::max(info.nMin, info.nMax);
    }
    if (info.fMask & SIF_PAGE) state.page = int(info.nPage);
    if (info.fMask & SIF_POS) state.position = info.nPos;
    state.page = std::clamp(state.page, 0, state.maximum - state.minimum + 1);
    state.position = std::clamp(state.position, state.minimum, state.LastPosition());
    return old.minimum != state.minimum || old.maximum != state.maximum || old.page != state.page ||
           old.position != state.position;
}

} // namespace user

using namespace user;

// Null when there is no such window.
static ScrollState* EdgeBar(HWND handle, int bar) {
    Window* window = Find(handle);
    return window && (bar == SB_HORZ || bar == SB_VERT) ? &window->scroll[bar] : nullptr;
}

int SetScrollInfo(HWND window, int bar, const SCROLLINFO* info, BOOL redraw) {
    ScrollState* state = EdgeBar(window, bar);
    if (!state) return 0;
    const bool changed = ChangeScrollState(*state, *info);
    if (info->fMask & (SIF_RANGE | SIF_PAGE)) {
        const bool needed = state->LastPosition() > state->minimum;
        state->enabled = needed;
        ShowScrollBar(window, bar, needed || (info->fMask & SIF_DISABLENOSCROLL));
    }
    if (changed && redraw) RedrawWindow(window, nullptr, {}, RDW_FRAME | RDW_INVALIDATE | RDW_NOCHILDREN);
    return state->position;
}

BOOL ShowScrollBar(HWND handle, int bar, BOOL show) {
    Window* window = Find(handle);
    if (!window) return FALSE;
    const DWORD flag = bar == SB_HORZ ? WS_HSCROLL : WS_VSCROLL;
    if (window->Has(flag) == (show != 0)) return TRUE;
    window->style ^= flag;
    return SetWindowPos(handle, {}, 0, 0, 0, 0,
                        SWP_NOMOVE | SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE | SWP_FRAMECHANGED);
}
