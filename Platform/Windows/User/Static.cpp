#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/Icons.h"
#include "Platform/Windows/User/Look.h"
#include "Platform/Windows/User/StandardControls.h"

namespace user {
namespace {
class Static : public StandardControl {
public:
    using StandardControl::StandardControl;
    ~Static() override { DeleteObject(HBITMAP(image)); } // icons are none of these objects, and stay
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    DWORD Type() const { return Style() & SS_TYPEMASK; }
    void Paint() const;
    void DrawText(HDC dc) const;
    void DrawImage(HDC dc) const;
    void DrawByOwner(HDC dc) const;
    SIZE ImageSize() const;
    void LoadImage();

    HANDLE image;
};

SIZE Static::ImageSize() const {
    if (const Icon* icon = Type() == SS_ICON ? FindIcon(HICON(image)) : nullptr)
        return {icon->width, icon->height};
    BITMAP size{};
    GetObjectA(HBITMAP(image), sizeof size, &size);
    return {size.bmWidth, size.bmHeight};
}

// The text names the resource. The control takes the size of its image, unless it is to be centred.
void Static::LoadImage() {
    if (self.text.empty()) return;
    if (Type() == SS_ICON) image = LoadIconA(self.instance, self.text.c_str());
    if (Type() == SS_BITMAP) image = LoadBitmapA(self.instance, self.text.c_str());
    if (!image || (Style() & SS_CENTERIMAGE)) return;
    const SIZE size = ImageSize();
    RECT frame{0, 0, size.cx, size.cy};
    AdjustWindowRectEx(&frame, Style(), FALSE, self.extendedStyle);
    SetWindowPos(window, {}, 0, 0, frame.right - frame.left, frame.bottom - frame.top,
                 SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
}

void Static::DrawImage(HDC dc) const {
    if (!image) return;
    const SIZE size = ImageSize();
    const RECT area = ClientArea();
    const POINT place = Style() & SS_CENTERIMAGE
                            ? POINT{(area.right - size.cx) / 2, (area.bottom - size.cy) / 2}
                            : POINT{0, 0};
    if (Type() == SS_ICON) {
        DrawIcon(dc, place.x, place.y, HICON(image));
        return;
    }
    const HDC source = CreateCompatibleDC(dc);
    const HGDIOBJ old = SelectObject(source, HBITMAP(image));
    BitBlt(dc, place.x, place.y, size.cx, size.cy, source, 0, 0, SRCCOPY);
    SelectObject(source, old);
    DeleteDC(source);
}

void Static::DrawText(HDC dc) const {
    constexpr UINT kSides[] = {DT_LEFT, DT_CENTER, DT_RIGHT};
    const bool wraps = Type() <= SS_RIGHT;
    UINT format = DT_EXPANDTABS | (wraps ? kSides[Type()] | DT_WORDBREAK : 0u);
    if (Style() & SS_NOPREFIX) format |= DT_NOPREFIX;
    if ((Style() & SS_CENTERIMAGE) || Type() == SS_SIMPLE)
        format = (format & ~UINT(DT_WORDBREAK)) | DT_SINGLELINE | (Style() & SS_CENTERIMAGE ? DT_VCENTER : 0);
    DrawLabel(dc, self.text, ClientArea(), format, IsEnabled());
}

void Static::DrawByOwner(HDC dc) const {
    DRAWITEMSTRUCT asked{
        ODT_STATIC, UINT(self.id), 0, ODA_DRAWENTIRE, UINT(IsEnabled() ? 0 : ODS_DISABLED), window,
        dc,         ClientArea(),  0};
    SendMessageA(GetParent(window), WM_DRAWITEM, WPARAM(self.id), LPARAM(&asked));
}

void Static::Paint() const {
    constexpr int kColors[] = {COLOR_WINDOWFRAME, COLOR_BTNSHADOW, COLOR_WINDOW}; // black, grey and white
    const ControlPaint dc(window, font, WM_CTLCOLORSTATIC);
    RECT area = ClientArea();
    switch (Type()) {
    case SS_BLACKRECT:
    case SS_GRAYRECT:
    case SS_WHITERECT:
        Fill(dc, area, kColors[Type() - SS_BLACKRECT]);
        return;
    case SS_BLACKFRAME:
    case SS_GRAYFRAME:
    case SS_WHITEFRAME:
        FrameRect(dc, &area, GetSysColorBrush(kColors[Type() - SS_BLACKFRAME]));
        return;
    case SS_ETCHEDHORZ:
        DrawEdge(dc, &area, EDGE_ETCHED, BF_TOP | BF_BOTTOM);
        return;
    case SS_ETCHEDVERT:
        DrawEdge(dc, &area, EDGE_ETCHED, BF_LEFT | BF_RIGHT);
        return;
    case SS_ETCHEDFRAME:
        DrawEdge(dc, &area, EDGE_ETCHED, BF_RECT);
        return;
    default:
        break;
    }
    dc.FillBackground();
    if (Type() == SS_OWNERDRAW)
        DrawByOwner(dc);
    else if (Type() == SS_ICON || Type() == SS_BITMAP)
        DrawImage(dc);
    else
        DrawText(dc);
    if (Style() & SS_SUNKEN) DrawEdge(dc, &area, BDR_SUNKENOUTER, BF_RECT);
}

LRESULT Static::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_CREATE:
        LoadImage();
        return 0;
    case WM_PAINT:
        Paint();
        return 0;
    case WM_GETDLGCODE:
        return DLGC_STATIC;
    case WM_NCHITTEST:
        if (!(Style() & SS_NOTIFY)) return HTTRANSPARENT;
        break;
    case WM_LBUTTONDOWN:
        Notify(STN_CLICKED);
        return 0;
    case WM_LBUTTONDBLCLK:
        Notify(STN_DBLCLK);
        return 0;
    default:
        break;
    }
    return StandardControl::Handle(message, wParam, lParam);
}
} // namespace

LRESULT StaticProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<Static>(window, message, wParam, lParam);
}
} // namespace user
