#include "Platform/Windows/Kernel/CopyText.h"
#include "Platform/Windows/User/Control.h"
#include "Platform/Windows/User/EditLines.h"
#include "Platform/Windows/User/StandardControls.h"

#include <algorithm>
#include <cstring>

namespace user {
namespace {
std::string copiedText; // what all edit controls cut, copy and paste

// In code page 1252, whose capitals lie 32 below the small letters, the accented ones too.
void ChangeCase(std::string& text, bool toCapitals) {
    constexpr uint8_t kTimes = 0xD7, kDivide = 0xF7;
    for (char& character : text) {
        const uint8_t code = uint8_t(character) & ~uint8_t(0x20);
        const bool isLetter = (code >= 'A' && code <= 'Z') || (code >= 0xC0 && code <= 0xDE);
        if (isLetter && uint8_t(character) != kTimes && uint8_t(character) != kDivide)
            character = char(toCapitals ? code : code | 0x20);
    }
}

class Edit : public StandardControl {
public:
    explicit Edit(HWND window) : StandardControl(window) {}
    LRESULT Handle(UINT message, WPARAM wParam, LPARAM lParam);

private:
    bool IsMultiline() const { return Style() & ES_MULTILINE; }
    size_t SelectionStart() const { return std::min(anchor, caret); }
    size_t SelectionEnd() const { return std::max(anchor, caret); }

    // Text
    LRESULT SetText(const char* newText);
    void Replace(std::string added, bool byUser);
    void Type(char character);
    void Delete(bool backwards);
    void Undo();
    void Copy() const;

    // Places
    RECT TextArea() const;
    int LineHeight() const { return TextMeasure(font).LineHeight(); }
    std::string Shown() const { return password ? std::string(text.size(), password) : text; }
    void Relayout();
    POINT PointOfCharacter(size_t position) const;
    size_t CharacterAt(POINT point) const;
    size_t Beside(size_t position, bool backwards) const;
    int LineStartX(const EditLine& line, const TextMeasure& measure) const;

    // The caret and what is in view
    void Select(size_t newAnchor, size_t newCaret);
    void MoveCaret(size_t position);
    void ScrollToCaret();
    void ScrollLines(int count);
    void PlaceCaret() const;
    void PressKey(int key);
    void Paint() const;
    void DrawLine(HDC dc, const EditLine& line, int y, const TextMeasure& measure) const;

    LRESULT HandleText(UINT message, WPARAM wParam, LPARAM lParam);
    LRESULT HandleLines(UINT message, WPARAM wParam, LPARAM lParam);

    std::string text;
    std::vector<EditLine> lines{{0, 0}};
    size_t anchor = 0, caret = 0;
    int scrolledPixels = 0;
    size_t firstLine = 0;
    size_t limit = 30000;
    char password = 0;
    bool modified = false;
    struct {
        std::string text;
        size_t anchor = 0, caret = 0;
        bool isThere = false;
    } before; // the latest change
};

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

int Edit::LineStartX(const EditLine& line, const TextMeasure& measure) const {
    const RECT area = TextArea();
    if (!(Style() & (ES_CENTER | ES_RIGHT))) return area.left - scrolledPixels;
    const int free = area.right - area.left - int(measure.Extent(Shown().substr(line.start, line.length)).cx);
    return area.left + std::max(0, Style() & ES_CENTER ? free / 2 : free);
}

POINT Edit::PointOfCharacter(size_t position) const {
    const TextMeasure measure(font);
    const size_t number = LineAt(lines, position);
    const EditLine& line = lines[number];
    const size_t before = std::min(position, line.End()) - line.start;
    return {LineStartX(line, measure) + measure.Extent(Shown().substr(line.start, before)).cx,
            TextArea().top + (int(number) - int(firstLine)) * measure.LineHeight()};
}

size_t Edit::CharacterAt(POINT point) const {
    const TextMeasure measure(font);
    const int row = (point.y - TextArea().top) / measure.LineHeight() + int(firstLine);
    const EditLine& line = lines[size_t(std::clamp(row, 0, int(lines.size()) - 1))];
    const std::string shown = Shown().substr(line.start, line.length);
    const int x = point.x - LineStartX(line, measure);
    std::vector<int> ends(shown.size() + 1);
    SIZE size;
    GetTextExtentExPointA(measure, shown.c_str(), int(shown.size()), 0, nullptr, ends.data(), &size);
    // Nearest to the space between two characters.
    size_t count = 0;
    while (count < shown.size() && x >= ((count ? ends[count - 1] : 0) + ends[count] + 1) / 2) count++;
    return line.start + count;
}

// A line's two ending characters count as one.
size_t Edit::Beside(size_t position, bool backwards) const {
    const auto isLineEnd = [&](size_t at) {
        return at + 1 < text.size() && text[at] == '\r' && text[at + 1] == '\n';
    };
    if (backwards)
        return position == 0 ? 0 : position >= 2 && isLineEnd(position - 2) ? position - 2 : position - 1;
    return std::min(position + (isLineEnd(position) ? 2 : 1), text.size());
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

LRESULT Edit::SetText(const char* newText) {
    text = newText ? newText : "";
    if (!IsMultiline()) text = text.substr(0, text.find_first_of("\r\n"));
    anchor = caret = 0;
    scrolledPixels = 0;
    firstLine = 0;
    modified = false;
    before = {};
    Relayout();
    Redraw();
    if (!IsMultiline()) {
        Notify(EN_UPDATE);
        Notify(EN_CHANGE);
    }
    return TRUE;
}

void Edit::Replace(std::string added, bool byUser) {
    if (!IsMultiline()) added = added.substr(0, added.find_first_of("\r\n"));
    const size_t start = SelectionStart(), removed = SelectionEnd() - start;
    const size_t room = limit > text.size() - removed ? limit - (text.size() - removed) : 0;
    if (byUser && added.size() > room) {
        added.resize(room);
        Notify(EN_MAXTEXT);
        if (added.empty() && removed == 0) return;
    }
    if (Style() & ES_UPPERCASE) ChangeCase(added, true);
    if (Style() & ES_LOWERCASE) ChangeCase(added, false);
    before = {text, anchor, caret, true};
    text.replace(start, removed, added);
    anchor = caret = start + added.size();
    modified = true;
    Relayout();
    ScrollToCaret();
    PlaceCaret();
    Notify(EN_UPDATE);
    Redraw();
    Notify(EN_CHANGE);
}

void Edit::Type(char character) {
    constexpr char kCopy = 3, kPaste = 22, kCut = 24, kUndo = 26; // with the Control key
    switch (character) {
    case kCopy:
        SendMessageA(window, WM_COPY, 0, 0);
        return;
    case kPaste:
        SendMessageA(window, WM_PASTE, 0, 0);
        return;
    case kCut:
        SendMessageA(window, WM_CUT, 0, 0);
        return;
    case kUndo:
        SendMessageA(window, EM_UNDO, 0, 0);
        return;
    default:
        break;
    }
    if (Style() & ES_READONLY) return;
    if (character == '\b') {
        Delete(true);
    } else if (character == '\r') {
        if (IsMultiline()) Replace("\r\n", true);
    } else if (uint8_t(character) >= ' ' || (character == '\t' && IsMultiline())) {
        if ((Style() & ES_NUMBER) && (character < '0' || character > '9'))
            MessageBeep(0);
        else
            Replace(std::string(1, character), true);
    }
}

void Edit::Delete(bool backwards) {
    if (anchor == caret) anchor = Beside(caret, backwards);
    if (anchor != caret) Replace("", true);
}

void Edit::Undo() {
    if (!before.isThere) return;
    std::swap(text, before.text);
    std::swap(anchor, before.anchor);
    std::swap(caret, before.caret);
    Relayout();
    PlaceCaret();
    Notify(EN_UPDATE);
    Redraw();
    Notify(EN_CHANGE);
}

void Edit::Copy() const {
    if (anchor != caret && !password)
        copiedText = text.substr(SelectionStart(), SelectionEnd() - SelectionStart());
}

void Edit::PressKey(int key) {
    const bool control = GetKeyState(VK_CONTROL) < 0;
    const EditLine& line = lines[LineAt(lines, caret)];
    const auto moveLines = [&](int count) {
        const POINT point = PointOfCharacter(caret);
        MoveCaret(CharacterAt({point.x, point.y + count * LineHeight()}));
    };
    const int page = std::max<int>(1, (TextArea().bottom - TextArea().top) / LineHeight());
    switch (key) {
    case VK_LEFT:
        MoveCaret(control ? WordStart(text, caret) : Beside(caret, true));
        break;
    case VK_RIGHT:
        MoveCaret(control ? WordEnd(text, caret) : Beside(caret, false));
        break;
    case VK_UP:
        IsMultiline() ? moveLines(-1) : MoveCaret(Beside(caret, true));
        break;
    case VK_DOWN:
        IsMultiline() ? moveLines(1) : MoveCaret(Beside(caret, false));
        break;
    case VK_PRIOR:
        moveLines(-page);
        break;
    case VK_NEXT:
        moveLines(page);
        break;
    case VK_HOME:
        MoveCaret(control ? 0 : line.start);
        break;
    case VK_END:
        MoveCaret(control ? text.size() : line.End());
        break;
    case VK_DELETE:
        if (!(Style() & ES_READONLY)) Delete(false);
        break;
    default:
        break;
    }
}

void Edit::DrawLine(HDC dc, const EditLine& line, int y, const TextMeasure& measure) const {
    const std::string shown = Shown().substr(line.start, line.length);
    const int x = LineStartX(line, measure);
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

// Messages about the text and the selection.
LRESULT Edit::HandleText(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_SETTEXT:
        return SetText(reinterpret_cast<const char*>(lParam));
    case WM_GETTEXT:
        return LRESULT(CopyText(text, reinterpret_cast<char*>(lParam), wParam));
    case WM_GETTEXTLENGTH:
        return LRESULT(text.size());
    case WM_CHAR:
        Type(char(wParam));
        return 0;
    case WM_COPY:
        Copy();
        return 0;
    case WM_CUT:
    case WM_CLEAR:
        if (message == WM_CUT) Copy();
        if (anchor != caret && !(Style() & ES_READONLY)) Replace("", true);
        return 0;
    case WM_PASTE:
        if (!(Style() & ES_READONLY)) Replace(copiedText, true);
        return 0;
    case WM_UNDO:
    case EM_UNDO:
        Undo();
        return before.isThere;
    case EM_CANUNDO:
        return before.isThere;
    case EM_EMPTYUNDOBUFFER:
        before = {};
        return 0;
    case EM_GETSEL:
        if (wParam) *reinterpret_cast<DWORD*>(wParam) = DWORD(SelectionStart());
        if (lParam) *reinterpret_cast<DWORD*>(lParam) = DWORD(SelectionEnd());
        return MAKELPARAM(int(SelectionStart()), int(SelectionEnd())) & 0xFFFFFFFF;
    case EM_SETSEL:
        if (int(wParam) == -1)
            Select(caret, caret);
        else
            Select(wParam, int(lParam) == -1 ? text.size() : size_t(lParam));
        return 0;
    case EM_REPLACESEL:
        Replace(reinterpret_cast<const char*>(lParam), false);
        return 0;
    case EM_LIMITTEXT:
        limit = wParam ? wParam : 30000;
        return 0;
    case EM_GETLIMITTEXT:
        return LRESULT(limit);
    case EM_GETMODIFY:
        return modified;
    case EM_SETMODIFY:
        modified = wParam != 0;
        return 0;
    case EM_SETPASSWORDCHAR:
        password = char(wParam);
        Redraw();
        return 0;
    case EM_SETREADONLY: {
        const LONG style = LONG(Style());
        SetWindowLongA(window, GWL_STYLE, wParam ? style | ES_READONLY : style & ~ES_READONLY);
        Redraw();
        return TRUE;
    }
    default:
        return HandleLines(message, wParam, lParam);
    }
}

// Messages about lines and places.
LRESULT Edit::HandleLines(UINT message, WPARAM wParam, LPARAM lParam) {
    const auto lineOf = [&](WPARAM position) {
        return LineAt(lines, int(position) == -1 ? SelectionStart() : position);
    };
    switch (message) {
    case EM_GETLINECOUNT:
        return LRESULT(lines.size());
    case EM_LINEFROMCHAR:
        return LRESULT(lineOf(wParam));
    case EM_LINELENGTH:
        return LRESULT(lines[lineOf(wParam)].length);
    case EM_LINEINDEX: {
        const size_t line = int(wParam) == -1 ? LineAt(lines, caret) : wParam;
        return line < lines.size() ? LRESULT(lines[line].start) : -1;
    }
    case EM_GETLINE: {
        char* buffer = reinterpret_cast<char*>(lParam);
        WORD size; // stands in the buffer; the line isn't ended with a zero
        std::memcpy(&size, buffer, sizeof size);
        return wParam < lines.size()
                   ? LRESULT(text.substr(lines[wParam].start, lines[wParam].length).copy(buffer, size))
                   : 0;
    }
    case EM_GETFIRSTVISIBLELINE:
        return LRESULT(firstLine);
    case EM_LINESCROLL:
        ScrollLines(int(lParam));
        return TRUE;
    case EM_SCROLLCARET:
        ScrollToCaret();
        Redraw();
        return TRUE;
    case EM_POSFROMCHAR: {
        const POINT point = PointOfCharacter(std::min<size_t>(wParam, text.size()));
        return MAKELPARAM(point.x, point.y);
    }
    case EM_CHARFROMPOS: {
        const size_t position = CharacterAt(PointOf(lParam));
        return MAKELPARAM(int(position), int(LineAt(lines, position)));
    }
    case EM_GETRECT:
        *reinterpret_cast<RECT*>(lParam) = TextArea();
        return 0;
    case WM_VSCROLL:
        if (LOWORD(wParam) == SB_LINEUP || LOWORD(wParam) == SB_LINEDOWN)
            ScrollLines(LOWORD(wParam) == SB_LINEUP ? -1 : 1);
        else if (LOWORD(wParam) == SB_THUMBTRACK || LOWORD(wParam) == SB_THUMBPOSITION)
            ScrollLines(HIWORD(wParam) - int(firstLine));
        else if (LOWORD(wParam) == SB_PAGEUP || LOWORD(wParam) == SB_PAGEDOWN)
            ScrollLines((LOWORD(wParam) == SB_PAGEUP ? -1 : 1) * int(TextArea().bottom / LineHeight()));
        return 0;
    default:
        return StandardControl::Handle(message, wParam, lParam);
    }
}

LRESULT Edit::Handle(UINT message, WPARAM wParam, LPARAM lParam) {
    switch (message) {
    case WM_NCCREATE: {
        const auto& create = *reinterpret_cast<const CREATESTRUCTA*>(lParam);
        text = create.lpszName;
        if (Style() & ES_PASSWORD) password = '*';
        return TRUE;
    }
    case WM_SIZE:
        Relayout();
        return 0;
    case WM_SETFONT:
        StandardControl::Handle(message, wParam, lParam);
        Relayout();
        return 0;
    case WM_PAINT:
        Paint();
        return 0;
    case WM_GETDLGCODE: {
        const bool wantsReturn = IsMultiline() && (Style() & ES_WANTRETURN) && wParam == VK_RETURN;
        return DLGC_HASSETSEL | DLGC_WANTCHARS | DLGC_WANTARROWS | (wantsReturn ? DLGC_WANTMESSAGE : 0);
    }
    case WM_SETFOCUS:
        CreateCaret(window, {}, 1, LineHeight());
        ShowCaret(window);
        PlaceCaret();
        Redraw();
        Notify(EN_SETFOCUS);
        return 0;
    case WM_KILLFOCUS:
        DestroyCaret();
        Redraw();
        Notify(EN_KILLFOCUS);
        return 0;
    case WM_LBUTTONDOWN:
        SetFocus(window);
        SetCapture(window);
        MoveCaret(CharacterAt(PointOf(lParam)));
        return 0;
    case WM_LBUTTONDBLCLK:
        Select(WordStart(text, std::min(caret + 1, text.size())), WordEnd(text, caret));
        return 0;
    case WM_MOUSEMOVE:
        if (GetCapture() == window) Select(anchor, CharacterAt(PointOf(lParam)));
        return 0;
    case WM_LBUTTONUP:
        if (GetCapture() == window) ReleaseCapture();
        return 0;
    case WM_KEYDOWN:
        PressKey(int(wParam));
        return 0;
    default:
        return HandleText(message, wParam, lParam);
    }
}
} // namespace

LRESULT EditProcedure(HWND window, UINT message, WPARAM wParam, LPARAM lParam) {
    return ControlProcedure<Edit>(window, message, wParam, lParam);
}
} // namespace user
