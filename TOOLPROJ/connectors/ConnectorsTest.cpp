#include "Core/API/Connectors.h"
#include "Core/API/ObjectMessages.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <cmath>
#include <gmock/gmock.h>
#include <random>

namespace {

struct Point {
    double x, y;
};
Point At(ZVFixedPoint point) {
    return {point.h / 65536.0, point.v / 65536.0};
}
double Distance(Point a, Point b) {
    return std::hypot(a.x - b.x, a.y - b.y);
}
std::string Place(Point point) {
    return std::to_string(point.x) + "," + std::to_string(point.y);
}

struct ConnectorsTest : SceneTest {
    explicit ConnectorsTest(const std::vector<std::string>& modules = {"connectors"}) : SceneTest(modules) {}

    static bool IsLine(ObjectRef object) {
        return OwnerCode(host->GetObjectInfo(object, kInfoOwner)) == kToolCodeConnectors;
    }
    static ConnectorRecord& RecordOf(ObjectRef line) {
        return *static_cast<ConnectorRecord*>(host->GetObjectData(line));
    }
    static std::vector<ObjectRef> Lines() {
        std::vector<ObjectRef> all;
        host->ForEachObject(
            [](ObjectRef object, void* list) {
                static_cast<std::vector<ObjectRef>*>(list)->push_back(object);
                return 0;
            },
            &all, kObjKindTool);
        return all;
    }
    static double LengthOf(ObjectRef line) {
        return Distance(At(RecordOf(line).startPoint), At(RecordOf(line).endPoint));
    }

    // 40 points square.
    ObjectRef Box(double x, double y, const std::string& kind = "rectangle") {
        Play(kind + " " + Place({x - 20, y - 20}) + " " + Place({x + 20, y + 20}) + "\nfill #c0d0ff");
        return Selected().at(0);
    }
    ObjectRef Join(ConnectorLinkType type, const std::string& places) {
        Play("tool connectors:" + std::to_string(type) + "\ndrag " + places + "\ntool Arrow");
        const ObjectRef line = Selected().at(0);
        Play("select none");
        return line;
    }
    static Point CentreOf(ObjectRef object) {
        const SceneBounds bounds = BoundsOf(object);
        return {(bounds.left + bounds.right) / 2, (bounds.top + bounds.bottom) / 2};
    }
    static void ExpectAt(Point point, double x, double y) {
        EXPECT_LT(Distance(point, {x, y}), 0.02) << Place(point);
    }

    static Point AnchorOf(ObjectRef object, ConnectorAnchor anchor) {
        if (IsLine(object))
            return At(anchor == kAnchorStart ? RecordOf(object).startPoint : RecordOf(object).endPoint);
        FixedRect frame;
        host->GetObjectLocalBounds(object, &frame);
        const bool isOnCurve = host->GetObjectKind(object) == kObjKindOval && anchor % 2 == 0;
        const auto place = [&](double low, double high, int third) {
            return Fixed((low + high) / 2 + (third - 1) * (high - low) / 2 * (isOnCurve ? M_SQRT1_2 : 1));
        };
        ZVFixedPoint point{place(frame.top, frame.bottom, anchor / 3),
                           place(frame.left, frame.right, anchor % 3)};
        Matrix matrix;
        host->GetObjectMatrix(object, &matrix);
        host->TransformPoint(&point, &matrix);
        return At(point);
    }
    static void ExpectEndsOnAnchors() {
        const auto isThere = hostGlobals->hostServices->pages->GetObjectLayer;
        for (const ObjectRef line : Lines()) {
            const ConnectorRecord& record = RecordOf(line);
            if (isThere(record.startObject)) {
                EXPECT_LT(Distance(At(record.startPoint), AnchorOf(record.startObject, record.startAnchor)),
                          0.05);
            }
            if (isThere(record.endObject)) {
                EXPECT_LT(Distance(At(record.endPoint), AnchorOf(record.endObject, record.endAnchor)), 0.05);
            }
        }
    }
    void Reopen() { Play("save lines.orvane\nopen " + Written("lines.orvane")); }
};

struct ConnectorsWithTextsTest : ConnectorsTest {
    ConnectorsWithTextsTest() : ConnectorsTest({"connectors", "Find", "Speller"}) {}
};

TEST_F(ConnectorsTest, AClickOnALineIsExplainedInHelpMode) {
    Join(kLinkBasic, "20,20 200,100");
    Play("menu \"What Is This?\"\ndouble 110,60");
    EXPECT_EQ(StatusLineText(1), "bring up the smart line manager");
}

TEST_F(ConnectorsTest, EndsHoldOnToWhatIsSeenOfAClippedObject) {
    // Also of one that is turned, and of a member of a clipped group.
    for (const std::string act : {"", "answer 45\nmenu \"Object > Turn...\"",
                                  "rectangle 270,270 290,290\nselect all\nmenu \"Object > Group\""}) {
        SCOPED_TRACE(act);
        Play("new 600,600\nfill #c0d0ff\nrectangle 100,100 300,300\n" + act + "\nselect none");
        const ObjectRef line = Join(kLinkBasic, "500,200 300,200");
        const auto expectEndAt = [&](double x, double y) { ExpectAt(At(RecordOf(line).endPoint), x, y); };
        Play("oval 150,150 250,250\nselect none\nselect 152,200 200,110\nmenu \"Clip with Path\"");
        if (act.find("Turn") == std::string::npos) expectEndAt(250, 200);
        EXPECT_NEAR(Distance(At(RecordOf(line).endPoint), {200, 200}), 50, 0.05) << "on the curve";

        const ObjectRef second = Join(kLinkBasic, "200,500 200,245");
        ExpectAt(At(RecordOf(second).endPoint), 200, 250);
        const ObjectRef beside = Join(kLinkBasic, "500,500 280,280");
        ExpectAt(At(RecordOf(beside).endPoint), 280, 280);
        Play("drag 200,200 230,190");
        ExpectAt(At(RecordOf(second).endPoint), 230, 240);
        Play("undo\nselect none\nselect 200,200\nmenu \"Release Clip\"");
        EXPECT_GT(Distance(At(RecordOf(line).endPoint), {200, 200}), 99);
    }
}

TEST_F(ConnectorsTest, EndsHoldOnToWhatIsSeenOfAClippedLineWhicheverWayItRuns) {
    for (const std::string line :
         {"50,50 250,250", "50,250 250,50", "250,50 50,250", "250,250 50,50", "250,150 50,150"}) {
        SCOPED_TRACE(line);
        Play("new 400,400\nline " + line + "\nselect none");
        const bool isLevel = line == "250,150 50,150";
        const ObjectRef before = Join(kLinkBasic, isLevel ? "380,380 250,150" : "380,380 250,250");
        Play("fill none\nrectangle 120,100 200,200\nselect 150,150 120,130\nmenu \"Clip with Path\"");
        const ObjectRef after = Join(kLinkBasic, isLevel ? "380,20 200,150" : "380,20 200,200");
        for (const ObjectRef each : {before, after})
            ExpectAt(At(RecordOf(each).endPoint), 200, isLevel ? 150 : 200);
    }
}

TEST_F(ConnectorsTest, EndsTakeTheAnchorUnderThePointer) {
    const ObjectRef box = Box(100, 100), oval = Box(300, 200, "oval");
    const ObjectRef line = Join(kLinkKinked, "100,118 284,184");
    const ConnectorRecord& record = RecordOf(line);
    EXPECT_EQ(record.startObject, box);
    EXPECT_EQ(record.endObject, oval);
    ExpectAt(At(record.startPoint), 100, 120);
    ExpectAt(At(record.endPoint), 300 - 20 * M_SQRT1_2, 200 - 20 * M_SQRT1_2);
    EXPECT_EQ(Objects().front(), line);
    EXPECT_EQ(MakeReport().pages[0].objects[0].outline, "M100,120 L100,185.858 L285.858,185.858");

    const std::vector<uint32_t> pixels = ViewPixels();
    Play("tool connectors:1\ndrag 90,90 200,50 110,110");
    EXPECT_EQ(Lines().size(), 1u);
    EXPECT_TRUE(ViewPixels() == pixels);
}

TEST_F(ConnectorsTest, EachTypeFollowsInItsWay) {
    const struct {
        ConnectorLinkType type;
        Point other;
    } cases[] = {{kLinkBasic, {300, 100}},
                 {kLinkKinked, {300, 100}},
                 {kLinkLocked, {260, 100}},
                 {kLinkFixedLength, {260, 100}},
                 {kLinkFixedAngle, {300, 100}}};
    for (const auto& [type, place] : cases) {
        SCOPED_TRACE(type);
        Play("new");
        Box(100, 100);
        const ObjectRef other = Box(300, 100), line = Join(type, "100,100 300,100");
        const Report before = MakeReport();
        Play("drag 90,90 50,90");
        ExpectAt(CentreOf(other), place.x, place.y);
        Play("drag 50,90 50,190");
        ExpectEndsOnAnchors();
        if (type == kLinkFixedLength) {
            EXPECT_NEAR(LengthOf(line), 200, 0.01);
        }
        if (type == kLinkFixedAngle || type == kLinkLocked) {
            EXPECT_NEAR(CentreOf(other).y, 200, 0.01);
        }
        const Report after = MakeReport();
        Play("undo\nundo");
        EXPECT_EQ(MakeReport().pages, before.pages);
        Play("redo\nredo");
        EXPECT_EQ(MakeReport().pages, after.pages);
    }
}

TEST_F(ConnectorsTest, LinesFollowWhileTheirObjectIsDragged) {
    bool isThere = false, isHere = false;
    const auto hasInk = [](double x, double y) { return PixelAt(x, y) != 0xffffff; };
    AddAct("look", [&] {
        isThere = hasInk(200, 80);
        isHere = hasInk(150, 180) || hasInk(150, 181);
    });
    Play("new 500,300\n rectangle 50,60 100,100\n rectangle 300,60 350,100\n select none\n"
         "tool \"Smart Lines: Basic\"\n drag 98,80 302,80\n tool Arrow\n select none\n"
         "down 325,62\n move 225,262\n look\n up");
    EXPECT_FALSE(isThere);
    EXPECT_TRUE(isHere);
}

TEST_F(ConnectorsTest, ALockedObjectHoldsTheDraggedOneOnItsCircle) {
    const ObjectRef pivot = Box(300, 300);
    const ObjectRef weight = Box(400, 300), line = Join(kLinkFixedLength, "300,300 400,300");
    Play("select 290,290\nmenu Lock\nselect none\ndrag 410,310 310,510");
    ExpectAt(CentreOf(pivot), 300, 300);
    ExpectAt(CentreOf(weight), 300, 400);
    EXPECT_NEAR(LengthOf(line), 100, 0.01);
    Play("drag 300,350 350,350"); // the line itself can't be moved
    ExpectAt(CentreOf(weight), 300, 400);
    ExpectEndsOnAnchors();
}

TEST_F(ConnectorsTest, LinesOfATriangleMeetAtAJoint) {
    const ConnectorLinkType cases[][3] = {{kLinkFixedLength, kLinkFixedLength, kLinkFixedLength},
                                          {kLinkFixedLength, kLinkFixedLength, kLinkFixedAngle},
                                          {kLinkFixedAngle, kLinkFixedAngle, kLinkFixedAngle},
                                          {kLinkBasic, kLinkFixedLength, kLinkFixedLength}};
    for (const auto& types : cases) {
        Play("new");
        Box(100, 300);
        const ObjectRef top = Box(200, 200);
        Box(300, 300);
        const ObjectRef lines[] = {Join(types[0], "100,300 200,200"), Join(types[1], "200,200 300,300"),
                                   Join(types[2], "100,300 300,300")};
        const int32_t before[] = {RecordOf(lines[0]).constraint, RecordOf(lines[1]).constraint,
                                  RecordOf(lines[2]).constraint};
        Play("drag 90,310 130,330");
        ExpectEndsOnAnchors();
        EXPECT_GT(Distance(CentreOf(top), {240, 220}), 5); // not all as one piece
        for (int i = 0; i < 3; ++i) EXPECT_EQ(RecordOf(lines[i]).constraint, before[i]) << i;
    }
}

TEST_F(ConnectorsTest, ADraggedLineTakesItsObjectsAlongAndLeavesClicksBesideItAlone) {
    const ObjectRef a = Box(100, 100), b = Box(300, 300);
    Join(kLinkBasic, "100,100 300,300");
    Play("click 250,150");
    EXPECT_TRUE(Selected().empty());
    Play("drag 200,200 230,200");
    ExpectAt(CentreOf(a), 130, 100);
    ExpectAt(CentreOf(b), 330, 300);
}

TEST_F(ConnectorsTest, AnEndIsDraggedToAnotherObjectAndLinesOnItStayAttached) {
    Box(100, 100);
    const ObjectRef c = Box(400, 400), line = Join(kLinkBasic, "100,100 300,200");
    const ObjectRef branch = Join(kLinkBasic, "500,100 299,199");
    ASSERT_EQ(RecordOf(branch).endObject, line);
    const Report before = MakeReport();
    Play("click 200,150\ndrag 300,200 400,400");
    EXPECT_EQ(RecordOf(line).endObject, c);
    EXPECT_EQ(UndoText(), "Undo Reshape");
    Play("select none\ndrag 410,410 410,460");
    ExpectAt(At(RecordOf(branch).endPoint), 400, 450);
    Play("undo\nundo");
    EXPECT_EQ(MakeReport().pages, before.pages);
    Play("select none\ndrag 410,410 410,460");
    ExpectAt(At(RecordOf(line).endPoint), 300, 200);
}

TEST_F(ConnectorsTest, TheManagerSetsLengthAngleAndDirections) {
    Box(100, 300);
    const ObjectRef b = Box(300, 300), line = Join(kLinkBasic, "100,300 300,300");
    const auto manage = [&](const std::string& answer) {
        host->DeselectAll();
        host->AddToSelection(line);
        Play("answer " + answer + "; press OK\nmenu \"Edit Points\"");
    };
    manage("\"Type of link\"=\"Fixed Length\" 1411=2"); // inches
    ExpectAt(CentreOf(b), 244, 300);
    manage("\"Type of link\"=\"Fixed Angle\" 1411=0"); // upwards
    ExpectAt(CentreOf(b), 100, 156);
    EXPECT_NEAR(RecordOf(line).fixedAngle / 65536.0, M_PI / 2, 1e-4);
    manage("\"Type of link\"=Basic");
    ExpectAt(CentreOf(b), 100, 156);
    manage("\"Type of link\"=Locked");
    Play("select none\ndrag 90,310 140,310");
    ExpectAt(CentreOf(b), 150, 156);
    manage("\"Type of link\"=Kinked \"Vertical stop\"=yes");
    Reopen();
    EXPECT_EQ(RecordOf(Lines().at(0)).kinks.endVertical, 1);
}

TEST_F(ConnectorsTest, KinkedLinesLeaveTurnedBoxesStraight) {
    for (const std::string group : {"", "menu Group\n"}) {
        SCOPED_TRACE(group);
        Play("new");
        Box(200, 200);
        Box(400, 300);
        const ObjectRef line = Join(kLinkKinked, "200,220 380,300"); // down, and to the right
        const auto directions = [&] {
            return std::pair(int(RecordOf(line).kinks.startVertical), int(RecordOf(line).kinks.endVertical));
        };
        ASSERT_EQ(directions(), std::pair(1, 0));
        Play("select all\n" + group + "answer 90\n menu Turn");
        EXPECT_EQ(directions(), std::pair(0, 1));
        Play("undo");
        EXPECT_EQ(directions(), std::pair(1, 0));
        Play("redo\n answer 180\n menu Turn\n select none");
        EXPECT_EQ(directions(), std::pair(0, 1));
        // So do those that are attached afterwards.
        const Point start = At(RecordOf(line).startPoint), end = At(RecordOf(line).endPoint);
        const ObjectRef other = Join(kLinkKinked, Place(start) + " " + Place(end));
        EXPECT_EQ(RecordOf(other).kinks.startVertical, 0);
        EXPECT_EQ(RecordOf(other).kinks.endVertical, 1);
    }
}

TEST_F(ConnectorsTest, ALengthIsSetFromTheEndThatIsLocked) {
    const ObjectRef a = Box(100, 300), b = Box(300, 300);
    Join(kLinkBasic, "100,300 300,300");
    Play("select 290,290\nmenu Lock\nselect none");
    Play("answer \"Type of link\"=\"Fixed Length\" 1411=2; press OK\ndouble 200,300"); // inches
    ExpectAt(CentreOf(a), 156, 300);
    ExpectAt(CentreOf(b), 300, 300);
}

TEST_F(ConnectorsTest, CopiesAreAttachedToCopies) {
    for (const std::string copy : {"menu Duplicate", "menu Copy\nmenu Paste"}) {
        SCOPED_TRACE(copy);
        Play("new");
        const ObjectRef a = Box(100, 100), b = Box(300, 100);
        Join(kLinkBasic, "100,100 300,100");
        Play("select 90,90 200,100\n" + copy);
        ASSERT_EQ(Lines().size(), 2u);
        const ObjectRef line = Lines().back(), box = Objects().back();
        EXPECT_EQ(RecordOf(line).startObject, box);
        EXPECT_FALSE(RecordOf(line).endObject);
        host->MoveObjectBy(box, 0, 100 << 16);
        ExpectEndsOnAnchors();
        ExpectAt(CentreOf(a), 100, 100);
        ExpectAt(CentreOf(b), 300, 100);
    }
}

TEST_F(ConnectorsTest, DeletedObjectsAreLeftAloneUntilTheyAreBack) {
    Box(100, 100);
    const ObjectRef b = Box(300, 100);
    Join(kLinkLocked, "100,100 300,100");
    Play("select 200,100\nmenu Delete\nselect 90,90\nmenu Delete\nundo\ndrag 90,90 90,190");
    ExpectAt(CentreOf(b), 300, 100);
    Play("undo\nundo\nselect none\ndrag 90,90 90,190");
    ExpectAt(CentreOf(b), 300, 200);
    Play("menu Delete");
    ForgetUndo();
    Reopen();
    Play("drag 310,210 310,260");
    EXPECT_FALSE(RecordOf(Lines().at(0)).startObject);
    ExpectAt(At(RecordOf(Lines().at(0)).startPoint), 100, 250);
}

TEST_F(ConnectorsTest, LinesThatAReaderHasBuiltAreJoinedAlsoInACircle) {
    const ObjectRef a = Join(kLinkFixedLength, "100,100 200,100"), b = Join(kLinkBasic, "200,300 100,300");
    RecordOf(b).startPoint = RecordOf(a).endPoint;
    RecordOf(b).endPoint = RecordOf(a).startPoint;
    for (const auto& [line, other] : {std::pair{a, b}, {b, a}}) {
        RecordOf(line).startAnchor = kAnchorEnd;
        RecordOf(line).endAnchor = kAnchorStart;
        RelinkConnectorParams request{line, other, other, 0};
        host->SendNotification(kNotifyRelinkConnector, &request);
        EXPECT_TRUE(request.succeeded || line == b);
    }
    host->MoveObjectBy(a, 30 << 16, 40 << 16);
    ExpectEndsOnAnchors();
    ExpectAt(At(RecordOf(b).endPoint), 130, 140);
}

TEST_F(ConnectorsTest, ARecordOfTheOtherByteOrderKeepsItsDirections) {
    ConnectorRecord record{};
    record.startObject = {0x07000000};
    record.linkType = ConnectorLinkType(0x05000000);
    record.kinks = {0x0100, 0};
    SwapDataParams params{&record, sizeof record};
    EXPECT_EQ(application.Send(kToolCodeConnectors, kMsgSwapObjectData, &params), 1);
    EXPECT_EQ(record.startObject.value, 7);
    EXPECT_EQ(record.kinks.startVertical, 1);
}

TEST_F(ConnectorsTest, LinesFollowATextThatGrowsAsItIsTyped) {
    const ObjectRef box = Box(300, 60);
    Play("select none\ntext 40,60 \"Start\"\nselect none");
    const ObjectRef text = Objects().at(1);
    Join(kLinkBasic, "282,60 " + Place({BoundsOf(text).right - 1, CentreOf(text).y}));
    const SceneBounds before = BoundsOf(text);
    Play("tool TEXT\nclick " + Place({before.right - 2, before.top + 5}) +
         "\nkey end\ntype \" with more words\"\nkey escape\ntool ARRW\nselect none");
    EXPECT_GT(BoundsOf(text).right, before.right + 50);
    ExpectEndsOnAnchors();
    const SceneBounds after = BoundsOf(text);
    Play("drag " + Place(CentreOf(box)) + " 320,160");
    EXPECT_EQ(BoundsOf(text), after);
    Play("undo\nundo");
    EXPECT_EQ(BoundsOf(text), before);
    ExpectEndsOnAnchors();
    Play("redo");
    EXPECT_EQ(BoundsOf(text), after);
    ExpectEndsOnAnchors();
}

// The speller and Find have the text stored after its change, or between letters that come fast.
TEST_F(ConnectorsWithTextsTest, LinesAndTheirTextsAreUndoneTogether) {
    Box(300, 60);
    Play("select none\ntext 40,60 \"Some words\"\nselect none");
    Join(kLinkBasic, "282,60 " + Place({BoundsOf(Objects().at(1)).right - 1, 66}));
    for (const char* acts :
         {"double 50,66\nkey end\ntype \" and more\"\nkey escape",
          "menu Find\nin Find Find=words \"Change To\"=\"longer words\"; press \"Change all\""}) {
        SCOPED_TRACE(acts);
        const auto before = MakeReport().pages;
        Play(acts);
        const auto after = MakeReport().pages;
        ExpectEndsOnAnchors();
        Play("undo");
        EXPECT_EQ(MakeReport().pages, before);
        ExpectEndsOnAnchors();
        Play("redo");
        EXPECT_EQ(MakeReport().pages, after);
        ExpectEndsOnAnchors();
    }
}

// In a tree no links contradict each other; with more lines than that, ends still keep to their anchors.
TEST_F(ConnectorsTest, RandomChangesKeepEndsOnTheirAnchors) {
    for (unsigned seed = 0; seed < 8 && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        const bool isTree = seed % 2 == 0;
        std::mt19937 random(seed);
        const auto below = [&](size_t count) { return int(random() % count); };
        Play("new 500,400");
        std::vector<Point> places;
        for (int i = 0; i < 6; ++i) {
            places.push_back({80.0 + 150 * (i % 3), 80.0 + 200 * (i / 3) + 17 * i});
            Box(places.back().x, places.back().y, i % 2 ? "oval" : "rectangle");
        }
        const auto near = [&](int i) {
            return Place({places[i].x + 15 * (below(3) - 1), places[i].y + 15 * (below(3) - 1)});
        };
        for (int i = 1; i < (isTree ? 6 : 10); ++i)
            if (const int other = below(std::min(i, 6)); other != i % 6)
                Join(ConnectorLinkType(1 + below(5)), near(other) + " " + near(i % 6));
        for (int step = 0; step < 30 && !HasFailure(); ++step) {
            std::vector<ObjectRef> shapes = Objects();
            std::erase_if(shapes, IsLine);
            if (host->CountMembers(shapes[0]) > 0) { // undo has brought the group back
                Play("select all\nmenu Ungroup");
                continue;
            }
            host->DeselectAll();
            host->AddToSelection(shapes[below(shapes.size())]);
            std::vector<std::pair<ObjectRef, ConnectorRecord>> before;
            for (const ObjectRef line : Lines()) before.emplace_back(line, RecordOf(line));
            const std::string move = "drag " + Place(CentreOf(Selected()[0])) + " " +
                                     Place({50.0 + below(400), 50.0 + below(300)});
            const std::string turn = "answer " + std::to_string(below(360)) + "\nmenu Turn";
            const Point corner = AnchorOf(Selected()[0], 5);
            const std::string resize = "drag " + Place(corner) + " " + Place({corner.x + 9, corner.y + 7});
            const std::string turnAsGroup =
                "select all\nmenu \"Object > Group\"\n" + turn + "\nkey up\nmenu Ungroup";
            const std::string acts[] = {move,        resize,           "key left",
                                        turn,        "menu Duplicate", "select all\n" + turn,
                                        turnAsGroup, "undo",           ""};
            const int act = below(std::size(acts));
            SCOPED_TRACE(acts[act]);
            acts[act].empty() || (acts[act] == "undo" && UndoText().empty()) ? Reopen() : Play(acts[act]);
            ExpectEndsOnAnchors();
            for (const auto& [line, record] : before)
                if (isTree && act < 4 && record.linkType != kLinkKinked &&
                    !host->IsMemberOf(kSelection, line)) {
                    EXPECT_NEAR(RecordOf(line).constraint, record.constraint, 255) << record.linkType;
                }
        }
    }
}

TEST_F(ConnectorsTest, ALabelComesAlongWhenALinkPullsItsBox) {
    const ObjectRef box = Box(50, 50), far = Box(250, 150);
    Play("rectangle 240,145 260,155\n select 231,131 240,145\n menu Group\n rectangle 255,135 265,140");
    const ObjectRef label = host->GetMember(host->GetEnclosingGroup(far), 1), beside = Selected().at(0);
    Join(kLinkLocked, "70,70 231,131");
    Play("drag 35,35 45,55");
    ExpectAt(CentreOf(box), 60, 70);
    ExpectAt(CentreOf(far), 260, 170);
    ExpectAt(CentreOf(label), 260, 170);
    ExpectAt(CentreOf(beside), 260, 137.5);
    Play("undo");
    ExpectAt(CentreOf(label), 250, 150);
}

TEST_F(ConnectorsTest, ArrowheadsAreAsSmallAsThePlacedChart) {
    Play("new 400,100\n pen black 4 End");
    Join(kLinkBasic, "0,50 400,50");
    Play("save chart.orvane\n new 100,100\n place chart.orvane 0,0 80,80\n select none");
    EXPECT_NE(PixelAt(78, 40), 0xffffffu);
    EXPECT_EQ(PixelAt(71, 42), 0xffffffu);
}

} // namespace
