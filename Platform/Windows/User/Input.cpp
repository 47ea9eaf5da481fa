#include "Platform/Windows/User/Input.h"

#include "Platform/Windows/Kernel/Clock.h"
#include "Platform/Windows/User/Keyboard.h"
#include "Platform/Windows/User/MenuWindow.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>
#include <deque>

namespace user {
namespace {
constexpr uint8_t kDown = 0x80, kOn = 1; // a key's state

using Keys = std::array<uint8_t, 256>;

// An act that happened, with the keys as they were then.
struct Event {
    Act act;
    Keys keys;
};
std::deque<Act> acts;
size_t ownActs = 0; // of these, those that the program does itself, ahead of what the person does next
std::deque<Event> events;
Keys keysNow{}, keysAtMessage{};
POINT cursorNow{};
person::Pen penNow;
BYTE characterSetAtMessage = 0;

WPARAM MouseKeys(const Keys& keys) {
    constexpr struct {
        int key;
        WPARAM flag;
    } kFlags[] = {{VK_LBUTTON, MK_LBUTTON},
                  {VK_RBUTTON, MK_RBUTTON},
                  {VK_MBUTTON, MK_MBUTTON},
                  {VK_SHIFT, MK_SHIFT},
                  {VK_CONTROL, MK_CONTROL}};
    WPARAM result = 0;
    for (const auto& [key, flag] : kFlags)
        if (keys[size_t(key)] & kDown) result |= flag;
    return result;
}

bool IsMouse(const Act& act) {
    return act.kind == Act::kMove || act.key == VK_LBUTTON || act.key == VK_RBUTTON || act.key == VK_MBUTTON;
}

UINT MouseMessage(const Act& act, bool wantsDoubleClicks) {
    if (act.kind == Act::kMove) return WM_MOUSEMOVE;
    const UINT press = act.key == VK_LBUTTON   ? WM_LBUTTONDOWN
                       : act.key == VK_RBUTTON ? WM_RBUTTONDOWN
                                               : WM_MBUTTONDOWN;
    if (act.kind == Act::kRelease) return press + 1;
    return act.second && wantsDoubleClicks ? press + 2 : press;
}

// The innermost window at a point, and the part of it. A disabled or transparent one lets the mouse through.
Window* Hit(Window& window, POINT point, LRESULT& part) {
    const RECT frame = OnScreen(window);
    if (!window.Has(WS_VISIBLE) || window.Has(WS_DISABLED) || !PtInRect(&frame, point)) return nullptr;
    const POINT origin = ClientOrigin(window);
    const RECT client = gdi::Moved(window.ClientArea(), origin.x, origin.y);
    if (PtInRect(&client, point))
        for (Window* child : window.children)
            if (Window* found = Hit(*child, point, part)) return found;
    part = SendMessageA(window.handle, WM_NCHITTEST, 0, MAKELPARAM(point.x, point.y));
    return part == HTTRANSPARENT ? nullptr : &window;
}

MSG MouseMessageFor(const Act& act, const Keys& keys) {
    MSG message{{}, WM_NULL, MouseKeys(keys), 0, DWORD(kernel::Now()), act.point};
    LRESULT part = HTCLIENT;
    Window* window = Find(GetCapture());
    if (!window && IsWindowEnabled(act.top) && IsWindow(act.over)) { // which gets it wherever the point lies
        const LRESULT hit = SendMessageA(act.over, WM_NCHITTEST, 0, MAKELPARAM(act.point.x, act.point.y));
        const bool isPassedOver = hit == HTTRANSPARENT || !IsWindowEnabled(act.over);
        window = Find(isPassedOver ? GetParent(act.over) : act.over);
        if (hit > HTNOWHERE) part = hit;
    }
    if (!window) {
        if (Window* top = Find(act.top)) window = Hit(*top, act.point, part);
        if (!window) return message;
    }
    message.hwnd = window->handle;
    message.message = MouseMessage(act, window->windowClass->info.style & CS_DBLCLKS);
    POINT point = act.point;
    if (part == HTCLIENT) {
        ScreenToClient(window->handle, &point);
    } else {
        message.message -= WM_MOUSEMOVE - WM_NCMOUSEMOVE;
        message.wParam = WPARAM(part);
    }
    message.lParam = MAKELPARAM(point.x, point.y);
    return message;
}

MSG KeyMessageFor(const Act& act, const Keys& keys) {
    const HWND window = OpenMenu() ? OpenMenu() : GetFocus() ? GetFocus() : GetActiveWindow();
    const bool withAlt = (keys[VK_MENU] & kDown) && !(keys[VK_CONTROL] & kDown);
    const bool isSystem = withAlt || act.key == VK_MENU || act.key == VK_F1 + 9 || !GetFocus();
    const bool released = act.kind == Act::kRelease;
    constexpr LPARAM kAlt = 1 << 29, kReleased = LPARAM(3) << 30;
    return {window,
            UINT(isSystem ? WM_SYSKEYDOWN : WM_KEYDOWN) + released,
            WPARAM(act.key),
            1 | LPARAM(uint8_t(act.character)) << 16 | (withAlt ? kAlt : 0) | (released ? kReleased : 0),
            DWORD(kernel::Now()),
            cursorNow};
}

bool IsPress(UINT message) {
    switch (message) {
    case WM_LBUTTONDOWN:
    case WM_RBUTTONDOWN:
    case WM_MBUTTONDOWN:
    case WM_NCLBUTTONDOWN:
    case WM_NCRBUTTONDOWN:
        return true;
    default:
        return false;
    }
}

// What goes before a mouse message of a window that hasn't captured the mouse. Answers false when the press
// was only good for activating the window.
bool PrepareMouse(const MSG& message) {
    const bool isClient = message.message >= WM_MOUSEFIRST;
    const LPARAM details = MAKELPARAM(isClient ? HTCLIENT : int(message.wParam), int(message.message));
    LeaveToolTip(message.hwnd);
    if (IsPress(message.message)) {
        for (const Window* window = Find(message.hwnd); window && window->Has(WS_CHILD);
             window = window->parent) {
            if (window->extendedStyle & WS_EX_NOPARENTNOTIFY) continue;
            POINT point = message.pt;
            ScreenToClient(window->parent->handle, &point);
            SendMessageA(window->parent->handle, WM_PARENTNOTIFY, message.message,
                         MAKELPARAM(point.x, point.y));
        }
        const HWND top = GetAncestor(message.hwnd, GA_ROOT);
        const LRESULT answer = SendMessageA(message.hwnd, WM_MOUSEACTIVATE, ToWord(top), details);
        if (answer == MA_ACTIVATE || answer == MA_ACTIVATEANDEAT) SetActiveWindow(top);
        if (answer == MA_ACTIVATEANDEAT || answer == MA_NOACTIVATEANDEAT) return false;
    }
    SendMessageA(message.hwnd, WM_SETCURSOR, ToWord(message.hwnd), details);
    return IsWindow(message.hwnd);
}
} // namespace

void AddAct(const Act& act) {
    acts.push_back(act);
}

bool HasActs() {
    return !acts.empty();
}

// Between two letters keys go up, and perhaps Shift down.
bool HasLetterNext() {
    const auto next = std::ranges::find_if(
        acts, [](const Act& act) { return act.kind != Act::kRelease && act.key != VK_SHIFT; });
    return next != acts.end() && next->kind == Act::kPress && next->character;
}

bool TakeAct() {
    if (acts.empty()) return false;
    const Act act = acts.front();
    acts.pop_front();
    if (ownActs) --ownActs;
    NoteProgress();
    if (act.milliseconds) kernel::SkipTime(act.milliseconds);
    if (act.kind == Act::kRest) return true;
    uint8_t& key = keysNow[size_t(act.key)];
    if (act.kind == Act::kPress) {
        if (!(key & kDown)) key ^= kOn;
        key |= kDown;
    } else if (act.kind == Act::kRelease) {
        key &= uint8_t(~kDown);
    }
    if (IsMouse(act)) {
        cursorNow = act.point;
        penNow = act.pen;
    }
    // Of moves that nobody has looked at only the latest counts.
    if (act.kind == Act::kMove && !events.empty() && events.back().act.kind == Act::kMove) events.pop_back();
    events.push_back({act, keysNow});
    return true;
}

bool NextInput(MSG& message, const Window* window, UINT first, UINT last, bool remove) {
    const WindowsStay stay;
    for (size_t i = 0; i < events.size(); i++) {
        const Event event = events[i];
        const bool isMouse = IsMouse(event.act);
        message = isMouse ? MouseMessageFor(event.act, event.keys) : KeyMessageFor(event.act, event.keys);
        if (message.message == WM_NULL || !IsWindow(message.hwnd)) { // nobody is there to get it
            events.erase(events.begin() + ptrdiff_t(i--));
            continue;
        }
        const bool isWanted =
            (first == 0 && last == 0) || (message.message >= first && message.message <= last);
        if (!isWanted || (window && !IsBelow(*window, Find(message.hwnd)))) continue;
        if (!remove) return true;
        events.erase(events.begin() + ptrdiff_t(i));
        keysAtMessage = event.keys;
        if (!isMouse) characterSetAtMessage = event.act.characterSet;
        if (!isMouse || GetCapture() || PrepareMouse(message)) return true;
        i = size_t(-1); // what was done may have changed the queue
    }
    return false;
}
} // namespace user

using namespace user;

static int16_t StateOf(const Keys& keys, int key) {
    const uint8_t state = keys[size_t(key) & 0xFF];
    return int16_t((state & kDown ? 0xFF80 : 0) | (state & kOn));
}

int16_t GetKeyState(int key) {
    return StateOf(keysAtMessage, key);
}

bool person::IsPressed(int key) {
    return StateOf(keysNow, key) < 0;
}

person::Pen person::PenNow() {
    return penNow;
}

BYTE person::KeyboardSet() {
    return characterSetAtMessage;
}

int16_t GetAsyncKeyState(int key) {
    const bool isButton = key == VK_LBUTTON || key == VK_RBUTTON || key == VK_MBUTTON;
    if (isButton && !TakeAct()) {
        if (StateOf(keysNow, key) < 0)
            ActWhilePressed();
        else
            NoteIdlePoll();
    }
    return StateOf(keysNow, key);
}

void keybd_event(BYTE key, BYTE, DWORD flags, uintptr_t) {
    acts.insert(acts.begin() + ptrdiff_t(ownActs++),
                {.kind = flags & KEYEVENTF_KEYUP ? Act::kRelease : Act::kPress, .key = key});
}

BOOL GetCursorPos(POINT* point) {
    *point = cursorNow;
    return TRUE;
}

UINT GetDoubleClickTime() {
    return 500;
}

HWND WindowFromPoint(POINT point) {
    const WindowsStay stay;
    LRESULT part = 0;
    for (Window* top : std::vector<Window*>(Desktop().children))
        if (const Window* window = Hit(*top, point, part)) return window->handle;
    return GetDesktopWindow();
}

HWND ChildWindowFromPoint(HWND parentHandle, POINT point) {
    const Window* parent = Find(parentHandle);
    if (!parent) return {};
    const RECT area = parent->ClientArea();
    if (!PtInRect(&area, point)) return {};
    for (const Window* child : parent->children)
        if (PtInRect(&child->frame, point)) return child->handle;
    return parentHandle;
}
