#include "Platform/Windows/User/Look.h"

#include "Platform/Windows/Gdi/DeviceContext.h"

#include <array>

namespace user {
namespace {
constexpr COLORREF kColors[] = {
    RGB(0xD4, 0xD0, 0xC8), // scroll bar
    RGB(0x3A, 0x6E, 0xA5), // desktop
    RGB(0x0A, 0x24, 0x6A), // active caption
    RGB(0x80, 0x80, 0x80), // inactive caption
    RGB(0xD4, 0xD0, 0xC8), // menu
    RGB(0xFF, 0xFF, 0xFF), // window
    RGB(0x00, 0x00, 0x00), // window frame
    RGB(0x00, 0x00, 0x00), // menu text
    RGB(0x00, 0x00, 0x00), // window text
    RGB(0xFF, 0xFF, 0xFF), // caption text
    RGB(0xD4, 0xD0, 0xC8), // active border
    RGB(0xD4, 0xD0, 0xC8), // inactive border
    RGB(0x80, 0x80, 0x80), // workspace
    RGB(0x0A, 0x24, 0x6A), // highlight
    RGB(0xFF, 0xFF, 0xFF), // highlighted text
    RGB(0xD4, 0xD0, 0xC8), // button face
    RGB(0x80, 0x80, 0x80), // button shadow
    RGB(0x80, 0x80, 0x80), // disabled text
    RGB(0x00, 0x00, 0x00), // button text
    RGB(0xD4, 0xD0, 0xC8), // inactive caption text
    RGB(0xFF, 0xFF, 0xFF), // button highlight
    RGB(0x40, 0x40, 0x40), // dark shadow
    RGB(0xD4, 0xD0, 0xC8), // light edge
    RGB(0x00, 0x00, 0x00), // tool tip text
    RGB(0xFF, 0xFF, 0xE1), // tool tip
};
constexpr size_t kColorCount = std::size(kColors);

// Pictures of the glyphs; a letter is a pixel.
constexpr std::initializer_list<const char*> kCheckPicture = {"      #", "     ##", "#   ###", "## ### ",
                                                              "#####  ", " ###   ", "  #    "};
constexpr std::initializer_list<const char*> kBulletPicture = {" #### ", "######", "######",
                                                               "######", "######", " #### "};
constexpr std::initializer_list<const char*> kClosePicture = {"##    ##", " ##  ## ", "  ####  ", "   ##   ",
                                                              "  ####  ", " ##  ## ", "##    ##"};
constexpr std::initializer_list<const char*> kUpPicture = {"   #   ", "  ###  ", " ##### ", "#######"};
constexpr std::initializer_list<const char*> kDownPicture = {"#######", " ##### ", "  ###  ", "   #   "};
constexpr std::initializer_list<const char*> kLeftPicture = {"   #", "  ##", " ###", "####",
                                                             " ###", "  ##", "   #"};
constexpr std::initializer_list<const char*> kRightPicture = {"#   ", "##  ", "### ", "####",
                                                              "### ", "##  ", "#   "};
const std::initializer_list<const char*>* const kGlyphs[] = {&kCheckPicture, &kBulletPicture, &kClosePicture,
                                                             &kUpPicture,    &kDownPicture,   &kLeftPicture,
                                                             &kRightPicture};

// The round box of a radio button: its edges are Shadow, darK, Light and Highlight, its inside Middle.
constexpr std::initializer_list<const char*> kRadioPicture = {
    "    SSSS    ", "  SSKKKKSS  ", " SKKMMMMKKH ", " SKMMMMMMLH ", "SKMMMMMMMMLH", "SKMMMMMMMMLH",
    "SKMMMMMMMMLH", "SKMMMMMMMMLH", " SKMMMMMMLH ", " SLLMMMMLLH ", "  HHLLLLHH  ", "    HHHH    "};
constexpr std::initializer_list<const char*> kRadioDotPicture = {" ## ", "####", "####", " ## "};

template <class ColorOf>
void DrawPicture(HDC dc, const RECT& area, const std::initializer_list<const char*>& rows, ColorOf colorOf) {
    const int width = int(std::char_traits<char>::length(*rows.begin())), height = int(rows.size());
    const int left = (area.left + area.right - width) / 2;
    int y = (area.top + area.bottom - height) / 2;
    for (const char* row : rows) {
        for (int start = 0, end; start < width; start = end) {
            for (end = start; end < width && row[end] == row[start];) end++;
            if (row[start] != ' ') Fill(dc, left + start, y, left + end, y + 1, colorOf(row[start]));
        }
        y++;
    }
}

// A line along the top and left, and one along the bottom and right, which has the corners.
void DrawLines(HDC dc, RECT& area, UINT sides, int topLeft, int bottomRight) {
    const RECT r = area;
    if (sides & BF_TOP) Fill(dc, r.left, r.top, r.right, r.top + 1, topLeft);
    if (sides & BF_LEFT) Fill(dc, r.left, r.top, r.left + 1, r.bottom, topLeft);
    if (sides & BF_BOTTOM) Fill(dc, r.left, r.bottom - 1, r.right, r.bottom, bottomRight);
    if (sides & BF_RIGHT) Fill(dc, r.right - 1, r.top, r.right, r.bottom, bottomRight);
    area.left += sides & BF_LEFT ? 1 : 0;
    area.top += sides & BF_TOP ? 1 : 0;
    area.right -= sides & BF_RIGHT ? 1 : 0;
    area.bottom -= sides & BF_BOTTOM ? 1 : 0;
}

void DrawCheckBox(HDC dc, const RECT& area, UINT state) {
    constexpr int kSize = 13;
    RECT box{(area.left + area.right - kSize) / 2, (area.top + area.bottom - kSize) / 2, 0, 0};
    box.right = box.left + kSize;
    box.bottom = box.top + kSize;
    const bool undecided = (state & DFCS_BUTTON3STATE) && (state & DFCS_CHECKED);
    const bool grey = undecided || (state & (DFCS_INACTIVE | DFCS_PUSHED));
    DrawEdge(dc, &box, EDGE_SUNKEN, BF_RECT | BF_ADJUST);
    Fill(dc, box, grey ? COLOR_BTNFACE : COLOR_WINDOW);
    if (state & DFCS_CHECKED)
        DrawGlyph(dc, box, Glyph::kCheck,
                  undecided || (state & DFCS_INACTIVE) ? COLOR_BTNSHADOW : COLOR_WINDOWTEXT);
}

void DrawRadioButton(HDC dc, const RECT& area, UINT state) {
    const int middle = state & (DFCS_INACTIVE | DFCS_PUSHED) ? COLOR_BTNFACE : COLOR_WINDOW;
    DrawPicture(dc, area, kRadioPicture, [&](char part) {
        switch (part) {
        case 'S':
            return COLOR_BTNSHADOW + 0;
        case 'K':
            return COLOR_3DDKSHADOW + 0;
        case 'L':
            return COLOR_3DLIGHT + 0;
        case 'H':
            return COLOR_BTNHIGHLIGHT + 0;
        default:
            return middle;
        }
    });
    const int dot = state & DFCS_INACTIVE ? COLOR_BTNSHADOW : COLOR_WINDOWTEXT;
    if (state & DFCS_CHECKED) DrawPicture(dc, area, kRadioDotPicture, [&](char) { return dot; });
}

// A small push button with a glyph.
void DrawGlyphButton(HDC dc, const RECT& area, Glyph glyph, UINT state) {
    RECT inside = area;
    const bool pushed = state & DFCS_PUSHED;
    DrawEdge(dc, &inside, EDGE_RAISED, BF_RECT | BF_MIDDLE | BF_ADJUST | (pushed ? BF_FLAT : 0));
    if (pushed) OffsetRect(&inside, 1, 1);
    if (state & DFCS_INACTIVE) {
        RECT bright = inside;
        OffsetRect(&bright, 1, 1);
        DrawGlyph(dc, bright, glyph, COLOR_BTNHIGHLIGHT);
    }
    DrawGlyph(dc, inside, glyph, state & DFCS_INACTIVE ? COLOR_BTNSHADOW : COLOR_BTNTEXT);
}
} // namespace

void Fill(HDC dc, const RECT& area, int systemColor) {
    FillRect(dc, &area, GetSysColorBrush(systemColor));
}

void DrawGlyph(HDC dc, const RECT& area, Glyph glyph, int systemColor) {
    DrawPicture(dc, area, *kGlyphs[size_t(glyph)], [&](char) { return systemColor; });
}

void DrawBitmap(HDC dc, const RECT& area, HBITMAP bitmap) {
    BITMAP size{};
    GetObjectA(bitmap, sizeof size, &size);
    const HDC source = CreateCompatibleDC(dc);
    const HGDIOBJ old = SelectObject(source, bitmap);
    BitBlt(dc, (area.left + area.right - size.bmWidth) / 2, (area.top + area.bottom - size.bmHeight) / 2,
           size.bmWidth, size.bmHeight, source, 0, 0, SRCCOPY);
    SelectObject(source, old);
    DeleteDC(source);
}

void DrawLabel(HDC dc, const std::string& text, RECT area, UINT format, bool enabled) {
    const int length = int(text.size());
    if (enabled) {
        DrawTextA(dc, text.c_str(), length, &area, format);
        return;
    }
    const COLORREF old = SetTextColor(dc, GetSysColor(COLOR_BTNHIGHLIGHT));
    OffsetRect(&area, 1, 1);
    DrawTextA(dc, text.c_str(), length, &area, format);
    SetTextColor(dc, GetSysColor(COLOR_BTNSHADOW));
    OffsetRect(&area, -1, -1);
    DrawTextA(dc, text.c_str(), length, &area, format);
    SetTextColor(dc, old);
}

TextMeasure::TextMeasure(HFONT font)
    : dc(CreateCompatibleDC({})), oldFont(SelectObject(dc, font ? font : SystemFont())) {}

TextMeasure::~TextMeasure() {
    SelectObject(dc, oldFont);
    DeleteDC(dc);
}

SIZE TextMeasure::Extent(const std::string& text) const {
    SIZE size{};
    GetTextExtentPoint32A(dc, text.c_str(), int(text.size()), &size);
    return size;
}

SIZE TextMeasure::LabelExtent(const std::string& text, int width) const {
    RECT area{0, 0, width, 0};
    DrawTextA(dc, text.c_str(), int(text.size()), &area, DT_CALCRECT | (width ? DT_WORDBREAK : 0));
    return {area.right, area.bottom};
}

int TextMeasure::LineHeight() const {
    TEXTMETRICA metrics{};
    GetTextMetricsA(dc, &metrics);
    return metrics.tmHeight;
}

HFONT SystemFont() {
    return HFONT(GetStockObject(DEFAULT_GUI_FONT));
}

HFONT BoldSystemFont() {
    static const HFONT font = [] {
        LOGFONTA description{};
        GetObjectA(SystemFont(), sizeof description, &description);
        description.lfWeight = 700;
        const HFONT bold = CreateFontIndirectA(&description);
        gdi::KeepForever(bold);
        return bold;
    }();
    return font;
}
} // namespace user

using namespace user;

COLORREF GetSysColor(int color) {
    return color >= 0 && size_t(color) < kColorCount ? kColors[color] : 0;
}

HBRUSH GetSysColorBrush(int color) {
    static const std::array<HBRUSH, kColorCount> brushes = [] {
        std::array<HBRUSH, kColorCount> made;
        for (size_t i = 0; i < kColorCount; i++) {
            made[i] = CreateSolidBrush(kColors[i]);
            gdi::KeepForever(made[i]);
        }
        return made;
    }();
    return color >= 0 && size_t(color) < kColorCount ? brushes[size_t(color)] : HBRUSH();
}

int GetSystemMetrics(int index) {
    switch (index) {
    case SM_CXSCREEN:
    case SM_CXFULLSCREEN:
        return gdi::kScreenPixels.cx;
    case SM_CYSCREEN:
    case SM_CYFULLSCREEN:
        return gdi::kScreenPixels.cy;
    case SM_CXVSCROLL:
    case SM_CYHSCROLL:
    case SM_CYVSCROLL:
    case SM_CXHSCROLL:
    case SM_CYVTHUMB:
    case SM_CXHTHUMB:
    case SM_CXSMICON:
    case SM_CYSMICON:
        return 16;
    case SM_CYCAPTION:
    case SM_CYMENU:
        return 19;
    case SM_CYSMCAPTION:
        return 16;
    case SM_CXBORDER:
    case SM_CYBORDER:
    case SM_MOUSEPRESENT:
        return 1;
    case SM_CXDLGFRAME:
    case SM_CYDLGFRAME:
    case SM_CMOUSEBUTTONS:
        return 3;
    case SM_CXFRAME:
    case SM_CYFRAME:
    case SM_CXDOUBLECLK:
    case SM_CYDOUBLECLK:
        return 4;
    case SM_CXEDGE:
    case SM_CYEDGE:
        return 2;
    case SM_CXICON:
    case SM_CYICON:
    case SM_CXCURSOR:
    case SM_CYCURSOR:
        return 32;
    case SM_CXMENUCHECK:
    case SM_CYMENUCHECK:
        return 13;
    default:
        return 0;
    }
}

BOOL DrawEdge(HDC dc, RECT* rectangle, UINT edge, UINT flags) {
    RECT inside = *rectangle;
    const bool soft = flags & BF_SOFT;
    const auto draw = [&](UINT raised, UINT sunken, int raisedTop, int raisedBottom, int sunkenTop,
                          int sunkenBottom, int flat) {
        if (!(edge & (raised | sunken))) return;
        if (flags & (BF_FLAT | BF_MONO))
            DrawLines(dc, inside, flags, flat, flat);
        else if (edge & raised)
            DrawLines(dc, inside, flags, raisedTop, raisedBottom);
        else
            DrawLines(dc, inside, flags, sunkenTop, sunkenBottom);
    };
    draw(BDR_RAISEDOUTER, BDR_SUNKENOUTER, soft ? COLOR_BTNHIGHLIGHT : COLOR_3DLIGHT, COLOR_3DDKSHADOW,
         soft ? COLOR_3DDKSHADOW : COLOR_BTNSHADOW, COLOR_BTNHIGHLIGHT,
         flags & BF_MONO ? COLOR_WINDOWFRAME : COLOR_BTNSHADOW);
    draw(BDR_RAISEDINNER, BDR_SUNKENINNER, soft ? COLOR_3DLIGHT : COLOR_BTNHIGHLIGHT, COLOR_BTNSHADOW,
         soft ? COLOR_BTNSHADOW : COLOR_3DDKSHADOW, COLOR_3DLIGHT,
         flags & BF_MONO ? COLOR_WINDOW : COLOR_BTNFACE);
    if (flags & BF_MIDDLE) Fill(dc, inside, flags & BF_MONO ? COLOR_WINDOW : COLOR_BTNFACE);
    if (flags & BF_ADJUST) *rectangle = inside;
    return TRUE;
}

BOOL DrawFrameControl(HDC dc, RECT* rectangle, UINT kind, UINT state) {
    constexpr UINT kButtonKinds = DFCS_BUTTONPUSH | DFCS_BUTTON3STATE | DFCS_BUTTONRADIO;
    constexpr Glyph kArrows[] = {Glyph::kUp,    Glyph::kDown, Glyph::kLeft,
                                 Glyph::kRight, Glyph::kDown, Glyph::kDown};
    constexpr Glyph kMarks[] = {Glyph::kRight, Glyph::kCheck, Glyph::kBullet};
    switch (kind) {
    case DFC_BUTTON:
        if ((state & kButtonKinds) == DFCS_BUTTONPUSH)
            DrawEdge(dc, rectangle, state & (DFCS_PUSHED | DFCS_CHECKED) ? EDGE_SUNKEN : EDGE_RAISED,
                     BF_RECT | BF_MIDDLE | BF_SOFT | (state & DFCS_FLAT ? BF_FLAT : 0));
        else if ((state & kButtonKinds) == DFCS_BUTTONRADIO)
            DrawRadioButton(dc, *rectangle, state);
        else
            DrawCheckBox(dc, *rectangle, state);
        return TRUE;
    case DFC_SCROLL:
        if ((state & 0xFF) >= std::size(kArrows)) return FALSE;
        DrawGlyphButton(dc, *rectangle, kArrows[state & 0xFF], state);
        return TRUE;
    case DFC_CAPTION:
        DrawGlyphButton(dc, *rectangle, Glyph::kClose, state);
        return TRUE;
    case DFC_MENU:
        if ((state & 0xFF) >= std::size(kMarks)) return FALSE;
        Fill(dc, *rectangle, COLOR_WINDOW);
        DrawGlyph(dc, *rectangle, kMarks[state & 0xFF], COLOR_WINDOWTEXT);
        return TRUE;
    default:
        return FALSE;
    }
}

// Every other pixel of the frame is inverted.
BOOL DrawFocusRect(HDC dc, const RECT* rectangle) {
    const RECT& r = *rectangle;
    if (IsRectEmpty(rectangle)) return FALSE;
    const auto invert = [&](int x, int y) {
        const RECT pixel{x, y, x + 1, y + 1};
        if ((x + y) % 2 != 0) InvertRect(dc, &pixel);
    };
    for (int x = r.left; x < r.right; x++) {
        invert(x, r.top);
        if (r.bottom - r.top > 1) invert(x, r.bottom - 1);
    }
    for (int y = r.top + 1; y < r.bottom - 1; y++) {
        invert(r.left, y);
        if (r.right - r.left > 1) invert(r.right - 1, y);
    }
    return TRUE;
}
