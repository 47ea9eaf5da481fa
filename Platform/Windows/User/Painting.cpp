#include "Platform/Windows/User/Paint.h"

#include <algorithm>
#include <optional>

namespace user {
namespace {
struct WindowContext {
    HDC dc;
    HWND window;
    bool whole;                        // with the frame
    std::optional<gdi::Area> painting; // between BeginPaint and EndPaint, in the client area
};
std::vector<WindowContext> contexts;

void Subtract(gdi::Area& area, const Window& window, POINT parentOrigin) {
    if (window.Has(WS_VISIBLE))
        area.Combine(gdi::Area(gdi::Moved(window.frame, parentOrigin.x, parentOrigin.y)), RGN_DIFF);
}

// What can be seen of a window, on the screen.
gdi::Area VisibleArea(const Window& window, bool whole) {
    if (!IsVisible(window)) return {};
    const POINT origin = ClientOrigin(window);
    const RECT client = window.ClientArea();
    gdi::Area area(whole ? OnScreen(window) : gdi::Moved(client, origin.x, origin.y));
    if (window.Has(WS_CLIPCHILDREN))
        for (const Window* child : window.children) Subtract(area, *child, origin);
    for (const Window* inner = &window; inner->parent && !inner->IsTop(); inner = inner->parent) {
        const POINT outer = ClientOrigin(*inner->parent);
        area.Combine(gdi::Area(gdi::Moved(inner->parent->ClientArea(), outer.x, outer.y)), RGN_AND);
        if (!inner->Has(WS_CLIPSIBLINGS)) continue;
        for (const Window* sibling : inner->parent->children) {
            if (sibling == inner) break;
            Subtract(area, *sibling, outer);
        }
    }
    return area;
}

void Aim(const WindowContext& context) {
    Window* window = Find(context.window);
    if (!window) return;
    gdi::Area visible = VisibleArea(*window, context.whole);
    const POINT client = ClientOrigin(*window);
    if (context.painting) {
        gdi::Area painted = *context.painting;
        painted.Move(client.x, client.y);
        visible.Combine(painted, RGN_AND);
    }
    Window& top = TopOf(*window);
    const RECT surface = OnScreen(top), frame = OnScreen(*window);
    const POINT start = context.whole ? POINT{frame.left, frame.top} : client;
    visible.Move(-surface.left, -surface.top);
    AimSurfaceDC(context.dc, SurfaceOf(top), {start.x - surface.left, start.y - surface.top}, visible);
}

HDC NewContext(HWND handle, bool whole, std::optional<gdi::Area> painting) {
    Window* window = Find(handle);
    if (!window) return {};
    const HDC dc = NewSurfaceDC(SurfaceOf(TopOf(*window)));
    contexts.push_back({dc, handle, whole, std::move(painting)});
    Aim(contexts.back());
    return dc;
}
} // namespace

std::shared_ptr<Surface> SurfaceOf(Window& top) {
    const int width = std::max(top.Width(), 1), height = std::max(top.Height(), 1);
    const std::shared_ptr<Surface> old = top.surface;
    if (old && old->Width() == width && old->Height() == height) return old;
    top.surface = std::make_shared<Surface>(width, height);
    for (int y = 0; old && y < std::min(height, old->Height()); y++)
        std::copy_n(old->Row(y), std::min(width, old->Width()), top.surface->Row(y));
    return top.surface;
}

void ContextsMayHaveChanged() {
    for (const WindowContext& context : contexts) Aim(context);
}

void ForgetContextsOf(const Window& window) {
    std::erase_if(contexts, [&](const WindowContext& context) {
        const bool isOf = context.window == window.handle;
        if (isOf) DeleteDC(context.dc);
        return isOf;
    });
}

Window* FirstToPaint(Window& window) {
    if (!window.Has(WS_VISIBLE)) return nullptr;
    if (window.frameInvalid || !window.invalid.Empty()) return &window;
    for (Window* child : window.children)
        if (Window* found = FirstToPaint(*child)) return found;
    return nullptr;
}

void PaintNow(Window& window) {
    const WindowsStay stay;
    if (window.frameInvalid) {
        window.frameInvalid = false;
        SendMessageA(window.handle, WM_NCPAINT, 1, 0);
    }
    if (window.invalid.Empty() || !IsWindow(window.handle)) return;
    const gdi::Area before = window.invalid;
    SendMessageA(window.handle, WM_PAINT, 0, 0);
    if (window.invalid == before) window.invalid = {};
}

HBRUSH BackgroundBrush(HBRUSH background) {
    constexpr uint32_t kColors = 32;
    return background.Number() <= kColors ? GetSysColorBrush(int(background.Number()) - 1) : background;
}

static void Invalidate(Window& window, gdi::Area area, UINT flags) {
    if (!window.Has(WS_VISIBLE)) return;
    if (flags & RDW_FRAME) window.frameInvalid = true;
    area.Combine(gdi::Area(window.ClientArea()), RGN_AND);
    if (area.Empty()) return;
    window.invalid.Combine(area, RGN_OR);
    if (flags & RDW_ERASE) window.eraseWanted = true;
    if ((flags & RDW_NOCHILDREN) || (window.Has(WS_CLIPCHILDREN) && !(flags & RDW_ALLCHILDREN))) return;
    // Drawing the parent goes over its children, and their frames.
    for (Window* child : window.children) {
        if (!area.Meets(child->frame)) continue;
        gdi::Area inChild = area;
        inChild.Move(-child->client.left, -child->client.top);
        Invalidate(*child, std::move(inChild), flags | RDW_FRAME | RDW_ERASE);
    }
}

static void Validate(Window& window, const gdi::Area& area, UINT flags) {
    window.invalid.Combine(area, RGN_DIFF);
    if (window.invalid.Empty()) window.eraseWanted = false;
    if (flags & RDW_NOCHILDREN) return;
    for (Window* child : window.children) {
        gdi::Area inChild = area;
        inChild.Move(-child->client.left, -child->client.top);
        Validate(*child, inChild, flags);
    }
}

static void UpdateAll(Window& window) {
    if (!window.Has(WS_VISIBLE)) return;
    PaintNow(window);
    std::vector<HWND> children;
    for (const Window* child : window.children) children.push_back(child->handle);
    for (const HWND child : children)
        if (Window* found = Find(child)) UpdateAll(*found);
}
} // namespace user

using namespace user;

HDC GetDC(HWND handle) {
    if (!handle || handle == GetDesktopWindow()) return CreateDCA("DISPLAY", nullptr, nullptr, nullptr);
    const Window* window = Find(handle);
    if (window && (window->windowClass->info.style & CS_OWNDC))
        for (const WindowContext& context : contexts)
            if (context.window == handle && !context.whole && !context.painting) return context.dc;
    return NewContext(handle, false, {});
}

HDC GetWindowDC(HWND window) {
    return window ? NewContext(window, true, {}) : GetDC({});
}

static auto FindContext(HDC dc) {
    return std::find_if(contexts.begin(), contexts.end(),
                        [&](const WindowContext& context) { return context.dc == dc; });
}

int ReleaseDC(HWND, HDC dc) {
    const auto context = FindContext(dc);
    if (context == contexts.end()) return DeleteDC(dc); // the screen's
    const Window* window = Find(context->window);
    const bool keeps =
        window && !context->whole && !context->painting && (window->windowClass->info.style & CS_OWNDC);
    if (keeps) return 1;
    contexts.erase(context);
    return DeleteDC(dc);
}

HDC BeginPaint(HWND handle, PAINTSTRUCT* paint) {
    const WindowsStay stay;
    *paint = {};
    Window* window = Find(handle);
    if (!window) return {};
    const gdi::Area area = std::exchange(window->invalid, {});
    const bool erase = std::exchange(window->eraseWanted, false);
    paint->hdc = NewContext(handle, false, area);
    paint->rcPaint = area.Box();
    if (erase) paint->fErase = !SendMessageA(handle, WM_ERASEBKGND, ToWord(paint->hdc), 0);
    return paint->hdc;
}

BOOL EndPaint(HWND window, const PAINTSTRUCT* paint) {
    return ReleaseDC(window, paint->hdc);
}

BOOL RedrawWindow(HWND handle, const RECT* rectangle, HRGN region, UINT flags) {
    const WindowsStay stay;
    Window* window = handle ? Find(handle) : &Desktop();
    if (!window) return FALSE;
    gdi::Area area(rectangle ? *rectangle : window->ClientArea());
    if (const auto* given = gdi::Find<gdi::Region>(region)) area = given->area;
    if ((flags & RDW_INVALIDATE) && IsVisible(*window)) Invalidate(*window, area, flags);
    if (flags & RDW_VALIDATE) Validate(*window, area, flags);
    if ((flags & (RDW_UPDATENOW | RDW_ERASENOW)) && IsVisible(*window)) UpdateAll(*window);
    return TRUE;
}

BOOL InvalidateRect(HWND window, const RECT* rectangle, BOOL erase) {
    return RedrawWindow(window, rectangle, {}, RDW_INVALIDATE | (erase ? RDW_ERASE : 0));
}

BOOL GetUpdateRect(HWND handle, RECT* rectangle, BOOL) {
    const Window* window = Find(handle);
    if (rectangle) *rectangle = window ? window->invalid.Box() : RECT{};
    return window && !window->invalid.Empty();
}

BOOL UpdateWindow(HWND window) {
    return RedrawWindow(window, nullptr, {}, RDW_UPDATENOW);
}
