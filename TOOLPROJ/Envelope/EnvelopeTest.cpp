#include "Core/API/ObjectMessages.h"
#include "Core/API/ToolData.h"
#include "Platform/Host/Document/Objects/Outlines.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <cmath>
#include <gmock/gmock.h>

namespace {

constexpr OwnerCode kEnvelope = FourCC("Enve");

struct EnvelopeTest : SceneTest {
    EnvelopeTest() : SceneTest({"Envelope", "connectors", "measure"}) { Play("menu \"Effects > Envelope\""); }

    void Apply(const std::string& style, const std::string& more = "") {
        Play("in Envelope 150=\"" + style + "\" " + more + "; press Apply");
    }
    void Box() { Play("rectangle 100,100 300,200\nfill red"); }

    static std::vector<PathPoint> PointsOf(ObjectRef object) {
        const Block<PointList> list = host->GetObjectPoints(object, true);
        std::vector<PathPoint> points(size_t(list->count));
        host->FixedPointsToDoubles(list->points, points.data(), list->count);
        host->DisposeBlock(list);
        return points;
    }
    // To the outline of the topmost object.
    static double DistanceTo(double x, double y) {
        const std::vector<PathPoint> points = PointsOf(Objects().back());
        const std::vector<PathPoint> line = Flatten({points}, 0.001);
        double nearest = INFINITY;
        for (size_t i = 1; i < line.size(); ++i)
            nearest = std::min(nearest, DistanceToLine({x, y}, line[i - 1], line[i]));
        return nearest;
    }
};

TEST_F(EnvelopeTest, UndoTakesBackFirstWhatIsBeingDrawn) {
    for (const char* acts : {"tool Polygon\nclick 20,20\nclick 80,20",
                             "tool \"Horizontal Chain\"\nclick 20,50\nclick 80,50\nclick 50,20"}) {
        Play("new");
        Box();
        Apply("Straight Line");
        Play("key escape\ntool Arrow");
        Play(acts);
        Play("undo");
        EXPECT_EQ(Objects().size(), 1u) << acts;
        EXPECT_EQ(UndoText(), "Undo Exit Envelope") << acts;
        while (Undo()) {
        }
        EXPECT_TRUE(Objects().empty()) << acts;
    }
}

TEST_F(EnvelopeTest, AnEnvelopeThatWasNotMovedKeepsTheOutline) {
    for (const std::string style :
         {"Warp", "Distort", "Straight Line", "Single Cusp", "Double Cusp", "Bézier", "Warp"}) {
        Play("new\noval 300,400 600,700");
        Apply(style, style == "Warp" ? "Rows=3 Columns=7" : "");
        const std::vector<PathPoint> points = PointsOf(Objects().at(0));
        ASSERT_EQ(points.size(), 16u * 16) << style;
        for (size_t i = 0; i < points.size(); i += 4) // four curves are within 0.03 % of a circle
            EXPECT_NEAR(std::hypot(points[i].x - 450, points[i].y - 550), 150.02, 0.04) << style;
        EXPECT_EQ(BoundsOf(Objects()[0]), (SceneBounds{300, 400, 600, 700})) << style;
        Play("key escape");
    }
}

TEST_F(EnvelopeTest, EachStyleBendsInItsWay) {
    const struct {
        const char *style, *drag;
        PathPoint moved, between; // the dragged node, and where a point of the edge beside it goes
    } cases[] = {
        {"Distort", "100,100 60,60", {60, 60}, {180, 80}},
        {"Warp", "200,100 200,60", {200, 60}, {150, 80}},
        {"Straight Line", "200,100 200,60", {200, 60}, {125, 90}},
        {"Single Cusp", "200,100 200,60", {200, 60}, {150, 68.75}},
        {"Straight Line", "300,100 305,60", {300, 60}, {200, 80}},
        {"Single Cusp", "100,100 105,60", {100, 60}, {200, 90}},
        {"Double Cusp", "300,200 340,195", {340, 200}, {320, 150}},
        {"Bézier", "300,150 340,150", {340, 150}, {320, 125}},
    };
    for (const auto& [style, drag, moved, between] : cases) {
        SCOPED_TRACE(std::string(style) + " " + drag);
        Play("new");
        Box();
        Apply(style);
        Play(std::string("drag ") + drag + "\nkey escape");
        EXPECT_LT(DistanceTo(moved.x, moved.y), 0.02);
        EXPECT_LT(DistanceTo(between.x, between.y), 0.1); // curves are mapped by their control points
        EXPECT_LT(DistanceTo(100, 200), 0.02);
    }
}

TEST_F(EnvelopeTest, ADimensionKeepsItsTwoArrowheads) {
    Play("tool measure:1\n click 100,120\n click 300,120\n click 200,90\n tool Arrow\n select all");
    Apply("Distort");
    static int heads, texts;
    heads = texts = 0;
    host->ForEachNestedObject(
        Objects().at(0),
        [](ObjectRef object, void*) -> int32_t {
            heads +=
                (host->GetStartArrowhead(object) != nullptr) + (host->GetEndArrowhead(object) != nullptr);
            texts += host->GetObjectKind(object) == kObjKindText;
            return 0;
        },
        nullptr);
    EXPECT_EQ(heads, 2);
    EXPECT_EQ(texts, 0);
}

TEST_F(EnvelopeTest, ControlPointsOfShapedEdgesStay) {
    Play("rectangle 100,100 400,200");
    Apply("Single Cusp");
    Play("drag 150,100 150,50");
    EXPECT_EQ(UndoText(), "Undo Envelope");
}

TEST_F(EnvelopeTest, EveryStepIsUndoneAndRedoneExactly) {
    Play("text 100,100 \"Wave\"");
    std::vector<Report> states{MakeReport()};
    Apply("Distort");
    const SceneBounds letters = BoundsOf(Objects().at(0));
    EXPECT_LT(letters.bottom - letters.top, 10); // of the letters, not of their frame
    const std::string corner = std::to_string(letters.right) + "," + std::to_string(letters.bottom);
    const std::string acts[] = {"drag " + corner + " 300,200", "key escape",           "select all\nkey down",
                                "menu \"Edit Points\"",        "drag 300,201 350,260", "key right"};
    for (const std::string& act : acts) {
        states.push_back(MakeReport());
        Play(act);
    }
    EXPECT_EQ(BoundsOf(Objects()[0]).left, letters.left);
    const Report last = MakeReport();
    for (auto state = states.rbegin(); state != states.rend(); ++state) {
        Play("undo");
        EXPECT_EQ(MakeReport().pages, state->pages) << RedoText();
    }
    for (size_t i = 0; i < states.size(); ++i) Play("redo");
    EXPECT_EQ(MakeReport().pages, last.pages);
    Play("key escape\nundo\nundo");
    EXPECT_EQ(MakeReport().pages, states.back().pages);
    Play("key escape");
    EXPECT_TRUE(host->IsObjectShown(Objects()[0]));
}

TEST_F(EnvelopeTest, TheOutlineFollowsMovesTurnsAndFiles) {
    Box();
    Apply("Distort");
    Play("drag 100,100 60,60\nkey escape\ndrag 200,150 300,350\nanswer 180\nmenu Turn");
    Play("save bent.orvane\nopen " + Written("bent.orvane"));
    Play("double 250,330\ndrag 400,400 360,360\nkey escape");
    EXPECT_EQ(BoundsOf(Objects().at(0)), (SceneBounds{160, 260, 360, 360}));
    EXPECT_LT(DistanceTo(160, 360), 0.02); // mapped from the first points, not once more
}

TEST_F(EnvelopeTest, TemplatesAreAcquiredAppliedAndDeleted) {
    Box();
    EXPECT_NE(FailureOf("in Envelope press Apply"), "");
    for (const char* drag : {"100,100 200,100", "300,200 200,200"}) {
        Play("new");
        Box();
        Apply("Distort");
        Play(std::string("drag ") + drag +
             "\nkey escape\nselect all\nin Envelope 150=Template; press Acquire");
    }
    Play("rectangle 400,400 500,600\nin Envelope click 160 20,20; press Apply");
    EXPECT_EQ(Selected(), std::vector{Objects().back()});
    EXPECT_LT(DistanceTo(425, 500), 0.02);
    EXPECT_GT(DistanceTo(400, 400), 20);
    Play("undo\nselect all\nrectangle 400,400 500,600\nin Envelope press Delete; click 160 20,20; press "
         "Apply");
    EXPECT_GT(DistanceTo(500, 600), 20);
}

TEST_F(EnvelopeTest, AGroupWithALockedMemberIsRefused) {
    Play("oval 10,10 50,50");
    const ObjectRef oval = Selected().at(0);
    Box();
    Play("select all\nmenu \"Object > Group\"");
    host->SetObjectFlags(oval, kObjectLocked);
    EXPECT_NE(FailureOf("in Envelope 150=Warp; press Apply"), "");
    EXPECT_FALSE(host->HasObjectToolData(Objects().at(0)));
}

TEST_F(EnvelopeTest, AGroupWithAClippedPartIsRefused) {
    const std::string apply = "\nin Envelope 150=Warp; press Apply",
                      group = "\nselect all\nmenu \"Object > Group\"";
    Box();
    Play("select none\noval 120,120 180,180\nselect all\nmenu \"Clip with Path\"");
    EXPECT_EQ(FailureOf(apply + "\nkey escape"), "");
    Play("undo\nundo\nselect none\nrectangle 10,10 50,50" + group);
    EXPECT_NE(FailureOf(apply), "");
    Play("select none\nrectangle 10,60 50,90" + group);
    EXPECT_NE(FailureOf(apply), "");
}

TEST_F(EnvelopeTest, SmartLinesGoOverToTheEnvelopedObject) {
    Box();
    Play("tool connectors:1\ndrag 295,150 500,150\ntool Arrow\nselect 150,150");
    Apply("Distort");
    Play("drag 300,100 400,100\nkey escape");
    EXPECT_EQ(BoundsOf(Objects()[0]).left, 400);
    Play("undo\nundo\nundo\ndrag 150,150 100,150");
    EXPECT_EQ(BoundsOf(Objects()[0]).left, 250);
}

TEST_F(EnvelopeTest, RecordsAreCheckedBeforeTheyMapOrAreSwapped) {
    Box();
    Apply("Warp");
    Play("drag 200,100 200,60\nkey escape");
    const ObjectRef object = Objects().at(0);
    int32_t size = host->GetObjectInfo(object, kInfoToolDataSize);
    ASSERT_EQ(size, 68 + 8 * 2 * 24);
    const auto* const words =
        static_cast<const uint32_t*>(host->GetToolDataPointer(host->GetObjectToolData(object)));
    std::vector<uint32_t> record(words, words + size / 4), foreign = record;
    for (uint32_t& word : foreign) host->SwapLongBytes(&word);
    application.Send(kEnvelope, kMsgSwapToolData, foreign.data(), &size);
    EXPECT_EQ(foreign, record);

    const Report before = MakeReport();
    record[3] = 30; // rows
    host->AttachToolData(object, kEnvelope, record.data(), size);
    Play("double 200,150");
    EXPECT_EQ(MakeReport().pages, before.pages);
}

} // namespace
