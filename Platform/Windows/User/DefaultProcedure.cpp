#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/User/Frame.h"
#include "Platform/Windows/User/Paint.h"

#include <cstring>

using namespace user;

namespace {
bool Create(Window& window, const CREATESTRUCTA& create) {
    window.text = create.lpszName ? create.lpszName : "";
    return true;
}

void Changed(const Window& window, const WINDOWPOS& position) {
    const RECT client = window.ClientArea();
    if (!(position.flags & kSameClientPlace))
        SendMessageA(window.handle, WM_MOVE, 0, MAKELPARAM(window.client.left, window.client.top));
    if (!(position.flags & kSameClientSize))
        SendMessageA(window.handle, WM_SIZE, SIZE_RESTORED, MAKELPARAM(client.right, client.bottom));
}

bool Erase(const Window& window, HDC dc) {
    const HBRUSH brush = BackgroundBrush(window.windowClass->info.hbrBackground);
    RECT area;
    GetClipBox(dc, &area);
    return brush && FillRect(dc, &area, brush);
}

LRESULT SetCursorFor(const Window& window, LPARAM details) {
    // A parent may want another cursor in its children.
    if (window.Has(WS_CHILD) &&
        SendMessageA(window.parent->handle, WM_SETCURSOR, ToWord(window.handle), details))
        return TRUE;
    const HCURSOR own = window.windowClass->info.hCursor;
    SetCursor(int16_t(LOWORD(uintptr_t(details))) == HTCLIENT && own ? own : LoadCursorA({}, IDC_ARROW));
    return FALSE;
}

// Colours for controls whose parent has no wishes.
LRESULT ColorsFor(HDC dc, UINT message) {
    const bool isField = message == WM_CTLCOLOREDIT || message == WM_CTLCOLORLISTBOX;
    const int background = isField                           ? COLOR_WINDOW
                           : message == WM_CTLCOLORSCROLLBAR ? COLOR_SCROLLBAR
                                                             : COLOR_BTNFACE;
    SetTextColor(dc, GetSysColor(COLOR_WINDOWTEXT));
    SetBkColor(dc, GetSysColor(background));
    return LRESULT(ToWord(GetSysColorBrush(background)));
}

void DrawFrameAgain(Window& window) {
    window.frameInvalid = IsVisible(window);
}
} // namespace

LRESULT DefWindowProcA(HWND handle, UINT message, WPARAM wParam, LPARAM lParam) {
    const WindowsStay stay;
    Window* window = Find(handle);
    if (!window) return 0;
    const POINT point{int16_t(LOWORD(uintptr_t(lParam))), int16_t(HIWORD(uintptr_t(lParam)))};
    switch (message) {
    case WM_NCCREATE:
        return Create(*window, *reinterpret_cast<const CREATESTRUCTA*>(lParam));
    case WM_NCCALCSIZE: {
        RECT& area = *reinterpret_cast<RECT*>(lParam);
        area = gdi::Moved(PartsOf(*window).client, area.left, area.top);
        return 0;
    }
    case WM_NCHITTEST:
        return HitFrame(*window, point);
    case WM_NCPAINT:
        DrawFrame(*window);
        return 0;
    case WM_NCACTIVATE:
        DrawFrameAgain(*window);
        return TRUE;
    case WM_NCLBUTTONDOWN:
        PressFrame(*window, LRESULT(wParam), point);
        return 0;
    case WM_PAINT: {
        PAINTSTRUCT paint;
        BeginPaint(handle, &paint);
        EndPaint(handle, &paint);
        return 0;
    }
    case WM_ERASEBKGND:
        return Erase(*window, FromWord<HDC>(wParam));
    case WM_SETTEXT:
        window->text = lParam ? reinterpret_cast<const char*>(lParam) : "";
        if (window->Has(WS_CAPTION)) DrawFrameAgain(*window);
        return TRUE;
    case WM_GETTEXT:
        return LRESULT(CopyText(window->text, reinterpret_cast<char*>(lParam), wParam));
    case WM_GETTEXTLENGTH:
        return LRESULT(window->text.size());
    case WM_WINDOWPOSCHANGING: {
        WINDOWPOS& position = *reinterpret_cast<WINDOWPOS*>(lParam);
        if (!(position.flags & SWP_NOSIZE)) LimitSize(*window, position.cx, position.cy);
        return 0;
    }
    case WM_WINDOWPOSCHANGED:
        Changed(*window, *reinterpret_cast<const WINDOWPOS*>(lParam));
        return 0;
    case WM_ACTIVATE:
        if (LOWORD(wParam) != WA_INACTIVE) SetFocus(handle);
        return 0;
    case WM_MOUSEACTIVATE:
        // A parent decides for its children.
        if (window->Has(WS_CHILD)) return SendMessageA(window->parent->handle, message, wParam, lParam);
        return MA_ACTIVATE;
    case WM_SETCURSOR:
        return SetCursorFor(*window, lParam);
    case WM_CLOSE:
        DestroyWindow(handle);
        return 0;
    case WM_SYSCOMMAND:
        if (wParam == SC_CLOSE) SendMessageA(handle, WM_CLOSE, 0, 0);
        return 0;
    case WM_SYSKEYDOWN:
        if (wParam == VK_F1 + 3 && GetKeyState(VK_MENU) < 0) // Alt and F4
            PostMessageA(GetAncestor(handle, GA_ROOT), WM_SYSCOMMAND, SC_CLOSE, 0);
        return 0;
    case WM_RBUTTONUP: {
        POINT onScreen = point;
        ClientToScreen(handle, &onScreen);
        return SendMessageA(handle, WM_CONTEXTMENU, ToWord(handle), MAKELPARAM(onScreen.x, onScreen.y));
    }
    case WM_CONTEXTMENU:
        return window->Has(WS_CHILD) ? SendMessageA(window->parent->handle, message, wParam, lParam) : 0;
    case WM_CTLCOLORMSGBOX:
    case WM_CTLCOLOREDIT:
    case WM_CTLCOLORLISTBOX:
    case WM_CTLCOLORBTN:
    case WM_CTLCOLORDLG:
    case WM_CTLCOLORSCROLLBAR:
    case WM_CTLCOLORSTATIC:
        return ColorsFor(FromWord<HDC>(wParam), message);
    default:
        return 0;
    }
}
