#include "Platform/Windows/User/Focus.h"
#include "Platform/Windows/User/Icons.h"
#include "Platform/Windows/User/Paint.h"
#include "Platform/Windows/User/Person.h"

#include <algorithm>

using namespace user;

namespace {
// A part of the screen.
class Picture {
public:
    explicit Picture(const RECT& place)
        : place(place),
          surface(std::make_shared<Surface>(place.right - place.left, place.bottom - place.top)) {
        const COLORREF color = GetSysColor(COLOR_BACKGROUND);
        const uint32_t pixel =
            uint32_t(GetRValue(color)) << 16 | uint32_t(GetGValue(color)) << 8 | GetBValue(color);
        for (int y = 0; y < surface->Height(); y++) std::fill_n(surface->Row(y), surface->Width(), pixel);
    }

    // What a window shows there.
    void Add(Window& window) {
        UpdateWindow(window.handle);
        UpdateWindow(window.handle); // drawing an item may have changed another one
        Window& top = TopOf(window);
        const std::shared_ptr<Surface> whole = SurfaceOf(top);
        const RECT from = OnScreen(top), all = OnScreen(window);
        RECT seen;
        IntersectRect(&seen, &all, &from);
        IntersectRect(&seen, &seen, &place);
        for (int y = seen.top; y < seen.bottom; y++)
            std::copy_n(whole->Row(y - from.top) + (seen.left - from.left), seen.right - seen.left,
                        surface->Row(y - place.top) + (seen.left - place.left));
    }

    // The caret of the window with the focus, which is never drawn on the window itself.
    void AddCaretOn(Window& shown) {
        const Caret& caret = CurrentCaret();
        Window* window = Find(caret.window);
        if (!window || caret.hidden > 0 || !IsVisible(*window) || &TopOf(*window) != &TopOf(shown)) return;
        const POINT origin = ClientOrigin(*window);
        const RECT client = window->ClientArea();
        RECT seen;
        IntersectRect(&seen, &caret.area, &client);
        OffsetRect(&seen, origin.x, origin.y);
        IntersectRect(&seen, &seen, &place);
        for (int y = seen.top; y < seen.bottom; y++)
            for (int x = seen.left; x < seen.right; x++)
                surface->Row(y - place.top)[x - place.left] ^= 0xFFFFFF;
    }

    void AddPointer() {
        const Icon* cursor = FindIcon(GetCursor());
        if (!cursor || !cursor->mask) return;
        POINT point;
        GetCursorPos(&point);
        if (!point.x && !point.y) return; // nobody has moved it yet
        const HDC dc = NewSurfaceDC(surface);
        DrawPicture(dc, *cursor, point.x - cursor->hotSpot.x - place.left,
                    point.y - cursor->hotSpot.y - place.top, cursor->width, cursor->height, DI_NORMAL);
        DeleteDC(dc);
    }

    bool Save(const char* path) const { return surface->SavePng(path); }

private:
    RECT place;
    std::shared_ptr<Surface> surface;
};

// Open menus and lists and the like, from the back to the front.
std::vector<Window*> HangingFrom(const Window& top) {
    std::vector<Window*> hanging;
    for (Window* other : Desktop().children)
        if (other->owner == &top && other->Has(WS_VISIBLE) && (other->extendedStyle & WS_EX_TOPMOST))
            hanging.push_back(other);
    std::reverse(hanging.begin(), hanging.end());
    return hanging;
}
} // namespace

bool SaveWindowPicture(HWND handle, const char* path) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (!window || !window->parent || !IsVisible(*window)) return false;
    const std::vector<Window*> hanging = HangingFrom(*window);
    RECT place = OnScreen(*window);
    for (const Window* other : hanging) {
        const RECT more = OnScreen(*other);
        UnionRect(&place, &place, &more);
    }
    Picture picture(place);
    picture.Add(*window);
    picture.AddCaretOn(*window);
    for (Window* other : hanging) picture.Add(*other);
    return picture.Save(path);
}

bool SaveScreenPicture(HWND handle, const std::vector<HWND>& over, const char* path) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (!window || !window->parent || !IsVisible(*window)) return false;
    Picture picture(OnScreen(*window));
    picture.Add(*window);
    for (const HWND each : over) {
        Window* other = Find(each);
        if (!other || !IsVisible(*other)) continue;
        picture.Add(*other);
        picture.AddCaretOn(*other);
    }
    picture.AddPointer();
    return picture.Save(path);
}
