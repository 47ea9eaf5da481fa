#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Paths.h"
#include "Platform/Host/Document/Views/Recording.h"
#include "Platform/Host/Document/Views/Testing/DrawnPage.h"
#include "Platform/Host/Document/Views/View.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/User/Testing/Screen.h"

namespace {

class Pages : public DrawnPage {
protected:
    ObjectRef InsertFrameWithWideNib(const FixedRect& place) {
        const ObjectRef frame = InsertShape(kObjKindRect, place);
        SetColor(frame, nullptr, &kRed, 1);
        PenRecord nib{};
        nib.width = 20 * kFixedOne;
        nib.height = 2 * kFixedOne;
        SetObjectLineStyle(frame, 1, &nib, sizeof nib);
        return frame;
    }
};

// Shapes 100 points wide and high at (100, 100), blue inside with a red line 10 points wide.
struct ShapeCase {
    const char* name;
    int16_t kind;
    struct {
        int x, y;
        const char* color;
    } pixels[5];
};
constexpr ShapeCase kShapes[] = {
    {"rectangle",
     kObjKindRect,
     {{150, 150, "blue"}, {97, 97, "red"}, {103, 150, "red"}, {93, 150, "white"}, {202, 202, "red"}}},
    {"oval",
     kObjKindOval,
     {{150, 150, "blue"}, {97, 97, "white"}, {103, 150, "red"}, {150, 198, "red"}, {108, 108, "white"}}},
    {"line",
     kObjKindLine,
     {{150, 150, "red"}, {150, 130, "white"}, {110, 190, "white"}, {198, 198, "red"}, {90, 90, "white"}}},
    {"arc from the top to the right",
     kObjKindArc,
     {{120, 180, "blue"}, {104, 97, "red"}, {202, 198, "red"}, {180, 120, "white"}, {97, 202, "white"}}},
};

TEST_F(Pages, DrawShapesWithTheirLines) {
    for (const ShapeCase& shape : kShapes) {
        const ObjectRef object = InsertShape(shape.kind, Rect(100, 100, 200, 200));
        if (shape.kind == kObjKindArc) host->SetArcAngles(object, 0, 90 * kFixedOne);
        SetColor(object, &kBlue, &kRed, 10);
        const auto picture = Draw();
        for (const auto& [x, y, color] : shape.pixels)
            EXPECT_EQ(ColorAt(*picture, x, y), color) << shape.name << " at " << x << ", " << y;
        DisposeObject(object);
    }
}

TEST_F(Pages, TakeAlongWhatLiesBesideThem) {
    const PageRef next = pages().InsertPage(1);
    SetColor(InsertShape(kObjKindRect, Rect(-40, -40, 100, 100)), &kBlue, nullptr, 0);
    ScrollToPoint({-30, -30}, 1);
    const auto firstPixel = [] {
        RefreshDocumentWindow();
        return WindowPixels(DrawingView(*CurrentDocument()))[0] & 0xffffff;
    };
    EXPECT_EQ(firstPixel(), 0xffu);
    pages().SetCurrentPage(next);
    EXPECT_EQ(firstPixel(), 0xffffffu);
}

TEST_F(Pages, LeaveGapsBetweenDashes) {
    for (const int width : {1, 6}) {
        const ObjectRef line = InsertShape(kObjKindLine, Rect(100, 100, 100, 200));
        SetColor(line, nullptr, &kRed, width);
        const DashRecord dash{kFixedOne, 2, 0, {20 * kFixedOne, 10 * kFixedOne}};
        host->SetObjectDash(line, &dash);
        const auto picture = Draw();
        for (const int x : {102, 118, 132, 148})
            EXPECT_EQ(ColorAt(*picture, x, 100), "red") << width << ' ' << x;
        for (const int x : {122, 128, 152, 158})
            EXPECT_EQ(ColorAt(*picture, x, 100), "white") << width << ' ' << x;
        DisposeObject(line);
    }
}

TEST_F(Pages, TurnObjectsAndTheirGroups) {
    const ObjectRef bar = MakeShape(kObjKindRect, Rect(140, 100, 160, 200));
    SetColor(bar, &kBlue, nullptr, 0);
    const ObjectRef group = GroupOf({bar});
    InsertObject(group);
    const ZVFixedPoint centre{150 * kFixedOne, 150 * kFixedOne};
    RotateObject(group, 90 * kFixedOne, &centre);
    const auto picture = Draw();
    EXPECT_EQ(ColorAt(*picture, 150, 105), "blue");
    EXPECT_EQ(ColorAt(*picture, 105, 150), "white");
}

TEST_F(Pages, DrawArrowheadsAtTheEndsOfLines) {
    const RecordingRef recording = NewRecording();
    StartRecording(recording);
    const ZVFixedPoint tip[] = {{-10 * kFixedOne, -20 * kFixedOne},
                                {0, 0},
                                {10 * kFixedOne, -20 * kFixedOne},
                                {-10 * kFixedOne, -20 * kFixedOne}};
    hostGlobals->currentView->drawProcs->DrawViewPolygon(kDrawFill, tip, 4);
    EndRecording(recording);
    const AnyBlock picture = CloseRecording(recording);
    const int32_t size = GetBlockSize(picture);
    std::vector<uint8_t> data(sizeof(LineEndRecord) + size_t(size));
    auto* end = reinterpret_cast<LineEndRecord*>(data.data());
    end->size = int32_t(data.size());
    end->length = 15 * kFixedOne;
    memcpy(end->picture, picture, size_t(size));
    DisposeBlock(picture);

    const ObjectRef line = InsertShape(kObjKindLine, Rect(100, 200, 100, 100)); // to the left
    SetColor(line, nullptr, &kRed, 2);
    host->SetObjectEndArrowhead(line, end, end->size);
    const auto drawn = Draw();
    EXPECT_EQ(ColorAt(*drawn, 116, 105), "red");
    EXPECT_EQ(ColorAt(*drawn, 116, 94), "red");
    EXPECT_EQ(ColorAt(*drawn, 102, 105), "white");
    EXPECT_EQ(ColorAt(*drawn, 184, 105), "white");
}

TEST_F(Pages, WidenStraightLinesInOnePiece) {
    ViewSettings settings = CurrentView().settings;
    settings.penWidth = settings.penHeight = 8 * kFixedOne;
    ViewPath line; // without handles, as in combined paths
    line.Add({{{90, 30}, {90, 30}, {230, 40}, {230, 40}}, false});
    EXPECT_LT(StrokeShape(line, settings).points.size(), 10u);
}

TEST_F(Pages, DrawANibThatIsWiderThanHigh) {
    InsertFrameWithWideNib(Rect(100, 100, 200, 200));
    const auto picture = Draw();
    EXPECT_EQ(ColorAt(*picture, 108, 150), "red");
    EXPECT_EQ(ColorAt(*picture, 92, 150), "red");
    EXPECT_EQ(ColorAt(*picture, 150, 104), "white");
    EXPECT_EQ(ColorAt(*picture, 150, 150), "white");
}

TEST_F(Pages, KeepTheWidthOfANibThatDrawsAnEnlargedObject) {
    const ObjectRef frame = InsertFrameWithWideNib(Rect(50, 50, 100, 100));
    const Matrix twice = ToMatrix({2, 0, 0, 2});
    SetObjectMatrix(frame, &twice);
    const auto picture = Draw();
    for (const int x : {92, 108}) EXPECT_EQ(ColorAt(*picture, x, 150), "red") << x;
    for (const int x : {85, 115}) EXPECT_EQ(ColorAt(*picture, x, 150), "white") << x;
}

TEST_F(Pages, LeaveOutHiddenLayersAndObjects) {
    const ObjectRef object = InsertShape(kObjKindRect, Rect(100, 100, 200, 200));
    SetColor(object, &kBlue, nullptr, 0);
    host->ChangeObjectKind(object, kObjKindRect + kObjKindHidden);
    EXPECT_EQ(ColorAt(*Draw(), 150, 150), "white");
    host->ChangeObjectKind(object, kObjKindRect);
    EXPECT_EQ(ColorAt(*Draw(), 150, 150), "blue");
    CurrentDocument()->currentPage->layers[0].isVisible = false;
    EXPECT_EQ(ColorAt(*Draw(), 150, 150), "white");
}

// Such as the pieces of a wide outline, which lie over each other at its corners.
TEST_F(Pages, ClipToAllOfAShapeThatOverlapsItself) {
    for (const int32_t nonZeroWinding : {0, 1}) {
        const auto picture = Picture(Rect(0, 0, 50, 50), 1, 0xffffff, [&] {
            const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
            SetAntialiasing(hostGlobals->currentView->settings->context, false);
            hostGlobals->currentView->settings->nonZeroWinding = nonZeroWinding;
            const PathPoint pieces[] = {{5, 5}, {40, 5}, {40, 20}, {5, 20}, {5, 5},
                                        {5, 5}, {20, 5}, {20, 40}, {5, 40}, {5, 5}};
            const int32_t counts[] = {5, 5};
            procs.BeginViewClip();
            procs.DrawViewPolygons(kDrawClip, pieces, counts, 2);
            procs.SetViewClip();
            ColorSpec red;
            MakeColorFromRGB({0xffff, 0, 0}, &red);
            procs.SetViewFill(kFillColor, &red, sizeof red, nullptr);
            const FixedRect all = Rect(0, 0, 50, 50);
            procs.DrawViewRect(kDrawFill, &all);
            procs.EndViewClip();
        });
        EXPECT_EQ(ColorAt(*picture, 30, 10), "red");
        EXPECT_EQ(ColorAt(*picture, 30, 30), "white");
        EXPECT_EQ(ColorAt(*picture, 10, 10), nonZeroWinding ? "red" : "white");
    }
}

// Drawing twice in the inverting mode restores the page. Black and white invert it, colours show on white.
TEST_F(Pages, InvertWithoutATrace) {
    constexpr std::pair<RGBColor, COLORREF> kPens[] = {
        {{0, 0, 0}, 0}, {{0xffff, 0xffff, 0xffff}, 0}, {{0x8080, 0, 0x8080}, RGB(0x80, 0, 0x80)}};
    for (const auto& [rgb, shown] : kPens) {
        ColorSpec color;
        host->MakeColorFromRGB(rgb, &color);
        const auto picture = Picture(Rect(0, 0, 50, 50), 1, 0xffffff, [&, shown = shown] {
            const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
            const HDC context = hostGlobals->currentView->settings->context;
            const FixedRect frame = Rect(10, 10, 40, 40);
            procs.SetViewMode(kDrawInverted);
            procs.SetViewPen(kFillColor, &color, sizeof color, nullptr);
            for (int i = 0; i < 2; i++) {
                procs.DrawViewRect(kDrawFrame, &frame);
                procs.DrawHandle({25 * kFixedOne, 25 * kFixedOne});
                EXPECT_EQ(GetPixel(context, 10, 25), i == 0 ? shown : RGB(255, 255, 255));
                EXPECT_EQ(GetPixel(context, 25, 25), i == 0 ? RGB(0, 0, 0) : RGB(255, 255, 255));
            }
        });
        for (int y = 0; y < 50; y++)
            for (int x = 0; x < 50; x++) ASSERT_EQ(ColorAt(*picture, x, y), "white") << x << ", " << y;
    }
}

} // namespace
