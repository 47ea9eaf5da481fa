#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>

namespace user {
namespace {
class TrackBar : public StandardControl {
public:
    explicit TrackBar(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    static constexpr int kMargin = 8, kThumbWidth = 11, kThumbHeight = 21, kTick = 4; // pixels

    bool IsVertical() const { return Style() & TBS_VERT; }
    int Length() const { return IsVertical() ? ClientArea().bottom : ClientArea().right; }
    // A rectangle that is given along the bar and across it.
    RECT Across(int start, int top, int end, int bottom) const {
        return IsVertical() ? RECT{top, start, bottom, end} : RECT{start, top, end, bottom};
    }
    int PlaceOf(int value) const;
    int ValueAt(int place) const;
    RECT Thumb() const;
    RECT Channel() const {
        return Across(kMargin, kThumbHeight / 2, Length() - kMargin, kThumbHeight / 2 + 4);
    }
    void Paint() const;
    void MoveTo(int value, int code);
    void FollowMouse(POINT point);
    void PressKey(int key);
    void SetRange(int newMinimum, int newMaximum);

    int minimum = 0, maximum = 100, position = 0, line = 1, page = 20, tickStep = 1;
};

int TrackBar::PlaceOf(int value) const {
    const int room = Length() - 2 * kMargin, range = std::max(maximum - minimum, 1);
    return kMargin + int(int64_t(room) * (value - minimum) / range);
}

int TrackBar::ValueAt(int place) const {
    const int room = std::max(Length() - 2 * kMargin, 1);
    return std::clamp(minimum + int((int64_t(place - kMargin) * (maximum - minimum) + room / 2) / room),
                      minimum, maximum);
}

RECT TrackBar::Thumb() const {
    const int middle = PlaceOf(position);
    return Across(middle - kThumbWidth / 2, 2, middle + kThumbWidth / 2 + 1, 2 + kThumbHeight);
}

void TrackBar::Paint() const {
    const ControlPaint dc(window, font, WM_CTLCOLORSTATIC);
    dc.FillBackground();
    RECT channel = Channel(), thumb = Thumb();
    DrawEdge(dc, &channel, EDGE_SUNKEN, BF_RECT);
    if (!(Style() & TBS_NOTICKS) && tickStep > 0)
        for (int value = minimum; value <= maximum;
             value += Style() & TBS_AUTOTICKS ? tickStep : std::max(maximum - minimum, 1)) {
            const int place = PlaceOf(value);
            Fill(dc, Across(place, kThumbHeight + 3, place + 1, kThumbHeight + 3 + kTick), COLOR_BTNTEXT);
        }
    DrawEdge(dc, &thumb, EDGE_RAISED, BF_RECT | BF_MIDDLE | BF_SOFT);
    if (!IsWindowEnabled(window)) // every second pixel
        for (int y = thumb.top + 2; y < thumb.bottom - 2; ++y)
            for (int x = thumb.left + 2 + y % 2; x < thumb.right - 2; x += 2)
                Fill(dc, x, y, x + 1, y + 1, COLOR_BTNHIGHLIGHT);
    RECT area = ClientArea();
    if (HasFocus()) DrawFocusRect(dc, &area);
}

void TrackBar::MoveTo(int value, int code) {
    position = std::clamp(value, minimum, maximum);
    Redraw();
    const bool hasPlace = code == TB_THUMBTRACK || code == TB_THUMBPOSITION;
    SendMessageA(GetParent(window), IsVertical() ? WM_VSCROLL : WM_HSCROLL,
                 WPARAM(MAKELPARAM(code, hasPlace ? position : 0)) & 0xFFFFFFFF, LPARAM(ToWord(window)));
}

void TrackBar::FollowMouse(POINT press) {
    const RECT thumb = Thumb();
    const auto along = [&](POINT point) { return IsVertical() ? point.y : point.x; };
    const bool onThumb = PtInRect(&thumb, press);
    const int grip = along(press) - PlaceOf(position);
    if (!onThumb) MoveTo(position + (grip < 0 ? -page : page), grip < 0 ? TB_PAGEUP : TB_PAGEDOWN);
    SetCapture(window);
    for (MSG message = NextWhilePressed(); message.message != WM_LBUTTONUP; message = NextWhilePressed()) {
        const int value = ValueAt(along(PointOf(message.lParam)) - grip);
        if (onThumb && message.message == WM_MOUSEMOVE && value != position) MoveTo(value, TB_THUMBTRACK);
    }
    ReleaseCapture();
    if (onThumb) MoveTo(position, TB_THUMBPOSITION);
    MoveTo(position, TB_ENDTRACK);
}

void TrackBar::PressKey(int key) {
    switch (key) {
    case VK_LEFT:
    case VK_UP:
        MoveTo(position - line, TB_LINEUP);
        break;
    case VK_RIGHT:
    case VK_DOWN:
        MoveTo(position + line, TB_LINEDOWN);
        break;
    case VK_PRIOR:
        MoveTo(position - page, TB_PAGEUP);
        break;
    case VK_NEXT:
        MoveTo(position + page, TB_PAGEDOWN);
        break;
    case VK_HOME:
        MoveTo(minimum, TB_TOP);
        break;
    case VK_END:
        MoveTo(maximum, TB_BOTTOM);
        break;
    default:
        return;
    }
    MoveTo(position, TB_ENDTRACK);
}

void TrackBar::SetRange(int newMinimum, int newMaximum) {
    minimum = newMinimum;
    maximum = std::max(newMinimum, newMaximum);
    position = std::clamp(position, minimum, maximum);
    page = std::max((maximum - minimum) / 5, 1);
    Redraw();
}

LRESULT TrackBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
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
        SetFocus(window);
        FollowMouse(PointOf(lParam));
        return 0;
    case WM_KEYDOWN:
        PressKey(int(wParam));
        return 0;
    case TBM_GETPOS:
        return position;
    case TBM_SETPOS:
        position = std::clamp(int(lParam), minimum, maximum);
        Redraw();
        return 0;
    case TBM_GETRANGEMIN:
        return minimum;
    case TBM_GETRANGEMAX:
        return maximum;
    case TBM_SETRANGE:
        SetRange(int16_t(LOWORD(uintptr_t(lParam))), int16_t(HIWORD(uintptr_t(lParam))));
        return 0;
    case TBM_SETRANGEMIN:
        SetRange(int(lParam), maximum);
        return 0;
    case TBM_SETRANGEMAX:
        SetRange(minimum, int(lParam));
        return 0;
    case TBM_SETTICFREQ:
        tickStep = int(wParam);
        Redraw();
        return 0;
    case TBM_GETPAGESIZE:
        return page;
    case TBM_SETPAGESIZE:
        return std::exchange(page, int(lParam));
    case TBM_GETLINESIZE:
        return line;
    case TBM_SETLINESIZE:
        return std::exchange(line, int(lParam));
    case TBM_GETTHUMBRECT:
        *reinterpret_cast<RECT*>(lParam) = Thumb();
        return 0;
    case TBM_GETCHANNELRECT:
        *reinterpret_cast<RECT*>(lParam) = Channel();
        return 0;
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}
} // namespace

LRESULT TrackBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<TrackBar>(window, message, wParam, lParam);
}
} // namespace user
