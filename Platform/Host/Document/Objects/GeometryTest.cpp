#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Testing/OpenDocument.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

namespace {
class ObjectGeometry : public OpenDocument {};
constexpr ZVFixedPoint At(int v, int h) {
    return {v * kFixedOne, h * kFixedOne};
}
} // namespace

TEST_F(ObjectGeometry, TurnsCounterClockwiseAboutAPointOfThePage) {
    const ObjectRef object = InsertShape(kObjKindRect, Rect(100, 100, 120, 140));
    const ZVFixedPoint corner = At(100, 100);
    RotateObject(object, 90 * kFixedOne, &corner);
    FixedRect local;
    GetObjectLocalBounds(object, &local);
    EXPECT_EQ(local, Rect(100, 100, 120, 140)) << "the frame stays as it was before the matrix";
    EXPECT_TRUE(IsNear(PlacedAt(object), Rect(60, 100, 100, 120)));

    MoveObjectBy(object, 10 * kFixedOne, 5 * kFixedOne);
    EXPECT_TRUE(IsNear(PlacedAt(object), Rect(65, 110, 105, 130)));
    SetObjectMatrix(object, nullptr);
    EXPECT_EQ(PlacedAt(object), Rect(105, 110, 125, 150));
}

// Farther out than the shift of a matrix reaches.
TEST_F(ObjectGeometry, TurnsFarFromThePagesCorner) {
    const ObjectRef object = InsertShape(kObjKindRect, Rect(29000, 30000, 29020, 30040));
    const ZVFixedPoint centre = At(29010, 30020);
    RotateObject(object, 270 * kFixedOne, &centre);
    EXPECT_TRUE(IsNear(PlacedAt(object), Rect(28990, 30010, 29030, 30030)));
    RotateObject(object, -90 * kFixedOne, &centre);
    EXPECT_TRUE(IsNear(PlacedAt(object), Rect(29000, 30000, 29020, 30040)));
    OffsetObject(object, -30000 * kFixedOne, -28000 * kFixedOne);
    EXPECT_TRUE(IsNear(PlacedAt(object), Rect(1000, 0, 1020, 40)));
}

TEST_F(ObjectGeometry, ShrinksFarFromThePagesCorner) {
    const ObjectRef object = InsertShape(kObjKindRect, Rect(40, 2000, 360, 10000));
    const ZVFixedPoint centre = At(200, 6000);
    Matrix matrix;
    host->SetIdentityMatrix(&matrix);
    host->ScaleMatrixAbout(&centre, kFixedOne / 32, kFixedOne / 32, &matrix);
    host->TransformObject(object, &matrix);
    EXPECT_TRUE(IsNear(PlacedAt(object), Rect(195, 5875, 205, 6125)));
    OffsetObject(object, -5800 * kFixedOne, 0);
    EXPECT_TRUE(IsNear(PlacedAt(object), Rect(195, 75, 205, 325)));
}

TEST_F(ObjectGeometry, StaysWhereItIsWhenItEntersAndLeavesATurnedGroup) {
    const ObjectRef group = GroupOf({MakeShape(kObjKindOval, Rect(0, 0, 100, 200))});
    InsertObject(group);
    const ZVFixedPoint centre = At(50, 100);
    RotateObject(group, 30 * kFixedOne, &centre);
    const ObjectRef object = InsertShape(kObjKindRect, Rect(10, 20, 30, 60));
    groups().InsertGroupMember(group, object, -1);
    Matrix matrix;
    EXPECT_EQ(CountMembers(group), 2);
    EXPECT_TRUE(GetObjectMatrix(group, &matrix));
    MoveObjectBy(group, 100 * kFixedOne, 0);
    hostGlobals->hostServices->pages->MoveObjectToLayer(object, {1});
    // It was turned there and back, so that its own matrix is a move only.
    EXPECT_TRUE(IsNear(PlacedAt(object), Rect(10, 120, 30, 160)));
    DisposeObject(object);
}

TEST_F(ObjectGeometry, GroupBoundsFollowTheirMembersAtAnyDepth) {
    const ObjectRef inner = MakeShape(kObjKindRect, Rect(0, 0, 10, 10));
    const ObjectRef group = GroupOf({GroupOf({inner}), MakeShape(kObjKindLine, Rect(50, 40, 20, 30))});
    InsertObject(group);
    EXPECT_EQ(PlacedAt(group), Rect(0, 0, 50, 40));
    MoveObjectBy(inner, 90 * kFixedOne, 0);
    EXPECT_EQ(PlacedAt(group), Rect(0, 30, 50, 100));
    const FixedRect half = Rect(0, 0, 25, 35);
    SetObjectFrame(group, &half);
    EXPECT_EQ(PlacedAt(inner), Rect(0, 30, 5, 35)) << "members are scaled with the group";
    EXPECT_EQ(host->GetObjectHeader(group)->localBounds, half);
}

TEST_F(ObjectGeometry, LinesKeepTheirDirection) {
    const ObjectRef line = InsertShape(kObjKindLine, Rect(50, 40, 20, 30));
    OffsetObject(line, kFixedOne, 0);
    const auto* ends = static_cast<const LineData*>(GetObjectData(line));
    EXPECT_EQ(ends->start.v, 50 * kFixedOne);
    EXPECT_EQ(ends->end.h, 31 * kFixedOne);
    const FixedRect target = Rect(0, 0, 60, 100);
    FitObjectToRect(line, &target);
    FixedRect frame;
    GetObjectLocalBounds(line, &frame);
    EXPECT_EQ(frame, Rect(60, 100, 0, 0));
}

TEST_F(ObjectGeometry, ArcsAndTheirOvals) {
    const FixedRect oval = Rect(0, 0, 100, 200);
    const struct {
        int start, sweep;
        FixedRect bounds;
    } arcs[] = {{90, -90, Rect(0, 100, 50, 200)}, {0, 90, Rect(0, 100, 50, 200)},
                {270, 180, Rect(0, 0, 50, 200)},  {0, 360, oval},
                {180, 90, Rect(50, 0, 100, 100)}, {450, -180, Rect(0, 0, 50, 200)}};
    for (const auto& arc : arcs) {
        FixedRect bounds = oval;
        host->GetArcRect(arc.start * kFixedOne, arc.sweep * kFixedOne, &bounds);
        EXPECT_TRUE(IsNear(bounds, arc.bounds)) << arc.start << " " << arc.sweep;
        host->GetArcOvalBounds(arc.start * kFixedOne, arc.sweep * kFixedOne, &bounds);
        EXPECT_TRUE(IsNear(bounds, oval)) << arc.start << " " << arc.sweep;
    }
}

TEST_F(ObjectGeometry, MeasuresOutlines) {
    const ObjectRef rect = InsertShape(kObjKindRect, Rect(0, 0, 30, 40));
    EXPECT_NEAR(host->GetObjectArea(rect), 1200, 0.01);
    EXPECT_NEAR(host->GetObjectPerimeter(rect), 140, 0.01);
    const ObjectRef oval = InsertShape(kObjKindOval, Rect(0, 0, 20, 20));
    EXPECT_NEAR(host->GetObjectArea(oval), 314.16, 0.2);
    const ObjectRef arc = InsertShape(kObjKindArc, Rect(0, 0, 20, 20));
    host->SetArcAngles(arc, 90 * kFixedOne, 90 * kFixedOne);
    EXPECT_NEAR(host->GetObjectArea(arc), 314.16, 0.2) << "with the corner at its centre";

    PathDescription outline;
    ASSERT_EQ(GetObjectOutline(GroupOf({rect, oval}), true, &outline), kNoError);
    EXPECT_EQ(outline.pathCount, 2);
    EXPECT_EQ(outline.pointCounts[0], 16);
    EXPECT_EQ(outline.pointCount, 32);
    ObjectRef path;
    ASSERT_EQ(NewPathObject(&outline, {}, {}, {}, &path), kNoError);
    EXPECT_EQ(PlacedAt(path), Rect(0, 0, 30, 40));
    const Block<PointList> flat = host->GetObjectFlatPoints(rect, 1);
    EXPECT_EQ(flat->count, 5) << "straight sides aren't divided";
    DisposeBlock(flat);
    DisposeBlock(outline.pointCounts);
    DisposeBlock(outline.points);
    DisposeObject(path);
}

TEST_F(ObjectGeometry, CurveBoundsReachTheCurveAndNotItsControls) {
    const ObjectRef oval = InsertShape(kObjKindOval, Rect(10, 10, 50, 90));
    const Block<PointList> points = host->GetObjectPoints(oval, true);
    FixedRect bounds;
    host->GetCurveBounds(points, &bounds);
    EXPECT_TRUE(IsNear(bounds, Rect(10, 10, 50, 90)));
    points->points[1].v -= 30 * kFixedOne;
    host->GetCurveBounds(points, &bounds);
    EXPECT_LT(bounds.top, 10 * kFixedOne);
    EXPECT_GT(bounds.top, -20 * kFixedOne);
    DisposeBlock(points);
}
