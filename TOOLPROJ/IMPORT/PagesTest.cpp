// What the pages of PDF files show: layers, transparency, shadings.
#include "TOOLPROJ/IMPORT/Testing/FilesTest.h"

#include <algorithm>

using namespace std::string_literals;

namespace {
struct PagesTest : FilesTest {};

std::string NamedLayers(const ReportedPage& page) {
    std::string names;
    for (const ReportedLayer& layer : page.layers)
        if (!layer.name.empty())
            names += layer.name + '=' + std::to_string(layer.layer) + (layer.isVisible ? " " : "(hidden) ");
    return names;
}

std::string LayersOfObjects(const ReportedPage& page) {
    std::string numbers;
    for (const ReportedObject& object : page.objects)
        numbers += std::to_string(object.layer) + ':' + Kinds({object}) + ' ';
    return numbers;
}

// The object itself, or something in it.
bool HasClip(ObjectRef object) {
    bool has = host->GetClipPathObject(object) != kNoObject;
    for (int32_t i = 0; i < host->CountMembers(object); ++i) has |= HasClip(host->GetMember(object, i));
    return has;
}
} // namespace

TEST_F(PagesTest, ADocumentHasRoomForTheLargestOfItsPages) {
    const auto picture = [](const char* corner) {
        return "BEGPIC ''; SCALEMODE METRIC 0.352778; VDCEXT (0,0) "s + corner +
               "; BEGPICBODY; CIRCLE (20,20) 40; ENDPIC; ";
    };
    std::string pages = Pdf({"9 9 9 9 re f", "50 50 100 20 re f"});
    const std::string upright = "[0 0 100 200]";
    pages.replace(pages.rfind("[0 0 200 100]"), upright.size(), upright);
    const std::pair<const char*, std::string> files[] = {
        {"a.ctm", "BEGMF ''; VDCTYPE REAL; " + picture("(200,60)") + picture("(80,200)") + picture("(9,9)") +
                      "ENDMF;"},
        {"a.pdf", pages}};
    for (const auto& [name, content] : files) {
        Open(name, content);
        Fixed width, height;
        hostGlobals->hostServices->documents->GetDocumentSize(&width, &height);
        EXPECT_NEAR(width, 200 * kFixedOne, 999) << name;
        EXPECT_NEAR(height, 200 * kFixedOne, 999) << name;
        EXPECT_THAT(ShownAlerts().back().message, testing::HasSubstr("all pages have one size"));
        Play("page 2");
        EXPECT_TRUE(std::ranges::any_of(Objects(), HasClip)) << "what lies beside a page is cut";
    }
}

TEST_F(PagesTest, LayersComeInWithTheirNamesAndCoverWhatTheyCoverInTheFile) {
    const auto on = [](const std::string& layer, const std::string& content) {
        return "/OC /" + layer + " BDC " + content + " EMC ";
    };
    const std::string a = "1 0 0 rg 0 0 1 RG 10 10 30 30 re f ", above = "0 0 1 rg 20 20 30 30 re f ";
    const struct {
        std::string content;
        const char *layers, *objects;
    } cases[] = {
        // For each line anew.
        {on("A", "0 9 m 200 9 l S") + on("B", "9 0 m 9 100 l S") + on("A", "0 19 m 200 19 l S"), "A=1 B=2 ",
         "1:group(polygon polygon) 2:polygon "},
        {on("A", "0 9 m 200 9 l S") + on("B", "BT /F 9 Tf 5 15 Td (Hi) Tj ET") + on("A", "9 0 m 9 100 l S"),
         "A=1 B=2 ", "1:group(polygon polygon) 2:text:Hi "},
        {on("A", a) + on("B", above) + on("A", "60 10 30 30 re f"), "A=1 B=2 ",
         "1:group(rectangle rectangle) 2:rectangle "},
        {on("A", a) + on("B", above) + on("A", a), "A=1 B=2 A=3 ", "1:rectangle 2:rectangle 3:rectangle "},
        {a + on("A", above) + "150 50 9 9 re f", "A=2 ", "1:group(rectangle rectangle) 2:rectangle "},
        {a + on("A", above) + a, "A=2 ", "1:rectangle 2:rectangle 3:rectangle "},
        {on("H", a) + on("A", "/X Do"), "H=1(hidden) ", "1:group(rectangle rectangle) "},
        {on("A", "/Span <</MCID 0>> BDC " + a + " EMC " + above) + "/P BMC 150 50 9 9 re f EMC", "A=1 ",
         "1:group(rectangle rectangle) 2:rectangle "},
        {on("A", "q 0 0 25 100 re W n " + a) + on("B", above) + "Q", "A=1 B=2 ",
         "1:group(rectangle) 2:group(rectangle) "},
    };
    for (const auto& [content, layers, objects] : cases) {
        Open("a.pdf",
             Pdf({content}, "/Properties<</A 3 0 R/B 4 0 R/H 5 0 R>>/XObject<</X 6 0 R>>", "",
                 "/OCProperties<</OCGs[3 0 R 4 0 R 5 0 R]/D<</OFF[5 0 R]>>>>",
                 {"<</Type/OCG/Name(A)>>", "<</Type/OCG/Name(B)>>", "<</Type/OCG/Name(H)>>",
                  "<</Type/XObject/Subtype/Form/BBox[0 0 99 99]/OC 5 0 R/Length 14>>stream\n0 0 30 30 re f\n"
                  "endstream"}));
        EXPECT_EQ(NamedLayers(MakeReport().pages[0]), layers) << content;
        EXPECT_EQ(LayersOfObjects(MakeReport().pages[0]), objects) << content;
    }
}

TEST_F(PagesTest, APlacedFileLeavesTheNamesOfTheDocumentsOwnPagesAndLayers) {
    Play("new\npage name Home\noval 9,9 50,50");
    std::ofstream(Written("a.pdf"), std::ios::binary)
        << Pdf({"/OC /A BDC 9 9 9 9 re f EMC"}, "/Properties<</A<</Type/OCG/Name(Theirs)>>>>");
    Play("place a.pdf");
    EXPECT_EQ(NamedLayers(MakeReport().pages[0]), "Theirs=2 ");
    std::ofstream(Written("b.ctm")) << "BEGMF ''; BEGPIC 'Plan'; BEGPICBODY; ENDPIC; BEGPIC 'Second'; "
                                       "BEGPICBODY; LINE (9,9) (99,99); ENDPIC; ENDMF;";
    Play("place b.ctm");
    EXPECT_EQ(MakeReport().pages[0].name + ' ' + MakeReport().pages[1].name, "Home Second");
}

TEST_F(PagesTest, AllPagesOfAPlacedFileAreFittedTogether) {
    std::ofstream(Written("a.pdf")) << Pdf({"0 50 100 50 re f", "100 0 100 50 re f"});
    Play("new 100,100\n place a.pdf 10,10 60,60\n undo\n redo");
    const std::vector<ReportedPage> pages = MakeReport().pages;
    ASSERT_EQ(pages.size(), 2u);
    EXPECT_EQ(BoundsIn(pages[0].objects.at(0)), (SceneBounds{10, 22.5, 35, 35}));
    EXPECT_EQ(BoundsIn(pages[1].objects.at(0)), (SceneBounds{35, 35, 60, 47.5}));
}

TEST_F(PagesTest, WhatIsTransparentLetsTheGroundThrough) {
    // States of the graphics, and what they refer to from object 3 on.
    const std::string resources =
        "/ExtGState<</None<</ca 0>>/Half<</ca 0.5/CA "
        "0.5>>/Multiply<</BM/Multiply>>/Burn<</BM/ColorBurn>>/Even<</SMask<</S"
        "/Luminosity/G 3 0 R>>>>/Faded<</SMask<</S/Luminosity/G 4 0 R>>>>/Outside<</SMask<</S/Alpha/G 15 0 "
        "R/TR<</FunctionType 2"
        "/Domain[0 1]/N 1/C0[1]/C1[0]>>>>>>>>/XObject<</Soft 5 0 R/Both 7 0 R"
        "/Shadow 10 0 R/Mixed 12 0 R/Hiding 13 0 R>>"
        "/Shading<</Across 8 0 R/Patches 9 0 R/Boxed 14 0 R>>/Pattern<</Across<</PatternType 2/Shading 8 0 "
        "R>>>>";
    const auto stream = [](const std::string& dictionary, const std::string& data) {
        return "<<" + dictionary + "/Length " + std::to_string(data.size()) + ">>stream\n" + data +
               "\nendstream";
    };
    const std::string form =
        "/Type/XObject/Subtype/Form/BBox[0 0 200 100]/Group<</S/Transparency/CS/DeviceGray>>";
    const std::string across =
        "/ColorSpace/DeviceRGB/Function<</FunctionType 2/Domain[0 1]/N 1/C0[1 0 0]/C1[0 "
        "0 1]>>/Coords[0 0 100 0]/Extend[true true]";
    const std::vector<std::string> objects{
        stream(form, "0.5 g 0 0 200 100 re f"),
        stream(form +
                   "/Resources<</Shading<</S<</ShadingType 2/ColorSpace/DeviceGray/Coords[0 0 100 0]/Extend"
                   "[true true]/Function<</FunctionType 2/Domain[0 1]/N 1/C0[0]/C1[1]>>>>>>>>",
               "/S sh"),
        stream(
            "/Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceRGB/SMask 6 0 "
            "R/Filter/ASCIIHexDecode",
            "0000FF>"),
        stream("/Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceGray/Filter"
               "/ASCIIHexDecode",
               "80>"),
        stream(form, "0 0 1 rg 10 10 60 60 re f 30 30 60 60 re f"),
        "<</ShadingType 2" + across + ">>",
        stream("/ShadingType 6/ColorSpace/DeviceRGB/BitsPerCoordinate 8/BitsPerComponent 8/BitsPerFlag "
               "8/Decode[0 "
               "255 0 255 0 1 0 1 0 1]/Filter/ASCIIHexDecode",
               "00 0A0A 0A1E 0A3C 0A5A 285A 465A 5A5A 5A3C 5A1E 5A0A 460A 280A 0000FF 0000FF 0000FF 0000FF>"),
        stream(
            "/Type/XObject/Subtype/Image/Width 1/Height 1/BitsPerComponent 8/ColorSpace/DeviceRGB/SMask 11 0 "
            "R/Filter/ASCIIHexDecode",
            "0000FF>"),
        stream("/Type/XObject/Subtype/Image/Width 5/Height 5/BitsPerComponent 8/ColorSpace/DeviceGray/Filter"
               "/ASCIIHexDecode",
               "0000000080 00FFFFFF00 00FFFFFF00 00FFFFFF00 0000000000>"),
        stream("/Type/XObject/Subtype/Form/BBox[0 0 200 100]/Resources<</ExtGState<</M<</BM/Multiply>>>>>>",
               "/M gs 0 1 1 rg 10 10 80 80 re f"),
        stream("/Type/XObject/Subtype/Form/BBox[0 0 200 100]/Group<</S/Transparency/K "
               "true>>/Resources<</ExtGState<</Half<</ca 0.5>>>>>>",
               "1 0 0 rg 10 10 60 60 re f /Half gs 0 0 1 rg 30 30 60 60 re f"),
        "<</ShadingType 2/BBox[60 0 90 100]" + across + ">>",
        stream(form, "100 0 100 100 re f")};
    const struct {
        const char *content, *kinds;
        uint32_t at50; // at 50,50 from the top left
    } cases[] = {
        {"/Half gs 0 0 1 rg 10 10 80 80 re f", "rectangle", 0x808080},
        {"/Half gs 0 0 1 rg 0 0 1 RG 10 10 80 80 re B", "rectangle", 0x808080},
        {"/Half gs /Both Do", "group(rectangle rectangle)", 0x808080},
        {"/None gs /Both Do", "", 0xFFFF00},
        {"/Half gs 10 10 80 80 re W n 0 g BT /F 250 Tf 15 0 Td (H) Tj ET", "group(text:H)", 0x808000},
        {"/Multiply gs 0 1 1 rg 10 10 80 80 re f", "rectangle", 0x00FF00},
        {"/Half gs /Multiply gs 0 1 1 rg 10 10 80 80 re f", "rectangle", 0x80FF00},
        {"/Burn gs 0.5 1 0.5 rg 10 10 80 80 re f", "image", 0xFFFF00},
        {"q 60 0 0 60 20 20 cm /Burn gs 0 0 1 rg 0.5 g 0 0 1 1 re f Q", "image", 0xFFFF00},
        {"/Even gs 0 0 1 rg 10 10 80 80 re f", "rectangle", 0x808080},
        {"/Half gs /Even gs 0 0 1 rg 10 10 80 80 re f", "rectangle", 0xBFBF40},
        {"/Outside gs 0 0 1 rg 10 10 80 80 re f", "rectangle", 0x0000FF}, // as office programs write it
        {"/Faded gs 0 0 1 rg 10 10 80 80 re f", "image", 0x808080},
        {"80 0 0 80 10 10 cm /Soft Do", "image", 0x7F7F80},
        {"q 10 10 80 80 re W n /Across sh Q", "rectangle", 0x800080},
        {"q 0 95 m 160 95 160 5 0 5 c W n /Across sh Q", "curve", 0x800080}, // it ends at 120
        {"/Pattern CS /Across SCN 20 w 0 50 m 100 50 l S", "image", 0x800080},
        {"/Patches sh", "image", 0x0000FF},
        {"80 0 0 80 10 10 cm /Shadow Do", "image", 0x0000FF}, // its mask is finer than itself
        {"/Faded gs /Mixed Do", "image", 0x80FF00},
        {"/Hiding Do", "image", 0x808080},
        {"/Boxed sh", "rectangle", 0xFFFF00},
    };
    for (const auto& [content, kinds, at50] : cases) {
        Open("a.pdf", Pdf({"1 1 0 rg 0 0 200 100 re f q "s + content + " Q 150 10 9 9 re f"}, resources, "",
                          "", objects));
        EXPECT_EQ(Kinds(Imported()), "rectangle "s + kinds + (*kinds ? " rectangle" : "rectangle"))
            << content;
        for (const int shift : {0, 8, 16})
            EXPECT_NEAR(PixelAt(50, 50) >> shift & 255, at50 >> shift & 255, 4) << content;
    }
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
}

TEST_F(PagesTest, BlendModesChangeNothingWhereNothingLiesBelow) {
    const struct {
        const char *ground, *mode, *kinds;
        uint32_t at50, at150;
    } cases[] = {
        {"", "Screen", "rectangle", 0x0000FF, 0x0000FF},
        {"1 0 0 rg 0 0 100 100 re f", "Screen", "rectangle image", 0xFF00FF, 0x0000FF},
        {"1 0 0 rg 0 0 100 100 re f", "ColorBurn", "rectangle image", 0xFF0000, 0x0000FF},
        {"1 0 0 rg 0 0 200 100 re f", "Screen", "rectangle rectangle", 0xFF00FF, 0xFF00FF},
    };
    for (const auto& [ground, mode, kinds, at50, at150] : cases) {
        Open("a.pdf",
             Pdf({ground + " /M gs 0 0 1 rg 20 20 160 60 re f"s}, "/ExtGState<</M<</BM/"s + mode + ">>>>"));
        EXPECT_EQ(Kinds(Imported()), kinds) << ground << mode;
        EXPECT_EQ(PixelAt(50, 50), at50) << ground << mode;
        EXPECT_EQ(PixelAt(150, 50), at150) << ground << mode;
    }
}

TEST_F(PagesTest, BlendModesInAGroupSeeWhatTheGroupLetsThemSee) {
    const struct {
        const char *look, *group, *mode, *kinds;
        uint32_t colour; // on yellow
    } cases[] = {
        {"/ca 0.5", "", "/Exclusion gs 1 g", "image", 0x808080},
        {"/ca 0.5", "/I true", "/Exclusion gs 1 g", "image", 0xFFFF80},
        {"/ca 0.5", "", "/Multiply gs 0 1 1 rg", "rectangle", 0x80FF00},
        {"/ca 0.5", "", "0 g 0 0 9 9 re f /Multiply gs 0 1 1 rg", "group(rectangle rectangle)", 0x80FF00},
        {"/ca 0.5", "/I true", "/Multiply gs 0 1 1 rg", "rectangle", 0x80FF80},
        {"", "/I true", "/Multiply gs 0 1 1 rg", "rectangle", 0x00FFFF},
        {"", "/I true", "1 0 1 rg 0 0 200 100 re f /Multiply gs 0 1 1 rg", "rectangle rectangle", 0x0000FF},
        {"/BM/Multiply", "", "/Screen gs 0 0 1 rg", "image", 0xFFFF00},
        {"/BM/Multiply", "/I true", "/Screen gs 0 0 1 rg", "rectangle", 0x000000},
        {"/BM/Multiply", "/I true", "1 0 1 rg 0 0 60 60 re f /Screen gs 0 1 0 rg",
         "group(rectangle rectangle)", 0xFFFF00},
    };
    for (const auto& [look, group, mode, kinds, colour] : cases) {
        const std::string resources = "/ExtGState<</Look<<"s + look +
                                      ">>/Exclusion<</BM/Exclusion>>/Multiply<</BM/Multiply>>/Screen<</BM"
                                      "/Screen>>>>/XObject<</Group 3 0 R>>";
        const std::string content = mode + " 10 10 80 80 re f"s;
        Open("a.pdf", Pdf({"1 1 0 rg 0 0 200 100 re f /Look gs /Group Do"}, resources, "", "",
                          {"<</Type/XObject/Subtype/Form/BBox[0 0 200 100]/Group<</S/Transparency"s + group +
                           ">>/Resources<<" + resources + ">>/Length " + std::to_string(content.size()) +
                           ">>stream\n" + content + "\nendstream"}));
        EXPECT_EQ(Kinds(Imported()), "rectangle "s + kinds) << look << group << mode;
        for (const int shift : {0, 8, 16})
            EXPECT_NEAR(PixelAt(50, 50) >> shift & 255, colour >> shift & 255, 4) << look << group << mode;
    }
}

// With a mode in it that would otherwise work on the white page.
TEST_F(PagesTest, AGroupThatIsAloneInAnotherKeepsItsColours) {
    const std::string states = "/ExtGState<</S<</BM/Screen>>/N<</BM/Normal>>>>";
    const std::string form =
        "<</Type/XObject/Subtype/Form/BBox[0 0 200 100]/Group<</S/Transparency/I true>>/Resources<<" +
        states + "/XObject<</Inner 4 0 R>>>>/Length ";
    for (const auto& [outer, inner] : {std::pair("/N", "/S"), std::pair("/S", "/N")}) {
        Open("a.pdf", Pdf({outer + " gs /Outer Do"s}, states + "/XObject<</Outer 3 0 R>>", "", "",
                          {form + "15>>stream\n" + inner + " gs /Inner Do\nendstream",
                           form + "34>>stream\n/S gs 0 0 1 rg 10 10 80 80 re f    \nendstream"}));
        EXPECT_EQ(PixelAt(50, 50), kBlue) << outer << inner;
    }
}

// MuPDF draws the second of each pair.
TEST_F(PagesTest, ColoursForPressesLookAsTheyPrint) {
    const std::pair<const char*, uint32_t> cases[] = {
        {"80 0 0 80 10 10 cm BI /W 1 /H 1 /BPC 8 /CS /Lab /F /AHx ID B06090> EI", 0x6EB180},
        {"/None cs 1 sc 10 10 80 80 re f", kWhite},
    };
    for (const auto& [content, colour] : cases)
        for (const char* mode : {"", "/Burn gs "}) {
            Open("a.pdf", Pdf({mode + "q "s + content + " Q"},
                              "/ExtGState<</Burn<</BM/ColorBurn>>>>/ColorSpace<</Lab[/Lab<</WhitePoint[.95 1 "
                              "1.09]/Range[-128 127 -128 127]>>]/None[/Separation/None/DeviceGray"
                              "<</FunctionType 2/Domain[0 1]/C0[1]/C1[0]/N 1>>]>>"));
            for (const int shift : {0, 8, 16})
                EXPECT_NEAR(PixelAt(50, 50) >> shift & 255, colour >> shift & 255, 4) << mode << content;
        }
}

TEST_F(PagesTest, LargePixelsStaySharpUnlessTheFileWantsThemSmooth) {
    for (const auto& [wish, beside100] : {std::pair("", kRed), std::pair("/I true", 0x820000u)}) {
        Open("a.pdf", Pdf({"q 180 0 0 80 10 10 cm BI /W 2 /H 1 /BPC 8 /CS /RGB /F /AHx "s + wish +
                           " ID FF0000 000000> EI Q"}));
        EXPECT_NEAR(int(PixelAt(98, 50) >> 16), int(beside100 >> 16), 8) << wish;
    }
}

// Written by librsvg: a blurred shadow, a faded square, and a bar under a mask that fades it out.
TEST_F(PagesTest, AFileOfAnotherProgramLooksAsItDoesThere) {
    const FileOutcome outcome = OpenFile(std::filesystem::absolute("TOOLPROJ/IMPORT/Testing/shadow.pdf"));
    ASSERT_TRUE(outcome.Succeeded()) << outcome.message;
    EXPECT_EQ(Kinds(Imported()), "rectangle image rectangle image text:After the mask");
    const struct {
        double x, y;
        uint32_t colour;
    } places[] = {
        {290, 10, 0xF0C040}, {68, 49, 0}, {184, 45, 0x775F9F}, {150, 112, 0x786020}, {280, 112, 0xE0B33B}};
    for (const auto& [x, y, colour] : places)
        for (const int shift : {0, 8, 16})
            EXPECT_NEAR(PixelAt(x, y) >> shift & 255, colour >> shift & 255, 8) << x << ',' << y;
    EXPECT_THAT(ShownAlerts(), testing::IsEmpty());
}

TEST_F(PagesTest, ThePosterOfTheSamplesHasItsLayersAndWholeWords) {
    const FileOutcome outcome = OpenFile(std::filesystem::absolute("Samples/poster.pdf"));
    ASSERT_TRUE(outcome.Succeeded()) << outcome.message;
    const ReportedPage page = MakeReport().pages[0];
    EXPECT_EQ(NamedLayers(page), "Picture=1 Words=2 ");
    EXPECT_EQ(
        Kinds(page.objects.at(1).members),
        "text:First Light text:Regatta of the small fishing boats rectangle text:Harbour, 12 May, 5 a.m.");
}
