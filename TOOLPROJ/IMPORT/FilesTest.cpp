// Files of each kind, through the filters that come with the program.
#include "TOOLPROJ/IMPORT/Testing/FilesTest.h"

using testing::HasSubstr;
using namespace std::string_literals;

namespace {
std::string Words16(std::initializer_list<int> words, bool highFirst) {
    std::string bytes;
    for (const int word : words)
        bytes += {char(word >> (highFirst ? 8 : 0)), char(word >> (highFirst ? 0 : 8))};
    return bytes;
}

std::string CgmElement(int group, int number, std::initializer_list<int> words = {}) {
    const int header = group << 12 | number << 5, length = int(2 * words.size());
    return (length < 31 ? Words16({header | length}, true) : Words16({header | 31, length}, true)) +
           Words16(words, true);
}
} // namespace

TEST_F(FilesTest, PdfPathsBecomeTheSimplestObjectsThatLookAlike) {
    const struct {
        const char *content, *kinds;
        uint32_t middle; // at 50,50
    } cases[] = {
        {"10 10 80 80 re B", "rectangle", kRed},
        {"10 10 80 80 re 40 40 20 20 re f*", "composite", kWhite},
        {"10 10 80 80 re 40 40 m 40 60 l 60 60 l 60 40 l f", "composite", kWhite},
        {"10 10 50 50 re 40 40 50 50 re f", "rectangle rectangle", kRed},
        {"50 95 m 76 14 l 7 64 l 93 64 l 24 14 l f", "polygon", kRed},
        {"9 55 m 85 55 l 85 85 l 55 85 l 55 9 l 45 9 l 45 95 l 95 95 l 95 45 l 9 45 l f", "composite",
         kRed}, // a pen's stroke that crosses itself
        {"9 55 m 45 55 l 55 55 l 85 55 l 85 85 l 55 85 l 55 55 l 55 45 l 55 9 l 45 9 l 45 45 l 45 55 l "
         "45 95 l 95 95 l 95 45 l 55 45 l 45 45 l 9 45 l f",
         "composite", kRed}, // with points where it does
        {"9 55 m 85 55 l 85 85 l 55 85 l 55 9 l 45 9 l 45 95 l 95 95 l 95 45 l 9 45 l b", "composite polygon",
         kRed}, // with the whole outline
        {"10 10 80 80 re 20 20 60 60 re 30 30 m 30 70 l 70 70 l 70 30 l 40 40 m 40 60 l 60 60 l 60 40 l f",
         "composite composite", kWhite}, // as letters are that a program has made bold
        {"4 w [6 4] 0 d 7 50 m 190 50 l S", "polygon", kBlue},
        {"4 w [30 70] 0 d 10 50 m 10 50 190 50 190 50 c S", "polygon polygon", kWhite},
        {"4 w [30 70] 80 d 10 50 m 100 50 l S", "polygon", kBlue},
        {"4 w [3 500] 9 d 10 50 m 100 50 l S", "", kWhite}, // all of it lies in a gap
        {"4 w [30 70] -30 d 10 50 m 100 50 l S", "polygon", kBlue},
        {"q 0 0 200 100 re W n 10 10 80 80 re f Q", "rectangle", kRed},
        {"q 0 0 40 100 re W n 10 10 80 80 re f 150 10 9 9 re f Q", "rectangle", kWhite},
        {"q 0 0 95 95 re 40 40 20 20 re W* n 10 10 80 80 re f Q", "rectangle", kWhite},
        {"q 10 10 50 80 re 40 10 50 80 re W n 10 10 80 80 re f Q", "rectangle", kRed},
        {"q 10 20 m 70 20 l 70 80 l 40 80 l 40 40 l 95 40 l 95 90 l 98 90 l 98 86 l 10 86 l W n 0 0 99 99 re "
         "f Q",
         "rectangle", kRed}, // it turns round once, and runs over itself
        {"q 0 0 70 100 re W n 30 0 70 100 re W n 0 0 99 99 re f Q", "rectangle", kRed}, // with one clip
        {"q 10 10 70 70 re W n 10 10 m 80 10 l 45 90 l W n 0 0 99 80 re f Q", "rectangle",
         kRed}, // the triangle is its one clip
        {"q 10 10 70 70 re W n 10 10 m 10 100 80 100 80 10 c W n 0 0 99 80 re f Q", "rectangle",
         kRed}, // and so is a curve whose controls lie outside
        {"q 80 0 0 80 10 10 cm BI /W 1 /H 2 /BPC 8 /CS /RGB /F /AHx ID 0000FF 0000FF> EI Q", "image", kBlue},
        {"q 80 0 0 80 10 10 cm BI /W 3 /H 1 /IM true /F /AHx ID A0> EI Q", "rectangle", kRed},
    };
    for (const auto& [content, kinds, middle] : cases) {
        Open("a.pdf", Pdf({"1 0 0 rg 0 0 1 RG "s + content}));
        EXPECT_EQ(Kinds(Imported()), kinds) << content;
        EXPECT_EQ(PixelAt(50, 50), middle) << content;
    }
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
}

TEST_F(FilesTest, PatternsHaveNoSeamsBetweenTheirCells) {
    const struct {
        const char* cell;
        uint32_t inside;
    } cases[] = {
        {"1 0 0 rg 0 0 5 10 re f", kRed},
        {"1 0 0 rg 0 0 5 12 re f", kRed},
        {"1 0 0 rg 0 0 10 10 re f 0 0 1 rg 2 2 6 6 re f", kBlue},
    };
    for (const auto& [cell, inside] : cases) {
        Open("a.pdf", Pdf({"/Pattern cs /X scn 10 10 180 80 re f"}, "/Pattern<</X 3 0 R>>", "", "",
                          {"<</Type/Pattern/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 10 10]/XStep 10"
                           "/YStep 10/Matrix[1 0 0 1 0 0.5]/Resources<<>>/Length " +
                           std::to_string(std::string(cell).size()) + ">>stream\n" + cell + "\nendstream"}));
        EXPECT_EQ(PixelAt(42, 49), kRed) << cell; // half of it in each of two cells
        EXPECT_EQ(PixelAt(44, 45), inside) << cell;
    }
}

TEST_F(FilesTest, ClipsWithinManyOthersAreDrawnInTime) {
    std::string content = "1 0 0 rg ";
    for (int i = 0; i < 60; ++i) content += "10 10 m 90 10 l 50 90 l W n ";
    Open("a.pdf", Pdf({content + "0 0 200 100 re f"}));
    EXPECT_EQ((std::array{PixelAt(50, 50), PixelAt(15, 20)}), (std::array{kRed, kWhite}));
}

TEST_F(FilesTest, AScribbleThatCrossesItselfThousandsOfTimesIsFilled) {
    std::string content = "1 0 0 rg 90 50 m ";
    for (int i = 1; i <= 5000; ++i) // round and round
        content += std::to_string(50 + 40 * std::cos(i * 0.005)) + ' ' +
                   std::to_string(50 + 40 * std::sin(i * 0.005)) + " l ";
    Open("a.pdf", Pdf({content + "f"}));
    EXPECT_EQ(PixelAt(50, 50), kRed);
}

// Those that share edges took seconds for hundreds, and minutes for thousands.
TEST_F(FilesTest, WhatAPathWindsRoundIsWholeWhateverTheNumberOfItsLoops) {
    const auto loops = [](int count, double inset, bool isTurnedBack) {
        std::string path = "10 10 80 80 re ";
        for (int i = 1; i < count; ++i) {
            const std::string near = std::to_string(10 + i * inset), far = std::to_string(90 - i * inset);
            const std::string across = far + ' ' + near + " l ", down = near + ' ' + far + " l ";
            path += near + ' ' + near + " m " + (isTurnedBack ? down : across) + far + ' ' + far + " l " +
                    (isTurnedBack ? across : down) + "h ";
        }
        return path;
    };
    std::string letters; // each of two strokes that cross, and more of them than are united at once
    for (int i = 0; i < 3000; ++i) {
        const std::string x = std::to_string(110 + i % 75), y = std::to_string(10 + i / 75 * 2);
        letters += x + ' ' + y + " .5 1.5 re " + x + ' ' + y + " .8 .5 re ";
    }
    const std::string paths[] = {loops(1800, 0, false), loops(602, 0.05, false), loops(602, 0.05, true),
                                 letters + loops(2, 20, false)};
    for (const std::string& path : paths)
        for (const std::string& content : {path + "W n 0 0 200 100 re f", path + "f"}) {
            Open("a.pdf", Pdf({"1 0 0 rg " + content}));
            EXPECT_EQ(PixelAt(50, 50), kRed) << content.substr(0, 200);
            EXPECT_EQ(PixelAt(12, 50), kRed) << content.substr(0, 200);
        }
}

// The host makes no object of so many outlines.
TEST_F(FilesTest, PathsOfTensOfThousandsOfOutlinesKeepTheirHoles) {
    std::string frames = "10 10 80 80 re 30 30 m 30 70 l 70 70 l 70 30 l h ";
    for (int i = 0; i < 33'000; ++i)
        frames +=
            std::to_string(101 + i % 300 * 0.3) + ' ' + std::to_string(5 + i / 300 * 0.8) + " .2 .5 re ";
    for (const char* const content : {"f", "W n 0 0 200 100 re f"}) {
        Open("a.pdf", Pdf({"1 0 0 rg " + frames + content}));
        EXPECT_EQ((std::array{PixelAt(20, 50), PixelAt(50, 50)}), (std::array{kRed, kWhite})) << content;
    }
}

TEST_F(FilesTest, PdfWordsAreTextOnTheirPages) {
    Open("a.pdf", Pdf({"BT /F 10 Tf 20 50 Td [(A)80(V caf\\351)-280(bar)-5000(far)] TJ ET",
                       "BT /F 10 Tf 1 Tc 20 50 Td (HHH) Tj ET"}));
    EXPECT_EQ(Kinds(Imported(0)), "text:AV café bar text:far");
    ASSERT_EQ(Kinds(Imported(1)), "text:HHH");
    EXPECT_NEAR(Imported(1)[0].bounds[2], 20 + 3 * 8.22, 0.1);
}

// Gaps in place of blanks, which justified lines have as narrow as letters are spaced out elsewhere.
TEST_F(FilesTest, GapsThatStandOutAreBlanks) {
    Open("a.pdf", Pdf({"BT /F 10 Tf 20 50 Td [(Two)-150(years)-150(after)] TJ ET",
                       "BT /F 10 Tf 1.5 Tc 20 50 Td (spaced) Tj ET",
                       "BT /F 10 Tf 3 Tc 20 50 Td (Apart) Tj 0 -20 Td (1234) Tj ET"}));
    EXPECT_EQ(Kinds(Imported(0)), "text:Two years after");
    EXPECT_EQ(Kinds(Imported(1)), "text:spaced");
    EXPECT_EQ(Kinds(Imported(2)), "text:Apart text:1 2 3 4");
}

TEST_F(FilesTest, WordsWithWideBlanksAreOneTextAndKeepTheirPlaces) {
    Open("a.pdf", Pdf({"BT /F 10 Tf 4 Tw 20 50 Td (a fine day) Tj ET"}));
    ASSERT_EQ(Kinds(Imported()), "text:a fine day");
    EXPECT_NEAR(Imported()[0].bounds[2], 20 + 37.8 + 2 * (2.78 + 4), 0.3);
}

// The blank takes what is left over, not the letters: the last stem of the third H is where the file has it.
TEST_F(FilesTest, LargeLettersBeforeAWideBlankKeepTheirPlaces) {
    Open("a.pdf", Pdf({"BT /F 48 Tf 20 50 Td [(HHH)-330(I)] TJ ET"}));
    ASSERT_EQ(Kinds(Imported()), "text:HHH I");
    EXPECT_EQ(PixelAt(116, 46), 0u);
}

// The installed font has a foot below it.
TEST_F(FilesTest, ANarrowOneIsALetterOfItsFont) {
    Open("a.pdf",
         Pdf({"/Narrow gs BT 20 50 Td (211) Tj ET"}, "/ExtGState<</Narrow<</Font[3 0 R 10]>>>>", "", "",
             {"<</Type/Font/Subtype/TrueType/BaseFont/ArialNarrow/Encoding/WinAnsiEncoding/FirstChar "
              "49/LastChar 50/Widths[456 456]>>"}));
    EXPECT_EQ(Kinds(Imported()), "text:211");
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
}

// The right stem of the first H is where the file has it.
TEST_F(FilesTest, LettersThatAreSetCloseTogetherKeepTheirWidth) {
    Open("a.pdf", Pdf({"BT /F 48 Tf -8 Tc 20 50 Td (HH) Tj ET"}));
    ASSERT_EQ(Kinds(Imported()), "text:HH");
    EXPECT_EQ(PixelAt(49, 46), 0u);
}

TEST_F(FilesTest, AnInstalledFontThatThePdfFileLacksIsUsed) {
    Open("a.pdf",
         Pdf({"/Sans gs BT 20 50 Td (2-1 xyz) Tj ET"}, "/ExtGState<</Sans<</Font[3 0 R 10]>>>>", "", "",
             {"<</Type/Font/Subtype/TrueType/BaseFont/DejaVuSans/Encoding<</BaseEncoding/WinAnsiEncoding"
              "/Differences[45/minus]>>/FontDescriptor 4 0 R>>",
              "<</Type/FontDescriptor/FontName/DejaVuSans/Flags 32/MissingWidth 600>>"}));
    EXPECT_EQ(Kinds(Imported()), "text:2–1 xyz");
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
}

TEST_F(FilesTest, JapaneseWordsStayTextWhenTheirFontIsMissing) {
    Open("a.pdf",
         Pdf({"/Mincho gs BT 20 50 Td <65E5672C8A9E> Tj ET"}, "/ExtGState<</Mincho<</Font[3 0 R 10]>>>>", "",
             "",
             {"<</Type/Font/Subtype/Type0/BaseFont/Mincho/Encoding/UniJIS-UCS2-H/DescendantFonts[<</Type/Font"
              "/Subtype/CIDFontType2/BaseFont/Mincho/CIDSystemInfo<</Registry(Adobe)/Ordering(Japan1)"
              "/Supplement 2>>/FontDescriptor<</Type/FontDescriptor/FontName/Mincho/Flags 4>>>>]>>"}));
    EXPECT_EQ(Kinds(Imported()), "text:日本語");
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("(Mincho by IPAGothic)"));
}

// T is an n behind an apostrophe, which no text of the host can hold; L is a letter of Greek.
TEST_F(FilesTest, PdfWordsAreShapesAsAWholeOrNotAtAll) {
    Open("a.pdf", Pdf({"/Czech gs BT 20 50 Td [(on lTl to)-280(T)-280(iL)] TJ ET"},
                      "/ExtGState<</Czech<</Font[3 0 R 10]>>>>", "", "",
                      {"<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</BaseEncoding/"
                       "WinAnsiEncoding/Differences[76/lambda 84/napostrophe]>>>>"}));
    EXPECT_EQ(Kinds(Imported()), "text:on text:to text:iλ rectangle composite rectangle composite");
}

// With a comma below the s, and a hyphen that doesn't break.
TEST_F(FilesTest, LettersThatNoCharacterSetHasAreTextWhenAnotherLooksTheSame) {
    Open("a.pdf", Pdf({"/Romanian gs BT 20 50 Td (oraS, eHmail) Tj ET"},
                      "/ExtGState<</Romanian<</Font[3 0 R 10]>>>>", "", "",
                      {"<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding<</BaseEncoding/"
                       "WinAnsiEncoding/Differences[72/uni2011 83/scommaaccent]>>>>"}));
    EXPECT_EQ(Kinds(Imported()), "text:oraş, e-mail");
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
}

TEST_F(FilesTest, PdfWordsAreShapesWhereAnotherFontWouldShowSomethingElse) {
    const std::pair<const char*, const char*> cases[] = {
        {"BT /Signs gs 20 50 Td (34) Tj ET", "curve curve"}, // ticks
        {"BT /Signs gs 20 50 Td (n) Tj ET", "rectangle"},    // no I, though it looks like one
        {"BT /F 24 Tf 20 50 Td 2 Tr 3 w (HI) Tj ET", "composite"},
        {"BT /F 24 Tf 20 50 Td 2 Tr (HI) Tj ET", "text:HI"}, // it is only bold
        {"BT /F 24 Tf 20 50 Td 1 Tr (HI) Tj 0 Tr (HI) Tj ET", "composite text:HI"},
    };
    for (const auto& [content, kinds] : cases) {
        Open("a.pdf", Pdf({content}, "/ExtGState<</Signs<</Font[3 0 R 10]>>>>", "", "",
                          {"<</Type/Font/Subtype/Type1/BaseFont/ZapfDingbats>>"}));
        EXPECT_EQ(Kinds(Imported()), kinds) << content;
    }
}

// An H, which stands on its stems in the file's font, and on feet in one with serifs.
TEST_F(FilesTest, AFontWithoutSerifsIsReplacedByAnother) {
    ASSERT_TRUE(OpenFile("TOOLPROJ/IMPORT/Testing/Drawings/sans.pdf").Succeeded());
    EXPECT_EQ(Kinds(Imported()), "text:H");
    EXPECT_EQ(PixelAt(46, 88), kWhite);
}

// An H, in a font that is called Arial, of which the file says that it is an o.
TEST_F(FilesTest, LettersThatThePdfFileTellsWronglyAreShapes) {
    ASSERT_TRUE(OpenFile("TOOLPROJ/IMPORT/Testing/Drawings/codes.pdf").Succeeded());
    EXPECT_EQ(Kinds(Imported()), "polygon");
}

TEST_F(FilesTest, WhatIsFilledIntoAFormShowsWhereItsReaderIsToDrawIt) {
    const auto field = [](const std::string& value, int drawing) {
        return "<</Type/Annot/Subtype/Widget/FT/Tx/T(" + value + ")/V(" + value +
               ")/DA(/Helv 12 Tf 0 g)/F 4/Rect[20 40 150 60]/AP<</N " + std::to_string(drawing) + " 0 R>>>>";
    };
    const auto drawing = [](const std::string& words) {
        return "<</Type/XObject/Subtype/Form/BBox[0 0 130 20]/Resources<</Font<</F<</Type/Font/Subtype/Type1"
               "/BaseFont/Helvetica>>>>>>/Length " +
               std::to_string(words.size() + 12) + ">>stream\n/Tx BMC " + words + " EMC\nendstream";
    };
    Open("a.pdf", Pdf({"0 0 9 9 re f"}, ">>/Annots[3 0 R 5 0 R]/Further<<", "",
                      "/AcroForm<</NeedAppearances true/Fields[3 0 R 5 0 R]>>",
                      {field("Harbour", 4), drawing(""), field("1234.5", 6),
                       drawing("BT /F 9 Tf 2 5 Td ($1,234.50) Tj ET")}));
    EXPECT_EQ(Kinds(Imported()), "rectangle text:Harbour text:$1,234.50") << "drawn as the form has it";
}

TEST_F(FilesTest, WhatAPdfLosesIsNamedInOneNotice) {
    Open("a.pdf", Pdf({"BT /F 9 Tf 9 9 Td (\\004) Tj ET 3 0 0 1 0 0 cm 5 5 m 5 9 l S 5 5 m 5 9 l S"}));
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_EQ(ShownAlerts()[0].message,
              "Not everything looks as it does in the file: some characters are shapes; "
              "lines have the same width in every direction.");
    EXPECT_FALSE(HasFailureBeenShown());
}

TEST_F(FilesTest, PostScriptRunsWithoutReachingOtherFiles) {
    const std::string start = "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 10 10 110 60\n20 20 30 10 rectfill ";
    Open("-o %d.eps", start);
    EXPECT_EQ(BoundsIn(Imported().at(0)), (SceneBounds{10, 30, 40, 40}));
    for (const std::string& attempt :
         {"(" + Written("made") + ") (w) file", "(%pipe%touch " + Written("made") + ") (r) file"})
        EXPECT_EQ(TryToOpen("a.ps", start + attempt).message,
                  "The PostScript program in the file has an error.");
    EXPECT_FALSE(std::filesystem::exists(Written("made")));
    AskToStopAfter(3);
    EXPECT_EQ(TryToOpen("a.ps", start + "{} loop").result, kFileCanceled);
}

TEST_F(FilesTest, BothEncodingsOfAMetafileGiveTheSameDrawing) {
    Open("a.ctm", "% by hand % BegMf 'it''s;'; BEG_PIC ''; VDCEXT (0,0) (576,288); BEGPICBODY; COLRTABLE 2 "
                  "255 0 0 0 0 16#FF;"
                  "FILLCOLR 2; INTSTYLE SOLID; RECT 10 278 50 238 / ARCCTRCLOSE 100 238 1 0 0 1 40 PIE; "
                  "ARC3PT 200 200 230 241 260 200;"
                  "CELLARRAY 300 288 400 188 400 288 3 1 0 2 2 3; TEXT 10 10 FINAL 'Hi!'; ENDPIC; ENDMF;");
    const Report text = MakeReport();
    ASSERT_EQ(Kinds(Imported()), "rectangle curve arc image text:Hi!");
    EXPECT_EQ(BoundsIn(Imported()[1]), (SceneBounds{100, 10, 140, 50}));
    const std::vector<uint32_t> pixels = ViewPixels();
    EXPECT_EQ((std::array{PixelAt(30, 30), PixelAt(310, 50), PixelAt(395, 50)}),
              (std::array{kRed, kRed, kBlue}));

    const auto& e = CgmElement;
    Open("a.cgm", e(0, 1, {0}) + e(1, 8, {16}) + e(0, 3, {}) + e(2, 6, {0, 0, 576, 288}) + e(0, 4, {}) +
                      e(5, 34, {2, 0xFF00, 0, 0xFF}) + e(5, 23, {2}) + e(5, 22, {1}) +
                      e(4, 11, {10, 278, 50, 238}) + e(4, 16, {100, 238, 1, 0, 0, 1, 40, 0}) +
                      e(4, 13, {200, 200, 230, 241, 260, 200}) +
                      e(4, 9, {300, 288, 400, 188, 400, 288, 3, 1, 16, 0, 2, 2, 1, 3}) +
                      e(4, 4, {10, 10, 1, 0x0348, 0x6921}) + e(0, 5, {}) + e(0, 2, {}));
    EXPECT_EQ(MakeReport().pages, text.pages);
    EXPECT_TRUE(ViewPixels() == pixels);
}

TEST_F(FilesTest, LettersInASymbolFontAreGreekAndOtherFontsThatLackAreNamed) {
    Open("a.ctm", "BEGMF ''; FONTLIST 'Symbol' 'Univers'; BEGPIC ''; VDCEXT (0,0) (576,288); BEGPICBODY; "
                  "TEXTFONTINDEX 1; TEXT 10 99 FINAL 'abDW'; TEXTFONTINDEX 2; TEXT 10 10 FINAL 'abDW'; "
                  "ENDPIC; ENDMF;");
    EXPECT_EQ(Kinds(Imported()), "text:αβΔΩ text:abDW");
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_THAT(ShownAlerts()[0].message, HasSubstr("installed are replaced (Univers by Arial)."));
    Open("a.pdf", Pdf({"/Greek gs BT 20 50 Td (abDW) Tj ET"}, "/ExtGState<</Greek<</Font[3 0 R 10]>>>>", "",
                      "", {"<</Type/Font/Subtype/Type1/BaseFont/Symbol>>"}));
    EXPECT_EQ(Kinds(Imported()), "text:αβΔΩ");
}

TEST_F(FilesTest, ZapfDingbatsInAMetafileAreSigns) {
    Open("a.ctm", "BEGMF ''; FONTLIST 'ITC Zapf Dingbats'; BEGPIC ''; VDCEXT (0,0) (576,288); BEGPICBODY; "
                  "TEXTFONTINDEX 1; CHARHEIGHT 100; TEXT 10 100 FINAL 'n l'; ENDPIC; ENDMF;");
    EXPECT_EQ(Kinds(Imported()), "rectangle curve"); // a square and a disc
    EXPECT_EQ(PixelAt(60, 130), 0u);
}

TEST_F(FilesTest, PatternsOfAMetafileAreDrawnWithinTheirShape) {
    Open("a.ctm", "BEGMF ''; BEGPIC ''; COLRMODE DIRECT; VDCEXT 0 0 576 288; BEGPICBODY; PATTABLE 1 2 1 255 "
                  "255 0 0 0 0 255;"
                  "PATSIZE 0 40 80 0; INTSTYLE PAT; POLYGON 0 288 200 288 0 88; ENDPIC; ENDMF;");
    EXPECT_EQ((std::array{PixelAt(20, 20), PixelAt(60, 20), PixelAt(100, 20), PixelAt(150, 150)}),
              (std::array{kRed, kBlue, kRed, kWhite}));
}

TEST_F(FilesTest, AWordPerfectGraphicComesIn) {
    const auto record = [](char type, const std::string& data) {
        return std::string{type, char(data.size())} + data;
    };
    const auto words = [](std::initializer_list<int> numbers) { return Words16(numbers, false); };
    // In 1200ths of an inch, upwards.
    Open("a.wpg", "\xFFWPC\x10\0\0\0\1\x16\1\0\0\0\0\0"s + record(15, words({1, 2400, 1200})) +
                      record(14, words({9, 1}) + "\xFF\0\0"s) + record(1, "\1\x09") +
                      record(7, words({0, 0, 600, 300})) +
                      record(9, words({1800, 600, 300, 150, 0, 0, 360, 0})) +
                      record(12, words({2, 600, 900}) + "Hi") +
                      record(19, words({0, 0, 4, 0, 0, 600, 300, 1200, 300, 1800, 0})) + record(16, ""));
    ASSERT_EQ(Kinds(Imported()), "rectangle oval text:Hi curve");
    EXPECT_EQ(BoundsIn(Imported()[3]), (SceneBounds{0, 58.5, 108, 72}));
    EXPECT_EQ(BoundsIn(Imported()[0]), (SceneBounds{0, 54, 36, 72}));
    EXPECT_EQ(BoundsIn(Imported()[1]), (SceneBounds{90, 27, 126, 45}));
    EXPECT_EQ(PixelAt(108, 36), kRed);
}

TEST_F(FilesTest, TransparentFillsOfAWordPerfectGraphicShowWhatLiesBelow) {
    const auto words = [](std::initializer_list<int> numbers) { return Words16(numbers, false); };
    const auto record = [](char type, const std::string& data) {
        return std::string{4, type, 0, char(data.size())} + data;
    };
    // In 1200ths of an inch, upwards.
    const auto square = [&](int from, int to) {
        return record(0x15, words({0x6000, 4, from, from, to, from, to, to, from, to}));
    };
    Open("a.wpg", "\xFFWPC\x1A\0\0\0\1\x16\2\0\0\0\x1A\0"s + std::string(10, 0) +
                      record(1, words({1200, 1200}) + '\0' + words({0, 0, 1200, 1200, 0, 0, 1200, 1200, 0})) +
                      record(0x31, "\0\xFF\0\0\0"s) + square(0, 800) + record(0x31, "\0\0\0\xFF\x80"s) +
                      square(400, 1200) + record(0x31, "\0\0\xFF\0\xFF"s) + square(0, 1200) + record(2, ""));
    EXPECT_EQ(Kinds(Imported()), "rectangle rectangle") << "what can't be seen is left out";
    EXPECT_EQ((std::array{PixelAt(12, 60), PixelAt(36, 36), PixelAt(60, 12)}),
              (std::array{kRed, 0x80007Fu, 0x8080FFu}));
}

TEST_F(FilesTest, AFileThatIsCutShortIsNotTakenForAWholeOne) {
    const std::string header = "\xFFWPC\x10\0\0\0\1\x16"s;
    const std::string first = header + "\1\0\0\0\0\0\x0F\6\1\0\x60\x09\xB0\4\7\x08\0\0\0\0\x58\2\x2C\1"s;
    const std::string program = "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 90 90\n0 0 9 9 rectfill 20 20 9";
    const std::string picture = "BEGMF ''; BEGPIC ''; BEGPICBODY; RECT 0 0 9 9;";
    const std::string binary = CgmElement(0, 1, {0}) + CgmElement(1, 8, {16}) + CgmElement(0, 3) +
                               CgmElement(2, 6, {0, 0, 99, 99}) + CgmElement(0, 4);
    const std::string rectangle = CgmElement(4, 11, {0, 0, 9, 9});
    const std::tuple<const char*, std::string, std::string> cases[] = {
        {"a.wpg", first, "\x10\0"s},
        {"a.ctm", picture + " ENDPIC;", " ENDMF"},
        {"b.ctm", picture + " TEXT 1 1 FINAL 'a;", "b'; ENDPIC; ENDMF;"},
        {"a.cgm", binary + rectangle + rectangle.substr(0, 7),
         rectangle.substr(7) + CgmElement(0, 5) + CgmElement(0, 2)},
        {"a.eps", program, " 9 rectfill"},
        {"quit.eps", program, " 9 rectfill\nquit\n"},
        {"chart.eps", program, " 9 rectfill 1\nshowpage\n"}, // as Matplotlib writes
        {"left.eps", program, " 9 rectfill 1\n%%Trailer\n%%DocumentFonts: Helvetica\n"}, // as gnuplot writes
        {"b.eps", "\xC5\xD0\xD3\xC6 \0\0\0"s + char(program.size() + 11) + std::string(23, 0) + program,
         " 9 rectfillII*\0 a preview"s},
    };
    for (const auto& [name, start, rest] : cases) {
        const size_t before = ShownAlerts().size();
        Open(name, start + rest);
        EXPECT_EQ(ShownAlerts().size(), before) << name;
        Open(name, start);
        ASSERT_EQ(ShownAlerts().size(), before + 1) << name;
        EXPECT_THAT(ShownAlerts().back().message, HasSubstr("cut short")) << name;
    }
}

TEST_F(FilesTest, APlacedFileIsOneChangeOnAllPages) {
    Play("new 200,100\n oval 10,10 50,50\n page new\n oval 20,20 60,60");
    std::ofstream(Written("a.pdf")) << Pdf({"9 9 9 9 re f", "9 9 9 9 re f", "9 9 9 9 re f"});
    const auto before = MakeReport().pages;
    Play("place a.pdf 100,20");
    const auto placed = MakeReport().pages;
    ASSERT_EQ(placed.size(), 4u);
    EXPECT_EQ(placed[0], before[0]);
    ASSERT_EQ(placed[1].objects.size(), 2u) << "it begins on the page that is shown";
    EXPECT_EQ(BoundsIn(placed[1].objects[1]), (SceneBounds{100, 20, 109, 29}));
    Play("undo");
    EXPECT_EQ(MakeReport().pages, before);
    Play("redo\n select none");
    EXPECT_EQ(MakeReport().pages, placed);

    Play("undo");
    AskToStopAfter(2);
    EXPECT_EQ(PlaceFile(Written("a.pdf")).result, kFileCanceled);
    EXPECT_EQ(MakeReport().pages, before);
}

TEST_F(FilesTest, FilesThatCannotBeReadAreAnsweredWithASentence) {
    const std::string key(32, 'k');
    const std::tuple<const char*, std::string, const char*> cases[] = {
        {"locked.pdf",
         Pdf({""}, "", "/ID[(a)(a)]/Encrypt<</Filter/Standard/V 1/R 2/P -4/O(" + key + ")/U(" + key + ")>>"),
         "encrypted"},
        {"cut.pdf", "%PDF-1.4\n1 0 obj", "The file cannot be opened."},
        {"cut.cgm", "BEGMF ''; BEGPIC '';", "The file cannot be opened."},
        {"cut.cdr", "RIFF\0\0\0\0CDR9vrsn"s, "The file cannot be opened."},
    };
    for (const auto& [name, content, answer] : cases)
        EXPECT_THAT(TryToOpen(name, content).message, HasSubstr(answer)) << name;
}

// Each line of the mask takes one bit of the file.
TEST_F(FilesTest, HugeMasksOfSmallSignsAreNoFinerThanTheyShow) {
    std::string content;
    for (int i = 0; i < 25; ++i) content += "q 40 0 0 40 30 30 cm /Sign Do Q ";
    Open(
        "a.pdf",
        Pdf({content}, "/XObject<</Sign 3 0 R>>", "", "",
            {"<</Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceRGB/SMask 4 "
             "0 "
             "R/Filter/ASCIIHexDecode/Length 7>>stream\nFF0000>\nendstream",
             "<</Type/XObject/Subtype/Image/Width 34816/Height 4096/BitsPerComponent 1/ColorSpace/DeviceGray/"
             "Filter/CCITTFaxDecode/DecodeParms<</K -1/Columns 34816/Rows 4096>>/Length 512>>stream\n" +
                 std::string(512, '\xFF') + "\nendstream"}));
    EXPECT_EQ(PixelAt(50, 50), kRed);
}

TEST_F(FilesTest, SmallFilesThatAskForWorkWithoutEndAreRefused) {
    const auto stream = [](const std::string& head, const std::string& content) {
        return "<<" + head + "/Length " + std::to_string(content.size()) + ">>stream\n" + content +
               "\nendstream";
    };
    const std::string form = "/Type/XObject/Subtype/Form/BBox[0 0 200 100]";
    std::string forms;
    for (int i = 0; i < 200; ++i) forms += "/X Do ";
    const std::tuple<std::string, const char*> cases[] = {
        {Pdf({"/Pattern cs /X scn 0 0 200 100 re f"}, "/Pattern<</X 3 0 R>>", "", "",
             {stream("/Type/Pattern/PatternType 1/PaintType 1/TilingType 1/BBox[0 0 9 9]/XStep 0.001/YStep "
                     "0.001/Resources<<>>",
                     "0 0 1 1 re f")}),
         "more work"},
        {Pdf({forms}, "/XObject<</X 3 0 R>>", "", "",
             {stream(form + "/Resources<</XObject<</X 4 0 R>>>>", forms),
              stream(form, std::string(50'000, ' '))}),
         "more work"},
        {"%PDF-1.4\n1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj 2 0 obj<</Type/Pages/Count 200000/Kids[]>>"
         "endobj 199999 0 obj null endobj trailer<</Root 1 0 R>>",
         "more than 32,000 pages"},
    };
    for (const auto& [content, answer] : cases)
        EXPECT_THAT(TryToOpen("a.pdf", content).message, HasSubstr(answer));
}

// What the host will do with an object counts, too, whatever it was in the file.
TEST_F(FilesTest, AFileMayHaveManyHatchedShapesButNotWithoutEnd) {
    const auto hatched = [](int count) {
        std::string file = "BEGMF ''; BEGPIC ''; VDCEXT 0 0 9 9; BEGPICBODY; HATCHINDEX 6; INTSTYLE HATCH;";
        for (int i = 0; i < count; ++i) file += "RECT 0 0 9 9;";
        return file + "ENDPIC; ENDMF;";
    };
    Open("some.ctm", hatched(100));
    EXPECT_EQ(Imported().size(), 100u);
    EXPECT_THAT(TryToOpen("many.ctm", hatched(1000)).message, HasSubstr("more work"));
}
