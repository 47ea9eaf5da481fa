// What an exporter sees of a page when it has put its own procedures into the view.
#include "Core/API/ImageDocs.h"
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Testing/DrawnPage.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/User.h"

#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

std::vector<std::string> calls;
ObjectDrawProcs former;

std::string Name(const char* name, int32_t value) {
    return name + (" " + std::to_string(value));
}
int32_t SeeLayer(PageRef, LayerRef layer) {
    calls.push_back(Name("layer", layer.value));
    return 0;
}
int32_t SeeLayerEnd(PageRef, LayerRef) {
    calls.push_back("layer end");
    return 0;
}
int32_t SeeObject(ObjectRef object, ObjectDrawState* state) {
    calls.push_back(Name("object", GetObjectKind(object)));
    return former.BeginObjectDrawing(object, state);
}
int32_t RefuseObject(ObjectRef object, ObjectDrawState* state) {
    former.BeginObjectDrawing(object, state);
    return 0;
}
int32_t SeeObjectEnd(int32_t kind, ObjectRef object, ObjectDrawState* state) {
    calls.push_back("object end");
    return former.EndObjectDrawing(kind, object, state);
}
int32_t SeePolygons(int32_t kind, const PathPoint*, const int32_t* counts, int16_t parts) {
    calls.push_back(Name("polygon of", counts[0]) + ", " + std::to_string(parts) + Name(" with", kind));
    return 0;
}
int32_t SeeCurves(int32_t kind, const PathPoint*, const int32_t* counts, int16_t parts) {
    calls.push_back(Name("curve of", counts[0]) + ", " + std::to_string(parts) + Name(" with", kind));
    return 0;
}
int32_t SeeImage(const PSPixelMap* image, const PixelRect*, int32_t top, int32_t left, const uint8_t*,
                 const PSPixelMap*, int16_t) {
    calls.push_back(Name("image at", top) + Name(",", left) + Name(" of", image->bounds.bottom));
    return 0;
}

class TakeOver : public DrawnPage {
protected:
    TakeOver() {
        calls.clear();
        former = *hostGlobals->currentView->objectProcs;
        ViewDrawProcs* drawing = BeginCustomDrawing();
        drawing->DrawViewPolygons = SeePolygons;
        drawing->DrawViewCurves = SeeCurves;
        drawing->DrawViewImage = SeeImage;
    }
    static void DrawIt(int32_t (*filter)(ObjectRef, void*) = nullptr) {
        const ViewDrawSuite& suite = *hostGlobals->hostServices->viewDraw;
        RendererRef renderer;
        ASSERT_EQ(suite.CreateRenderer(&renderer, 0, 72), kNoError);
        if (filter) suite.SetObjectFilter(renderer, filter, nullptr);
        const FixedRect area = Rect(0, 0, 792, 612);
        EXPECT_EQ(suite.DrawPageArea(renderer, pages().GetCurrentPage(), &area, 0, 1), kNoError);
        suite.DisposeRenderer(renderer);
    }
};

TEST_F(TakeOver, IsNotPaintedIntoTheWindowThatAppears) {
    hostGlobals->currentView->objectProcs->BeginObjectDrawing = SeeObject;
    InsertShape(kObjKindRect, Rect(20, 30, 40, 50));
    ASSERT_TRUE(DrawingView(*CurrentDocument()));
    EXPECT_THAT(calls, ElementsAre());
}

TEST_F(TakeOver, ShowsLayersObjectsAndTheirShapes) {
    ObjectDrawProcs* objects = hostGlobals->currentView->objectProcs;
    objects->BeginLayerDrawing = SeeLayer;
    objects->EndLayerDrawing = SeeLayerEnd;
    objects->BeginObjectDrawing = SeeObject;
    objects->EndObjectDrawing = SeeObjectEnd;
    SetColor(InsertShape(kObjKindRect, Rect(0, 0, 10, 10)), &kRed, nullptr, 1);
    SetColor(InsertShape(kObjKindOval, Rect(0, 0, 10, 10)), &kRed, &kBlue, 1);
    DrawIt();
    EXPECT_THAT(calls, ElementsAre("layer 1", "object 4", "polygon of 5, 1 with 2", "object end", "object 6",
                                   "curve of 16, 1 with 3", "object end", "layer end"));
}

TEST_F(TakeOver, GetsOnlyWhatReachesIntoTheArea) {
    for (const int left : {-100, 600, 700})
        SetColor(InsertShape(kObjKindRect, Rect(20, left, 40, left + 50)), &kRed, nullptr, 1);
    DrawIt();
    EXPECT_THAT(calls, ElementsAre("polygon of 5, 1 with 2"));
}

TEST_F(TakeOver, CanRefuseObjects) {
    hostGlobals->currentView->objectProcs->BeginObjectDrawing = RefuseObject;
    SetColor(InsertShape(kObjKindRect, Rect(0, 0, 10, 10)), &kRed, nullptr, 1);
    DrawIt();
    EXPECT_THAT(calls, ElementsAre());
}

TEST_F(TakeOver, GetsLinesThatNeedItAsShapes) {
    const ObjectRef line = InsertShape(kObjKindLine, Rect(50, 50, 50, 150));
    SetColor(line, nullptr, &kRed, 1);
    PenRecord nib{};
    nib.width = 8 * kFixedOne;
    nib.height = 2 * kFixedOne;
    SetObjectLineStyle(line, 1, &nib, sizeof nib);
    DrawIt();
    ASSERT_EQ(calls.size(), 1u);
    EXPECT_THAT(calls[0], testing::EndsWith("with 8"));
}

TEST_F(TakeOver, GetsTheOutlinesThatAPolygonJoins) {
    const ObjectRef shape = MakeShape(kObjKindPolygon, {});
    constexpr ZVFixedPoint joined[] = {{0, 0},    {0, 90},   {90, 90},  {0, 0},   {0, 0}, {20, 40},
                                       {20, 60},  {40, 60},  {30, 50},  {20, 40}, {0, 0}, {10, 200},
                                       {10, 210}, {20, 210}, {10, 200}, {0, 0}};
    std::vector<int32_t> list{0, int32_t(std::size(joined))};
    for (const ZVFixedPoint point : joined)
        for (const Fixed value : {point.v, point.h}) list.push_back(value * kFixedOne);
    SetObjectPrivateData(shape, list.data(), int32_t(list.size() * sizeof list[0]));
    InsertObject(shape);
    SetColor(shape, &kRed, nullptr, 1);
    DrawIt();
    SetColor(shape, &kRed, &kBlue, 1); // its line runs along all of it
    DrawIt();
    EXPECT_THAT(calls, ElementsAre("polygon of 4, 3 with 2", "polygon of 16, 1 with 3"));
}

TEST_F(TakeOver, GetsObjectsAsImagesWhenItAsksForThem) {
    SetColor(InsertShape(kObjKindRect, Rect(20, 30, 40, 70)), &kRed, nullptr, 1);
    DrawIt([](ObjectRef, void*) { return 1; });
    ASSERT_EQ(calls.size(), 1u) << "and not its shapes";
    EXPECT_THAT(calls[0], testing::MatchesRegex("image at (19|20), (29|30) of 2[0-2]"));
}

TEST_F(TakeOver, IsOneAtATimeAndEndsWithTheHostsOwnProcedures) {
    EXPECT_EQ(BeginCustomDrawing(), nullptr);
    EndCustomDrawing();
    EXPECT_EQ(hostGlobals->currentView->drawProcs->DrawViewPolygons,
              hostGlobals->standardDrawProcs->DrawViewPolygons);
    EXPECT_NE(BeginCustomDrawing(), nullptr);
}

TEST_F(TakeOver, DoesNotSeeTheWindowOrAMask) {
    SetColor(InsertShape(kObjKindRect, Rect(20, 30, 40, 70)), &kRed, nullptr, 1);
    const HWND view = DrawingView(*CurrentDocument());
    UpdateWindow(view);
    const HDC context = GetDC(view);
    EXPECT_EQ(GetPixel(context, 50, 30), 0xffu);
    ReleaseDC(view, context);

    const MaskPortRef port = host->NewMaskPort();
    const ShortRect area{0, 0, 100, 100};
    ASSERT_NE(host->OpenMaskPort(port, &area), 0);
    host->BeginMaskDrawing(port);
    EXPECT_EQ(hostGlobals->currentView->drawsForMask, 1);
    const FixedRect shape = Rect(20, 30, 40, 70);
    hostGlobals->currentView->drawProcs->DrawViewRect(kDrawFill, &shape);
    host->EndMaskDrawing(port);
    ShortRect found;
    EXPECT_NE(host->GetMaskContent(port, &found), 0);
    host->DisposeMaskPort(port);

    EXPECT_THAT(calls, ElementsAre());
    DrawIt();
    EXPECT_EQ(calls.size(), 1u) << "still taken over";
}

// A photograph of process inks looks at what lies above it.
TEST_F(TakeOver, BeginsEachLayerOnce) {
    ImageRef image;
    ASSERT_EQ(NewImageDoc(kCmykMode, 40, 40, false, &image), kNoError);
    const void* suite;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Paint Object Suite", 1, &suite), kNoError);
    const FixedRect frame = Rect(100, 100, 140, 140);
    ObjectRef object;
    ASSERT_EQ(static_cast<const PaintObjectSuite*>(suite)->NewPaintObjectWithImage(&frame, image, &object),
              kNoError);
    hostGlobals->currentView->objectProcs->BeginLayerDrawing = SeeLayer;
    hostGlobals->currentView->objectProcs->EndLayerDrawing = SeeLayerEnd;
    hostGlobals->currentView->drawProcs->SetViewOutputKind(3);
    DrawIt();
    EXPECT_THAT(calls, ElementsAre("layer 1", "image at 100, 100 of 40", "layer end"));
}

// Pictures that are made meanwhile aren't shown to whoever took the drawing over.
TEST_F(TakeOver, DoesNotSeeOffscreenDrawing) {
    SetColor(InsertShape(kObjKindRect, Rect(20, 30, 40, 70)), &kRed, nullptr, 1);
    const RenderRequest request{kRenderPage, nullptr, 1, 0x21f, kRgbMode};
    ImageRef image;
    ASSERT_EQ(host->RenderToImageDoc(&request, &image, 0, nullptr, nullptr), kNoError);
    EXPECT_TRUE(calls.empty());
    EXPECT_EQ(image->height, 792);
    EXPECT_EQ(image->width, 612);
    DisposeImageDoc(image);
}

} // namespace
