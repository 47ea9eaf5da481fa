#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Desk/Frame/Parts.h"
#include "Platform/Host/Document/Views/Tracking.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User.h"

#include <algorithm>
#include <string>

namespace {
constexpr int kInside = 6, kBetween = 2;

// A sunken field with a text, as wide as that needs.
int WidthFor(HDC context, const std::string& text) {
    SIZE size{};
    GetTextExtentPoint32A(context, text.c_str(), int(text.size()), &size);
    return int(size.cx) + 2 * kInside;
}

void DrawField(HDC context, RECT area, const std::string& text) {
    DrawEdge(context, &area, BDR_SUNKENOUTER, BF_RECT);
    InflateRect(&area, -kInside, 0);
    DrawTextA(context, text.c_str(), -1, &area, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
}

// Modules have several lines for a taller status line, and some show their name as a prompt too.
std::string TextOf(int32_t area) {
    std::string text = StatusLineText(area);
    std::ranges::replace(text, '\n', ' ');
    return area > 1 && text == StatusLineText(1) ? "" : text;
}

// On the page, in the units of the document; empty while the pointer is elsewhere.
std::string PlaceOfPointer() {
    POINT onScreen;
    GetCursorPos(&onScreen);
    const HWND document = GetDocumentWindow();
    if (!document || GetParent(WindowFromPoint(onScreen)) != document) return "";
    char text[100] = {};
    const ZVFixedPoint place = PointerOnPage();
    FormatStatusPoint(&place, text, sizeof text);
    return text;
}
} // namespace

// The texts from the left, and from the right what is counted: the pointer's place, and refusals that only
// beeped.
void DrawStatusLine(HDC context, const RECT& area) {
    constexpr int kLeastWidth = 150;
    FillRect(context, &area, GetSysColorBrush(COLOR_BTNFACE));
    const HGDIOBJ formerFont = SelectObject(context, GetStockObject(DEFAULT_GUI_FONT));
    SetBkMode(context, TRANSPARENT);
    SetTextColor(context, GetSysColor(COLOR_BTNTEXT));
    RECT room{area.left + kBetween, area.top + kBetween, area.right - kBetween, area.bottom - kBetween};
    const std::string beeps = HeardBeeps() ? "Beeps: " + std::to_string(HeardBeeps()) : "";
    for (const std::string& text : {beeps, PlaceOfPointer()}) {
        if (text.empty()) continue;
        const int left = room.right - WidthFor(context, text);
        DrawField(context, {left, room.top, room.right, room.bottom}, text);
        room.right = left - kBetween;
    }
    for (int32_t number = 1; number <= kStatusLineAreas; ++number) {
        const std::string text = TextOf(number);
        const int right = room.left + std::max(WidthFor(context, text), kLeastWidth);
        const bool isLast = number == kStatusLineAreas || right > room.right;
        DrawField(context, {room.left, room.top, isLast ? int(room.right) : right, room.bottom}, text);
        if (isLast) break;
        room.left = right + kBetween;
    }
    SelectObject(context, formerFont);
}
