// Files of each kind, through the filters that come with the program.
#include "Platform/Host/Output/Export/Formats.h"
#include "TOOLPROJ/IMPORT/Testing/ImportTest.h"

using testing::HasSubstr;
using namespace std::string_literals;

namespace {
constexpr uint32_t kWhite = 0xFFFFFF, kRed = 0xFF0000, kBlue = 0x0000FF;

// Pages of 200 x 100 points, each with its content, and with Helvetica as /F.
std::string Pdf(const std::vector<std::string>& pages, const std::string& resources = "",
                const std::string& trailer = "") {
    std::vector<std::string> objects{"<</Type/Catalog/Pages 2 0 R>>",
                                     "<</Type/Pages/Count " + std::to_string(pages.size()) + "/Kids["};
    for (const std::string& content : pages) {
        objects[1] += std::to_string(objects.size() + 1) + " 0 R ";
        objects.push_back("<</Type/Page/Parent 2 0 R/MediaBox[0 0 200 100]/Contents " +
                          std::to_string(objects.size() + 2) +
                          " 0 "
                          "R/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica/Encoding/"
                          "WinAnsiEncoding>>>>" +
                          resources + ">>>>");
        objects.push_back("<</Length " + std::to_string(content.size()) + ">>stream\n" + content +
                          "\nendstream");
    }
    objects[1] += "]>>";
    std::string file = "%PDF-1.4\n",
                table = "xref\n0 " + std::to_string(objects.size() + 1) + "\n0000000000 65535 f \n";
    for (size_t i = 0; i < objects.size(); ++i) {
        table += std::to_string(10'000'000'000 + file.size()).substr(1) + " 00000 n \n";
        file += std::to_string(i + 1) + " 0 obj\n" + objects[i] + "\nendobj\n";
    }
    return file + table + "trailer<</Root 1 0 R/Size " + std::to_string(objects.size() + 1) + trailer +
           ">>\nstartxref\n" + std::to_string(file.size()) + "\n%%EOF\n";
}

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

struct FilesTest : SceneTest {
    FilesTest() : SceneTest({"Import"}) {}

    FileOutcome TryToOpen(const std::string& name, const std::string& content) const {
        std::ofstream(Written(name), std::ios::binary) << content;
        return OpenFile(Written(name));
    }
    void Open(const std::string& name, const std::string& content) const {
        const FileOutcome outcome = TryToOpen(name, content);
        ASSERT_TRUE(outcome.Succeeded()) << outcome.message;
    }
};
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
        {"50 95 m 76 14 l 7 64 l 93 64 l 24 14 l f", "polygon polygon", kRed},
        {"4 w [6 4] 0 d 7 50 m 190 50 l S", "polygon", kBlue},
        {"4 w [30 70] 0 d 10 50 m 10 50 190 50 190 50 c S", "polygon polygon", kWhite},
        {"4 w [30 70] 80 d 10 50 m 100 50 l S", "polygon", kBlue},
        {"q 0 0 200 100 re W n 10 10 80 80 re f Q", "rectangle", kRed},
        {"q 0 0 40 100 re W n 10 10 80 80 re f 150 10 9 9 re f Q", "rectangle curve", kWhite},
        {"q 10 10 50 80 re 40 10 50 80 re W n 10 10 80 80 re f Q", "rectangle curve", kRed},
        {"q 10 20 m 70 20 l 70 80 l 40 80 l 40 40 l 95 40 l 95 90 l 98 90 l 98 86 l 10 86 l W n 0 0 99 99 re "
         "f Q",
         "rectangle composite", kRed}, // it turns round once, and runs over itself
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

TEST_F(FilesTest, PdfWordsAreTextOnTheirPages) {
    Open("a.pdf", Pdf({"BT /F 10 Tf 20 50 Td [(A)80(V caf\\351)-280(bar)-5000(far)] TJ ET",
                       "BT /F 10 Tf 1 Tc 20 50 Td (HHH) Tj ET"}));
    EXPECT_EQ(Kinds(Imported(0)), "text:AV café bar text:far");
    ASSERT_EQ(Kinds(Imported(1)), "text:HHH");
    EXPECT_NEAR(Imported(1)[0].bounds[2], 20 + 3 * 8.22, 0.1);
}

TEST_F(FilesTest, WhatAPdfLosesIsNamedInOneNotice) {
    Open("a.pdf",
         Pdf({"/S sh /A gs 1 0 0 rg 90 10 20 20 re f 0 0 1 1 re f 3 0 0 1 0 0 cm 5 5 m 5 9 l S"},
             "/ExtGState<</A<</ca 0.5>>>>/Shading<</S<</ShadingType 2/ColorSpace/DeviceRGB/Coords[20 0 180 0]"
             "/Function<</FunctionType 2/Domain[0 1]/N 1/C0[1 0 0]/C1[0 0 1]>>>>>>"));
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_THAT(ShownAlerts()[0].message,
                testing::AllOf(HasSubstr("shadings"), HasSubstr("transparent"), HasSubstr("same width")));
    EXPECT_FALSE(HasFailureBeenShown());
    EXPECT_EQ(
        (std::array{PixelAt(10, 20), PixelAt(21, 20), PixelAt(178, 20), PixelAt(190, 20), PixelAt(100, 80)}),
        (std::array{kWhite, kRed, kBlue, kWhite, 0xFF8080u}));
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
                      record(12, words({2, 600, 900}) + "Hi") + record(16, ""));
    ASSERT_EQ(Kinds(Imported()), "rectangle oval text:Hi");
    EXPECT_EQ(BoundsIn(Imported()[0]), (SceneBounds{0, 54, 36, 72}));
    EXPECT_EQ(BoundsIn(Imported()[1]), (SceneBounds{90, 27, 126, 45}));
    EXPECT_EQ(PixelAt(108, 36), kRed);
}

TEST_F(FilesTest, FilesThatCannotBeReadAreAnsweredWithASentence) {
    const std::string key(32, 'k');
    const std::tuple<const char*, std::string, const char*> cases[] = {
        {"locked.pdf",
         Pdf({""}, "", "/ID[(a)(a)]/Encrypt<</Filter/Standard/V 1/R 2/P -4/O(" + key + ")/U(" + key + ")>>"),
         "encrypted"},
        {"cut.pdf", "%PDF-1.4\n1 0 obj", "The file cannot be opened."},
        {"cut.cgm", "BEGMF ''; BEGPIC ''; BEGPICBODY; LINE 0 0 9 9;", "The file cannot be opened."},
        {"cut.cdr", "RIFF\0\0\0\0CDR9vrsn"s, "The file cannot be opened."},
        {"plan.dwg", "AC1015", "No module reads this kind of file."},
    };
    for (const auto& [name, content, answer] : cases)
        EXPECT_THAT(TryToOpen(name, content).message, HasSubstr(answer)) << name;
}
