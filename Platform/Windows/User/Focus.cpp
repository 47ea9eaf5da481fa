#include "Platform/Windows/User/Focus.h"

#include "Platform/Windows/User/Input.h"

#include <algorithm>
#include <utility>

namespace user {
namespace {
HWND activeWindow, focusWindow, captureWindow;
Caret caret;

bool CanHaveFocus(const Window* window) {
    while (window && window->parent && !window->Has(WS_DISABLED)) window = window->parent;
    return window && !window->parent;
}

// The window to go on with when an active one is hidden.
HWND Successor(const Window& window) {
    const auto isUsable = [&](const Window* other) {
        return other && other != &window && other->Has(WS_VISIBLE) && !other->Has(WS_DISABLED);
    };
    if (isUsable(window.owner)) return window.owner->handle;
    const std::vector<Window*>& windows = Desktop().children;
    const auto next = std::find_if(windows.begin(), windows.end(), isUsable);
    return next == windows.end() ? HWND() : (*next)->handle;
}

void Activate(HWND top) {
    const HWND old = std::exchange(activeWindow, top);
    if (IsWindow(old)) {
        SendMessageA(old, WM_NCACTIVATE, FALSE, LPARAM(ToWord(top)));
        SendMessageA(old, WM_ACTIVATE, WA_INACTIVE, LPARAM(ToWord(top)));
    }
    Window* window = Find(top);
    if (!window || activeWindow != top) return;
    PutBehind(*window, HWND_TOP);
    SendMessageA(top, WM_NCACTIVATE, TRUE, LPARAM(ToWord(old)));
    SendMessageA(top, WM_ACTIVATE, WA_ACTIVE, LPARAM(ToWord(old)));
}
} // namespace

void LeaveHidden(const Window& window) {
    if (IsBelow(window, Find(captureWindow))) ReleaseCapture();
    if (window.handle == activeWindow) {
        SetActiveWindow(Successor(window));
    } else if (IsBelow(window, Find(focusWindow))) {
        SetFocus(window.parent && window.parent != &Desktop() ? window.parent->handle : HWND());
    }
}

void LeaveDisabled(const Window& window) {
    if (IsBelow(window, Find(captureWindow))) ReleaseCapture();
    if (IsBelow(window, Find(focusWindow))) SetFocus({});
}

void ForgetFocusOf(HWND window) {
    for (HWND* kept : {&activeWindow, &focusWindow, &captureWindow, &caret.window})
        if (*kept == window) *kept = {};
}

const Caret& CurrentCaret() {
    return caret;
}
} // namespace user

using namespace user;

HWND SetActiveWindow(HWND handle) {
    const WindowsStay stay;
    const HWND old = activeWindow;
    const Window* window = Find(handle);
    if (handle && (!window || !window->IsTop())) return {};
    if (handle == old) return old;
    Activate(handle);
    if (!handle) SetFocus({});
    return old;
}

HWND GetActiveWindow() {
    return activeWindow;
}

HWND SetFocus(HWND handle) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (handle && !CanHaveFocus(window)) return {};
    if (window && TopOf(*window).handle != activeWindow) {
        Activate(TopOf(*window).handle);
        if (!IsWindow(handle)) return {};
    }
    const HWND old = focusWindow;
    if (old == handle) return old;
    focusWindow = handle;
    if (IsWindow(old)) SendMessageA(old, WM_KILLFOCUS, ToWord(handle), 0);
    if (IsWindow(handle) && focusWindow == handle) SendMessageA(handle, WM_SETFOCUS, ToWord(old), 0);
    return old;
}

HWND GetFocus() {
    return focusWindow;
}

HWND SetCapture(HWND window) {
    const HWND old = std::exchange(captureWindow, window);
    if (old != window && IsWindow(old)) SendMessageA(old, WM_CAPTURECHANGED, 0, LPARAM(ToWord(window)));
    return old;
}

HWND GetCapture() {
    return captureWindow;
}

BOOL ReleaseCapture() {
    SetCapture({});
    return TRUE;
}

// ---- The caret, which is drawn only into pictures of the window

BOOL CreateCaret(HWND window, HBITMAP, int width, int height) {
    caret = {window, {0, 0, std::max(width, 1), std::max(height, 1)}, 1};
    return TRUE;
}

BOOL SetCaretPos(int x, int y) {
    OffsetRect(&caret.area, x - caret.area.left, y - caret.area.top);
    return bool(caret.window);
}

static BOOL ChangeHidden(HWND window, int change) {
    if (!caret.window || (window && window != caret.window)) return FALSE;
    caret.hidden = std::max(caret.hidden + change, 0);
    return TRUE;
}

BOOL ShowCaret(HWND window) {
    return ChangeHidden(window, -1);
}

BOOL DestroyCaret() {
    const bool wasThere = bool(caret.window);
    caret = {};
    return wasThere;
}

UINT GetCaretBlinkTime() {
    return 530;
}
