#include "Platform/Host/Ground/Undo/Undo.h"
#include "TOOLPROJ/Gradient/Testing/GradientTest.h"

#include <cmath>

namespace {

// The ramp (24) has 256 pixels for its positions, from 5 on; the geometry control (26) is 93 wide and high.
struct PaletteTest : GradientTest {
    PaletteTest() { Play("rectangle 0,0 300,200\n menu \"Gradient Fills\""); }

    const GradientFillRecord& Applied(const std::string& acts) {
        Play("in Gradient " + acts + "; press Apply");
        return RecordOf(Selected().at(0));
    }
    static std::vector<long> PointsOf(const GradientFillRecord& record) { // in percent: x, y, x, y
        std::vector<long> percent{record.first.h, record.first.v, record.second.h, record.second.v};
        for (long& value : percent) value = std::lround(double(value) * 100 / kFixedOne);
        return percent;
    }
};

TEST_F(PaletteTest, StopsAreAddedMovedRecolouredAndRemoved) {
    const struct {
        const char* acts;
        std::vector<int32_t> positions;
    } steps[] = {
        {"double 24 69,38; double 24 133,38", {0, 25, 50, 100}},
        {"drag 24 5,38 100,38; context 24 262,38", {0, 25, 50, 100}}, // the ends stay
        {"drag 24 69,38 197,38", {0, 50, 75, 100}},
        {"context 24 133,38", {0, 75, 100}},
        {"drag 24 197,38 0,38", {0, 100}},
    };
    for (const auto& step : steps) EXPECT_EQ(Positions(Applied(step.acts)), step.positions) << step.acts;
    EXPECT_EQ(RecordOf(Objects()[0]).stops[0].color.components[0], 0) << "the first stop keeps its colour";

    // The selection stays on a stop that passes another, and no old ramp is drawn.
    Play("answer #00ff00\n in Gradient Style=Directional 38=90; double 24 69,38; double 24 133,38;"
         " drag 24 69,38 197,38; press 28; press Apply");
    EXPECT_LE(Difference(Drawn().At(224, 100), 0x00ff00), 6);
    Play("answer none\n in Gradient press 28; press Apply");
    EXPECT_LE(Difference(Drawn().At(224, 100), 0xffffff), 6);
}

TEST_F(PaletteTest, KindAngleAndGeometry) {
    const struct {
        const char* acts;
        std::vector<long> points;
    } steps[] = {
        {"Angle=450", {50, 50, 75, 50}},
        {"Style=Directional", {50, 50, 100, 50}},
        {"double 26 46,50", {50, 50, 50, 0}},
        {"Style=Elliptical", {40, 40, 60, 60}},
        {"drag 26 45,48 65,48", {61, 40, 81, 59}},
        {"drag 26 74,54 20,10", {22, 11, 61, 40}}, // the corner, across the other one
        {"double 26 40,25", {30, 35, 70, 65}},
    };
    for (const auto& step : steps) EXPECT_EQ(PointsOf(Applied(step.acts)), step.points) << step.acts;
    const uint32_t options =
        kGradientHueBlend | kGradientHueBackward | kGradientFullSweep | kGradientReverseSweep;
    EXPECT_EQ(Applied("Style=Radial Rainbow=yes; press 33; 40=yes; press 41").flags & options, options);
    EXPECT_EQ(Applied("Rainbow=no 40=no").flags & options, 0u);
}

TEST_F(PaletteTest, FollowsTheSelectionAndLeavesItsFillAlone) {
    Fill(kGradientDirectional, Fraction2(0.25, 0.25), Fraction2(0.75, 0.25), kGradientRelativePoints);
    const Image before = Drawn();
    Play("select none\n select 10,10");
    EXPECT_EQ(Drawn(), before);
    Play("rectangle 0,0 100,100\n in Gradient press Apply");
    EXPECT_NEAR(Drawn().Level(25, 50), 64, 3) << "the direction alone";
}

TEST_F(PaletteTest, FollowsUndoAndKeepsWhatIsNotAppliedYet) {
    Applied("Style=Directional");
    Applied("Style=Elliptical");
    Play("undo");
    EXPECT_EQ(Applied("press Apply").kind, kGradientDirectional);
    Play("in Gradient Style=Elliptical\n key right");
    EXPECT_EQ(Applied("press Apply").kind, kGradientElliptical);
    Play("new 300,200\n rectangle 0,0 9,9\n select none\n"
         " in Gradient Style=Rectangular; press Apply; Style=Radial\n undo\n in Gradient press Apply\n"
         " rectangle 0,0 9,9");
    EXPECT_EQ(RecordOf(Selected().at(0)).kind, kGradientRadial) << "with nothing selected";
}

TEST_F(PaletteTest, ShowsTheOneOfFillAndPenThatItGives) {
    Applied("Style=Directional");
    Play("menu \"Palettes Give Pens\"\n in Gradient Style=Elliptical; press Apply\n"
         " menu \"Palettes Give Fills\"");
    EXPECT_EQ(Applied("press Apply").kind, kGradientDirectional);
}

TEST_F(PaletteTest, ApplyGoesOnEditing) {
    Play("in Gradient Style=Directional; press Apply; press Edit; Style=Rectangular; press Apply");
    EXPECT_EQ(RecordOf(Objects()[0]).kind, kGradientRectangular);
    EXPECT_EQ(suite->GetCurrentGradientObject(), Objects()[0]);
}

TEST_F(PaletteTest, ThePreviewIsDraggedOntoObjects) {
    Play("oval 0,0 100,100\n select none\n in Gradient 22=Dawn; drag 25 30,30 page 50,50");
    char name[256];
    host->GetAttributeName(host->GetObjectFill(Objects()[1]), name);
    EXPECT_STREQ(name, "Dawn");
    EXPECT_EQ(host->GetFillKind(host->GetObjectFill(Objects()[0])), kFillColor);
    Play("undo");
    EXPECT_EQ(host->GetFillKind(host->GetObjectFill(Objects()[1])), kFillColor);
}

TEST_F(PaletteTest, SelectedLettersGetTheGradientAlone) {
    Play("text 20,20 \"WWWW\"\n double 30,25\n key home\n hold shift\n key right\n release shift\n"
         " in Gradient press Apply\n key escape");
    const Image drawn = Drawn();
    int last = 0;
    for (int x = 0; x < 300; ++x)
        for (int y = 0; y < 200; ++y)
            if ((drawn.At(x, y) >> 16) != (drawn.At(x, y) >> 8 & 0xff)) last = x; // neither black nor white
    EXPECT_GT(last, 22);
    EXPECT_LT(last, 34);
}

TEST_F(PaletteTest, PensGetGradientsToo) {
    Play("pen black 20\n rectangle 50,50 250,150\n menu \"Palettes Give Pens\"\n in Gradient "
         "Style=Directional 38=90; double 25 30,30");
    EXPECT_NEAR(Drawn().Level(100, 45), 64, 3);
    EXPECT_EQ(Drawn().At(100, 100), 0xffffffu);
}

} // namespace
