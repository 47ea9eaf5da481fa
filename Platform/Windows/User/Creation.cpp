#include "Platform/Windows/User/Focus.h"
#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/Paint.h"
#include "Platform/Windows/User/Window.h"

#include <algorithm>

using namespace user;

namespace {
// Windows that leave their place to the system lie in steps from the screen's corner.
POINT NextDefaultPlace() {
    constexpr int kStep = 22, kPlaces = 8;
    static int next = 0;
    next = next % kPlaces + 1;
    return {next * kStep, next * kStep};
}

SIZE DefaultSize() {
    return {GetSystemMetrics(SM_CXSCREEN) / 2, GetSystemMetrics(SM_CYSCREEN) / 2};
}

DWORD WholeStyle(DWORD style) {
    if (!(style & (WS_CHILD | WS_POPUP))) style |= WS_CAPTION;
    if (!(style & WS_CHILD)) style |= WS_CLIPSIBLINGS;
    return style;
}

void TellParent(const Window& window, UINT event) {
    if (window.Has(WS_CHILD) && !(window.extendedStyle & WS_EX_NOPARENTNOTIFY))
        SendMessageA(window.parent->handle, WM_PARENTNOTIFY, WPARAM(MAKELPARAM(int(event), window.id)),
                     LPARAM(ToWord(window.handle)));
}

// Takes the window and what lies in it out of everything that knows them; it was already told WM_DESTROY.
void Drop(Window& window) {
    while (!window.children.empty()) Drop(*window.children.back());
    const HWND handle = window.handle;
    SendMessageA(handle, WM_NCDESTROY, 0, 0);
    ForgetMessagesOf(handle);
    ForgetFocusOf(handle);
    ForgetContextsOf(window);
    std::erase(window.parent->children, &window);
    window.windowClass->windows--;
    ForgetWindow(window);
}

void TellDestroy(HWND handle) {
    SendMessageA(handle, WM_DESTROY, 0, 0);
    const Window* window = Find(handle);
    if (!window) return;
    std::vector<HWND> children;
    for (const Window* child : window->children) children.push_back(child->handle);
    for (const HWND child : children)
        if (IsWindow(child)) TellDestroy(child);
}
} // namespace

HWND CreateWindowExA(DWORD extendedStyle, const char* className, const char* text, DWORD style, int x, int y,
                     int width, int height, HWND parentHandle, HMENU menuOrId, HINSTANCE instance,
                     void* parameter) {
    const WindowsStay stay;
    WindowClass* windowClass = FindClass(instance, className);
    Window* parent = Find(parentHandle);
    if (!windowClass || ((style & WS_CHILD) && !parent)) return {};
    if (x == CW_USEDEFAULT) {
        const POINT place = style & WS_CHILD ? POINT{0, 0} : NextDefaultPlace();
        x = place.x;
        y = place.y;
    }
    if (width == CW_USEDEFAULT) {
        width = DefaultSize().cx;
        height = DefaultSize().cy;
    }

    Window& window = AddWindow();
    const HWND handle = window.handle;
    window.windowClass = windowClass;
    window.procedure = windowClass->info.lpfnWndProc;
    window.style = WholeStyle(style) & ~WS_VISIBLE;
    window.extendedStyle = extendedStyle;
    window.instance = instance;
    window.extra.resize(size_t(windowClass->info.cbWndExtra));
    window.frame = window.client = {x, y, x + std::max(width, 0), y + std::max(height, 0)};
    windowClass->windows++;
    if (style & WS_CHILD) {
        window.parent = parent;
        window.id = int32_t(menuOrId.Number());
        parent->children.push_back(&window);
    } else {
        window.parent = &Desktop();
        window.owner = parent && parent != &Desktop() ? &TopOf(*parent) : nullptr;
        window.menu =
            menuOrId ? menuOrId : LoadMenuA(windowClass->info.hInstance, windowClass->info.lpszMenuName);
        PutBehind(window, HWND_TOP);
    }

    CREATESTRUCTA create{parameter, instance, menuOrId,    parentHandle,     height,    width,
                         y,         x,        LONG(style), text ? text : "", className, extendedStyle};
    if (!SendMessageA(handle, WM_NCCREATE, 0, LPARAM(&create))) {
        if (IsWindow(handle)) Drop(window);
        return {};
    }
    UpdateClientArea(window);
    if (SendMessageA(handle, WM_CREATE, 0, LPARAM(&create)) == -1) {
        if (IsWindow(handle)) DestroyWindow(handle);
        return {};
    }
    if (!IsWindow(handle)) return {};
    const RECT client = window.ClientArea();
    SendMessageA(handle, WM_SIZE, SIZE_RESTORED, MAKELPARAM(client.right, client.bottom));
    SendMessageA(handle, WM_MOVE, 0, MAKELPARAM(window.client.left, window.client.top));
    TellParent(window, WM_CREATE);
    if (style & WS_VISIBLE) ShowWindow(handle, style & WS_CHILD ? SW_SHOWNA : SW_SHOW);
    return IsWindow(handle) ? handle : HWND();
}

BOOL DestroyWindow(HWND handle) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (!window || window->ended || window == &Desktop()) return FALSE;
    window->ended = true;
    TellParent(*window, WM_DESTROY);
    for (const HWND owned : OwnedBy(*window)) DestroyWindow(owned);
    ShowWindow(handle, SW_HIDE);
    TellDestroy(handle);
    if (!IsWindow(handle)) return TRUE;
    if (!window->Has(WS_CHILD) && window->menu) DestroyMenu(window->menu);
    Drop(*window);
    return TRUE;
}
