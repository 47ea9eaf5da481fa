// What of a page gets into a picture file: looked at with another program.
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/rasterio/Testing/Pictures.h"

#include <filesystem>
#include <gmock/gmock.h>

namespace {
struct PagePictures : SceneTest {
    PagePictures() : SceneTest({"rasterio"}) {}

    // The size and the kind of pixels.
    std::string Look(const std::string& name) const {
        std::string text = OutputOf("gm identify -format '%wx%h %r' " + Written(name));
        text.erase(text.find_last_not_of('\n') + 1);
        return text;
    }

    // Whether each pixel is red and opaque.
    bool IsRed(const std::string& name) const {
        const std::string pixels = OutputOf("gm convert " + Written(name) + " -depth 8 rgba:-");
        for (size_t i = 0; i < pixels.size(); ++i)
            if (pixels[i] != (i % 4 == 0 || i % 4 == 3 ? '\xff' : '\0')) return false;
        return !pixels.empty();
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
        {"select all\n answer 30\n menu Turn...", "", "1151x1034 TrueColorMatte"},
        {"save a.orvane\n open a.orvane\n text 20,20 Caption", "", "960x640 TrueColor"},
    };
    for (const auto& [acts, settings, expected] : cases) {
        Play("open Samples/lake.jpg\n " + std::string(acts) + "\n save a.png " + settings);
        EXPECT_EQ(Look("a.png"), expected) << acts << settings;
    }
}

TEST_F(PagePictures, AFormatChosenInThePreviewChangesTheEndOfTheNameAlone) {
    std::filesystem::create_directory(Written("写真"));
    Play("open Samples/lake.jpg\n answer Format=JPEG; press Export\n save 写真/Café.gif");
    EXPECT_TRUE(std::filesystem::exists(Written("写真/Café.jpg")));
}

TEST_F(PagePictures, FillTheirLastPixelsThoughTheSizeIsNotWhole) {
    OutputOf("gm convert -size 1001x667 xc:red -density 150 -units PixelsPerInch " + Written("photo.png"));
    const std::string page =
        "new 595.276,841.89\n pen none\n fill red\n rectangle 0,0 595.276,841.89\n save a.png ";
    const std::string photo = "open photo.png\n select all\n save a.png ";
    const std::pair<std::string, const char*> cases[] = {
        {page, "595x842"},
        {page + "resolution=100 paper=yes", "827x1169"},
        {page + "resolution=110 scope=selection", "909x1286"},
        {page + "width=1200 layers=1", "1200x1697"},
        {photo + "resolution=72", "480x320"},
        {photo + "resolution=37 scope=selection", "247x165"},
        {photo + "width=1400", "1400x933"},
    };
    for (const auto& [acts, size] : cases) {
        Play(acts);
        EXPECT_THAT(Look("a.png"), testing::StartsWith(size)) << acts;
        EXPECT_TRUE(IsRed("a.png")) << acts;
    }
    Play(page + "\n save b.gif Format=\"GIF Animated\" width=333");
    EXPECT_THAT(Look("b.gif"), testing::StartsWith("333x471"));
    EXPECT_TRUE(IsRed("b.gif"));
}

TEST_F(PagePictures, OfSomeObjectsEndWhereThoseDo) {
    const std::pair<const char*, const char*> cases[] = {
        {"pen none\n rectangle 20,20 52,52", "32x32"},
        {"pen black 1\n rectangle 20,20 52,52", "33x33"},
        {"pen black 6\n rectangle 20,20 52,52", "38x38"},
        {"fill none\n pen black 0.1\n line 20,20 52,20", "32x1"},
        {"fill none\n pen black 9\n polygon 100,200 110,100 120,200", "29x101"}, // with its tip
        {"fill none\n pen black 3 Both\n line 100,100 200,170", "100x70"},       // with its arrows
        {"pen none\n rectangle 20,20 90,52\n oval 30,9 60,99\n select all\n menu \"Clip with Path\"",
         "30x32"},
    };
    for (const auto& [acts, size] : cases) {
        Play("new 400,300\n fill red\n " + std::string(acts) + "\n save a.png scope=selection");
        EXPECT_THAT(Look("a.png"), testing::StartsWith(size)) << acts;
    }
    Play("new 99,99\n pen none\n fill red\n rectangle 20,20 52,52\n save a.ico scope=selection");
}

TEST_F(PagePictures, APlacedPhotographKeepsItsPixelsHoweverItLies) {
    const std::string place = "new 400,300\n place Samples/lake.jpg 20,20 220,170\n ";
    OutputOf("gm convert Samples/lake.jpg -rotate -90 " + Written("turned.png"));
    Play(place + "answer 90\n menu Turn...\n save a.png scope=selection");
    EXPECT_TRUE(LookTheSame(Written("turned.png"), Written("a.png"), 1e-6));
    Play(place + "save a.png layers=1\n save b.png scope=selection resolution=36");
    EXPECT_EQ(Look("a.png"), "960x640 TrueColor");
    EXPECT_EQ(Look("b.png"), "100x67 TrueColor");
    Play(place + "answer 30\n menu Turn...\n save a.tif scope=selection");
    EXPECT_EQ(Look("a.tif"), "1151x1034 TrueColorMatte") << "no paper shows in its corners";
}

TEST_F(PagePictures, ACompressionThatDoesNotSuitThemIsToldOf) {
    Play("open Samples/lake.jpg\n save a.tif \"compression=Group 4\" mode=bitmap");
    EXPECT_TRUE(MakeReport().alerts.empty());
    Play("save b.tif \"compression=Group 4\"");
    EXPECT_EQ(MakeReport().alerts.size(), 1u);
    OutputOf("gm convert -size 40x30 pattern:gray50 -matte -operator opacity assign 60% " +
             Written("clear.png"));
    Play("open clear.png\n menu \"Image > Paint Mode\"\n menu \"Mode > Bitmap\"\n save c.tif "
         "\"compression=Group 4\"");
    EXPECT_EQ(MakeReport().alerts.size(), 2u) << "with opacity its pixels are no bits";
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
