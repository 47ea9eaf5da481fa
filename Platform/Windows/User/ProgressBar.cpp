#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>

namespace user {
namespace {
class ProgressBar : public StandardControl {
public:
    explicit ProgressBar(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    void Paint() const;
    LRESULT MoveTo(int value) {
        const int old = std::exchange(position, std::clamp(value, minimum, maximum));
        if (old != position) Redraw();
        return old;
    }

    int minimum = 0, maximum = 100, position = 0, step = 10;
};

void ProgressBar::Paint() const {
    const ControlPaint dc(window, font, WM_CTLCOLORSTATIC);
    dc.FillBackground();
    RECT area = ClientArea();
    DrawEdge(dc, &area, BDR_SUNKENOUTER, BF_RECT);
    InflateRect(&area, -2, -2);
    const bool isSmooth = Style() & PBS_SMOOTH;
    const int width = area.right - area.left, range = std::max(maximum - minimum, 1);
    const int end = area.left + int(int64_t(width) * (position - minimum) / range);
    if (area.top >= area.bottom) return;
    const int block = (area.bottom - area.top) * 2 / 3 + 1, gap = isSmooth ? 0 : 2;
    for (int x = area.left; x < end; x += block)
        Fill(dc, x, area.top, std::min<int>(x + block - gap, isSmooth ? end : area.right), area.bottom,
             COLOR_HIGHLIGHT);
}

LRESULT ProgressBar::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_PAINT:
        Paint();
        return 0;
    case PBM_SETRANGE:
    case PBM_SETRANGE32:
        minimum = message == PBM_SETRANGE ? LOWORD(uintptr_t(lParam)) : int(wParam);
        maximum = std::max(minimum, message == PBM_SETRANGE ? int(HIWORD(uintptr_t(lParam))) : int(lParam));
        MoveTo(position);
        Redraw();
        return 0;
    case PBM_SETPOS:
        return MoveTo(int(wParam));
    case PBM_DELTAPOS:
        return MoveTo(position + int(wParam));
    case PBM_SETSTEP:
        return std::exchange(step, int(wParam));
    case PBM_STEPIT:
        return MoveTo(position + step > maximum ? minimum : position + step);
    case PBM_GETPOS:
        return position;
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}
} // namespace

LRESULT ProgressBarProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<ProgressBar>(window, message, wParam, lParam);
}
} // namespace user
