// Chains and wraps together with pages and with other modules.
#include "Platform/Host/Ground/Undo/Undo.h"
#include "TOOLPROJ/textkit/Testing/TextkitTest.h"

#include <gmock/gmock.h>
#include <string>
#include <vector>

namespace {

struct Neighbours : TextkitTest {
    Neighbours() : TextkitTest({"textkit", "pathtext", "Find", "draftshapes", "objectpanel", "connectors"}) {}

    static const PageSuite& Pages() { return *hostGlobals->hostServices->pages; }

    // Those that can be seen on the first page.
    static std::vector<std::string> Texts() {
        std::vector<std::string> texts;
        const Report report = MakeReport();
        for (const ReportedObject& object : report.pages[0].objects)
            if (object.text) texts.push_back(*object.text);
        return texts;
    }

    void TypeOnLine(const std::string& start, const std::string& end, const std::string& text) {
        Play("line " + start + " " + end + "\ntool \"Path Text\"\nclick " + start + "\ntype \"" + text +
             "\"\nkey escape\ntool ARRW");
    }
};

TEST_F(Neighbours, TheFramesOfADeletedPageLeaveTheirTextToTheOthers) {
    const std::string story = Words(90);
    // Objects that undo still knows are deleted in another way than those that were read.
    for (const bool isRead : {false, true})
        for (int32_t deleted = 1; deleted <= 3; deleted++) {
            SCOPED_TRACE(testing::Message() << "page " << deleted << (isRead ? ", read" : ""));
            Play("new");
            Paste(Frame(50, 50, 200, 122), story);
            for (const std::string page : {"2", "3"}) {
                Play("page new");
                Frame(50, 50, 200, 122);
                Play("page 1\ntool \"Text Link\"\nclick 100,80\npage " + page + "\nclick 100,80\ntool ARRW");
            }
            if (isRead) Play("save pages.orvane\nopen pages.orvane");
            ASSERT_EQ(Pages().DeletePage(Pages().GetNthPage(deleted)), kNoError);
            Undo(); // finds nothing that would put text back into the frame that is gone
            Play("page 1");
            EXPECT_EQ(ChainFrom(Objects().at(0)).size(), 3u);
            EXPECT_EQ(StoryFrom(Objects().at(0)), story);
        }
}

TEST_F(Neighbours, ChangeAllChangesEachMatchOnceWhileSeamsMove) {
    const ObjectRef a = Frame(50, 50, 200, 122), b = Frame(220, 50, 370, 122);
    Paste(a, Words(90));
    Link(a, b);
    Play("select none\nmenu Find");
    const std::string from = "the";
    for (const std::string to : {"another of the", "x"}) {
        std::string shown = TextOf(a) + TextOf(b);
        const std::string leftOver = TextOf(ChainFrom(a).back()); // isn't searched
        const auto before = MakeReport().pages;
        Play("select none\nin Find Find=the \"Change To\"=\"" + to + "\"; press \"Change all\"");
        std::string undoing;
        for (size_t at = 0; (at = shown.find(from, at)) != std::string::npos; at += to.size()) {
            shown.replace(at, from.size(), to);
            undoing += "undo\n";
        }
        EXPECT_EQ(StoryFrom(a), shown + leftOver);
        EXPECT_EQ(LinesOf(a).size(), 5u);
        EXPECT_EQ(LinesOf(b).size(), 5u);
        for (const char* act : {"undo", "redo", "undo"}) { // of one match, and the chain flows all the same
            Play(act);
            EXPECT_EQ(LinesOf(a).size(), 5u) << act;
            EXPECT_EQ(LinesOf(b).size(), 5u) << act;
        }
        Play(undoing.substr(std::string("undo\n").size()));
        EXPECT_EQ(MakeReport().pages, before);
        EXPECT_EQ(StoryFrom(a), Words(90));
    }
}

TEST_F(Neighbours, AStoryKeepsWithinTheInsetsOfItsFrames) {
    const ObjectRef a = Frame(50, 50, 200, 122), b = Frame(220, 50, 370, 300);
    Paste(a, Words(90));
    Link(a, b);
    const auto before = MakeReport().pages;
    Play("select none\nselect 100,80\nmenu \"Palettes > Object Specs\"\nin Specs 925=15; press Apply");
    EXPECT_EQ(LinesOf(a).size(), 3u);
    EXPECT_EQ(StoryFrom(a), Words(90));
    Play("undo");
    EXPECT_EQ(MakeReport().pages, before);
}

TEST_F(Neighbours, AClickInTheInsetOfAFrameSetsTheCaretInItsText) {
    const ObjectRef a = Frame(50, 50, 200, 122);
    Paste(a, "one");
    Play("select none\nselect 100,80\nmenu \"Palettes > Object Specs\"\nin Specs 925=20 926=20; press Apply\n"
         "tool TEXT\nclick 54,54\ntype \"Z\"");
    EXPECT_EQ(TextOf(a), "Zone");
}

TEST_F(Neighbours, WhatFindsNoRoomLooksAsTheWholeTextDoes) {
    const std::string size = "menu \"Text > Size > ", larger = size + "Larger\"\n",
                      smaller = size + "Smaller\"\n";
    for (const std::string select : {"select 100,80", "tool TEXT\nclick 60,60\nmenu \"Select All\""})
        for (const std::string& act :
             {std::string("menu \"Text > Style > Bold\""), std::string("fill #d02020"),
              larger + larger + smaller + smaller + smaller}) {
            SCOPED_TRACE(select + "\n" + act);
            Play("new");
            const ObjectRef a = Frame(50, 50, 200, 122);
            Paste(a, Words(60));
            ASSERT_LT(TextOf(a).size(), Words(60).size());
            Play("select none\n" + select + "\n" + act + "\nkey escape\ntool ARRW\nselect none\n" +
                 "select 100,80\ndrag 125,122 125,400");
            EXPECT_EQ(TextOf(a), Words(60));
            EXPECT_EQ(InfoOf(a).runs->runCount, 1);
        }
}

TEST_F(Neighbours, AFrameTakesAnotherShapeAndItsOwnBackBesideWhatRepels) {
    const ObjectRef a = Frame(50, 50, 350, 350);
    Paste(a, Words(200));
    Play("fill black\nrectangle 180,80 220,120\nmenu Repel\nselect none");
    const std::vector<std::string> around = LinesOf(a);
    Play("select 100,80\nmenu \"Palettes > Object Specs\"\nin Specs 932=Diamond; press Apply");
    const std::vector<std::string> inDiamond = LinesOf(a);
    EXPECT_NE(inDiamond, around);
    Play("undo\nselect none");
    EXPECT_EQ(LinesOf(a), around);
    Play("redo\nselect none");
    EXPECT_EQ(LinesOf(a), inDiamond);
    Play("select 200,300\nin Specs 932=Rectangle; press Apply\nselect none");
    EXPECT_EQ(LinesOf(a), around);
    Play("select 100,80\nin Specs 926=10; press Apply; 926=0; press Apply\nselect none");
    EXPECT_EQ(LinesOf(a), around);
}

// It would move with the text, and be in its way again.
TEST_F(Neighbours, ATextRunsRoundNoSmartLineThatHangsOnIt) {
    Play("text 100,100 \"Harbour\"\nselect none\nrectangle 120,20 130,30");
    const ObjectRef text = Objects().front();
    const SceneBounds before = BoundsOf(text);
    Play("select none\ntool connectors:1\ndrag 121,113 125,25\nmenu \"Wrap > Repel\"\ntool ARRW\n"
         "select none\noval 200,20 220,40\nselect none");
    EXPECT_EQ(BoundsOf(text), before);
    Play("text 110,60 \"Ferry\"\nselect none");
    EXPECT_EQ(host->GetTextWrapState(Objects().back()), kWrapStateAround);
}

// The caption, whose turn is the last, moves the line out of the way of the others.
TEST_F(Neighbours, TextsKeepAwayFromASmartLineWhereItHasMovedTo) {
    Play("text 100,100 \"Harbour\"\nselect none\nrectangle 300,200 320,220\nselect none\n"
         "tool connectors:1\ndrag 121,113 310,210\nmenu \"Wrap > Repel\"\ntool ARRW\nselect none\n"
         "tool TEXT\ndrag 180,110 400,130\ntype \"" +
         Words(40) +
         "\"\nkey escape\ntool ARRW\nselect none\n"
         "oval 95,95 130,112\nmenu \"Wrap > Repel\"\nselect none");
    const ObjectRef text = Objects().at(Objects().size() - 2);
    const std::vector<std::string> lines = LinesOf(text);
    Play("oval 5,5 13,12\nselect none");
    EXPECT_EQ(LinesOf(text), lines);
}

TEST_F(Neighbours, AFramesOwnShapeIsResizedWithIt) {
    const ObjectRef a = Frame(20, 20, 120, 120), b = Frame(220, 20, 400, 200);
    Paste(a, Words(90));
    Paste(b, Words(90));
    Play("menu \"Palettes > Object Specs\"\nselect 300,100\nin Specs 925=8 932=Oval; press Apply\n"
         "select 70,70\nin Specs 925=8 932=Oval; press Apply\ndrag 120,120 200,200\nselect none");
    EXPECT_EQ(LinesOf(a), LinesOf(b));
}

TEST_F(Neighbours, AnotherShapeReplacesTheFramesOwn) {
    const ObjectRef a = Frame(50, 50, 250, 250);
    Paste(a, Words(60));
    Play("fill none\nrectangle 300,50 500,250\nselect none\nmenu \"Palettes > Object Specs\"\n"
         "select 100,60\nin Specs 926=10; press Apply");
    const std::vector<std::string> inRectangle = LinesOf(a);
    Play("in Specs 926=0 932=Diamond; press Apply\nselect 150,150 300,150\nmenu \"Inside Shape\"\n"
         "select none\nselect 400,60\nin Specs 926=10; press Apply\nselect none");
    EXPECT_EQ(LinesOf(a), inRectangle);
    Play("select 400,60\nmenu \"Remove Wrap\"\nin Specs 932=Diamond; press Apply");
    EXPECT_NE(LinesOf(a), inRectangle) << "also a text that keeps away from nothing";
}

TEST_F(Neighbours, ATextStaysInItsShapeWhenItGetsInsets) {
    Play("fill none\noval 50,50 350,350\ntool TEXT\ndrag 100,100 300,110\ntype \"" + Words(90) +
         "\"\nkey escape\ntool ARRW\nselect all\nmenu \"Inside Shape\"\nselect none\nselect 200,150\n"
         "menu \"Palettes > Object Specs\"\nin Specs 926=30; press Apply\nselect none");
    EXPECT_EQ(host->GetTextWrapState(Objects().at(1)), kWrapStateInside);
    EXPECT_EQ(InkIn(50, 50, 90, 90), 0);   // in the corner
    EXPECT_EQ(InkIn(55, 190, 78, 210), 0); // between the shape and the text
    EXPECT_GT(InkIn(80, 150, 320, 250), 0);
}

TEST_F(Neighbours, TextGoesOnAlongALinkedPath) {
    Play("fill none");
    TypeOnLine("100,100", "200,100", "ab");
    TypeOnLine("100,200", "400,200", "Z");
    Play("tool \"Text Link\"\nclick 104,96\nclick 103,196\ntool \"Path Text\"\nclick 101,96");
    const std::string typed = "one two three four five six seven ";
    Play("type \"" + typed + "\"\nkey escape\ntool ARRW\nselect none");
    const std::vector<std::string> texts = Texts();
    ASSERT_EQ(texts.size(), 2u);
    EXPECT_EQ(texts[0] + texts[1], typed + "ab Z");
    EXPECT_GT(InkIn(100, 188, 160, 198), 30);

    const std::string unlink = "tool Unlink\nclick 104,96\ntool ARRW\n";
    Play("layer lock\n" + unlink);
    EXPECT_NE(UndoText(), "Undo Text UnLink");
    Play("layer unlock\n" + unlink);
    EXPECT_EQ(UndoText(), "Undo Text UnLink");
}

TEST_F(Neighbours, APathOnADeletedPageLeavesItsTextToTheNext) {
    TypeOnLine("100,100", "200,100", "ab");
    Play("page new");
    TypeOnLine("100,200", "400,200", "Z");
    Play("page 1\ntool \"Text Link\"\nclick 104,96\npage 2\nclick 103,196\ntool ARRW\n"
         "save paths.orvane\nopen paths.orvane");
    ASSERT_EQ(Pages().DeletePage(Pages().GetNthPage(1)), kNoError);
    EXPECT_THAT(Texts(), testing::ElementsAre("ab Z"));
}

TEST_F(Neighbours, ATextKeepsToTheTextAreaOfAnEasyShape) {
    Play("tool draftshapes:28110\ndrag 100,100 260,260\ntype \"" + Words(30) + "\"\nkey escape\ntool ARRW");
    const ObjectRef shape = Objects().at(0), text = Objects().at(1);
    const std::string story = Words(30);
    EXPECT_EQ(StoryFrom(text), story);
    EXPECT_NEAR(BoundsOf(text).left, 105, 0.01);
    EXPECT_NEAR(BoundsOf(text).bottom, 215, 0.01);
    EXPECT_GT(LinesOf(text).size(), 5u);
    EXPECT_EQ(StoryFrom(text), story);
    Play("select none");
    host->AddToSelection(shape);
    Play("drag 260,260 420,260");
    EXPECT_GT(BoundsOf(text).right, 400);
    EXPECT_EQ(StoryFrom(text), story);
}

TEST_F(Neighbours, TheWordsOfACalloutGoAlongWithIt) {
    Play("fill #fdeab8\ntool draftshapes:28110\ndrag 100,100 260,260\nkey escape");
    EXPECT_EQ(Objects().size(), 1u); // nothing was typed
    Play("new\nfill #fdeab8\ntool draftshapes:28110\ndrag 100,100 260,260\ntype \"Which way now?\"\n"
         "key escape\ntool ARRW\nselect none");
    const ObjectRef text = Objects().at(1);
    EXPECT_EQ(TextOf(text), "Which way now?"); // without the blank that began it
    const SceneBounds before = BoundsOf(text);
    Play("drag 110,200 210,250");
    EXPECT_NEAR(BoundsOf(text).left, before.left + 100, 0.01);
    EXPECT_NEAR(BoundsOf(text).top, before.top + 50, 0.01);
    Play("undo");
    EXPECT_EQ(BoundsOf(text), before);
    Play("undo");
    EXPECT_EQ(Objects().size(), 1u);
    Play("redo\nredo");
    EXPECT_NEAR(BoundsOf(Objects().at(1)).left, before.left + 100, 0.01);
}

} // namespace
