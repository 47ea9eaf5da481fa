#include "Platform/Windows/User/Edit.h"

#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/User/Look.h"

#include <algorithm>

namespace user {
RECT Edit::TextArea() const {
    RECT area = ClientArea();
    InflateRect(&area, -1, -1);
    return area;
}

void Edit::Relayout() {
    const RECT area = TextArea();
    const bool wraps = IsMultiline() && !(Style() & ES_AUTOHSCROLL);
    lines = IsMultiline() ? BreakIntoLines(text, TextMeasure(font),
                                           wraps ? std::max<int>(area.right - area.left, 1) : 0)
                          : std::vector<EditLine>{{0, text.size()}};
    firstLine = std::min(firstLine, lines.size() - 1);
    if (!IsMultiline() || !(Style() & WS_VSCROLL)) return;
    const int rows = std::max<int>(1, (area.bottom - area.top) / LineHeight());
    const SCROLLINFO info{sizeof info,
                          SIF_RANGE | SIF_PAGE | SIF_POS | SIF_DISABLENOSCROLL,
                          0,
                          int(lines.size()) - 1,
                          UINT(rows),
                          int(firstLine),
                          0};
    SetScrollInfo(window, SB_VERT, &info, TRUE);
}

POINT Edit::PointOfCharacter(size_t position) const {
    const TextMeasure measure(font);
    const size_t number = LineAt(lines, position);
    const EditLine& line = lines[number];
    const size_t before = std::min(position, line.End()) - line.start;
    return {TextArea().left - scrolledPixels + measure.Extent(text.substr(line.start, before)).cx,
            TextArea().top + (int(number) - int(firstLine)) * measure.LineHeight()};
}

size_t Edit::CharacterAt(POINT point) const {
    const TextMeasure measure(font);
    const int row = (point.y - TextArea().top) / measure.LineHeight() + int(firstLine);
    const EditLine& line = lines[size_t(std::clamp(row, 0, int(lines.size()) - 1))];
    const std::string shown = text.substr(line.start, line.length);
    const int x = point.x - TextArea().left + scrolledPixels;
    std::vector<int> ends(shown.size() + 1);
    SIZE size;
    GetTextExtentExPointA(measure, shown.c_str(), int(shown.size()), 0, nullptr, ends.data(), &size);
    // Nearest to the space between two characters.
    size_t count = 0;
    while (count < shown.size() && x >= ((count ? ends[count - 1] : 0) + ends[count] + 1) / 2) count++;
    while (LetterStart(shown, count) < count) count++;
    return line.start + count;
}

// Where the letter begins that a position lies in.
size_t Edit::LetterStart(const std::string& letters, size_t position) const {
    if (position >= letters.size()) return position;
    if (holdsName) {
        while (position > 0 && (letters[position] & 0xC0) == 0x80) position--;
        return position;
    }
    LOGFONTA used{};
    GetObjectA(font ? font : SystemFont(), sizeof used, &used);
    size_t leadBytes = 0; // right before it; each second one of them ends a letter
    while (leadBytes < position && gdi::IsLeadByte(letters[position - leadBytes - 1], used.lfCharSet))
        leadBytes++;
    return position - leadBytes % 2;
}

// A line's two ending characters count as one.
size_t Edit::Beside(size_t position, bool backwards) const {
    const auto isLineEnd = [&](size_t at) {
        return at + 1 < text.size() && text[at] == '\r' && text[at + 1] == '\n';
    };
    if (backwards)
        return position == 0                              ? 0
               : position >= 2 && isLineEnd(position - 2) ? position - 2
                                                          : LetterStart(text, position - 1);
    size_t next = std::min(position + (isLineEnd(position) ? 2 : 1), text.size());
    while (LetterStart(text, next) < next) next++;
    return next;
}

void Edit::PlaceCaret() const {
    const POINT point = PointOfCharacter(caret);
    if (HasFocus()) SetCaretPos(point.x, point.y);
}

void Edit::ScrollToCaret() {
    const RECT area = TextArea();
    const int width = area.right - area.left;
    if (Style() & ES_AUTOHSCROLL) {
        const int x = PointOfCharacter(caret).x - area.left + scrolledPixels;
        if (x < scrolledPixels) scrolledPixels = std::max(0, x - width / 3);
        if (x > scrolledPixels + width - 1) scrolledPixels = x - width + 1;
    }
    const size_t line = LineAt(lines, caret);
    const size_t rows = size_t(std::max<int>(1, (area.bottom - area.top) / LineHeight()));
    if (IsMultiline()) firstLine = std::clamp(firstLine, line + 1 > rows ? line + 1 - rows : 0, line);
}

void Edit::ScrollLines(int count) {
    firstLine = size_t(std::clamp(int(firstLine) + count, 0, int(lines.size()) - 1));
    Relayout();
    Redraw();
}

void Edit::Select(size_t newAnchor, size_t newCaret) {
    anchor = std::min(newAnchor, text.size());
    caret = std::min(newCaret, text.size());
    PlaceCaret();
    Redraw();
}

void Edit::MoveCaret(size_t position) {
    caret = position;
    if (GetKeyState(VK_SHIFT) >= 0) anchor = caret;
    ScrollToCaret();
    PlaceCaret();
    Redraw();
}

void Edit::DrawLine(HDC dc, const EditLine& line, int y, const TextMeasure& measure) const {
    const std::string shown = text.substr(line.start, line.length);
    const int x = TextArea().left - scrolledPixels;
    TextOutA(dc, x, y, shown.c_str(), int(shown.size()));
    const size_t from = std::max(SelectionStart(), line.start), to = std::min(SelectionEnd(), line.End());
    if (from >= to || (!HasFocus() && !(Style() & ES_NOHIDESEL))) return;
    const auto xAt = [&](size_t position) {
        return x + int(measure.Extent(shown.substr(0, position - line.start)).cx);
    };
    const RECT marked{xAt(from), y, xAt(to), y + measure.LineHeight()};
    const COLORREF oldText = SetTextColor(dc, GetSysColor(COLOR_HIGHLIGHTTEXT));
    const COLORREF oldBack = SetBkColor(dc, GetSysColor(COLOR_HIGHLIGHT));
    ExtTextOutA(dc, marked.left, y, ETO_OPAQUE | ETO_CLIPPED, &marked, &shown[from - line.start],
                UINT(to - from), nullptr);
    SetTextColor(dc, oldText);
    SetBkColor(dc, oldBack);
}

void Edit::Paint() const {
    const bool isField = IsEnabled() && !(Style() & ES_READONLY);
    const ControlPaint dc(window, font, isField ? WM_CTLCOLOREDIT : WM_CTLCOLORSTATIC);
    dc.FillBackground();
    if (!IsEnabled()) SetTextColor(dc, GetSysColor(COLOR_GRAYTEXT));
    const RECT area = TextArea();
    IntersectClipRect(dc, area.left, area.top, area.right, area.bottom);
    const TextMeasure measure(font);
    int y = area.top;
    for (size_t i = firstLine; i < lines.size() && y < area.bottom; i++, y += measure.LineHeight())
        DrawLine(dc, lines[i], y, measure);
}
} // namespace user
