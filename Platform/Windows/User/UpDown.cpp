#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>

namespace user {
namespace {
class UpDown : public StandardControl {
public:
    explicit UpDown(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);
    bool PressKey(int key);

private:
    bool IsHorizontal() const { return Style() & UDS_HORZ; }
    RECT Arrow(bool up) const;
    void Paint() const;
    void SetBuddy(HWND newBuddy);
    void Step(int delta);
    void MoveTo(int value);
    void ReadBuddy();

    HWND buddy;
    WNDPROC buddyProcedure = nullptr; // its own, behind the one that gets the arrow keys
    int minimum = 100, maximum = 0,
        position = 0; // the arrow up goes toward the maximum, which may be the smaller one
    int pressed = 0;  // 1 up, -1 down

    friend LRESULT BuddyProcedure(HWND, UINT, WPARAM, LPARAM);
};

constexpr char kOwner[] = "UpDownOfBuddy";

LRESULT BuddyProcedure(HWND buddy, UINT message, WPARAM wParam, LPARAM lParam) {
    UpDown* owner = ControlOf<UpDown>(HWND(GetPropA(buddy, kOwner)));
    if (!owner) return DefWindowProcA(buddy, message, wParam, lParam);
    if (message == WM_KEYDOWN && owner->PressKey(int(wParam))) return 0;
    return CallWindowProcA(owner->buddyProcedure, buddy, message, wParam, lParam);
}

// The first of them is above or, when the arrows lie side by side, the right one.
RECT UpDown::Arrow(bool up) const {
    RECT area = ClientArea();
    LONG& edge = IsHorizontal() ? (up ? area.left : area.right) : up ? area.bottom : area.top;
    edge = IsHorizontal() ? area.right / 2 : area.bottom / 2;
    return area;
}

void UpDown::Paint() const {
    const ControlPaint dc(window, font, WM_CTLCOLORBTN);
    for (const bool up : {true, false}) {
        RECT arrow = Arrow(up);
        const UINT glyph = IsHorizontal() ? (up ? DFCS_SCROLLRIGHT : DFCS_SCROLLLEFT)
                           : up           ? DFCS_SCROLLUP
                                          : DFCS_SCROLLDOWN;
        const bool isPressed = pressed == (up ? 1 : -1);
        DrawFrameControl(dc, &arrow, DFC_SCROLL,
                         glyph | (isPressed ? DFCS_PUSHED : 0) | (IsEnabled() ? 0 : DFCS_INACTIVE));
    }
}

void UpDown::SetBuddy(HWND newBuddy) {
    buddy = newBuddy;
    if (!buddy) return;
    if (Style() & UDS_ARROWKEYS) {
        SetPropA(buddy, kOwner, window);
        buddyProcedure = reinterpret_cast<WNDPROC>(
            SetWindowLongPtrA(buddy, GWLP_WNDPROC, reinterpret_cast<intptr_t>(BuddyProcedure)));
    }
    if (!(Style() & (UDS_ALIGNLEFT | UDS_ALIGNRIGHT))) return;
    // The arrows take a part of the buddy's place.
    constexpr int kWidth = 15;
    RECT place;
    GetWindowRect(buddy, &place);
    MapWindowPoints({}, GetParent(window), reinterpret_cast<POINT*>(&place), 2);
    const bool isRight = Style() & UDS_ALIGNRIGHT;
    const int height = place.bottom - place.top, rest = place.right - place.left - kWidth;
    MoveWindow(buddy, isRight ? place.left : place.left + kWidth, place.top, rest, height, TRUE);
    MoveWindow(window, isRight ? place.left + rest : place.left, place.top, kWidth, height, TRUE);
}

void UpDown::ReadBuddy() {
    BOOL isNumber = FALSE;
    const int value = int(GetDlgItemInt(GetParent(buddy), GetDlgCtrlID(buddy), &isNumber, TRUE));
    if ((Style() & UDS_SETBUDDYINT) && isNumber)
        position = std::clamp(value, std::min(minimum, maximum), std::max(minimum, maximum));
}

void UpDown::MoveTo(int value) {
    position = std::clamp(value, std::min(minimum, maximum), std::max(minimum, maximum));
    if ((Style() & UDS_SETBUDDYINT) && buddy) SetWindowTextA(buddy, std::to_string(position).c_str());
}

void UpDown::Step(int direction) {
    ReadBuddy();
    NMUPDOWN record{};
    record.iPos = position;
    record.iDelta = maximum >= minimum ? direction : -direction;
    if (NotifyWith(record.hdr, UDN_DELTAPOS) != 0) return;
    const int wanted = position + record.iDelta, low = std::min(minimum, maximum),
              high = std::max(minimum, maximum);
    MoveTo((Style() & UDS_WRAP) && wanted > high  ? low
           : (Style() & UDS_WRAP) && wanted < low ? high
                                                  : wanted);
    SendMessageA(GetParent(window), IsHorizontal() ? WM_HSCROLL : WM_VSCROLL,
                 WPARAM(MAKELPARAM(SB_THUMBPOSITION, position)) & 0xFFFFFFFF, LPARAM(ToWord(window)));
}

bool UpDown::PressKey(int key) {
    if (key != VK_UP && key != VK_DOWN) return false;
    Step(key == VK_UP ? 1 : -1);
    return true;
}

LRESULT UpDown::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
        if (Style() & UDS_AUTOBUDDY) SetBuddy(GetWindow(window, GW_HWNDPREV));
        return 0;
    case WM_DESTROY:
        if (buddyProcedure && IsWindow(buddy))
            SetWindowLongPtrA(buddy, GWLP_WNDPROC, reinterpret_cast<intptr_t>(buddyProcedure));
        return 0;
    case WM_PAINT:
        Paint();
        return 0;
    case WM_LBUTTONDOWN: {
        const RECT up = Arrow(true);
        pressed = PtInRect(&up, PointOf(lParam)) ? 1 : -1;
        if (buddy) SetFocus(buddy);
        SetCapture(window);
        Redraw();
        Step(pressed);
        return 0;
    }
    case WM_LBUTTONUP:
        pressed = 0;
        ReleaseCapture();
        Redraw();
        return 0;
    case UDM_SETRANGE:
        maximum = int16_t(LOWORD(uintptr_t(lParam)));
        minimum = int16_t(HIWORD(uintptr_t(lParam)));
        return 0;
    case UDM_GETRANGE:
        return MAKELPARAM(maximum, minimum);
    case UDM_SETRANGE32:
        minimum = int(wParam);
        maximum = int(lParam);
        return 0;
    case UDM_GETRANGE32:
        if (wParam) *reinterpret_cast<int*>(wParam) = minimum;
        if (lParam) *reinterpret_cast<int*>(lParam) = maximum;
        return 0;
    case UDM_SETPOS:
    case UDM_SETPOS32: {
        const int old = position;
        MoveTo(message == UDM_SETPOS ? int16_t(lParam) : int(lParam));
        return old;
    }
    case UDM_GETPOS:
    case UDM_GETPOS32:
        ReadBuddy();
        return message == UDM_GETPOS ? LOWORD(uintptr_t(position)) : position;
    case UDM_SETBUDDY: {
        const HWND old = buddy;
        SetBuddy(FromWord<HWND>(wParam));
        return LRESULT(ToWord(old));
    }
    case UDM_GETBUDDY:
        return LRESULT(ToWord(buddy));
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}
} // namespace

LRESULT UpDownProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<UpDown>(window, message, wParam, lParam);
}
} // namespace user
