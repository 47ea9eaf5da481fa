// Fonts of PDF and PostScript files that aren't installed, or that tell too little of themselves.
#include "Platform/Host/Output/Export/ReadingForPicture.h"
#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/IMPORT/Testing/FilesTest.h"

using testing::HasSubstr;
using namespace std::string_literals;

namespace {
// A page of PostScript with one of Ghostscript's fonts under another name, and without what tells its style.
// `changes` may give letters the shapes of others.
std::string Nameless(const std::string& font, const std::string& words, const std::string& changes = "") {
    return "%!PS\n<</PageSize[200 100]>>setpagedevice /" + font +
           " findfont dup length dict begin {1 index dup /FID eq exch /OrigFont eq or {pop pop} {def} "
           "ifelse} "
           "forall /FontName /Own def /FontInfo 1 dict def /CharStrings CharStrings dup length 9 add dict "
           "copy "
           "def CharStrings begin " +
           changes + " end /Own currentdict end definefont 20 scalefont setfont 10 50 moveto " + words +
           " showpage\n";
}

// A PDF file that holds an installed font, as /Own gs in 20 points.
std::string WithFont(const char* font, const std::string& content) {
    const HDC dc = CreateCompatibleDC(nullptr);
    LOGFONTA wanted{};
    std::snprintf(wanted.lfFaceName, sizeof wanted.lfFaceName, "%s", font);
    const HGDIOBJ made = CreateFontIndirectA(&wanted), before = SelectObject(dc, made);
    std::string data(GetFontData(dc, 0, 0, nullptr, 0), 0);
    GetFontData(dc, 0, 0, data.data(), DWORD(data.size()));
    DeleteObject(SelectObject(dc, before));
    DeleteDC(dc);
    return Pdf({content}, "/ExtGState<</Own<</Font[3 0 R 20]>>>>", "", "",
               {"<</Type/Font/Subtype/TrueType/BaseFont/Own/Encoding/WinAnsiEncoding/FontDescriptor 4 0 R>>",
                "<</Type/FontDescriptor/FontName/Own/Flags 32/FontFile2 5 0 R>>",
                "<</Length " + std::to_string(data.size()) + ">>stream\n" + data + "\nendstream"});
}
} // namespace

TEST_F(FilesTest, FontsKeepTheStylesThatOnlyTheirLettersTell) {
    for (const char* font :
         {"NimbusRoman-Regular", "NimbusRoman-Bold", "NimbusRoman-Italic", "NimbusSans-Regular",
          "NimbusSans-BoldItalic", "NimbusMonoPS-Regular", "NimbusMonoPS-Bold"})
        for (const char* words : {"(is minimal) show", "(12 July) show"}) {
            Open("a.ps", "%!PS\n<</PageSize[200 100]>>setpagedevice /"s + font +
                             " findfont 20 scalefont setfont 10 50 moveto " + words + " showpage\n");
            const std::vector<uint32_t> wanted = ViewPixels();
            Open("b.ps", Nameless(font, words));
            EXPECT_TRUE(ViewPixels() == wanted) << font << words;
        }
}

// As in files that keep the whole font, with the shapes of only the letters that they use.
TEST_F(FilesTest, EmptyLettersTellNothingOfAFont) {
    const std::string words = "(no mail) show";
    Open("a.ps", Nameless("C059-Roman", words));
    const std::vector<uint32_t> wanted = ViewPixels();
    Open("b.ps", Nameless("C059-Roman", "<</SubsetFonts false>> setdistillerparams " + words,
                          "65 1 90 {(A) dup 0 4 -1 roll put cvn CharStrings /space get def} for"));
    EXPECT_TRUE(ViewPixels() == wanted);
}

TEST_F(FilesTest, APageThatBecomesAPictureKeepsTheLettersOfItsFonts) {
    const std::string page = Nameless("C059-Roman", "(It) show");
    for (const auto& [pictured, first, second] :
         {std::tuple(0, "text:It", "text:It"), {1, "composite", "text:It"}, {-1, "composite", "composite"}}) {
        const ReadingForPicture reading(pictured);
        Open("a.ps", page + page);
        EXPECT_EQ(Kinds(Imported(0)), first) << pictured;
        EXPECT_EQ(Kinds(Imported(1)), second) << pictured;
        EXPECT_EQ(ShownAlerts().size(), 1u) << "of the replaced font, when there are words";
    }
}

TEST_F(FilesTest, LettersOfAPictureThatLieOverEachOtherLeaveNoHoles) {
    const ReadingForPicture reading(1);
    Open("a.ps", Nameless("C059-Roman", "(I) show"));
    const std::vector<uint32_t> wanted = ViewPixels();
    Open("b.ps", Nameless("C059-Roman", "10 50 moveto (I) show 10 50 moveto (I) show"));
    EXPECT_GE(std::ranges::count(ViewPixels(), 0u), std::ranges::count(wanted, 0u));
}

// A pen would be as wide as a pixel at least, and small letters would run together.
TEST_F(FilesTest, LettersOfAPictureThatAPenMakesBoldAreBoldThemselves) {
    const ReadingForPicture reading(1);
    const auto boundsOf = [this](const std::string& mode) {
        Open("a.pdf", WithFont("Arial", "/Own gs BT 20 50 Td " + mode + " (I) Tj ET"));
        return Imported().at(0).bounds;
    };
    const auto plain = boundsOf("0 Tr"), bold = boundsOf("2 Tr 1 w");
    for (size_t side = 0; side < 4; ++side)
        EXPECT_NEAR(bold[side] - plain[side], side < 2 ? -0.5 : 0.5, 0.05) << side;
}

TEST_F(FilesTest, APageThatBecomesAPictureHasWordsInFontsThatTheFileLacks) {
    const ReadingForPicture reading(1);
    Open("a.pdf", Pdf({"BT /F 24 Tf 20 50 Td (It) Tj ET"}));
    EXPECT_EQ(Kinds(Imported()), "text:It");
    Open("a.ps", "%!PS\n/Nowhere findfont 20 scalefont setfont 10 50 moveto (It) show showpage\n");
    EXPECT_EQ(Kinds(Imported()), "text:It");
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("(Nowhere by "));
}

TEST_F(FilesTest, FontsOfPrintersAreTheirInstalledTwins) {
    Open("a.ps",
         "%!PS\n/Palatino-Roman findfont 20 scalefont setfont 10 50 moveto (Hi) show\n"
         "/Helvetica-Narrow-BoldOblique findfont 20 scalefont setfont 10 90 moveto (Hi) show showpage\n");
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
}

TEST_F(FilesTest, LettersThatAFontShowsOtherwiseAreNotTakenAtTheFilesWord) {
    const std::string smallCapitals = "97 1 122 {/code exch def /small 1 string def small 0 code put /large "
                                      "1 string def large 0 code 32 sub "
                                      "put small cvn CharStrings large cvn get def} for";
    const struct {
        const char *words, *kinds;
        std::string changes;
    } cases[] = {
        {"(caf) show /eacute glyphshow", "text:café", ""},
        {"(caf) show /eacute glyphshow", "text:caf rectangle", "/eacute CharStrings /bar get def"},
        {"(The Moon) show", "text:THE MOON", smallCapitals},
        {"(ikl) show", "text:IKL", smallCapitals},
        {"(THe Moon) show", "text:THe Moon", "/n CharStrings /N get def"},
        {"/uni4E00 glyphshow /uni4E00.alt glyphshow", "curve curve",
         "/uni4E00 CharStrings /M get def /uni4E00.alt CharStrings /W get def"},
    };
    for (const auto& [words, kinds, changes] : cases) {
        Open("a.ps", Nameless("C059-Roman", words, changes));
        EXPECT_EQ(Kinds(Imported()), kinds) << changes;
    }
}
