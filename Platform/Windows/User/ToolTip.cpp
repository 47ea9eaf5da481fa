#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/Person.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>

namespace user {
namespace {
struct Tool {
    HWND window;
    std::string text;
};

// Shows a text beside a tool on which the mouse rests. Its owner tells what the mouse does there.
class ToolTip : public StandardControl {
public:
    explicit ToolTip(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    void Leave();
    bool IsOver(HWND over) const { return over == under || IsChild(under, over); }

private:
    const Tool* Find(HWND tool) const;
    void ShowFor(const Tool& tool);
    void Relay(const MSG& message);
    void Rest();
    void Paint() const;

    std::vector<Tool> tools;
    HWND under; // the tool that the mouse is over
    HWND shownFor;
};

constexpr uintptr_t kRestTimer = 1;
HWND current; // the tool tip that has a tool under the mouse

void ToolTip::ShowFor(const Tool& tool) {
    constexpr int kBelowMouse = 20;
    if (tool.text.empty()) return;
    shownFor = tool.window;
    SetWindowTextA(window, tool.text.c_str());
    const SIZE size = TextMeasure(font).LabelExtent(tool.text);
    POINT mouse;
    GetCursorPos(&mouse);
    const int width = size.cx + 6, height = size.cy + 4;
    SetWindowPos(window, HWND_TOPMOST, std::min<int>(mouse.x, GetSystemMetrics(SM_CXSCREEN) - width),
                 mouse.y + kBelowMouse, width, height, SWP_NOACTIVATE | SWP_SHOWWINDOW);
}

void ToolTip::Leave() {
    current = under = shownFor = {};
    KillTimer(window, kRestTimer);
    ShowWindow(window, SW_HIDE);
}

const Tool* ToolTip::Find(HWND tool) const {
    const auto found = std::ranges::find(tools, tool, &Tool::window);
    return found == tools.end() ? nullptr : &*found;
}

void ToolTip::Relay(const MSG& message) {
    constexpr UINT kRest = 500;
    const Tool* const tool = Find(message.hwnd);
    if (tool && tool->window == shownFor && message.message == WM_MOUSEMOVE) return;
    Leave();
    if (!tool) return;
    current = window;
    under = message.hwnd;
    SetTimer(window, kRestTimer, kRest, nullptr);
}

// While a button is down the mouse works and doesn't rest.
void ToolTip::Rest() {
    if (person::IsPressed(VK_LBUTTON) || person::IsPressed(VK_RBUTTON)) return;
    KillTimer(window, kRestTimer);
    POINT point;
    GetCursorPos(&point);
    ScreenToClient(under, &point);
    RECT area{};
    GetClientRect(under, &area);
    const Tool* const tool = Find(under);
    if (tool && IsWindowVisible(under) && PtInRect(&area, point)) ShowFor(*tool);
}

void ToolTip::Paint() const {
    const ControlPaint dc(window, font, WM_CTLCOLORSTATIC);
    RECT area = ClientArea();
    Fill(dc, area, COLOR_INFOBK);
    FrameRect(dc, &area, GetSysColorBrush(COLOR_INFOTEXT));
    SetTextColor(dc, GetSysColor(COLOR_INFOTEXT));
    InflateRect(&area, -3, -2);
    DrawLabel(dc, self.text, area, 0, true);
}

LRESULT ToolTip::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto* info = reinterpret_cast<const TOOLINFOA*>(lParam); // of the messages about a tool
    switch (message) {
    case WM_PAINT:
        Paint();
        return 0;
    case WM_TIMER:
        Rest();
        return 0;
    case WM_NCHITTEST:
        return HTTRANSPARENT;
    case TTM_ADDTOOL:
        tools.push_back({FromWord<HWND>(info->uId), info->lpszText});
        return TRUE;
    case TTM_DELTOOL:
        std::erase_if(tools, [&](const Tool& tool) { return tool.window == FromWord<HWND>(info->uId); });
        return 0;
    case TTM_RELAYEVENT:
        Relay(*reinterpret_cast<const MSG*>(lParam));
        return 0;
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}
} // namespace

void LeaveToolTip(HWND over) {
    ToolTip* const tip = ControlOf<ToolTip>(current);
    if (tip && !tip->IsOver(over)) tip->Leave();
}

LRESULT ToolTipProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<ToolTip>(window, message, wParam, lParam);
}
} // namespace user
