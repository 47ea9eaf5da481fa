// To whom `fill`, `pen` and `box` give their colours.
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>

namespace {
struct Colors : SceneTest {
    Colors() : SceneTest({"rasterio", "draftshapes"}) {}
};
} // namespace

// No colours were given for shapes to come before the third case, and some from there on.
TEST_F(Colors, GoToWhatTheyStandWith) {
    const struct {
        const char* scene;
        uint32_t left, right; // in the shape at 10,10 and in that at 60,10
    } cases[] = {
        {"rectangle 10,10 50,50\n fill red\n pen none\n rectangle 60,10 100,50\n fill blue", 0xff0000,
         0x0000ff},
        {"rectangle 10,10 50,50\n fill red\n rectangle 60,10 100,50", 0xff0000, 0xffffff},
        {"fill red\n rectangle 10,10 50,50\n fill blue\n rectangle 60,10 100,50", 0xff0000, 0x0000ff},
        {"rectangle 10,10 50,50\n fill red\n tool Process\n drag 60,10 100,50\n fill yellow", 0x0000ff,
         0xff0000},
        {"rectangle 10,10 50,50\n\n fill red\n pen none\n rectangle 60,10 100,50", 0xff0000, 0xffff00},
        {"rectangle 10,10 50,50\n pen blue 1\n\n fill red\n rectangle 60,10 100,50", 0xffff00, 0xff0000},
        {"rectangle 10,10 50,50\n click 20,20\n fill blue\n rectangle 60,10 100,50", 0x0000ff, 0xff0000},
        {"rectangle 10,10 50,50\n select 20,20\n fill blue\n undo\n fill cyan", 0x00ffff, 0xffffff},
        {"place Samples/lake.jpg 200,100\n fill green\n rectangle 60,10 100,50", 0xffffff, 0x00ff00},
    };
    for (const auto& [scene, left, right] : cases) {
        Play("new 300,200\n tool Arrow\n" + std::string(scene) + "\n select none");
        EXPECT_EQ(PixelAt(40, 40), left) << scene;
        EXPECT_EQ(PixelAt(90, 40), right) << scene;
    }
}

// What was coloured as it was typed, or lies on another layer, lacks nothing.
TEST_F(Colors, GoToWhatFollowsATextWithItsOwn) {
    for (const std::string text :
         {"tool TEXT\n click 20,20\n type MMM\n menu \"Select All\"\n fill blue\n "
          "menu \"Style > Bold\"\n key escape",
          "tool Callout\n drag 10,10 100,100\n type MMM\n key control+a\n "
          "fill blue\n key escape",
          "text 20,20 MMM\n layer new", "text 20,20 MMM\n select 25,27\n layer new\n layer 1"}) {
        Play("new 300,200\n" + text + "\n fill red\n rectangle 120,10 200,100\n select none");
        EXPECT_EQ(PixelAt(150, 50), 0xff0000u) << text;
    }
}

TEST_F(Colors, OfATextAreItsLettersUnlessTheyAreForItsBox) {
    Play("text 20,20 MMM\n fill red\n select none");
    const auto shows = [](uint32_t color) { return std::ranges::count(ViewPixels(), color) > 0; };
    EXPECT_TRUE(shows(0xff0000));
    EXPECT_EQ(PixelAt(21, 21), 0xffffffu);
    Play("select 25,30\n fill none\n box yellow\n select none");
    EXPECT_TRUE(shows(0xff0000));
    EXPECT_EQ(PixelAt(21, 21), 0xffff00u);
    Play("undo");
    EXPECT_FALSE(shows(0xffff00));
    EXPECT_EQ(FailureOf("select none\n box red"), "No text is selected.");
}

TEST_F(Colors, OfLettersAreThereAfterOpening) {
    Play("text 20,20 MMM\n fill red\n select none");
    const std::vector<uint32_t> before = ViewPixels();
    Play("save a.orvane\n open a.orvane");
    EXPECT_TRUE(ViewPixels() == before);
}

TEST_F(Colors, ALineHasHeadsThatGrowWithIt) {
    const auto isWide = [] { return PixelAt(170, 108) == 0; }; // beyond the widest line
    Play("line 100,100 200,100\n pen black 1 End\n select none");
    EXPECT_EQ(PixelAt(190, 102), 0u);
    EXPECT_FALSE(isWide());
    Play("select 120,100\n pen black 8\n select none");
    EXPECT_TRUE(isWide());
    Play("save a.orvane\n open a.orvane");
    EXPECT_TRUE(isWide());
    Play("select 120,100\n pen black 8 \"hollow > start\"\n select none");
    EXPECT_FALSE(isWide());
    Play("undo");
    EXPECT_TRUE(isWide());
    Play("new 200,200\n pen none\n rectangle 10,10 50,50\n fill red\n line 100,100 200,100\n pen black 8\n "
         "select none");
    EXPECT_EQ(PixelAt(150, 100), 0u) << "without a pen it wouldn't be seen";
    EXPECT_NE(FailureOf("pen red 2 Arrow").find("Hollow > End"), std::string::npos);

    // Those of lines to come stay until others are named.
    Play("new 300,200\n pen black 8 End\n pen black 7\n line 100,100 200,100\n select none");
    EXPECT_TRUE(isWide());
}
