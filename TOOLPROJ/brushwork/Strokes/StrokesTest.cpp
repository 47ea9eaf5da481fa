#include "Platform/Host/Desk/Paint/StrokeRun.h"
#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Host/Ground/Undo/Undo.h"
#include "TOOLPROJ/brushwork/Testing/BrushworkTest.h"

#include <cmath>

namespace {
struct Strokes : BrushworkTest {
    Strokes() { Play("menu \"Palettes > Brushes\""); }

    static int Ink(const Levels& levels, int column) {
        int sum = 0;
        for (int row = 0; row < kHeight; ++row) sum += 255 - levels.At(row, column);
        return sum;
    }
};

constexpr const char* kTools[] = {"Airbrush", "Paintbrush", "Marker", "Pencil", "Eraser",
                                  "Rubber",   "Bucket",     "Neon",   "Blur",   "Sharpen",
                                  "Smudge",   "Dodge",      "Burn",   "Sponge", "Blend"};

struct Kind {
    const char* name;
    ImageMode mode;
    bool withMask;
    size_t tools; // so many of them work on it
};
struct EveryTool : Strokes, testing::WithParamInterface<Kind> {};

TEST_P(EveryTool, ChangesOnlyWhatIsSelectedAndIsUndoneExactly) {
    const ImageMode mode = GetParam().mode;
    const size_t tools = GetParam().tools;
    const bool withMask = GetParam().withMask;
    Open(
        mode,
        [=](int channel, int row, int column) {
            return withMask && channel == 3 ? 200 + column % 56 : Patches(channel, row, column);
        },
        withMask);
    Play("pen #102060\nfill #f0f0c0\ntool \"Oval Marquee\"\ndrag 90,90 170,145");
    const std::vector<Levels> before = Planes();
    const Levels selected = Selection();
    for (size_t i = 0; i < std::size(kTools); ++i) {
        const std::string tool = kTools[i];
        SCOPED_TRACE(tool);
        Play("tool " + tool);
        if (tool == "Rubber") Play("hold alt\nclick 40,40\nrelease alt");
        const std::string failure = FailureOf("drag 120,120 150,132 185,125");
        EXPECT_EQ(failure.empty(), i < tools) << failure;
        const std::vector<Levels> after = Planes();
        if (i >= tools) {
            EXPECT_EQ(after, before);
            continue;
        }
        ASSERT_NE(after, before);
        int strays = 0;
        for (size_t plane = 0; plane < after.size(); ++plane)
            for (size_t at = 0; at < selected.size(); ++at)
                strays += !selected[at] && after[plane][at] != before[plane][at];
        EXPECT_EQ(strays, 0);
        Play("undo");
        ASSERT_EQ(Planes(), before);
        Play("redo");
        EXPECT_EQ(Planes(), after);
        Play("undo");
    }
}
INSTANTIATE_TEST_SUITE_P(Images, EveryTool,
                         testing::Values(Kind{"Rgb", kRgbMode, false, 15},
                                         Kind{"Transparent", kRgbMode, true, 15},
                                         Kind{"Gray", kGrayMode, false, 15},
                                         Kind{"Cmyk", kCmykMode, false, 15}, Kind{"Lab", kLabMode, false, 15},
                                         Kind{"Indexed", kIndexedMode, false, 7},
                                         Kind{"Bitmap", kBitmapMode, false, 6}),
                         [](const auto& kind) { return kind.param.name; });

// The same stroke on the same pixels, once within a tile and once across the corner of four.
TEST_F(Strokes, LeaveNoSeamsBetweenTiles) {
    constexpr int kShift = 60; // a whole number of periods
    for (const std::string tool :
         {"Airbrush", "Paintbrush", "Marker", "Neon", "Blur", "Sharpen", "Smudge", "Burn", "Sponge"}) {
        Open(kRgbMode,
             [](int channel, int row, int column) { return Patches(channel, row % 30, column % 30); });
        Play("tool " + tool + "\ndrag 55,66 82,69");
        const Levels within = Plane();
        Play("undo\ndrag 115,126 142,129");
        const Levels across = Plane();
        int differing = 0;
        for (int row = 40; row < kHeight - kShift; ++row)
            for (int column = 30; column < 110; ++column)
                differing += within.At(row, column) != across.At(row + kShift, column + kShift);
        EXPECT_EQ(differing, 0) << tool;
    }
}

TEST_F(Strokes, AreShownAsAWholeNewDrawingShowsThem) {
    Open(kRgbMode, Patches);
    Play("menu \"Leave Paint Mode\"\nmenu \"Select All\"\nanswer 25\nmenu Turn...\nanswer 70\nmenu "
         "Zoom...\nmenu \"Image > Paint Mode\"");
    const std::vector<uint32_t> before = ViewPixels();
    Play("tool Marker\ndrag 135,40 170,60");
    const std::vector<uint32_t> shown = ViewPixels();
    EXPECT_TRUE(shown != before);
    Play("undo\nredo");
    EXPECT_TRUE(ViewPixels() == shown);
}

TEST_F(Strokes, AreSeenWhileTheyArePainted) {
    Open(kRgbMode, Patches);
    SelectRectangle("0,0 80,150");
    Play("context 5,5 \"Hide Edges\""); // they march
    std::vector<uint32_t> meanwhile;
    AddAct("look", [&] {
        ShowStroke();
        meanwhile = ViewPixels();
    });
    for (const std::string tool : {"Marker", "Burn", "Smudge", "Blend"}) {
        const std::string drag = "down 40,40\nmove 100,60\nrest 300\n", release = "up 100,60\n";
        Play("tool " + tool + "\n" + drag + release);
        const std::vector<Levels> painted = Planes();
        Play("undo\n" + drag + "look\n" + release);
        EXPECT_TRUE(meanwhile == ViewPixels()) << tool;
        EXPECT_EQ(Planes(), painted) << "looking changes nothing";
        Play("undo");
        EXPECT_FALSE(meanwhile == ViewPixels()) << tool;
    }
}

TEST_F(Strokes, MixByTheModeAndOpacityOfThePalette) {
    const struct {
        const char* settings;
        int level; // of 60 over 200
    } cases[] = {{"102=Normal", 60},        {"102=Multiply", 47},    {"102=Screen", 213},
                 {"102=Lighten", 200},      {"102=Difference", 140}, {"102=Darken", 60},
                 {"102=Normal 107=50", 130}};
    Open(kRgbMode, [](int, int, int) { return 200; });
    Play("tool Marker\npen #3c3c3c");
    for (const auto& [settings, level] : cases) {
        // Crossing itself makes a stroke no stronger.
        Play(std::string("in Brushes ") + settings + "\ndrag 40,75 160,75 40,75");
        EXPECT_NEAR(Plane().At(75, 100), level, 1) << settings;
        if (level != 200) Play("undo");
    }
}

TEST_F(Strokes, EachModeOfTheContextMenuAndEachOptionHasItsOwnEffect) {
    using Acts = std::vector<std::string>;
    const auto modes = [](Acts names) {
        for (std::string& name : names) name = "context 5,5 \"" + name + "\"";
        return names;
    };
    const auto options = [](Acts answers) {
        for (std::string& answer : answers) answer = "answer " + answer + "\noptions";
        return answers;
    };
    const Acts all = modes({"Dissolve", "Multiply", "Screen", "Overlay", "Soft Light", "Hard Light", "Darken",
                            "Lighten", "Difference", "Hue", "Saturation", "Color", "Luminosity", "Normal"});
    const Acts few = modes({"Darken", "Lighten", "Normal"}),
               ranges = modes({"Highlights", "Midtones", "Shadows"});
    const Acts fades = options({"120=yes 110=4", "130=yes"}),
               otherFades = options({"105=yes 100=4", "106=yes"});
    const struct {
        std::string tool;
        std::vector<Acts> variations;
    } cases[] = {
        {"Airbrush", {all, fades}},
        {"Paintbrush", {all, options({"120=yes 110=4", "150=yes"})}},
        {"Marker", {few, options({"120=yes 110=4", "150=yes"})}},
        {"Eraser", {options({"120=yes 110=4", "150=yes"})}},
        {"Bucket", {all, options({"101=40", "102=yes"})}},
        {"Blend", {all, options({"105=30", "114=\"Transparent To Foreground\"", "Radial", "106=40"})}},
        {"Rubber",
         {{all.begin(), all.begin() + 9}, options({"102=yes 100=4", "101=yes", "108=Impressionist"})}},
        {"Blur", {few, fades}},
        {"Sharpen", {few, fades}},
        {"Smudge", {options({"100=yes", "103=yes 101=4", "102=yes"})}},
        {"Dodge", {ranges, otherFades}},
        {"Burn", {ranges, otherFades}},
        {"Sponge", {modes({"Saturate", "Desaturate"}), otherFades}},
        {"Neon", {{"key 3", "key 9"}}}};
    Open(kRgbMode, Patches);
    Play("pen #b06488\ntool Rubber\nhold alt\nclick 40,40\nrelease alt");
    for (const auto& [tool, variations] : cases) {
        Play("tool " + tool + (tool == "Bucket" ? "\nanswer 101=30 102=no\noptions" : "") + "\nkey 8");
        std::vector<std::vector<Levels>> seen{Planes()};
        for (const Acts& acts : variations)
            for (const std::string& act : acts) {
                Play(act + "\ndrag 110,110 150,120");
                EXPECT_EQ(std::ranges::count(seen, Planes()), 0) << tool << ": " << act;
                seen.push_back(Planes());
                Play("undo");
            }
    }
}

std::string Move(double x, double y) {
    return "move " + std::to_string(x) + ',' + std::to_string(y) + '\n';
}

TEST_F(Strokes, AreTheSameUnderASlowHandAndAFastOne) {
    const std::string dots = "Marker\nanswer 112=10 114=100 117=200\nin Brushes 103=\"New Brush...\"",
                      fading = "Marker\nanswer 120=yes 110=90\noptions";
    Open(kRgbMode, Patches);
    Play("pen #203060");
    for (const std::string& tool :
         {std::string("Paintbrush"), std::string("Pencil"), std::string("Airbrush"), std::string("Neon"),
          std::string("Smudge"), std::string("Burn"), fading, dots}) {
        SCOPED_TRACE(tool);
        Play("tool " + tool + "\ndrag 30,40 170,75");
        const std::vector<Levels> fast = Planes();
        std::string slowly = "undo\ndown 30,40\n";
        for (int i = 1; i <= 420; ++i) slowly += Move(30 + i / 3.0, 40 + i / 12.0);
        Play(slowly + "up");
        EXPECT_EQ(Planes(), fast);
        Play("undo");
    }
    // Steps to the side and down make no longer way.
    Open(kGrayMode, White);
    Play("tool Marker\ndrag 30,30 130,130");
    const auto ink = std::ranges::count(Plane(), 0);
    std::string stairs = "undo\ndown 30,30\n";
    for (int i = 0; i < 400; ++i)
        stairs += Move(30 + (i + 1) / 4.0, 30 + i / 4.0) + Move(30 + (i + 1) / 4.0, 30 + (i + 1) / 4.0);
    Play(stairs + "up");
    EXPECT_NEAR(double(std::ranges::count(Plane(), 0)), double(ink), 0.03 * double(ink));
}

TEST_F(Strokes, ThinOnesReachThePixelWhereTheyAreLetGo) {
    Open(kGrayMode, White);
    Play("tool Pencil\ndown 30.9,50.5\nmove 31.8,50.5\nup\ndown 60.9,50.5\nmove 80.2,50.5\nup");
    const Levels line = Plane();
    for (int column = 25; column < 90; ++column)
        EXPECT_EQ(line.At(50, column) == 0, column == 30 || column == 31 || (column >= 60 && column <= 80))
            << column;
}

TEST_F(Strokes, NearlyLevelOnesAreEvenAndFollowTheirLine) {
    for (const ImageMode mode : {kGrayMode, kIndexedMode, kBitmapMode})
        for (const char* const brush : {"16,16", "48,16"}) {
            SCOPED_TRACE(std::to_string(mode) + " " + brush);
            Open(mode, [=](int, int, int) { return 255; });
            Play(std::string("pen black\ntool Paintbrush\nin Brushes click 100 ") + brush +
                 "\ndrag 20,70 180,76");
            const Levels line = Plane();
            const int usual = Ink(line, 100);
            EXPECT_GT(usual, 200);
            for (int column = 30; column < 170; ++column) {
                EXPECT_NEAR(Ink(line, column), usual, mode == kGrayMode ? usual / 6 : 255) << column;
                double middle = 0;
                for (int row = 0; row < kHeight; ++row) middle += row * (255 - line.At(row, column));
                EXPECT_NEAR(middle / Ink(line, column), 70 + (column - 20) * 6 / 160.0,
                            mode == kGrayMode ? 0.2 : 1)
                    << column;
            }
        }
}

TEST_F(Strokes, OnesThatFadeInSizeOnlyGetThinner) {
    Open(kGrayMode, White);
    for (const char* const diameter : {"20", "25"}) {
        Play(std::string("tool Marker\nanswer 112=") + diameter +
             " 114=100 117=1\nin Brushes 103=\"New Brush...\"\n"
             "answer 120=yes 110=150\noptions\ndrag 20,75 180,75");
        const Levels line = Plane();
        int above = 0, below = kHeight;
        for (int column = 30; column < 150; ++column) {
            int top = 0, bottom = kHeight;
            while (top < kHeight && line.At(top, column) == 255) ++top;
            while (bottom > top && line.At(bottom - 1, column) == 255) --bottom;
            EXPECT_GE(top, above) << column;
            EXPECT_LE(bottom, below) << column;
            above = top, below = bottom;
        }
        EXPECT_LT(below - above, 8);
        Play("undo");
    }
}

TEST_F(Strokes, TheSmudgeCarriesColoursFurtherTheHarderItPresses) {
    Open(kGrayMode, [](int, int, int column) { return column < 60 ? 0 : 255; });
    Play("tool Smudge\nin Brushes click 100 140,10");
    int before = 60;
    for (const char* const pressure : {"20", "50", "80", "100"}) {
        Play(std::string("in Brushes 107=") + pressure + "\ndrag 40,75 150,75");
        int reach = 60;
        while (reach < 200 && Plane().At(75, reach) < 250) ++reach;
        EXPECT_GT(reach, before) << pressure;
        EXPECT_GT(Plane().At(75, 170), 250) << "no trace goes on";
        before = reach;
        Play("undo");
    }
    EXPECT_GT(before, 150);

    Play("pen #808080\nanswer 100=yes\noptions\ndrag 80,75 150,75");
    for (int column = 80; column < 150; ++column) EXPECT_NEAR(Plane().At(75, column), 128, 1) << column;
}

TEST_F(Strokes, AMereTouchOfTheSmudgeChangesNothing) {
    Open(kRgbMode, Patches);
    const std::vector<Levels> before = Planes();
    Play("tool Smudge\nkey 0\nclick 50.7,50.7");
    EXPECT_EQ(Planes(), before);
    Play("move 5,5 0.5\nanswer 104=yes\noptions\ndown 90.4,50.6 0.3\nup");
    EXPECT_EQ(Planes(), before);
}

TEST_F(Strokes, FadeAndFollowThePen) {
    Open(kGrayMode, White);
    Play("tool Paintbrush\nanswer 150=yes 110=16\noptions\ndrag 20,75 190,75");
    Levels faded = Plane();
    EXPECT_GT(Ink(faded, 30), 2 * Ink(faded, 110));
    EXPECT_GT(Ink(faded, 110), 0);
    EXPECT_EQ(Ink(faded, 180), 0);

    Play("undo\nmove 20,75 0.2\nanswer 150=no 210=yes\noptions\ndown 20,75 0.2\nmove 180,75 1\nup");
    const Levels pressed = Plane();
    EXPECT_GT(Ink(pressed, 40), 0);
    EXPECT_GT(Ink(pressed, 160), 2 * Ink(pressed, 40));

    Play("undo\ndown 20,75 0\nmove 100,75 1\nmove 180,75 0\nup");
    for (const int column : {15, 22, 178, 185}) EXPECT_LT(Ink(Plane(), column), 400) << column;
    Play("undo\ndrag 20,75 180,75");
    EXPECT_GT(Ink(Plane(), 30), Ink(pressed, 160)) << "the mouse has no pressure";
}

TEST_F(Strokes, TheAirbrushGoesOnSprayingWhereItRests) {
    Open(kGrayMode, White);
    Play("tool Airbrush\nclick 50,75\ndown 150,75\nrest 800\nup");
    EXPECT_GT(Ink(Plane(), 150), Ink(Plane(), 50));

    Play("undo\nundo\ndown 20,75\nmove 100,75\nrest 300\nmove 180,75\nup");
    for (int column = 101; column < 130; ++column)
        EXPECT_GT(Ink(Plane(), column) * 10, Ink(Plane(), 60) * 9) << "a gap at " << column;
}

TEST_F(Strokes, TheStampCopiesFromItsSource) {
    Open(kRgbMode, Patches);
    Play("tool Rubber");
    EXPECT_NE(FailureOf("click 100,100").find("Alt-click"), std::string::npos);
    Play("in Brushes click 100 140,10\nhold alt\nclick 30,30\nrelease alt\ndrag 120,100 150,100\nclick "
         "120,130");
    EXPECT_EQ(Plane(1).At(100, 135), Patches(1, 30, 45));
    EXPECT_EQ(Plane(1).At(130, 120), Patches(1, 60, 30)) << "aligned";
    Play("answer Style=\"Clone (non-aligned)\"\noptions\nclick 170,30");
    EXPECT_EQ(Plane(1).At(30, 170), Patches(1, 30, 30));
}

TEST_F(Strokes, TheEraserMakesTransparentWhatCanBe) {
    Open(
        kRgbMode, [](int channel, int, int) { return channel == 3 ? 255 : 90; }, true);
    Play("tool Eraser\ndrag 50,75 150,75");
    EXPECT_EQ(Plane(3).At(75, 100), 0);
    Play("pen #ff0000\ntool Marker\nclick 100,75");
    EXPECT_EQ(PixelAt(100, 75), 0xff0000u);
    Play("tool Marquee\ndrag 20,20 180,50\ncontext 100,30 Float\ntool Eraser\ndrag 50,35 150,35");
    EXPECT_EQ(Plane(3).At(35, 100), 0) << "while pixels float";
    Open(kRgbMode, Patches);
    Play("fill #00ff00\ntool Eraser\ndrag 50,75 150,75");
    EXPECT_EQ(PixelAt(100, 75), 0x00ff00u);
}

TEST_F(Strokes, ThePencilDrawsWhiteFromClearGroundAndTakesItBack) {
    Open(
        kRgbMode, [](int channel, int, int) { return channel == 3 ? 0 : 255; }, true);
    Play("pen #ffffff\nfill #4060a0\ntool Pencil\ndrag 20,75 180,75");
    EXPECT_EQ(PixelAt(100, 75), 0xffffffu);
    EXPECT_EQ(Plane().At(75, 100), 255);
    Play("drag 100,75 150,75");
    EXPECT_EQ(Plane().At(75, 120), 0x40);
}

// On a clear ground, which hides another colour than the paint's.
TEST_F(Strokes, PixelsThatArePaintedWholeAreWhollySeen) {
    const struct {
        ImageMode mode;
        int paint;
        std::vector<std::string> tools;
    } cases[] = {{kRgbMode, 0, {"Paintbrush", "Airbrush", "Bucket", "Blend", "Rubber"}},
                 {kIndexedMode, 255, {"Paintbrush", "Airbrush", "Bucket", "Rubber"}},
                 {kBitmapMode, 0, {"Paintbrush", "Airbrush"}}};
    for (const auto& [mode, paint, tools] : cases) {
        const int transparency = mode == kRgbMode ? 3 : 1;
        const auto picture = [&, paint = paint](int channel, int row, int column) {
            const bool isSeen = row >= 100 && row < 140 && column >= 10 && column < 50;
            return channel == transparency ? 255 * isSeen : isSeen ? paint : 255 - paint;
        };
        Open(mode, picture, true);
        Play(paint ? "pen #ffffff\nfill #ffffff" : "pen #000000\nfill #000000");
        const std::vector<Levels> before = Planes();
        const auto expectWhole = [&, mode = mode, paint = paint](const std::string& acts) {
            Play(acts);
            const std::vector<Levels> after = Planes();
            EXPECT_FALSE(after == before) << mode << acts;
            int strays = 0;
            for (size_t i = 0; i < after[0].size(); ++i) {
                const int opacity = after[size_t(transparency)][i];
                strays += opacity != 0 && (opacity != 255 || after[0][i] != paint);
            }
            EXPECT_EQ(strays, 0) << mode << acts;
            Play("undo");
        };
        for (const std::string& tool : tools) {
            Play("tool " + tool + "\nkey 5");
            if (mode == kRgbMode) Play("in Brushes Mode=Dissolve");
            if (tool == "Rubber") Play("hold alt\nclick 30,120\nrelease alt");
            expectWhole("drag 100,40 150,60");
        }
        Play("tool \"Oval Marquee\"\ndrag 80,30 160,110\nanswer Radius=4\nmenu Feather...");
        expectWhole(std::string(mode == kRgbMode ? "answer 101=Dissolve\n" : "") +
                    "menu \"Other > Fill...\"");
    }
}

TEST_F(Strokes, OneBitImagesAreWhollyPaintedAndErasedWhereTheyWereHalfTransparent) {
    Open(
        kBitmapMode, [](int channel, int, int column) { return channel == 1 ? column : 255; }, true);
    Play("pen #000000\nfill #000000");
    for (const auto& [acts, opacity] : {std::pair("tool Paintbrush\ndrag 20,75 180,75", 255),
                                        {"tool Eraser\ndrag 20,75 180,75", 0},
                                        {"tool Marquee\ndrag 20,60 180,90\nmenu \"Other > Fill...\"", 255}}) {
        Play(acts);
        const Levels transparency = Plane(1);
        for (int column = 25; column < 175; ++column)
            ASSERT_EQ(transparency.At(75, column), opacity) << acts << " " << column;
        EXPECT_EQ(transparency.At(20, 100), 100);
        Play("undo");
        EXPECT_EQ(Plane(1).At(75, 100), 100);
    }
}

TEST_F(Strokes, BesideTheImageLeaveNothingToUndoAndAllToRedo) {
    Open(kRgbMode, Patches);
    Play("tool Pencil\nclick 50,50\nundo");
    const std::string undo = UndoText();
    for (const std::string tool : {"Paintbrush", "Eraser", "Smudge"}) {
        Play("tool " + tool + "\ndrag 260,50 280,60");
        EXPECT_EQ(UndoText(), undo) << tool;
        EXPECT_EQ(RedoText(), "Redo pencil") << tool;
        EXPECT_EQ(StatusLineText(1), "The point is outside the image.") << tool;
    }
    Play("tool Blend\nclick 100,50");
    EXPECT_EQ(UndoText(), undo);
    EXPECT_EQ(StatusLineText(1), "Painting: Blend tool");
}

TEST_F(Strokes, LightAndColourOfALabImageAreWorkedApart) {
    Open(kLabMode, Patches);
    const std::vector<Levels> before = Planes();
    for (const std::string tool : {"Dodge", "Burn", "Sponge"}) {
        Play("tool " + tool + "\ndrag 50,75 150,75");
        for (const size_t plane : {0u, 1u, 2u})
            EXPECT_EQ(Planes()[plane] != before[plane], (plane == 0) == (tool != "Sponge")) << tool << plane;
        Play("undo");
    }
}

TEST_F(Strokes, PaintOnlyTheChannelsThatAreEdited) {
    Open(kRgbMode, White);
    Play("menu \"Palettes > Channels\"\nin Channels \"Edit Red\"=no \"Edit Blue\"=no\ntool Marker\nclick "
         "100,75");
    EXPECT_EQ(PixelAt(100, 75), 0xff00ffu);
}

TEST_F(Strokes, PaintTheirOwnColorsIntoAPaletteOfFewPaleOnes) {
    Open(kRgbMode, [](int channel, int row, int) { return 224 + 15 * channel + row % 2; });
    Play("menu \"Mode > Palette\"\ntool Marker");
    for (const auto& [pen, color] : {std::pair("black", 0u), {"blue", 0xffu}, {"white", 0xffffffu}}) {
        Play("pen " + std::string(pen) + "\nclick 100,75");
        EXPECT_EQ(PixelAt(100, 75), color) << pen;
    }
}

TEST_F(Strokes, PaintAKeptSelectionAndTheTransparencyInGray) {
    Open(
        kRgbMode, [](int channel, int, int) { return channel == 3 ? 255 : 90; }, true);
    SelectRectangle("0,0 100,150");
    Play("context 50,75 \"Save Selection\"\nmenu \"Select None\"\nmenu \"Palettes > Channels\"\nin Channels "
         "\"Edit #5\"=yes \"Edit Red\"=no \"Edit Green\"=no \"Edit Blue\"=no 106=no");
    for (const int channel : {4, 3}) {
        Play("pen #ffffff\nfill #404040\ntool Marker\nclick 150,40\npen #808080\nclick 50,40\ntool "
             "Eraser\nclick 100,110");
        EXPECT_EQ(Plane(channel).At(40, 150), 255);
        EXPECT_EQ(Plane(channel).At(40, 50), 128);
        EXPECT_EQ(Plane(channel).At(110, 100), 64);
        // Colours lie over white as far as they are transparent, and stay what they are.
        EXPECT_NEAR(Plane().At(110, 100), channel == 4 ? 90 : 255 - 64 + 64 * 90 / 255, 1);
        Play("tool Bucket\nclick 180,140");
        EXPECT_EQ(Plane(channel).At(140, 180), 128);
        EXPECT_NEAR(Plane().At(140, 180), channel == 4 ? 90 : 255 - 128 + 128 * 90 / 255, 1);
        Play("in Channels 106=yes \"Edit #5\"=no");
    }
}

TEST_F(Strokes, TheBlendRunsFromOneColourToTheOther) {
    Open(kGrayMode, Patches);
    Play("tool Blend\ndrag 20,75 180,75");
    const Levels linear = Plane();
    EXPECT_EQ(linear.At(3, 10), 0);
    EXPECT_NEAR(linear.At(140, 100), 128, 3);
    EXPECT_EQ(linear.At(75, 190), 255);
    for (int column = 22; column < 180; ++column)
        ASSERT_NEAR(linear.At(130, column) - linear.At(20, column - 1), 1.6, 2.5) << column;

    Play("answer Radial\noptions\ndrag 100,75 160,75");
    const Levels radial = Plane();
    EXPECT_NEAR(radial.At(75, 130), 128, 5);
    EXPECT_NEAR(radial.At(51, 82), 128, 5);
    EXPECT_EQ(radial.At(5, 5), 255);
}

// A disk with a soft edge, whose colours lie over white.
int Disk(int channel, int row, int column) {
    constexpr int kColor[] = {208, 48, 32};
    const int opacity = std::clamp(int(40 * (50 - std::hypot(row - 75, column - 100))), 0, 255);
    return channel == 3 ? opacity : 255 - opacity + opacity * kColor[channel] / 255;
}

TEST_F(Strokes, ColoursLeaveAndEnterTheEdgeOfATransparentPictureAsTheyAre) {
    const std::string smudge = "tool Smudge", clone = "tool Rubber\nhold alt\nclick 100,75\nrelease alt",
                      impressionist = "tool Rubber\nanswer Style=Impressionist\noptions\n";
    for (const std::string& tool :
         {smudge, std::string("tool Blur"), std::string("tool Sharpen"), clone, impressionist})
        for (const bool isWhole : {true, false}) {
            SCOPED_TRACE(tool + (isWhole ? "" : " on some channels"));
            Open(kRgbMode, Disk, true);
            Play("menu \"Palettes > Channels\"");
            if (!isWhole) Play("in Channels \"Edit Red\"=no");
            Play(tool + "\nkey 9\ndrag 30,75 170,75 100,10 100,140 140,120");
            const std::vector<Levels> planes = Planes();
            int strays = 0;
            for (size_t i = 0; i < planes[3].size(); ++i)
                for (const int channel : {0, 1, 2}) {
                    const int color = channel == 0 ? 208 : channel == 1 ? 48 : 32;
                    const int opacity = planes[3][i];
                    strays +=
                        std::abs(planes[size_t(channel)][i] - (255 - opacity + opacity * color / 255)) > 8;
                }
            EXPECT_EQ(strays, 0);
            const bool isSpread =
                planes[3] != LevelsOf([](int row, int column) { return Disk(3, row, column); });
            EXPECT_EQ(isSpread, isWhole && (tool == smudge || tool == clone));
        }
}

// It lies over nothing, though the colours beside it do.
TEST_F(Strokes, AKeptSelectionTakesPaintBesideTheColoursAsItDoesAlone) {
    const auto painted = [this](const std::string& tool, bool withColours) {
        Open(kRgbMode, Disk, true);
        Play("menu \"Palettes > Channels\"\ntool Marquee\ndrag 60,40 150,120\ncontext 100,80 \"Save "
             "Selection\"\nmenu \"Select None\"\nin Channels \"Edit #5\"=yes\npen gray");
        if (!withColours)
            Play("in Channels \"Edit Red\"=no \"Edit Green\"=no \"Edit Blue\"=no \"Edit Transparency\"=no");
        const Levels before = Plane(4);
        Play("tool " + tool + "\ndrag 20,50 170,130");
        EXPECT_NE(Plane(4), before) << tool;
        return Plane(4);
    };
    for (const char* tool : {"Airbrush", "Marker", "Pencil", "Neon", "Blur", "Smudge", "Blend"})
        EXPECT_EQ(painted(tool, true), painted(tool, false)) << tool;
}
} // namespace
