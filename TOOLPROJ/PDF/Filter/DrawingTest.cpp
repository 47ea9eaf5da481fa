// Shapes and pictures, as another program shows them.
#include "Core/API/Drawing.h"
#include "Core/API/PaintObjects.h"
#include "TOOLPROJ/PDF/Filter/Graphics.h"
#include "TOOLPROJ/PDF/Testing/WrittenPdf.h"

using testing::HasSubstr;

namespace {
struct PdfDrawing : WrittenPdf {
    PdfDrawing() : WrittenPdf({"pdfwriter", "rasterio"}) { Play("new 300,200"); }

    static void Rotate(ObjectRef object, int degrees) {
        const SceneBounds bounds = BoundsOf(object);
        const ZVFixedPoint centre{Fixed(bounds.top + bounds.bottom) << 15, Fixed(bounds.left + bounds.right)
                                                                               << 15};
        host->RotateObject(object, degrees << 16, &centre);
    }

    // Makes the uppermost object half transparent.
    static void FadeLast() {
        Suite<ObjectTransparencySuite>("KTR ZV Object Transparency Suite")
            ->SetObjectOpacity(Objects().back(), 128);
    }

    // 40 x 30 pixels; answers them.
    std::string PlacePicture(const std::string& place) {
        std::string pixels;
        for (int i = 0; i < 40 * 30; ++i) pixels += {char(i % 40 * 6), char(i / 40 * 8), char(i % 7 + 100)};
        std::ofstream(Written("in.ppm")) << "P6\n40 30\n255\n" << pixels;
        Run("true FILE; gm convert '" + Written("in.ppm") + "' -density 72 '" + Written("in.tif") + "'");
        Play("place \"" + Written("in.tif") + "\" " + place);
        return pixels;
    }
};

TEST_F(PdfDrawing, ShapesPensAndClipsLookAsInTheHostAndStayPaths) {
    Play("pen #204080 6\n fill #ffd020\n rectangle 20,20 90,70\n oval 110,20 190,70\n"
         "polygon 210,70 240,10 270,70 205,30 275,30 210,70\n select none\n fill none\n pen red 4\n"
         "polygon 20,100 80,130 20,160 90,160\n curve 110,110 150,160 190,110\n"
         "select none\n pen none\n fill #008040\n rectangle 210,100 290,180\n oval 220,110 280,190");
    const std::vector<ObjectRef> objects = Objects();
    Rotate(objects[0], 20);
    const DashRecord dash{kFixedOne, 2, 0, {14 * kFixedOne, 6 * kFixedOne}};
    host->SetObjectDash(objects[3], &dash);
    host->SetClipPathObject(objects[5], host->DuplicateObject(objects[6]));
    host->DeleteObject(objects[6]);
    for (const bool forPrinter : {false, true}) {
        EXPECT_EQ(CountOf(Save(forPrinter), "/Image"), 0u);
        EXPECT_LT(CountDifferentPixels(), 20);
    }
}

TEST_F(PdfDrawing, WhatLetsTheGroundThroughIsLaidOverIt) {
    Play("pen none\n fill blue\n rectangle 20,20 200,120\n oval 120,60 280,180\n fill red");
    FadeLast();
    PlacePicture("30,100");
    Rotate(Objects().back(), 30);
    EXPECT_EQ(CountOf(Save(true), "/Subtype /Image"), 2u);
    EXPECT_LT(CountDifferentPixels(), 20);
}

TEST_F(PdfDrawing, WhatLiesAboveAFadedShapeInItsGroupIsNotInItsPicture) {
    Play("pen none\n rectangle 20,20 120,120\n fill red");
    FadeLast();
    Play("rectangle 50,50 90,90\n fill #00ff00\n select all\n menu \"Object > Group\"");
    for (const char* const clip : {"", "oval 10,30 130,110\n select all\n menu \"Clip with Path\""}) {
        Play(clip);
        Save(true);
        Run("pdfimages FILE '" + Written("faded") + "'");
        const std::string picture = ReadBytes(Written("faded-000.ppm"));
        EXPECT_GT(CountOf(picture, "\xff\x7f\x7f"), 100u);
        EXPECT_EQ(CountOf(picture, {"\0\xff\0", 3}), 0u);
        EXPECT_LT(CountDifferentPixels(), 20);
    }
}

TEST_F(PdfDrawing, PictureKeepsItsPixelsAndIsStoredOnce) {
    const std::string pixels = PlacePicture("50,50");
    PlacePicture("150.3,100.3");
    Play("page new");
    PlacePicture("100,80");
    const std::string file = Save();
    EXPECT_EQ(CountOf(file, "/Subtype /Image"), 1u);
    EXPECT_EQ(CountOf(file, " Do\r\n"), 3u);
    Run("pdfimages -f 2 FILE '" + Written("back") + "'");
    EXPECT_TRUE(ReadBytes(Written("back-000.ppm")).ends_with(pixels));
}

TEST_F(PdfDrawing, APageThatEndsBetweenTwoPointsIsWhole) {
    Play("new 40.5,30.25\nrectangle 0,0 40.5,30.25\nfill #ff0000\npen none");
    Save();
    const std::string header = "P6\n162 121\n255\n", picture = Run("pdftoppm -r 288 FILE");
    EXPECT_EQ(picture.substr(0, header.size()), header);
    EXPECT_EQ(CountOf(picture, {"\xff\0\0", 3}), 162u * 121u);
}

TEST_F(PdfDrawing, APictureBetweenTwoPointsLeavesNoGapBesideIt) {
    Play("pen none\nfill #000000\nrectangle 50.4,80.4 90.4,110");
    PlacePicture("50.4,50.4");
    Play("save out.pdf");
    const std::string picture = Run("pdftoppm -r 288 -x 280 -y 240 -W 1 -H 160 FILE");
    EXPECT_EQ(CountOf(picture, "\xff\xff\xff"), 0u);
}

TEST_F(PdfDrawing, ATurnedPictureGetsNoMorePixelsThanItHas) {
    PlacePicture("50,50");
    Rotate(Objects().back(), 90);
    PlacePicture("150,100");
    Rotate(Objects().back(), 30);
    Save(true);
    EXPECT_LT(CountDifferentPixels(), 20);
    const std::string images = Run("pdfimages -list FILE");
    EXPECT_THAT(images, HasSubstr(" 30    40 "));
    EXPECT_THAT(images, HasSubstr(" 72    72 "));
}

// With 300 dots an inch it lies beyond what 16 bits can hold.
TEST_F(PdfDrawing, FarOutOnALargePageAPictureKeepsItsPixels) {
    for (const int turn : {0, 30}) {
        Play("new 8000.5,200");
        PlacePicture("7900,80");
        Rotate(Objects().back(), turn);
        Save();
        EXPECT_THAT(Run("pdfimages -list FILE"), HasSubstr(" 72    72 ")) << turn;
        const std::string middle = Run("pdftoppm -r 72 -x 7910 -y 90 -W 20 -H 10 FILE");
        EXPECT_EQ(CountOf(middle, "\xff\xff\xff"), 0u) << turn;
    }
}

TEST_F(PdfDrawing, FarOutOnALargePageWhatIsTransparentIsThere) {
    Play("new 9500,200\n pen none\n fill black\n oval 8300,20 9200,180");
    FadeLast();
    Save(true);
    const std::string middle = Run("pdftoppm -r 72 -x 8700 -y 90 -W 20 -H 10 FILE");
    EXPECT_GT(CountOf(middle, "\x7f\x7f\x7f"), 100u);
}

TEST_F(PdfDrawing, ACmykPictureKeepsItsInks) {
    const std::string inks = "\x3c\x1e\xc8\x5a";
    std::string pixels;
    for (int i = 0; i < 60 * 60; ++i) pixels += inks;
    std::ofstream(Written("in.cmyk")) << pixels;
    Run("true FILE; gm convert -size 60x60 -depth 8 -density 300 'cmyk:" + Written("in.cmyk") + "' '" +
        Written("in.tif") + "'");
    Play("place \"" + Written("in.tif") + "\" 20,20 120,120\nplace \"" + Written("in.tif") +
         "\" 150,50 170,70");
    Rotate(Objects().front(), 30);
    for (const bool forPrinter : {false, true}) {
        Save(forPrinter);
        EXPECT_EQ(CountOf(Run("pdfimages -list FILE"), " cmyk "), 2u);
        Run("pdfimages -tiff FILE '" + Written("back") + "'");
        for (const char* const picture : {"back-000.tif", "back-001.tif"}) {
            const std::string back = Run("true FILE; gm convert '" + Written(picture) + "' cmyk:-");
            EXPECT_EQ(back.substr(back.size() / 8 * 4, 4), inks);
        }
    }
    // What fades out goes out with the pixels below it, in RGB. It ends unseen when all around is RGB too.
    const std::string glow = '"' + Written("glow.png") + '"';
    Run("true FILE; gm convert -size 60x60 xc:transparent -draw 'circle 30,30 30,20' -blur 0x6 " + glow);
    Play("place " + glow + " 40,40 100,100");
    Save(true);
    EXPECT_EQ(CountOf(Run("pdfimages -list FILE"), " cmyk "), 1u);
    Play("select all\n menu \"Object > Group\"");
    Save(true);
    EXPECT_EQ(CountOf(Run("pdfimages -list FILE"), " cmyk "), 1u);
}

// What the functions draw, with a blank for each line end.
std::string OperatorsOf(const std::function<void(PageGraphics&)>& draw) {
    TextOutput out;
    CPdfObjectTable table(out);
    auto& contents = table.RegisterObject<CPdfContentStream>();
    contents.InitLength(table);
    PageGraphics graphics(contents);
    draw(graphics);
    table.WriteObject(contents);
    std::string text = out.TakeBytes();
    text = text.substr(text.find("stream\r\n") + 8);
    text.erase(text.find("\r\nendstream"));
    std::erase(text, '\r');
    std::ranges::replace(text, '\n', ' ');
    return text;
}

TEST(PageGraphics, MergesOnlyLinesThatGoOn) {
    const std::pair<std::vector<PathPoint>, const char*> cases[] = {
        {{{1, 1}, {2, 2}, {4, 4}}, "0 0 m 4 4 l"},
        {{{0, 1}, {0, 5}, {0, 5.000001}, {3, 5}}, "0 0 m 0 5 l 3 5 l"},
        {{{5, 0}, {2, 0}}, "0 0 m 5 0 l 2 0 l"},
        {{{0, 5}, {0, 0}}, "0 0 m 0 5 l 0 0 l"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(OperatorsOf([&](PageGraphics& graphics) {
                      graphics.MoveTo({9, 9});
                      graphics.MoveTo({0, 0});
                      for (const PathPoint point : each.first) graphics.LineTo(point);
                  }),
                  each.second);
}

TEST(PageGraphics, WritesCurvesInTheirShortestForm) {
    EXPECT_EQ(OperatorsOf([](PageGraphics& graphics) {
                  graphics.MoveTo({0, 0});
                  graphics.CurveTo({0, 0}, {0, 0}, {0, 0});
                  graphics.CurveTo({0, 0}, {1, 0}, {1, 0});
                  graphics.CurveTo({1, 0}, {2, 1}, {3, 0});
                  graphics.CurveTo({4, 1}, {0, 0}, {0, 0});
                  graphics.MoveTo({5, 5});
                  graphics.CurveTo({9, 5}, {5, 9}, {5, 5});
                  graphics.PaintPath(kPaintStroke | kPaintClosed | kPaintEvenOdd);
              }),
              "0 0 m 1 0 l 2 1 3 0 v 4 1 0 0 y h 5 5 m 9 5 5 9 5 5 c b*");
}

TEST(PageGraphics, SetsAgainOnlyWhatAClipsEndHasMadeUnknown) {
    EXPECT_EQ(OperatorsOf([](PageGraphics& graphics) {
                  graphics.SetColor({kPackedGray, 0}, false);
                  graphics.BeginClip();
                  for (int i = 0; i < 2; ++i) graphics.SetColor({kPackedRgb, 0x333333}, true);
                  graphics.EndClip();
                  graphics.SetColor({kPackedRgb, 0x333333}, true);
                  graphics.SetColor({kPackedCmyk, 0xFF003300}, false);
                  for (int i = 0; i < 2; ++i) graphics.SetLineState(nullptr);
              }),
              "q 0.2 G Q 0.2 G 1 0 0.2 0 k 0 w 0 j 0 J 0 i 10 M");
}
} // namespace
