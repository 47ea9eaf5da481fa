#include "Core/API/ObjectMessages.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/epsgate/Objects/Layout.h"

#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <set>

using testing::HasSubstr;
using testing::Not;

namespace {
constexpr uint32_t kWhite = 0xffffff, kBlack = 0, kRed = 0xff0000, kBlue = 0x0000ff;

// 40 x 20 points: red on the left, blue on the right. It leaves much behind, and no line end.
std::string Flag(const std::string& comments = "", const std::string& box = "100 200 140 220") {
    return "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: " + box + "\n" + comments +
           "%%EndComments\n/box { 200 moveto 20 0 rlineto 0 20 rlineto -20 0 rlineto fill } def\n"
           "1 0 0 setrgbcolor 100 box 0 0 1 setrgbcolor 120 box 1 2 3 dict begin 9 9 scale showpage % end";
}

std::string Little(std::initializer_list<size_t> numbers, size_t bytes = 4) {
    std::string all;
    for (const size_t number : numbers)
        for (size_t i = 0; i < bytes; ++i) all += char(number >> 8 * i);
    return all;
}

std::string WithPreview(const std::string& postScript, const std::string& preview, bool isTiff) {
    const std::string none = Little({0, 0}), place = Little({30 + postScript.size(), preview.size()});
    return Little({0xC6D3D0C5, 30, postScript.size()}) + (isTiff ? none + place : place + none) + "\xff\xff" +
           postScript + preview;
}

struct EpsfTest : SceneTest {
    EpsfTest() : SceneTest({"epsgate", "Import", "rasterio", "Gradient"}) { Play("new 200,200"); }

    std::string Save(const std::string& bytes, const std::string& name = "in.eps") {
        std::ofstream(Written(name), std::ios::binary) << bytes;
        return Written(name);
    }
    std::string Load(const std::string& name) {
        std::ifstream file(Written(name), std::ios::binary);
        return {std::istreambuf_iterator<char>(file), {}};
    }
    void Link(const std::string& bytes) { Play("place " + Save(bytes) + " \"Place EPSF Reference\"=yes"); }
    static EpsfObjectRecord& Record() {
        return *static_cast<EpsfObjectRecord*>(host->GetObjectData(Objects().at(0)));
    }

    // Has Ghostscript draw the document's PostScript, with a pixel for each point.
    void Print(const std::string& settings = "") {
        Play("save out.eps " + settings);
        ASSERT_EQ(
            std::system(("gs -q -dSAFER -dBATCH -dNOPAUSE -dEPSCrop -dUseFastColor -r72 -sDEVICE=ppmraw -o " +
                         Written("out.ppm") + " " + Written("out.eps"))
                            .c_str()),
            0);
        printed = Load("out.ppm");
        printed.erase(0, printed.size() - size_t(200) * 200 * 3);
    }
    uint32_t Printed(size_t x, size_t y) const {
        const auto at = [&](size_t plane) {
            return uint32_t(uint8_t(printed.at((y * 200 + x) * 3 + plane)));
        };
        return at(0) << 16 | at(1) << 8 | at(2);
    }
    std::string printed;
};

TEST_F(EpsfTest, ReadsBoxesWithFractionsAndAtTheEnd) {
    const std::pair<std::string, SceneBounds> cases[] = {
        {Flag("", "10.5 20 100.25 200"), {0, 0, 91, 180}},
        {Flag("", "100 200 0 0"), {0, 0, 100, 200}},
        {Flag("", "(atend)") + "\n%%BoundingBox: 0 0 1 1\n%%Trailer\n%%BoundingBox: 5 5 55 35\n%%EOF\n",
         {0, 0, 50, 30}},
        {"%!PS\r%%BoundingBox: 0 0 7 8\r" + std::string(300, ' ') + "showpage\r", {0, 0, 7, 8}}};
    for (const auto& [bytes, bounds] : cases) {
        Play("place " + Save(bytes));
        EXPECT_EQ(BoundsOf(Objects().back()), bounds);
    }
}

TEST_F(EpsfTest, ShowsEachKindOfPreview) {
    Play("place " + Save("%!PS\n%%BoundingBox: 0 0 100 30\n%%BeginPreview: 10 3 1 3\n% f800\n% 0000\n% "
                         "07C0\n%%EndPreview\nshowpage\n"));
    EXPECT_EQ(PixelAt(25, 3), kBlack);
    EXPECT_GT(PixelAt(25, 15), 0xf0f0f0u); // its pixels run into each other
    EXPECT_EQ(PixelAt(75, 27), kBlack);
    Play("place " +
         Save("%!PS\n%%BoundingBox: 0 0 100 30\n%%BeginPreview: 2 1 8 1\n% 4040\n%%EndPreview\nshowpage\n"));
    EXPECT_EQ(PixelAt(20, 15), 0xbfbfbfu);
    EXPECT_EQ(PixelAt(95, 25), 0xbfbfbfu);
    Play("select none\nmenu \"Quick Drawing\"");
    EXPECT_EQ(PixelAt(25, 15), kWhite) << "only its frame is left";
    EXPECT_EQ(PixelAt(50, 0), kBlack);

    Play("new 40,20\nfill red\npen none\nrectangle 0,0 20,20\nsave flag.tif\nnew 200,200");
    Play("place " + Save(WithPreview(Flag(), Load("flag.tif"), true)));
    EXPECT_EQ(PixelAt(10, 10), kRed);
    EXPECT_EQ(PixelAt(30, 10), kWhite);

    // An extent of 40 x 20, a blue brush, and a rectangle on the left.
    const std::string metafile =
        Little({1, 9,    0x300, 35, 0, 1,     7, 0, 0, 5,     0,  0x20c, 20, 40, 7, 0, 0x2fc, 0,
                0, 0xff, 0,     4,  0, 0x12d, 0, 7, 0, 0x41b, 20, 20,    0,  0,  3, 0, 0},
               2);
    Play("new 200,200\nplace " + Save(WithPreview(Flag(), metafile, false)));
    EXPECT_EQ(PixelAt(10, 10), kBlue);
    EXPECT_EQ(PixelAt(30, 10), kWhite);
}

TEST_F(EpsfTest, TheLinesOfACrossedBoxBelongToWhatIsDrawn) {
    Play("place " + Save(Flag()) + " 50,50 90,70");
    FixedRect drawn, placed;
    host->GetObjectDrawnBounds(Objects()[0], &drawn);
    host->GetObjectPlacedBounds(Objects()[0], &placed);
    EXPECT_LT(drawn.left, placed.left);
    EXPECT_GE(drawn.right, placed.right + kFixedOne);
    EXPECT_GE(drawn.bottom, placed.bottom + kFixedOne);
}

TEST_F(EpsfTest, APlacedFilePrintsTurnedAndScaledAfterSavingAndOpening) {
    Play("place " + Save(Flag()));
    const FixedRect frame{80 << 16, 60 << 16, 120 << 16, 140 << 16};
    const ZVFixedPoint centre{100 << 16, 100 << 16};
    host->FitObjectToRect(Objects()[0], &frame);
    host->RotateObject(Objects()[0], 90 << 16, &centre);
    std::filesystem::remove(Written("in.eps"));
    Play("select none\nfill black\nrectangle 10,10 30,30\nsave a.orvane\nopen " + Written("a.orvane"));
    Print();
    EXPECT_EQ(Printed(83, 137), kRed);
    EXPECT_EQ(Printed(117, 63), kBlue);
    EXPECT_EQ(Printed(70, 100), kWhite);
    EXPECT_EQ(Printed(20, 20), kBlack) << "what follows isn't disturbed";
}

TEST_F(EpsfTest, SeparatesTheDocumentAndItsPlacedFile) {
    std::string file = Flag("%%DocumentProcessColors: Cyan Magenta Yellow\n%%DocumentCustomColors: (Gold)\n",
                            "100 200 160 220");
    file.insert(file.find("1 2 3 dict"), "0 0 1 0 (Gold) findcmykcustomcolor 1 setcustomcolor 140 box ");
    Play("place " + Save(file) + "\nselect none\nfill red\nrectangle 100,100 150,150");
    const std::pair<const char*, std::vector<uint32_t>> plates[] = {
        {"separation=Cyan", {kWhite, kBlack, kWhite, kWhite}},
        {"separation=Yellow", {kBlack, kWhite, kWhite, kBlack}},
        {"separation=Yellow spots=process", {kBlack, kWhite, kBlack, kBlack}},
        {"separation=Gold", {kWhite, kWhite, kBlack, kWhite}}};
    for (const auto& [settings, inks] : plates) {
        Print(settings);
        EXPECT_EQ((std::vector{Printed(10, 10), Printed(30, 10), Printed(50, 10), Printed(125, 125)}), inks)
            << settings;
    }
    EXPECT_THAT(FailureOf("save out.eps separation=Silver"), HasSubstr("Silver"));
    Play("save whole.eps");
    EXPECT_THAT(Load("whole.eps"), HasSubstr("\n%%DocumentCustomColors: (Gold)\n%%EndComments"));
}

TEST_F(EpsfTest, WhatOverprintsLeavesTheOtherPlatesWhole) {
    Play("pen none\nfill cmyk(0,0,100,0)\nrectangle 0,0 99,99\nfill cmyk(100,0,0,0)\nrectangle 50,50 99,99");
    Print("separation=Yellow");
    EXPECT_EQ(Printed(75, 75), kWhite);
    host->SetObjectFlags(Objects().at(1), kObjectOverprint);
    Print("separation=Yellow");
    EXPECT_EQ(Printed(75, 75), kBlack);
    Print("separation=Cyan");
    EXPECT_EQ((std::vector{Printed(25, 25), Printed(75, 75)}), (std::vector{kWhite, kBlack}));
}

TEST_F(EpsfTest, ColoursThatBelongToAColourSpaceAreSeparatedToo) {
    Play("place " + Save("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 60 20\n%%EndComments\n"
                         "/DeviceGray setcolorspace 0 setcolor 0 0 20 20 rectfill\n"
                         "/DeviceRGB setcolorspace 1 1 0 setcolor 20 0 20 20 rectfill\n"
                         "/DeviceCMYK setcolorspace 1 0 0 0 setcolor 40 0 20 20 rectfill\n"));
    const std::pair<const char*, std::vector<uint32_t>> plates[] = {
        {"separation=Black", {kBlack, kWhite, kWhite}},
        {"separation=Yellow", {kWhite, kBlack, kWhite}},
        {"separation=Cyan", {kWhite, kWhite, kBlack}}};
    for (const auto& [settings, inks] : plates) {
        Print(settings);
        EXPECT_EQ((std::vector{Printed(10, 10), Printed(30, 10), Printed(50, 10)}), inks) << settings;
    }
}

TEST_F(EpsfTest, PicturesAndShadingsOfPlacedFilesAreSeparatedToo) {
    Play("place " +
         Save("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 140 20\n"
              "%%DocumentProcessColors: (atend)\n%%DocumentCustomColors: (atend)\n%%EndComments\n"
              "/at {gsave 0 translate 20 20 scale} bind def\n"
              "0 at 1 1 8 [1 0 0 1 0 0] {<00>} image grestore\n"
              "20 at 1 1 8 [1 0 0 1 0 0] {<ffff00>} false 3 colorimage grestore\n"
              "40 at 1 1 8 [1 0 0 1 0 0] {<ff>} {<00>} {<00>} {<00>} true 4 colorimage grestore\n"
              "60 at [/Indexed /DeviceRGB 1 <ffffffff00ff>] setcolorspace <</ImageType 1 /Width 1\n"
              "/Height 1 /BitsPerComponent 8 /ImageMatrix [1 0 0 1 0 0] /Decode [0 255]\n"
              "/DataSource {<01>}>> image grestore\n"
              "80 at 0 0 1 1 rectclip <</ShadingType 2 /ColorSpace /DeviceCMYK /Coords [0 0 1 0]\n"
              "/Function <</FunctionType 2 /Domain [0 1] /C0 [1 0 0 0] /C1 [1 0 0 0] /N 1>> >>\n"
              "shfill grestore\n"
              "[/Separation (Gold) /DeviceCMYK {0 exch 0 0}] setcolorspace\n"
              "1 setcolor 100 0 20 20 rectfill\n"
              "[/Separation (Undeclared) /DeviceCMYK {0 exch 0 0}] setcolorspace\n"
              "1 setcolor 120 0 20 20 rectfill showpage\n%%Trailer\n"
              "%%DocumentProcessColors: Cyan Magenta\n%%+ Yellow Black\n"
              "%%DocumentCustomColors: (Gold)\n%%EOF\n"));
    const std::pair<const char*, std::set<size_t>> plates[] = {
        {"Black", {0}},      {"Yellow", {1}}, {"Cyan", {2, 4}},
        {"Magenta", {3, 6}}, {"Gold", {5}},   {"Magenta spots=process", {3, 5, 6}}};
    for (const auto& [plate, squares] : plates) {
        Print(std::string("separation=") + plate);
        std::set<size_t> printed;
        for (size_t i = 0; i < 7; i++)
            if (Printed(i * 20 + 10, 10) != kWhite) printed.insert(i);
        EXPECT_EQ(printed, squares) << plate;
    }
}

TEST_F(EpsfTest, AFileOfOneSpotColorIsOnItsPlateOrThoseOfTheProcess) {
    const std::string sea =
        "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 20 20\n%%DocumentCustomColors: (Sea)\n"
        "%%EndComments\n1 0 0 0 (Sea) findcmykcustomcolor 1 setcustomcolor\n"
        "0 0 20 20 rectfill\n";
    Play("place " + Save(sea));
    for (const bool isInAnother : {false, true}) {
        for (const char* plate : {"separation=Cyan spots=process", "separation=Sea"}) {
            Print(plate);
            EXPECT_EQ(Printed(10, 10), kBlack) << plate << isInAnother;
        }
        Play("save another.eps\nnew 200,200\nplace " + Written("another.eps") +
             " \"Create EPSF Object\"=yes");
    }
}

TEST_F(EpsfTest, AnOpenedFileIsThePage) {
    Play("open " + Save(Flag()) + " \"Create EPSF Object\"=yes\nsave out.eps");
    EXPECT_THAT(Load("out.eps"), HasSubstr("%%BoundingBox: 0 0 40 20 \n"));
}

TEST_F(EpsfTest, APlacedFileMayNameItsOwnValuesAsItLikes) {
    Play("place " + Save("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 40 40\n%%EndComments\n"
                         "/box {/z exch def /c exch def /l exch def /m exch def m l c z rectfill} bind def\n"
                         "1 0 0 setrgbcolor userdict begin 0 0 40 40 box end showpage\n"));
    Print();
    EXPECT_EQ(Printed(20, 20), kRed);
}

TEST_F(EpsfTest, APlacedFileForAPrinterLeavesTheRestOfThePageAlone) {
    Play("fill blue\npen none\nrectangle 0,0 200,200\nselect none\nplace " +
         Save("%!PS-Adobe-3.0\n%%BoundingBox: 0 0 40 40\n%%EndComments\n"
              "a4 <</PageSize [40 40]>> setpagedevice initgraphics erasepage gsave grestoreall\n"
              "1 0 0 setrgbcolor 0 0 40 40 rectfill copypage showpage\nquit\n") +
         " 100,100 140,140\nselect none\nfill black\nrectangle 0,180 200,200");
    Print();
    EXPECT_EQ((std::vector{Printed(10, 10), Printed(120, 120), Printed(190, 190)}),
              (std::vector{kBlue, kRed, kBlack}));
}

TEST_F(EpsfTest, AnErrorInAPlacedFileStaysWithinIt) {
    const std::string tails[] = {"\n1 0 div foo", "\n(cut", "\nclear cleardictstack foo",
                                 "\ncurrentfile closefile ) foo"};
    for (const std::string& tail : tails) {
        Play("new 200,200\nplace " + Save(Flag() + tail) +
             " 0,0\nselect none\npen none\nfill black\nrectangle 100,100 150,150");
        Print();
        EXPECT_EQ((std::vector{Printed(10, 10), Printed(30, 10), Printed(120, 120)}),
                  (std::vector{kRed, kBlue, kBlack}))
            << tail;
        Play("place out.eps 0,0\nselect none\nrectangle 160,160 200,200");
        Print(); // as a file within a file
        EXPECT_EQ((std::vector{Printed(10, 10), Printed(120, 120), Printed(180, 180)}),
                  (std::vector{kRed, kBlack, kBlack}))
            << tail;
    }
}

TEST_F(EpsfTest, APlacedFileThatDeclaresNoColoursIsOnAllPlatesOfTheProcess) {
    Play("place " + Save(Flag()));
    const std::pair<const char*, std::pair<uint32_t, uint32_t>> plates[] = {{"Cyan", {kWhite, kBlack}},
                                                                            {"Magenta", {kBlack, kBlack}},
                                                                            {"Yellow", {kBlack, kWhite}},
                                                                            {"Black", {kWhite, kWhite}}};
    for (const auto& [plate, inks] : plates) {
        Print(std::string("separation=") + plate);
        EXPECT_EQ(std::pair(Printed(10, 10), Printed(30, 10)), inks) << plate;
    }
}

TEST_F(EpsfTest, AFileWithoutABoxCannotBePlaced) {
    const std::string path = Save("%!PS\n10 10 50 50 rectfill showpage\n");
    EXPECT_THAT(FailureOf("place " + path + " \"Create EPSF Object\"=yes"), HasSubstr("%%BoundingBox"));
    Play("place " + path + " \"Create Orvane Objects\"=yes");
    EXPECT_EQ(Objects().size(), 1u);
}

TEST_F(EpsfTest, APictureThatWasMadeSmallerIsFineEnoughForAPrinter) {
    ASSERT_EQ(std::system(("gm convert -size 900x600 xc:red " + Written("large.tif")).c_str()), 0);
    Play("new 200,200\nplace " + Written("large.tif") + " 24,24 168,120");
    Print();
    EXPECT_THAT(Load("out.eps").substr(0, 1000), HasSubstr("\n600 400 8 ["));
}

TEST_F(EpsfTest, FadedLettersAreFineBesideAPictureForTheScreen) {
    ASSERT_EQ(std::system(("gm convert -size 50x50 -density 72 xc:red " + Written("coarse.tif")).c_str()), 0);
    Play("place " + Written("coarse.tif") + " 0,0\nselect none\ntext 20,100 Harbour");
    host->SetSelectionOpacity(128);
    Print();
    EXPECT_THAT(Load("out.eps"), HasSubstr("translate 0.25 -0.25 scale"));
    EXPECT_EQ((std::vector{Printed(25, 25), Printed(75, 25)}), (std::vector{kRed, kWhite}));
}

TEST_F(EpsfTest, APictureOfInksPrintsThemOnTheirPlates) {
    std::string pixels;
    for (int i = 0; i < 100 * 100; ++i) pixels += "\x3c\x1e\xc8\x5a";
    ASSERT_EQ(std::system(("gm convert -size 100x100 -depth 8 -density 72 cmyk:" + Save(pixels, "in.cmyk") +
                           ' ' + Written("in.tif"))
                              .c_str()),
              0);
    Play("place " + Written("in.tif") + " 0,0 100,100\nplace " + Written("in.tif") +
         " 120,120 180,180\nanswer 30\nmenu \"Turn...\"");
    const std::pair<const char*, uint32_t> plates[] = {
        {"Cyan", 0xc3c3c3}, {"Magenta", 0xe1e1e1}, {"Yellow", 0x373737}, {"Black", 0xa5a5a5}};
    for (const auto& [plate, level] : plates) {
        Print(std::string("separation=") + plate);
        EXPECT_EQ(Printed(50, 50), level) << plate;
        EXPECT_EQ(Printed(150, 150), level) << plate << ", turned";
    }
    Print();
    EXPECT_THAT(Load("out.eps"), HasSubstr(" 4 picture\n"));
    EXPECT_THAT(Load("out.eps"), Not(HasSubstr(" 3 picture\n")));

    // It and what lies beside it keep them under a shadow, whatever else lies there.
    ASSERT_EQ(std::system(("gm convert -size 90x90 xc:black " + Written("black.png")).c_str()), 0);
    const std::string square = "fill #e0a030\nrectangle 150,150 200,200",
                      shadow =
                          "place " + Written("black.png") +
                          " 90,90 200,200\ntool \"Radial Transparency\"\ndrag 145,145 199,145\nkey escape";
    for (const std::string& other : {square, shadow}) {
        Play("new 200,200\npen none\nfill cmyk(100,70,10,20)\nrectangle 0,0 200,200\nplace " +
             Written("in.tif") + " 0,0 100,100\nselect none\n" + other +
             "\nselect none\nfill black\nrectangle 50,50 180,180\n"
             "tool \"Directional Transparency\"\ndrag 52,100 178,100\nkey escape");
        Print("separation=Magenta");
        for (const int y : {80, 140})
            EXPECT_NEAR(int(Printed(54, y) & 0xff), int(Printed(20, y) & 0xff), 6) << other << ", " << y;
    }
}

TEST_F(EpsfTest, TransparentShapesShowWhatLiesBelow) {
    Play("pen none\nfill yellow\nrectangle 0,0 200,100\nselect none\nfill black\nrectangle 20,50 80,150");
    host->SetSelectionOpacity(128);
    Play("select none\nfill #00ffff\nrectangle 120,50 180,150");
    host->SetSelectionTransferMode(2);
    Print();
    EXPECT_EQ((std::vector{Printed(50, 75), Printed(50, 125)}), (std::vector<uint32_t>{0x7f7f00, 0x7f7f7f}));
    EXPECT_EQ((std::vector{Printed(150, 75), Printed(150, 125)}),
              (std::vector<uint32_t>{0x00ff00, 0x00ffff}));
}

// Viewers show inks and light differently, and one would see where the picture of a shadow ends.
TEST_F(EpsfTest, WhatIsTransparentHasTheKindOfColorsThatLieBelow) {
    const auto play = [&](const std::string& ground, const std::string& shape) {
        Play("new 200,200\npen none\nfill " + ground + "\nrectangle 0,0 200,200\nselect none\nfill " + shape +
             "\noval 20,20 180,180");
        host->SetSelectionOpacity(128);
        Print();
        const std::string file = Load("out.eps");
        EXPECT_LT(file.size(), 100000u);
        return file.find(" 4 picture\n") != std::string::npos;
    };
    EXPECT_TRUE(play("cmyk(80,20,0,0)", "black"));
    EXPECT_EQ((std::vector{Printed(5, 5), Printed(100, 100)}), (std::vector<uint32_t>{0x33ccff, 0x00597f}));
    EXPECT_TRUE(play("white", "cmyk(80,20,0,0)"));
    EXPECT_FALSE(play("#33ccff", "cmyk(0,0,0,100)"));
    EXPECT_FALSE(play("white", "red"));
}

// Its picture is of light, though it also lies on inks.
TEST_F(EpsfTest, AShadowOnAHalfTransparentPanelEndsUnseen) {
    Play("new 200,200\npen none\nfill cmyk(100,70,10,20)\nrectangle 0,0 200,200\nfill #e0a030\n"
         "rectangle 0,0 200,60\nselect none\nfill #2060c0\nrectangle 20,20 120,180");
    host->SetSelectionOpacity(128);
    Play("select none\nfill black\nrectangle 50,90 190,170\ntool \"Directional Transparency\"\n"
         "drag 52,100 188,100\nkey escape");
    Print("separation=Black");
    EXPECT_NEAR(int(Printed(52, 130) & 0xff), int(Printed(48, 130) & 0xff), 5);
}

// The look of a dark colour doesn't tell all of its inks.
TEST_F(EpsfTest, WhereSomethingFadesOutTheInksBelowStayTheSame) {
    for (const char* const ground : {"cmyk(0,100,100,30)", "cmyk(60,40,40,100)"}) {
        Play("new 200,200\npen none\nfill " + std::string(ground) +
             "\nrectangle 0,0 200,200\nfill cmyk(0,20,100,0)\nrectangle 20,20 180,180\n"
             "tool \"Directional Transparency\"\ndrag 22,100 178,100\nkey escape");
        Print("separation=Magenta");
        EXPECT_NEAR(int(Printed(24, 100) & 0xff), int(Printed(10, 100) & 0xff), 5) << ground;
        EXPECT_NEAR(int(Printed(177, 100) & 0xff), 204, 5) << ground;
    }
    // An ink that both have full stays full.
    Play("new 200,200\npen none\nfill cmyk(0,100,100,30)\nrectangle 0,0 200,200\nselect none\n"
         "fill cmyk(60,0,100,20)\noval 20,20 180,180");
    host->SetSelectionOpacity(128);
    Print("separation=Yellow");
    EXPECT_EQ(Printed(100, 100), kBlack);

    // What fades over something that lets the ground through begins with the inks that are left there.
    Play("new 200,200\npen none\nfill cmyk(100,70,0,40)\nrectangle 0,0 200,200\nselect none\n"
         "fill cmyk(0,0,50,0)\nrectangle 0,50 200,150");
    host->SetSelectionOpacity(128);
    Play("select none\nfill cmyk(0,100,0,0)\nrectangle 100,0 200,200\ntool \"Directional Transparency\"\n"
         "drag 102,100 198,100\nkey escape");
    Print("separation=Cyan");
    EXPECT_NEAR(int(Printed(104, 100) & 0xff), int(Printed(90, 100) & 0xff), 5);

    // It does so in a group, too, of which another member is of light.
    Play("new 200,200\npen none\nfill cmyk(90,50,10,5)\nrectangle 0,0 200,150\nselect none\n"
         "fill #e0a030\nrectangle 0,160 200,200\nselect none\nfill white\noval 20,20 180,140");
    host->SetSelectionOpacity(128);
    Play("select all\nmenu \"Object > Group\"\nsave out.eps");
    EXPECT_THAT(Load("out.eps"), HasSubstr(" 4 picture\n"));

    // A picture of one bit a pixel does so, too, though it lies partly beside the page.
    ASSERT_EQ(std::system(("gm convert -size 90x90 xc:white -monochrome " + Written("bits.tif")).c_str()), 0);
    Play("new 200,200\npen none\nfill cmyk(0,100,100,30)\nrectangle 0,0 200,200\nplace " +
         Written("bits.tif") + " -51,-51 149,149\ntool \"Directional Transparency\"\n" +
         "drag 147,50 1,50\nkey escape");
    Print("separation=Magenta");
    EXPECT_NEAR(int(Printed(145, 100) & 0xff), int(Printed(190, 100) & 0xff), 8);
}

// Rich black, plain black and what a gradient has between them all look black.
TEST_F(EpsfTest, InksThatLookAlikeAreKeptApartBelowWhatIsTransparent) {
    const auto expectInksBelow = [&](const std::string& ground) {
        Play("new 200,200\npen none\n" + ground + "\nselect none\nfill white\nrectangle 0,100 200,200");
        host->SetSelectionOpacity(8);
        Print("separation=Cyan");
        for (int x = 5; x < 200; x += 10)
            EXPECT_NEAR(int(Printed(x, 150) & 0xff), int(Printed(x, 50) & 0xff), 8) << ground << ", " << x;
    };
    expectInksBelow("fill cmyk(0,0,0,100)\nrectangle 0,0 200,200\nfill cmyk(60,40,40,100)\n"
                    "rectangle 40,0 80,200");
    expectInksBelow("rectangle 0,0 200,200\nmenu \"Gradient Fills\"\nanswer cmyk(60,40,40,100)\n"
                    "in Gradient Style=Directional 38=90; click 24 2,38; press 28\n"
                    "answer cmyk(0,0,100,50)\nin Gradient click 24 264,38; press 28; press Apply");
}

TEST_F(EpsfTest, WhatFadesOnPaperKeepsItsInks) {
    const std::string gradient =
        "rectangle 0,0 200,200\nmenu \"Gradient Fills\"\nanswer cmyk(100,70,0,40)\n"
        "in Gradient Style=Directional; click 24 2,38; press 28\n"
        "answer cmyk(100,0,70,40)\nin Gradient click 24 264,38; press 28; press Apply";
    const std::string group =
        "rectangle 0,0 200,200\nfill cmyk(100,70,0,40)\nselect none\ntext 20,20 Harbour\n"
        "fill cmyk(0,0,100,0)\nselect all\nmenu \"Object > Group\"";
    for (const std::string& faded : {gradient, group}) {
        Play("new 200,200\npen none\n" + faded);
        host->SetSelectionOpacity(128);
        Print("separation=Cyan");
        EXPECT_NEAR(int(Printed(150, 100) & 0xff), 127, 3) << faded;
    }
}

TEST_F(EpsfTest, APlacedFileFadesAndShowsThroughWhatIsTransparent) {
    Play("place " + Save(Flag()) + " 0,0\nselect all");
    host->SetSelectionOpacity(128);
    Play("select none\nplace " + Written("in.eps") + " 100,100 140,120\nanswer 180; press OK\nmenu Turn\n" +
         "select none\npen none\nfill white\nrectangle 90,90 200,110");
    host->SetSelectionOpacity(128);
    Print();
    EXPECT_EQ((std::vector{Printed(10, 10), Printed(30, 10)}), (std::vector<uint32_t>{0xff7f7f, 0x7f7fff}));
    EXPECT_EQ((std::vector{Printed(110, 105), Printed(130, 105)}),
              (std::vector<uint32_t>{0x8080ff, 0xff8080}));
    EXPECT_EQ((std::vector{Printed(110, 115), Printed(130, 115)}), (std::vector{kBlue, kRed}));
    Print("separation=Cyan");
    EXPECT_EQ((std::vector{Printed(110, 105), Printed(130, 105)}), (std::vector<uint32_t>{0x808080, kWhite}));
}

TEST_F(EpsfTest, ANamedInkIsOnItsPlateAlone) {
    Play("pen none\n rectangle 0,0 50,50\n fill ink(Harbour,#104080,40)\n rectangle 100,0 200,200\n"
         "menu \"Gradient Fills\"\n answer ink(Gold,yellow,100)\n"
         "in Gradient Style=Directional 38=90; click 24 2,38; press 28\n answer ink(Harbour,#104080,100)\n"
         "in Gradient click 24 264,38; press 28; press Apply\n save a.orvane\n open a.orvane");
    Print("separation=Harbour");
    EXPECT_EQ(Printed(25, 25), 0x999999u);
    EXPECT_GT(Printed(105, 100), 0xe0e0e0u);
    EXPECT_LT(Printed(195, 100), 0x202020u);
    Print("separation=Gold");
    EXPECT_EQ(Printed(25, 25), kWhite);
    EXPECT_LT(Printed(105, 100), 0x202020u);
    EXPECT_GT(Printed(195, 100), 0xe0e0e0u);
}

TEST_F(EpsfTest, LettersThatComeAgainAreWrittenOnce) {
    Play("text 10,10 Harbour\ntext 10,60 Harbour");
    Print();
    const size_t sizeOfTwo = Load("out.eps").size();
    Play("text 10,110 Harbour");
    Print();
    EXPECT_LT(Load("out.eps").size(), sizeOfTwo + 400);
    const size_t band = size_t(50) * 200 * 3;
    EXPECT_NE(printed.substr(0, band), std::string(band, '\xff'));
    EXPECT_EQ(printed.substr(0, band), printed.substr(band, band));
    EXPECT_EQ(printed.substr(0, band), printed.substr(2 * band, band));
}

TEST_F(EpsfTest, PlatesOfTheFileItselfArePrintedAsTheyAre) {
    std::string file =
        Flag("%%DocumentProcessColors: Cyan Black\n%%PlateFile: (Cyan) EPS #00000 00000\n") + '\n';
    const std::string plate = "%!PS\n0.2 setgray 100 200 20 20 rectfill\n";
    const auto putNumber = [&](size_t at, size_t number) {
        const std::string digits = std::to_string(number);
        file.replace(at - digits.size(), digits.size(), digits);
    };
    putNumber(file.find("#") + 6, file.size());
    putNumber(file.find("#") + 12, plate.size());
    for (const bool isLinked : {false, true}) {
        Play("new 200,200");
        isLinked ? Link(file + plate) : Play("place " + Save(file + plate));
        Print("separation=Cyan");
        EXPECT_EQ(Printed(10, 10), 0x333333u);
        EXPECT_EQ(Printed(30, 10), kWhite);
        Print();
        EXPECT_EQ(Printed(10, 10), kRed);
    }
}

TEST_F(EpsfTest, AReferencePrintsItsFileWithoutThePreviewAndCanBeEmbedded) {
    Link(WithPreview(Flag() + "\n", "no metafile", false));
    Print();
    EXPECT_EQ(Printed(10, 10), kRed);
    Play("context 20,10 \"Embed EPSF into Document\"\nundo");
    EXPECT_EQ(Record().type, kReferenceRecord);
    Play("redo");
    std::filesystem::remove(Written("in.eps"));
    Print();
    EXPECT_EQ(Printed(30, 10), kBlue);
}

TEST_F(EpsfTest, AReferenceTakesNothingAlongThatIsNotPostScript) {
    Link(Flag());
    Save("my private notes");
    Play("save out.eps\nselect all\nanswer OK\ncontext 20,10 \"Embed EPSF into Document\"");
    EXPECT_THAT(Load("out.eps"), Not(HasSubstr("private")));
    EXPECT_EQ(Record().type, kReferenceRecord);
}

TEST_F(EpsfTest, AReferenceIsLedToItsMovedFileAndConverted) {
    Link(Flag());
    std::filesystem::rename(Written("in.eps"), Written("moved.eps"));
    Play("answer OK\ncontext 20,10 \"Convert EPSF into Orvane Objects\"");
    Play("answer press 200; press OK\nanswer " + Written("moved.eps") + "\ncontext 20,10 \"EPSF Info\"");
    EXPECT_EQ(MakeReport().undo, "Undo Change EPSF File");
    Play("context 20,10 \"Convert EPSF into Orvane Objects\"\nselect none");
    EXPECT_EQ(MakeReport().undo, "Undo Convert EPSF");
    EXPECT_EQ(PixelAt(10, 10), kRed);
    Play("undo");
    EXPECT_EQ(Record().path, Written("moved.eps"));
}

TEST_F(EpsfTest, AConvertedReferenceStaysTurned) {
    Link(Flag());
    Play("answer 180; press OK\nmenu Turn\ncontext 20,10 \"Convert EPSF into Orvane Objects\"\nselect none");
    EXPECT_EQ(PixelAt(10, 10), kBlue);
    EXPECT_EQ(PixelAt(30, 10), kRed);
}

TEST_F(EpsfTest, AConvertedReferenceStaysHalfTransparent) {
    Link(Flag());
    host->SetSelectionOpacity(128);
    Play("context 20,10 \"Convert EPSF into Orvane Objects\"");
    ObjectTransparency transparency;
    host->GetObjectTransparency(Objects()[0], &transparency);
    EXPECT_EQ(transparency.opacity, 128);
}

TEST_F(EpsfTest, TheLinesOfAConvertedReferenceAreAsLargeAsTheRest) {
    const std::string line = "%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 100 100\n"
                             "20 setlinewidth 0 50 moveto 100 50 lineto stroke showpage\n";
    const FixedRect frame{0, 0, 20 << 16, 20 << 16};
    for (const bool isPlacedSmall : {true, false}) {
        Play("new 200,200\nplace " + Save(line) + " 0,0" + (isPlacedSmall ? " 20,20" : "") +
             " \"Place EPSF Reference\"=yes");
        if (!isPlacedSmall) host->FitObjectToRect(Objects()[0], &frame);
        Play("context 10,10 \"Convert EPSF into Orvane Objects\"\nselect none");
        EXPECT_EQ(PixelAt(10, 10), kBlack) << isPlacedSmall;
        EXPECT_EQ(PixelAt(10, 5), kWhite) << isPlacedSmall;
    }
}

TEST_F(EpsfTest, ADamagedRecordIsDrawnPrintedAndSwappedSafely) {
    Play("place " + Save(Flag("%%DocumentFonts: Helvetica\n%%+ Courier, Helvetica\n")));
    EXPECT_EQ(Record().fontCount, 2u);
    Record().fontCount = Record().colorCount = Record().previewOffset = Record().postScript = 0xfffffff0;
    Print();
    EXPECT_EQ(Printed(10, 10), kWhite);
    Play("save crossed.png");
    ObjectRef object = Objects()[0];
    host->SendObjectMessage(object, kMsgSwapObjectBytes, &object);
    host->SendObjectMessage(object, kMsgSwapObjectBytes, &object);
    EXPECT_EQ(Record().type, kEmbeddedRecord);
}
} // namespace
