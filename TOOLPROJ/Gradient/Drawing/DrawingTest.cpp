#include "Core/API/Drawing.h"
#include "TOOLPROJ/Gradient/Testing/GradientTest.h"

#include <algorithm>
#include <cairo.h>
#include <cmath>
#include <set>

namespace {

struct DrawingTest : GradientTest {
    DrawingTest() { Play("rectangle 0,0 300,200"); }

    // The greatest distance of a pixel's level from what a formula gives; the formula may pass with -1.
    static double FurthestFrom(const std::function<double(double x, double y)>& level) {
        const Image image = Drawn();
        double most = 0;
        for (int y = 0; y < 200; ++y)
            for (int x = 0; x < 300; ++x)
                if (const double wanted = level(x, y); wanted >= 0)
                    most = std::max(most, std::abs(image.Level(x, y) - wanted));
        return most;
    }

    // Has the first object's fill drawn as for an output.
    void DrawFor(int32_t (*output)()) {
        FillDrawParams request{
            host->GetObjectFill(Objects()[0]), {0, 0, 99 << 16, 99 << 16}, 0, {}, kNoObject};
        const auto before = std::exchange(host->GetOutputMode, output);
        application.Send(kToolCodeGradient, kMsgFillDraw, &request);
        host->GetOutputMode = before;
    }
};

TEST_F(DrawingTest, DirectionalIsCairosLinearGradient) {
    const struct {
        ZVFixedPoint first, second;
        uint32_t flags;
        double axis[4];
    } cases[] = {
        {Fraction2(0.1, 0.25), Fraction2(0.8, 0.75), kGradientRelativePoints, {30, 50, 240, 150}},
        {{}, Fraction2(0.5, 0.75), 0, {0, 0, 0, 199}},
        {{}, Fraction2(0.25, 0.75), 0, {300, 0, 50, 250}}, // from a corner to the opposite one
    };
    for (const auto& [first, second, flags, axis] : cases) {
        Fill(kGradientDirectional, first, second, flags, {Stop(0, 0xff2000), Stop(100, 0x00e0ff)});
        const Image wanted{std::make_shared<Surface>(300, 200)};
        cairo_surface_t* const pixels = cairo_image_surface_create_for_data(
            reinterpret_cast<uint8_t*>(wanted.surface->Row(0)), CAIRO_FORMAT_RGB24, 300, 200, 300 * 4);
        cairo_t* const cairo = cairo_create(pixels);
        cairo_pattern_t* const pattern = cairo_pattern_create_linear(axis[0], axis[1], axis[2], axis[3]);
        cairo_pattern_add_color_stop_rgb(pattern, 0, 1, 0x20 / 255.0, 0);
        cairo_pattern_add_color_stop_rgb(pattern, 1, 0, 0xe0 / 255.0, 1);
        cairo_set_source(cairo, pattern);
        cairo_paint(cairo);
        cairo_pattern_destroy(pattern);
        cairo_destroy(cairo);
        cairo_surface_destroy(pixels);
        EXPECT_EQ(Drawn().ShareApart(wanted, 2), 0) << axis[0];
    }
}

// At this size one pixel is up to three levels.
TEST_F(DrawingTest, RingsRunFromTheBoundsToTheBox) {
    Fill(kGradientRectangular, Fraction2(0.7, 0.6), Fraction2(0.5, 0.4)); // the corners are put in order
    EXPECT_LE(
        FurthestFrom([](double x, double y) {
            return 254 * std::min({1.0, (x + 0.5) / 150, (300 - x) / 90, (y + 0.5) / 80, (200 - y) / 80});
        }),
        6);
    Fill(kGradientElliptical, Fraction2(0.5, 0.5), Fraction2(0.5, 0.5));
    EXPECT_LE(FurthestFrom([](double x, double y) {
                  return 254 * std::max(0.0, 1 - std::hypot((x - 150) / 150, (y - 100) / 100) / 1.4);
              }),
              6);
    Play("polygon 150,0 300,100 150,200 0,100 150,0");
    Fill(kGradientShape, Fraction2(0.5, 0.5), Fraction2(0.5, 0.5));
    EXPECT_LE(FurthestFrom([](double x, double y) {
                  const double inside = 1 - std::abs(x - 150) / 150 - std::abs(y - 100) / 100;
                  return inside > 0.03 ? 255 * inside : -1;
              }),
              6);
}

TEST_F(DrawingTest, RadialSweepsRoundItsCentre) {
    const struct {
        uint32_t flags;
        int right, below, left;
    } cases[] = {{0, 127, 255, 127},
                 {kGradientFullSweep, 64, 127, 191},
                 {kGradientFullSweep | kGradientReverseSweep, 191, 127, 64}};
    for (const auto& sweep : cases) {
        // Fractions of the square round the bounds: the centre lies at 75, 25.
        Fill(kGradientRadial, Fraction2(0.25, 0.25), Fraction2(0.25, 0), sweep.flags);
        const Image image = Drawn();
        EXPECT_NEAR(image.Level(200, 25), sweep.right, 2);
        EXPECT_NEAR(image.Level(75, 150), sweep.below, 3);
        EXPECT_NEAR(image.Level(10, 25), sweep.left, 2);
    }
}

TEST_F(DrawingTest, BandsAgreeWithPixels) {
    Play("oval 20,10 280,190");
    for (int32_t kind = kGradientRadial; kind <= kGradientElliptical; ++kind)
        for (const uint32_t transparent : {0u, kColorTransparent}) {
            Fill(kind, Fraction2(0.45, 0.45), Fraction2(0.6, 0.55), 0,
                 {Stop(0, 0, transparent), Stop(100, 0x0000ff)});
            if (!transparent) RecordOf(Objects().back()).stops[0] = Stop(0, 0xffff00);
            const Image pixels = Drawn();
            RecordOf(Objects().back()).flags |= kGradientBands;
            EXPECT_LT(Drawn().ShareApart(pixels, 6), 0.02) << kind << ' ' << transparent;
        }
}

TEST_F(DrawingTest, StopsAreBlendedByComponentOrRoundTheColourCircle) {
    const ZVFixedPoint left{}, right = Fraction2(1, 0);
    const auto third = [&](uint32_t flags, const std::vector<ZVGradientColor>& stops) {
        Fill(kGradientDirectional, left, right, flags | kGradientRelativePoints, stops);
        return Drawn().At(100, 100);
    };
    const ZVGradientColor red = Stop(0, 0xff0000);
    EXPECT_LE(Difference(third(0, {red, Stop(67, 0x0000ff), Stop(100, 0)}), 0x80007f), 3);
    EXPECT_LE(Difference(third(kGradientHueBlend, {red, red}), 0x00ff00), 6);
    EXPECT_LE(Difference(third(kGradientHueBlend | kGradientHueBackward, {red, red}), 0x0000ff), 6);
    // Beside a transparent stop only the coverage changes.
    EXPECT_LE(Difference(third(0, {Stop(0, 0x00ff00, kColorTransparent), red}), 0xffaaaa), 2);
}

TEST_F(DrawingTest, AGradientFollowsItsObject) {
    Play("new 300,200\n pen none\n rectangle 0,0 100,100");
    Fill(kGradientDirectional, {}, Fraction2(1, 0), kGradientRelativePoints);
    Play("drag 50,50 150,100\n drag 200,150 300,150");
    ASSERT_EQ(BoundsOf(Objects()[0]), (SceneBounds{100, 50, 300, 150}));
    EXPECT_NEAR(Drawn().Level(150, 60), 64, 2);
    const ZVFixedPoint centre{100 * kFixedOne, 200 * kFixedOne};
    host->RotateObject(Objects()[0], 90 * kFixedOne, &centre);
    EXPECT_NEAR(Drawn().Level(160, 150), 64, 3);
    EXPECT_NEAR(Drawn().Level(240, 50), 191, 3);
}

TEST_F(DrawingTest, DamagedRecordsAreRefusedOrPutRight) {
    const std::vector stops{Stop(0, 0), Stop(30, 0xff0000), Stop(60, 0x00ff00), Stop(100, 0xffffff)};
    Fill(kGradientDirectional, {}, Fraction2(1, 0.5), 0, stops);
    const Image sound = Drawn();
    GradientFillRecord& record = RecordOf(Objects()[0]);
    std::swap(record.stops[1], record.stops[2]);
    suite->RefreshGradientCache(&record);
    record.rampCache[100] ^= 0xff;
    EXPECT_EQ(Drawn(), sound);
    EXPECT_EQ(Positions(record), (std::vector{0, 60, 30, 100})) << "drawing leaves the record as it is";

    for (const int32_t count : {-1, 0, 5, 1 << 30}) {
        record.stopCount = count;
        EXPECT_EQ(Drawn().At(150, 20), 0xffffffu) << count;
        EXPECT_NE(Drawn().At(150, 100), 0xffffffu) << "crossed out";
    }
    record.stopCount = 1;
    record.flags = 0;
    EXPECT_EQ(Drawn().At(290, 100), 0u);
}

TEST_F(DrawingTest, AFormatWithoutGradientsGetsTheShapeInTheMeanColour) {
    application.LoadModules({MODULE_FOLDER "/DXF.ZVT"});
    Fill(kGradientRadial, {}, {}, 0, {Stop(0, 0xff4000), Stop(100, 0xffbe00)});
    Play("save plain.dxf\n open plain.dxf\n select all");
    ASSERT_EQ(Objects().size(), 1u);
    const SceneBounds bounds = BoundsOf(Objects()[0]);
    EXPECT_LE(Difference(Drawn().At(int(bounds.left) + 20, int(bounds.top) + 20), 0xff7f00), 2);
}

TEST_F(DrawingTest, AFormatWithoutGradientsGetsLettersInTheMeanColour) {
    application.LoadModules({MODULE_FOLDER "/DXF.ZVT"});
    Play("menu \"Gradient Fills\"\n answer red\n in Gradient click 24 2,38; press 28\n answer yellow\n "
         "in Gradient click 24 264,38; press 28\n text 20,20 M\n in Gradient press Apply\n "
         "save letters.dxf\n open letters.dxf");
    TextObjectInfo text;
    ASSERT_TRUE(host->GetTextObjectInfo(Objects().back(), &text));
    RGBColor color;
    host->ColorToRGB(static_cast<const ColorSpec*>(host->GetFillRecord(text.styles[0].fill)), &color);
    EXPECT_NEAR(color.red, 0xffff, 0x200);
    EXPECT_NEAR(color.green, 0x7fff, 0x200);
}

TEST_F(DrawingTest, AFormatWithoutGradientsGetsOutlinesInTheMeanColour) {
    application.LoadModules({MODULE_FOLDER "/DXF.ZVT"});
    Play("new 300,200\n fill none\n pen blue 6\n rectangle 20,20 120,180\n oval 140,20 240,90\n "
         "line 140,150 280,180\n select all\n menu \"Gradient Fills\"\n menu \"Palettes Give Pens\"\n "
         "answer red\n in Gradient click 24 2,38; press 28\n answer yellow\n "
         "in Gradient click 24 264,38; press 28; press Apply\n save lines.dxf\n open lines.dxf");
    EXPECT_EQ(Objects().size(), 3u);
    for (const ObjectRef line : Objects()) {
        RGBColor color;
        host->ColorToRGB(static_cast<const ColorSpec*>(host->GetFillRecord(host->GetObjectPen(line))),
                         &color);
        EXPECT_NEAR(color.red, 0xffff, 0x200);
        EXPECT_NEAR(color.green, 0x7fff, 0x200);
    }
}

// Files tell them by their model.
TEST_F(DrawingTest, AllBandsAreColoursOfOneModel) {
    std::vector stops{Stop(0, 0xffff00), Stop(50, 0)};
    host->MakeGrayColor(0x7fff, &stops[1].color);
    Fill(kGradientRectangular, Fraction2(0.5, 0.5), Fraction2(0.5, 0.5), 0, stops);
    static std::set<uint32_t> models;
    hostGlobals->currentView->drawProcs->DrawViewRect = [](int32_t, const FixedRect*) {
        models.insert(hostGlobals->currentView->settings->fill.color.model);
        return 0;
    };
    DrawFor([] { return 1; });
    EXPECT_EQ(models, std::set{kModelRGB});
    host->RestoreDrawingProcs();
}

// A printer's separations get each spot ink on its own plate, the second printed over the first.
TEST_F(DrawingTest, SpotInksFadeIntoEachOther) {
    std::vector stops{Stop(0, 0, kColorSpot), Stop(100, 0, kColorSpot)};
    for (size_t i = 0; i < 2; ++i) {
        stops[i].color.tint = 0xffff;
        stops[i].name[0] = char('A' + i);
    }
    Fill(kGradientRectangular, Fraction2(0.5, 0.5), Fraction2(0.5, 0.5), 0, stops);
    static std::vector<std::string> passes;
    ViewRecord& view = *hostGlobals->currentView;
    view.drawProcs->DrawViewRect = [](int32_t, const FixedRect*) {
        const ViewSettings& settings = *hostGlobals->currentView->settings;
        passes.push_back(settings.fill.name + std::to_string(settings.fill.color.tint * 100 / 0xffff) +
                         (settings.outputFlags & 8 ? " over" : ""));
        return 0;
    };
    view.settings->outputFlags = 1;
    DrawFor([] { return 1; });
    ASSERT_EQ(passes.size(), 2u * 257);
    EXPECT_EQ(passes[130] + ", " + passes[131], "A75, B24 over");
    passes.clear();
    DrawFor([] { return 3; });
    EXPECT_EQ(passes, (std::vector<std::string>{"A100", "B100"}));

    // Where an ink is alone the process plates stay empty.
    stops[1] = Stop(100, 0);
    Fill(kGradientRectangular, Fraction2(0.5, 0.5), Fraction2(0.5, 0.5), 0, stops);
    static std::vector<int> blacks;
    view.drawProcs->DrawViewRect = [](int32_t, const FixedRect*) {
        CMYKColor inks;
        host->ColorToCMYK(&hostGlobals->currentView->settings->fill.color, &inks);
        blacks.push_back(inks.black * 100 / 0xffff);
        return 0;
    };
    DrawFor([] { return 1; });
    ASSERT_EQ(blacks.size(), 2u * 257);
    EXPECT_EQ((std::array{blacks[1], blacks[131], blacks[513]}), (std::array{0, 24, 99}));
    host->RestoreDrawingProcs();
}

} // namespace
