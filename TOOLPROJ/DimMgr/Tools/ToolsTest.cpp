#include "Platform/Windows/User/Person.h"
#include "TOOLPROJ/DimMgr/Testing/MeasureTest.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsSupersetOf;

namespace {
const std::string kTriangle = "polygon 100,316 388,316 388,100 100,316"; // 4, 3 and 5 inches
const std::string kTurned = "rectangle 200,200 416,344\n answer 30 OK\n menu Turn";
const std::string kCircle = "oval 200,200 344,344";
} // namespace

TEST_F(MeasureTest, DimensionsAreTakenByTheirLinesAndTexts) {
    Play("fill red\n rectangle 150,200 200,180\n select none");
    Make(kDimOblique, "60,60 360,300 230,150");
    const ObjectRef box = Objects().front(), dimension = Objects().back();
    const std::pair<const char*, ObjectRef> places[] = {
        {"175,190", box}, {"112,56", dimension}, {"230,150", dimension}};
    for (const auto& [place, object] : places) {
        Play("tool Arrow\n select none\n click " + std::string(place));
        EXPECT_EQ(Selected(), std::vector{object}) << place;
    }
}

TEST_F(MeasureTest, KnownFiguresReadRightly) {
    const std::string hypotenuse = "244,208 200,150", corner = "200,316 244,208 200,280";
    const std::string own = "\"Custom units\"=yes ";
    const struct {
        std::string figure, unit;
        DimSubtype tool;
        std::string settings, clicks, text;
    } cases[] = {
        {kTriangle, "Inches", kDimHorizontal, "Precision=x", "100,316 388,100 244,350", "4\" "},
        {kTriangle, "Points", kDimVertical, "", "100,316 388,100 420,200", "216.0 pt. "},
        {kTriangle, "Centimeters", kDimOblique, "Precision=x.xxxx", "100,316 388,100 200,150",
         "12.7000 cm. "},
        {kTriangle, "Millimeters", kDimObjectSide, "Precision=x.xx", hypotenuse, "127.00 mm. "},
        {kTriangle, "Picas", kDimPerpendicular, "Precision=x.xxx", "244,208 388,316 300,280", "14.400 pica "},
        {kTriangle, "Feet", kDimObjectSide, "\"Precision=x x/x\"", hypotenuse, " 0' 5\" "},
        {kTriangle, "Inches", kDimPerpendicular, "\"Precision=x x/x\"", "244,208 388,316 300,280",
         "2 3/8\" "},
        {kTriangle, "Inches", kDimObjectSide, own + "Units=Centimeter 2044=10 Symbol=m.", hypotenuse,
         "127.0 m. "},
        {kTriangle, "Inches", kDimObjectSide, own + "Scale=0.1 2044=1000", hypotenuse, "50000.0\" "},
        {kTriangle, "Inches", kDimObjectSide, "Tolerance=One", hypotenuse,
         "5.0\" |\xB1"
         "0.5"},
        {kTriangle, "Inches", kDimObjectSide, "Tolerance=Two Upper=0.2", hypotenuse, "5.0\" |+0.2|-0.5"},
        {kTriangle, "Picas", kDimObjectSide, "Tolerance=Limit", hypotenuse, "30.5 pica |29.5 pica "},
        {kTriangle, "Inches", kDimAngular, "Precision=x.xxx", corner, "36.870\xB0"},
        {kTriangle, "Inches", kDimAngular, own + "Units=Deg-'", corner,
         "36\xB0"
         "52'"},
        {kTriangle, "Inches", kDimAngular, own + "\"Units=Deg-'-\\\"\"", corner,
         "36\xB0"
         "52'11\""},
        {kTriangle, "Inches", kDimAngular, own + "Units=Radians Symbol=rad. Precision=x.xxxx", corner,
         "0.6435 rad."},
        {kTriangle, "Inches", kDimAngular, "Tolerance=Limit", corner, "37.4\xB0|36.4\xB0"},
        {kTriangle, "Inches", kDimArea, "", "300,300", "Area = 6.0 sq. \""},
        {kTriangle, "Points", kDimPerimeter, "", "300,300", "Perimeter = 864.0 pt. "},
        {"rectangle 100,100 300,300", "Points", kDimArea, "\"Precision=x x/x\"", "150,150",
         "Area =  40000  sq. pt."},
        {"line 100,100 300,100", "Points", kDimArea, "", "150,100", "Area = N.A."},
        {kCircle, "Inches", kDimRadial, "\"R,D symbols\"=Leading", "272,200 400,150", "R|1.0\" "},
        {kCircle, "Centimeters", kDimDiameter, "\"R,D symbols\"=Trailing Precision=x.xx", "272,200 272,100",
         "5.08 cm. |D"},
        {kCircle, "Inches", kDimArea, "Precision=x.xx", "272,272", "Area = 3.14 sq. \""},
        {"oval 200,200 400,300", "Points", kDimRadial, "", "300,200 300,100", "50.0 pt. "},
        {"oval 200,200 400,300", "Points", kDimObjectSide, "", "300,200 300,100", "200.0 pt. "},
        {"oval 200,200 400,300", "Points", kDimObjectSide, "", "+alt 300,200 -alt 450,250", "100.0 pt. "},
        {"oval 200,200 400,300\n answer 90 OK\n menu Turn", "Points", kDimRadial, "", "300,150 300,100",
         "100.0 pt. "},
        {"oval 200,200 400,200", "Points", kDimRadial, "", "250,200 450,200", "0.0 pt. "},
        {"curve 100,100 200,50 300,100", "Points", kDimObjectSide, "", "101,100 150,20", "111.8 pt. "},
        {kTurned, "Inches", kDimObjectSide, "Precision=x.xxx", "272,209.6 250,170", "3.000\" "},
        {kTurned, "Inches", kDimAngular, own + "\"Units=Deg-'-\\\"\"", "272,209.6 401.5,218 350,200",
         "90\xB0"
         "0'0\""},
        {"line 100,100 200,100\n line 100,200 150,200\n select all\n menu \"Object > Group\"\n answer 180 "
         "OK\n menu Turn",
         "Points", kDimObjectSide, "", "175,100 175,50", "50.0 pt. "},
    };
    const DimModuleRecord fresh = Module();
    for (const auto& each : cases) {
        SCOPED_TRACE(each.text);
        Module() = fresh;
        Play("new 500,400\n fill none\n menu \"Units > " + each.unit + "\"\n" + each.figure);
        Make(each.tool, each.clicks, each.settings);
        EXPECT_EQ(each.tool < kDimArea ? LastText() : MakeReport().pages[0].objects.back().text, each.text);
    }
}

TEST_F(MeasureTest, LaysOutLinearDimensions) {
    const struct {
        DimSubtype tool;
        std::string settings, clicks;
        Texts lines;
    } cases[] = {
        {kDimHorizontal,
         "\"Text display\"=Above",
         "100,100 200,150 150,80",
         {"100,95.5 100,71", "200,145.5 200,71", "<100,80 200,80>"}},
        // Out of the gap at a measured point: to its far edge, but an oblique one to the near edge.
        {kDimHorizontal, "\"Text display\"=Above", "100,100 200,150 150,98", {"<100,104.5 200,104.5>"}},
        {kDimOblique, "\"Text display\"=Above", "100,100 200,100 150,98", {"<100,95.5 200,95.5>"}},
        {kDimVertical, "\"Arrows inside\"=no", "100,100 100,200 60,150", {"60,82 60,100>", "60,218 60,200>"}},
        {kDimHorizontal,
         "\"Leading character\"=Right",
         "100,100 200,100 260,80",
         {"200,80 260,80", "260,80 269,80"}},
        {kDimPerpendicular, "\"Text display\"=Below", "50,300 200,200 250,250", {"<250,300 250,200>"}},
    };
    const DimModuleRecord fresh = Module();
    Play("line 20,300 80,300");
    for (const auto& each : cases) {
        Module() = fresh;
        Make(each.tool, each.clicks, each.settings);
        EXPECT_THAT(Last().lines, IsSupersetOf(each.lines)) << each.settings;
    }
}

TEST_F(MeasureTest, TheLineMakesRoomForItsText) {
    Make(kDimHorizontal, "100,100 300,100 +alt 130,60 -alt");
    const Texts lines = Last().lines;
    ASSERT_EQ(lines.size(), 4u);
    const double gapStart = std::stod(lines[2].substr(lines[2].find(' '))), gapEnd = std::stod(lines[3]);
    EXPECT_NEAR(gapStart + gapEnd, 400, 0.1);
    EXPECT_GT(gapEnd - gapStart, 25);
    EXPECT_TRUE(lines[2].starts_with("<100,60 ") && lines[3].ends_with(" 300,60>"));
    EXPECT_EQ(PixelAt(111, 62), 0u) << "the arrowhead lies within the witness lines";
    EXPECT_EQ(PixelAt(95, 60), 0xffffffu);
}

TEST_F(MeasureTest, RunsAreOneGroupAndOneChange) {
    UsePoints();
    Use(kDimHorizontal, "\"Text display\"=Above Precision=x");
    const struct {
        DimSubtype tool;
        std::string clicks;
        Texts texts;
        std::string line;
    } cases[] = {
        {kDimHorizontalChain,
         "100,100 200,110 150,60 260,120 +shift 230,30 -shift",
         {"100 pt. ", "60 pt. "},
         "<200,60 260,60>"},
        {kDimVerticalChain,
         "100,100 110,200 60,150 120,260 +shift 30,230 -shift",
         {"100 pt. ", "60 pt. "},
         "<60,200 60,260>"},
        {kDimHorizontalDatum,
         "100,100 200,110 150,60 260,120 230,30",
         {"100 pt. ", "160 pt. "},
         "<100,30 260,30>"},
        {kDimVerticalDatum,
         "100,100 110,200 60,150 120,260 30,230",
         {"100 pt. ", "160 pt. "},
         "<30,100 30,260>"},
        {kDimObliqueChain,
         "100,100 180,160 170,90 190,230 +shift 230,100 -shift",
         {"100 pt. ", "50 pt. "},
         "<210,120 250,150>"},
        {kDimObliqueDatum,
         "100,100 180,160 170,90 190,230 220,65",
         {"100 pt. ", "150 pt. "},
         "<160,20 280,110>"},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(each.tool);
        Make(each.tool, each.clicks);
        Play("key escape");
        ASSERT_EQ(Objects().size(), 1u);
        EXPECT_EQ(Selected(), Objects());
        Play("undo\n redo");
        EXPECT_EQ(Last().texts, each.texts);
        EXPECT_THAT(Last().lines, Contains(each.line));
        Play("undo");
        EXPECT_TRUE(Objects().empty());
    }
}

TEST_F(MeasureTest, ARunOfOneNeedsNoGroupHoweverItEnds) {
    for (const char* end : {"key delete", "tool Radial", "click 200,150", "save a.orvane"}) {
        SCOPED_TRACE(end);
        Make(kDimHorizontalChain, "100,100 200,100 150,60");
        Play(end);
        ASSERT_EQ(Objects().size(), 1u);
        EXPECT_EQ(LastRecord().subtype, kDimHorizontal);
        EXPECT_EQ(LastRecord().points[12].h, kDimHorizontalChain);
        Play("undo");
        EXPECT_TRUE(Objects().empty());
    }
}

TEST_F(MeasureTest, EscapeDropsTheDimensionThatFollowsThePointer) {
    Play("tool measure:1\n click 100,100\n click 200,100\n move 150,60\n key escape");
    EXPECT_TRUE(Objects().empty());
    Play("tool \"Horizontal Chain\"\n click 100,100\n click 200,100\n click 150,60\n click 300,100\n key "
         "escape");
    ASSERT_EQ(Objects().size(), 1u);
    EXPECT_EQ(BoundsOf(Objects()[0]).right, 200);
}

TEST_F(MeasureTest, WhatCannotBeMeasuredBeepsAndLeavesNothing) {
    Play("line 100,100 300,100\n line 100,200 300,200\n line 100,300 300,300.5");
    const struct {
        DimSubtype tool;
        const char* clicks;
    } cases[] = {
        {kDimOblique, "50,50 50,50"},
        {kDimHorizontal, "50,50 50,90"},
        {kDimPerpendicular, "150,100 400,100"},
        {kDimAngular, "150,100 150,200"},
        {kDimAngular, "150,100 200,300"},
        {kDimRadial, "150,100"},
        {kDimObjectSide, "50,50"},
        {kDimObliqueChain, "50,50 50,50"},
        {kDimArea, "50,50"},
    };
    for (const auto& each : cases) {
        const int beeps = person::CountBeeps();
        Make(each.tool, each.clicks);
        Play("key escape");
        EXPECT_EQ(person::CountBeeps(), beeps + 1) << each.clicks;
        EXPECT_EQ(Objects().size(), 3u) << each.clicks;
    }
    Use(kDimHorizontal);
    hostGlobals->hostServices->pages->SetLayerLocked({1}, true);
    EXPECT_EQ(FailureOf("click 50,50"), "the object is locked");
}

TEST_F(MeasureTest, AnglesAtACrossingFollowTheClicksAndTheQuadrantKey) {
    Play("line 50,300 550,300\n line 100,450 500,150");
    Make(kDimAngular, "400,300 420,210 360,280");
    EXPECT_EQ(LastText(), "36.9\xB0") << "although the ends of the lines lie far from its frame";
    Make(kDimAngular, "150,300 420,210 290,200");
    EXPECT_EQ(LastText(), "143.1\xB0");
    Make(kDimAngular, "450,300 460,180 +control -control 300,420");
    EXPECT_EQ(LastText(), "143.1\xB0");
    EXPECT_THAT(Last().arcs, Contains("<180 143>"));
}

TEST_F(MeasureTest, ArcsReachTheirTextAndTheirLines) {
    Play("line 300,300 400,300\n line 200,200 200,100");
    Make(kDimAngular, "350,300 200,150 235.4,335.4");
    EXPECT_THAT(Last().lines, ElementsAre("295.5,300 241.1,300", "200,204.5 200,258.9"));
    EXPECT_THAT(Last().arcs, Contains("<270 90>"));
    EXPECT_THAT(Last().arcs, Contains(testing::StartsWith("0 ")));
    Make(kDimAngular, "350,300 200,150 350,100", "\"Arrows inside\"=no");
    EXPECT_THAT(Last().lines, ElementsAre("404.5,300 459,300", "200,95.5 200,41"));
    EXPECT_THAT(Last().arcs, ElementsAre("<0 4", "266 4>"));
}

TEST_F(MeasureTest, AVertexFarAwayStillGivesItsAngle) {
    Play("line 100,100 500,100\n line 100,400 500,406");
    Make(kDimAngular, "200,100 300,403 300,250", "Precision=x.xxx");
    EXPECT_EQ(LastText(), "0.859\xB0");
    Play("select none");
    EXPECT_NE(PixelAt(300, 180), 0xffffffu);
}

TEST_F(MeasureTest, DrawsAtOvals) {
    Play("oval 200,250 400,350");
    Make(kDimCentreMark, "300,250 +shift 450,310 -shift");
    EXPECT_THAT(Last().lines, ElementsAre("309,300 291,300", "300,291 300,309", "313.5,300 409,300",
                                          "300,286.5 300,241", "286.5,300 191,300", "300,313.5 300,359"));
    EXPECT_EQ(LastRecord().fontName[0] + LastRecord().textStyle.size, 0);
    Make(kDimDiameter, "300,250 100,300", "\"Leading character\"=Automatic");
    EXPECT_THAT(Last().lines, ElementsAre("<400,300 200,300>", "200,300 100,300", "100,300 91,300"));
    Make(kDimDiameter, "300,250 450,300", "\"Arrows inside\"=no");
    EXPECT_THAT(Last().lines, ElementsAre("182,300 200,300>", "450,300 400,300>", "450,300 459,300"));
}

TEST_F(MeasureTest, LabelsAreNotMeasuredBeforeWhatLiesBelowThem) {
    Play("rectangle 72,72 216,144");
    Make(kDimArea, "100,100");
    Make(kDimPerimeter, "105,105");
    EXPECT_EQ(LastText(), "Perimeter = 6.0 \" ");
    Make(kDimHorizontalChain, "72,72 144,144 108,180 216,72 180,180");
    Play("key escape");
    Make(kDimPerimeter, "150,130");
    EXPECT_EQ(LastText(), "Perimeter = 6.0 \" ");
    Play("select all\n key delete\n text 100,100 Word");
    Make(kDimArea, "105,105");
    EXPECT_EQ(Objects().size(), 2u);
}

TEST_F(MeasureTest, PromptAndRubberBandLeaveNoTrace) {
    const auto blank = ViewPixels();
    Play("menu \"Keep Tools Chosen\"");
    Use(kDimOblique);
    Play("move 50,50");
    EXPECT_NE(ViewPixels(), blank);
    std::string shown;
    AddAct("look", [&] { shown = LastText(); });
    Play("click 100,100\n click 244,100\n move 400,400\n look\n click 150,60");
    EXPECT_EQ(shown, "2.0\" ");
    Click("100,200 172,200 150,160");
    EXPECT_EQ(LastText(), "1.0\" ");
    Play("move 300,300\n undo\n undo\n tool Radial");
    EXPECT_EQ(ViewPixels(), blank);
}
