#include "Platform/Windows/User/Window.h"

#include "Platform/Windows/HandleTable.h"
#include "Platform/Windows/User/Dialog.h"

#include <algorithm>

namespace user {
static HandleTable<Window>& Table() {
    static auto* windows = new HandleTable<Window>(0x10);
    return *windows;
}

Window::Window() = default;
Window::~Window() = default;

Window& AddWindow() {
    auto window = std::make_unique<Window>();
    Window& added = *window;
    added.handle = HWND(Table().Add(std::move(window)));
    return added;
}

static std::vector<std::unique_ptr<Window>>& Forgotten() {
    static std::vector<std::unique_ptr<Window>> windows;
    return windows;
}

void ForgetWindow(Window& window) {
    Forgotten().push_back(Table().Remove(window.handle.Number()));
}

static int stays;

WindowsStay::WindowsStay() {
    stays++;
}

WindowsStay::~WindowsStay() {
    if (--stays == 0) Forgotten().clear();
}

Window* Find(HWND window) {
    return Table().Find(window.Number());
}

Window& Desktop() {
    static Window& desktop = [&]() -> Window& {
        static WindowClass desktopClass{"#32769", {}, 1};
        Window& window = AddWindow();
        window.windowClass = &desktopClass;
        window.procedure = DefWindowProcA;
        window.style = WS_VISIBLE;
        window.frame = window.client = {0, 0, GetSystemMetrics(SM_CXSCREEN), GetSystemMetrics(SM_CYSCREEN)};
        return window;
    }();
    return desktop;
}

Window& TopOf(Window& window) {
    Window* top = &window;
    while (top->parent && !top->IsTop()) top = top->parent;
    return *top;
}

bool IsVisible(const Window& window) {
    for (const Window* shown = &window; shown; shown = shown->parent)
        if (!shown->Has(WS_VISIBLE)) return false;
    return true;
}

bool IsBelow(const Window& ancestor, const Window* window) {
    while (window && window != &ancestor) window = window->parent;
    return window != nullptr;
}

std::vector<HWND> OwnedBy(const Window& window) {
    std::vector<HWND> owned;
    for (const Window* other : Desktop().children)
        if (other->owner == &window) owned.push_back(other->handle);
    return owned;
}

POINT ClientOrigin(const Window& window) {
    POINT origin{0, 0};
    for (const Window* outer = &window; outer; outer = outer->parent) {
        origin.x += outer->client.left;
        origin.y += outer->client.top;
    }
    return origin;
}

RECT OnScreen(const Window& window) {
    const POINT origin = window.parent ? ClientOrigin(*window.parent) : POINT{0, 0};
    return gdi::Moved(window.frame, origin.x, origin.y);
}
} // namespace user

using namespace user;

HWND GetDesktopWindow() {
    return Desktop().handle;
}

BOOL IsWindow(HWND window) {
    return Find(window) != nullptr;
}

HWND GetParent(HWND handle) {
    const Window* window = Find(handle);
    if (!window) return {};
    const Window* relative = window->Has(WS_CHILD) ? window->parent : window->owner;
    return relative ? relative->handle : HWND();
}

HWND GetAncestor(HWND handle, UINT which) {
    Window* window = Find(handle);
    if (!window || !window->parent) return {};
    if (which == GA_PARENT) return window->parent->handle;
    window = &TopOf(*window);
    while (which == GA_ROOTOWNER && window->owner) window = &TopOf(*window->owner);
    return window->handle;
}

HWND GetWindow(HWND handle, UINT relation) {
    const Window* window = Find(handle);
    if (!window) return {};
    if (relation == GW_OWNER) return window->owner ? window->owner->handle : HWND();
    if (relation == GW_CHILD) return window->children.empty() ? HWND() : window->children.front()->handle;
    if (!window->parent) return {};
    const std::vector<Window*>& siblings = window->parent->children;
    const auto place = std::find(siblings.begin(), siblings.end(), window);
    switch (relation) {
    case GW_HWNDFIRST:
        return siblings.front()->handle;
    case GW_HWNDLAST:
        return siblings.back()->handle;
    case GW_HWNDNEXT:
        return place + 1 == siblings.end() ? HWND() : place[1]->handle;
    case GW_HWNDPREV:
        return place == siblings.begin() ? HWND() : place[-1]->handle;
    default:
        return {};
    }
}

BOOL IsChild(HWND parent, HWND handle) {
    const Window* ancestor = Find(parent);
    const Window* window = Find(handle);
    return ancestor && window && window != ancestor && window->Has(WS_CHILD) && IsBelow(*ancestor, window);
}
