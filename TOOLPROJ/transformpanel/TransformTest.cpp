// The fields show inches.
#include "Core/API/ToolRequests.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <gmock/gmock.h>

namespace {
using testing::DoubleNear, testing::Pointwise;

struct TransformTest : SceneTest {
    explicit TransformTest(const std::vector<std::string>& modules = {"transformpanel", "connectors"})
        : SceneTest(modules) {
        Play("menu Transform...");
    }

    static HWND Window() { return host->FindPaletteWindow(FourCC("Xfrm"), 0); }
    static double Shown(int32_t item) { return host->GetDialogItemValue(Window(), item); }
    static std::string Typing(const std::string& value) { return "in Transform " + value + "; key return\n"; }
    void Type(const std::string& value) { Play(Typing(value)); }
};

struct TransformWithFlowTest : TransformTest {
    TransformWithFlowTest() : TransformTest({"transformpanel", "textkit"}) {}
};

TEST_F(TransformTest, JoinedObjectsAndTheirSmartLinesStayTogether) {
    using Places = std::vector<SceneBounds>; // of the line and the two objects
    const auto places = [] {
        Places all;
        for (const ObjectRef object : Objects()) all.push_back(BoundsOf(object));
        return all;
    };
    Play("in Transform press 128"); // as one group
    for (const char* type : {"Basic", "Length Link", "Lock Link"}) {
        Play(std::string("new\nrectangle 100,100 200,160\nrectangle 400,100 500,160\ntool \"Smart Lines: ") +
             type + "\"\ndrag 198,130 402,130\ntool Arrow");
        const auto before = MakeReport().pages;
        Type("119=90");
        EXPECT_EQ(places(), (Places{{300, 30, 300, 230}, {200, 0, 300, 60}, {300, 200, 400, 260}})) << type;
        Play("undo\nselect all");
        EXPECT_EQ(MakeReport().pages, before) << type;
        Type("101=1");
        EXPECT_EQ(places(), (Places{{272, 130, 472, 130}, {172, 100, 272, 160}, {472, 100, 572, 160}}))
            << type;
        Play("undo\nin Transform hold shift; click 96 20,18; release shift");
        Type("119=90");
        EXPECT_EQ(places(), (Places{{300, 30, 300, 230}, {270, -70, 330, 30}, {270, 230, 330, 330}})) << type;
    }
}

TEST_F(TransformTest, AButtonThatIsOnStaysOnForWhoAsksForIt) {
    Play("rectangle 20,20 120,70");
    for (const int width : {144, 216}) {
        Type("112=yes; W=" + std::to_string(width / 72));
        EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{20, 20, 20.0 + width, 20.0 + width / 2}));
    }
    Type("112=no; W=1");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{20, 20, 92, 128}));
}

TEST_F(TransformTest, ATurnedAndSkewedObjectHasNoAngleOfAnother) {
    Play("rectangle 100,100 200,160");
    Type("119=30");
    Type("120=20");
    Play("rectangle 300,100 400,160");
    Type("119=45");
    EXPECT_EQ(Shown(119), 45);
    Play("select 150,130");
    EXPECT_EQ(Shown(119), 0);
}

TEST_F(TransformTest, MovesAndSizesAboutTheAnchorAndUndoes) {
    Play("polygon 72,72 216,100 150,144 72,72");
    const auto before = MakeReport().pages;
    Type("101=1");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{144, 72, 288, 144}));
    EXPECT_EQ(Shown(101), 0);
    Play("in Transform 111=Absolute; click 96 35,33");
    EXPECT_EQ(Shown(101), 288);
    Type("107=1");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{216, 72, 288, 144}));
    Play("in Transform press 112");
    Type("115=50");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{252, 108, 288, 144}));
    Play("undo\nundo\nundo");
    EXPECT_EQ(MakeReport().pages, before);
    EXPECT_EQ(Shown(107), 144);
}

TEST_F(TransformTest, ATransformationAndItsInverseGiveTheObjectBack) {
    const std::pair<const char*, const char*> pairs[] = {{"101=2", "101=-2"},
                                                         {"115=250", "115=40"},
                                                         {"119=30", "119=-30"},
                                                         {"\"Skew angle\"=20", "\"Skew angle\"=-20"}};
    for (const char* shape : {"rectangle 72,72 216,144", "line 216,72 72,144", "curve 72,72 100,144 216,90"})
        for (const auto& [there, back] : pairs) {
            Play(shape);
            const SceneBounds before = BoundsOf(Selected()[0]);
            Type(there);
            EXPECT_NE(BoundsOf(Selected()[0]), before) << shape << there;
            Type(back);
            EXPECT_EQ(BoundsOf(Selected()[0]), before) << shape << there;
        }
}

TEST_F(TransformWithFlowTest, ScalingATextScalesItsLetters) {
    Play("text 72,72 \"A label\"");
    const SceneBounds before = BoundsOf(Objects()[0]);
    const std::string halfWidth = std::to_string((before.right - 72) / 144);
    const auto right = 72 + (before.right - 72) / 2, bottom = 72 + (before.bottom - 72) / 2;
    Play("in Transform press 112");
    for (const std::string& value : {std::string("115=50"), "107=" + halfWidth}) {
        Type(value);
        EXPECT_EQ(BoundsOf(Objects().at(0)), (SceneBounds{72, 72, right, bottom})) << value;
        EXPECT_EQ(MakeReport().pages[0].objects[0].text, "A label") << "a frame would be too low for it";
        Play("undo");
    }
    Play("select none\n tool \"Text Object\"\n drag 72,200 200,220\n tool TEXT\n click 80,205\n type Title\n"
         "key escape");
    Type("115=50");
    EXPECT_EQ(BoundsOf(Objects().at(1)), (SceneBounds{72, 200, 136, 210}));
    EXPECT_EQ(MakeReport().pages[0].objects[1].text, "Title");
}

TEST_F(TransformWithFlowTest, ATurnedTextIsLaidOutInTheWidthThatWasTyped) {
    Play("text 150,72 \"Some words of a line\"");
    Type("119=90");
    const SceneBounds before = BoundsOf(Objects()[0]);
    Type("107=0.5");
    const SceneBounds after = BoundsOf(Objects()[0]);
    EXPECT_NEAR(after.bottom - after.top, 36, 0.1);
    EXPECT_GT(after.right - after.left, 2 * (before.right - before.left));
}

TEST_F(TransformWithFlowTest, ATextThatWasTypedBesideAnObstacleShowsItsHeight) {
    Play("oval 145,51 272,109\n menu \"Wrap > Repel\"\n select none\n tool TEXT\n click 143,91\n"
         "type \"harbour \"\n key escape");
    const SceneBounds text = BoundsOf(Objects().at(1));
    EXPECT_NEAR(Shown(108), text.bottom - text.top, 0.1);
}

TEST_F(TransformTest, ATurnedObjectShowsTheWidthThatWasTyped) {
    for (const char* turn : {"119=30", "119=60", "119=-60", "119=-120"}) {
        Play("rectangle 72,72 216,144");
        Type(turn);
        const double height = Shown(108);
        Type("107=3");
        EXPECT_NEAR(Shown(107), 216, 0.02) << turn;
        EXPECT_NEAR(Shown(108), height, 0.02) << turn;
    }
}

TEST_F(TransformTest, TheClipOfATextIsSizedWithItAlsoWhenItIsTurned) {
    for (const char* turn : {"", "119=30", "119=-100"}) {
        SCOPED_TRACE(turn);
        Play("new\ntext 72,72 \"A text that is clipped\"\nselect none\nrectangle 82,72 112,90\nselect all\n"
             "menu \"Clip with Path\"");
        if (*turn) Type(turn);
        // The part of the text's frame that is seen, before the text's own matrix.
        const auto seen = [&] {
            const ObjectRef text = Objects().at(0);
            FixedRect frame, part;
            host->GetObjectLocalBounds(text, &frame);
            host->GetObjectPlacedBounds(host->GetClipPathObject(text), &part);
            const double width = frame.right - frame.left, height = frame.bottom - frame.top;
            return std::vector{(part.left - frame.left) / width, (part.right - frame.left) / width,
                               (part.top - frame.top) / height, (part.bottom - frame.top) / height};
        };
        const std::vector<double> before = seen();
        const auto pixels = ViewPixels();
        Type("107=4");
        EXPECT_THAT(seen(), Pointwise(DoubleNear(0.002), before));
        Play("undo");
        EXPECT_THAT(seen(), Pointwise(DoubleNear(0.0001), before));
        EXPECT_EQ(ViewPixels(), pixels);
    }
}

TEST_F(TransformTest, ShowsLengthsExactlyInTheChosenUnit) {
    const auto text = [](int32_t item) {
        char shown[32];
        host->GetDialogItemText(Window(), item, shown, sizeof shown);
        return std::string(shown);
    };
    Play("rectangle 72,72 216,144\nmenu \"Units > Millimeters\"");
    EXPECT_EQ(text(107), "50.8");
    for (const char* turn : {"119=30", "119=25"}) {
        Type(turn);
        EXPECT_EQ(text(107), "50.8") << turn;
    }
    Type("107=70");
    EXPECT_EQ(text(107), "70");
    EXPECT_EQ(text(108), "25.4");
}

TEST_F(TransformTest, LinesTakeDistanceAngleAndEnds) {
    Play("line 72,72 144,72\nin Transform 111=\"Distance & Angle\"");
    Type("110=2");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{72, 72, 216, 72}));
    Type("109=180");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{72, 72, 72, 216}));
    Play("in Transform 111=\"Start/End Points\"");
    Type("105=3");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{72, 72, 216, 216}));
}

TEST_F(TransformTest, AGroupTurnsAboutItsRotationPoint) {
    Play("rectangle 72,72 144,144\noval 216,72 288,144\nselect all\nin Transform press 128");
    Play("answer OK\n" + Typing("119=90"));
    EXPECT_EQ(BoundsOf(Objects()[1]), (SceneBounds{216, 72, 288, 144}));
    Play("hold shift\nin Transform click 96 2,2\nrelease shift");
    Type("119=90");
    EXPECT_EQ(BoundsOf(Objects()[1]), (SceneBounds{0, 216, 72, 288}));
    Type("108=6");
    EXPECT_EQ(BoundsOf(Objects()[1]), (SceneBounds{0, 360, 72, 504}));
}

TEST_F(TransformTest, ATurnedMemberIsSkewedWithItsGroup) {
    Play("rectangle 144,72 216,144\nrectangle 216,144 288,216");
    Type("119=90");
    Play("select all\nin Transform press 128");
    Type("120=45");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{72, 72, 216, 144}));
    EXPECT_EQ(BoundsOf(Objects()[1]), (SceneBounds{72, 144, 216, 216}));
}

TEST_F(TransformTest, RefusesWhatWouldLoseTheObject) {
    Play("rectangle 72,72 216,144\nin Transform 111=\"Start/End Points\"");
    const std::pair<const char*, const char*> cases[] = {{"105=1", "Width cannot be 0"},
                                                         {"106=1", "Height cannot be 0"},
                                                         {"115=0", "Width/Height cannot be 0"},
                                                         {"120=90", "Unable to skew"},
                                                         {"101=1x", "must be between"}};
    for (const auto& [typed, message] : cases) {
        EXPECT_NE(FailureOf(Typing(typed)).find(message), std::string::npos) << typed;
        EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{72, 72, 216, 144})) << typed;
    }
}

TEST_F(TransformTest, KeepsAScaleWithinItsLimit) {
    Play("rectangle 72,72 82,144");
    Type("115=900");
    EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{72, 72, 122, 144}));
}

TEST_F(TransformTest, SnapsToItsLayouts) {
    const std::pair<const char*, LONG> steps[] = {{"Transform 500,45", 480},
                                                  {"Transform 450,45", 360},
                                                  {"Transform 350,70", 100},
                                                  {"XForm 400,280", 480}};
    for (const auto& [size, width] : steps) {
        Play(std::string("size ") + size);
        RECT area;
        GetClientRect(Window(), &area);
        EXPECT_EQ(area.right, width) << size;
    }
}

TEST_F(TransformTest, AnswersTheBoxOfARectangle) {
    FixedRect box{};
    RectBoxRequest request{
        {40 * kFixedOne, 30 * kFixedOne, 20 * kFixedOne, 10 * kFixedOne}, nullptr, 3, 3, &box};
    const int16_t module = host->FindToolIndex(FourCC("Xfrm"));
    EXPECT_EQ(host->CallTool(module, nullptr, kMsgQueryRectBox, &request), 1);
    EXPECT_EQ(box.left, 30 * kFixedOne);
    EXPECT_EQ(box.bottom, 40 * kFixedOne);
    request.mode = 1;
    EXPECT_EQ(host->CallTool(module, nullptr, kMsgQueryRectBox, &request), 0);
}
} // namespace
