#include "Platform/Host/Document/Views/Rendering.h"
#include "Core/API/PaintObjects.h"
#include "Core/API/PaintSession.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Images/PaintDocuments.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Testing/DrawnPage.h"
#include "Platform/Host/Document/Views/Window.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/State.h"
#include "Platform/Host/Ground/Tools/Suites.h"
#include "Platform/Windows/User.h"

#include <gmock/gmock.h>
#include <set>
#include <span>

namespace {

class Rendering : public DrawnPage {
protected:
    static const ImageDocSuite& images() { return *hostGlobals->hostServices->imageDocs; }

    // An image whose left half is red and whose right half is blue, with a mask that hides the lower half.
    static RgbImage TwoColors() {
        RgbImage image{8, 8, {}, {}};
        for (int i = 0; i < 64; i++) {
            const bool isLeft = i % 8 < 4;
            image.pixels.insert(image.pixels.end(),
                                {uint8_t(isLeft ? 255 : 0), 0, uint8_t(isLeft ? 0 : 255)});
            image.opacity.push_back(i < 32 ? 255 : 0);
        }
        return image;
    }

    // Its tip reaches far beyond its bounds.
    static ObjectRef InsertPointedCorner(int y) {
        const ObjectRef corner = MakeShape(kObjKindPolygon, {});
        const Block<PointList> points = AllocateBlock(PointListSize(3), kMovableZeroed);
        points->count = 3;
        points->points[0] = {y * kFixedOne, 100 * kFixedOne};
        points->points[1] = {(y + 60) * kFixedOne, 110 * kFixedOne};
        points->points[2] = {y * kFixedOne, 120 * kFixedOne};
        SetObjectPrivateData(corner, points, GetBlockSize(points));
        DisposeBlock(points);
        SetColor(corner, nullptr, &kBlue, 9);
        InsertObject(corner);
        return corner;
    }
};

TEST_F(Rendering, GivesTheSelectionInTheModeAndResolutionAskedFor) {
    SetColor(InsertShape(kObjKindRect, Rect(300, 300, 400, 400)), &kRed, nullptr, 1);
    const ObjectRef chosen = InsertShape(kObjKindRect, Rect(100, 200, 110, 230));
    SetColor(chosen, &kBlack, nullptr, 1);
    selection().SelectObject(chosen, nullptr, 0);
    State<RenderDefaults>().dotsPerInch = 144;
    for (const ImageMode mode : {kBitmapMode, kGrayMode, kIndexedMode, kRgbMode}) {
        const RenderRequest request{kRenderSelection, nullptr, 0, 0, mode};
        ImageRef image;
        int32_t resolution = -1;
        ASSERT_EQ(host->RenderToImageDoc(&request, &image, 0, nullptr, &resolution), kNoError);
        EXPECT_EQ(resolution, 144);
        EXPECT_EQ(image->mode, mode);
        EXPECT_NEAR(image->height, 22, 2); // with the margin of the drawn bounds
        EXPECT_NEAR(image->width, 62, 2);
        const RgbImage pixels = ReadImage(image);
        EXPECT_EQ(pixels.pixels[(10 * size_t(pixels.width) + 30) * 3], 0) << mode;
        images().DisposeImageDoc(image);
    }
}

TEST_F(Rendering, ShowsAllOfAHugePageWithFewerDots) {
    constexpr Fixed kSide = 30000 * kFixedOne; // as wide as a plan of ten metres
    SetDocumentSize(kSide, kSide / 2);
    SetColor(InsertShape(kObjKindRect, Rect(14000, 29000, 15000, 30000)), &kRed, &kRed, 1);
    const RenderRequest request{kRenderPage, nullptr, 0, 0, kRgbMode};
    ImageRef image;
    ASSERT_EQ(host->RenderToImageDoc(&request, &image, 0, nullptr, nullptr), kNoError);
    EXPECT_EQ(image->width, 2048);
    EXPECT_EQ(image->height, 1024);
    EXPECT_THAT(ShownAlerts().back().message, testing::HasSubstr("4.9 pixels an inch"));
    const RgbImage pixels = ReadImage(image);
    EXPECT_EQ(pixels.pixels[pixels.pixels.size() - 30], 255);
    EXPECT_EQ(pixels.pixels[pixels.pixels.size() - 29], 0) << "red";
    images().DisposeImageDoc(image);
}

// Wherever the strips meet in which it is drawn, with corners and arrows that reach far beyond their bounds.
TEST_F(Rendering, APictureShowsWhatThePageShows) {
    for (int y = 0; y < 700; y += 37) {
        InsertPointedCorner(y);
        const ObjectRef oval = InsertShape(kObjKindOval, Rect(y, 300, y + 60, 330));
        SetColor(oval, &kRed, &kGreen, 4);
        const ZVFixedPoint centre{(y + 30) * kFixedOne, 315 * kFixedOne};
        RotateObject(oval, 40 * kFixedOne, &centre);
    }
    State<RenderDefaults>().dotsPerInch = 144;
    const RenderRequest request{kRenderPage, nullptr, 0, 0, kRgbMode};
    ImageRef image;
    ASSERT_EQ(host->RenderToImageDoc(&request, &image, 0, nullptr, nullptr), kNoError);
    const RgbImage pixels = ReadImage(image);
    const auto page = Draw(2);
    ASSERT_EQ(pixels.height, page->Height());
    ASSERT_EQ(pixels.width, page->Width());
    for (int y = 0; y < pixels.height; y++)
        for (int x = 0; x < pixels.width; x++) {
            const uint8_t* rgb = &pixels.pixels[(size_t(y) * size_t(pixels.width) + size_t(x)) * 3];
            ASSERT_EQ(RGB(rgb[0], rgb[1], rgb[2]), page->Pixel(x, y)) << x << ", " << y;
        }
    images().DisposeImageDoc(image);
}

TEST_F(Rendering, MixesFewColorsToTheRightBrightness) {
    RgbImage grey{100, 100, std::vector<uint8_t>(30000, 100), {}};
    ImageRef image;
    ASSERT_EQ(MakeImage(grey, kBitmapMode, 72, &image), kNoError);
    const RgbImage bits = ReadImage(image);
    double sum = 0;
    for (size_t i = 0; i < bits.pixels.size(); i += 3) {
        ASSERT_TRUE(bits.pixels[i] == 0 || bits.pixels[i] == 255);
        sum += bits.pixels[i];
    }
    EXPECT_NEAR(sum / 10000, 100, 3);
    images().DisposeImageDoc(image);
}

TEST_F(Rendering, PlacesImagesWithTheirMaskAndMatrix) {
    const auto plain =
        Picture(Rect(0, 0, 100, 100), 1, 0xffffff, [] { DrawRgbImage(TwoColors(), Rect(20, 20, 60, 60)); });
    EXPECT_EQ(ColorAt(*plain, 25, 25), "red");
    EXPECT_EQ(ColorAt(*plain, 55, 25), "blue");
    EXPECT_EQ(ColorAt(*plain, 25, 55), "white");
    EXPECT_EQ(ColorAt(*plain, 65, 25), "white");

    const auto turned = Picture(Rect(0, 0, 100, 100), 1, 0xffffff, [] {
        ViewSettings& settings = *hostGlobals->currentView->settings;
        settings.hasMatrix = 1;
        settings.matrix = {{0, kFixedOne, 0, -kFixedOne, 0, 0, 80 * kFixedOne, 0, kFixedOne},
                           {}}; // clockwise
        DrawRgbImage(TwoColors(), Rect(20, 20, 60, 60));
    });
    EXPECT_EQ(ColorAt(*turned, 55, 25), "red");
    EXPECT_EQ(ColorAt(*turned, 55, 55), "blue");
    EXPECT_EQ(ColorAt(*turned, 25, 25), "white");
}

TEST_F(Rendering, ShowsTheChannelsThatAreOnWhilePainting) {
    ImageRef image;
    ASSERT_EQ(MakeImage({40, 40, std::vector<uint8_t>(4800, 255), {}}, kRgbMode, 72, &image), kNoError);
    // An extra channel whose right half is dark.
    ImageChannel& extra = image->channels[image->channelCount++];
    ASSERT_EQ(hostGlobals->hostServices->channels->NewChannel(40, 40, 8, &extra.channel), kNoError);
    const PixelRect leftHalf{0, 0, 40, 20};
    hostGlobals->hostServices->channels->FillChannelRect(extra.channel, &leftHalf, 255);
    extra.red = extra.opacity = 255;
    const void* suite;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Paint Object Suite", 1, &suite), kNoError);
    const FixedRect frame = Rect(100, 100, 140, 140);
    ObjectRef object;
    ASSERT_EQ(static_cast<const PaintObjectSuite*>(suite)->NewPaintObjectWithImage(&frame, image, &object),
              kNoError);

    std::optional<OwnDrawing> window(Purpose::Window(Sketch::kNone));
    const auto colors = [] {
        const auto page = Draw();
        return ColorAt(*page, 110, 120) + ' ' + ColorAt(*page, 130, 120);
    };
    ImageDocInfo& info = *GetImageDocInfo(StartPainting(object));
    EXPECT_EQ(colors(), "white white");
    info.channels[3].visible = 1;
    EXPECT_EQ(colors(), "white red");
    for (int i = 0; i < 3; ++i) info.channels[i].visible = 0;
    EXPECT_EQ(colors(), "white black");
    window.reset();
    EXPECT_EQ(colors(), "white white") << "what is written has all colours";
    window.emplace(Purpose::Window(Sketch::kNone));
    StopPainting();
    EXPECT_EQ(colors(), "white white");
}

TEST_F(Rendering, MasksHoldWhatIsDrawn) {
    const MaskPortRef port = host->NewMaskPort();
    const ShortRect area{100, 50, 140, 101};
    ASSERT_NE(host->OpenMaskPort(port, &area), 0);
    host->BeginMaskDrawing(port);
    const FixedRect shape = Rect(110, 60, 120, 70);
    const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    ColorSpec white;
    MakeColorFromRGB(kWhite, &white);
    procs.SetViewFill(kFillColor, &white, sizeof white, nullptr);
    procs.DrawViewRect(kDrawFill, &shape);
    host->EndMaskDrawing(port);
    ShortRect found;
    EXPECT_NE(host->GetMaskContent(port, &found), 0);
    EXPECT_EQ(std::vector<int>({found.top, found.left, found.bottom, found.right}),
              std::vector<int>({110, 60, 120, 70}));
    host->DisposeMaskPort(port);
}

TEST_F(Rendering, WindowsShowChangesOnceTheyAreRefreshed) {
    const HWND view = DrawingView(*CurrentDocument());
    UpdateWindow(view);
    const auto color = [&] {
        const HDC context = GetDC(view);
        const COLORREF pixel = GetPixel(context, 50, 50);
        ReleaseDC(view, context);
        return pixel;
    };
    EXPECT_EQ(color(), 0xffffffu);
    SetColor(InsertShape(kObjKindRect, Rect(20, 20, 90, 90)), &kRed, nullptr, 1);
    EXPECT_EQ(color(), 0xffffffu);
    RefreshDocumentWindow();
    EXPECT_EQ(color(), 0xffu);
}

TEST_F(Rendering, LaysTransparentObjectsOnTheOnesBelow) {
    const void* table;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Object Transparency Suite", 1, &table), kNoError);
    const auto& transparency = *static_cast<const ObjectTransparencySuite*>(table);
    SetColor(InsertShape(kObjKindRect, Rect(100, 100, 200, 200)), &kRed, nullptr, 1);
    const ObjectRef upper = InsertShape(kObjKindRect, Rect(100, 150, 200, 250));
    SetColor(upper, &kBlue, nullptr, 1);
    transparency.SetObjectOpacity(upper, 51); // a fifth
    const auto faded = Draw();
    EXPECT_EQ(ColorAt(*faded, 120, 150), "red");
    EXPECT_EQ(ColorAt(*faded, 175, 150), "3300cc");
    EXPECT_EQ(ColorAt(*faded, 225, 150), "ffcccc");
    transparency.SetObjectOpacity(upper, 255);
    transparency.SetObjectBlendMode(upper, 2);
    const auto multiplied = Draw();
    EXPECT_EQ(ColorAt(*multiplied, 175, 150), "black");
    EXPECT_EQ(ColorAt(*multiplied, 225, 150), "blue");
    transparency.SetObjectBlendMode(upper, 15); // its hue and saturation alone
    const auto colored = Draw();
    EXPECT_EQ(ColorAt(*colored, 175, 150), "blue");
    EXPECT_EQ(ColorAt(*colored, 225, 150), "white");
    transparency.SetObjectBlendMode(upper, 16); // its lightness alone
    const auto lit = Draw();
    EXPECT_EQ(ColorAt(*lit, 175, 150), "red");
    EXPECT_EQ(ColorAt(*lit, 225, 150), "7f7f7f");
}

TEST_F(Rendering, ColorsThatMixWithTheirGroundLookOnNothingAsOnWhite) {
    const void* table;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Object Transparency Suite", 1, &table), kNoError);
    constexpr RGBColor kYellow{0xffff, 0xffff, 0};
    constexpr int16_t kMultiply = 2, kScreen = 3;
    const ObjectRef marker = InsertShape(kObjKindRect, Rect(0, 0, 50, 100));
    SetColor(marker, &kYellow, nullptr, 1);
    for (const int16_t mode : {kMultiply, kScreen}) {
        static_cast<const ObjectTransparencySuite*>(table)->SetObjectBlendMode(marker, mode);
        const RenderRequest request{kRenderPage, nullptr, kRenderWithoutPaper, 0, kRgbMode};
        ImageRef image;
        ASSERT_EQ(host->RenderToImageDoc(&request, &image, 0, nullptr, nullptr), kNoError);
        const RgbImage pixels = ReadImage(image);
        if (mode == kMultiply) {
            EXPECT_EQ(std::vector(pixels.pixels.begin(), pixels.pixels.begin() + 3),
                      (std::vector<uint8_t>{255, 255, 0}));
        }
        EXPECT_EQ(pixels.opacity.front(), mode == kMultiply ? 255 : 0);
        EXPECT_EQ(pixels.opacity.back(), 0);
        images().DisposeImageDoc(image);
    }
}

TEST_F(Rendering, ModesOverWhatIsHalfTransparentLookWithoutPaperAsOnThePage) {
    const void* table;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Object Transparency Suite", 1, &table), kNoError);
    const auto& transparency = *static_cast<const ObjectTransparencySuite*>(table);
    constexpr RGBColor kSky{0x4000, 0x6000, 0xe000}, kSand{0xe000, 0xe000, 0x8000};
    const ObjectRef below = InsertShape(kObjKindRect, Rect(0, 0, 50, 100));
    SetColor(below, &kSky, nullptr, 1);
    transparency.SetObjectOpacity(below, 100);
    const ObjectRef above = InsertShape(kObjKindRect, Rect(0, 50, 50, 150));
    SetColor(above, &kSand, nullptr, 1);
    for (const int16_t mode : {2, 3, 4, 5, 6, 8, 9, 12, 15, 16}) {
        transparency.SetObjectBlendMode(above, mode);
        const auto page = Draw();
        const RenderRequest request{kRenderPage, nullptr, kRenderWithoutPaper, 0, kRgbMode};
        ImageRef image;
        ASSERT_EQ(host->RenderToImageDoc(&request, &image, 0, nullptr, nullptr), kNoError);
        RgbImage pixels = ReadImage(image);
        pixels.LayOn(255);
        for (const int x : {25, 75, 125})
            for (const int c : {0, 1, 2})
                EXPECT_NEAR(pixels.pixels[size_t(x * 3 + c)], page->Pixel(x, 0) >> c * 8 & 0xff, 3)
                    << mode << " at " << x;
        images().DisposeImageDoc(image);
    }
}

TEST_F(Rendering, AClipPathHidesWhatLiesOutside) {
    const ObjectRef clip = MakeShape(kObjKindRect, Rect(100, 100, 200, 150));
    const ObjectRef clipped = InsertShape(kObjKindRect, Rect(100, 100, 200, 200));
    SetColor(clipped, &kRed, nullptr, 1);
    SetClipPathObject(clipped, clip);
    SetColor(InsertShape(kObjKindRect, Rect(100, 250, 200, 300)), &kBlue, nullptr, 1);
    const auto drawn = Draw();
    EXPECT_EQ(ColorAt(*drawn, 125, 150), "red");
    EXPECT_EQ(ColorAt(*drawn, 175, 150), "white");
    EXPECT_EQ(ColorAt(*drawn, 275, 150), "blue") << "the clip ends with its object";
}

TEST_F(Rendering, AClippedOrTransparentCornerKeepsItsTip) {
    const ObjectRef corner = InsertPointedCorner(100), clip = MakeShape(kObjKindOval, Rect(0, 0, 400, 300));
    SetColor(clip, nullptr, nullptr, 1);
    SetClipPathObject(corner, clip);
    EXPECT_EQ(ColorAt(*Draw(), 110, 175), "blue");
    const void* table;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Object Transparency Suite", 1, &table), kNoError);
    const auto& transparency = *static_cast<const ObjectTransparencySuite*>(table);
    transparency.SetObjectOpacity(corner, 128);
    EXPECT_NE(ColorAt(*Draw(), 110, 175), "white");
}

TEST_F(Rendering, ThinLinesStayAsWideWhenTheyAreHalfTransparent) {
    const void* table;
    ASSERT_EQ(GetBasicSuite()->AcquireSuite("KTR ZV Object Transparency Suite", 1, &table), kNoError);
    const auto countPainted = [] {
        const auto page = Draw();
        const std::span pixels(page->Row(0), size_t(page->Width()) * size_t(page->Height()));
        return std::ranges::count_if(pixels, [](uint32_t pixel) { return (pixel & 0xffffff) != 0xffffff; });
    };
    for (const double place : {20.0, 100.4, 200.6}) {
        FixedRect bounds = Rect(0, 0, 0, 0);
        bounds.top = bounds.left = ToFixed(place), bounds.bottom = bounds.right = ToFixed(place + 50);
        const ObjectRef frame = InsertShape(kObjKindRect, bounds);
        SetColor(frame, nullptr, &kBlack, 0.1);
        const auto before = countPainted();
        static_cast<const ObjectTransparencySuite*>(table)->SetObjectOpacity(frame, 200);
        EXPECT_EQ(countPainted(), before) << place;
    }
}

TEST_F(Rendering, AnUprightClipTakesThePixelsThatItCovers) {
    FixedRect bounds = Rect(100, 100, 200, 150);
    bounds.left -= kFixedOne * 2 / 3;
    bounds.right += kFixedOne / 3;
    const ObjectRef clip = MakeShape(kObjKindRect, bounds);
    SetColor(clip, nullptr, nullptr, 1);
    const ObjectRef clipped = InsertShape(kObjKindRect, Rect(100, 50, 200, 200));
    SetColor(clipped, &kRed, nullptr, 1);
    SetClipPathObject(clipped, clip);
    const auto drawn = Draw();
    const std::pair<int, const char*> colors[] = {{98, "white"}, {99, "red"}, {150, "red"}, {151, "white"}};
    for (const auto& [x, color] : colors) EXPECT_EQ(ColorAt(*drawn, x, 150), color) << x;
}

// As web pages have their underlines.
TEST_F(Rendering, ThinLinesWithinThinClipsShowWhereverTheyLie) {
    constexpr int kLines = 8;
    for (int i = 0; i < kLines; ++i) {
        FixedRect bounds = Rect(20 + i * 10, 100, 20 + i * 10, 150);
        bounds.top += i * kFixedOne / kLines;
        bounds.bottom = bounds.top + kFixedOne * 2 / 5;
        const ObjectRef clip = MakeShape(kObjKindRect, bounds), line = InsertShape(kObjKindRect, bounds);
        SetColor(clip, nullptr, nullptr, 1);
        SetColor(line, &kRed, nullptr, 1);
        SetClipPathObject(line, clip);
    }
    const auto drawn = Draw();
    for (int i = 0; i < kLines; ++i)
        EXPECT_FALSE(ColorAt(*drawn, 125, 20 + i * 10) == "white" &&
                     ColorAt(*drawn, 125, 21 + i * 10) == "white")
            << i;
}

TEST_F(Rendering, TheEdgeOfAClipIsAsSmoothAsThatOfAShape) {
    SetColor(InsertShape(kObjKindOval, Rect(100, 100, 120, 130)), &kRed, nullptr, 1);
    const ObjectRef clipped = InsertShape(kObjKindRect, Rect(90, 190, 130, 240));
    SetColor(clipped, &kRed, nullptr, 1);
    const ObjectRef clip = MakeShape(kObjKindOval, Rect(100, 200, 120, 230));
    SetColor(clip, nullptr, nullptr, 1);
    SetClipPathObject(clipped, clip);
    const auto drawn = Draw();
    std::set<std::string> colors;
    for (int y = 98; y < 122; ++y)
        for (int x = 98; x < 132; ++x) {
            EXPECT_EQ(ColorAt(*drawn, x + 100, y), ColorAt(*drawn, x, y)) << x << ',' << y;
            colors.insert(ColorAt(*drawn, x, y));
        }
    EXPECT_GT(colors.size(), 5u);
}

TEST_F(Rendering, ARecordedPathBecomesOneObjectWithItsAttributes) {
    const GradientFillRecord gradient{};
    const AttributeRef fill = NewFill(kFillGradient, &gradient, sizeof gradient, "Dawn");
    const ObjectRef model = InsertShape(kObjKindRect, Rect(0, 0, 1, 1));
    const DashRecord dash{kFixedOne, 2, 0, {kFixedOne, kFixedOne}};
    host->SetObjectDash(model, &dash);

    host->BeginShapeRecording();
    const ViewDrawProcs& procs = *hostGlobals->currentView->drawProcs;
    procs.ResetViewDrawing();
    procs.SetDrawPen(hostGlobals->processCyan);
    procs.SetDrawFill(fill);
    procs.SetDrawLineStyle(GetObjectLineStyle(model));
    // A square with a hole.
    const PathPoint points[] = {{0, 0}, {30, 0}, {30, 30}, {0, 30}, {0, 0},
                                {9, 9}, {9, 19}, {19, 19}, {19, 9}, {9, 9}};
    const int32_t counts[] = {5, 5};
    procs.DrawPolygonPath(kDrawFrameAndFill, points, counts, 2);
    const ObjectRef piece = host->EndShapeRecording();

    EXPECT_EQ(GetObjectFill(piece), fill);
    EXPECT_EQ(GetObjectPen(piece), hostGlobals->processCyan);
    EXPECT_EQ(GetObjectLineStyle(piece), GetObjectLineStyle(model));
    EXPECT_EQ(PlacedAt(piece), Rect(0, 0, 30, 30));
    EXPECT_NEAR(host->GetObjectArea(piece), 800, 0.1);
    EXPECT_EQ(CurrentDocument()->currentLayer->objects.Count(), 2);
    ReleaseAttribute(fill);
}

} // namespace
