#include "Platform/Windows/Modules.h"
#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/Person.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>
#include <cstring>

namespace user {
namespace {
struct Tool {
    HWND owner;
    uintptr_t id;
    UINT flags;
    RECT area;
    HINSTANCE instance;
    std::string text;
    bool asksForText;

    HWND Window() const { return flags & TTF_IDISHWND ? FromWord<HWND>(id) : owner; }
    bool Is(const TOOLINFOA& info) const { return owner == info.hwnd && id == info.uId; }
};

// Shows a text beside a tool on which the mouse rests.
class ToolTip : public StandardControl {
public:
    explicit ToolTip(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    void Relay(const MSG& message);
    void Leave();
    bool IsOver(HWND over) const { return over == under || IsChild(under, over); }

private:
    auto FindTool(const TOOLINFOA& info) {
        return std::find_if(tools.begin(), tools.end(), [&](const Tool& tool) { return tool.Is(info); });
    }
    static std::string TextOf(const TOOLINFOA& info);
    std::string AskText(const Tool& tool) const;
    void Add(const TOOLINFOA& info);
    const Tool* ToolAt(HWND under, POINT point) const;
    void ShowFor(const Tool& tool);
    void Rest();
    void Paint() const;

    std::vector<Tool> tools;
    bool active = true;
    HWND under; // the window that the mouse is over, when one of the tools is there
    HWND shownFor;
    uintptr_t shownId = 0;
};

constexpr uintptr_t kRestTimer = 1;
HWND current; // the tool tip that has a tool under the mouse
constexpr char kTip[] = "ToolTipOfWindow";
std::map<uint32_t, WNDPROC> watched; // the windows' own procedures

// Tells the tool tip what the mouse does over a tool.
LRESULT WatchedProcedure(HWND tool, UINT message, WPARAM wParam, LPARAM lParam) {
    const WNDPROC own = watched[tool.Number()];
    ToolTip* tip = ControlOf<ToolTip>(HWND(GetPropA(tool, kTip)));
    if (tip && message >= WM_MOUSEFIRST && message <= WM_MOUSELAST)
        tip->Relay({tool, message, wParam, lParam, 0, {}});
    if (message == WM_NCDESTROY) watched.erase(tool.Number());
    return CallWindowProcA(own, tool, message, wParam, lParam);
}

std::string ToolTip::TextOf(const TOOLINFOA& info) {
    const uintptr_t number = reinterpret_cast<uintptr_t>(info.lpszText);
    if (number >= 0x10000) return info.lpszText;
    char text[256];
    LoadStringA(info.hinst, UINT(number), text, sizeof text);
    return text;
}

std::string ToolTip::AskText(const Tool& tool) const {
    NMTTDISPINFOA asked{};
    asked.hdr = {window, tool.id, TTN_NEEDTEXT};
    asked.lpszText = asked.szText;
    asked.uFlags = tool.flags;
    SendMessageA(tool.owner, WM_NOTIFY, tool.id, LPARAM(&asked));
    TOOLINFOA given{};
    given.hinst = asked.hinst;
    given.lpszText = asked.lpszText;
    return TextOf(given);
}

void ToolTip::Add(const TOOLINFOA& info) {
    const bool asks = info.lpszText == LPSTR_TEXTCALLBACKA;
    tools.push_back(
        {info.hwnd, info.uId, info.uFlags, info.rect, info.hinst, asks ? std::string() : TextOf(info), asks});
    const HWND tool = tools.back().Window();
    if (!(info.uFlags & TTF_SUBCLASS) || ControlOf<ToolTip>(HWND(GetPropA(tool, kTip)))) return;
    SetPropA(tool, kTip, window);
    if (watched.contains(tool.Number())) return; // by a tool tip that has gone
    watched[tool.Number()] = reinterpret_cast<WNDPROC>(
        SetWindowLongPtrA(tool, GWLP_WNDPROC, reinterpret_cast<intptr_t>(WatchedProcedure)));
}

void ToolTip::ShowFor(const Tool& tool) {
    constexpr int kBelowMouse = 20;
    const std::string text = tool.asksForText ? AskText(tool) : tool.text;
    if (text.empty()) return;
    shownFor = tool.owner;
    shownId = tool.id;
    SetWindowTextA(window, text.c_str());
    const SIZE size = TextMeasure(font).LabelExtent(text);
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

const Tool* ToolTip::ToolAt(HWND over, POINT point) const {
    const auto found = std::find_if(tools.begin(), tools.end(), [&](const Tool& tool) {
        return tool.Window() == over && ((tool.flags & TTF_IDISHWND) || PtInRect(&tool.area, point));
    });
    return found == tools.end() ? nullptr : &*found;
}

void ToolTip::Relay(const MSG& message) {
    constexpr UINT kRest = 500;
    const Tool* const tool = ToolAt(message.hwnd, PointOf(message.lParam));
    const bool isShown = tool && tool->owner == shownFor && tool->id == shownId;
    if (isShown && message.message == WM_MOUSEMOVE) return;
    Leave();
    if (!tool || !active) return;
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
    const Tool* const tool =
        IsWindowVisible(under) && PtInRect(&area, point) ? ToolAt(under, point) : nullptr;
    if (tool) ShowFor(*tool);
}

void ToolTip::Paint() const {
    const ControlPaint dc(window, font, WM_CTLCOLORSTATIC);
    RECT area = ClientArea();
    Fill(dc, area, COLOR_INFOBK);
    FrameRect(dc, &area, GetSysColorBrush(COLOR_INFOTEXT));
    SetTextColor(dc, GetSysColor(COLOR_INFOTEXT));
    InflateRect(&area, -3, -2);
    DrawLabel(dc, self.text, area, Style() & TTS_NOPREFIX ? DT_NOPREFIX : 0, true);
}

LRESULT ToolTip::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    auto* info = reinterpret_cast<TOOLINFOA*>(lParam); // of the messages about a tool
    switch (message) {
    case WM_PAINT:
        Paint();
        return 0;
    case WM_TIMER:
        Rest();
        return 0;
    case WM_NCHITTEST:
        return HTTRANSPARENT;
    case TTM_ACTIVATE:
        active = wParam != 0;
        if (!active) Leave();
        return 0;
    case TTM_ADDTOOL:
        Add(*info);
        return TRUE;
    case TTM_DELTOOL:
        if (FindTool(*info) != tools.end()) tools.erase(FindTool(*info));
        return 0;
    case TTM_NEWTOOLRECT:
        if (FindTool(*info) != tools.end()) FindTool(*info)->area = info->rect;
        return 0;
    case TTM_UPDATETIPTEXT:
        if (const auto tool = FindTool(*info); tool != tools.end()) {
            tool->asksForText = info->lpszText == LPSTR_TEXTCALLBACKA;
            if (!tool->asksForText) tool->text = TextOf(*info);
        }
        return 0;
    case TTM_GETTEXT:
        if (const auto tool = FindTool(*info); tool != tools.end())
            std::strcpy(info->lpszText, (tool->asksForText ? AskText(*tool) : tool->text).c_str());
        return 0;
    case TTM_GETTOOLCOUNT:
        return LRESULT(tools.size());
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
