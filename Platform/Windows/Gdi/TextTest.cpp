#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/NamedFonts.h"
#include "Platform/Windows/Gdi/Testing/Canvas.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include <algorithm>
#include <cstring>
#include <gtest/gtest.h>
#include <set>
#include <vector>

namespace {

HFONT NewFont(const char* face, int height, int weight = FW_NORMAL, int escapement = 0,
              int charSet = ANSI_CHARSET) {
    return CreateFontA(height, 0, escapement, escapement, weight, 0, 0, 0, DWORD(charSet), 0, 0, 0, 0, face);
}

bool Write(HDC dc, int x, int y, const std::string& text) {
    return TextOutA(dc, x, y, text.data(), int(text.size()));
}

SIZE Measure(HDC dc, const std::string& text) {
    SIZE size{};
    GetTextExtentPoint32A(dc, text.data(), int(text.size()), &size);
    return size;
}

// Where there is anything but white.
RECT InkBox(const Canvas& canvas) {
    RECT box{INT32_MAX, INT32_MAX, 0, 0};
    for (int y = 0; y < canvas.surface->Height(); y++) {
        for (int x = 0; x < canvas.surface->Width(); x++) {
            if (canvas.surface->Pixel(x, y) == RGB(255, 255, 255)) continue;
            box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x + 1),
                   std::max(box.bottom, y + 1)};
        }
    }
    return box;
}

TEST(Text, FontsHaveTheMeasuresOfTheOnesOnWindows) {
    const struct {
        const char* face;
        int capitalA, space, ascent, descent; // of an em of 2048
    } cases[] = {{"Arial", 1366, 569, 1854, 434},
                 {"Times New Roman", 1479, 512, 1825, 443},
                 {"Courier New", 1229, 1229, 1705, 615}};
    Canvas canvas(1, 1);
    for (const auto& test : cases) {
        canvas.Use(NewFont(test.face, -2048));
        int widths['A' - ' ' + 1];
        GetCharWidth32A(canvas.dc, ' ', 'A', widths);
        EXPECT_EQ(widths[0], test.space) << test.face;
        EXPECT_EQ(widths['A' - ' '], test.capitalA) << test.face;
        TEXTMETRICA metrics;
        GetTextMetricsA(canvas.dc, &metrics);
        EXPECT_NEAR(metrics.tmAscent, test.ascent, 2) << test.face;
        EXPECT_NEAR(metrics.tmDescent, test.descent, 2) << test.face;
        EXPECT_EQ(metrics.tmInternalLeading, metrics.tmHeight - 2048) << test.face;
        char face[LF_FACESIZE];
        EXPECT_EQ(GetTextFaceA(canvas.dc, LF_FACESIZE, face), int(std::strlen(test.face)) + 1);
        EXPECT_STREQ(face, test.face);
    }
}

TEST(Text, APositiveHeightIsThatOfTheLine) {
    Canvas canvas(1, 1);
    for (int height : {8, 13, 16, 20, 37, 100}) {
        canvas.Use(NewFont("Arial", height));
        TEXTMETRICA metrics;
        GetTextMetricsA(canvas.dc, &metrics);
        EXPECT_EQ(metrics.tmHeight, height);
        EXPECT_EQ(Measure(canvas.dc, "x").cy, height);
    }
}

TEST(Text, UnknownFacesGetOneOfTheirKind) {
    const struct {
        const char* asked;
        int pitchAndFamily;
        const char* given;
    } cases[] = {{"Nobody Has This", FF_ROMAN, "Times New Roman"},
                 {"Nobody Has This", FIXED_PITCH, "Courier New"},
                 {"", 0, "Arial"},
                 {"helvetica", 0, "Arial"},
                 {"DejaVu Sans", 0, "DejaVu Sans"}};
    Canvas canvas(1, 1);
    for (const auto& test : cases) {
        canvas.Use(CreateFontA(12, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, DWORD(test.pitchAndFamily), test.asked));
        char face[LF_FACESIZE];
        GetTextFaceA(canvas.dc, LF_FACESIZE, face);
        EXPECT_STREQ(face, test.given);
    }
}

TEST(Text, AlignmentPlacesTheLine) {
    Canvas measuring(1, 1);
    measuring.Use(NewFont("Arial", 20));
    TEXTMETRICA metrics;
    GetTextMetricsA(measuring.dc, &metrics);
    const int width = Measure(measuring.dc, "HHH").cx;
    const struct {
        UINT align;
        int left, baseLine;
    } cases[] = {{TA_LEFT | TA_TOP, 100, 50 + metrics.tmAscent},
                 {TA_RIGHT | TA_BASELINE, 100 - width, 50},
                 {TA_CENTER | TA_BOTTOM, 100 - width / 2, 50 - metrics.tmDescent}};
    for (const auto& test : cases) {
        Canvas canvas(200, 100);
        canvas.Use(NewFont("Arial", 20));
        SetTextAlign(canvas.dc, test.align);
        Write(canvas.dc, 100, 50, "HHH");
        const RECT ink = InkBox(canvas);
        EXPECT_EQ(ink.bottom, test.baseLine) << "align " << test.align;
        EXPECT_NEAR(ink.left, test.left + 1, 1) << "align " << test.align;
        EXPECT_NEAR(ink.right, test.left + width - 1, 1) << "align " << test.align;
    }
}

TEST(Text, MovesTheCurrentPosition) {
    Canvas canvas(200, 30);
    canvas.Use(NewFont("Arial", 16));
    SetTextAlign(canvas.dc, TA_UPDATECP);
    MoveToEx(canvas.dc, 10, 5, nullptr);
    Write(canvas.dc, 99, 99, "one");
    Write(canvas.dc, 99, 99, "two");
    POINT position;
    MoveToEx(canvas.dc, 0, 0, &position);
    EXPECT_EQ(position.x, 10 + Measure(canvas.dc, "onetwo").cx);
    EXPECT_EQ(position.y, 5);
}

TEST(Text, BackgroundsAndClipping) {
    Canvas canvas(60, 30);
    canvas.Use(NewFont("Arial", 16));
    SetBkColor(canvas.dc, RGB(0, 255, 0));
    const RECT box{10, 5, 30, 15};
    ExtTextOutA(canvas.dc, 0, 0, ETO_OPAQUE, &box, nullptr, 0, nullptr);
    EXPECT_EQ(canvas.Count(RGB(0, 255, 0)), 20 * 10);
    SetBkColor(canvas.dc, RGB(0, 0, 255));
    ExtTextOutA(canvas.dc, 0, 0, ETO_CLIPPED, &box, "HHHHHHHHHH", 10, nullptr);
    EXPECT_EQ(canvas.Count(RGB(0, 255, 0)), 0);
    EXPECT_GT(canvas.Count(RGB(0, 0, 0)), 0);
    EXPECT_EQ(canvas.Count(RGB(255, 255, 255)), 60 * 30 - 20 * 10);
    SetBkMode(canvas.dc, TRANSPARENT);
    Write(canvas.dc, 35, 0, " ");
    EXPECT_EQ(canvas.Count(RGB(255, 255, 255)), 60 * 30 - 20 * 10);
}

TEST(Text, SpacingAndDistances) {
    Canvas canvas(1, 1);
    canvas.Use(NewFont("Arial", 16));
    const int plain = Measure(canvas.dc, "a b c").cx;
    SetTextCharacterExtra(canvas.dc, 3);
    EXPECT_EQ(Measure(canvas.dc, "a b c").cx, plain + 15);
    SetTextCharacterExtra(canvas.dc, 0);
    SetTextJustification(canvas.dc, 7, 2);
    EXPECT_EQ(Measure(canvas.dc, "a b c").cx, plain + 7);
    SetTextJustification(canvas.dc, 0, 0);

    int fits, ends[5];
    SIZE size;
    GetTextExtentExPointA(canvas.dc, "a b c", 5, Measure(canvas.dc, "a b").cx, &fits, ends, &size);
    EXPECT_EQ(fits, 3);
    EXPECT_EQ(ends[2], Measure(canvas.dc, "a b").cx);
    EXPECT_EQ(size.cx, plain);
}

TEST(Text, LettersStandBetweenPixelsWhenTheirDistancesAreFiner) {
    constexpr int kFineness = 64, kApart = 10;
    for (const auto& [more, areAlike] : {std::pair(0, true), {kFineness / 2, false}}) {
        Canvas canvas(30, 20);
        canvas.Use(NewFont("Arial", -16 * kFineness));
        SetGraphicsMode(canvas.dc, GM_ADVANCED);
        const XFORM fine{1.0f / kFineness, 0, 0, 1.0f / kFineness, 0, 0};
        ModifyWorldTransform(canvas.dc, &fine, MWT_LEFTMULTIPLY);
        const int distances[] = {kApart * kFineness + more, 0};
        ExtTextOutA(canvas.dc, 0, 0, 0, nullptr, "ll", 2, distances);
        int different = 0;
        for (int x = 0; x < kApart; x++)
            different += canvas.surface->Pixel(x, 10) != canvas.surface->Pixel(x + kApart, 10);
        EXPECT_EQ(different == 0, areAlike);
    }
}

TEST(Text, TurnsWithTheEscapement) {
    Canvas canvas(100, 100);
    canvas.Use(NewFont("Arial", 16, FW_NORMAL, 900));
    SetTextAlign(canvas.dc, TA_BASELINE);
    SetBkMode(canvas.dc, TRANSPARENT);
    Write(canvas.dc, 50, 80, "HHHH");
    const RECT ink = InkBox(canvas);
    EXPECT_NEAR(ink.right, 50, 1);
    EXPECT_NEAR(ink.bottom, 79, 1);
    EXPECT_GT(ink.bottom - ink.top, 3 * (ink.right - ink.left));
}

TEST(Text, SymbolsAndCodePages) {
    Canvas canvas(1, 1);
    canvas.Use(NewFont("Symbol", -1000));
    TEXTMETRICA metrics;
    GetTextMetricsA(canvas.dc, &metrics);
    EXPECT_EQ(metrics.tmCharSet, SYMBOL_CHARSET);
    const int alpha = Measure(canvas.dc, "a").cx;
    canvas.Use(NewFont("DejaVu Sans", -1000, FW_NORMAL, 0, GREEK_CHARSET));
    EXPECT_EQ(Measure(canvas.dc, "\xE1").cx, alpha);
    CHARSETINFO info;
    ASSERT_TRUE(TranslateCharsetInfo(SHIFTJIS_CHARSET, &info, TCI_SRCCHARSET));
    EXPECT_EQ(info.ciACP, 932u);
    EXPECT_FALSE(TranslateCharsetInfo(77, &info, TCI_SRCCHARSET));
    // Two bytes make one character there.
    canvas.Use(NewFont("DejaVu Sans", -1000, FW_NORMAL, 0, SHIFTJIS_CHARSET));
    int ends[3];
    SIZE size;
    GetTextExtentExPointA(canvas.dc,
                          "\x83\xBF"
                          "a",
                          3, 0, nullptr, ends, &size);
    EXPECT_EQ(ends[0], alpha);
    EXPECT_EQ(ends[1], alpha);
    EXPECT_GT(ends[2], alpha);
}

// Names of layers, styles and the like may be in any alphabet.
TEST(Text, WindowsShowLettersThatTheirFontLacks) {
    Canvas canvas(60, 30), japanese(60, 30);
    canvas.Use(NewFont("Arial", -20, FW_NORMAL, 0, DEFAULT_CHARSET));
    japanese.Use(NewFont("IPAGothic", -20, FW_NORMAL, 0, DEFAULT_CHARSET));
    for (const std::string letter : {"見", "出"}) {
        EXPECT_EQ(Measure(canvas.dc, letter).cx, 20) << letter;
        EXPECT_TRUE(Write(canvas.dc, 2, 2, letter) && Write(japanese.dc, 2, 2, letter));
        const RECT box = InkBox(canvas), expected = InkBox(japanese);
        EXPECT_EQ(box.right - box.left, expected.right - expected.left) << letter;
        EXPECT_EQ(box.bottom - box.top, expected.bottom - expected.top) << letter;
    }
}

TEST(Text, FontsWithoutLettersShowTheirSigns) {
    const struct {
        const char *face, *text;
        std::u16string letters;
    } cases[] = {{"D050000L", "a4\xC1", u"❁✔➁"}, {"Standard Symbols PS", "a4\xC1", u"α4ℑ"}};
    for (const auto& [face, text, letters] : cases) {
        const gdi::NamedFont* const font = gdi::FindNamedFont(face);
        ASSERT_TRUE(font) << face;
        EXPECT_EQ(font->charSet, SYMBOL_CHARSET);
        EXPECT_EQ(gdi::Decode(text, *font), letters);
        EXPECT_EQ(gdi::EncodeLetter(letters[2], *font), "\xC1");
        Canvas canvas(60, 30);
        canvas.Use(NewFont(face, 20));
        Write(canvas.dc, 0, 0, "a");
        EXPECT_GT(InkBox(canvas).right, 5) << face;
    }
}

TEST(Text, BoldAndSlantedOutlinesAreMadeForFontsWithoutThem) {
    const auto boxOf = [](int weight, bool isItalic) {
        Canvas canvas(1, 1);
        canvas.Use(CreateFontA(-1000, 0, 0, 0, weight, isItalic, 0, 0, 0, 0, 0, 0, 0, "DejaVu Sans Light"));
        const MAT2 same{{0, 1}, {0, 0}, {0, 0}, {0, 1}};
        GLYPHMETRICS metrics;
        GetGlyphOutlineA(canvas.dc, 'l', GGO_METRICS, &metrics, 0, nullptr, &same);
        return int(metrics.gmBlackBoxX);
    };
    const int plain = boxOf(FW_NORMAL, false);
    EXPECT_NEAR(boxOf(FW_BOLD, false), plain + 1000 / 24, 2);
    EXPECT_NEAR(boxOf(FW_NORMAL, true), plain + 760 / 5, 2);
}

TEST(Text, FontsGiveAwayTheirData) {
    Canvas canvas(1, 1);
    canvas.Use(NewFont("Arial", -100));
    const DWORD headTable = 'h' | 'e' << 8 | 'a' << 16 | 'd' << 24;
    BYTE head[54];
    ASSERT_EQ(GetFontData(canvas.dc, headTable, 0, nullptr, 0), sizeof head);
    EXPECT_EQ(GetFontData(canvas.dc, headTable, 0, head, sizeof head), sizeof head);
    EXPECT_EQ(head[18] << 8 | head[19], 2048);
    const DWORD size = GetFontData(canvas.dc, 0, 0, nullptr, 0);
    EXPECT_GT(size, 100000u);
    EXPECT_EQ(GetFontData(canvas.dc, 0, size - 10, head, sizeof head), 10u);
    EXPECT_EQ(GetFontData(canvas.dc, 0x20202020, 0, nullptr, 0), GDI_ERROR);

    std::vector<BYTE> names(GetOutlineTextMetricsA(canvas.dc, 0, nullptr));
    auto* metrics = reinterpret_cast<OUTLINETEXTMETRICA*>(names.data());
    EXPECT_EQ(GetOutlineTextMetricsA(canvas.dc, UINT(names.size()), metrics), names.size());
    EXPECT_STREQ(reinterpret_cast<const char*>(names.data()) + metrics->otmpFamilyName, "Arial");
    EXPECT_EQ(metrics->otmEMSquare, 2048u);
}

TEST(Text, GlyphOutlines) {
    Canvas canvas(1, 1);
    canvas.Use(NewFont("Arial", -100));
    const MAT2 same{{0, 1}, {0, 0}, {0, 0}, {0, 1}}, thousandfold{{0, 1000}, {0, 0}, {0, 0}, {0, 1000}};
    GLYPHMETRICS metrics;
    EXPECT_EQ(GetGlyphOutlineA(canvas.dc, ' ', GGO_METRICS, &metrics, 0, nullptr, &thousandfold), 0u);
    EXPECT_EQ(metrics.gmCellIncX, 27783) << "a fine measure of the width";
    canvas.Use(NewFont("Arial", -200));
    EXPECT_EQ(GetGlyphOutlineA(canvas.dc, ' ', GGO_METRICS, &metrics, 0, nullptr, &thousandfold), GDI_ERROR)
        << "no room for the width";

    // An I is one rectangle.
    std::vector<BYTE> data(GetGlyphOutlineA(canvas.dc, 'I', GGO_NATIVE, &metrics, 0, nullptr, &same));
    ASSERT_EQ(data.size(), sizeof(TTPOLYGONHEADER) + 4 + 3 * sizeof(POINTFX));
    GetGlyphOutlineA(canvas.dc, 'I', GGO_NATIVE, &metrics, DWORD(data.size()), data.data(), &same);
    const auto* contour = reinterpret_cast<const TTPOLYGONHEADER*>(data.data());
    const auto* curve = reinterpret_cast<const TTPOLYCURVE*>(contour + 1);
    EXPECT_EQ(contour->cb, data.size());
    EXPECT_EQ(curve->wType, TT_PRIM_LINE);
    EXPECT_EQ(curve->cpfx, 3);
    EXPECT_EQ(metrics.gmptGlyphOrigin.y, int(metrics.gmBlackBoxY)) << "it stands on the base line";

    for (const auto& [format, full] : {std::pair(GGO_BITMAP, 0xFF), {GGO_GRAY8_BITMAP, 64}}) {
        std::vector<BYTE> image(GetGlyphOutlineA(canvas.dc, 'I', UINT(format), &metrics, 0, nullptr, &same));
        GetGlyphOutlineA(canvas.dc, 'I', UINT(format), &metrics, DWORD(image.size()), image.data(), &same);
        EXPECT_EQ(image[image.size() / 2 / metrics.gmBlackBoxY * metrics.gmBlackBoxY + 1], full) << format;
    }
}

TEST(Text, FontsAreListed) {
    Canvas canvas(1, 1);
    std::multiset<std::string> found;
    const auto note = [](const LOGFONTA* font, const TEXTMETRICA*, DWORD, LPARAM data) {
        reinterpret_cast<std::multiset<std::string>*>(data)->insert(font->lfFaceName);
        return 1;
    };
    LOGFONTA wanted{};
    EnumFontFamiliesExA(canvas.dc, &wanted, note, reinterpret_cast<LPARAM>(&found), 0);
    for (const char* face : {"Arial", "Courier New", "Times New Roman", "DejaVu Sans"})
        EXPECT_EQ(found.count(face), 1u);
    EXPECT_EQ(found.count("Symbol"), 0u) << "it has no Western characters";
    found.clear();
    std::strcpy(wanted.lfFaceName, "Arial");
    EnumFontFamiliesExA(canvas.dc, &wanted, note, reinterpret_cast<LPARAM>(&found), 0);
    EXPECT_EQ(found.count("Arial"), 4u) << "each style";
}

TEST(Text, FontsHaveANameForEachCharacterSet) {
    const gdi::NamedFont& arial = *gdi::FindNamedFont("arial");
    const std::pair<char16_t, const char*> cases[] = {
        {u'é', "Arial"},    {u'Ł', "Arial CE"}, {u'Ж', "Arial CYR"}, {u'θ', "Arial Greek"},
        {u'ş', "Arial CE"}, {u'ő', "Arial CE"}, {u'ğ', "Arial TUR"}, {u'ā', "Arial Baltic"}};
    for (const auto& [letter, name] : cases) {
        const gdi::NamedFont* const font = gdi::FontWithLetter(letter, arial);
        ASSERT_TRUE(font) << name;
        EXPECT_EQ(font->name, name);
        EXPECT_EQ(gdi::DecodeCode(uint8_t(gdi::EncodeLetter(letter, font->charSet)[0]), font->charSet),
                  letter);
    }
    EXPECT_FALSE(gdi::FontWithLetter(u'\x5D0', arial)) << "Hebrew runs from right to left";
    EXPECT_EQ(gdi::InSetOf("Nobody's Own CYR", arial).name, "Arial CYR");
    EXPECT_EQ(gdi::EncodeLetter(u'東', SHIFTJIS_CHARSET), "\x93\x8C");
    EXPECT_EQ(gdi::EncodeLetter(u'≤', SYMBOL_CHARSET), "\xA3");
}

TEST(Text, LettersOfOurOwnCharacterSetsAreOneCharacterEach) {
    const gdi::NamedFont& font = *gdi::FindNamedFont("DejaVu Sans");
    std::u16string letters = u"ĂăĐđĨĩŨũƠơƯưÀãÊéò₫ŵħқ₽₂";
    for (char16_t letter = u'Ạ'; letter <= u'ỹ'; letter++) letters += letter;
    for (const char16_t letter : letters) {
        const gdi::NamedFont* const own = gdi::FontWithLetter(letter, font);
        ASSERT_TRUE(own && own->face == font.face) << int(letter);
        const std::string character = gdi::EncodeLetter(letter, *own);
        EXPECT_EQ(character.size(), 1u) << int(letter);
        EXPECT_EQ(gdi::Decode(character, *own), std::u16string(1, letter));
        for (const char16_t form : {ToCapital(letter), ToSmall(letter)})
            EXPECT_FALSE(gdi::EncodeLetter(form, *own).empty()) << "for texts in capitals: " << int(letter);
    }
}

TEST(Text, NoPartOfALetterIsThereTwice) {
    Canvas canvas(1, 1);
    canvas.Use(NewFont("DejaVu Sans", -100, FW_NORMAL, 0, gdi::VIETNAMESE_LETTERS_CHARSET));
    BeginPath(canvas.dc);
    Write(canvas.dc, 0, 0, gdi::EncodeLetter(u'ệ', gdi::VIETNAMESE_LETTERS_CHARSET));
    EndPath(canvas.dc);
    std::vector<POINT> points(size_t(GetPath(canvas.dc, nullptr, nullptr, 0)));
    std::vector<BYTE> types(points.size());
    GetPath(canvas.dc, points.data(), types.data(), int(points.size()));
    EXPECT_EQ(std::ranges::count(types, PT_MOVETO), 4) << "the e, its hole, the circumflex and the dot";
}

TEST(Text, PostScriptFontsHaveTheirLettersInEveryCharacterSet) {
    for (const char* name : {"P052", "Nimbus Roman", "URW Bookman", "Z003"}) {
        const gdi::NamedFont* const font = gdi::FindNamedFont(name);
        ASSERT_TRUE(font) << name;
        for (const char16_t letter : {u'ł', u'ж', u'ğ', u'ų'}) {
            const gdi::NamedFont* const other = gdi::FontWithLetter(letter, *font);
            EXPECT_TRUE(other && other->face == name) << name << ' ' << int(letter);
        }
    }
}

TEST(Text, DrawTextLaysOutLines) {
    Canvas canvas(200, 100);
    canvas.Use(NewFont("Arial", 16));
    const struct {
        const char* text;
        UINT format;
        int width, lines; // the width of the longest line's characters
        const char* longest;
    } cases[] = {{"one\r\ntwo three", 0, 200, 2, "two three"},
                 {"one\ntwo", DT_SINGLELINE, 200, 1, "one\ntwo"},
                 {"&File && more", 0, 200, 1, "File & more"},
                 {"&File", DT_NOPREFIX, 200, 1, "&File"},
                 {"aaa bbb ccc", DT_WORDBREAK, 60, 2, "aaa bbb"},
                 {"aaaaaaaaaaaaa", DT_WORDBREAK, 20, 1, "aaaaaaaaaaaaa"}};
    for (const auto& test : cases) {
        RECT box{10, 10, 10 + test.width, 20};
        EXPECT_EQ(DrawTextA(canvas.dc, test.text, -1, &box, test.format | DT_CALCRECT), test.lines * 16)
            << test.text;
        EXPECT_EQ(box.right - box.left, Measure(canvas.dc, test.longest).cx) << test.text;
        EXPECT_EQ(box.bottom, 10 + test.lines * 16) << test.text;
    }
    EXPECT_EQ(canvas.Count(RGB(255, 255, 255)), 200 * 100);
    RECT box{20, 20, 180, 80};
    DrawTextA(canvas.dc, "HHH", 3, &box, DT_SINGLELINE | DT_CENTER | DT_VCENTER);
    const RECT ink = InkBox(canvas);
    EXPECT_NEAR(ink.left + ink.right, 200, 2);
    EXPECT_NEAR(ink.top + ink.bottom, 100, 4);
}

} // namespace
