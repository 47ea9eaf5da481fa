#include "Platform/Windows/User/ToolBar.h"

namespace user {
namespace {
// The dark parts of the picture as a shadow with a bright edge.
void DrawGreyImage(HIMAGELIST images, int image, HDC dc, int x, int y, SIZE size) {
    const HDC source = CreateCompatibleDC(dc);
    const HBITMAP bitmap = CreateBitmap(size.cx, size.cy, 1, 32, nullptr);
    const HGDIOBJ old = SelectObject(source, bitmap);
    Fill(source, 0, 0, size.cx, size.cy, COLOR_BTNHIGHLIGHT);
    ImageList_Draw(images, image, source, 0, 0, ILD_TRANSPARENT);
    const auto isDark = [&](int px, int py) {
        const COLORREF color = GetPixel(source, px, py);
        return GetRValue(color) + 2 * GetGValue(color) + GetBValue(color) < 4 * 0xA0;
    };
    for (const int offset : {1, 0})
        for (int py = 0; py < size.cy; py++)
            for (int px = 0; px < size.cx; px++)
                if (isDark(px, py))
                    SetPixelV(dc, x + px + offset, y + py + offset,
                              GetSysColor(offset ? COLOR_BTNHIGHLIGHT : COLOR_BTNSHADOW));
    SelectObject(source, old);
    DeleteObject(bitmap);
    DeleteDC(source);
}
} // namespace

LRESULT ToolBar::CustomDraw(HDC dc, DWORD stage, const ToolButton* button) const {
    NMCUSTOMDRAW record{};
    record.dwDrawStage = stage;
    record.hdc = dc;
    if (button) {
        record.rc = button->place;
        record.dwItemSpec = uintptr_t(button->command);
        record.uItemState = (button->Is(TBSTATE_PRESSED) ? CDIS_SELECTED : 0) |
                            (button->Is(TBSTATE_CHECKED) ? CDIS_CHECKED : 0) |
                            (button->Is(TBSTATE_ENABLED) ? 0 : CDIS_DISABLED) |
                            (button->Is(TBSTATE_INDETERMINATE) ? CDIS_INDETERMINATE : 0);
        record.lItemlParam = LPARAM(button->data);
    }
    return NotifyWith(record.hdr, NM_CUSTOMDRAW);
}

// The image and the text.
void ToolBar::DrawFace(HDC dc, const ToolButton& button) const {
    RECT inside = button.place;
    if (button.Is(TBSTATE_PRESSED) || button.Is(TBSTATE_CHECKED)) OffsetRect(&inside, 1, 1);
    if (HasArrow(button)) {
        RECT arrow = inside;
        arrow.left = inside.right -= kToolArrowWidth;
        DrawGlyph(dc, arrow, Glyph::kDown, button.Is(TBSTATE_ENABLED) ? COLOR_BTNTEXT : COLOR_BTNSHADOW);
    }
    const bool isList = Style() & TBSTYLE_LIST, hasText = !button.text.empty();
    const int width = inside.right - inside.left, height = inside.bottom - inside.top;
    const int x = inside.left + (isList && hasText ? 3 : (width - int(imageSize.cx)) / 2);
    const int y = inside.top + (hasText && !isList ? 3 : (height - int(imageSize.cy)) / 2);
    if (button.Is(TBSTATE_ENABLED) && !button.Is(TBSTATE_INDETERMINATE))
        ImageList_Draw(images, button.image, dc, x, y, ILD_NORMAL);
    else
        DrawGreyImage(images, button.image, dc, x, y, imageSize);
    if (!hasText) return;
    if (isList)
        inside.left = x + imageSize.cx + 3;
    else
        inside.top = y + imageSize.cy;
    DrawLabel(dc, button.text, inside, DT_SINGLELINE | DT_VCENTER | (isList ? DT_LEFT : DT_CENTER),
              button.Is(TBSTATE_ENABLED));
}

void ToolBar::DrawButton(HDC dc, const ToolButton& button) const {
    RECT frame = button.place;
    if (button.IsSeparator()) {
        const int middle = (frame.left + frame.right) / 2;
        RECT line{middle - 1, frame.top + 2, middle + 1, frame.bottom - 2};
        if (Style() & TBSTYLE_FLAT) DrawEdge(dc, &line, EDGE_ETCHED, BF_LEFT);
        return;
    }
    const bool down = button.Is(TBSTATE_PRESSED) || button.Is(TBSTATE_CHECKED);
    if (Style() & TBSTYLE_FLAT) {
        if (down) DrawEdge(dc, &frame, BDR_SUNKENOUTER, BF_RECT);
    } else {
        DrawEdge(dc, &frame, down ? EDGE_SUNKEN : EDGE_RAISED, BF_RECT | BF_SOFT);
    }
    DrawFace(dc, button);
}

void ToolBar::Paint() {
    const ControlPaint dc(window, font, WM_CTLCOLORBTN);
    dc.FillBackground();
    SetTextColor(dc, GetSysColor(COLOR_BTNTEXT));
    const LRESULT wishes = CustomDraw(dc, CDDS_PREPAINT, nullptr);
    if (wishes & CDRF_SKIPDEFAULT) return;
    for (const ToolButton& button : buttons) {
        const bool asked = (wishes & CDRF_NOTIFYITEMDRAW) && !button.IsSeparator();
        const LRESULT own = asked ? CustomDraw(dc, CDDS_ITEMPREPAINT, &button) : CDRF_DODEFAULT;
        if (!(own & CDRF_SKIPDEFAULT)) DrawButton(dc, button);
        if (own & CDRF_NOTIFYPOSTPAINT) CustomDraw(dc, CDDS_ITEMPOSTPAINT, &button);
    }
    if (wishes & CDRF_NOTIFYPOSTPAINT) CustomDraw(dc, CDDS_POSTPAINT, nullptr);
}
} // namespace user
