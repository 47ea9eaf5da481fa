#include "Platform/Host/Document/Images/PaintObjects.h"
#include "Platform/Windows/Kernel.h"
#include "TOOLPROJ/brushwork/Testing/BrushworkTest.h"

#include <tuple>

namespace {
struct Floats : BrushworkTest {
    Floats() {
        Open(kRgbMode, Patches);
        SelectRectangle("20,20 80,60");
    }
};

TEST_F(Floats, EachStepIsShownAndUndone) {
    const char* const steps[] = {"hold control\ncontext 5,5 Float\nrelease control\ndrag 50,40 60,40\nundo",
                                 "drag 50,40 150,110",
                                 "pen #ff0000\ntool Marker\nclick 150,110",
                                 "tool Bucket\nclick 125,95",
                                 "tool Marquee\nanswer Angle=30 Width=150\ncontext 5,5 Freeform",
                                 "context 5,5 Defloat"};
    const auto look = [&] { // always at the same step of the marching edges
        constexpr int kRound = 800;
        Play("rest " + std::to_string(kRound - GetTickCount() % kRound));
        return std::make_pair(Planes(), ViewPixels());
    };
    std::vector<std::pair<std::vector<Levels>, std::vector<uint32_t>>> states{look()};
    for (const char* step : steps) {
        Play(step);
        states.push_back(look());
    }
    EXPECT_EQ(PixelAt(150, 110), 0xff0000u);
    EXPECT_EQ(states[5].first, states[0].first) << "nothing is put down yet";
    for (size_t i = 2; i < 6; ++i) EXPECT_TRUE(states[i].second != states[i - 1].second) << steps[i - 1];
    const auto expectState = [&](size_t i) { EXPECT_TRUE(states[i] == look()) << i; };
    for (size_t i = std::size(steps); i-- > 0;) Play("undo"), expectState(i);
    for (size_t i = 1; i <= std::size(steps); ++i) Play("redo"), expectState(i);
}

TEST_F(Floats, TheRemoteMoverMovesFromAfarAndLeavesTheBackground) {
    Play("tool Remote\ndrag 100,100 190,140");
    EXPECT_EQ(Plane(2).At(70, 120), Patches(2, 30, 30));
    EXPECT_EQ(Plane(2).At(30, 30), 255);
    EXPECT_EQ(Selection().At(70, 120), 255);
}

TEST_F(Floats, FreeformTurnsCounterClockwiseOrChangesNothing) {
    const std::vector<Levels> before = Planes();
    Play("answer Cancel\ncontext 5,5 Freeform");
    EXPECT_EQ(Planes(), before);
    EXPECT_EQ(Info().selectionKind, kSelectionMask);
    Play("answer Angle=90\ncontext 5,5 Freeform");
    EXPECT_EQ(Plane().At(10, 30), Patches(0, 20, 79)) << "the top right corner";
    EXPECT_EQ(Plane().At(69, 69), Patches(0, 59, 20));
    Play("undo");
    EXPECT_EQ(Planes(), before);
}

// Two patches on a clear ground, of which the first is moved with all around it.
TEST_F(Floats, ColorsThatMoveWithinTheTransparencyLeaveOthersWhereNothingIsSeen) {
    const auto isSeen = [](int row, int column) {
        return row >= 40 && row < 60 && ((column >= 30 && column < 50) || (column >= 100 && column < 160));
    };
    Open(
        kRgbMode,
        [&](int channel, int row, int column) {
            if (!isSeen(row, column)) return channel == 3 ? 0 : 255;
            return channel == 3 ? 255 : column < 60 ? 200 : 30;
        },
        true);
    SelectRectangle("20,30 60,70");
    Play("menu \"Palettes > Channels\"\nin Channels \"Edit Transparency\"=no\ndrag 40,50 130,50");
    EXPECT_EQ(Plane().At(50, 130), 200);
    EXPECT_EQ(Plane().At(50, 115), 30) << "the ground beside the patch has no colour";
    EXPECT_EQ(Plane().At(50, 145), 30);
}

TEST_F(Floats, KeptSelectionsAreMovedAndTurnedAlsoWhereNothingIsSeen) {
    for (const int opacity : {0, 255}) {
        Open(
            kRgbMode, [&](int channel, int, int) { return channel == 3 ? opacity
                                                          : opacity    ? 90
                                                                       : 255; },
            true);
        const std::vector<Levels> before = Planes();
        SelectRectangle("40,40 60,80");
        Play("context 50,50 \"Save Selection\"\nmenu \"Select None\"\nfill #000000\n"
             "menu \"Palettes > Channels\"\nin Channels \"Edit #5\"=yes \"Edit Red\"=no \"Edit Green\"=no "
             "\"Edit Blue\"=no \"Edit Transparency\"=no");
        SelectRectangle("30,30 90,90");
        Play("drag 50,50 100,50\nanswer Angle=90\ncontext 100,50 Freeform\nmenu \"Select None\"");
        EXPECT_EQ(Plane(4).At(50, 50), 0);
        EXPECT_EQ(Plane(4).At(75, 95), 255) << opacity;
        EXPECT_EQ(Plane(4).At(45, 95), 0);
        for (int i = 0; i < 4; ++i) EXPECT_EQ(Plane(i), before[size_t(i)]) << "channel " << i;
        Play("menu \"Palettes > Channels\"");
    }
}

TEST_F(Floats, WhatWasPastedIsKeptWhenPaintModeEnds) {
    const std::vector<Levels> before = Planes();
    Play("context 5,5 Copy\ncontext 5,5 \"Select None\"\ncontext 5,5 Paste\nmenu \"Leave Paint Mode\"");
    EXPECT_EQ(Plane().At(55, 70), Patches(0, 20, 20));
    Play("undo");
    EXPECT_EQ(Planes(), before);
}

TEST_F(Floats, StillFloatWhenTheDocumentWasSaved) {
    const std::vector<Levels> before = Planes();
    Play("context 5,5 Copy\ncontext 5,5 Paste\nsave pasted.orvane\ndrag 50,40 100,80\nundo\nsave "
         "undone.orvane\nredo");
    EXPECT_EQ(Planes(), before);
    Play("context 5,5 Defloat");
    EXPECT_EQ(Plane().At(25, 25), before[0].At(25, 25)) << "what lies below was taken along";
    EXPECT_EQ(Plane().At(65, 75), before[0].At(25, 25));
}

TEST_F(Floats, AfterPaintModeUndoLeavesNoHoleWhereAFloatWas) {
    const std::vector<Levels> before = Planes();
    Play("context 5,5 Float\ndrag 50,40 150,110\nmenu \"Leave Paint Mode\"");
    const std::vector<Levels> after = Planes();
    ASSERT_NE(after, before);
    Play("undo");
    EXPECT_EQ(Planes(), before);
    Play("redo");
    EXPECT_EQ(Planes(), after);
}

TEST_F(Floats, TheViewShowsTransparencyAndFatBitsWhenAsked) {
    Open(
        kRgbMode, [](int channel, int, int) { return channel == 3 ? 0 : 255; }, true);
    Play("tool Pencil\ncontext 5,5 \"Show Transparency Preview\"");
    EXPECT_NE(PixelAt(4, 4), PixelAt(12, 4));
    Play("context 5,5 \"Hide Transparency Preview\"\nanswer 400\nmenu Zoom...");
    EXPECT_EQ(PixelAt(12, 4), 0xffffffu);
    Play("context 5,5 \"Show Fat Bits\"");
    EXPECT_NE(PixelAt(12, 4), PixelAt(12.5, 4.5));
}

TEST_F(Floats, BrushesTakeUpNoBlackFromBehindTheirEdge) {
    for (const bool withMask : {false, true}) { // and then transparent on the left
        Open(
            kGrayMode,
            [](int channel, int, int column) { return column < 60 ? 255 * !channel
                                                      : channel   ? 255
                                                                  : 200; },
            withMask);
        Play("tool \"Oval Marquee\"\ndrag 30,40 140,110\ncontext 5,5 Float\ntool Smudge\ndrag 20,75 "
             "100,75\nmenu \"Leave Paint Mode\"");
        EXPECT_GE(std::ranges::min(Plane()), 199) << withMask;
    }
}

TEST_F(Floats, PastedPiecesKeepTheirColorWhenTheirSoftEdgeIsSmudged) {
    constexpr int kColor[] = {200, 120, 60};
    Open(kRgbMode, [&](int channel, int, int) { return kColor[channel]; });
    Play("tool \"Oval Marquee\"\ndrag 60,40 140,110\nmenu \"Edit > Copy\"\nmenu \"Edit > Paste\"\ntool "
         "Smudge\n"
         "drag 40,75 100,75\ndrag 100,20 100,75\ndrag 60,45 100,75\nmenu \"Leave Paint Mode\"");
    for (int channel = 0; channel < 3; ++channel)
        for (const uint8_t level : Plane(channel)) ASSERT_NEAR(level, kColor[channel], 1) << channel;
}

TEST_F(Floats, CanBeTakenHoldOfHoweverFaintTheyAre) {
    Open(
        kRgbMode, [](int channel, int, int) { return channel == 3 ? 60 : 220; }, true);
    Play("tool Marquee\ndrag 40,40 80,80\nmenu \"Edit > Copy\"\nmenu \"Edit > Paste\"\ndrag 60,60 90,60");
    EXPECT_EQ(Info().selectionKind, kSelectionFloating);
    EXPECT_EQ(Info().floatPosition.h, 70);
    Play("context 5,5 Defloat");
    EXPECT_EQ(Selection().At(60, 90), 255);
}

TEST_F(Floats, LeaveNoTraceWhereTheyCameFrom) {
    for (const bool withMask : {false, true}) { // and then half transparent in places
        const auto picture = [&](int channel, int row, int column) {
            const int opacity = withMask ? column * 255 / kWidth : 255;
            return channel == 3 ? opacity : 255 - opacity + opacity * Patches(channel, row, column) / 255;
        };
        Open(kRgbMode, picture, withMask);
        const std::vector<Levels> before = Planes();
        const std::vector<uint32_t> view = ViewPixels();
        Play("tool \"Oval Marquee\"\ndrag 60,40 140,110\ncontext 5,5 Float\ncontext 5,5 \"Hide Edges\"");
        EXPECT_TRUE(ViewPixels() == view) << withMask;
        Play("context 5,5 Defloat");
        EXPECT_TRUE(Planes() == before) << withMask;
        Play("drag 120,75 150,60");
        EXPECT_FALSE(Planes() == before) << withMask;
        Play("drag 150,60 120,75");
        EXPECT_TRUE(Planes() == before) << withMask;
        Play("context 5,5 Float\npen #000000\ntool Marker\nclick 120,75\nmenu \"Leave Paint Mode\"");
        EXPECT_NEAR(Plane().At(75, 120), withMask ? 255 - 153 : 0, 1);
    }
}

TEST_F(Floats, SoftPiecesOfTransparentImagesWithFixedColoursShowNoHiddenOne) {
    for (const auto& [mode, seen, hidden] :
         {std::tuple(kIndexedMode, 200, 30), {kBitmapMode, 0, 255}, {kBitmapMode, 255, 0}}) {
        Open(
            mode,
            [seen = seen, hidden = hidden](int channel, int row, int column) {
                const bool isSeen = row >= 40 && row < 110 && column >= 10 && column < 90;
                return channel == 1 ? 255 * isSeen : isSeen ? seen : hidden;
            },
            true);
        Play("tool \"Oval Marquee\"\ndrag 20,50 80,100\nanswer Radius=3\ncontext 50,75 Feather...\n"
             "drag 50,75 150,75");
        EXPECT_EQ(Plane(1).At(75, 150), 255);
        EXPECT_EQ(Plane(1).At(75, 50), 0);
        int strays = 0;
        const std::vector<Levels> planes = Planes();
        for (size_t i = 0; i < planes[0].size(); ++i) strays += planes[1][i] && planes[0][i] != seen;
        EXPECT_EQ(strays, 0) << mode << " " << seen;
    }
}

TEST_F(Floats, TheSelectionBecomesAnImageOfItsOwn) {
    Play("context 5,5 \"New Image from Selection\"");
    ASSERT_EQ(Objects().size(), 2u);
    EXPECT_EQ(BoundsOf(Objects()[1]), (SceneBounds{20, 20, 80, 60}));
    EXPECT_EQ(FindChannel(PaintContentsOf(Objects()[1])->image->channels[0].channel)->PixelAt(5, 7),
              Patches(0, 25, 27));
    Play("undo");
    EXPECT_EQ(Objects().size(), 1u);
}
// So that they lie exactly over the pixels that they show.
struct Pieces : BrushworkTest {
    Pieces() {
        Open(kRgbMode,
             [](int channel, int row, int column) { return Patches(channel, row / 4, column / 4); });
        Play("menu \"Leave Paint Mode\"\nmenu \"Select All\"\nanswer 30\nmenu Turn...\nmenu \"Select None\"");
        host->SetObjectFrame(Objects()[0], &kFrame);
        host->InvalidateObject(Objects()[0], false);
        before = ViewPixels();
        Play("menu \"Paint Mode\"\ntool \"Oval Marquee\"\ndrag 70,50 130,90");
    }

    // Neither moved nor of another size; the edge of a piece may mix with what it covers.
    void ExpectSameView() const {
        const std::vector<uint32_t> now = ViewPixels();
        ASSERT_EQ(now.size(), before.size());
        int differing = 0;
        for (size_t i = 0; i < now.size(); ++i)
            for (const int shift : {0, 8, 16})
                differing += std::abs(int(now[i] >> shift & 255) - int(before[i] >> shift & 255)) > 40;
        EXPECT_LT(differing, 20);
    }

    static constexpr FixedRect kFrame{20 * kFixedOne, 30 * kFixedOne, 130 * kFixedOne, 170 * kFixedOne};
    std::vector<uint32_t> before;
};

TEST_F(Pieces, OfATurnedPictureBecomeImages) {
    Play("context 100,70 \"New Image from Selection\"\nmenu \"Select None\"");
    ASSERT_EQ(Objects().size(), 2u);
    ExpectSameView();
}

TEST_F(Pieces, ArePastedIntoTheDocument) {
    Play("menu \"Edit > Copy\"\nmenu \"Leave Paint Mode\"\nmenu \"Edit > Paste\"");
    ASSERT_EQ(Objects().size(), 2u);
    EXPECT_EQ(Selected(), std::vector{Objects()[1]});
    Play("menu \"Select None\"");
    ExpectSameView();
    Play("undo");
    EXPECT_EQ(Objects().size(), 1u);
    Play("redo");
    EXPECT_EQ(Objects().size(), 2u);
    // What was copied last is pasted, and an image takes pixels alone.
    Play("tool arrow\nrectangle 5,5 15,15\nmenu \"Edit > Copy\"\nmenu \"Edit > Paste\"");
    EXPECT_EQ(BoundsOf(Objects()[3]), (SceneBounds{5, 5, 15, 15}));
    Play("select 100,70\nmenu \"Paint Mode\"\ntool Marquee");
    EXPECT_NE(FailureOf("menu \"Edit > Paste\""), "");
    EXPECT_NE(FailureOf("context 100,70 Paste"), "");
}

TEST_F(BrushworkTest, TheOutlineOfDraggedPixelsFollowsThePointer) {
    Open(kGrayMode, [](int, int, int) { return 128; });
    SelectRectangle("20,30 60,50");
    std::vector<SceneBounds> seen; // around all that is no grey
    AddAct("look", [&] {
        const std::vector<uint32_t> view = ViewPixels();
        SceneBounds other{kWidth, kHeight, 0, 0};
        for (int i = 0; i < kHeight * kWidth; ++i) {
            if (view[size_t(i)] == 0x808080) continue;
            const double row = i / kWidth, column = i % kWidth;
            other = {std::min(other.left, column), std::min(other.top, row),
                     std::max(other.right, column + 1), std::max(other.bottom, row + 1)};
        }
        seen.push_back(other);
    });
    Play("down 40,40\nmove 70,50\nlook\nmove 140,120\nlook\nup 140,120");
    EXPECT_EQ(seen, (std::vector<SceneBounds>{{50, 40, 90, 60}, {120, 110, 160, 130}}));
}
} // namespace
