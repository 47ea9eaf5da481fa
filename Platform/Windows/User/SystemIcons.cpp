#include "Platform/Windows/User/Bitmaps.h"
#include "Platform/Windows/User/Icons.h"

namespace user {
namespace {
constexpr int kSize = 32;
constexpr COLORREF kOutside = RGB(255, 0, 255);

struct Look {
    WORD number;
    COLORREF fill, sign;
    const char* text;
    bool isTriangle;
};
constexpr Look kLooks[] = {
    {32513, RGB(255, 0, 0), RGB(255, 255, 255), "\xD7", false}, // a multiplication sign
    {32514, RGB(255, 255, 255), RGB(0, 0, 255), "?", false},
    {32515, RGB(255, 255, 0), RGB(0, 0, 0), "!", true},
    {32516, RGB(255, 255, 255), RGB(0, 0, 255), "i", false},
};

void Draw(HDC dc, const Look& look) {
    const HBRUSH brush = CreateSolidBrush(look.fill);
    const HFONT font = CreateFontA(-24, 0, 0, 0, 700, FALSE, FALSE, FALSE, 0, 0, 0, 0, 0, "Arial");
    const HGDIOBJ oldBrush = SelectObject(dc, brush), oldFont = SelectObject(dc, font);
    if (look.isTriangle) {
        constexpr POINT kCorners[] = {{16, 1}, {31, 29}, {1, 29}};
        Polygon(dc, kCorners, 3);
    } else {
        Ellipse(dc, 1, 1, kSize - 1, kSize - 1);
    }
    SetBkMode(dc, TRANSPARENT);
    SetTextColor(dc, look.sign);
    RECT area{1, look.isTriangle ? 4 : 0, kSize, kSize};
    DrawTextA(dc, look.text, -1, &area, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOCLIP);
    SelectObject(dc, oldBrush);
    SelectObject(dc, oldFont);
    DeleteObject(brush);
    DeleteObject(font);
}
} // namespace

std::unique_ptr<Icon> DrawSystemIcon(WORD number) {
    for (const Look& look : kLooks) {
        if (look.number != number) continue;
        auto icon = std::make_unique<Icon>();
        icon->width = icon->height = kSize;
        icon->color = CreateBitmap(kSize, kSize, 1, 32, nullptr);
        const HDC dc = CreateCompatibleDC({});
        const HGDIOBJ old = SelectObject(dc, icon->color);
        const HBRUSH outside = CreateSolidBrush(kOutside);
        const RECT all{0, 0, kSize, kSize};
        FillRect(dc, &all, outside);
        DeleteObject(outside);
        Draw(dc, look);
        SelectObject(dc, old);
        DeleteDC(dc);
        icon->mask = TakeMask(icon->color, kOutside);
        return icon;
    }
    return nullptr;
}
} // namespace user
