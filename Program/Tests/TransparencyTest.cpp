// What is transparent looks the same in the window, in pictures, and in files for print.
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <cmath>

namespace {
struct Transparency : SceneTest {
    Transparency()
        : SceneTest({"rasterio", "epsgate", "Gradient", "objectpanel", "pdfwriter", "Export", "Import"}) {}

    // Of red, green and blue.
    static int Difference(uint32_t color, uint32_t other) {
        int most = 0;
        for (const int shift : {0, 8, 16})
            most = std::max(most, std::abs(int(color >> shift & 255) - int(other >> shift & 255)));
        return most;
    }
};

} // namespace

// Over a photograph, and a shape of process inks.
TEST_F(Transparency, MembersMixWithThePageBelowTheirGroup) {
    const std::string fade = "in Specs tab Info; Opacity=0.97",
                      mask =
                          "tool \"Directional Transparency\"\n drag 10,100 50,100\n key escape\n tool Arrow";
    const std::pair<const char*, std::string> cases[] = {
        {"Multiply", fade}, {"Screen", fade}, {"Multiply", mask}};
    const std::pair<int, int> places[] = {{80, 100}, {130, 120}, {190, 100}, {250, 100}, {20, 60}, {190, 20}};
    for (const auto& [mode, change] : cases) {
        Play("new 300,200\n menu \"Palettes > Object Specs\"\n pen none\n"
             "place Samples/lake.jpg 10,10 150,190\n select none\n fill cmyk(0,80,95,0)\n"
             "rectangle 160,10 220,190\n select all\n layer lock\n layer new\n fill #ffd060\n"
             "oval 60,40 280,160\n in Specs tab Info; Mode=" +
             std::string(mode) +
             "\n select none\n rectangle 285,185 295,195\n select all\n menu Group\n select none");
        std::vector<uint32_t> whole;
        for (const auto& [x, y] : places) whole.push_back(PixelAt(x, y));
        Play("select all\n " + change + "\n select none");
        const auto expectAsBefore = [&, mode = mode](const std::string& where) {
            for (size_t i = 0; i < whole.size(); ++i)
                EXPECT_LE(Difference(PixelAt(places[i].first, places[i].second), whole[i]), 20)
                    << mode << ' ' << where << ' ' << places[i].first << ',' << places[i].second;
        };
        expectAsBefore("window");
        for (const char* const file : {"faded.png", "faded.pdf", "faded.eps"}) {
            Play(std::string("save ") + file);
            Play(std::string("document open ") + file + "\n select none");
            expectAsBefore(file);
            Play("document close");
        }
    }
}

TEST_F(Transparency, GroupsWithinEachOtherAreDrawnOnce) {
    std::string scene = "new 100,100\n menu \"Palettes > Object Specs\"\n pen none\n fill black\n"
                        "rectangle 20,20 80,80\n";
    for (int i = 0; i < 30; ++i)
        scene += "rectangle 1,1 2,2\n select all\n menu Group\n in Specs tab Info; Opacity=0.98\n";
    Play(scene + "select none");
    const int level = int(std::lround(255 * (1 - std::pow(250 / 255.0, 30))));
    EXPECT_LE(Difference(PixelAt(50, 50), uint32_t(level * 0x010101)), 20);
    Play("save nested.pdf\n save nested.eps");
}

// Where one part of it ends and the next begins, too.
TEST_F(Transparency, LargeThingsReachPrintInParts) {
    Play("new 520,520\n menu \"Palettes > Object Specs\"\n pen none\n fill cmyk(0,80,95,0)\n"
         "rectangle 0,0 520,520\n fill #2060c0\n oval -200,-200 720,720\n in Specs tab Info; Opacity=0.5\n"
         "select none");
    Play("save large.eps\n document open large.eps\n select none");
    for (int place = 230; place < 290; ++place)
        EXPECT_LE(Difference(PixelAt(place, place), PixelAt(100, 100)), 1) << place;
    EXPECT_LE(Difference(PixelAt(100, 100), 0x904966), 20);
}

// Where a printer's pixels are more than Fixed counts, and more than twice as many.
TEST_F(Transparency, GradientsShowThroughOnVeryLargePages) {
    const struct {
        int width;
        const char* style;
        uint32_t middle;
    } cases[] = {{9000, "Directional", 0xbf7060}, {20000, "Elliptical", 0x8070a0}};
    for (const auto& [width, style, middle] : cases) {
        const auto area = [end = width](int left, int right) {
            return "rectangle " + std::to_string(end - left) + ",0 " + std::to_string(end - right) + ",100\n";
        };
        Play("new " + std::to_string(width) +
             ",100\n menu \"Palettes > Object Specs\"\n menu \"Gradient Fills\"\n pen none\n fill blue\n" +
             area(500, 0) + "answer red\n in Gradient Style=" + style +
             "; click 24 2,38; press 28; press Apply\n select none\n fill #ffe040\n" + area(400, 100) +
             "in Specs tab Info; Opacity=0.5\n select none\n"
             "save wide.pdf resolution=300\n save wide.ai \"Resolution (DPI)=300\"");
        for (const char* const file : {"wide.pdf", "wide.ai"}) {
            Play(std::string("new 900,10\n place ") + file + " 0,0 900,10\n select none");
            EXPECT_LE(Difference(PixelAt(450, 5), middle), 30) << file << ' ' << style;
        }
    }
}

TEST_F(Transparency, AGroupThatWasMadeFlatKeepsItsLetters) {
    Play("new 300,200\n menu \"Palettes > Object Specs\"\n pen none\n rectangle 40,10 100,90\n select none\n"
         "text 50,120 HHHHHH\n select all\n menu Group\n drag 40,10 40,100\n select none");
    const auto letters = [] {
        std::vector<bool> painted;
        for (int y = 115; y < 150; ++y)
            for (int x = 45; x < 110; ++x) painted.push_back(PixelAt(x, y) != 0xffffff);
        return painted;
    };
    const std::vector<bool> before = letters();
    Play("select all\n in Specs tab Info; Opacity=0.8\n select none");
    EXPECT_TRUE(letters() == before);
}
