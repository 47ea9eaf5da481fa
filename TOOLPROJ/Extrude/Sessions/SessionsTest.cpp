#include "Platform/Host/Ground/StatusLine.h"
#include "TOOLPROJ/Extrude/Testing/ExtrudeTest.h"

#include <cmath>

namespace extrude {
namespace {
struct SessionTest : ExtrudeTest {
    SessionTest() { Play("size document 700,900\n rectangle 200,200 400,300"); }

    void ExtrudeFromTheFront() { Play("in Extrude press Apply; 1120=0 1121=0 1122=0; press Apply"); }
    // A drag from a place beside the solid's centre.
    void Drag(double x, double y, double toX, double toY, const std::string& between = "") {
        const ScreenPoint centre = Extruded().header.view.centre;
        const auto place = [&](double h, double v) {
            return std::to_string(centre.x + h) + "," + std::to_string(centre.y + v);
        };
        Play("down " + place(x, y) + "\n" + between + "\n move " + place(toX, toY) + "\n up");
    }
    static Vec3 Turned(const Vec3& axis) {
        return TransformPoint3D(axis, Extruded().header.view.orientation);
    }
};

TEST_F(SessionTest, TheSolidRollsAndSpins) {
    ExtrudeFromTheFront();
    Drag(20, 20, 60, 20);
    EXPECT_GT(Turned({0, 0, 1}).x, 0.2) << "the front follows the pointer";
    EXPECT_NEAR(Turned({0, 0, 1}).y, 0, 1e-9);
    Play("undo");
    Drag(200, 0, 0, 200);
    EXPECT_NEAR(Turned({1, 0, 0}).y, 1, 0.001);
}

TEST_F(SessionTest, TheSolidRollsWithThePointerAtEveryZoom) {
    ExtrudeFromTheFront();
    Play("answer 50\n menu \"View > Zoom...\"");
    Drag(20, 20, 60, 20);
    const double small = Turned({0, 0, 1}).x;
    Play("undo\n answer 200\n menu \"View > Zoom...\"");
    Drag(20, 20, 60, 20);
    EXPECT_NEAR(Turned({0, 0, 1}).x, small, 0.05);
}

TEST_F(SessionTest, HandlesStretchIt) {
    ExtrudeFromTheFront();
    Drag(100, 0, 150, 30);
    EXPECT_NEAR(Extruded().header.view.size.x, 300, 4);
    EXPECT_EQ(Extruded().header.view.size.y, 100);
    Drag(0, 50, 0, 25, "hold shift");
    EXPECT_NEAR(Extruded().header.view.size.x, 150, 6);
    EXPECT_NEAR(Extruded().header.view.size.z, 15, 1);
    Play("release shift");
    Drag(0, 25, 40, 0);
    EXPECT_EQ(Extruded().header.view.size.y, 4);
}

TEST_F(SessionTest, TheMiddleHandleStaysWithThePointerWhereverItIsTaken) {
    for (const char* shape : {"rectangle 200,190 250,230", "rectangle 200,200 500,206"})
        for (const double aside : {0, 1}) {
            Play("new\n " + std::string(shape) + "\n in Extrude press Apply");
            const double before = Extruded().header.view.size.z;
            Drag(aside, aside, aside - 30, aside + 30);
            EXPECT_GT(Extruded().header.view.size.z, before + 200) << shape << ", " << aside;
            EXPECT_LT(Extruded().header.view.size.z, before + 400) << shape << ", " << aside;
        }
}

TEST_F(SessionTest, AfterARestTheSolidItselfFollows) {
    ExtrudeFromTheFront();
    double meanwhile = 0;
    AddAct("look", [&] { meanwhile = Turned({0, 0, 1}).x; });
    Play("down 320,270\n move 330,270\n move 340,270\n look\n up");
    EXPECT_EQ(meanwhile, 0);
    Play("undo\n down 320,270\n rest 300\n move 330,270\n move 340,270\n look\n up");
    EXPECT_GT(meanwhile, 0);
}

TEST_F(SessionTest, EveryStepIsUndoneAndRedoneExactly) {
    const char* const steps[] = {"in Extrude press Apply",
                                 "drag 320,270 380,240",
                                 "fill blue",
                                 "key escape",
                                 "in Extrude press 502",
                                 "tool TEXT\n tool Arrow",
                                 "drag 300,250 340,400",
                                 "answer click 100 5,60\n in Extrude press 508",
                                 "double 340,400"};
    struct Look {
        std::vector<uint8_t> record;
        SceneBounds bounds;
        bool operator==(const Look&) const = default;
    };
    const auto look = [] {
        ViewPixels(); // drawing keeps the fill's colour in the record
        return Look{IsExtruded(Objects().at(0)) ? BytesOf(Objects()[0]) : std::vector<uint8_t>(),
                    BoundsOf(Objects()[0])};
    };
    std::vector<Look> looks{look()};
    for (const char* step : steps) {
        Play(step);
        looks.push_back(look());
    }
    const std::vector<uint32_t> last = ViewPixels();
    for (size_t i = std::size(steps); i-- > 0;) {
        Play("undo");
        ASSERT_TRUE(look() == looks[i]) << "undoing " << steps[i];
    }
    for (size_t i = 0; i < std::size(steps); ++i) {
        Play("redo");
        ASSERT_TRUE(look() == looks[i + 1]) << "redoing " << steps[i];
    }
    EXPECT_TRUE(ViewPixels() == last);
    Play("size document 701,900\n size document 700,900");
    EXPECT_TRUE(ViewPixels() == last) << "nothing stale stayed on the screen";
}

TEST_F(SessionTest, LeavingTheEditingMovesNothing) {
    Play("in Extrude press Apply\n key escape");
    const ScreenPoint centre = Extruded().header.view.centre;
    Play("in Extrude press 500\n key escape\n in Extrude press 503\n key escape");
    EXPECT_EQ(Extruded().header.view.centre.x, centre.x);
    EXPECT_EQ(Extruded().header.view.centre.y, centre.y);
    const SceneBounds frame = BoundsOf(Objects()[0]);
    EXPECT_NEAR((frame.left + frame.right) / 2, centre.x, 0.001);
    EXPECT_NEAR((frame.top + frame.bottom) / 2, centre.y, 0.001);
}

TEST_F(SessionTest, WhatClipsTheSolidStaysWhereItIs) {
    Play("new\n rectangle 60,60 300,240\n in Extrude press Apply\n key escape\n select none\n"
         " polygon 100,100 250,130 200,200 100,100\n select all\n menu \"Clip with Path\"\n"
         " in Extrude 1120=40 1121=60 1122=0; press Apply\n key escape\n select none");
    EXPECT_NE(PixelAt(115, 108), 0xffffffu);
    EXPECT_EQ(PixelAt(190, 215), 0xffffffu);
}

TEST_F(SessionTest, TheAxisIsDraggedAroundTheProfile) {
    const struct {
        const char* way;
        int32_t axis;
        double distance;
        Vec3 size;
    } cases[] = {{"", 1, 1, {400, 100, 400}},
                 {"drag 400,250 500,250", 1, 2, {600, 100, 600}},
                 {"drag 400,250 300,280", 0, 1, {200, 200, 200}},
                 {"drag 400,250 300,220 300,150", 0, -2, {200, 300, 300}},
                 {"drag 400,250 300,220 150,220", 1, -1.5, {500, 100, 500}}};
    for (const auto& [way, axis, distance, size] : cases) {
        Play("select all\n in Extrude Style=Sweep 111=270 1115=9; press Apply\n" + std::string(way) +
             "\n key return");
        const RevolutionParameters revolution = Extruded().paths.at(0).record.revolution;
        EXPECT_EQ(revolution.axis, axis) << way;
        EXPECT_NEAR(revolution.axisDistance, distance, 0.03) << way;
        EXPECT_EQ(revolution.endAngle, 270);
        EXPECT_EQ(revolution.steps, 9);
        const Vec3 apart = Extruded().header.view.size - size;
        EXPECT_LT(Dot3(apart, apart), 30) << way;
        Play("undo");
        ASSERT_FALSE(IsExtruded(Objects().at(0)));
    }
}

TEST_F(SessionTest, ATurnedSolidStandsOnTheAxisThatWasDragged) {
    Play("new\n rectangle 100,100 150,200\n in Extrude Style=Circular; press Apply\n drag 150,150 250,150\n"
         " key return");
    EXPECT_NEAR(Extruded().header.view.centre.x, 250, 0.01);
    EXPECT_NEAR(Extruded().header.view.centre.y, 150, 0.01);
}

TEST_F(SessionTest, ABendIsAsLargeAsItsPartOfTheTurn) {
    const struct {
        int angle;
        Vec3 size;
    } cases[] = {{90, {100, 60, 100}}, {180, {200, 60, 100}}, {270, {200, 60, 200}}, {90, {100, 60, 100}}};
    Play("new\n oval 60,60 120,120\n in Extrude Style=Sweep Angle=90 \"# of Steps\"=40; press Apply\n"
         " drag 120,90 160,90\n key return");
    const ScreenPoint first = Extruded().header.view.centre;
    for (const auto& [angle, size] : cases) {
        Play("in Extrude Angle=" + std::to_string(angle) + "; press Apply");
        const Vec3 apart = Extruded().header.view.size - size;
        EXPECT_LT(Dot3(apart, apart), 4) << angle;
    }
    EXPECT_NEAR(Extruded().header.view.centre.x, first.x, 2);
}

TEST_F(SessionTest, ATurnedSolidThatWaitsForItsAxisLeavesNothingElsewhere) {
    for (const std::string way : {"page new", "document new", "layer hide"}) {
        Play("new\n rectangle 60,60 120,140\n in Extrude Style=Circular; press Apply\n" + way +
             "\n select none");
        const std::vector<uint32_t> empty = ViewPixels();
        EXPECT_EQ(PixelAt(100, 100), 0xffffffu) << way;
        Play("drag 100,100 160,140\n select none");
        EXPECT_TRUE(ViewPixels() == empty) << way;
    }
}

TEST_F(SessionTest, SavingKeepsWhatCanBeRedone) {
    Play("in Extrude press Apply");
    const std::vector<uint8_t> before = BytesOf(Objects()[0]);
    Play("drag 300,250 340,290\n key escape\n select none");
    const std::vector<uint32_t> turned = ViewPixels();
    Play("undo\n undo\n save kept.orvane\n redo\n select none");
    EXPECT_TRUE(ViewPixels() == turned);
    Play("undo\n undo\n undo");
    EXPECT_FALSE(IsExtruded(Objects()[0]));
    Play("redo\n redo\n redo\n select none");
    EXPECT_TRUE(ViewPixels() == turned);
}

TEST_F(SessionTest, ALockedSolidStaysAsItIs) {
    Play("in Extrude press Apply\n key escape\n menu Lock");
    for (const char* acts : {"press 500", "press Apply"})
        EXPECT_NE(FailureOf("in Extrude " + std::string(acts)), "") << acts;
    Play("menu Unlock\n in Extrude press 500; press Apply\n key escape");
}

TEST_F(SessionTest, AStraightLineBecomesATube) {
    for (const std::string way : {"", "drag 150,150 180,150"}) {
        Play("new\n line 100,100 100,200\n in Extrude Style=Circular; press Apply\n" + way +
             "\n key return\n key escape\n select none");
        const double across = way.empty() ? 100 : 160;
        EXPECT_NEAR(Extruded().header.view.size.x, across, 1);
        for (const double part : {0.2, 0.5, 0.8})
            EXPECT_NE(PixelAt(int(100 + part * across), 150), 0xffffffu) << way << part;
    }
}

TEST_F(SessionTest, AnOpenProfileIsShownMirrored) {
    Play("new\n fill none\n pen none\n polygon 100,100 150,150 100,200\n in Extrude Style=Circular; press "
         "Apply");
    EXPECT_NE(PixelAt(175, 125), 0xffffffu);
}

TEST_F(SessionTest, TakesItsHintAlongWhenItEnds) {
    ExtrudeFromTheFront();
    Play("move 300,250");
    EXPECT_NE(StatusLineText(kToolPrompt), "");
    Play("key escape");
    EXPECT_EQ(StatusLineText(kToolPrompt), "");
}

TEST_F(SessionTest, ASweepThatIsGivenUpLeavesNothing) {
    Play("select none");
    const std::vector<uint32_t> before = ViewPixels();
    for (const std::string end : {"undo", "tool Arrow"}) {
        Play("select all\n in Extrude Style=Circular; press Apply");
        EXPECT_FALSE(ViewPixels() == before);
        Play(end);
        EXPECT_TRUE(ViewPixels() == before) << end;
        EXPECT_EQ(Objects().size(), 1u);
    }
    Play("select all\n in Extrude Style=Sweep 111=360; press Apply\n double 10,10");
    EXPECT_EQ(Extruded().header.style, kCircular);
}
} // namespace
} // namespace extrude
