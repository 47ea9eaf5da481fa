// Text and its fonts, as other programs read them.
#include "Core/API/Drawing.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/PDF/Testing/WrittenPdf.h"

#include <cstring>

using testing::AllOf;
using testing::ContainsRegex;
using testing::HasSubstr;
using testing::Not;

namespace {
struct PdfText : WrittenPdf {
    PdfText() { Play("new 600,300"); }

    double LeftOf(const std::string& word) const {
        const std::string words = Run("pdftotext -bbox FILE -");
        const size_t at = words.find(">" + word + "<");
        return at == std::string::npos ? -1 : std::atof(&words[words.rfind("xMin=", at) + 6]);
    }
    static double WidthOf(std::string_view text, const std::string& font, int size) {
        PascalString name;
        CopyName(font, name, sizeof name);
        const FontMeasures& measures = MeasuresOf(host->GetFontNumber(name), 0);
        double width = 0;
        for (; !text.empty(); text.remove_prefix(measures.LengthOf(text)))
            width += measures.WidthOf(text) * size;
        return width;
    }
};

TEST_F(PdfText, TrueTypeFontsAreEmbeddedAndTheirWordsStandWhereTheyShould) {
    const std::string start = "Gr\xFC\xDF"
                              "e (\x80 5) \x93na\xEFve\x94 \\ ";
    const char* const fonts[] = {"Arial",       "Times New Roman",  "Courier New",
                                 "DejaVu Sans", "DejaVu Sans Mono", "DejaVu Serif"};
    for (int i = 0; i < 6; ++i) AddText(20 + 40 * i, start + "end" + std::to_string(i), fonts[i], 24);
    EXPECT_LT(Save().size(), 150'000u) << "subsets";
    const std::string listed = Run("pdffonts FILE");
    for (int i = 0; i < 6; ++i) {
        std::string name = fonts[i];
        std::erase(name, ' ');
        EXPECT_THAT(listed, ContainsRegex(name + " +TrueType +(WinAnsi|Custom) +yes"));
        EXPECT_NEAR(LeftOf("end" + std::to_string(i)), 50 + WidthOf(start, fonts[i], 24), 0.3) << name;
    }
    EXPECT_EQ(CountOf(Run("pdftotext FILE -"), "Grüße (€ 5) “naïve” \\ end"), 6u);
    EXPECT_LT(CountDifferentPixels(), 50);
}

TEST_F(PdfText, EveryCharacterCanBeSearchedFor) {
    std::string shown;
    for (int code = '!'; code < 256; ++code) {
        const bool isUnused = code == 0x7F || code == 0x81 || code == 0x8D || code == 0x8F || code == 0x90 ||
                              code == 0x9D || code == 0xA0;
        if (!isUnused) shown += char(code);
        if (code % 64 == 63 && code < 255) shown += '\r';
    }
    std::string expected = ToUTF8(ToUnicode(shown, 1252));
    std::ranges::replace(expected, '\r', '\n');
    expected.replace(expected.find("\u00AD"), 2, "-"); // a soft hyphen that shows
    for (const char* font : {"Arial", "Times New Roman", "Courier New", "DejaVu Sans", "C059"}) {
        Play("new 600,300");
        AddText(10, shown, font, 10);
        Save();
        EXPECT_THAT(Run("pdftotext -layout FILE -"), HasSubstr(expected)) << font;
    }
}

TEST_F(PdfText, GreekLettersAreSeenAndCanBeSearchedFor) {
    const std::string letters = "Δέλτα Ωμέγα μάθημα";
    Play("text 20,20 \"" + letters + "\"");
    Save();
    EXPECT_THAT(Run("pdftotext FILE -"), HasSubstr(letters));
    EXPECT_LT(CountDifferentPixels(), 20);
}

// Readers' own Symbol has narrower letters.
TEST_F(PdfText, WordsStandWhereTheyShouldBehindTabsAndSigns) {
    Play("text 20,20 \"Tea\\t4a\\nBread\\t5a\\nButter\\t6a\"\n"
         "text 20,100 \"\u22125 \u221212 \u221218 \u03b1 \u2208 \u2205 degrees\"");
    Save();
    const double column = LeftOf("4a");
    EXPECT_NEAR(LeftOf("5a"), column, 0.05);
    EXPECT_NEAR(LeftOf("6a"), column, 0.05);
    EXPECT_THAT(Run("pdftotext FILE -"), HasSubstr("\u22125 \u221212 \u221218 \u03b1 \u2208 \u2205 degrees"));
    EXPECT_NEAR(LeftOf("degrees") + WidthOf("degrees", "Arial", 12), BoundsOf(Objects()[1]).right, 1);
}

TEST_F(PdfText, PostScriptFontsWithoutMetricsFilesAreNamedWithTheirWidths) {
    const std::string start = "Gr\xF6\xDF"
                              "e \x93half\x94 ";
    const std::pair<const char*, const char*> fonts[] = {{"C059", "C059-Roman"},
                                                         {"Nimbus Roman", "NimbusRoman-Regular"},
                                                         {"Nimbus Mono PS", "NimbusMonoPS-Regular"}};
    for (int i = 0; i < 3; ++i) AddText(20 + 40 * i, start + "end" + std::to_string(i), fonts[i].first, 24);
    Save();
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("needs them: C059, Nimbus Mono PS, Nimbus Roman."));
    const std::string listed = Run("pdffonts FILE");
    for (int i = 0; i < 3; ++i) {
        EXPECT_THAT(listed, ContainsRegex(fonts[i].second + std::string(" +Type 1 +WinAnsi +no")));
        EXPECT_NEAR(LeftOf("end" + std::to_string(i)), 50 + WidthOf(start, fonts[i].first, 24), 0.3);
    }
}

TEST_F(PdfText, PostScriptFontsHaveTheLettersOfEachAlphabet) {
    const std::string words = "Żurek śląski, łyżka Žluť ő";
    for (const char* font : {"P052", "Nimbus Roman"}) {
        Play("new 600,300\ntext 20,20 \"" + words + " end\"\nmenu \"Text > Font > " + font +
             "\"\ntext 20,120 \"Ωμέγα Ёжя ⅛\"\nmenu \"Text > Font > " + font + "\"");
        Save();
        EXPECT_THAT(ShownAlerts().back().message, HasSubstr("needs them: " + std::string(font) + "."));
        EXPECT_THAT(Run("pdftotext FILE -"), AllOf(HasSubstr(words), HasSubstr("Ωμέγα Ёжя ⅛"))) << font;
        EXPECT_LT(CountDifferentPixels(), 20) << font;
    }
}

TEST_F(PdfText, StylesThatAFontLacksLookAsInTheHost) {
    const auto addStyled = [](int top, const std::string& text, const char* font, uint8_t face) {
        return AddText(top, text, font, 36, [&] { Face(0, int32_t(text.size()), face); });
    };
    const ZVFixedPoint centre{60 << 16, 250 << 16};
    host->RotateObject(addStyled(10, "one face", "Z003", kFaceBold), 8 * kFixedOne, &centre);
    addStyled(80, "light\rslanted", "DejaVu Sans Light", kFaceBold | kFaceItalic);
    addStyled(180, "\x93\xFA\x96\x7B in bold", "IPAGothic", kFaceBold);
    addStyled(230, "shadow", "Z003", kFaceBold | kFaceShadow);
    Save();
    EXPECT_LT(CountDifferentPixels(), 60);
}

TEST_F(PdfText, SignsAreThoseOfTheFontsThatEveryReaderHas) {
    AddText(10, "abgDW \xC1 ", "D050000L", 36);
    AddText(80, "abgDW \xC1 ", "Standard Symbols PS", 36);
    Save();
    EXPECT_EQ(ShownAlerts().size(), 0u);
    EXPECT_LT(CountDifferentPixels(), 20);
}

TEST_F(PdfText, StylesTabsAndTurnsLookAsInTheHost) {
    AddText(10, "plain bold both lined struck\tfar\rspaced out\twide\tand raised\r\rlast", "Arial", 22, [] {
        Face(6, 10, kFaceBold);
        Face(11, 15, kFaceBold | kFaceItalic);
        Face(16, 21, kFaceUnderline);
        Face(22, 28, kFaceStrikeout);
        Style(33, 48, kCharKerning, [](TextStyle& style) { style.kerning = 3 * kFixedOne; });
        Style(40, 52, kCharScale, [](TextStyle& style) {
            style.scaleH = 2;
            style.scaleV = style.scaleHDenominator = style.scaleVDenominator = 1;
        });
        Style(53, 59, kCharBaseline, [](TextStyle& style) { style.baselineShift = -6 * kFixedOne; });
    });
    const ZVFixedPoint centre{250 << 16, 50 << 16};
    host->RotateObject(AddText(250, "turned text", "Times New Roman", 30), 20 * kFixedOne, &centre);
    for (const bool forPrinter : {false, true}) {
        Save(forPrinter);
        EXPECT_LT(CountDifferentPixels(), 50);
    }
    const std::string listed = Run("pdffonts FILE");
    EXPECT_THAT(listed, HasSubstr("Arial,Bold "));
    EXPECT_THAT(listed, HasSubstr("Arial,BoldItalic "));
    EXPECT_EQ(CountOf(listed, "Arial "), 1u);
}

TEST_F(PdfText, RunsOfAnObjectShareTheirOperators) {
    AddText(10, "one two\rthree\r\rfour", "Arial", 12,
            [] { Style(4, 7, kApplySetFlags, [](TextStyle& style) { style.flags = kTextFontLocked; }); });
    AddText(100, "shade", "Arial", 12, [] { Face(0, 5, kFaceShadow | kFaceOutline); });
    AddText(200, "tiny", "Arial", 12,
            [] { Style(0, 4, kCharSize, [](TextStyle& style) { style.SetSize(kFixedOne / 4); }); });
    const std::string file = Save();
    EXPECT_THAT(file, HasSubstr("(one two) '\r\n(three) '\r\nT*\r\n(four) '\r\nET\r\nBT"));
    EXPECT_THAT(file,
                ContainsRegex("0 Tr..0.62745 g.*\\(shade\\) Tj..2 Tr..1 g[^(]*-1 1 Td..\\(shade\\) Tj"));
    EXPECT_THAT(file, ContainsRegex("/Rx[0-9]+ 0.25 Tf"));
}

TEST_F(PdfText, FontOfSeveralPagesIsEmbeddedOnceWithTheLettersOfAll) {
    AddText(10, "abc", "Arial", 60);
    Play("page new");
    AddText(10, "XYZ\xC5", "Arial", 60);
    EXPECT_EQ(CountOf(Save(), "/FontFile2"), 1u);
    Run("qpdf FILE --replace-input --pages . 2 --");
    EXPECT_LT(CountDifferentPixels(), 20);
}

TEST_F(PdfText, JapaneseFontIsNamedWithItsWidths) {
    const std::string start =
        "\x82\xA0\x93\xFA\x96\x7B\x83\x5C ab "; // the last of the four ends with a backslash
    AddText(10, start + "fixed", "IPAGothic", 20);
    AddText(110, start + "free", "IPAPGothic", 20);
    EXPECT_THAT(Save(), HasSubstr("1 95 500 \r\n 326 389 500"));
    const std::string listed = Run("pdffonts FILE");
    EXPECT_THAT(listed, ContainsRegex("IPAGothic +CID TrueType +90msp-RKSJ-H +no"));
    EXPECT_THAT(listed, ContainsRegex("IPAPGothic +CID TrueType +90msp-RKSJ-H +no"));
    EXPECT_EQ(CountOf(Run("pdftotext FILE -"), "あ日本ソ ab f"), 2u);
    EXPECT_NEAR(LeftOf("fixed"), 50 + 4 * 20 + 4 * 10, 0.1);
    EXPECT_NEAR(LeftOf("free"), 50 + WidthOf(start, "IPAPGothic", 20), 0.2);
}

TEST_F(PdfText, LettersOfAColumnAreStretchedByTheMatrix) {
    AddText(10, "\x82\xA0\x93\xFA", "IPAGothic", 40, [] {
        hostGlobals->currentView->text->flags |= kTextVertical;
        Style(0, 4, kCharScale, [](TextStyle& style) {
            style.scaleH = 3;
            style.scaleHDenominator = 2;
            style.scaleV = style.scaleVDenominator = 1;
        });
    });
    EXPECT_THAT(Save(), AllOf(HasSubstr("\r\n0.66667 0 0 -1 0 0 Tm"), HasSubstr("\r\n100 Tz")));
}

// The host is made to find these two files for every font.
struct PdfType1 : PdfText {
    static inline std::string programPath, metricsPath;
    PdfType1() {
        host->GetFontType = [](int16_t) { return kFontType1; };
        host->FindFontFile = [](const FontFileRequest*, char paths[2][260]) {
            std::strcpy(paths[0], programPath.c_str());
            std::strcpy(paths[1], metricsPath.c_str());
            return kNoError;
        };
    }

    // For the codes 64 to 67; the default character is the first.
    static std::string Metrics(const std::string& name) {
        std::string file(208, 0);
        const auto put = [&](size_t at, int value) { file.replace(at, 2, {char(value), char(value >> 8)}); };
        for (const auto& [at, value] : {std::pair{83, 400},
                                        {95, 64 | 67 << 8},
                                        {119, 148},
                                        {123, 200},
                                        {139, 208},
                                        {148 + 14, 700},
                                        {148 + 16, 450},
                                        {148 + 22, -125},
                                        {200, 250},
                                        {202, 720},
                                        {204, 660},
                                        {206, 250}})
            put(size_t(at), value);
        return file + name + '\0';
    }
    std::string SaveWith(const std::string& header, const std::string& metrics) {
        std::ofstream(programPath = Written("a.pfa")) << "%!PS-AdobeFont-1.0\n"
                                                      << header << "\ncurrentfile eexec\n/FontBBox {1 1 1 1}";
        std::ofstream(metricsPath = Written("a.pfm")) << metrics;
        return Save();
    }
};

TEST_F(PdfType1, IsNamedWithItsMetrics) {
    AddText(10, "AB", "Arial", 20);
    for (const std::string box : {"{-10 -200 1000 900}", "[-10 -200 1000 900]"}) {
        const std::string file =
            SaveWith("/FontName /Header def\r/Encoding StandardEncoding def\n/FontBBox " + box,
                     Metrics("Plain-Oblique"));
        for (const char* part :
             {"/BaseFont /Plain-Oblique", "/FirstChar 65\r\n/LastChar 66\r\n/Widths [720 660]",
              "/Encoding /WinAnsiEncoding", "/FontBBox [-10 -200 1000 900]\r\n/Flags 96\r\n/Ascent 900",
              "/MissingWidth 250\r\n/ItalicAngle -12\r\n/StemV 70"})
            EXPECT_THAT(file, HasSubstr(part));
        EXPECT_THAT(file, Not(HasSubstr("/FontFile")));
    }
    const std::string own =
        SaveWith("/FontName /Header def\n/Encoding 256 array\n/FontBBox{0 0 1 1}", Metrics(""));
    EXPECT_THAT(own, HasSubstr("/BaseFont /Header"));
    EXPECT_THAT(own, Not(HasSubstr("/Encoding")));
    EXPECT_THAT(SaveWith("/FontBBox{0 0 1 1}", Metrics("Times-Roman")), Not(HasSubstr("/FontDescriptor")));
}

TEST_F(PdfType1, OfJapaneseTextIsNamedWithItsCMap) {
    AddText(10, "\x82\xA0 ab", "IPAGothic", 20);
    EXPECT_THAT(SaveWith("/isFixedPitch true def\n/FontBBox{0 0 1 1}", Metrics("Kanji")),
                HasSubstr("/BaseFont /Kanji-90msp-RKSJ-H"));
    EXPECT_THAT(Run("pdffonts FILE"), ContainsRegex("Kanji-90msp-RKSJ-H +CID Type 0 +90msp-RKSJ-H +no"));
    EXPECT_THAT(Run("pdftotext FILE -"), HasSubstr("あ ab"));
}

TEST_F(PdfType1, ThatCannotBeReadBecomesHelvetica) {
    AddText(10, "AB", "Arial", 20, [] { Face(0, 2, kFaceItalic); });
    EXPECT_THAT(SaveWith("/FontName /Boxless def", Metrics("Boxless")),
                HasSubstr("/BaseFont /Helvetica-Oblique"));
    EXPECT_THAT(SaveWith("/FontBBox{0 0 1 1}", Metrics("Short").substr(0, 204)),
                HasSubstr("/BaseFont /Helvetica-Oblique"));
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr(": Arial."));
}
} // namespace
