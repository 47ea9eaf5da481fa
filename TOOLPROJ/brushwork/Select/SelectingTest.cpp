#include "Platform/Host/Ground/StatusLine.h"
#include "Platform/Windows/User.h"
#include "TOOLPROJ/brushwork/Testing/BrushworkTest.h"

#include <set>

namespace {
struct Selecting : BrushworkTest {
    // Those that are joined with the start by their sides, and differ from it by no more than this in all.
    Levels Flood(int row, int column, int most) const {
        const std::vector<Levels> planes = Planes();
        Levels region = LevelsOf([](int, int) { return 0; });
        std::vector<std::pair<int, int>> waiting{{row, column}};
        while (!waiting.empty()) {
            const auto [y, x] = waiting.back();
            waiting.pop_back();
            if (y < 0 || x < 0 || y >= kHeight || x >= kWidth || region.At(y, x)) continue;
            int difference = 0;
            for (const Levels& plane : planes) difference += std::abs(plane.At(y, x) - plane.At(row, column));
            if (difference > most) continue;
            region[size_t(y * kWidth + x)] = 255;
            waiting.insert(waiting.end(), {{y - 1, x}, {y + 1, x}, {y, x - 1}, {y, x + 1}});
        }
        return region;
    }

    static Levels Box(int top, int left, int bottom, int right) {
        return LevelsOf([=](int row, int column) {
            return row >= top && row < bottom && column >= left && column < right ? 255 : 0;
        });
    }
};

// A comb of single pixels, whose teeth all wait at once.
int Maze(int, int row, int column) {
    return row % 4 == 0 || column == 0 || (row % 4 != 3 && column % 2 == 0) ? 200 : 20;
}

TEST_F(Selecting, TheWandAndTheBucketArePlainFloodFills) {
    const struct {
        Picture picture;
        int tolerance;
    } cases[] = {{Patches, 0}, {Patches, 34}, {Patches, 45}, {Maze, 10}};
    for (const auto& [picture, tolerance] : cases) {
        Open(kRgbMode, picture);
        const Levels region = Flood(128, 127, 3 * tolerance);
        const std::string options =
            "\nanswer 101=" + std::to_string(tolerance) + " Anti-Alias=no\noptions\nclick 127,128\n";
        Play("tool Wand" + options);
        EXPECT_EQ(Selection(), region) << tolerance;
        Play("undo\ntool Bucket" + options);
        const Levels filled = Plane();
        EXPECT_EQ(LevelsOf([&](int row, int column) { return filled.At(row, column) ? 0 : 255; }), region)
            << tolerance;
    }
}

TEST_F(Selecting, ExpandingAddsAnOctagonAndContractingTakesOne) {
    Open(kRgbMode, Patches);
    Play("tool Wand\nanswer 101=28 Anti-Alias=no\noptions\nclick 127,128");
    const Levels start = Selection();
    const auto near = [](const Levels& levels, int radius, int row, int column, int level) {
        for (int k = -radius; k <= radius; ++k)
            for (int l = -radius; l <= radius; ++l) {
                const int y = std::clamp(row + k, 0, kHeight - 1), x = std::clamp(column + l, 0, kWidth - 1);
                if (std::abs(k) + std::abs(l) <= (3 * radius + 1) / 2 && levels.At(y, x) == level)
                    return true;
            }
        return false;
    };
    for (const int radius : {1, 2, 5, 16}) {
        Play("answer 10=" + std::to_string(radius) + "\nmenu Expand...");
        EXPECT_EQ(Selection(), LevelsOf([&](int row, int column) {
                      return near(start, radius, row, column, 255) ? 255 : 0;
                  }))
            << radius;
        Play("undo");
        ASSERT_EQ(Selection(), start);
    }
    SelectRectangle("2,2 3,3");
    SelectRectangle("100,100 160,140");
    Play("answer 10=4\nmenu Contract...");
    EXPECT_EQ(Selection(), Box(104, 104, 136, 156));
}

TEST_F(Selecting, KeysAddSubtractAndIntersect) {
    Open(kGrayMode, White);
    SelectRectangle("20,20 100,100");
    Play("hold shift\ndown 100,20\nrelease shift\nup 150,100");
    EXPECT_EQ(Selection(), Box(20, 20, 100, 150));
    Play("hold control\ndown 10,10\nrelease control\nup 190,50");
    EXPECT_EQ(Selection(), Box(50, 20, 100, 150));
    Play("hold shift\nhold control\ndown 60,10\nrelease shift\nrelease control\nup 140,140");
    EXPECT_EQ(Selection(), Box(50, 60, 100, 140));
    Play("undo\nundo");
    EXPECT_EQ(Selection(), Box(20, 20, 100, 150));
    Play("click 180,140");
    EXPECT_EQ(Info().selectionKind, kSelectionNone);
    Play("tool \"Row Selection\"\nclick 30,131");
    EXPECT_EQ(Selection(), Box(131, 0, 132, kWidth));
    Play("tool \"Column Selection\"\nclick 30,10");
    EXPECT_EQ(Selection(), Box(0, 30, kHeight, 31));
    Play("click 199.7,10");
    EXPECT_EQ(Selection(), Box(0, 199, kHeight, 200)) << "the pixel that was clicked, also behind its middle";
}

TEST_F(Selecting, IsThereToBeDraggedAgainOnceAKeyIsReleased) {
    Open(kGrayMode, White);
    Play("tool Marquee\ndrag 50,50 150,100\nmove 100,75");
    const HCURSOR dragging = GetCursor();
    Play("hold control");
    EXPECT_FALSE(GetCursor() == dragging);
    EXPECT_EQ(StatusLineText(kToolPrompt), "Marquee Subtract.");
    Play("release control");
    EXPECT_TRUE(GetCursor() == dragging);
    EXPECT_EQ(StatusLineText(kToolPrompt), "");
}

TEST_F(Selecting, TheLassoClosesItsPathAndFeathersIt) {
    Open(kGrayMode, White);
    const std::string triangle = "drag 20,20 180,20 180,140\n";
    Play("tool Lasso\n" + triangle);
    EXPECT_EQ(Selection().At(40, 150), 255);
    EXPECT_EQ(Selection().At(17, 150), 0);
    EXPECT_EQ(Selection().At(100, 60), 0);
    Play("undo\nanswer 100=6\noptions\n" + triangle);
    EXPECT_GT(Selection().At(17, 120), 0);
    EXPECT_LT(Selection().At(22, 120), 255);
    for (const char* const radius : {"100", "250"}) {
        Play(std::string("undo\nanswer 100=") + radius + "\noptions\ndrag 60,40 140,40 140,110 60,110");
        const Levels soft = Selection();
        for (int column = 1; column < kWidth; ++column)
            EXPECT_NEAR(soft.At(75, column), soft.At(75, column - 1), 3) << radius << ' ' << column;
        EXPECT_GT(soft.At(75, 100), soft.At(75, 5) + 10) << radius;
    }
}

TEST_F(Selecting, FollowsTheOptions) {
    Open(kGrayMode, [](int, int, int column) { return column / 50 % 2 ? 255 : 50; });
    Play("tool Wand\nanswer 102=no 103=yes\noptions\nclick 10,10");
    EXPECT_EQ(Selection(), LevelsOf([](int, int column) { return column / 50 % 2 ? 0 : 255; }));
    Play("undo\ntype l\nanswer 102=yes\noptions\ndrag 20,20 180,20 180,140 20,140");
    EXPECT_EQ(Selection().At(70, 30), 255);
    EXPECT_EQ(Selection().At(70, 70), 0) << "the background colour";
    Play("undo\ntool Marquee\nanswer 900=yes Width=30 Height=20\noptions\nclick 100,75");
    EXPECT_EQ(Selection(), Box(75, 100, 95, 130));
    Play("undo\nmenu \"Draw from the Center\"\nclick 100,75\nmenu \"Draw from the Center\"");
    EXPECT_EQ(Selection(), Box(65, 85, 85, 115));
}

TEST_F(Selecting, TheLassoLeavesOutClearGroundWithTheBackground) {
    Open(
        kRgbMode,
        [](int channel, int, int column) {
            return column < 100 ? 255 * (channel < 3) : channel == 3 ? 255 : 90;
        },
        true);
    for (const char* background : {"white", "red"}) {
        Play(std::string("fill ") + background +
             "\ntool Lasso\nanswer 102=yes\noptions\ndrag 20,20 180,20 180,140 20,140");
        EXPECT_EQ(Selection().At(70, 50), 0) << background;
        EXPECT_EQ(Selection().At(70, 150), 255) << background;
        Play("undo");
    }
}

TEST_F(Selecting, GrowStaysJoinedAndSimilarDoesNot) {
    Open(kGrayMode, [](int, int, int column) { return column / 50 % 2 ? 200 : 50; });
    Play("tool Wand\nanswer Anti-Alias=no\noptions");
    SelectRectangle("10,10 20,20");
    Play("menu Grow");
    EXPECT_EQ(Selection().At(140, 45), 255);
    EXPECT_EQ(Selection().At(140, 120), 0);
    Play("menu Similar");
    EXPECT_EQ(Selection().At(140, 120), 255);
    EXPECT_EQ(Selection().At(140, 70), 0);
}

// Shapes that fade from left to right, the second of another colour.
TEST_F(Selecting, GoesByTheColorsOfTransparentPictures) {
    constexpr int kColors[][3] = {{200, 30, 30}, {20, 20, 20}, {200, 30, 30}};
    const auto opacity = [](int row, int column) {
        return row >= 20 && row < 120 && column % 60 >= 10 ? 255 - column % 60 * 4 : 0;
    };
    Open(
        kRgbMode,
        [&](int channel, int row, int column) {
            const int seen = opacity(row, column);
            return channel == 3 ? seen : 255 - seen + seen * kColors[std::min(column / 60, 2)][channel] / 255;
        },
        true);
    const auto shapes = [&](bool first, bool second, bool third) {
        return LevelsOf([&](int row, int column) {
            const bool isIn[] = {first, second, third};
            return isIn[std::min(column / 60, 2)] && opacity(row, column) ? 255 : 0;
        });
    };
    const auto clear = LevelsOf([&](int row, int column) { return opacity(row, column) ? 0 : 255; });
    const struct {
        const char* acts;
        Levels selection;
    } cases[] = {{"click 12,50", shapes(true, false, false)},
                 {"click 100,50", shapes(false, true, false)},
                 {"menu Grow", shapes(false, true, false)},
                 {"menu Similar", shapes(false, true, false)},
                 {"click 50,50", shapes(true, false, false)},
                 {"menu Similar", shapes(true, false, true)},
                 {"click 2,2", clear},
                 {"menu Similar", clear}};
    for (const char* wand : {"answer Anti-Alias=no", "menu \"Select None\"\nanswer 103=yes"}) {
        Play(std::string("tool Wand\n") + wand + "\noptions");
        const bool isThroughout = wand[0] == 'm';
        for (const auto& [acts, selection] : cases) {
            if (isThroughout && acts[0] != 'c') continue;
            Play(acts);
            const bool isRed = selection.At(50, 12) == 255;
            EXPECT_EQ(Selection(), isThroughout && isRed ? shapes(true, false, true) : selection)
                << wand << ", " << acts;
        }
    }
}

TEST_F(Selecting, WhatIsClearGrowsOnlyOverWhatIsHardlySeen) {
    const auto opacity = [](int column) { return std::clamp(column - 100, 0, 255); };
    Open(
        kRgbMode, [&](int channel, int, int column) { return channel == 3 ? opacity(column) : 255; }, true);
    const Levels clear = LevelsOf([&](int, int column) { return opacity(column) < 2 ? 255 : 0; });
    Play("tool Wand\nanswer Anti-Alias=no\noptions\nclick 20,20");
    EXPECT_EQ(Selection(), clear);
    Play("menu Grow");
    EXPECT_EQ(Selection(), clear);
    Play("menu Similar");
    EXPECT_EQ(Selection(), clear);
}

// The numbers of a palette's colours say nothing about what they look like.
TEST_F(Selecting, GoesByTheColorsOfPalettes) {
    Open(kIndexedMode, [](int, int, int column) { return column / 50; });
    constexpr uint8_t kRed[] = {200, 20, 210, 20};
    for (int i = 0; i < 4; ++i) GetImageDocPalette(image)[i] = kRed[i];
    const Levels red = LevelsOf([](int, int column) { return column / 50 % 2 ? 0 : 255; });
    const Levels first = LevelsOf([](int, int column) { return column < 50 ? 255 : 0; });
    Play("tool Wand\nanswer Anti-Alias=no\noptions\nclick 20,20");
    EXPECT_EQ(Selection(), first);
    Play("menu Grow");
    EXPECT_EQ(Selection(), first);
    Play("menu Similar");
    EXPECT_EQ(Selection(), red);
    Play("menu \"Select None\"\nanswer 103=yes\noptions\nclick 20,20");
    EXPECT_EQ(Selection(), red);
    Play("menu \"Select None\"\npen #141414\ntool Bucket\nanswer Anti-Alias=no\noptions\nclick 20,20");
    EXPECT_EQ(Plane().At(20, 70), 1);
    EXPECT_EQ(Plane().At(20, 120), 2);
}

TEST_F(Selecting, LeavesNothingToUndoWhereNothingChanges) {
    Open(kGrayMode, [](int, int, int column) { return column < 100 ? 50 : 200; });
    const std::string before = MakeReport().undo;
    Play("tool Marquee\nclick 20,20\nmenu \"Select None\"");
    EXPECT_EQ(MakeReport().undo, before);
    Play("tool Wand\nclick 20,20\nclick 50,50\nclick 80,100\nundo");
    EXPECT_EQ(Info().selectionKind, kSelectionNone);
}

TEST_F(Selecting, BorderSmoothAndTheFiltersCommands) {
    Open(kRgbMode, Patches);
    SelectRectangle("60,40 160,140");
    Play("answer 10=8\nmenu Border...");
    EXPECT_GT(Selection().At(90, 60), 200);
    EXPECT_EQ(Selection().At(90, 110), 0);
    Play("undo\nanswer 10=6\nmenu Smooth...");
    EXPECT_EQ(Selection().At(40, 60), 0);
    EXPECT_EQ(Selection().At(90, 60), 255);
    Play("undo\ncontext 5,5 Feather...");
    EXPECT_GT(Selection().At(90, 59), 0);
    Play("context 5,5 \"Select None\"\npen #808080\ncontext 5,5 \"Color Range...\"");
    EXPECT_EQ(Info().selectionKind, kSelectionMask);
}

TEST_F(Selecting, BecomesAChannelAndComesBack) {
    Open(kRgbMode, White);
    for (const char* command : {"menu \"Channel Mask from Selection\"", "context 5,5 \"Save Selection\""}) {
        Play("menu \"Select None\"");
        SelectRectangle("60,40 160,140");
        Play(command);
        ASSERT_EQ(image->channelCount, 4);
        Play("undo");
        EXPECT_EQ(image->channelCount, 3);
        Play("redo\nmenu \"Select None\"\ncontext 5,5 \"Load Selection...\"");
        EXPECT_EQ(Selection(), Box(40, 60, 140, 160));
        Play("undo\nundo\nundo");
        ASSERT_EQ(image->channelCount, 3);
    }
}

TEST_F(Selecting, ChannelsHaveNamesOfTheirOwnAfterAChangeOfMode) {
    Open(kRgbMode, White);
    SelectRectangle("60,40 160,140");
    const std::string save = "menu \"Channel Mask from Selection\"\ncontext 70,70 \"Save Selection\"\n";
    Play(save + "menu \"Image > Mode > Gray\"\n" + save);
    std::set<std::string> names;
    const ImageDoc& gray = *Info().image;
    for (int i = 0; i < gray.channelCount; ++i) names.insert(gray.channels[i].name);
    EXPECT_EQ(names.size(), 5u);
}

TEST_F(Selecting, KeysMoveTheSelectedPixelsAndTakeThemAway) {
    Open(kGrayMode, [](int, int row, int column) { return row == 50 && column == 50 ? 0 : 255; });
    const Levels before = Plane();
    SelectRectangle("40,40 60,60");
    FixedRect frame, frameAfter;
    host->GetObjectPlacedBounds(Objects()[0], &frame);
    Play("key right\nkey right\nkey down");
    host->GetObjectPlacedBounds(Objects()[0], &frameAfter);
    EXPECT_EQ(frameAfter.left, frame.left) << "the picture stays";
    EXPECT_EQ(Plane().At(51, 52), 0);
    Play("key delete");
    EXPECT_EQ(std::ranges::count(Plane(), 0), 0);
    Play("undo\nundo\nundo\nundo");
    EXPECT_EQ(Plane(), before);
}

TEST_F(Selecting, WhatIsTakenAwayIsOfTheChannelsThatAreEdited) {
    Open(kRgbMode, [](int, int, int) { return 90; });
    SelectRectangle("40,40 100,100");
    Play("context 50,75 \"Save Selection\"\nmenu \"Palettes > Channels\"\nfill #204060\n"
         "in Channels \"Edit Red\"=no \"Edit Blue\"=no\nkey delete");
    const std::vector<Levels> planes = Planes();
    EXPECT_EQ(planes[0].At(50, 50), 90);
    EXPECT_EQ(planes[1].At(50, 50), 64);
    Play("undo\nin Channels \"Edit #4\"=yes \"Edit Green\"=no\nmenu Cut");
    EXPECT_EQ(Plane(1).At(50, 50), 90);
    EXPECT_EQ(Plane(3).At(50, 50), 0);
    Play("undo");
    EXPECT_EQ(Plane(3).At(50, 50), 255);
}

TEST_F(Selecting, WhatIsMovedIsOfTheColorsThatAreEdited) {
    for (const bool isTransparent : {false, true}) {
        Open(
            kRgbMode,
            [](int channel, int row, int column) {
                return channel == 3 ? 200 : row < 60 && column < 60 ? 80 + 10 * channel : 180;
            },
            isTransparent);
        const std::vector<Levels> before = Planes();
        SelectRectangle("20,20 50,50");
        Play("menu \"Palettes > Channels\"\nin Channels \"Edit Green\"=no \"Edit Blue\"=no\n"
             "drag 30,30 110,30\ndrag 110,30 120,40");
        const std::vector<Levels> after = Planes();
        EXPECT_NEAR(after[0].At(50, 130), 80, 2);
        EXPECT_EQ(after[0].At(30, 30), 255) << "the background";
        EXPECT_EQ(after[0].At(30, 105), 180) << "put back";
        EXPECT_TRUE(std::equal(before.begin() + 1, before.end(), after.begin() + 1));
        Play("in Channels \"Edit Green\"=yes \"Edit Blue\"=yes\ndrag 130,50 130,90");
        EXPECT_NEAR(Plane(1).At(90, 130), isTransparent ? 164 : 180, 2);
        EXPECT_EQ(Plane(1).At(45, 130), 255);
        Play("undo\nundo\nundo");
        EXPECT_TRUE(Planes() == before);
    }
}

TEST_F(Selecting, KeptSelectionsAreMovedAndFilteredByThemselves) {
    Open(kRgbMode, Patches);
    SelectRectangle("20,20 50,50");
    Play("context 30,30 \"Save Selection\"\nmenu \"Palettes > Channels\"");
    const std::vector<Levels> before = Planes();
    const std::string others = "\"Edit Red\"=no \"Edit Green\"=no \"Edit Blue\"=no";
    Play("in Channels \"Edit #4\"=yes " + others + "\ndrag 30,30 110,30");
    EXPECT_EQ(Plane(3), Box(20, 100, 50, 130));
    Play("undo\nin Channels \"Edit Red\"=yes \"Edit #4\"=no\ncontext 30,30 Float\n"
         "in Channels \"Edit #4\"=yes " +
         others + "\nmenu Invert");
    EXPECT_EQ(Plane(3), Box(0, 0, 0, 0));
    std::vector<Levels> after = Planes();
    after[3] = before[3];
    EXPECT_TRUE(after == before);
}

TEST_F(Selecting, EndsWhenUndoTakesThePictureAway) {
    Open(kRgbMode, Patches);
    Play("save patches.orvane\nnew 300,200\nplace patches.orvane 0,0\nmenu \"Paint Mode\"\n"
         "tool Marquee\ndrag 60,60 90,90\nundo\nundo");
    EXPECT_FALSE(host->GetPaintEditDocument());
    Play("redo\nredo");
    EXPECT_EQ(Objects().size(), 1u);
}

TEST_F(Selecting, TheKeyChoosesTheMarqueeThatTheToolboxShows) {
    Open(kGrayMode, White);
    for (const char* const tool : {"\"Oval Marquee\"", "\"Row Selection\"", "Marquee"}) {
        Play(std::string("tool ") + tool);
        const ListenerRef chosen = host->GetCurrentTool();
        Play("tool Marker\nkey m");
        EXPECT_TRUE(host->GetCurrentTool() == chosen) << tool;
    }
}
} // namespace
