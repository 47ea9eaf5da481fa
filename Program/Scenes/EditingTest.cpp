// The arrow and the host's own commands.
#include "Platform/Windows/User.h"
#include "Program/Scenes/Testing/SceneTest.h"

#include <algorithm>
#include <cmath>

namespace {
class Editing : public SceneTest {
protected:
    Editing() : SceneTest({"rasterio"}) {
        Play("new 400,300\n rectangle 20,20 120,80\n fill #2060e0\n oval 200,100 300,200\n fill #e04020\n "
             "select none");
    }
    SceneBounds Top() { return BoundsOf(Objects().back()); }

    // After these acts the window shows what it does when all of it is painted anew.
    void ExpectRepainted(const std::string& acts) {
        ViewPixels();
        Play(acts);
        const std::vector<uint32_t> shown = ViewPixels();
        InvalidateRect(GetDlgItem(host->GetDocumentWindow(), 1), nullptr, true);
        EXPECT_TRUE(ViewPixels() == shown) << acts;
    }

    // A blue square within an unseen oval, as modules leave them that read files.
    void ReadClipped() {
        Play("new 400,300\n rectangle 50,50 150,150\n fill #2060e0\n pen none\n select none\n"
             " oval 80,80 120,120\n fill none\n pen none");
        host->SetClipPathObject(Objects()[0], Objects()[1]);
        Play("select all\n menu Group");
        host->UpdateDocumentAfterImport();
    }
};
} // namespace

TEST_F(Editing, TheArrowSelects) {
    const struct {
        const char* scene;
        size_t selected;
    } cases[] = {{"click 50,50", 1},  {"hold shift\n click 250,150", 2}, {"click 50,50\n release shift", 1},
                 {"click 350,20", 0}, {"drag 10,10 310,210", 2},         {"drag 10,10 250,250", 1},
                 {"key Control+A", 2}};
    for (const auto& [scene, selected] : cases) {
        Play(scene);
        EXPECT_EQ(Selected().size(), selected) << scene;
    }
}

TEST_F(Editing, AClickTakesWhatOneSeesThere) {
    const std::string turned = " 100,140 \"Many words in a long line\"\n answer 45\n menu Turn\n select none";
    const struct {
        std::string scene;
        const char *hit, *missed;
    } cases[] = {
        {"oval 20,20 180,180\n oval 60,60 140,140\n select all\n menu \"Combine Paths\"\n fill red", "40,100",
         "100,100"},
        {"rectangle 20,20 180,180\n fill none", "20,100", "100,100"},
        {"fill red\n rectangle 20,60 180,140\n answer 45\n menu Turn", "130,70", "140,140"},
        {"text" + turned, "160,150", "120,100"},
        {"place Samples/lake.jpg 0,0\n select all\n answer 45\n menu Turn", "300,200", "20,-100"},
    };
    for (const auto& [scene, hit, missed] : cases) {
        SCOPED_TRACE(scene);
        Play("new 400,300\n pen black 1\n " + scene + "\n select none");
        Play("click " + std::string(hit));
        EXPECT_EQ(Selected().size(), 1u);
        Play("select none\n click " + std::string(missed));
        EXPECT_EQ(Selected().size(), 0u);
    }
}

TEST_F(Editing, ANewPageIsUndoneAndRedoneWithWhatLiesOnIt) {
    const auto before = MakeReport().pages;
    Play("page new\n oval 10,10 50,50\n select none");
    hostGlobals->hostServices->pages->NewPageLayer({}, 2); // as imports make them
    const auto after = MakeReport().pages;
    ASSERT_EQ(after.size(), 2u);
    Play("undo\n undo");
    EXPECT_EQ(MakeReport().pages, before);
    Play("redo\n redo\n select none");
    EXPECT_EQ(MakeReport().pages, after);
}

TEST_F(Editing, AClipGoesWithItsObjectsAndComesBack) {
    constexpr uint32_t kBlue = 0x2060e0, kWhite = 0xffffff;
    Play("new 400,300\n pen none\n fill #2060e0\n rectangle 50,50 150,150\n rectangle 150,50 250,150\n"
         "oval 100,50 200,150\n select all");
    const auto before = MakeReport().pages;
    Play("menu \"Clip with Path\"\n drag 120,110 120,210\n select none");
    EXPECT_EQ(Objects().size(), 2u);
    EXPECT_EQ(PixelAt(150, 200), kBlue);
    EXPECT_EQ(PixelAt(60, 200), kWhite);
    Play("select all\n menu Group\n answer 90\n menu Turn\n menu Duplicate\n undo\n select all\n menu "
         "Ungroup\n"
         "select none");
    EXPECT_EQ(PixelAt(150, 240), kBlue);
    EXPECT_EQ(PixelAt(150, 110), kWhite);
    Play("select all\n menu \"Convert to Paths\"\n select none");
    EXPECT_EQ(PixelAt(150, 240), kBlue);
    EXPECT_EQ(PixelAt(150, 110), kWhite);
    Play("select all\n menu \"Release Clip\"");
    EXPECT_EQ(Objects().size(), 3u) << "one path had clipped both";
    Play("undo\n undo\n undo\n undo\n undo\n undo\n undo\n select all");
    EXPECT_EQ(MakeReport().pages, before);
}

TEST_F(Editing, TheTipsOfPointedCornersAreRepaintedToo) {
    ExpectRepainted("pen black 12\n polygon 65,165 263,247 199,173 65,165");
    ExpectRepainted("undo");
}

// Its letters have kept their size, and reach far out of the frames.
TEST_F(Editing, TheLettersOfAGroupThatWasMadeSmallerAreRepaintedToo) {
    Play("new 420,300\n rectangle 40,40 240,240\n text 60,60 \"A label that is long\"\n tool TEXT\n"
         "drag 60,160 200,170\n type \"Words of a given width, which need some lines\"\n key escape\n"
         "tool Arrow\n select all\n menu Group\n drag 240,240 100,100");
    for (const char* act :
         {"select none", "drag 50,45 150,95", "menu Duplicate", "undo", "menu Copy\n menu Paste"})
        ExpectRepainted(act);
}

TEST_F(Editing, EachChangeDoesItsWorkAndIsUndoneAndRedoneExactly) {
    const struct {
        const char *before, *change;
        size_t count;
        SceneBounds top;
    } cases[] = {
        {"", "drag 250,150 280,130", 2, {230, 80, 330, 180}},
        {"", "down 250,150\n hold shift\n up 290,160\n release shift", 2, {240, 100, 340, 200}},
        {"click 250,150", "drag 300,200 350,220", 2, {200, 100, 350, 220}},
        {"click 250,150", "drag 200,150 340,10", 2, {300, 100, 340, 200}},
        {"click 250,150", "key left", 2, {199, 100, 299, 200}},
        {"click 250,150", "key delete", 1, {20, 20, 120, 80}},
        {"click 50,50", "menu Duplicate", 3, {30, 30, 130, 90}},
        {"click 50,50\n key Control+X", "menu Paste", 2, {20, 20, 120, 80}},
        {"select all\n key Control+C", "key Control+V", 4, {200, 100, 300, 200}},
        {"", "context 50,50 Duplicate", 3, {30, 30, 130, 90}},
        {"select all", "menu \"Object > Group\"", 1, {20, 20, 300, 200}},
        {"select all", "menu \"Combine Paths\"", 1, {20, 20, 300, 200}},
        {"select all\n menu Group\n menu Turn", "menu Ungroup", 2, {150, -30, 250, 70}},
        {"click 50,50\n menu Duplicate", "answer 90\n menu Turn", 3, {50, 10, 110, 110}},
        {"click 50,50", "menu \"Convert to Paths\"", 2, {200, 100, 300, 200}},
        {"click 50,50", "pen green 6", 2, {200, 100, 300, 200}},
        {"line 10,290 100,250", "drag 100,250 5,200", 3, {5, 200, 10, 290}},
        {"polygon 10,200 90,200 50,280 10,200\n double 50,220",
         "drag 10,200 5,190\n key escape",
         3,
         {5, 190, 90, 280}},
        {"", "place Samples/lake.jpg 40,50", 3, {}},
        {"", "text 30,240 \"Two\\nlines\"", 3, {}},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.change);
        Play("new 400,300\n pen black 1\n rectangle 20,20 120,80\n fill #2060e0\n oval 200,100 300,200\n "
             "fill #e04020\n select none");
        Play(test.before);
        const Report before = MakeReport();
        Play(test.change);
        const Report after = MakeReport();
        EXPECT_EQ(Objects().size(), test.count);
        if (test.top.right) {
            EXPECT_EQ(Top(), test.top);
        }
        Play("select none");
        const std::vector<uint32_t> pixels = ViewPixels();
        Play("undo");
        EXPECT_EQ(MakeReport().pages, before.pages);
        Play("select none");
        EXPECT_FALSE(ViewPixels() == pixels && after.pages == before.pages);
        Play("redo");
        EXPECT_EQ(MakeReport().pages, after.pages);
        Play("select none");
        EXPECT_TRUE(ViewPixels() == pixels);
    }
}

TEST_F(Editing, AClippedObjectIsClippedOnceMore) {
    constexpr uint32_t kBlue = 0x2060e0, kWhite = 0xffffff;
    Play("new 400,300\n pen none\n fill #2060e0\n rectangle 50,50 250,150\n rectangle 50,50 150,150\n"
         "select all\n menu \"Clip with Path\"\n rectangle 100,50 250,150\n select all");
    const auto before = MakeReport().pages;
    Play("menu \"Clip with Path\"\n select none");
    EXPECT_EQ(PixelAt(75, 100), kWhite);
    EXPECT_EQ(PixelAt(125, 100), kBlue);
    EXPECT_EQ(PixelAt(200, 100), kWhite);
    Play("undo");
    EXPECT_EQ(MakeReport().pages, before);
    Play(
        "redo\n select all\n menu \"Release Clip\"\n select 110,60\n key delete\n select all\n menu Ungroup\n"
        "menu \"Release Clip\"");
    EXPECT_EQ(Objects().size(), 2u) << "the first path is still there";
}

TEST_F(Editing, WhatAClipHidesLeavesTheClickToWhatLiesBehind) {
    Play("new 400,300\n text 60,60 Word\n place Samples/lake.jpg 50,50 350,250\n oval 170,100 230,160\n"
         "select none\n select 60,90 172,130\n menu \"Clip with Path\"\n select none\n click 70,66");
    EXPECT_EQ(Selected(), std::vector{Objects().at(0)});
    Play("select none\n click 300,200");
    EXPECT_TRUE(Selected().empty());
    Play("click 200,130\n drag 200,130 250,130\n select none\n click 270,130");
    EXPECT_EQ(Selected(), std::vector{Objects().at(1)}) << "the clip went with it";
}

TEST_F(Editing, AClipPathThatAFileBringsAlongIsNoShapeOfItsOwn) {
    ReadClipped();
    EXPECT_EQ(host->CountMembers(Objects()[0]), 1);
    EXPECT_EQ(PixelAt(100, 100), 0x2060e0u);
    Play("menu \"Release Clip\"");
    EXPECT_EQ(PixelAt(60, 60), 0x2060e0u);
    Play("undo\n menu Ungroup\n select none\n select 100,100\n fill #00ff00\n pen #ff0000 4\n select none");
    EXPECT_EQ(PixelAt(100, 100), 0x00ff00u);
    EXPECT_EQ(PixelAt(60, 60), 0xffffffu);
    EXPECT_EQ(PixelAt(121, 100), 0xffffffu);
}

TEST_F(Editing, AShapeThatClippedOthersIsKeptWhenItsColoursGoAndAFileIsPlaced) {
    Play("new 400,300\n rectangle 50,50 150,150\n select none\n oval 80,80 120,120\n fill #2060e0");
    host->SetClipPathObject(Objects()[0], Objects()[1]);
    host->UpdateDocumentAfterImport();
    Play("fill none\n pen none");
    host->UpdateDocumentAfterImport();
    EXPECT_EQ(Objects().size(), 2u);
}

TEST_F(Editing, CopiesOfWhatAFileClipsAreClippedToo) {
    constexpr uint32_t kBlue = 0x2060e0, kWhite = 0xffffff;
    ReadClipped();
    Play("menu Copy\n menu Duplicate\n select none");
    EXPECT_EQ(PixelAt(126, 110), kBlue) << "the clip moved along";
    Play("new 400,300\n menu Paste\n select none");
    EXPECT_EQ(PixelAt(100, 100), kBlue);
    EXPECT_EQ(PixelAt(60, 60), kWhite);
}

TEST_F(Editing, AnUngroupedGroupLooksAsBefore) {
    Play(
        "new 400,300\n pen none\n fill #2060e0\n oval 40,40 180,180\n place Samples/lake.jpg 200,40 360,160\n"
        " text 60,220 Word\n select all\n menu Group");
    host->SetSelectionOpacity(128);
    host->SetSelectionTransferMode(3);
    Play("answer Degrees=20\n menu Turn\n select none");
    const auto before = MakeReport().pages;
    const std::vector<uint32_t> pixels = ViewPixels();
    Play("select all\n menu Ungroup\n select none");
    const std::vector<uint32_t> after = ViewPixels();
    size_t changed = 0;
    for (size_t i = 0; i < pixels.size(); ++i)
        changed += std::abs(int(pixels[i] & 255) - int(after[i] & 255)) > 3;
    EXPECT_LT(changed, 50u);
    Play("undo\n select none");
    EXPECT_EQ(MakeReport().pages, before);
    EXPECT_TRUE(ViewPixels() == pixels);
}

TEST_F(Editing, CombinedPathsOfAFileOutlastItsGroupsAndKeepTheirColourWhenTheyComeApart) {
    Play("new 400,300\n pen none\n fill #2060e0\n oval 40,40 180,180\n oval 80,80 140,140\n select all\n"
         " menu \"Combine Paths\"");
    for (int32_t i = 0; i < 2; ++i)
        host->SetObjectFill(host->GetMember(Objects()[0], i), kFillNone, nullptr, 0, nullptr);
    Play("rectangle 200,40 300,140\n select all\n menu Group\n menu Ungroup");
    EXPECT_EQ(FailureOf("select all\n menu Ungroup"), "Object > Ungroup is dimmed.");
    EXPECT_EQ(PixelAt(110, 110), 0xffffffu);
    Play("select 60,110\n menu Ungroup\n select none");
    EXPECT_EQ(Objects().size(), 3u);
    EXPECT_EQ(PixelAt(60, 110), 0x2060e0u);
    EXPECT_EQ(PixelAt(110, 110), 0x2060e0u);
}

TEST_F(Editing, CombinedPathsShowTheirNewPenAndKeepTheirFillWhenTheyComeApart) {
    Play("new 400,300\n pen none\n fill #2060e0\n oval 40,40 180,180\n oval 80,80 140,140\n select all\n"
         " menu \"Combine Paths\"");
    for (int32_t i = 0; i < 2; ++i)
        host->SetObjectFill(host->GetMember(Objects()[0], i), kFillNone, nullptr, 0, nullptr);
    Play("select all\n pen red 10\n select none");
    EXPECT_EQ(PixelAt(43, 110), 0xff0000u);
    Play("select all\n menu Ungroup\n select none");
    EXPECT_EQ(PixelAt(43, 110), 0xff0000u);
    EXPECT_EQ(PixelAt(60, 110), 0x2060e0u);
}

TEST_F(Editing, ATextThatWasCombinedWithAShapeHasNoBoxWhenTheyComeApart) {
    Play("new 300,150\n fill #2060e0\n oval 20,20 100,100\n text 120,50 Harbour\n select none");
    const auto pixels = ViewPixels();
    Play("select all\n menu \"Combine Paths\"\n menu Ungroup\n select none");
    EXPECT_TRUE(ViewPixels() == pixels);
}

TEST_F(Editing, AnUngroupedMemberKeepsItsClipWhereverItIsDragged) {
    ReadClipped();
    const auto before = MakeReport().pages;
    Play("menu Ungroup\n select none\n select 100,100\n drag 100,100 200,100\n select none");
    EXPECT_EQ(PixelAt(200, 100), 0x2060e0u);
    EXPECT_EQ(PixelAt(160, 60), 0xffffffu);
    Play("undo\n undo\n select none");
    EXPECT_EQ(MakeReport().pages, before);
    EXPECT_EQ(PixelAt(100, 100), 0x2060e0u);
    EXPECT_EQ(PixelAt(60, 60), 0xffffffu);
}

TEST_F(Editing, ATextIsClippedAndClipsNothing) {
    Play("new 400,300\n fill #2060e0\n pen none\n oval 50,50 150,150\n text 60,60 Word\n select all");
    EXPECT_EQ(Objects().size(), 2u);
    Play("menu \"Clip with Path\"");
    EXPECT_EQ(Objects().size(), 1u);
    EXPECT_TRUE(host->IsTextObject(Objects().at(0)));
}

TEST_F(Editing, AClipStaysWhereItIsWhileItsTextGrows) {
    constexpr uint32_t kWhite = 0xffffff;
    Play("new 400,300\n text 50,50 \"MMM\"\n select all\n menu \"Text > Font > Courier New\"\n select none\n"
         "fill white\n rectangle 52,40 70,70\n select all\n menu \"Clip with Path\"\n tool TEXT\n click "
         "60,56\n"
         "key end\n type MMMMMMMMMMMM\n key escape\n select none");
    const auto isPainted = [](int left, int right) {
        for (int y = 40; y < 70; ++y)
            for (int x = left; x < right; ++x)
                if (PixelAt(x, y) != kWhite) return true;
        return false;
    };
    EXPECT_TRUE(isPainted(52, 70));
    EXPECT_FALSE(isPainted(71, 200));
}

TEST_F(Editing, WhatWasSelectedAroundAChangeIsSelectedAgainWhenObjectsComeOrGo) {
    for (const char* change : {"key delete", "key control+x", "menu Duplicate", "menu \"Object > Group\"",
                               "menu \"Combine Paths\"", "menu \"Convert to Paths\"",
                               "menu \"Clip with Path\"", "oval 5,5 9,9", "text 5,5 Word"}) {
        SCOPED_TRACE(change);
        Play("select 50,50 250,150");
        const std::vector<ObjectRef> before = Selected();
        Play(change);
        const std::vector<ObjectRef> after = Selected();
        EXPECT_NE(after, before);
        Play("select none\n undo");
        EXPECT_EQ(Selected(), before);
        Play("select none\n redo");
        EXPECT_EQ(Selected(), after);
        Play("undo");
    }
    Play("select 50,50\n fill green\n select 250,150");
    const std::vector<ObjectRef> now = Selected();
    Play("undo");
    EXPECT_EQ(Selected(), now) << "no object came or went";
}

TEST_F(Editing, AnImageStaysInAGroupThatIsConverted) {
    Play("place Samples/lake.jpg 40,50\n select all\n menu Group\n menu \"Convert to Paths\"");
    EXPECT_EQ(host->CountMembers(Objects().at(0)), 3);
}

TEST_F(Editing, ALockedObjectStaysAndTheUserIsTold) {
    const int beeps = MakeReport().beeps;
    Play("click 250,150\n menu Lock\n drag 250,150 280,130");
    EXPECT_EQ(MakeReport().beeps, beeps + 1);
    const Report before = MakeReport();
    for (const char* selection : {"", "select all\n "})
        for (const char* act : {"fill blue", "pen red 3", "key delete", "key left", "double 250,150"})
            EXPECT_EQ(FailureOf(std::string(selection) + act),
                      "The selection is locked and can't be changed.")
                << act;
    EXPECT_EQ(MakeReport().pages, before.pages);
    EXPECT_EQ(MakeReport().alerts.size(), before.alerts.size() + 10) << "once each";
    Play("select 250,150\n menu Unlock\n key delete");
    EXPECT_EQ(Objects().size(), 1u);
}

TEST_F(Editing, ADoubleClickOpensAnImageForPainting) {
    Play("place Samples/lake.jpg 10,10\n double 30,30");
    EXPECT_TRUE(host->GetPaintEditDocument());
    Play("key escape");
    EXPECT_FALSE(host->GetPaintEditDocument());
}

TEST_F(Editing, AnActThatCantBeDoneSaysWhy) {
    const struct {
        const char *scene, *why;
    } cases[] = {
        {"jump 1,2", "There is no act \"jump\"; there are: new, open,"},
        {"oval 1,2", "It is: oval X,Y X,Y"},
        {"click 1;2", "It is: click X,Y"},
        {"click 1,1e9", "\"1e9\" is no number from -30000 to 30000."},
        {"text 1,1 \"open", "A double quote isn't closed."},
        {"fill #12345", "\"#12345\" is no colour"},
        {"tool Saw", "There is no tool \"Saw\"; "},
        {"menu Ungroup", "Object > Ungroup is dimmed."},
        {"select 50,50\n menu Unlock", "Object > Unlock is dimmed."},
        {"menu \"View > Far\"", "There is no command \"View > Far\"; there are: View > Zoom..., View"},
        {"context 50,50 Fly", "There is no item \"Fly\" in the menu; there are: Cut, Copy,"},
        {"select 390,5", "There is no object at 390,5."},
        {"redo", "Could not redo because nothing was undone."},
        {"answer 9000\n menu Zoom", "Percent can't be \"9000\": it takes 5 to 3200."},
        {"answer 9000\n select none\n menu Zoom",
         "Percent can't be \"9000\": it takes 5 to 3200. The answer was that of line 1."},
        {"answer OK", "Nothing asked for this answer."},
        {"type Hello", "Nothing takes that"},
        {"key F7", "Nothing takes that"},
        {"in Brushes OK", "No window \"Brushes\" is open"},
        {"page 2", "\"2\" is no number from 1 to 1."},
        {"up 1,1", "The button isn't down."},
        {"save a.png nonsense=1", "There is no setting \"nonsense\""},
        {"place Samples/lake.jpg\n menu \"Export Image > PNG\"", "A file is asked for"},
        {"place Samples/lake.jpg\n menu \"Paint Mode\"\n menu \"Edit > Cut\"", "Edit > Cut is dimmed."},
        {"menu \"Paint Mode\"", "Image > Paint Mode is dimmed."},
        {"open missing.png", "There is no file missing.png."},
    };
    for (const auto& [scene, why] : cases) {
        const std::string failure = FailureOf(scene);
        EXPECT_TRUE(failure.starts_with(why)) << scene << ": " << failure;
    }
    EXPECT_EQ(FailureOf("answer OK\n redo"), "");
}

TEST_F(Editing, ATurnedObjectIsResizedAlongItsOwnSides) {
    Play("click 50,50\n answer 90\n menu Turn\n answer 45\n menu Turn");
    const double area = host->GetObjectArea(Selected()[0]), diagonal = 50 / std::sqrt(2);
    const auto place = [](double along) {
        return std::to_string(70 + along) + "," + std::to_string(50 + along);
    };
    Play("drag " + place(diagonal) + " " + place(3 * diagonal));
    EXPECT_NEAR(host->GetObjectArea(Selected()[0]), 2 * area, 5);
}

TEST_F(Editing, WithAltTheLettersOfAGroupAreResizedToo) {
    Play("new 400,300\n pen none\n rectangle 20,20 220,120\n fill red\n text 40,40 Quay\n"
         "select 25,25 45,45\n menu Group\n select none");
    const auto before = ViewPixels();
    const std::string drag = "select 25,25\n drag 220,120 120,70\n select none\n",
                      back = "select 25,25\n hold alt\n drag 120,70 220,120\n release alt\n select none";
    Play(drag);
    const auto plain = ViewPixels();
    Play("undo\n select none\n hold alt\n" + drag + "release alt");
    const auto scaled = ViewPixels();
    EXPECT_NE(scaled, plain);
    Play(back);
    EXPECT_EQ(ViewPixels(), before);
    Play("undo\n select none");
    EXPECT_EQ(ViewPixels(), scaled);
    Play("undo\n select none");
    EXPECT_EQ(ViewPixels(), before);
    Play("redo\n select none");
    EXPECT_EQ(ViewPixels(), scaled);
}

TEST_F(Editing, KeysAndTheInputMethodWriteIntoAText) {
    Play("tool text\n click 30,250\n type \"Caf\"\n compose e é\n type \"s!\"\n key backspace\n key escape\n "
         "tool arrow");
    EXPECT_EQ(MakeReport().pages[0].objects.back().text, "Cafés");
    Play("double 35,256\n key Control+A\n context 35,256 Copy\n key end\n key Control+V\n tool arrow");
    EXPECT_EQ(MakeReport().pages[0].objects.back().text, "CafésCafés");
}

TEST_F(Editing, AWindowGetsItsSize) {
    Play("size document 250,120");
    EXPECT_EQ(ViewPixels().size(), 250u * 120);
}

TEST_F(Editing, HandlesOfATurnedGroupComeAndGoWhole) {
    Play("new 300,300\n line 50,150 250,150\n line 150,50 150,250\n select all\n menu Group\n answer 33\n "
         "menu Turn");
    for (const char* act : {"select none", "select all", "undo"}) ExpectRepainted(act);
}

TEST_F(Editing, HandlesOfAGroupFollowItsTextsThroughUndoAndRedo) {
    Play("new 300,300\n text 60,60 \"The old miller\"\n text 60,100 \"went to the brook and\"\n select all\n "
         "menu Group\n menu \"Text > Font > DejaVu Serif\"");
    for (const char* act : {"undo", "redo"}) ExpectRepainted(act);
}

TEST_F(Editing, PasteGivesWhatWasCopiedLast) {
    const auto last = [] { return MakeReport().pages[0].objects.back(); };
    const std::string copyWords = "key control+a\n key control+c\n key escape\n tool Arrow\n select none\n";
    Play("new 300,200\n rectangle 20,20 80,60\n menu Copy\n tool TEXT\n click 20,150\n type \"Two words\"\n" +
         copyWords + "menu Paste");
    EXPECT_EQ(last().text, "Two words");
    EXPECT_EQ(MakeReport().pages[0].objects.size(), 3u);
    EXPECT_EQ(MakeReport().undo, "Undo Paste");
    Play("undo\n select 50,40\n menu Copy\n tool TEXT\n click 20,180\n type x");
    EXPECT_EQ(FailureOf("menu Paste"), "Edit > Paste is dimmed.");
    Play("key escape\n tool Arrow\n menu Paste");
    EXPECT_EQ(last().kind, "rectangle");

    std::string many = "word";
    for (int i = 0; i < 60; ++i) many += " word";
    Play("tool TEXT\n click 20,100\n type \"" + many + "\"\n" + copyWords + "menu Paste");
    EXPECT_EQ(last().text, many);
    EXPECT_LE(last().bounds[2], 300) << "it lies on the page";
}

TEST_F(Editing, WhatAClipShowsIsPastedOntoASmallerPage) {
    Play("new 900,900\n pen none\n fill #2060e0\n rectangle 0,0 900,900\n oval 700,700 800,800\n select all\n"
         "menu \"Clip with Path\"\n menu Copy\n document new 300,200\n menu Paste\n select none");
    EXPECT_EQ(PixelAt(150, 100), 0x2060e0u);
    Play("document close");
}

TEST_F(Editing, CombinedLinesKeepTheirArrowheads) {
    const auto ink = [] { return std::ranges::count(ViewPixels(), 0x0000ffu); };
    Play("new 300,200\n line 20,20 80,60\n pen blue 4 End\n line 100,20 160,60\n pen blue 4 End\n select "
         "none");
    const auto before = ink();
    Play("select all\n menu \"Combine Paths\"\n select none");
    EXPECT_NEAR(ink(), before, before / 20);
}
