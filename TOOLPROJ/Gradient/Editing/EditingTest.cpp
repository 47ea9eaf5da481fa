#include "Platform/Host/Ground/Undo/Undo.h"
#include "TOOLPROJ/Gradient/Testing/GradientTest.h"

namespace {

struct VectorToolTest : GradientTest {
    // From black at 50,100 to white at 250,100.
    void EditDirectional() {
        Play("rectangle 50,50 250,150");
        Fill(kGradientDirectional, Fraction2(0, 0.5), Fraction2(1, 0.5), kGradientRelativePoints);
        Play("tool \"Vector Gradient\"");
    }
};

TEST_F(VectorToolTest, RefusesWhatItCannotEdit) {
    EXPECT_NE(FailureOf("tool \"Vector Gradient\"").find("does not apply"), std::string::npos);
}

TEST_F(VectorToolTest, ObjectsShareAGradientThatIsDraggedAcrossThem) {
    Play("rectangle 0,0 100,200\n rectangle 200,0 300,200\n select all");
    const Image before = Drawn();
    Play("menu \"Gradient Fills\"\n in Gradient Style=Directional\n tool \"Vector Gradient\"\n drag 0,100 "
         "300,100");
    const Image after = Drawn();
    EXPECT_NEAR(after.Level(75, 20), 64, 3);
    EXPECT_NEAR(after.Level(225, 20), 191, 3);
    EXPECT_EQ(UndoText(), "Undo Vector Gradient");
    Play("undo");
    EXPECT_EQ(Drawn(), before);
    Play("redo");
    EXPECT_EQ(Drawn(), after);

    // Each keeps its part when it is made narrower, stored, and then edited alone.
    Play("tool Arrow\n select 50,50\n drag 100,100 50,100\n save shared.orvane\n open shared.orvane");
    EXPECT_NEAR(Drawn().Level(37, 20), 64, 3);
    Play("select 25,50\n tool \"Vector Gradient\"\n drag 150,100 100,100");
    EXPECT_NEAR(Drawn().Level(25, 20), 64, 3);
}

TEST_F(VectorToolTest, ArrowheadsHaveTheGradientOfTheirLine) {
    Play("menu \"Gradient Fills\"\n menu \"Palettes Give Pens\"\n in Gradient Style=Directional 38=90");
    for (const int slope : {0, 40}) { // a level line has no height in which the gradient could lie
        const auto end = [=](int x, int side) {
            return std::to_string(x) + "," + std::to_string(100 + side);
        };
        Play("new 300,200\n line " + end(40, -slope) + " " + end(260, slope) +
             "\n pen black 6 Both\n in Gradient press Apply\n select none");
        const Image drawn = Drawn();
        EXPECT_LE(Difference(drawn.At(55, 100 - slope * 95 / 110), 0xff0000), 30) << slope;
        EXPECT_LE(Difference(drawn.At(245, 100 + slope * 95 / 110), 0x0000ff), 30) << slope;
    }
}

TEST_F(VectorToolTest, UndoTakesTheHandlesAwayWithTheGradient) {
    Play("rectangle 50,50 250,150");
    const auto before = ViewPixels();
    Play("menu \"Gradient Fills\"\n tool \"Vector Gradient\"\n drag 80,100 180,100\n click 150,90\n undo");
    EXPECT_EQ(ViewPixels(), before);
}

TEST_F(VectorToolTest, HandlesMoveThePointsAndTheEditorLeavesNoTrace) {
    EditDirectional();
    EXPECT_EQ(UndoText(), "Undo Enter Gradient Edit Session");
    const std::vector<uint32_t> entered = ViewPixels();
    Play("drag 250,100 200,80 150,100");
    EXPECT_NEAR(Drawn().Level(100, 60), 127, 3);
    const std::vector<uint32_t> dragged = ViewPixels();
    Play("hold alt\n drag 50,100 100,100\n release alt");
    EXPECT_NEAR(Drawn().Level(150, 60), 127, 3);
    Play("undo");
    EXPECT_EQ(ViewPixels(), dragged);
    Play("undo");
    EXPECT_EQ(ViewPixels(), entered);
    Play("undo");
    EXPECT_EQ(suite->GetCurrentGradientObject(), kNoObject);
    Play("redo\n redo");
    EXPECT_EQ(ViewPixels(), dragged);
    Play("key escape");
    EXPECT_EQ(Selected(), Objects());
    Play("select none");
    for (const int x : {50, 53, 100, 150, 153}) EXPECT_EQ(PixelAt(x, 100), Drawn().At(x, 100)) << x;
}

TEST_F(VectorToolTest, StopsAreAddedMovedAndDraggedAway) {
    EditDirectional();
    Play("context 100,100 red");
    EXPECT_EQ(Positions(RecordOf(Objects()[0])), (std::vector{0, 25, 100}));
    Play("drag 100,100 200,100\n context 250,100 blue");
    EXPECT_LE(Difference(Drawn().At(200, 60), 0xff0000), 6);
    EXPECT_LE(Difference(Drawn().At(249, 60), 0x0000ff), 10);
    Play("drag 200,100 200,140");
    EXPECT_EQ(Positions(RecordOf(Objects()[0])), (std::vector{0, 100}));
    for (int x = 60; x < 245; x += 7) Play("context " + std::to_string(x) + ",100 red");
    EXPECT_EQ(RecordOf(Objects()[0]).stopCount, 29);
}

TEST_F(VectorToolTest, RingsAndSweepsHaveTheirOwnHandles) {
    Play("rectangle 50,20 250,180");
    Fill(kGradientRectangular, Fraction2(0.25, 0.25), Fraction2(0.5, 0.75));
    Play("tool \"Vector Gradient\"\n drag 250,100 175,100"); // out of the end of the stop line
    EXPECT_EQ(Positions(RecordOf(Objects()[0])), (std::vector{0, 75, 100}));
    Play("context 125,80 red"); // the innermost ring is the last stop's
    EXPECT_LE(Difference(Drawn().At(125, 80), 0xff0000), 12);
    Play("drag 150,140 70,40\n key escape"); // across the first corner
    EXPECT_LE(Difference(Drawn().At(85, 50), 0xff0000), 12);

    Fill(kGradientRadial, Fraction2(0.5, 0.5), Fraction2(0.6, 0.5));
    Play("tool \"Vector Gradient\"\n drag 150,100 100,100\n drag 250,100 100,190"); // the second is 150
                                                                                    // pixels away
    EXPECT_NEAR(Drawn().Level(100, 170), 0, 3);
    EXPECT_NEAR(Drawn().Level(200, 100), 127, 3);
}

TEST_F(VectorToolTest, AStopOfASweepLiesWhereItsColourIs) {
    Play("rectangle 50,20 250,180");
    for (const uint32_t flags : {kGradientFullSweep, kGradientFullSweep | kGradientReverseSweep}) {
        Fill(kGradientRadial, Fraction2(0.5, 0.5), Fraction2(0.5, 0.4), flags);
        Play("tool \"Vector Gradient\"\n context 230,60 red");
        EXPECT_LE(Difference(Drawn().At(230, 60), 0xff0000), 20) << flags;
        Play("drag 284,33 284,167\n key escape"); // its handle on the circle of 150 pixels
        EXPECT_LE(Difference(Drawn().At(230, 140), 0xff0000), 20) << flags;
    }
}

TEST_F(VectorToolTest, AGradientOutlineIsEditedAsOutline) {
    Play("rectangle 50,50 250,150\n fill #808080\n pen black 20\n menu \"Gradient Fills\"\n"
         " menu \"Palettes Give Pens\"\n in Gradient Style=Directional 38=90; press Apply\n"
         " menu \"Palettes Give Fills\"\n tool \"Vector Gradient\"\n drag 250,100 150,100");
    EXPECT_EQ(Drawn().At(150, 100), 0x808080u);
    EXPECT_EQ(Drawn().At(170, 50), Drawn().At(240, 50));
}

TEST_F(VectorToolTest, LettersGetAnOutlineForAGradient) {
    Play("text 50,50 HHH\n menu \"Gradient Fills\"\n menu \"Palettes Give Pens\"");
    const auto plain = ViewPixels();
    Play("select all\n in Gradient press Apply");
    const auto outlined = ViewPixels();
    EXPECT_NE(outlined, plain);
    Play("undo");
    EXPECT_EQ(ViewPixels(), plain);
    Play("redo");
    EXPECT_EQ(ViewPixels(), outlined);
    Play("pen none");
    EXPECT_EQ(ViewPixels(), plain);
    Play("double 55,58\n key control+a\n in Gradient press Apply\n key escape\n tool Arrow\n select all");
    EXPECT_EQ(ViewPixels(), outlined) << "the word is all of the text";
}

TEST_F(VectorToolTest, AColourThatIsDroppedOnAHandleIsItsColour) {
    EditDirectional();
    Play("menu \"Gradient Fills\"\n answer red\n in Gradient press 28; drag 28 5,5 page 250,100");
    EXPECT_LE(Difference(Drawn().At(150, 60), 0x800000), 6);
}

struct TransparencyTest : GradientTest {
    TransparencyTest() { Play("rectangle 50,50 250,150\n fill black"); }
    void FadeIn() { Play("tool \"Directional Transparency\"\n drag 50,100 250,100"); }
};

TEST_F(TransparencyTest, TheFrameOfAnOpaqueObjectIsBlueOnAnyOutline) {
    Play("pen black");
    const auto before = ViewPixels();
    Play("tool \"Radial Transparency\"");
    EXPECT_EQ(PixelAt(100, 50), 0xffu);
    Play("tool Arrow");
    EXPECT_EQ(ViewPixels(), before);
}

TEST_F(TransparencyTest, ADragFadesTheObjectInAndUndoIsExact) {
    const Image opaque = Drawn();
    FadeIn();
    const Image faded = Drawn();
    EXPECT_NEAR(faded.Level(100, 60), 191, 3);
    EXPECT_EQ(UndoText(), "Undo Vector Transparency");
    Play("context 150,100 5603=20");
    const Image withStop = Drawn();
    EXPECT_NEAR(withStop.Level(150, 60), 204, 3);
    EXPECT_NEAR(withStop.Level(100, 60), 229, 3);
    Play("key delete");
    EXPECT_EQ(Drawn(), opaque);
    for (const Image& image : {withStop, faded, opaque}) {
        Play("undo");
        EXPECT_EQ(Drawn(), image);
    }
    Play("redo\n redo\n save faded.orvane\n open faded.orvane");
    EXPECT_EQ(Drawn(), withStop);
}

TEST_F(TransparencyTest, OnALockedLayerNothingIsEdited) {
    Play("rectangle 50,50 250,150\n fill blue\n tool \"Directional Transparency\"\n drag 60,100 240,100\n"
         "layer lock");
    const auto before = ViewPixels();
    Play("drag 60,70 60,140");
    EXPECT_EQ(suite->GetCurrentGradientObject(), kNoObject);
    EXPECT_EQ(ViewPixels(), before);
}

TEST_F(TransparencyTest, ItFollowsMovesTurnsAndCopies) {
    FadeIn();
    const Image faded = Drawn();
    Play("tool Arrow\n drag 150,100 170,130");
    EXPECT_EQ(Drawn().Level(120, 90), faded.Level(100, 60));
    Play("undo");
    EXPECT_EQ(Drawn(), faded);
    const ZVFixedPoint centre{100 * kFixedOne, 150 * kFixedOne};
    host->RotateObject(Objects()[0], 90 * kFixedOne, &centre);
    EXPECT_NEAR(Drawn().Level(150, 150), 191, 3);
    Play("select all\n menu Cut\n menu Paste");
    EXPECT_NEAR(Drawn().Level(150, 150), 191, 16); // a little aside
}

TEST_F(TransparencyTest, AnotherToolMakesItOneOfItsKind) {
    Play("tool \"Rectangular Transparency\"\n drag 125,75 175,125");
    EXPECT_NEAR(Drawn().Level(70, 100), 186, 4);
    const Image rectangular = Drawn();
    Play("tool \"Rectangular Transparency\"\n tool \"Elliptical Transparency\"");
    EXPECT_LT(Drawn().Level(70, 100), 150);
    Play("undo");
    EXPECT_EQ(Drawn(), rectangular);
}

TEST_F(TransparencyTest, AColourThatIsDroppedOnAHandleGivesItsOpacity) {
    FadeIn();
    Play("menu \"Gradient Fills\"\n answer #404040\n in Gradient press 28; drag 28 5,5 page 50,100");
    EXPECT_NEAR(Drawn().Level(50, 60), 64, 3);
}

} // namespace
