// What of a page gets into a picture file: looked at with another program.
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/rasterio/Testing/Pictures.h"

namespace {
struct PagePictures : SceneTest {
    PagePictures() : SceneTest({"rasterio"}) {}

    // The size and the kind of pixels.
    std::string Look(const std::string& name) const {
        std::string text = OutputOf("gm identify -format '%wx%h %r' " + Written(name));
        text.erase(text.find_last_not_of('\n') + 1);
        return text;
    }
};

TEST_F(PagePictures, OpenedPicturesAreSavedAsThePageShowsThem) {
    const struct {
        const char *acts, *settings, *expected;
    } cases[] = {
        {"", "", "960x640 TrueColor"},
        {"text 20,20 Caption", "", "960x640 TrueColor"},
        {"", "resolution=75", "480x320 TrueColor"},
        {"", "mode=gray", "960x640 Grayscale"},
        {"", "mode=bitmap", "960x640 Bilevel"},
        {"select all\n answer 90\n menu Turn...", "", "640x960 TrueColor"},
        {"select all\n answer 90\n menu Turn...\n undo", "", "960x640 TrueColor"},
        {"select all\n answer 30\n menu Turn...", "", "1152x1035 TrueColorMatte"},
        {"save a.orvane\n open a.orvane\n text 20,20 Caption", "", "960x640 TrueColor"},
    };
    for (const auto& [acts, settings, expected] : cases) {
        Play("open Samples/lake.jpg\n " + std::string(acts) + "\n save a.png " + settings);
        EXPECT_EQ(Look("a.png"), expected) << acts << settings;
    }
}

// Its file says 2835 pixels a metre, which is a little more than 72 an inch.
TEST_F(PagePictures, APlacedPhotographKeepsThePixelsOfItsPage) {
    OutputOf("gm convert Samples/lake.jpg -density 72 -units PixelsPerInch " + Written("a.png"));
    Play("new 960,640\n place a.png\n save b.png");
    EXPECT_TRUE(LookTheSame(Written("a.png"), Written("b.png"), 1e-6));
}

TEST_F(PagePictures, AModeThatTheFormatLacksIsSeenInIt) {
    Play("open Samples/lake.jpg\n save a.jpg mode=bitmap\n save b.png mode=bitmap");
    EXPECT_EQ(Look("a.jpg"), "960x640 Grayscale");
    EXPECT_TRUE(LookTheSame(Written("a.jpg"), Written("b.png"), 0.05));
}

TEST_F(PagePictures, LostBitsAreToldOf) {
    size_t told = 0;
    for (const std::string name : {"a.png", "a.tif"}) {
        OutputOf("gm convert -size 9x9 gradient:red-blue -type TrueColor -depth 16 " + Written(name));
        Play("open " + name);
        EXPECT_EQ(MakeReport().alerts.size(), ++told) << name;
    }
}

TEST_F(PagePictures, WhatIsTransparentStaysSoWhereTheFormatCanSayIt) {
    Play("oval 100,100 300,250\n fill red\n save a.png\n save b.png paper=yes\n save c.tif\n open a.png\n"
         "line 0,0 50,50\n save d.tif\n save e.tga\n save f.jpg\n save g.tif paper=yes");
    const std::pair<const char*, const char*> kinds[] = {
        {"a.png", "TrueColorMatte"}, {"b.png", "TrueColor"},      {"c.tif", "TrueColor"},
        {"d.tif", "TrueColorMatte"}, {"e.tga", "TrueColorMatte"}, {"f.jpg", "TrueColor"},
        {"g.tif", "TrueColor"}};
    for (const auto& [name, kind] : kinds) EXPECT_EQ(Look(name), std::string("612x792 ") + kind) << name;
}

TEST_F(PagePictures, OnlyTheFileIsOnWhite) {
    const std::string hole = "gm convert -size 300x200 xc:red -fill white -draw 'circle 60,60 90,60' ";
    OutputOf(hole + Written("white.png"));
    OutputOf(hole + "-transparent white " + Written("clear.png"));
    Play("open clear.png\n save before.png\n save a.jpg Quality=100\n save after.png");
    EXPECT_TRUE(LookTheSame(Written("white.png"), Written("a.jpg"), 0.01));
    EXPECT_TRUE(BytesOf(Written("before.png")) == BytesOf(Written("after.png")));
}
} // namespace
