#include "Platform/Host/Ground/Undo/Undo.h"
#include "TOOLPROJ/textkit/Testing/TextkitTest.h"

#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::StartsWith;

namespace {

struct ChainTest : TextkitTest {
    // Three columns of five lines, and more words than they hold.
    ChainTest() {
        a = Frame(50, 50, 200, 122);
        b = Frame(220, 50, 370, 122);
        c = Frame(390, 50, 540, 122);
        Paste(a, story);
        Link(a, b);
        Link(a, c);
    }
    std::vector<ObjectRef> ShownFrom(ObjectRef head) {
        std::vector<ObjectRef> chain = ChainFrom(head);
        chain.pop_back();
        return chain;
    }
    void TypeInto(ObjectRef frame, int32_t position, const std::string& acts) {
        Play("tool TEXT\nclick " + Inside(frame));
        host->SetTextSelection(position, position, nullptr);
        Play(acts);
    }

    const std::string story = Words(90);
    ObjectRef a, b, c;
};

TEST_F(ChainTest, ANewFrameIsSelectedSinceNothingElseShowsIt) {
    Play("tool \"Text Object\"\ndrag 20,20 120,60\ndrag 150,20 250,60");
    EXPECT_EQ(host->CountMembers(kSelection), 1);
    EXPECT_EQ(host->GetMember(kSelection, 0), Objects().back());
}

TEST_F(ChainTest, AFrameIsDrawnOverAText) {
    const ObjectRef caption = Frame(60, 60, 160, 100);
    EXPECT_EQ(Objects().size(), 4u);
    Play("tool TEXT\nclick " + Inside(caption) + "\ntype \"A caption\"");
    EXPECT_EQ(TextOf(caption), "A caption");
    EXPECT_EQ(StoryFrom(a), story);
}

TEST_F(ChainTest, FramesOfEqualWidthBreakAsOneTallFrame) {
    const ObjectRef tall = Frame(50, 200, 200, 700);
    Paste(tall, story);
    std::vector<std::string> lines, expected = LinesOf(tall);
    for (const ObjectRef frame : {a, b, c}) {
        EXPECT_EQ(LinesOf(frame).size(), 5u);
        for (const std::string& line : LinesOf(frame)) lines.push_back(line);
    }
    expected.resize(15);
    EXPECT_EQ(lines, expected);
    EXPECT_EQ(StoryFrom(a), story);
}

TEST_F(ChainTest, CannotBeClosedIntoACircle) {
    Link(c, a);
    Link(b, b);
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c));
    EXPECT_EQ(StoryFrom(a), story);
}

TEST_F(ChainTest, AFilledFrameJoinsBehindABlankAndAReturn) {
    Play("text 60,300 \"The end\"");
    const ObjectRef last = Objects().back();
    const auto before = MakeReport().pages;
    Link(b, last);
    EXPECT_EQ(UndoText(), "Undo Text Link");
    EXPECT_EQ(StoryFrom(a), story + " \rThe end");
    const auto linked = MakeReport().pages;
    Play("undo");
    EXPECT_EQ(MakeReport().pages, before);
    EXPECT_THAT(ChainFrom(last), ElementsAre(last));
    Play("redo");
    EXPECT_EQ(MakeReport().pages, linked);
}

TEST_F(ChainTest, UnlinkingKeepsTheStoryWithTheFirstFrames) {
    Play("tool Unlink\nclick " + Inside(c)); // the last one has nothing to cut off
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c));
    Play("click " + Inside(a));
    EXPECT_EQ(UndoText(), "Undo Text UnLink");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a));
    EXPECT_THAT(ShownFrom(b), ElementsAre(b, c));
    EXPECT_EQ(StoryFrom(a), story);
    EXPECT_EQ(StoryFrom(b), "");
    Play("undo");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c));
    EXPECT_EQ(StoryFrom(a), story);
}

TEST_F(ChainTest, TheTextOfADeletedFrameGoesOn) {
    const std::string middle = TextOf(b);
    Play("select " + Inside(b) + "\nkey delete");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, c));
    EXPECT_EQ(TextOf(c), middle);
    Play("undo");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c));
    Play("redo\nselect " + Inside(a) + "\nkey delete");
    EXPECT_EQ(StoryFrom(c), story);
}

TEST_F(ChainTest, AFrameTooSmallForAWordTakesNone) {
    Play("select " + Inside(b) + "\ndrag 370,122 224,54");
    EXPECT_EQ(TextOf(b), "");
    EXPECT_EQ(StoryFrom(a), story);
}

TEST_F(ChainTest, TheCaretFollowsItsCharactersIntoTheNextFrame) {
    const std::string first = TextOf(a), typed = "many more words than this line has room for ";
    TypeInto(a, int32_t(first.size()), "type \"" + typed + "\"");
    EXPECT_EQ(hostGlobals->currentView->editedObject, b);
    EXPECT_EQ(StoryFrom(a), first + typed + story.substr(first.size()));
    Play("undo");
    EXPECT_EQ(StoryFrom(a), story);
}

TEST_F(ChainTest, KeysReachAcrossASeam) {
    const size_t seam = TextOf(a).size();
    std::string expected = story;
    TypeInto(a, int32_t(seam), "key delete");
    EXPECT_EQ(StoryFrom(a), expected.erase(seam, 1));
    const size_t moved = TextOf(a).size();
    TypeInto(b, 0, "key backspace");
    EXPECT_EQ(StoryFrom(a), expected.erase(moved - 1, 1));
    TypeInto(c, int32_t(TextOf(c).size()), "key right\nkey right");
    EXPECT_EQ(hostGlobals->currentView->editedObject, c);
    EXPECT_EQ(Objects().size(), 3u);
}

TEST_F(TextkitTest, TheViewFollowsTheCaretToAnotherPage) {
    const ObjectRef first = Frame(20, 20, 190, 60);
    Play("page new");
    const ObjectRef second = Frame(20, 20, 190, 160);
    Play("page 1\ntool \"Text Link\"\nclick " + Inside(first) + "\npage 2\nclick " + Inside(second) +
         "\npage 1\ntool TEXT\nclick " + Inside(first) + "\ntype \"" + Words(20) + "\"");
    EXPECT_TRUE(host->IsObjectShown(second));
    Play("key control+home left");
    EXPECT_TRUE(host->IsObjectShown(first));
    Play("key right right");
    EXPECT_TRUE(host->IsObjectShown(second));
}

TEST_F(ChainTest, TypingBeyondTheLastFrameEndsTheEditing) {
    TypeInto(c, int32_t(TextOf(c).size()), "");
    EXPECT_THAT(FailureOf("type WWWWWWWWWWWWWW"), testing::HasSubstr("no room"));
    EXPECT_EQ(hostGlobals->currentView->editedObject, kNoObject);
    EXPECT_THAT(Selected(), ElementsAre(c));

    // Who types on must not delete the frame, until he has clicked.
    const auto before = MakeReport().pages;
    Play("key backspace\nkey delete\nkey left");
    EXPECT_EQ(MakeReport().pages, before);
    Play("tool ARRW\nclick " + Inside(c) + "\nkey backspace");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b));
}

TEST_F(TextkitTest, FramesAreLinkedOneAfterTheOtherAlsoWithinGroups) {
    const ObjectRef a = Frame(50, 50, 200, 80), b = Frame(220, 50, 370, 80), c = Frame(390, 50, 540, 80);
    Play("select " + Inside(a) + " " + Inside(b) +
         "\nmenu \"Object > Group\"\nselect none\n"
         "menu \"Keep Tools Chosen\"\ntool \"Text Link\"\nclick " +
         Inside(a) + "\nclick " + Inside(b) + "\nclick " + Inside(c) +
         "\nmenu \"Keep Tools Chosen\"\ntool ARRW");
    std::vector<ObjectRef> chain = ChainFrom(a);
    chain.pop_back();
    EXPECT_THAT(chain, ElementsAre(a, b, c));
}

TEST_F(ChainTest, TheTabOfABarPlacesAFrame) {
    EXPECT_GT(InkIn(498, 124, 507, 131), 8);
    Play("click 502,126\nkey escape\nclick 100,300");
    EXPECT_EQ(Objects().size(), 3u);
    Play("click 502,126\nclick 100,300");
    const ObjectRef placed = Objects().back();
    EXPECT_EQ(BoundsOf(placed), (SceneBounds{100, 300, 250, 372}));
    EXPECT_THAT(story, StartsWith(TextOf(a) + TextOf(b) + TextOf(c) + TextOf(placed)));
    EXPECT_NE(TextOf(placed), "");
    Play("click 162,126\ndrag 300,300 400,330");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, Objects().back(), b, c, placed));
    EXPECT_EQ(UndoText(), "Undo Create Flow Text");
    Play("undo\nundo");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c));
    EXPECT_EQ(StoryFrom(a), story);
    Play("menu \"Hide Text Flow Bars\"");
    EXPECT_EQ(InkIn(498, 124, 507, 131), 0);
    Play("menu \"Show Text Flow Bars\"");
}

TEST_F(ChainTest, LinkInfoShowsArrowsOnlyWhileTheButtonIsHeld) {
    Play("page new");
    const ObjectRef far = Frame(50, 300, 200, 400);
    Play("page 1\ntool \"Text Link\"\nclick " + Inside(a) +
         "\npage 2\nclick 100,350\npage 1\ntool \"Link Info\"");
    EXPECT_EQ(ShownFrom(a).back(), far);
    const std::vector<uint32_t> before = ViewPixels();
    AddAct("look", [&] {
        EXPECT_GT(InkIn(205, 60, 216, 110), 10);  // from the first frame to the second
        EXPECT_GT(InkIn(550, 238, 580, 252), 10); // the label of the other page
    });
    AddAct("colours", [] {
        for (const uint32_t color : {0x800080u, 0x3078c8u})
            EXPECT_THAT(ViewPixels(), testing::Contains(color));
    });
    Play("down " + Inside(b) + "\nlook\ncolours\nup");
    EXPECT_EQ(ViewPixels(), before);
}

TEST_F(ChainTest, OneLockedFrameKeepsAChainAsItIs) {
    Play("layer new Upper");
    const ObjectRef other = Frame(50, 300, 200, 400);
    Play("layer lock\nlayer 1");
    Link(c, other);
    Link(other, a);
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c));
    Play("layer Upper\nlayer unlock\nlayer 1");
    Link(a, other);
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c, other));
    Play("layer Upper\nlayer lock\nlayer 1\ntool Unlink\nclick " + Inside(b) + "\ntool ARRW");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c, other));
}

TEST_F(ChainTest, CopiesAreChainsOfTheirOwn) {
    for (const char* acts : {"menu Duplicate", "menu Copy\nmenu Paste"}) {
        Play(std::string("select all\n") + acts);
        ASSERT_EQ(Objects().size(), 6u) << acts;
        const ObjectRef copy = Objects()[3];
        Paste(copy, "New ");
        EXPECT_EQ(StoryFrom(copy), "New " + story) << acts;
        EXPECT_EQ(StoryFrom(a), story);
        Play("undo");
    }
    const std::string middle = TextOf(b);
    Play("select " + Inside(b) + "\nmenu Duplicate");
    EXPECT_EQ(StoryFrom(Objects().back()), middle);
}

TEST_F(ChainTest, AChainLastsInGroupsAndPlacedFiles) {
    Play("select " + Inside(a) + " " + Inside(b) + "\nmenu Group\nmenu Ungroup");
    EXPECT_THAT(ShownFrom(a), ElementsAre(a, b, c));
    Play("save chain.orvane\nselect " + Inside(a) + " " + Inside(b) + "\nmenu Group\nkey delete");
    EXPECT_EQ(StoryFrom(c), story);
    Play("new\nplace chain.orvane");
    EXPECT_EQ(StoryFrom(host->GetMember(Objects().back(), 0)), story);
}

TEST_F(ChainTest, ARingOfADamagedDocumentIsTakenApart) {
    for (const ObjectRef frame : {a, b}) {
        TextRecord* const text = host->NewTextRecord({});
        host->LoadTextObject(frame, text);
        TextFlowLinks& links = *host->GetTextFlowRecord(text->extension);
        links.previous = links.next = frame == a ? b : a;
        host->DrawTextRecord(text, frame);
        host->DisposeTextRecord(text);
    }
    Play("save ring.orvane\nopen ring.orvane");
    const std::vector<ObjectRef> frames = Objects();
    EXPECT_THAT(ChainFrom(frames[0]), ElementsAre(frames[0]));
    EXPECT_EQ(TextOf(frames[0]) + TextOf(frames[1]) + StoryFrom(frames[2]), story);
}

TEST_F(TextkitTest, APlainTextFlowsWhileItIsTooHighForItsFrame) {
    Play("tool TEXT\ndrag 50,50 200,60\ntype \"" + Words(30) + "\"\nkey escape");
    const ObjectRef text = Objects().back();
    const SceneBounds whole = BoundsOf(text);
    Play("drag " + Place(125, whole.bottom) + " 125,80");
    EXPECT_EQ(LinesOf(text).size(), 2u);
    EXPECT_EQ(StoryFrom(text), Words(30));
    Play("drag 125,80 125,400");
    EXPECT_THAT(ChainFrom(text), ElementsAre(text));
    EXPECT_EQ(BoundsOf(text), whole);
    Play("undo");
    EXPECT_EQ(LinesOf(text).size(), 2u);
    EXPECT_EQ(StoryFrom(text), Words(30));
}

} // namespace
