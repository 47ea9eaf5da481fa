// The files are read by other people's programs: Ghostscript, hp2xx, and wpg2svg with rsvg-convert.
#include "Core/API/Drawing.h"
#include "Core/API/GradientSuite.h"
#include "Core/API/ObjectMessages.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tools/Modules.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Output/Export/Formats.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <array>
#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <numbers>
#include <sstream>
#include <sys/resource.h>

using testing::HasSubstr;
using testing::Not;

namespace {
constexpr uint32_t kWhite = 0xffffff, kRed = 0xff0000, kBlue = 0x0000ff;

// A page with a pixel for each point.
struct Sight {
    int width = 0, height = 0;
    std::string pixels;

    uint32_t At(int x, int y) const {
        const auto plane = [&](int n) {
            return uint32_t(uint8_t(pixels.at(size_t((y * width + x) * 3 + n))));
        };
        return plane(0) << 16 | plane(1) << 8 | plane(2);
    }
};

struct ExportTest : SceneTest {
    ExportTest() : SceneTest({"Export", "Extrude", "Gradient", "epsgate", "rasterio", "typesheet"}) {
        Play("new 400,300");
    }

    std::string Contents(const std::string& name) const {
        std::ostringstream bytes;
        bytes << std::ifstream(Written(name), std::ios::binary).rdbuf();
        return bytes.str();
    }

    std::string Saved(const std::string& name, const std::string& settings = "") {
        Play("save " + name + " " + settings);
        return Contents(name);
    }

    Sight Read(const std::string& extension, const std::string& settings = "") {
        Saved("a." + extension, settings);
        const std::string gs = "gs -q -dSAFER -sDEVICE=ppmraw -r72 -g400x300 -o a.ppm ";
        // rsvg-convert reads no BMP pictures any more, so they become PNG.
        const std::string svg =
            "wpg2svg a.wpg | perl -pe 's{bmp;base64,([^\"]*)}"
            "{\"png;base64,\" . `echo $1 | base64 -d | gm convert bmp:- png:- | base64 -w0`}ge'";
        // hp2xx moves the drawing by half of its widest pen.
        const std::string reader =
            extension == "ai" || extension == "eps" ? gs + "a." + extension
            : extension == "hgl"
                ? "hp2xx -q -m eps -t -x0 -y0 -f a.eps a.hgl && sed -i '/ translate$/d' a.eps && " + gs +
                      "a.eps"
                : svg + " | rsvg-convert -b white -w 400 -h 300 | gm convert - -depth 8 a.ppm";
        EXPECT_EQ(std::system(("cd " + Written("") + " && " + reader).c_str()), 0) << reader;
        std::istringstream file(Contents("a.ppm"));
        Sight sight;
        std::string line;
        std::getline(file, line);
        while (file.peek() == '#') std::getline(file, line);
        file >> sight.width >> sight.height >> line;
        file.get();
        sight.pixels.assign(std::istreambuf_iterator(file), {});
        return sight;
    }

    // Whatever is of one colour within two pixels all round in the view has that colour in the file.
    static void ExpectAreasOfThePage(const Sight& sight) {
        int wrong = 0;
        for (int y = 6; y < 294; y += 6)
            for (int x = 6; x < 394; x += 6) {
                const uint32_t wanted = PixelAt(x, y);
                const auto isSame = [&](int dx, int dy) { return PixelAt(x + dx, y + dy) == wanted; };
                if (sight.At(x, y) != wanted && isSame(-2, -2) && isSame(2, -2) && isSame(-2, 2) &&
                    isSame(2, 2) && ++wrong < 5)
                    ADD_FAILURE() << x << "," << y << std::hex << ": " << sight.At(x, y) << " for " << wanted;
            }
    }

    static void GiveDashes(const std::vector<int>& lengths, Fixed width = 2 * kFixedOne) {
        PenRecord pen{width, width, 0, 0, 0, 0, 0, 0};
        host->SetObjectLineStyle(Objects().back(), 1, &pen, sizeof pen);
        LineStyleDescription style;
        host->GetLineStyleDescription(host->GetObjectHeader(Objects().back())->lineStyle, &style);
        style.hasDash = 1;
        style.dash = {kFixedOne, int16_t(lengths.size()), 0, {}};
        for (size_t i = 0; i < lengths.size(); ++i) style.dash.lengths[i] = lengths[i] * kFixedOne;
        host->GetObjectHeader(Objects().back())->lineStyle = host->NewLineStyle(&style);
        host->DisposeLineStyleDescription(&style);
    }
};

TEST_F(ExportTest, AnIllustratorFileLeavesThePageThatItIsPlacedOn) {
    Play("new 40,40\n pen none\n fill red\n rectangle 0,0 40,40\n save own.ai");
    std::filesystem::rename(Written("own.ai"), Written("own.eps"));
    Play("new 400,300\n pen none\n fill blue\n rectangle 300,200 400,300\n place " + Written("own.eps"));
    const Sight sight = Read("eps");
    EXPECT_EQ(sight.At(20, 20), kRed);
    EXPECT_EQ(sight.At(350, 250), kBlue);
}

TEST_F(ExportTest, DashesHaveNoSpikeWhereAShapeCloses) {
    Play("fill none\n polygon 150,100 340,30 340,170 150,100");
    GiveDashes({18, 6}, 20 * kFixedOne);
    for (const char* format : {"eps", "ai"}) EXPECT_EQ(Read(format).At(130, 100), kWhite) << format;
}

struct ReadersTest : ExportTest, testing::WithParamInterface<const char*> {};
INSTANTIATE_TEST_SUITE_P(Formats, ReadersTest, testing::Values("ai", "hgl", "wpg"));

TEST_P(ReadersTest, ShapesHolesAndTurnedObjectsLieWhereTheHostHasThem) {
    Play("pen none\n oval 20.4,20.4 160,140\n fill red\n oval 60,60 120,100\n select all\n"
         "menu \"Combine Paths\"\n rectangle 220,50 360,90\n fill blue\n answer 30; press OK\n menu Turn\n"
         "oval 30,180 110,260\n fill #00ff00\n pen blue 8\n"
         "polygon 150,280 200,180 250,280\n fill none\n curve 270,280 320,190 380,270\n pen red 9\n select "
         "none");
    const Sight sight = Read(GetParam());
    ASSERT_EQ(sight.At(90, 80), kWhite) << "the hole";
    ExpectAreasOfThePage(sight);
}

TEST_P(ReadersTest, AGradientKeepsItsColoursAndItsShape) {
    Play("pen none\n oval 50,50 350,250\n menu \"Gradient Fills\"\n answer blue\n"
         "in Gradient Style=Directional; click 24 2,38; press 28\n answer red\n"
         "in Gradient click 24 264,38; press 28; press Apply\n select none");
    const Sight sight = Read(GetParam());
    EXPECT_EQ(sight.At(60, 60), kWhite);
    for (const int y : {60, 150, 240})
        for (const int shift : {0, 16})
            EXPECT_NEAR(sight.At(200, y) >> shift & 0xff, PixelAt(200, y) >> shift & 0xff, 24) << y;
}

TEST_P(ReadersTest, DashesHaveGaps) {
    Play("line 20,100 380,100\n pen red 2");
    GiveDashes({6, 6});
    const Sight sight = Read(GetParam());
    int gaps = 0;
    for (int x = 20; x < 380; ++x) gaps += sight.At(x, 99) == kWhite && sight.At(x, 100) == kWhite;
    EXPECT_NEAR(gaps, 160, 50);
}

TEST_P(ReadersTest, TurnedTextStaysInItsPlace) {
    Play("pen none\n fill none\n text 100,150 \"MMMM (caf\u00e9) MMMM\"\n answer 90; press OK\n menu Turn");
    const SceneBounds bounds = BoundsOf(Objects()[0]);
    const Sight sight = Read(GetParam());
    int top = 300, bottom = 0, left = 400, right = 0;
    for (int y = 0; y < 300; ++y)
        for (int x = 0; x < 400; ++x)
            if (sight.At(x, y) != kWhite) {
                top = std::min(top, y), bottom = std::max(bottom, y);
                left = std::min(left, x), right = std::max(right, x);
            }
    EXPECT_NEAR(top, bounds.top, 5);
    EXPECT_NEAR(bottom, bounds.bottom, 5);
    EXPECT_NEAR(left, bounds.left, 5);
    EXPECT_NEAR(right, bounds.right, 5);
}

// All lines but the last end at the same place, and a line under them has no gaps.
TEST_P(ReadersTest, JustifiedLinesStayEven) {
    Play("tool TEXT\n drag 50,50 250,70\n type \"The keepers recorded every passing vessel, the temperature "
         "of "
         "the water and the direction of the wind in winter\"\n menu \"Select All\"\n menu \"Align > "
         "Justified\"\n"
         "menu \"Style > Underline\"\n key escape\n select none");
    const auto endsOf = [](const auto& isInk) {
        std::vector<int> ends;
        for (int y = 50, above = 0; y < 140; ++y) {
            int count = 0, last = 0;
            for (int x = 50; x < 260; ++x)
                if (isInk(x, y)) ++count, last = x;
            if (count > 180 && above <= 180) ends.push_back(last); // the line under the letters
            above = count;
        }
        return ends;
    };
    const Sight sight = Read(GetParam());
    const std::vector<int> wanted = endsOf([](int x, int y) { return PixelAt(x, y) != kWhite; });
    ASSERT_GE(wanted.size(), 3u);
    EXPECT_THAT(endsOf([&](int x, int y) { return sight.At(x, y) != kWhite; }),
                testing::Pointwise(testing::DoubleNear(2), wanted));
}

TEST_P(ReadersTest, StruckAndUnderlinedLettersHaveTheirLine) {
    for (const std::string style : {"Strikethrough", "Underline"}) {
        Play("new 400,300\n menu \"Text > Type\"\n text 50,100 \"H    H\"\n"
             "in Type tab Character; Size=60; press Apply\n menu \"Style > " +
             style + "\"\n select none");
        const auto lineBetweenLetters = [](const auto& isInk) {
            for (int y = 100; y < 200; ++y)
                if (isInk(125, y)) return y;
            return 0;
        };
        const int wanted = lineBetweenLetters([](int x, int y) { return PixelAt(x, y) != kWhite; });
        ASSERT_GT(wanted, 0);
        const Sight sight = Read(GetParam());
        EXPECT_NEAR(lineBetweenLetters([&](int x, int y) { return sight.At(x, y) != kWhite; }), wanted, 1)
            << style;
    }
}

TEST_P(ReadersTest, TextsAndPicturesKeepToTheirClip) {
    Play("new 160,100\n fill red\n pen none\n rectangle 0,0 160,100\n save p.png resolution=72\n"
         "new 400,300\n text 20,100 HHHHHHHHHHHHHHHHHHHHHHHH\n select none\n fill none\n pen none\n"
         "rectangle 60,60 120,140\n select all\n menu \"Clip with Path\"\n select none\n place " +
         Written("p.png") +
         " 220,100\n select none\n oval 260,110 340,190\n select 225,105 300,110\n"
         "menu \"Clip with Path\"\n select none");
    const auto isInk = [](const Sight& sight, int left, int right) {
        for (int y = 80; y < 110; ++y)
            for (int x = left; x < right; ++x)
                if (sight.At(x, y) != kWhite) return true;
        return false;
    };
    const Sight sight = Read(GetParam());
    EXPECT_TRUE(isInk(sight, 62, 118));
    EXPECT_FALSE(isInk(sight, 0, 58));
    EXPECT_FALSE(isInk(sight, 122, 210));
    if (GetParam() == std::string("hgl")) return; // without pictures
    for (const int y : {115, 150, 185}) EXPECT_EQ(sight.At(300, y), kRed) << y;
    for (const int x : {240, 266, 334, 360}) EXPECT_EQ(sight.At(x, 116), kWhite) << x;
}

// A photograph, words and a frame, and what follows them in the outer clip.
TEST_P(ReadersTest, WhatLiesInTwoClipsIsCutToBoth) {
    Play("new 160,100\n fill red\n pen none\n rectangle 0,0 160,100\n save p.png resolution=72\n"
         "new 400,300\n fill none\n pen blue 2\n rectangle 200,60 320,140\n select none\n pen none\n"
         "rectangle 200,60 320,140\n select all\n menu \"Clip with Path\"\n select none\n place " +
         Written("p.png") +
         " 20,20\n select none\n oval 60,30 160,110\n select 25,25 110,30\n menu \"Clip with Path\"\n"
         "select none\n text 20,200 HHHHHHHHHHHHHHHHHHHHHHHH\n select none\n rectangle 60,180 120,240\n"
         "select 25,208 90,180\n menu \"Clip with Path\"\n select none\n fill blue\n"
         "rectangle 200,200 380,260\n select none\n fill none\n rectangle 80,40 340,250\n select all\n"
         "menu \"Clip with Path\"\n select none");
    const Sight sight = Read(GetParam());
    const auto hasInk = [&](int left, int top, int right, int bottom) {
        for (int y = top; y < bottom; ++y)
            for (int x = left; x < right; ++x)
                if (sight.At(x, y) != kWhite) return true;
        return false;
    };
    EXPECT_TRUE(hasInk(82, 190, 118, 220)) << "words";
    EXPECT_FALSE(hasInk(0, 0, 78, 300)) << "beyond the outer clip";
    EXPECT_FALSE(hasInk(122, 190, 198, 220)) << "beyond the words' own";
    for (const auto& [left, top, right, bottom] :
         {std::array{195, 90, 205, 100}, {315, 90, 325, 100}, {250, 55, 260, 65}, {250, 135, 260, 145}})
        EXPECT_TRUE(hasInk(left, top, right, bottom)) << "a side of the frame at " << left << ',' << top;
    EXPECT_EQ(sight.At(300, 230), kBlue);
    EXPECT_EQ(sight.At(360, 230), kWhite);
    if (GetParam() == std::string("hgl")) return; // without pictures
    EXPECT_EQ(sight.At(110, 70), kRed);
    EXPECT_EQ(sight.At(155, 45), kWhite);
}

// Signs come in another font, and tightened letters stand closer than those of the readers do.
TEST_P(ReadersTest, LinesEndWhereTheyDoOnThePage) {
    Play("text 20,20 \"\u2205 40 \u2220 30\u00b0 x \u2208 A \u21d2 5 \u2212 7 |\"\n"
         "text 20,60 \"Kerning tightened by one point |\"\n menu \"Text > Type\"\n"
         "in Type tab Character; Kerning=Tighten Amount=1; press Apply\n select none");
    const Sight sight = Read(GetParam());
    const auto endOf = [](int top, const auto& isInk) {
        int end = 0;
        for (int y = top; y < top + 20; ++y)
            for (int x = 0; x < 400; ++x)
                if (isInk(x, y)) end = std::max(end, x);
        return end;
    };
    for (const int top : {20, 60})
        EXPECT_NEAR(endOf(top, [&](int x, int y) { return sight.At(x, y) != kWhite; }),
                    endOf(top, [](int x, int y) { return PixelAt(x, y) != kWhite; }), 4)
            << top;
}

TEST_F(ExportTest, ShapesKeepToClipsWithinOthers) {
    Play("new 400,300\n pen none\n fill red\n rectangle 50,50 350,250\n oval 100,50 200,250\n select all\n"
         "menu \"Clip with Path\"\n select none\n rectangle 50,100 350,200\n select all\n"
         "menu \"Clip with Path\"\n select none\n fill blue\n rectangle 250,120 300,180\n select none");
    for (const char* extension : {"ai", "wpg"}) {
        const Sight sight = Read(extension);
        EXPECT_EQ(sight.At(150, 150), kRed) << extension;
        EXPECT_EQ(sight.At(275, 150), kBlue) << extension;
        for (const auto& [x, y] : {std::pair{75, 150}, {225, 150}, {150, 80}, {150, 220}})
            EXPECT_EQ(sight.At(x, y), kWhite) << extension << x << ',' << y;
    }
}

TEST_F(ExportTest, WideLinesAreCutByClipsWithinOthers) {
    Play("new 400,300\n pen black 20\n rectangle 100,80 300,220\n select none\n pen none\n"
         "rectangle 100,80 300,220\n select all\n menu \"Clip with Path\"\n select none\n"
         "rectangle 50,50 350,250\n select all\n menu \"Clip with Path\"\n select none");
    for (const auto& [extension, settings] :
         {std::pair{"ai", "replace=yes"}, {"ai", "5.5=yes replace=yes"}, {"wpg", ""}, {"hgl", ""}}) {
        const Sight sight = Read(extension, settings);
        for (const auto& [x, y, outwardX, outwardY] :
             {std::array{105, 150, -1, 0}, {295, 150, 1, 0}, {200, 85, 0, -1}, {200, 215, 0, 1}}) {
            EXPECT_NE(sight.At(x, y), kWhite) << extension << settings << x << ',' << y;
            EXPECT_EQ(sight.At(x + 10 * outwardX, y + 10 * outwardY), kWhite)
                << extension << settings << x << ',' << y;
        }
    }
}

// Such texts become shapes, and so none of their letters a question mark.
TEST_F(ExportTest, EachFormatWritesTheLettersThatItHas) {
    const struct {
        const char *text, *file, *written;
    } cases[] = {{"Gr\u00f6\u00dfe", "a.hgl",
                  "LBGr\xce\xde"
                  "e\x03"},
                 {"\u201cQuay\u201d \u2013 5 \u20ac", "a.hgl", ";PM0;"},
                 {"Quay", "a.igs", "4HQuay"},
                 {"Gr\u00f6\u00dfe", "a.igs", "126,"},
                 {"\u201cQuay\u201d 5 \u20ac", "a.ai", "(\\223Quay\\224 5 \\200) Tx"},
                 {"\u0141\u00f3d\u017a", "a.ai", "f\n"}};
    for (const auto& [text, file, written] : cases) {
        Play(std::string("new 400,300\n text 20,50 \"") + text + "\"\n select none");
        EXPECT_THAT(Saved(file), testing::AllOf(HasSubstr(written), Not(HasSubstr("?")))) << text << file;
    }
}

// Tight letters make no holes in each other, and plotters fill nothing between turned ones.
TEST_F(ExportTest, LettersThatBecomeShapesAreFilledAsOnThePage) {
    Play("text 60,150 \"\u0141\u00d3D\u0179\"\n answer 25; press OK\n menu Turn\n menu \"Text > Type\"");
    const std::string plotted = Saved("a.hgl");
    int islands = 0;
    for (size_t at = 0; (at = plotted.find("FP;", at)) != std::string::npos; ++at) ++islands;
    EXPECT_EQ(islands, 6) << "two have an accent";
    Play("in Type tab Character; Size=110; Kerning=Tighten Amount=25; press Apply\n select none");
    for (const char* extension : {"ai", "wpg"}) ExpectAreasOfThePage(Read(extension));
}

TEST_F(ExportTest, OutlinedLettersAreWhiteWithALine) {
    std::string scene =
        "pen none\n rectangle 0,0 400,300\n fill blue\n text 50,200 I\n menu \"Style > Outline\"\n"
        "fill red\n";
    for (int i = 0; i < 40; ++i) scene += "menu \"Size > Larger\"\n";
    Play(scene + "select none");
    for (const char* extension : {"ai", "wpg"}) {
        const Sight sight = Read(extension);
        std::string colours; // along a line through the letter
        for (int x = 0; x < 400; ++x) {
            const uint32_t colour = sight.At(x, 235);
            const char name = colour == kBlue ? 'b' : colour == kWhite ? 'w' : 'r';
            if (colours.empty() || colours.back() != name) colours += name;
        }
        EXPECT_EQ(colours, "brwrb") << extension;
    }
}

// By any other name it would be Courier for everybody who reads the file, us too.
TEST_F(ExportTest, AFontGoesByItsPostScriptName) {
    constexpr const char* kFonts[][3] = {{"C059", "Plain", "/C059-Roman "},
                                         {"Z003", "Plain", "/Z003-MediumItalic "},
                                         {"Liberation Serif", "Bold", "/LiberationSerif-Bold "},
                                         {"Liberation Mono", "Italic", "/LiberationMono-Italic "},
                                         {"Arial Narrow", "Plain", "/ArialNarrow "}};
    for (const auto& [font, style, written] : kFonts) {
        Play(std::string("new 400,300\n text 20,50 Quay\n menu \"Text > Font > ") + font +
             "\"\n menu \"Text > Style > " + style + "\"\n select none");
        EXPECT_THAT(Saved("a.ai"), HasSubstr(written));
    }
}

TEST_F(ExportTest, LettersFollowAMatrixThatIsMoreThanATurn) {
    Play("pen none\n fill none\n text 100,100 H");
    const struct {
        Fixed across, skew, down;
        const char *axes, *size;
    } cases[] = {{kFixedOne, -kFixedOne, kFixedOne, "To\n1 0 0.7071 0.7071 ", " 16.9706 Tf\n70.7107 Tz"},
                 {-kFixedOne, 0, kFixedOne, "To\n-1 0 0 1 ", " 12 Tf\n100 Tz"},
                 {3 * kFixedOne, 0, 2 * kFixedOne, "To\n1 0 0 1 ", " 24 Tf\n150 Tz"}};
    for (const auto& each : cases) {
        Matrix matrix;
        host->SetIdentityMatrix(&matrix);
        matrix.m[0] = each.across, matrix.m[3] = each.skew, matrix.m[4] = each.down;
        matrix.m[6] = each.across > kFixedOne ? 0 : 250 * kFixedOne; // so that it stays on the page
        host->SetObjectMatrix(Objects()[0], &matrix);
        EXPECT_THAT(Saved("a.ai"), testing::AllOf(HasSubstr(each.axes), HasSubstr(each.size)));
    }
}

TEST_F(ExportTest, PicturesKeepTheirPlaceAndColoursAtEachResolution) {
    Play("new 61,40\n pen none\n rectangle 0,0 61,20\n fill red\n rectangle 0,20 30,40\n fill blue\n"
         "save p.png resolution=72\n new 400,300\n place " +
         Written("p.png") + " 100,100");
    for (const auto& [extension, settings] :
         {std::pair{"ai", ""}, {"ai", "\"Resolution (DPI)\"=600"}, {"wpg", ""}}) {
        const Sight sight = Read(extension, settings);
        EXPECT_EQ(sight.At(155, 105), kRed) << extension << settings;
        EXPECT_EQ(sight.At(105, 135), kBlue) << extension << settings;
        EXPECT_EQ(sight.At(165, 105), kWhite) << extension << settings;
    }
}

TEST_F(ExportTest, PicturesKeepTheirPixelsUnlessTheScreensResolutionIsChosen) {
    Play("new 72,72\n pen none\n rectangle 0,0 72,72\n fill red\n save p.png resolution=150\n new 400,300\n "
         "place " +
         Written("p.png") + " 100,100");
    EXPECT_THAT(Saved("a.ai"), HasSubstr(" 150 150 8 3 "));
    EXPECT_THAT(Saved("b.ai", "\"Resolution (DPI)\"=72"), HasSubstr(" 72 72 8 3 "));
}

TEST_F(ExportTest, PlacesAndWidthsKeepTheirFractions) {
    Play("line 10.62,10.41 100.25,10.41\n pen red 0.5\n oval 50.25,60.5 61.5,71.75\n pen red 1.9");
    EXPECT_THAT(Saved("a.ai"), testing::AllOf(HasSubstr(" 0.5 w [] 0 d\n10.62 289.59 m\n100.25 289.59 L"),
                                              HasSubstr(" 1.9 w ")));
    EXPECT_THAT(Saved("a.igs"), HasSubstr("110,3.7465,102.1609,0.,35.366,102.1609,0.;"));
    Saved("a.wpg");
    ASSERT_EQ(std::system(("wpg2svg " + Written("a.wpg") + " > " + Written("a.svg")).c_str()), 0);
    EXPECT_THAT(Contents("a.svg"), testing::AllOf(HasSubstr("x1=\"10.62"), HasSubstr("stroke-width: 0.4999"),
                                                  HasSubstr("stroke-width: 1.899")));
}

TEST_F(ExportTest, DashesKeepTheirLengths) {
    Play("line 10,30 100,30");
    const std::pair<std::vector<int>, const char*> cases[] = {
        {{3, 3}, " 2 w [3 3 ]"},
        {{9, 2, 1, 2}, "[9 2 1 2 ]"},
        {{1, 2, 3, 4, 5, 6, 7, 8}, "[1 2 3 4 5 6 7 8 ] 0 d\n10 270 m\n100 270 L\nS"}};
    for (const auto& [lengths, written] : cases) {
        GiveDashes(lengths);
        EXPECT_THAT(Saved("a.ai"), HasSubstr(written));
    }
}

TEST_F(ExportTest, TheDialogChoosesVersionAndTransparency) {
    Play("pen none\n rectangle 50,50 350,250\n fill red\n tool \"Directional Transparency\"\n drag 60,150 "
         "340,150\n key escape");
    EXPECT_THAT(Saved("a.ai"), HasSubstr("%AI5_BeginRaster"));
    EXPECT_THAT(Saved("a.ai", "\"ignore transparency\"=yes"),
                testing::AllOf(Not(HasSubstr("%AI5_BeginRaster")), HasSubstr("1 0 0 Xa\n")));
    EXPECT_THAT(Saved("a.ai", "\"ignore transparency\"=yes 6=yes"),
                testing::AllOf(HasSubstr("FileFormat 2.0"), HasSubstr("0 1 1 0 k\n")));
}

TEST_F(ExportTest, WhatIsTransparentIsOpaqueWhereAFormatOrTheUserWantsItSo) {
    Play("pen none\n fill red\n oval 200,20 300,120\n select none\n place Samples/lake.jpg 10,10 190,190");
    const std::string whole = Saved("a.ai");
    const void* table;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Object Transparency Suite", 1, &table), kNoError);
    for (const ObjectRef object : Objects())
        static_cast<const ObjectTransparencySuite*>(table)->SetObjectOpacity(object, 100);
    EXPECT_NE(Saved("a.ai"), whole);
    EXPECT_EQ(Saved("a.ai", "\"ignore transparency\"=yes"), whole);
    Play("select 250,70");
    EXPECT_THAT(Saved("a.hgl", "scope=selection"), HasSubstr("PD"));
}

TEST_F(ExportTest, ThePreviewLeavesThePostScriptWhole) {
    Play("rectangle 50,50 350,250\n fill red");
    EXPECT_EQ(Read("ai", "Preview=PC").At(200, 150), kRed);
    const std::string file = Contents("a.ai");
    uint32_t header[7];
    std::memcpy(header, file.data(), sizeof header);
    EXPECT_THAT(header, testing::ElementsAre(0xC6D3D0C5, 32, header[5] - 32, 0, 0, header[5],
                                             file.size() - header[5]));
    EXPECT_THAT(file.substr(32, header[2]),
                testing::AllOf(testing::StartsWith("%!PS-Adobe"), testing::EndsWith("%%EOF\n")));
    EXPECT_EQ(file.substr(header[5], 3), "II*");
}

TEST_F(ExportTest, ThePreviewShowsWhatTheFileHas) {
    Play("pen none\n fill red\n oval 0,0 100,100\n fill blue\n rectangle 200,0 300,100\n"
         "rectangle 300,0 400,100");
    host->SetObjectFlags(Objects().back(), kObjectNotPrinted);
    Play("select 50,50 350,50");
    const std::string file = Saved("a.ai", "scope=selection Preview=PC");
    uint32_t start;
    std::memcpy(&start, &file[20], sizeof start);
    const auto at = [&](size_t x, size_t y) { // its pixels begin after eight bytes
        const auto* const rgb = reinterpret_cast<const uint8_t*>(&file.at(start + 8 + (y * 400 + x) * 3));
        return uint32_t(rgb[0]) << 16 | uint32_t(rgb[1]) << 8 | rgb[2];
    };
    EXPECT_EQ(at(50, 50), kRed);
    EXPECT_EQ(at(250, 50), kWhite);
    EXPECT_EQ(at(350, 50), kWhite) << "not printed";
    bool isSmooth = false;
    for (size_t x = 0; x < 50; ++x) isSmooth |= at(x, 20) != kRed && at(x, 20) != kWhite;
    EXPECT_TRUE(isSmooth);
}

TEST_F(ExportTest, NothingWrapsRoundOnTheLargestPage) {
    Play("new 30000,30000\n line 100,100 29900,29900");
    EXPECT_THAT(Saved("a.ai"), HasSubstr("100 29900 m\n29900 100 L"));
    EXPECT_THAT(Saved("a.hgl"), HasSubstr("PU1411,421922;PD421922,1411;"));
    EXPECT_THAT(Saved("a.wpg"), HasSubstr(std::string("\x8e\x63\x01\x00\x1c\x47\x9f\x01", 8)));
}

TEST_F(ExportTest, APageMayBeSmallerThanAPoint) {
    const std::string picture = Written("one.tif");
    ASSERT_EQ(
        std::system(
            ("gm convert -size 1x1 xc:red -density 144 -units PixelsPerInch '" + picture + "'").c_str()),
        0);
    Play("open " + picture);
    EXPECT_THAT(Saved("a.ai"), HasSubstr("%%BoundingBox: 0 0 0.5 0.5\n"));
    EXPECT_TRUE(ShownAlerts().empty());
}

TEST_F(ExportTest, TheFileKnowsItsName) {
    EXPECT_THAT(Saved("Gr\u00f6\u00dfe.ai"), HasSubstr("%%Title: (Gr\\366\\337e.ai)\n"));
    EXPECT_THAT(Saved("Gr\u00f6\u00dfe.igs"), HasSubstr("9HGr??e.igs,"));
}

TEST_F(ExportTest, IgesLinesAreNumberedAndPointAtEachOther) {
    Play("line 0,300 72,156\n curve 10,10 50,80 90,10\n text 10,200 \"" + std::string(70, 'x') + "\"");
    std::istringstream file(Saved("a.igs"));
    std::map<char, std::vector<std::string>> sections;
    for (std::string line; std::getline(file, line);) {
        ASSERT_EQ(line.size(), 80u) << line;
        sections[line[72]].push_back(line);
        EXPECT_EQ(std::stoul(line.substr(73)), sections[line[72]].size());
    }
    for (size_t i = 0; i < sections['D'].size(); i += 2) {
        const std::string &entry = sections['D'][i],
                          &values = sections['P'].at(std::stoul(entry.substr(8, 8)) - 1);
        EXPECT_EQ(std::stoi(values), std::stoi(entry.substr(0, 8)));
        EXPECT_EQ(std::stoul(values.substr(64, 8)), i + 1);
    }
    EXPECT_THAT(file.str(), HasSubstr("110,0.,0.,0.,25.4,50.8,0.;"));
}

// Also where the stroke's pieces lie over each other.
TEST_F(ExportTest, AnOutlineWithAGradientHasNoHoles) {
    Play("rectangle 40,40 240,260\n fill none\n pen black 20\n menu \"Palettes Give Pens\"\n"
         "menu \"Gradient Fills\"\n in Gradient Style=Directional; press Apply");
    for (const char* extension : {"eps", "ai"}) {
        const Sight sight = Read(extension);
        for (const int x : {34, 46, 234, 246})
            for (const int y : {34, 46, 254, 266})
                EXPECT_NE(sight.At(x, y), kWhite) << extension << x << ',' << y;
        EXPECT_EQ(sight.At(140, 150), kWhite) << extension;
    }
    Play("curve 280,30 390,250 390,30 280,250\n fill none\n in Gradient press Apply\n select none");
    const auto inked = [](const auto& at) {
        int count = 0;
        for (int y = 20; y < 260; ++y)
            for (int x = 270; x < 400; ++x) count += at(x, y) != kWhite;
        return count;
    };
    const int wanted = inked(PixelAt);
    for (const char* extension : {"ai", "wpg"}) {
        const Sight sight = Read(extension);
        EXPECT_NEAR(inked([&](int x, int y) { return sight.At(x, y); }), wanted, wanted / 20) << extension;
    }
    const std::string plotted = Saved("a.igs");
    EXPECT_EQ(plotted.find("106,", plotted.find("106,") + 1), std::string::npos)
        << "one outline, not its bands";
}

TEST_F(ExportTest, NoPaperShowsBetweenTheFacesOfASolid) {
    Play("pen none\n fill #008060\n polygon 200,50 120,50 150,150 120,250 200,250 200,50\n menu Extrude\n"
         "in Extrude More=yes\n in Extrude Style=Circular \"# of Steps\"=48; press Apply\n key return\n key "
         "escape");
    const auto palest = [&](const std::string& extension) {
        Saved("a." + extension);
        const std::string gs = "gs -q -dSAFER -dGraphicsAlphaBits=4 -sDEVICE=pgmraw -r72 -g400x300 -o ";
        EXPECT_EQ(std::system((gs + Written("a.pgm") + " " + Written("a." + extension)).c_str()), 0);
        const std::string pixels = Contents("a.pgm");
        int most = 0;
        for (int y = 70; y < 145; ++y)
            for (int x = 150; x < 250; ++x)
                most = std::max<int>(most, uint8_t(pixels.at(pixels.size() - size_t((300 - y) * 400 - x))));
        return most;
    };
    EXPECT_LT(palest("eps"), 90);
    EXPECT_LT(palest("ai"), 90);
}

TEST_F(ExportTest, APlotterChangesPensForColours) {
    Play("line 10,10 90,10\n pen red 1\n line 10,20 90,20\n pen blue 1\n line 10,30 90,30\n pen red 1");
    EXPECT_THAT(Saved("a.plt"), testing::AllOf(HasSubstr("PC1,255,0,0;SP1;"), HasSubstr("PC2,0,0,255;SP2;"),
                                               testing::ContainsRegex("SP2;(.|\n)*\nSP1;PW")));
}

TEST_F(ExportTest, APhotographInWpgHasColoursOfItsOwn) {
    const std::string picture = Written("p.png");
    ASSERT_EQ(std::system(("gm convert -size 100x75 gradient:#204060-#c0a080 '" + picture + "'").c_str()), 0);
    Play("place " + picture + " 0,0 100,75\n select none");
    const Sight sight = Read("wpg");
    for (int y = 5; y < 70; y += 6)
        for (const int light : {0, 8, 16})
            EXPECT_NEAR(int(sight.At(50, y) >> light & 0xFF), int(PixelAt(50, y) >> light & 0xFF), 12) << y;
}

// hp2xx draws all that a pen drew in the last colour that it was given.
TEST_F(ExportTest, GradientsLeavePensForOtherColours) {
    Play("pen none\n rectangle 10,10 390,100\n menu \"Gradient Fills\"\n answer blue\n"
         "in Gradient Style=Directional; click 24 2,38; press 28\n answer red\n"
         "in Gradient click 24 264,38; press 28; press Apply\n rectangle 10,110 390,200\n answer yellow\n"
         "in Gradient click 24 2,38; press 28; press Apply\n rectangle 10,210 190,290\n fill red\n"
         "rectangle 210,210 390,290\n fill blue\n select none");
    const Sight sight = Read("hgl");
    constexpr uint32_t kRoughly = 0xE0E0E0; // much like colours share a pen
    EXPECT_EQ(sight.At(100, 250) & kRoughly, kRed & kRoughly);
    EXPECT_EQ(sight.At(300, 250) & kRoughly, kBlue & kRoughly);
}

// hp2xx is easily confused by upright edges, by what lies off the sheet, and by outlines that run back.
TEST_F(ExportTest, APlottedShapeIsFilledWholly) {
    constexpr PathPoint kCross[] = {{16, 0},  {24, 0},  {24, 16}, {40, 16}, {40, 24}, {24, 24}, {24, 40},
                                    {16, 40}, {16, 24}, {0, 24},  {0, 16},  {16, 16}, {16, 0}};
    Play("pen none\n fill blue\n polygon -50,250 150,200 450,250 420,330 -40,330 -50,250\n fill red\n"
         "polygon 300,20 380,20 380,100 340,100 380,100 380,180 300,180 300,20");
    for (int i = 0; i < 6; ++i) {
        std::string cross = "polygon";
        for (const PathPoint corner : kCross)
            cross += " " + std::to_string(20 + 45.3 * i + corner.x) + "," + std::to_string(50 + corner.y);
        Play(cross);
    }
    Play("select none");
    const Sight sight = Read("hgl");
    for (const int y : {240, 260, 290}) EXPECT_EQ(sight.At(200, y), kBlue) << y;
    for (const int y : {60, 140}) EXPECT_EQ(sight.At(340, y), kRed) << y;
    for (int i = 0; i < 6; ++i)
        for (const int y : {57, 70, 83}) EXPECT_EQ(sight.At(int(40 + 45.3 * i), y), kRed) << i << ',' << y;
}

// Where its bands are thinner than a pixel.
TEST_F(ExportTest, ASmallGradientHasNoStripes) {
    Play("pen none\n rectangle 0,0 40,40\n menu \"Gradient Fills\"\n answer black\n"
         "in Gradient Style=Directional 38=180; click 24 2,38; press 28\n answer white\n"
         "in Gradient click 24 264,38; press 28; press Apply\n save a.ai");
    const std::string read = "gs -q -dSAFER -sDEVICE=pdfwrite -o a.pdf a.ai && "
                             "pdftoppm -gray -r 144 -x 40 -y 0 -W 1 -H 80 a.pdf > a.pgm";
    ASSERT_EQ(std::system(("cd " + Written("") + " && " + read).c_str()), 0);
    const std::string pixels = Contents("a.pgm");
    ASSERT_GT(pixels.size(), 80u);
    EXPECT_TRUE(std::is_sorted(pixels.end() - 80, pixels.end(),
                               [](uint8_t one, uint8_t other) { return one < other; }));
}

// It comes in many bands, which are cut to the letters one by one.
TEST_F(ExportTest, AGradientMakesWordsNoBolder) {
    Play("text 20,20 Harbour\n menu \"Text > Type\"\n in Type tab Character; Size=24; press Apply\n"
         "menu \"Gradient Fills\"\n answer black\n in Gradient Style=Directional; click 24 2,38; press 28\n"
         "answer #100000\n in Gradient click 24 264,38; press 28; press Apply\n select none\n"
         "text 20,170 Harbour\n in Type tab Character; Size=24; press Apply\n fill black\n select none");
    const Sight sight = Read("wpg");
    const auto inkBelow = [&](int top) {
        int ink = 0;
        for (int y = top; y < top + 150; ++y)
            for (int x = 0; x < sight.width; ++x) ink += int(255 - (sight.At(x, y) & 255));
        return ink;
    };
    const double plain = inkBelow(150);
    EXPECT_GT(plain, 0);
    EXPECT_NEAR(inkBelow(0) / plain, 1, 0.25);
}

TEST_F(ExportTest, AClipHasAThinEdgeHoweverManyShapesItCuts) {
    std::string scene = "pen none\n fill black\n";
    for (int i = 0; i < 20; ++i) scene += "rectangle 0,0 400,300\n";
    for (int i = 0; i < 100; ++i) {
        const int x = i % 10 * 10 + 150, y = i / 10 * 10 + 100;
        scene += "rectangle " + std::to_string(x) + ',' + std::to_string(y) + ' ' + std::to_string(x + 5) +
                 ',' + std::to_string(y + 5) + '\n';
    }
    Play(scene + "select all\n menu Group\n oval 100,50 300,250\n select all\n menu \"Clip with Path\"\n"
                 "select none");
    double ink = 0;
    for (const char level : Read("wpg").pixels) ink += (255 - uint8_t(level)) / 255.0 / 3;
    EXPECT_NEAR(ink, std::numbers::pi * 100 * 100, 180);
}

TEST_F(ExportTest, AFadedObjectIsWrittenAloneWithoutThePageBelowIt) {
    Play("pen none\n fill blue\n rectangle 0,0 400,300\n select none\n fill red\n rectangle 100,100 300,200\n"
         "tool \"Directional Transparency\"\n drag 110,150 290,150\n key escape\n tool Arrow");
    for (const char* format : {"ai", "eps", "wpg"}) {
        const Sight sight = Read(format, "scope=selection");
        EXPECT_EQ(sight.At(50, 50), kWhite) << format;
        EXPECT_EQ(sight.At(104, 150), kWhite) << format;
        EXPECT_NEAR(sight.At(200, 150) & 0xff, 127, 12) << format;
        EXPECT_NEAR(sight.At(296, 150) & 0xff, 0, 12) << format;
    }
}

TEST_F(ExportTest, WithoutPicturesATransparentObjectIsOpaque) {
    Play("pen none\n fill blue\n rectangle 0,0 50,50\n tool \"Radial Transparency\"\n drag 25,25 45,25\n key "
         "escape");
    EXPECT_THAT(Saved("a.hgl"), HasSubstr("0,0,255"));
    EXPECT_TRUE(ShownAlerts().empty());
}

TEST_F(ExportTest, WhatTheFileLacksIsSaid) {
    Play("rectangle 0,0 50,50\n save p.png resolution=72\n new 400,300\n place " + Written("p.png") +
         " 100,100");
    EXPECT_THAT(FailureOf("save a.hgl"), HasSubstr(""));
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("only pictures"));
    EXPECT_FALSE(std::filesystem::exists(Written("a.hgl")));
    Play("page new\n line 10,10 90,10\n page new\n line 10,20 90,20\n page 2\n save a.ai");
    EXPECT_THAT(Contents("a.ai"), testing::AllOf(HasSubstr("10 290 m"), Not(HasSubstr("10 280 m"))));
    Play("page 1\n line 10,30 90,30\n save a.igs");
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("Pictures are missing"));
}

TEST_F(ExportTest, AFailureOrACancelLeavesTheEarlierFileAndTheView) {
    Play("oval 50,50 350,250");
    for (const char* name : {"a.drw", "a.ai"}) std::ofstream(Written(name)) << "earlier";
    const ViewDrawProcs before = *hostGlobals->currentView->drawProcs;

    EXPECT_FALSE(SaveFile(Written("a.drw")).Succeeded());
    EXPECT_THAT(ShownAlerts().back().message, HasSubstr("emdrw2.flt is missing"));

    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    const rlimit small{100, usual.rlim_max};
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &small);
    const FileOutcome full = SaveFile(Written("a.ai"));
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(full.result, kFileNotFinished);
    EXPECT_EQ(ShownAlerts().back().message, "Not enough disk space left to save the file");

    const auto isUserCancel = std::exchange(host->IsUserCancel, [] { return true; });
    EXPECT_EQ(SaveFile(Written("a.ai")).result, kFileCanceled);
    host->IsUserCancel = isUserCancel;
    const auto runDialog =
        std::exchange(host->RunModalDialog, [](auto) { return decltype(host->RunModalDialog(nullptr))(0); });
    EXPECT_EQ(SaveFile(Written("a.ai")).result, kFileCanceled);
    host->RunModalDialog = runDialog;

    EXPECT_EQ(Contents("a.drw") + Contents("a.ai"), "earlierearlier");
    EXPECT_EQ(std::distance(std::filesystem::directory_iterator(Written("")), {}), 2);
    EXPECT_EQ(std::memcmp(&before, hostGlobals->currentView->drawProcs, sizeof before), 0);
}

// As a module does that hands its own fill to the lowest procedures.
TEST_F(ExportTest, AGradientOrHatchAsAnElementIsFilledPlainly) {
    static AttributeRef fill;
    constexpr OwnerCode kOwner = FourCC("ownr");
    AddModule(kOwner, [](ToolCall* call) {
        if (call->message != kMsgDrawObjectFill) return 0;
        const PathPoint points[] = {{0, 0}, {50, 0}, {0, 50}};
        const int32_t count = 3;
        hostGlobals->currentView->drawProcs->SetDrawFill(fill);
        hostGlobals->currentView->drawProcs->DrawViewPolygons(kDrawFill, points, &count, 1);
        return 0;
    });
    const auto savedWith = [&](uint32_t kind, const void* record, int32_t size) {
        fill = host->NewFill(kind, record, size, nullptr);
        return Saved("a.ai");
    };
    Play("rectangle 0,0 50,50");
    host->SetObjectKind(kObjKindTool, Objects()[0]);
    host->SetObjectInfo(Objects()[0], int32_t(kOwner), kInfoOwner);
    ColorSpec red;
    host->MakeColorFromRGB({0xffff, 0, 0}, &red);

    std::vector<uint8_t> bytes(size_t(GradientRecordSize(40))); // more stops than the elements take
    auto& gradient = *reinterpret_cast<GradientFillRecord*>(bytes.data());
    gradient.tag = kGradientTag, gradient.kind = kGradientRadial, gradient.stopCount = 40;
    for (int i = 0; i < 40; ++i) gradient.stops[i] = {i * 100 / 39, red, ""};
    EXPECT_THAT(savedWith(kFillGradient, bytes.data(), int32_t(bytes.size())),
                HasSubstr("1 0 0 Xa\n0 300 m"));

    const struct {
        HatchFillRecord header;
        HatchLayer layer;
    } hatch{{0, 3, 0}, {0, 45 * kFixedOne, 4 * kFixedOne, 0, {}, red}}; // fewer layers than it says
    EXPECT_THAT(savedWith(kFillHatch, &hatch, sizeof hatch), HasSubstr("1 0 0 Xa\n0 300 m"));
}
} // namespace
