// Pictures as they are drawn: turned, in another size, and for an exporter.
#include "Core/API/PaintObjects.h"
#include "Platform/Host/Desk/Paint/PaintMode.h"
#include "Platform/Host/Document/Images/Images.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/ObjectAttributes.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Views/Images.h"
#include "Platform/Host/Document/Views/Rendering.h"
#include "Platform/Host/Document/Views/Testing/DrawnPage.h"
#include "Platform/Host/Document/Views/Views.h"
#include "Platform/Host/Ground/Tools/Suites.h"

#include <algorithm>
#include <cmath>
#include <set>

namespace {
constexpr FixedRect kSheet{0, 0, 100 * kFixedOne, 100 * kFixedOne};

// Grey levels, row by row.
RgbImage Levels(int32_t height, int32_t width, const std::vector<int>& levels) {
    RgbImage image{width, height, {}, {}};
    for (const int level : levels) image.pixels.insert(image.pixels.end(), 3, uint8_t(level));
    return image;
}

std::shared_ptr<Surface> Drawn(const RgbImage& image, const FixedRect& frame, const Affine& matrix = {},
                               COLORREF ground = 0xffffff) {
    return Picture(kSheet, 1, ground, [&] {
        ViewSettings& settings = *hostGlobals->currentView->settings;
        settings.hasMatrix = 1;
        settings.matrix = ToMatrix(matrix);
        DrawRgbImage(image, frame);
    });
}

int LevelAt(const Surface& surface, int x, int y) {
    return int(surface.Pixel(x, y) & 0xff);
}

struct DrawnPictures : DrawnPage {
    template <class Suite> static const Suite& Get(const char* name) {
        const void* suite;
        EXPECT_EQ(GetBasicSuite()->AcquireSuite(name, 1, &suite), kNoError);
        return *static_cast<const Suite*>(suite);
    }
    static ObjectRef Place(ImageRef image, const FixedRect& frame) {
        ObjectRef object;
        EXPECT_EQ(Get<PaintObjectSuite>("KTR ZV Paint Object Suite")
                      .NewPaintObjectWithImage(&frame, image, &object),
                  kNoError);
        return object;
    }
};

TEST_F(DrawnPictures, FlipsAndQuarterTurnsKeepEveryPixel) {
    std::vector<int> levels;
    for (int i = 0; i < 7 * 5; i++) levels.push_back(i * 73 % 251);
    RgbImage image = Levels(5, 7, levels);
    const Affine middle = Translation(50, 50), back = Translation(-50, -50);
    const Affine cases[] = {{1, 0, 0, 1, 0, 0},   {-1, 0, 0, 1, 0, 0},  {1, 0, 0, -1, 0, 0},
                            {-1, 0, 0, -1, 0, 0}, {0, 1, 1, 0, 0, 0},   {0, 1, -1, 0, 0, 0},
                            {0, -1, 1, 0, 0, 0},  {0, -1, -1, 0, 0, 0}, {0.00001, 1, -1, 0.00001, 0, 0}};
    for (const bool isTransparent : {false, true})
        for (const Affine& each : cases) {
            if (isTransparent) image.opacity.assign(35, 255), image.opacity[9] = 0;
            const Affine matrix = Compose(middle, Compose(each, back));
            const auto drawn = Drawn(image, Rect(20, 30, 25, 37), matrix);
            for (int i = 0; i < 35; i++) {
                const PathPoint at = matrix({30.5 + i % 7, 20.5 + i / 7});
                const int expected = isTransparent && i == 9 ? 255 : levels[size_t(i)];
                EXPECT_EQ(LevelAt(*drawn, int(at.x), int(at.y)), expected)
                    << i << " with " << each.hh << each.hv;
            }
        }
}

TEST_F(DrawnPictures, AnEnlargedPixelRunsIntoTheNextAndTheEdgeStaysOpaque) {
    const auto drawn = Drawn(Levels(1, 3, {0, 200, 100}), Rect(10, 10, 40, 70), {}, 0xff00ff);
    const std::pair<int, int> levels[] = {{10, 0}, {19, 0}, {30, 105}, {40, 198}, {50, 148}, {69, 100}};
    for (const auto& [x, level] : levels)
        for (const int y : {10, 25, 39}) EXPECT_NEAR(LevelAt(*drawn, x, y), level, 3) << x;
}

TEST_F(DrawnPictures, AReducedPictureIsTheMeanOfWhatLiesUnderEachPixel) {
    std::vector<int> levels;
    for (int i = 0; i < 36; i++) levels.push_back(i * 7);
    const auto drawn = Drawn(Levels(6, 6, levels), Rect(10, 10, 12, 12));
    EXPECT_EQ(LevelAt(*drawn, 10, 10), 7 * 7);
    EXPECT_EQ(LevelAt(*drawn, 11, 11), 7 * 28);
    const auto wider = Drawn(Levels(1, 3, {30, 60, 120}), Rect(10, 10, 11, 12));
    EXPECT_EQ(LevelAt(*wider, 10, 10), 40);
    EXPECT_EQ(LevelAt(*wider, 11, 10), 100);
}

TEST_F(DrawnPictures, AnUprightPictureEndsOnWholePixels) {
    const RgbImage black = Levels(1, 1, {0});
    const struct {
        double left, right;
        int first, end;
    } cases[] = {{10.2, 20.4, 10, 20}, {10.6, 20.6, 11, 21}, {10.2, 10.3, 10, 11}, {10, 19.98, 10, 20}};
    for (const auto& each : cases) {
        FixedRect frame = Rect(10, 0, 20, 0);
        frame.left = ToFixed(each.left), frame.right = ToFixed(each.right);
        const auto drawn = Drawn(black, frame);
        for (int x = 5; x < 30; x++)
            EXPECT_EQ(LevelAt(*drawn, x, 15), x >= each.first && x < each.end ? 0 : 255) << each.left;
    }
}

TEST_F(DrawnPictures, ATurnedPictureHasSmoothLinesAndASoftOutline) {
    std::vector<int> levels;
    for (int i = 0; i < 40 * 40; i++) levels.push_back(i % 40 < 20 ? 0 : 100);
    const Affine turn = Rotation(10, {50, 50});
    const auto drawn = Drawn(Levels(40, 40, levels), Rect(30, 30, 70, 70), turn);
    std::set<int> inside, outline;
    const Affine back = *Inverse(turn);
    for (int y = 0; y < 100; y++)
        for (int x = 0; x < 100; x++) {
            const PathPoint at = back({x + 0.5, y + 0.5});
            const double depth = std::min({at.x - 30, 70 - at.x, at.y - 30, 70 - at.y}); // within the picture
            const int level = LevelAt(*drawn, x, y);
            if (depth < -1)
                EXPECT_EQ(level, 255);
            else if (depth < 1)
                outline.insert(level);
            else if (std::abs(at.x - 50) > 1)
                EXPECT_EQ(level, at.x < 50 ? 0 : 100);
            else
                inside.insert(level);
        }
    EXPECT_GT(inside.size(), 15u);
    EXPECT_LE(*inside.rbegin(), 100);
    EXPECT_GT(outline.size(), 30u);
}

TEST_F(DrawnPictures, AnyPartOfThePageShowsTheSamePixels) {
    std::vector<int> levels;
    for (int i = 0; i < 90 * 70; i++) levels.push_back(i * 31 % 255);
    RgbImage image = Levels(70, 90, levels);
    for (const double degrees : {0.0, 90.0, 33.0}) {
        const auto draw = [&] {
            ViewSettings& settings = *hostGlobals->currentView->settings;
            settings.hasMatrix = 1;
            settings.matrix = ToMatrix(Rotation(degrees, {250, 200}));
            DrawRgbImage(image, Rect(10, 20, 411, 533));
        };
        const auto whole = Picture(Rect(0, 0, 600, 600), 1, 0xffffff, draw);
        const auto part = std::make_shared<Surface>(123, 45);
        FillPicture(part, 0xffffff);
        DrawOnPicture(part, Rect(0, 0, 600, 600), 1, draw, 160, 301);
        for (int y = 0; y < 45; y++)
            for (int x = 0; x < 123; x++)
                ASSERT_EQ(part->Pixel(x, y), whole->Pixel(301 + x, 160 + y)) << degrees;
    }
}

TEST_F(DrawnPictures, PaintModeShowsWholePixels) {
    ImageRef image;
    ASSERT_EQ(MakeImage(Levels(2, 2, {0, 255, 255, 0}), kRgbMode, 72, &image), kNoError);
    const ObjectRef object = Place(image, Rect(100, 100, 140, 140));
    const auto countColors = [] {
        const auto page = Draw();
        std::set<COLORREF> colors;
        for (int y = 100; y < 140; y++)
            for (int x = 100; x < 140; x++) colors.insert(page->Pixel(x, y));
        return colors.size();
    };
    std::optional<OwnDrawing> window(Purpose::Window(Sketch::kNone));
    EXPECT_GT(countColors(), 10u);
    StartPainting(object);
    EXPECT_EQ(countColors(), 2u);
    window.reset();
    EXPECT_GT(countColors(), 10u) << "what is written isn't the window's";
    StopPainting();
}

// What an exporter gets: the mode, and the first pixel in the middle.
struct {
    int32_t mode = -1;
    std::vector<uint8_t> samples;
} seen;

void Note(const PSPixelMap& image) {
    seen = {image.imageMode, {}};
    const uint8_t* const middle = image.baseAddr +
                                  ptrdiff_t(image.bounds.bottom - image.bounds.top) / 2 * image.rowBytes +
                                  ptrdiff_t(image.bounds.right - image.bounds.left) / 2 * image.colBytes;
    for (int32_t i = 0; i < GetModeChannelCount(ImageMode(image.imageMode)); i++)
        seen.samples.push_back(middle[ptrdiff_t(i) * image.planeBytes]);
}

TEST_F(DrawnPictures, AnExporterGetsTheInksOfACmykPicture) {
    const std::vector<uint8_t> inks{60, 30, 200, 90};
    ImageRef image;
    ASSERT_EQ(NewImageDoc(kCmykMode, 40, 40, false, &image), kNoError);
    for (size_t i = 0; i < 4; i++) FindChannel(image->channels[i].channel)->Fill(inks[i]);
    const ObjectRef object = Place(image, Rect(100, 100, 140, 140));
    ViewDrawProcs& procs = *BeginCustomDrawing();
    procs.DrawViewImage = [](const PSPixelMap* map, const PixelRect*, int32_t, int32_t, const uint8_t*,
                             const PSPixelMap*, int16_t) {
        Note(*map);
        return 0;
    };
    for (const bool takesFrames : {false, true}) {
        if (takesFrames)
            procs.DrawViewImageInRect = [](const PSPixelMap* map, const FixedRect*, const uint8_t*,
                                           const PSPixelMap*) {
                Note(*map);
                return 0;
            };
        for (const double size : {1.0, 0.3, 3.0})
            for (const int degrees : {0, 90, 30}) {
                const FixedRect frame{0, 0, ToFixed(40 * size), ToFixed(40 * size)};
                SetObjectFrame(object, &frame);
                const ZVFixedPoint centre{};
                RotateObject(object, degrees * kFixedOne, &centre);
                seen = {};
                DrawObject(object);
                EXPECT_EQ(seen.mode, kCmykMode) << size << ", " << degrees;
                EXPECT_EQ(seen.samples, inks) << size << ", " << degrees;
                RotateObject(object, -degrees * kFixedOne, &centre);
            }
    }
    Get<ObjectTransparencySuite>("KTR ZV Object Transparency Suite").SetObjectOpacity(object, 128);
    DrawObject(object);
    EXPECT_EQ(seen.mode, kRgbMode) << "mixed with what lies below";
    EndCustomDrawing();
}
} // namespace
