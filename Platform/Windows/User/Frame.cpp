#include "Platform/Windows/User/Frame.h"

#include "Platform/Windows/User/Input.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/MenuWindow.h"
#include "Platform/Windows/User/ScrollBars.h"
#include "Platform/Windows/User/Sizing.h"

#include <algorithm>

namespace user {
// A raised edge is two pixels wide; a frame that can be dragged has one more than a dialog's.
static int BorderWidth(DWORD style, DWORD extendedStyle) {
    if (style & WS_THICKFRAME) return GetSystemMetrics(SM_CXFRAME);
    if ((style & WS_DLGFRAME) || (extendedStyle & WS_EX_DLGMODALFRAME))
        return GetSystemMetrics(SM_CXDLGFRAME);
    return (style & WS_BORDER) || (extendedStyle & WS_EX_STATICEDGE) ? 1 : 0;
}

FrameParts LayOutFrame(DWORD style, DWORD extendedStyle, bool hasMenu, int width, int height) {
    FrameParts parts;
    RECT left{0, 0, width, height}; // what is left inside
    const int border = BorderWidth(style, extendedStyle);
    InflateRect(&left, -border, -border);
    if ((style & WS_CAPTION) == WS_CAPTION) {
        const bool isSmall = extendedStyle & WS_EX_TOOLWINDOW;
        parts.caption = left;
        left.top += GetSystemMetrics(isSmall ? SM_CYSMCAPTION : SM_CYCAPTION);
        parts.caption.bottom = left.top - 1;
        if (style & WS_SYSMENU) {
            parts.closeBox = parts.caption;
            InflateRect(&parts.closeBox, -2, -2);
            parts.closeBox.left = parts.closeBox.right - (parts.closeBox.bottom - parts.closeBox.top) - 2;
        }
    }
    if (hasMenu) {
        parts.menu = left;
        left.top += GetSystemMetrics(SM_CYMENU);
        parts.menu.bottom = left.top;
    }
    parts.inside = left;
    if (extendedStyle & WS_EX_CLIENTEDGE)
        InflateRect(&left, -GetSystemMetrics(SM_CXEDGE), -GetSystemMetrics(SM_CYEDGE));
    const RECT withBars = left;
    if (style & WS_VSCROLL) left.right -= GetSystemMetrics(SM_CXVSCROLL);
    if (style & WS_HSCROLL) left.bottom -= GetSystemMetrics(SM_CYHSCROLL);
    if (style & WS_VSCROLL) parts.vertical = {left.right, left.top, withBars.right, left.bottom};
    if (style & WS_HSCROLL) parts.horizontal = {left.left, left.bottom, left.right, withBars.bottom};
    parts.client = left;
    return parts;
}

FrameParts PartsOf(const Window& window) {
    return LayOutFrame(window.style, window.extendedStyle, bool(window.menu), window.Width(),
                       window.Height());
}

static void DrawCaption(HDC dc, const Window& window, const FrameParts& parts) {
    // The main window of an application stays active with all that it owns.
    const HWND current = GetActiveWindow();
    const bool active = window.handle == current || window.handle == GetAncestor(current, GA_ROOTOWNER);
    Fill(dc, parts.caption, active ? COLOR_ACTIVECAPTION : COLOR_INACTIVECAPTION);
    RECT text = parts.caption;
    text.left += 3;
    if (window.Has(WS_SYSMENU)) text.right = parts.closeBox.left - 2;
    const HGDIOBJ oldFont = SelectObject(dc, BoldSystemFont());
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, GetSysColor(active ? COLOR_CAPTIONTEXT : COLOR_INACTIVECAPTIONTEXT));
    DrawTextA(dc, window.text.c_str(), -1, &text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    SelectObject(dc, oldFont);
    RECT box = parts.closeBox;
    if (window.Has(WS_SYSMENU)) DrawFrameControl(dc, &box, DFC_CAPTION, DFCS_CAPTIONCLOSE);
}

void DrawFrame(Window& window) {
    const FrameParts parts = PartsOf(window);
    const HDC dc = GetWindowDC(window.handle);
    ExcludeClipRect(dc, parts.client.left, parts.client.top, parts.client.right, parts.client.bottom);
    RECT left{0, 0, window.Width(), window.Height()};
    const int border = BorderWidth(window.style, window.extendedStyle);
    if (border > 2) {
        DrawEdge(dc, &left, EDGE_RAISED, BF_RECT | BF_ADJUST);
        Fill(dc, left, COLOR_BTNFACE);
    } else if (window.extendedStyle & WS_EX_STATICEDGE) {
        DrawEdge(dc, &left, BDR_SUNKENOUTER, BF_RECT);
    } else if (border > 0) {
        FrameRect(dc, &left, GetSysColorBrush(COLOR_WINDOWFRAME));
    }
    if (window.Has(WS_CAPTION)) DrawCaption(dc, window, parts);
    if (window.menu) DrawMenuBarItems(dc, window, parts.menu);
    RECT inside = parts.inside;
    if (window.extendedStyle & WS_EX_CLIENTEDGE) DrawEdge(dc, &inside, EDGE_SUNKEN, BF_RECT);
    if (window.Has(WS_VSCROLL)) DrawScrollBar(dc, parts.vertical, true, window.scroll[SB_VERT]);
    if (window.Has(WS_HSCROLL)) DrawScrollBar(dc, parts.horizontal, false, window.scroll[SB_HORZ]);
    if (window.Has(WS_VSCROLL | WS_HSCROLL))
        Fill(dc, parts.vertical.left, parts.horizontal.top, parts.vertical.right, parts.horizontal.bottom,
             COLOR_BTNFACE);
    ReleaseDC(window.handle, dc);
}

LRESULT HitFrame(const Window& window, POINT point) {
    const RECT frame = OnScreen(window);
    point.x -= frame.left;
    point.y -= frame.top;
    const FrameParts parts = PartsOf(window);
    const struct {
        const RECT& area;
        LRESULT part;
    } kParts[] = {{parts.client, HTCLIENT},
                  {parts.vertical, HTVSCROLL},
                  {parts.horizontal, HTHSCROLL},
                  {parts.closeBox, HTCLOSE},
                  {parts.caption, HTCAPTION},
                  {parts.menu, HTMENU},
                  {{0, 0, window.Width(), window.Height()}, HTBORDER}};
    for (const auto& [area, part] : kParts)
        if (PtInRect(&area, point)) return part;
    return HTNOWHERE;
}

void LimitSize(const Window& window, int& width, int& height) {
    if (!window.Has(WS_THICKFRAME)) return;
    MINMAXINFO limits{};
    limits.ptMaxTrackSize = {INT16_MAX, INT16_MAX};
    SendMessageA(window.handle, WM_GETMINMAXINFO, 0, LPARAM(&limits));
    width = std::clamp<int>(width, limits.ptMinTrackSize.x, limits.ptMaxTrackSize.x);
    height = std::clamp<int>(height, limits.ptMinTrackSize.y, limits.ptMaxTrackSize.y);
}

// Places the window for each step of the mouse until the button is released.
template <class Place> static void FollowMouse(const Window& window, POINT start, Place place) {
    SetCapture(window.handle);
    for (MSG message = NextWhilePressed(); message.message != WM_LBUTTONUP; message = NextWhilePressed())
        place(message.pt.x - start.x, message.pt.y - start.y);
    ReleaseCapture();
}

// Near a corner both edges follow the mouse.
static void DragEdges(const Window& window, const RECT& frame, POINT start) {
    constexpr int kCorner = 16;
    const bool left = start.x < frame.left + kCorner, right = start.x >= frame.right - kCorner;
    const bool top = start.y < frame.top + kCorner, bottom = start.y >= frame.bottom - kCorner;
    FollowMouse(window, start, [&](int dx, int dy) {
        int width = frame.right - frame.left + dx * (right - left);
        int height = frame.bottom - frame.top + dy * (bottom - top);
        LimitSize(window, width, height);
        MoveWindow(window.handle, left ? frame.right - width : frame.left,
                   top ? frame.bottom - height : frame.top, width, height, TRUE);
    });
}

void PressFrame(Window& window, LRESULT part, POINT point) {
    const RECT frame = OnScreen(window);
    const FrameParts parts = PartsOf(window);
    switch (part) {
    case HTVSCROLL:
    case HTHSCROLL: {
        const bool vertical = part == HTVSCROLL;
        const RECT bar = gdi::Moved(vertical ? parts.vertical : parts.horizontal, frame.left, frame.top);
        TrackScrollBar(window.handle, vertical, bar, window.scroll[vertical ? SB_VERT : SB_HORZ], point);
        break;
    }
    case HTCAPTION:
        FollowMouse(window, point, [&](int dx, int dy) {
            SetWindowPos(window.handle, {}, frame.left + dx, frame.top + dy, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
        });
        break;
    case HTBORDER:
        if (window.Has(WS_THICKFRAME)) DragEdges(window, frame, point);
        break;
    case HTCLOSE:
        SendMessageA(window.handle, WM_SYSCOMMAND, SC_CLOSE, 0);
        break;
    case HTMENU:
        OpenMenuBar(window, {point.x - frame.left, point.y - frame.top});
        break;
    default:
        break;
    }
}
} // namespace user

using namespace user;

BOOL AdjustWindowRectEx(RECT* rectangle, DWORD style, BOOL menu, DWORD extendedStyle) {
    constexpr int kWidth = 1000, kHeight = 1000; // large enough for any frame
    const RECT client =
        LayOutFrame(style & ~DWORD(WS_VSCROLL | WS_HSCROLL), extendedStyle, menu, kWidth, kHeight).client;
    rectangle->left -= client.left;
    rectangle->top -= client.top;
    rectangle->right += kWidth - client.right;
    rectangle->bottom += kHeight - client.bottom;
    return TRUE;
}
