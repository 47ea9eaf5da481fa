#include "TOOLPROJ/brushwork/Testing/BrushworkTest.h"

#include <cmath>

namespace {
struct Edges : BrushworkTest {
    // At how many of a hundred points on the way there is a dark pixel, or one at its side.
    static int DarkPart(double fromX, double fromY, double toX, double toY) {
        int dark = 0;
        for (int i = 0; i < 100; ++i) {
            const double part = (i + 0.5) / 100;
            const double x = std::lerp(fromX, toX, part), y = std::lerp(fromY, toY, part);
            dark += PixelAt(x, y) == 0 || PixelAt(x - 1, y) == 0;
        }
        return dark;
    }
};

TEST_F(Edges, AreDashedInEveryDirectionAndMarch) {
    Open(kRgbMode, White);
    Play("tool Lasso\ndrag 120,20 20,120 120,120 120,20");
    const double sides[][4] = {{119.5, 20.5, 20.5, 119.5}, {21, 119.5, 119, 119.5}, {119.5, 21, 119.5, 119}};
    for (const auto& [fromX, fromY, toX, toY] : sides) EXPECT_NEAR(DarkPart(fromX, fromY, toX, toY), 55, 15);
    const std::vector<uint32_t> first = ViewPixels();
    Play("rest 400");
    EXPECT_FALSE(ViewPixels() == first);
    Play("rest 400");
    EXPECT_TRUE(ViewPixels() == first);
}

TEST_F(Edges, ShowWhereASelectionIsThinnerThanThePixelsOfTheView) {
    Open(kRgbMode, White);
    Play("answer 25\nmenu Zoom...\ntool Marquee\ndrag 21,21 121,101\nanswer Width=1\nmenu Border...");
    const std::vector<uint32_t> pixels = ViewPixels();
    EXPECT_NEAR(std::ranges::count(pixels, 0u), 2 * (25 + 20) / 2, 10);
}

TEST_F(Edges, ChannelsThatAreOffCountAsNothing) {
    Open(kRgbMode, [](int channel, int, int) { return 100 + 50 * channel; });
    Play("menu \"Palettes > Channels\"");
    const struct {
        const char* box;
        uint32_t color;
    } steps[] = {{"Show Green=no", 0x6400c8},
                 {"Show Blue=no", 0x646464}, // the last one in grey
                 {"Show Red=no", 0x000000},
                 {"Show Blue=yes", 0xc8c8c8},
                 {"Show Green=yes", 0x0096c8}};
    for (const auto& [box, color] : steps) {
        Play("in Channels \"" + std::string(box).replace(std::string(box).find('='), 1, "\"="));
        EXPECT_EQ(PixelAt(50, 50), color) << box;
    }
}

TEST_F(Edges, AKeptSelectionIsSeenInTransparentPlaces) {
    Open(
        kRgbMode, [](int channel, int, int) { return channel == 3 ? 0 : 90; }, true);
    Play("tool Marquee\ndrag 40,40 60,60\ncontext 50,50 \"Save Selection\"\nmenu \"Select None\"\nmenu "
         "\"Palettes > Channels\"\nin Channels \"Show #5\"=yes");
    EXPECT_EQ(PixelAt(50, 50), 0xffffffu);
    EXPECT_EQ(PixelAt(100, 75), 0xff7f7fu) << "what isn't selected lies under a veil";
    Play("in Channels \"Show Red\"=no \"Show Green\"=no \"Show Blue\"=no");
    EXPECT_EQ(PixelAt(50, 50), 0xffffffu);
    EXPECT_EQ(PixelAt(100, 75), 0u);
}
} // namespace
