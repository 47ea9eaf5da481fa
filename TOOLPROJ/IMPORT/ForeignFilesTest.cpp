// Drawings as other programs write them.
#include "TOOLPROJ/IMPORT/Testing/FilesTest.h"

using testing::HasSubstr;

namespace {
// All texts of the first page, each on a line.
std::string TextsOf(const std::vector<ReportedObject>& objects) {
    std::string texts;
    for (const ReportedObject& object : objects)
        texts += object.text ? *object.text + "\n" : TextsOf(object.members);
    return texts;
}

std::string Illustrator(const std::string& body) {
    return "%!PS-Adobe-3.0\n%AI3_TemplateBox: 200 150 200 150\n%AI5_ArtSize: 200 100\n%%BeginProlog\n"
           "%%IncludeResource: procset Adobe_Illustrator_AI5 1.0 0\n%%EndProlog\n"
           "Adobe_Illustrator_AI5_vars Adobe_Illustrator_AI5 /initialize get exec\n" +
           body + "\ngsave annotatepage grestore showpage\nAdobe_Illustrator_AI5 /terminate get exec\n";
}
} // namespace

TEST_F(FilesTest, FilesOfOtherProgramsKeepTheirWords) {
    const struct {
        const char *file, *texts;
    } cases[] = {
        {"ligature.pdf", "diffuse\n"},         // made by Ghostscript, without a table of its characters
        {"landscape.ps", "A long line\n"},     // groff
        {"plot.ai", "Start\nloop\nend\n"},     // pic2plot, without the operators
        {"wave.cgm", "Größe der Welle – α\n"}, // gnuplot
    };
    for (const auto& [file, texts] : cases) {
        ASSERT_TRUE(OpenFile(std::string("TOOLPROJ/IMPORT/Testing/Drawings/") + file).Succeeded()) << file;
        EXPECT_EQ(TextsOf(MakeReport().pages[0].objects), texts) << file;
    }
}

TEST_F(FilesTest, ACorelExchangeFileTellsThatItsTextsAreLeftOut) {
    ASSERT_TRUE(OpenFile("TOOLPROJ/IMPORT/Testing/Drawings/shapes.cmx").Succeeded());
    EXPECT_EQ(Kinds(Imported()), "rectangle curve polygon curve");
    EXPECT_EQ(PixelAt(144, 144), kRed);
    ASSERT_EQ(ShownAlerts().size(), 1u);
    EXPECT_THAT(ShownAlerts()[0].message, HasSubstr("texts"));
}

// As GraphicsMagick writes them.
TEST_F(FilesTest, AnEpsfFileThatRestoresTooMuchKeepsItsPage) {
    Open("a.eps", "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 90 60\n%%EndComments\n"
                  "1 0 0 setrgbcolor 0 0 90 60 rectfill grestore\n%%EOF\n");
    EXPECT_EQ(Kinds(Imported()), "rectangle");
    EXPECT_EQ(BoundsIn(Imported()[0]), (SceneBounds{0, 0, 90, 60}));
}

TEST_F(FilesTest, PlatesBehindADrawingAreNoPages) {
    std::string drawing =
        "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 90 60\n%%PlateFile: (Cyan) EPS #000 40\n"
        "%%EndComments\n1 0 0 setrgbcolor 0 0 90 60 rectfill showpage\n";
    drawing.replace(drawing.find('#') + 1, 3, std::to_string(drawing.size()));
    Open("a.eps", drawing + "%!PS\n0 0 45 60 rectfill showpage\n");
    EXPECT_EQ(MakeReport().pages.size(), 1u);
    EXPECT_EQ(Kinds(Imported()), "rectangle");
}

TEST_F(FilesTest, OperatorsOfIllustratorDrawOnTheArtBoard) {
    // The art board's corner lies at 100,100.
    const struct {
        const char *body, *kinds;
        uint32_t middle; // at 50,50
    } cases[] = {
        {"0 1 1 0 k 110 110 m 190 110 L 190 190 L 110 190 L f", "rectangle", 0xFF0000},
        {"1 XR *u 1 0 0 Xa 110 110 m 190 110 L 190 190 L 110 190 L f 140 140 m 160 140 L 160 160 L 140 160 L "
         "f *U",
         "composite", 0xFFFFFF},
        {"0 0 0 0 0 0 1 Xa q 110 110 m 190 110 L 190 190 L 110 190 L h W n 90 90 m 180 90 L 180 180 L 90 180 "
         "L f Q",
         "rectangle", 0x0000FF},
        {"0 To 1 0 0 1 200 150 0 Tp TP 0 Tr /_Helvetica 20 15 -5 Tf 1 Ta (in the) Tx (middle\\r) Tx TO",
         "text:in themiddle", 0xFFFFFF},
        {"(a) 3 4 Zz 0.5 g 110 110 m 110 190 190 190 y f", "curve", 0xFFFFFF},
    };
    for (const auto& [body, kinds, middle] : cases) {
        Open("a.ai", Illustrator(body));
        EXPECT_EQ(Kinds(Imported()), kinds) << body;
        EXPECT_EQ(PixelAt(50, 50), middle) << body;
    }
    ASSERT_EQ(ShownAlerts().size(), 1u) << ShownAlerts()[0].message;
    EXPECT_THAT(ShownAlerts()[0].message, HasSubstr("left out: Zz."));
}

TEST_F(FilesTest, WordsGoOnFromOneOperationToTheNext) {
    const std::string first = "BT /F 24 Tf 20 50 Td (sup) Tj ET ",
                      second = "BT /F 24 Tf 58.7 50 Td (ports) Tj ET ";
    const std::string wide = "q 0 0 200 100 re W n ", narrow = "q 60 0 140 100 re W n ";
    const std::pair<std::string, const char*> cases[] = {
        {first + "0 0 9 9 re f " + second, "rectangle text:supports"},
        {first + "30 50 9 9 re f " + second, "text:sup rectangle text:ports"},
        {wide + first + "Q " + wide + second + "Q", "text:supports"},
        {wide + first + "Q " + narrow + second + "Q", "text:sup group(text:ports)"},
        {first + "0 0 1 rg " + second, "text:supports"},
        {first + "BT /F 24 Tf 58.7 60 Td (ports) Tj ET", "text:sup text:ports"},
        {first + "BT /F 24 Tf 70.7 50 Td (ports) Tj ET", "text:sup text:ports"}, // cells of a table
        {"BT /F 24 Tf 20 50 Td (sup  ) Tj ET BT /F 24 Tf 72 50 Td (ports) Tj ET", "text:sup  ports"},
        {"BT /F 24 Tf 20 50 Td (S) Tj /F 18 Tf (UP) Tj ( ports) Tj ET", "text:SUP ports"},
    };
    for (const auto& [content, kinds] : cases) {
        Open("a.pdf", Pdf({content}));
        EXPECT_EQ(Kinds(Imported()), kinds) << content;
    }
}
