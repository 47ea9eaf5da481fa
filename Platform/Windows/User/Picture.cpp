#include "Platform/Windows/User/Focus.h"
#include "Platform/Windows/User/Paint.h"
#include "Platform/Windows/User/Person.h"

using namespace user;

// The caret of the window with the focus, which is never drawn on the window itself.
static void DrawCaret(Surface& picture, POINT corner) {
    const Caret& caret = CurrentCaret();
    const Window* window = Find(caret.window);
    if (!window || caret.hidden > 0 || !IsVisible(*window)) return;
    const POINT origin = ClientOrigin(*window);
    const RECT area = window->ClientArea();
    RECT place, all{0, 0, picture.Width(), picture.Height()};
    IntersectRect(&place, &caret.area, &area);
    OffsetRect(&place, origin.x - corner.x, origin.y - corner.y);
    IntersectRect(&place, &place, &all);
    for (int y = place.top; y < place.bottom; y++)
        for (int x = place.left; x < place.right; x++) picture.Row(y)[x] ^= 0xFFFFFF;
}

bool SaveWindowPicture(HWND handle, const char* path) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (!window || !window->parent || !IsVisible(*window)) return false;
    Window& top = TopOf(*window);
    UpdateWindow(top.handle);
    const std::shared_ptr<Surface> whole = SurfaceOf(top);
    const RECT outer = OnScreen(top), inner = OnScreen(*window);
    Surface picture(window->Width(), window->Height());
    for (int y = 0; y < picture.Height(); y++)
        for (int x = 0; x < picture.Width(); x++) {
            const int fromX = x + inner.left - outer.left, fromY = y + inner.top - outer.top;
            if (fromX >= 0 && fromY >= 0 && fromX < whole->Width() && fromY < whole->Height())
                picture.Row(y)[x] = whole->Row(fromY)[fromX];
        }
    DrawCaret(picture, {inner.left, inner.top});
    return picture.SavePng(path);
}
