#include "Platform/Windows/User/Focus.h"
#include "Platform/Windows/User/Paint.h"
#include "Platform/Windows/User/Window.h"

#include <algorithm>

namespace user {
void PutBehind(Window& window, HWND sibling) {
    std::vector<Window*>& siblings = window.parent->children;
    std::erase(siblings, &window);
    if (sibling == HWND_TOPMOST) window.extendedStyle |= WS_EX_TOPMOST;
    if (sibling == HWND_NOTOPMOST) window.extendedStyle &= ~WS_EX_TOPMOST;

    auto place = siblings.end();
    if (const Window* front = Find(sibling); front && sibling != HWND_BOTTOM) {
        place = std::find(siblings.begin(), siblings.end(), front);
        if (place != siblings.end()) ++place;
    } else if (sibling != HWND_BOTTOM) {
        place = siblings.begin();
        if (!(window.extendedStyle & WS_EX_TOPMOST) && window.IsTop())
            while (place != siblings.end() && ((*place)->extendedStyle & WS_EX_TOPMOST)) ++place;
    }
    siblings.insert(place, &window);
    // A window never lies behind its owner.
    if (window.IsTop())
        for (const HWND owned : OwnedBy(window)) {
            Window& other = *Find(owned);
            const auto self = std::find(siblings.begin(), siblings.end(), &window);
            if (std::find(self, siblings.end(), &other) != siblings.end()) PutBehind(other, HWND_TOP);
        }
}

void UpdateClientArea(Window& window) {
    RECT area = window.frame;
    SendMessageA(window.handle, WM_NCCALCSIZE, FALSE, LPARAM(&area));
    area.right = std::max(area.right, area.left);
    area.bottom = std::max(area.bottom, area.top);
    window.client = area;
}

// What a move or a new size uncovers, and the window itself where it has to be drawn anew.
static void InvalidateAfterMove(Window& window, const RECT& oldFrame, bool resized) {
    if (!window.IsTop()) {
        InvalidateRect(window.parent->handle, &oldFrame, TRUE);
        window.frameInvalid = true;
        RedrawWindow(window.handle, nullptr, {}, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    } else if (resized) {
        RedrawWindow(window.handle, nullptr, {}, RDW_INVALIDATE | RDW_ERASE | RDW_FRAME | RDW_ALLCHILDREN);
    }
}

static bool SameSize(const RECT& a, const RECT& b) {
    return a.right - a.left == b.right - b.left && a.bottom - a.top == b.bottom - b.top;
}
} // namespace user

using namespace user;

BOOL SetWindowPos(HWND handle, HWND behind, int x, int y, int width, int height, UINT flags) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (!window || !window->parent) return FALSE;
    WINDOWPOS position{handle, behind, x, y, width, height, flags};
    if (flags & SWP_NOMOVE) {
        position.x = window->frame.left;
        position.y = window->frame.top;
    }
    if (flags & SWP_NOSIZE) {
        position.cx = window->Width();
        position.cy = window->Height();
    }
    if (!(flags & SWP_NOSENDCHANGING)) SendMessageA(handle, WM_WINDOWPOSCHANGING, 0, LPARAM(&position));
    if (!IsWindow(handle)) return FALSE;
    if (!(position.flags & SWP_NOZORDER)) PutBehind(*window, position.hwndInsertAfter);

    const RECT oldFrame = window->frame, oldClient = window->client;
    const bool wasVisible = window->Has(WS_VISIBLE);
    if (position.flags & SWP_SHOWWINDOW) window->style |= WS_VISIBLE;
    if (position.flags & SWP_HIDEWINDOW) window->style &= ~WS_VISIBLE;
    const RECT newFrame{position.x, position.y, position.x + std::max(position.cx, 0),
                        position.y + std::max(position.cy, 0)};
    const bool changed = !EqualRect(&newFrame, &oldFrame) || (position.flags & SWP_FRAMECHANGED);
    if (changed) {
        window->frame = newFrame;
        UpdateClientArea(*window);
        if (!IsWindow(handle)) return FALSE;
    }
    const bool isVisible = window->Has(WS_VISIBLE);
    ContextsMayHaveChanged();
    if (!(position.flags & SWP_NOREDRAW)) {
        const bool resized = !SameSize(oldFrame, window->frame) || !SameSize(oldClient, window->client);
        if (isVisible && (changed || !wasVisible || !(position.flags & SWP_NOZORDER)))
            InvalidateAfterMove(*window, oldFrame, resized || !wasVisible);
        else if (wasVisible && !isVisible && !window->IsTop())
            InvalidateRect(window->parent->handle, &oldFrame, TRUE);
    }

    if (oldClient.left == window->client.left && oldClient.top == window->client.top)
        position.flags |= kSameClientPlace;
    if (SameSize(oldClient, window->client)) position.flags |= kSameClientSize;
    SendMessageA(handle, WM_WINDOWPOSCHANGED, 0, LPARAM(&position));
    if (!(position.flags & (SWP_NOACTIVATE | SWP_HIDEWINDOW)) && IsWindow(handle) && isVisible &&
        window->IsTop())
        SetActiveWindow(handle);
    return TRUE;
}

BOOL MoveWindow(HWND window, int x, int y, int width, int height, BOOL redraw) {
    return SetWindowPos(window, HWND_TOP, x, y, width, height,
                        SWP_NOZORDER | SWP_NOACTIVATE | (redraw ? 0 : SWP_NOREDRAW));
}

BOOL BringWindowToTop(HWND window) {
    return SetWindowPos(window, HWND_TOP, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE);
}

BOOL ShowWindow(HWND handle, int how) {
    const WindowsStay stay;
    const Window* window = Find(handle);
    if (!window) return FALSE;
    const bool wasVisible = window->Has(WS_VISIBLE), show = how != SW_HIDE;
    if (wasVisible == show && !(show && window->IsTop())) return wasVisible;
    if (wasVisible != show) SendMessageA(handle, WM_SHOWWINDOW, show, 0);
    if (!IsWindow(handle)) return wasVisible;

    UINT flags = SWP_NOMOVE | SWP_NOSIZE | (show ? SWP_SHOWWINDOW : SWP_HIDEWINDOW);
    const bool activate = show && window->IsTop() && how != SW_SHOWNA && how != SW_SHOWNOACTIVATE;
    if (!activate) flags |= SWP_NOACTIVATE | SWP_NOZORDER;
    SetWindowPos(handle, HWND_TOP, 0, 0, 0, 0, flags);
    if (!show && IsWindow(handle)) LeaveHidden(*window);
    return wasVisible;
}

BOOL IsWindowVisible(HWND handle) {
    const Window* window = Find(handle);
    while (window && window->Has(WS_VISIBLE) && window->parent) window = window->parent;
    return window && window->Has(WS_VISIBLE);
}

BOOL EnableWindow(HWND handle, BOOL enable) {
    Window* window = Find(handle);
    if (!window) return FALSE;
    const bool wasDisabled = window->Has(WS_DISABLED);
    if (wasDisabled != !enable) {
        window->style ^= WS_DISABLED;
        if (!enable) LeaveDisabled(*window);
        SendMessageA(handle, WM_ENABLE, enable != 0, 0);
    }
    return wasDisabled;
}

BOOL IsWindowEnabled(HWND handle) {
    const Window* window = Find(handle);
    return window && !window->Has(WS_DISABLED);
}

HWND SetParent(HWND handle, HWND parentHandle) {
    const WindowsStay stay;
    Window* window = Find(handle);
    Window* parent = parentHandle ? Find(parentHandle) : &Desktop();
    if (!window || !window->parent || !parent || IsBelow(*window, parent)) return {};
    Window* oldParent = window->parent;
    const bool wasVisible = ShowWindow(handle, SW_HIDE);
    std::erase(oldParent->children, window);
    window->parent = parent;
    window->surface.reset();
    PutBehind(*window, HWND_TOP);
    if (wasVisible) ShowWindow(handle, SW_SHOWNA);
    return oldParent->handle;
}

BOOL GetWindowRect(HWND handle, RECT* rectangle) {
    const Window* window = Find(handle);
    if (window) *rectangle = OnScreen(*window);
    return window != nullptr;
}

BOOL GetClientRect(HWND handle, RECT* rectangle) {
    const Window* window = Find(handle);
    if (window) *rectangle = window->ClientArea();
    return window != nullptr;
}

static POINT OriginOf(HWND handle) {
    const Window* window = Find(handle);
    return window ? ClientOrigin(*window) : POINT{0, 0};
}

int MapWindowPoints(HWND from, HWND to, POINT* points, UINT count) {
    const POINT start = OriginOf(from), end = OriginOf(to);
    const int dx = start.x - end.x, dy = start.y - end.y;
    for (UINT i = 0; i < count; i++) {
        points[i].x += dx;
        points[i].y += dy;
    }
    return int(MAKELPARAM(dx, dy));
}

BOOL ClientToScreen(HWND window, POINT* point) {
    MapWindowPoints(window, {}, point, 1);
    return IsWindow(window);
}

BOOL ScreenToClient(HWND window, POINT* point) {
    MapWindowPoints({}, window, point, 1);
    return IsWindow(window);
}
