#include "Core/API/Drawing.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Host/Output/Report/Report.h"
#include "TOOLPROJ/Extrude/Testing/ExtrudeTest.h"

#include <gmock/gmock.h>

#include <cmath>

namespace extrude {
using testing::HasSubstr;

namespace {
constexpr uint32_t kPaper = 0xffffff;
constexpr char kApply[] = "\n in Extrude press Apply\n key escape\n select none\n";
constexpr char kFromTheFront[] =
    "\n in Extrude 1120=0 1121=0 1122=0; press Apply\n key escape\n select none\n";

struct Face {
    std::vector<PathPoint> points;
    RGBColor color;
};

std::vector<Face> FacesOf(ObjectRef object) {
    static std::vector<Face> faces;
    faces.clear();
    host->BeginCustomDrawing()->DrawViewPolygons = [](int32_t, const PathPoint* points, const int32_t* counts,
                                                      int16_t) {
        faces.push_back({{points, points + counts[0]}, {}});
        host->ColorToRGB(&hostGlobals->currentView->settings->fill.color, &faces.back().color);
        return 0;
    };
    host->DrawObject(object);
    host->EndCustomDrawing();
    return faces;
}

TEST_F(ExtrudeTest, ABoxIsSeenInPerspectiveAndLit) {
    Play("rectangle 200,200 400,300\n in Extrude X=100; press Apply; 1120=0 1121=30 1122=0; press Apply");
    const ScreenPoint centre = Extruded().header.view.centre;
    // The solid is twice as large as it looks, 4000 away, and turned 30 degrees to the left.
    const auto seen = [&](double x, double y, double z) {
        const double across = x * std::sqrt(0.75) - z / 2, near = x / 2 + z * std::sqrt(0.75);
        return PathPoint{centre.x + 2000 * across / (4000 - near), centre.y + 2000 * y / (4000 - near)};
    };
    const auto red = [](double facing) { // the light comes from (-400, 200, -60)
        return (0.4 * 0xc0 + 0.6 * 255) * (0.45 * 0xc0 / 255 + 0.6 * facing / std::hypot(400, 200, 60));
    };
    const struct {
        PathPoint corners[4];
        double red;
    } expected[] = {
        {{seen(200, -100, -30), seen(200, -100, 30), seen(200, 100, 30), seen(200, 100, -30)},
         red(400 * std::sqrt(0.75) + 30)},
        {{seen(-200, -100, 30), seen(-200, 100, 30), seen(200, 100, 30), seen(200, -100, 30)}, red(0)}};
    const std::vector<Face> faces = FacesOf(Objects().at(0));
    ASSERT_EQ(faces.size(), 2u);
    for (size_t i = 0; i < 2; ++i) {
        EXPECT_NEAR(faces[i].color.red >> 8, expected[i].red, 2.5) << i;
        for (size_t corner = 0; corner < 4; ++corner) {
            EXPECT_NEAR(faces[i].points[corner].x, expected[i].corners[corner].x, 0.001) << i << corner;
            EXPECT_NEAR(faces[i].points[corner].y, expected[i].corners[corner].y, 0.001) << i << corner;
        }
    }
}

TEST_F(ExtrudeTest, NoPaperShowsBetweenFaces) {
    Play("fill black\n polygon 200,100 120,100 80,250 120,400 200,400 200,100\n"
         " in Extrude 130=0 Style=Circular 1115=60; press Apply\n key return\n key escape\n select none");
    uint32_t lightest = 0;
    for (int x = 140; x < 260; ++x)
        for (int y = 160; y < 340; ++y) lightest = std::max(lightest, PixelAt(x, y) & 0xff);
    EXPECT_LE(lightest, 8u);
}

TEST_F(ExtrudeTest, HolesStayOpen) {
    Play("oval 100,100 400,400\n oval 180,180 320,320\n select all\n menu \"Combine Paths\"" +
         std::string(kApply));
    EXPECT_EQ(Extruded().paths.at(0).contourLengths.size(), 2u);
    EXPECT_EQ(PixelAt(250, 250), kPaper);
    EXPECT_NE(PixelAt(140, 250), kPaper);
}

TEST_F(ExtrudeTest, AShapeThatIsNotConvexHasItsFront) {
    Play("polygon 100,100 400,100 400,140 300,140 140,140 140,300 140,400 100,400 100,100\n in Extrude press "
         "Apply" +
         std::string(kFromTheFront));
    EXPECT_NE(PixelAt(120, 380), kPaper);
    EXPECT_EQ(PixelAt(300, 300), kPaper);
}

TEST_F(ExtrudeTest, MembersOfAGroupKeepTheirPlaces) {
    Play("rectangle 100,100 150,200\n oval 300,300 400,350\n text 250,120 \"H\"\n select all\n menu Group\n"
         "answer Continue\n in Extrude press Apply\n fill blue" +
         std::string(kFromTheFront));
    EXPECT_EQ(Extruded().paths.size(), 3u);
    for (const auto& [x, y] : {std::pair{125, 150}, {350, 325}}) EXPECT_NE(PixelAt(x, y), kPaper) << x;
    for (const auto& [x, y] : {std::pair{250, 250}, {165, 150}, {350, 285}})
        EXPECT_EQ(PixelAt(x, y), kPaper) << x;
}

TEST_F(ExtrudeTest, ShapesThatOverlapAreOneWithoutHolesAndLinesInThem) {
    const auto easyShape = [](int tool) {
        return "tool draftshapes:" + std::to_string(tool) + "\n drag 100,100 300,300\n tool Arrow";
    };
    constexpr int kShadowedStar = 29001, kSummingJunction = 28118, kMagneticDisk = 28131,
                  kStripedArrow = 28154;
    const struct {
        std::string shapes;
        size_t paths;
    } cases[] = {
        {easyShape(kShadowedStar), 1},
        {easyShape(kSummingJunction), 1},
        {easyShape(kMagneticDisk), 1},
        {easyShape(kStripedArrow), 1},
        {easyShape(kSummingJunction) + "\n menu \"Convert to Paths\"", 1},
        {"rectangle 100,100 250,250\n oval 150,150 300,300\n line 50,200 280,200\n select all\n menu Group",
         2}}; // the line's end beside them
    for (const auto& [shapes, paths] : cases) {
        Play("new\n" + shapes + "\n in Extrude press Apply" + kFromTheFront);
        EXPECT_EQ(Extruded().paths.size(), paths) << shapes;
        for (const int x : {180, 200, 220}) EXPECT_EQ(PixelAt(x, 200), PixelAt(200, 190)) << shapes << x;
        EXPECT_NE(PixelAt(200, 200), kPaper) << shapes;
    }
}

TEST_F(ExtrudeTest, FromTheFrontASolidShowsWhatItsShapeShowed) {
    const std::string combine = "select all\n menu \"Combine Paths\"", group = "select all\n menu Group",
                      clip = "select all\n menu \"Clip with Path\"",
                      open = "polygon 100,100 100,300 300,300 300,100\n";
    const std::string shapes[] = {
        "polygon 200,100 264,298 95,175 305,175 136,298 200,100", // a star in one line
        "polygon 100,100 300,300 300,100 100,300 100,100",
        "polygon 100,100 200,200 300,300 300,100 200,200 100,300 100,100",
        "rectangle 100,100 250,250\n oval 150,150 300,300\n" + combine,
        "rectangle 100,100 300,300\n rectangle 240,100 300,180\n" + combine,
        "oval 100,100 300,300\n rectangle 100,180 140,220\n polygon 100,300 200,200 300,300\n" + combine,
        open,
        open + "oval 310,100 330,120\n" + group,
        "rectangle 80,80 320,320\n select none\n fill none\n polygon 100,100 200,300 300,100\n" + clip};
    for (const std::string& shape : shapes) {
        Play("new\n fill #c02010\n" + shape);
        Play("select none");
        const auto look = [] {
            std::vector<bool> isPaper;
            for (int y = 80; y < 330; y += 3)
                for (int x = 80; x < 330; x += 3) isPaper.push_back(PixelAt(x, y) == kPaper);
            return isPaper;
        };
        const std::vector<bool> before = look();
        Play("select all\n in Extrude press Apply" + std::string(kFromTheFront));
        const std::vector<bool> after = look();
        int changed = 0; // the front lies a little nearer, and looks larger
        for (size_t i = 0; i < before.size(); ++i) changed += before[i] != after[i];
        EXPECT_LT(changed, 260) << shape;
        EXPECT_EQ(Objects().size(), 1u) << shape;
    }
}

TEST_F(ExtrudeTest, ASolidHasAllItsWallsHoweverItsOutlineIsDrawn) {
    const std::string combine = "\n select all\n menu \"Combine Paths\"";
    const struct {
        std::string crossing, plain;
    } cases[] = {
        {"polygon 100,100 300,300 300,100 100,300 100,100",
         "polygon 100,100 200,200 100,300 100,100\n polygon 300,100 300,300 200,200 300,100" + combine},
        {"rectangle 100,100 300,300\n rectangle 240,100 300,180" + combine,
         "polygon 100,100 240,100 240,180 300,180 300,300 100,300 100,100"},
        {"rectangle 100,100 300,200\n rectangle 160,100 220,300" + combine,
         "rectangle 100,100 160,200\n rectangle 220,100 300,200\n rectangle 160,200 220,300" + combine}};
    for (const auto& [crossing, plain] : cases)
        for (const std::string angles : {"1120=25 1121=-30 1122=0", "1120=-40 1121=35 1122=0"}) {
            std::vector<uint32_t> looks[2];
            for (const bool isPlain : {false, true}) {
                Play("new\n fill #c02010\n" + (isPlain ? plain : crossing) + "\n in Extrude press Apply; " +
                     angles + "; press Apply\n key escape\n select none");
                looks[isPlain] = ViewPixels();
            }
            size_t apart = 0;
            for (size_t i = 0; i < looks[0].size(); ++i) apart += looks[0][i] != looks[1][i];
            EXPECT_LT(apart, 100u) << crossing << angles;
        }
}

TEST_F(ExtrudeTest, OfAClippedMemberOnlyWhatIsSeenIsSolid) {
    const std::string shapes = "new\n rectangle 100,100 300,300\n select none\n"
                               " oval 150,150 250,250\n fill none\n pen none\n",
                      beside =
                          "select none\n fill blue\n rectangle 350,180 400,220\n select all\n menu Group";
    const std::string own = "select all\n menu \"Clip with Path\"\n" + beside,
                      turned = own + "\n answer 180\n menu Turn";
    for (const std::string& clip : {own, turned}) {
        Play(shapes);
        Play(clip + kApply);
        EXPECT_EQ(Extruded().paths.size(), 2u) << clip;
        const SceneBounds bounds = BoundsOf(Objects().back());
        EXPECT_NEAR(bounds.right - bounds.left, 250, 15) << clip;
        EXPECT_NEAR(bounds.bottom - bounds.top, 100, 15) << clip;
    }
}

TEST_F(ExtrudeTest, AClippedShapeOrTextIsASolidOfWhatIsSeenThatNothingClips) {
    const std::string text = "text 150,160 \"mmmmmmmmmmmmmmmmmmmmmm\"\n", go = "answer Continue\n";
    for (const auto& [object, answer] : {std::pair{std::string("rectangle 100,100 300,300\n"), std::string()},
                                         {text, go},
                                         {text + "answer 10\n menu Turn\n", go}}) {
        Play("new\n" + object + "select none\n oval 150,130 200,210\n select all\n menu \"Clip with Path\"");
        const std::vector<uint32_t> before = ViewPixels();
        Play(answer + kApply);
        EXPECT_EQ(host->GetClipPathObject(Objects()[0]), kNoObject) << object;
        const SceneBounds bounds = BoundsOf(Objects()[0]);
        EXPECT_NEAR(bounds.right - bounds.left, 50, 15) << object;
        EXPECT_NEAR((bounds.left + bounds.right) / 2, 175, 5) << object;
        Play("undo\n undo\n select all");
        EXPECT_TRUE(ViewPixels() == before) << object;
    }
}

TEST_F(ExtrudeTest, RoundShapesStayRoundUnlessThatTakesTooManyPoints) {
    constexpr double kRadius = 60, kBeside = 0.1;
    Play("oval 100,100 220,220\n in Extrude press Apply");
    const std::vector<Vec3> points = Extruded().paths.at(0).points;
    for (size_t i = 1; i < points.size(); ++i) {
        const Vec3 a = points[i - 1], b = points[i];
        EXPECT_GT(std::hypot(a.x + b.x, a.y + b.y) / 2, 1 - (kBeside + 0.02) / kRadius) << i;
    }
    std::string bows = "new\n curve";
    for (int i = 0; i < 80; ++i) bows += " " + std::to_string(i * 6) + "," + std::to_string(100 + i % 2 * 50);
    Play(bows + "\n in Extrude press Apply");
    EXPECT_TRUE(IsExtruded(Objects().at(0)));
}

TEST_F(ExtrudeTest, TextIsAskedAboutAndKeepsItsTurn) {
    Play("text 100,100 \"Bolt\"");
    const ZVFixedPoint corner{};
    host->RotateObject(Objects()[0], 10 * kFixedOne, &corner);
    Play("answer Stop\n in Extrude press Apply");
    EXPECT_FALSE(IsExtruded(Objects().at(0)));
    Play("answer Continue\n in Extrude press Apply");
    EXPECT_EQ(Extruded().paths.at(0).contourLengths.size(), 7u);
    EXPECT_TRUE(host->GetObjectMatrix(Objects().at(0), nullptr));
}

TEST_F(ExtrudeTest, ATextInAFrameIsExtrudedUnlessItGoesOnInAnother) {
    Play("tool \"Text Object\"\n drag 20,20 120,50\n tool TEXT\n click 30,30\n type Bolt\n key escape\n"
         "tool Arrow\n select all\n answer Continue\n in Extrude press Apply\n key escape\n undo\n undo");
    EXPECT_EQ(MakeReport().pages[0].objects.at(0).text, "Bolt");
    Play("tool \"Text Object\"\n drag 200,20 300,200\n tool \"Text Link\"\n click 30,30\n click 210,30\n"
         "tool Arrow\n select 30,30");
    EXPECT_THAT(FailureOf("in Extrude press Apply"), HasSubstr("linked text"));
}

TEST_F(ExtrudeTest, SolidsTakeTheirColourFromWhatIsSeen) {
    const struct {
        std::string shapes;
        RGBColor color;
    } cases[] = {{"text 100,100 Bolt\n fill red\n box yellow\n", {0xffff, 0, 0}},
                 {"text 100,100 Bolt\n box yellow", {0xffff, 0xffff, 0xffff}},
                 {"fill red\n line 10,10 90,50", {0xffff, 0xffff, 0xffff}},
                 {"fill none\n rectangle 10,10 50,50\n fill #00ff00\n oval 60,10 90,50\n fill blue\n"
                  " oval 100,10 150,50\n select all\n menu Group",
                  {0, 0xffff, 0}}};
    const void* suite;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Object Transparency Suite", 1, &suite), kNoError);
    for (const auto& [shapes, expected] : cases) {
        Play("new\n" + shapes);
        // The solid fades as they did.
        static_cast<const ObjectTransparencySuite*>(suite)->SetObjectOpacity(Objects()[0], 100);
        const bool isText = host->GetObjectKind(Objects()[0]) == kObjKindText;
        Play((isText ? "answer Continue\n" : "") + std::string("in Extrude press Apply"));
        RGBColor color;
        host->ColorToRGB(
            static_cast<const ColorSpec*>(host->GetFillRecord(host->GetObjectFill(Objects()[0]))), &color);
        EXPECT_EQ(std::tie(color.red, color.green, color.blue),
                  std::tie(expected.red, expected.green, expected.blue))
            << shapes;
        if (isText) {
            EXPECT_EQ(Extruded().paths.at(0).contourLengths.size(), 7u) << "letters alone";
        }
    }
}

TEST_F(ExtrudeTest, TheSolidTakesThePlaceOfItsShape) {
    Play("rectangle 0,0 50,50\n oval 100,100 200,200\n rectangle 300,0 350,50\n select 150,150" +
         std::string(kApply));
    ASSERT_EQ(Objects().size(), 3u);
    EXPECT_TRUE(IsExtruded(Objects()[1]));
}

TEST_F(ExtrudeTest, OddShapesDoNoHarm) {
    for (const std::string shape :
         {"line 100,100 300,100", "line 100,100 100,300", "curve 100,100 200,300 300,100",
          "polygon 100,100 300,300 300,100 100,300 100,100", "rectangle 9,9 9.01,9.01"})
        for (const std::string style : {"Parallel; press Apply", "Circular 1115=60; press Apply\n key return",
                                        "Sweep 1115=60 111=10; press Apply\n key return"}) {
            Play("new\n" + shape + "\n in Extrude Style=" + style + "\n key escape");
            ASSERT_EQ(Objects().size(), 1u) << shape << style;
            for (const Face& face : FacesOf(Objects()[0]))
                for (const PathPoint& point : face.points)
                    ASSERT_TRUE(point.x > -200 && point.x < 700 && point.y > -200 && point.y < 700)
                        << shape << style;
        }
}

TEST_F(ExtrudeTest, RefusalsLeaveTheObjects) {
    std::string zigzag = "polygon 0,300";
    for (int i = 0; i < 600; ++i) zigzag += " " + std::to_string(i) + "," + std::to_string(100 + i % 2 * 50);
    zigzag += " 600,300 0,300";
    const std::string two = "oval 0,0 90,90\n oval 20,20 70,70\n select all\n";
    const struct {
        std::string shapes;
        const char *style, *why;
    } cases[] = {
        {zigzag, "Parallel", "too many points"},
        {"oval 0,0 90,90\n" + zigzag + "\n select all\n menu Group", "Parallel", "too many points"},
        {two + "menu Group", "Circular", "cannot be applied"},
        {two + "menu \"Combine Paths\"", "Sweep", "a Composite Object"},
        {"text 9,99 \"A\"", "Circular", "cannot be applied"},
        {"text 9,99 \"A\"\n place Samples/lake.jpg\n select all\n menu Group", "Parallel", "an Image"}};
    for (const auto& [shapes, style, why] : cases) {
        Play("new\n" + shapes);
        const auto before = MakeReport().pages;
        EXPECT_THAT(FailureOf(std::string("in Extrude Style=") + style + "; press Apply"), HasSubstr(why));
        EXPECT_EQ(MakeReport().pages, before) << why;
    }
}
} // namespace
} // namespace extrude
