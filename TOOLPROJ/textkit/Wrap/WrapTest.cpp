#include "Platform/Host/Ground/Undo/Undo.h"
#include "TOOLPROJ/textkit/Testing/TextkitTest.h"

#include <cmath>
#include <random>

namespace {

// Obstacles are pale, so that all ink is the text's.
struct WrapTest : TextkitTest {
    WrapTest() {
        text = Frame(100, 100, 400, 400);
        Paste(text, Words(320));
        plain = LinesOf(text);
        Play("fill #ffe0e0\npen none");
    }

    // With the first text on top meanwhile, so that no obstacle hides it.
    static int InkIn(int left, int top, int right, int bottom) {
        const ObjectRef lowest = Objects().front();
        if (host->IsTextObject(lowest)) host->SetObjectStackIndex(lowest, INT32_MAX);
        const int ink = TextkitTest::InkIn(left, top, right, bottom);
        host->SetObjectStackIndex(lowest, 1);
        return ink;
    }

    ObjectRef text;
    std::vector<std::string> plain;
};

TEST_F(WrapTest, NoLetterTouchesAnObstacleWhereverItIsMoved) {
    Play("rectangle 90,150 200,250\nmenu \"Wrap > Repel\"\nselect none");
    EXPECT_EQ(UndoText(), "Undo Repel");
    EXPECT_EQ(InkIn(90, 150, 200, 250), 0);
    EXPECT_GT(InkIn(200, 150, 206, 250), 50);
    const auto left = MakeReport().pages;
    Play("drag 150,200 350,300\nselect none");
    EXPECT_EQ(InkIn(290, 250, 400, 350), 0);
    EXPECT_GT(InkIn(100, 150, 200, 250), 500);
    Play("undo");
    EXPECT_EQ(MakeReport().pages, left);
    Play("drag 150,200 150,600");
    EXPECT_EQ(LinesOf(text), plain);
    Play("undo\nundo");
    EXPECT_EQ(LinesOf(text), plain);
    Play("redo");
    EXPECT_EQ(MakeReport().pages, left);
    EXPECT_EQ(StoryFrom(text), Words(320));
}

TEST_F(WrapTest, CopiesRepelToo) {
    Play("rectangle 90,150 200,250\nmenu \"Wrap > Repel\"\n"
         "rectangle 300,420 390,480\nmenu \"Wrap > Repel\"");
    const auto before = MakeReport().pages;
    for (const char* copy :
         {"menu Duplicate\ndrag 110,170 290,310", "key control+c\nkey control+v\ndrag 100,160 290,310",
          "key control+x\nkey control+v\ndrag 100,160 290,310"}) {
        SCOPED_TRACE(copy);
        Play("select none\nselect 95,155");
        Play(copy);
        Play("select none");
        EXPECT_EQ(InkIn(280, 300, 390, 400), 0);
        while (MakeReport().pages != before) Play("undo");
    }
    Play("select all\nkey control+x\nkey control+v\nselect none");
    EXPECT_EQ(InkIn(90, 150, 200, 250), 0);
}

TEST_F(WrapTest, TheMembersOfAGroupRepelWhenItIsTakenApart) {
    Play("rectangle 90,150 200,250\nrectangle 90,260 200,280\nselect 150,200 150,270\nmenu Group\n"
         "menu \"Wrap > Repel\"");
    const std::vector<std::string> lines = LinesOf(text);
    ASSERT_NE(lines, plain);
    for (const char* acts : {"menu Ungroup", "undo", "redo"}) {
        Play(acts);
        EXPECT_EQ(LinesOf(text), lines) << acts;
    }
    Play("undo\nmenu \"Remove Wrap\"");
    EXPECT_EQ(LinesOf(text), plain);
    Play("undo\nmenu Ungroup\nmenu \"Remove Wrap\"");
    EXPECT_EQ(LinesOf(text), plain);
}

TEST_F(WrapTest, LinesSkipWhatLeavesNoRoomForAWord) {
    Play("rectangle 108,200 392,260\nmenu \"Wrap > Repel\"\nselect none");
    EXPECT_EQ(InkIn(100, 200, 400, 260), 0);
    EXPECT_GT(InkIn(100, 262, 400, 280), 200);
}

TEST_F(WrapTest, AWordOfOneLetterSkipsItToo) {
    Play("new\ntool TEXT\ndrag 40,20 240,40\n"
         "type \"The ferry to the island sails again on\\na new timetable. All winter they scraped.\"\n"
         "key escape\nselect none\nfill #ffe0e0\npen none\nrectangle 30,50 250,110\n"
         "menu \"Wrap > Repel\"\nselect none");
    EXPECT_EQ(LinesOf(Objects().at(0)).at(1), "a new timetable. All winter they ");
    EXPECT_EQ(InkIn(30, 38, 260, 110), 0);
}

// A shape reaches some way below its text, which grows beyond it as it is typed.
TEST_F(WrapTest, TypedLinesStayWhenTheTextIsOpened) {
    std::mt19937 random(7);
    for (int i = 0; i < 12; i++) {
        const int width = 80 + int(random() % 80);
        Play("new 300,900\noval 60,60 110,100\nmenu \"Wrap > Repel\"\nselect none\ntool TEXT\ndrag 20,20 " +
             Place(20 + width + random() % 10 / 10.0, 40) + "\ntype \"" + Words(100) +
             "\"\nkey escape\nselect none");
        const std::vector<std::string> typed = LinesOf(Objects().back());
        Play("save typed.orvane\nopen typed.orvane");
        EXPECT_EQ(LinesOf(Objects().back()), typed) << width;
    }
}

TEST_F(WrapTest, WordsThatAreTypedOverAnObstacleStayInTheirLine) {
    Play("new\nrectangle 100,60 300,160\nmenu \"Wrap > Repel\"\nselect none\ntool TEXT\nclick 120,100\n"
         "type \"Caption of the box\"\nkey escape");
    const ObjectRef caption = Objects().back();
    EXPECT_EQ(LinesOf(caption), std::vector<std::string>{"Caption of the box"});
    EXPECT_GT(InkIn(120, 160, 240, 180), 50);
    const auto shown = MakeReport().pages;
    Play("undo\nredo");
    EXPECT_EQ(MakeReport().pages, shown);
}

TEST_F(WrapTest, ShapesOfAllKindsRepel) {
    for (const char* shape : {"fill none\noval 60,130 240,290", "place Samples/lake.jpg 0,0",
                              "polygon 90,140 260,210 90,280 90,140\nrectangle 20,20 30,30\n"
                              "select 25,25 110,210\nmenu Group"}) {
        Play(std::string("select none\n") + shape + "\nmenu \"Wrap > Repel\"\nselect none");
        const ObjectRef obstacle = Objects().back();
        host->ChangeObjectKind(obstacle, host->GetObjectKind(obstacle) + kObjKindHidden);
        EXPECT_EQ(InkIn(100, 190, 200, 230), 0) << shape;
        host->DisposeObject(obstacle);
        host->NoteDocumentChange();
        Play("fill #ffe0e0");
        EXPECT_EQ(LinesOf(text), plain) << shape;
    }
}

// The lines come as close to what is left of it as to a shape of that form.
TEST_F(WrapTest, OfAClippedObjectOnlyWhatIsSeenRepels) {
    const auto linesBeside = [&](const std::string& obstacle) {
        Play("select none\n" + obstacle + "\nmenu \"Wrap > Repel\"\nselect none");
        const std::vector<std::string> lines = LinesOf(text);
        while (LinesOf(text) != plain) Play("undo");
        Play("select all\nselect none");
        return lines;
    };
    const std::string shape = "oval 90,180 190,280",
                      clip = "\nselect 92,230 300,230\nmenu \"Clip with Path\"";
    const auto expected = linesBeside(shape);
    EXPECT_NE(expected, plain);
    EXPECT_EQ(linesBeside("place Samples/lake.jpg 60,120 390,340\n" + shape + clip), expected);

    // So it is when a group around it is clipped later.
    Play("select none\nplace Samples/lake.jpg 60,120 390,340\nmenu \"Wrap > Repel\"\nselect none\n"
         "rectangle 310,150 330,170\nselect 250,230 320,160\nmenu Group\nselect none\n" +
         shape + clip + "\nselect none");
    EXPECT_EQ(LinesOf(text), expected);
}

TEST_F(WrapTest, LettersWithinAClipRepelAsLettersDo) {
    Play("text 120,200 \". . . . .\"\nmenu \"Wrap > Repel\"\nselect none");
    const ObjectRef dots = Objects().back();
    const std::vector<std::string> lines = LinesOf(text);
    EXPECT_NE(lines, plain);
    Play("rectangle 110,170 200,240");
    host->AddToSelection(dots);
    Play("menu \"Clip with Path\"\nselect none");
    EXPECT_NE(host->GetClipPathObject(dots), kNoObject);
    EXPECT_EQ(LinesOf(text), lines);
}

TEST_F(WrapTest, LinesFollowAnObstacleThatGetsAnotherForm) {
    Play("rectangle 90,150 260,300\nmenu \"Wrap > Repel\"");
    const ObjectRef obstacle = Objects().back();
    std::vector<std::string> former = LinesOf(text);
    const auto expectNewLines = [&](const std::string& act) {
        const std::vector<std::string> lines = LinesOf(text);
        EXPECT_NE(lines, former) << act;
        Play("undo\nredo");
        EXPECT_EQ(LinesOf(text), lines) << act;
        former = lines;
    };
    for (const char* act :
         {"select none\noval 100,180 200,280\nselect 92,152 150,230\nmenu \"Clip with Path\"",
          "select 150,230\nmenu \"Release Clip\""}) {
        Play(act);
        expectNewLines(act);
    }
    host->ChangeObjectKind(obstacle, kObjKindOval);
    host->NoteDocumentChange();
    Play("select none");
    EXPECT_NE(LinesOf(text), former);
}

TEST_F(WrapTest, LinesFollowThePixelsOfAPicture) {
    Play("place Samples/lake.jpg 90,150 290,300\nmenu \"Wrap > Repel\"\nselect none");
    const std::vector<std::string> beside = LinesOf(text);
    EXPECT_NE(beside, plain);
    Play("double 190,220\nfill white\nkey control+a\nkey delete");
    EXPECT_EQ(LinesOf(text), plain);
    Play("undo");
    EXPECT_EQ(LinesOf(text), beside);
}

TEST_F(WrapTest, ACopyLeavesNoHoleForWhatStaysBehind) {
    Play("oval 200,180 300,280\nmenu \"Wrap > Repel\"\nselect none");
    EXPECT_NE(LinesOf(text), plain);
    host->AddToSelection(text);
    Play("menu Copy\nsave wrapped.orvane\ndocument new\nmenu Paste\nselect none");
    EXPECT_EQ(LinesOf(Objects().back()), plain);
    Play("save alone.orvane\nopen alone.orvane");
    EXPECT_EQ(LinesOf(Objects().back()), plain);
}

// Each band of a star leaves another side longer.
TEST_F(WrapTest, LinesStayOnOneSideOfAJaggedShape) {
    Play("polygon 229,194 231,251 285,269 231,288 231,346 196,301 141,318 173,270 140,224 195,240 229,194\n"
         "menu \"Wrap > Repel\"\nselect none");
    const TextExtension& shape = *InfoOf(text).extension;
    ASSERT_GT(shape.bandCount, 20);
    for (int i = 1; i < shape.bandCount; i++) {
        const auto &above = shape.bands[i - 1], &band = shape.bands[i];
        EXPECT_GT(band.width, 100 * kFixedOne) << i;
        EXPECT_LT(band.indent, above.indent + above.width) << i;
        EXPECT_LT(above.indent, band.indent + band.width) << i;
    }
}

TEST_F(WrapTest, ATurnedTextKeepsAwayToo) {
    const ZVFixedPoint centre{250 * kFixedOne, 250 * kFixedOne};
    host->RotateObject(text, 90 * kFixedOne, &centre);
    Play("rectangle 90,90 200,200\nmenu \"Wrap > Repel\"\nselect none");
    EXPECT_EQ(InkIn(90, 90, 200, 200), 0);
    EXPECT_GT(InkIn(100, 300, 200, 400), 500);
}

TEST_F(WrapTest, ATextRepelsWithItsLetters) {
    Play("text 100,200 \"WWWWWWWW\"\nmenu \"Wrap > Repel\"\nselect none");
    host->ChangeObjectKind(Objects().back(), kObjKindText + kObjKindHidden);
    EXPECT_EQ(InkIn(100, 204, 185, 210), 0);
}

TEST_F(WrapTest, LettersThatARepellingTextGetsRepelToo) {
    Play("tool TEXT\ndrag 450,200 550,210\ntype \"Caption here\"\nkey escape\ntool ARRW\n"
         "drag 470,205 220,205\nmenu \"Wrap > Repel\"\ntool TEXT\nclick 230,205\nkey end\n"
         "type \" and more words that make\"\ntype \" lines\"\nkey escape\nselect none");
    const std::vector<std::string> typed = LinesOf(text);
    EXPECT_NE(typed, plain);
    Play("save typed.orvane\nopen typed.orvane");
    EXPECT_EQ(LinesOf(Objects().front()), typed);
}

// By the wrap it has grown down to the picture, whose stand-off alone reached its line.
TEST_F(WrapTest, ACaptionComesBackWhenWhatPassedByIsGone) {
    for (const char* leave : {"undo\nundo", "select 112,96\nkey delete", "drag 112,96 312,96"}) {
        Play("new 500,300\ntext 100,100 \"Harbour\"\nselect none\nrectangle 90,122 200,195\n"
             "answer Top=10\nmenu \"Repel Options\"\nselect none");
        const ObjectRef caption = Objects().front();
        const SceneBounds before = BoundsOf(caption);
        Play("oval 95,95 130,112\nmenu \"Wrap > Repel\"\nselect none");
        EXPECT_GT(BoundsOf(caption).bottom, 195);
        Play(std::string(leave) + "\nselect none");
        EXPECT_EQ(BoundsOf(caption), before) << leave;
    }
}

TEST_F(WrapTest, WordsInAGroupStayWholeWhenItIsResizedBesideAnObject) {
    Play("new 500,300\ntext 100,100 \"Harbour\"\nselect none");
    const ObjectRef label = Objects().front();
    Play("oval 100,120 200,160\nselect all\nmenu Group\nselect none\nrectangle 110,105 120,109\n"
         "menu \"Wrap > Repel\"\nselect none");
    const SceneBounds before = BoundsOf(Objects().front());
    for (const char* corner : {"300,200", "140,130"}) {
        Play("select 150,150\ndrag 200,160 " + std::string(corner) + "\nselect none");
        EXPECT_NE(BoundsOf(Objects().front()), before) << corner;
        EXPECT_EQ(LinesOf(label), std::vector<std::string>{"Harbour"}) << corner;
        Play("undo");
    }
}

TEST_F(WrapTest, WhatLiesOnAnotherPageRepelsNothing) {
    Play("page new\nrectangle 90,150 200,250\nmenu \"Wrap > Repel\"\nselect none\npage 1");
    EXPECT_EQ(LinesOf(text), plain);
    Play("rectangle 90,150 200,250\nmenu \"Wrap > Repel\"\nselect none");
    EXPECT_NE(LinesOf(text), plain);
}

TEST_F(WrapTest, ATextIsAsWideAsBeforeWhenNothingRepelsItAnyMore) {
    const std::string centred = "text 200,120 \"i\"\ntool TEXT\nclick 201,125\nmenu \"Align > Center\"\n"
                                "key escape\ntool ARRW",
                      narrow = "tool TEXT\ndrag 200,118 212,130\ntype \"a b c\"\nkey escape\ntool ARRW";
    for (const std::string& words :
         {std::string("text 200,118 \"a\""), std::string("text 200,118 \"Some words\""), centred, narrow}) {
        SCOPED_TRACE(words);
        Play("new 400,300\n" + words + "\nselect none\nrectangle 190,121 204,125");
        const auto free = MakeReport().pages;
        Play("menu \"Wrap > Repel\"\nselect none");
        const auto wrapped = MakeReport().pages;
        EXPECT_NE(wrapped, free);
        Play("save wrapped.orvane\nopen wrapped.orvane\nselect 190,121 204,125\nmenu \"Remove Wrap\"");
        EXPECT_EQ(MakeReport().pages, free);
        Play("undo");
        EXPECT_EQ(MakeReport().pages, wrapped);
        Play("redo");
        EXPECT_EQ(MakeReport().pages, free);
    }
}

// Each would otherwise wrap round the letters of the other as they stand at the moment.
TEST_F(WrapTest, OfTwoTextsThatRepelEachOtherTheUpperOneKeepsItsLines) {
    Play("new 300,200\ntext 60,60 \"Word and more 71\"\ntext 100,60 \"Word and more 71\"\nselect all\n"
         "menu \"Wrap > Repel\"\nselect none");
    const auto lines = [] { return std::pair(LinesOf(Objects().at(0)), LinesOf(Objects().at(1))); };
    const auto before = lines();
    EXPECT_GT(before.first.size(), 1u);
    EXPECT_EQ(before.second.size(), 1u);
    Play("select all\nmenu \"Edit > Duplicate\"\nundo");
    EXPECT_EQ(lines(), before);
    for (int opening = 0; opening < 2; opening++) {
        Play("save both.orvane\nopen both.orvane");
        EXPECT_EQ(lines(), before);
    }
    host->SetObjectStackIndex(Objects().at(0), INT32_MAX);
    host->NoteDocumentChange();
    Play("select none");
    EXPECT_GT(lines().first.size(), 1u);
    EXPECT_EQ(lines().second.size(), 1u);
}

TEST_F(WrapTest, ApplyShowsTheWrapWhileTheDialogIsOpen) {
    static std::vector<std::string> shown;
    shown = plain;
    Play("rectangle 90,200 200,260");
    host->UpdateTextDisplay = [] {
        BuiltProcs().UpdateTextDisplay();
        shown = LinesOf(Objects().front());
    };
    Play("answer Right=30; press Apply; press Cancel\nmenu \"Repel Options\"");
    host->UpdateTextDisplay = BuiltProcs().UpdateTextDisplay;
    EXPECT_NE(shown, plain);
    EXPECT_EQ(LinesOf(text), plain);
}

TEST_F(WrapTest, StandOffsAreAppliedUndoneAndKept) {
    Play("rectangle 90,200 200,260");
    Play("answer Right=30; press Apply; press Cancel\nmenu \"Repel Options\"");
    EXPECT_EQ(LinesOf(text), plain);
    Play("answer Right=10; press Apply; Right=40 Top=25; press OK\nmenu \"Repel Options\"\nselect none");
    const auto expectStandOffs = [] {
        EXPECT_EQ(InkIn(100, 175, 240, 260), 0);
        EXPECT_GT(InkIn(240, 175, 246, 260), 30);
    };
    expectStandOffs();
    EXPECT_EQ(UndoText(), "Undo Repel Options");
    Play("undo");
    EXPECT_EQ(LinesOf(text), plain);
    Play("redo");
    expectStandOffs();
    Play("save kept.orvane\nopen kept.orvane\ndrag 150,230 150,330\ndrag 150,330 150,230\nselect none");
    expectStandOffs();
    Play("select 150,230\nanswer Right=-30 Top=0\nmenu \"Repel Options\"\nselect none");
    EXPECT_EQ(InkIn(100, 200, 170, 260), 0);
    EXPECT_GT(InkIn(170, 200, 200, 260), 30);
}

TEST_F(WrapTest, RemoveWrapReleasesObstacleOrText) {
    Play("rectangle 90,150 200,250\nmenu \"Wrap > Repel\"");
    const std::vector<std::string> wrapped = LinesOf(text);
    for (const char* place : {"150,200", "300,300"}) {
        Play(std::string("select ") + place + "\nmenu \"Remove Wrap\"");
        EXPECT_EQ(LinesOf(text), plain) << place;
        EXPECT_EQ(host->GetRepelLink(), kNoLink);
        Play("undo");
        EXPECT_EQ(LinesOf(text), wrapped) << place;
    }
    // The text then ignores obstacles, until it is told to be repelled.
    Play("redo\nselect 150,200\nmenu \"Wrap > Repel\"");
    EXPECT_EQ(LinesOf(text), plain);
    Play("select 300,300\nmenu \"Wrap > Repel\"");
    EXPECT_EQ(LinesOf(text), wrapped);

    Play("rectangle 400,10 420,30\nrectangle 430,10 450,30\nselect 410,20 440,20\nmenu \"Object > Group\"");
    EXPECT_EQ(FailureOf("menu \"Remove Wrap\""), "Text > Wrap > Remove Wrap is dimmed.");
    Play("menu \"Wrap > Repel\"\nmenu \"Remove Wrap\"");
}

TEST_F(WrapTest, ATextInsideAShapeFollowsIt) {
    const auto expectWithin = [&](int left, int top, int size) {
        Play("menu \"Hide Text Flow Bars\"\nselect none");
        const int corner = size / 7; // lies outside of the circle
        for (const int x : {left, left + size - corner})
            for (const int y : {top, top + size - corner}) EXPECT_EQ(InkIn(x, y, x + corner, y + corner), 0);
        EXPECT_EQ(InkIn(0, 0, 612, 792), InkIn(left, top, left + size, top + size));
        EXPECT_GT(InkIn(left, top + size / 3, left + corner, top + size / 2), 20);
        Play("menu \"Show Text Flow Bars\"");
    };
    Play("oval 200,450 410,660");
    const auto before = MakeReport().pages;
    Play("select all\nmenu \"Inside Shape\"");
    EXPECT_EQ(Objects().back(), text);
    expectWithin(200, 450, 210);
    const auto inside = MakeReport().pages;
    Play("undo");
    EXPECT_EQ(MakeReport().pages, before);
    Play("redo\ndrag 300,550 200,450");
    EXPECT_EQ(BoundsOf(Objects().front()), (SceneBounds{100, 350, 310, 560}));
    Play("undo\nselect none");
    host->AddToSelection(Objects().front());
    Play("drag 410,660 480,730");
    expectWithin(200, 450, 280);
    Play("undo");
    EXPECT_EQ(MakeReport().pages, inside);
    host->AddToSelection(Objects().front());
    Play("key delete");
    EXPECT_GT(InkIn(200, 450, 230, 480), 20);
    Play("undo\nsave inside.orvane\nopen inside.orvane");
    EXPECT_EQ(MakeReport().pages, inside);
    Play("select all\nmenu Duplicate\ndrag 300,550 290,140\nselect 300,550\nmenu \"Remove Wrap\"\nselect "
         "none");
    EXPECT_GT(InkIn(200, 450, 230, 480), 20);
    EXPECT_EQ(InkIn(200, 50, 230, 80), 0);
}

TEST_F(WrapTest, ALockedShapeKeepsItsPlaceAndItsText) {
    Play("layer new Shapes\noval 200,450 410,660\nselect all\nmenu \"Inside Shape\"\nselect none");
    const char* const locks[][2] = {{"select 300,640\nmenu Lock\nselect none", "select 300,640\nmenu Unlock"},
                                    {"layer Shapes\nlayer lock\nlayer 1", "layer Shapes\nlayer unlock"}};
    for (const auto& [lock, unlock] : locks) {
        Play(lock);
        const auto before = MakeReport().pages;
        Play("select none\ndrag 300,550 330,560\nselect none");
        EXPECT_EQ(MakeReport().pages, before) << lock;
        Play(unlock);
    }
}

TEST_F(WrapTest, ATextWhoseShapeIsDeletedKeepsAwayFromObjects) {
    Play("oval 200,450 410,660\nselect all\nmenu \"Inside Shape\"\nselect none\n"
         "rectangle 260,500 350,560\nmenu \"Wrap > Repel\"\nselect none");
    const auto inside = MakeReport().pages;
    host->AddToSelection(Objects().front());
    Play("key delete\nselect none");
    EXPECT_EQ(InkIn(260, 500, 350, 560), 0);
    const std::vector<std::string> lines = LinesOf(text);
    Play("undo\nselect none");
    EXPECT_EQ(MakeReport().pages, inside);
    Play("redo\nselect none");
    EXPECT_EQ(LinesOf(text), lines);
}

TEST_F(WrapTest, ATextInsideAShapeKeepsAwayFromAWiderOutlineAtOnce) {
    Play("oval 200,450 410,660\nselect all\nmenu \"Inside Shape\"\nselect none");
    host->AddToSelection(Objects().front());
    Play("pen blue 20\nselect none");
    const auto lines = LinesOf(text);
    Play("undo\nredo");
    EXPECT_EQ(LinesOf(text), lines);
    Play("save wide.orvane\nopen wide.orvane");
    EXPECT_EQ(LinesOf(Objects().back()), lines);
}

TEST_F(WrapTest, AClickBesideTheLinesInAShapeIsForTheShape) {
    Play(
        "new 400,300\n text 20,20 \"The ferry to the island runs again from Monday. All winter the crew have "
        "scraped and painted.\"\n select none\n fill #ffe080\n oval 100,100 300,250\n select all\n"
        "menu \"Inside Shape\"");
    const ObjectRef bubble = Objects().at(0), words = Objects().at(1);
    const auto before = MakeReport();
    Play("select none\n click 200,235");
    EXPECT_EQ(Selected(), std::vector{bubble});
    Play("select none\n click 215,130");
    EXPECT_EQ(Selected(), std::vector{words});
    Play("drag 300,250 350,280"); // the text keeps to its shape
    EXPECT_EQ(MakeReport().pages, before.pages);
    EXPECT_EQ(MakeReport().undo, before.undo);
}

TEST_F(WrapTest, AClickOnWhatATextRunsRoundIsForThat) {
    Play("rectangle 90,150 200,250\nmenu \"Wrap > Repel\"\nselect none");
    const ObjectRef obstacle = Objects().back();
    host->SetObjectStackIndex(obstacle, 1);
    ASSERT_EQ(Objects().back(), text);
    Play("click 150,200");
    EXPECT_EQ(Selected(), std::vector{obstacle});
    for (const char* place : {"click 300,200", "click 150,120", "click 150,350"}) {
        Play(std::string("select none\n") + place);
        EXPECT_EQ(Selected(), std::vector{text}) << place;
    }
}

TEST_F(WrapTest, InsideShapeNeedsATextAndAnArea) {
    Play("line 10,10 50,50\nselect all");
    EXPECT_NE(FailureOf("menu \"Inside Shape\""), "");
    EXPECT_NE(FailureOf("menu \"Slant Margin\""), "");
    EXPECT_NE(FailureOf("menu \"Remove Wrap\""), "");
}

TEST_F(WrapTest, TheEdgeThatIsNotDraggedStays) {
    const struct {
        const char* drag;
        double left, right;
        int topStart, bottomStart;
    } cases[] = {
        {"100,100 160,100", 100, 460, 160, 100},
        {"400,100 340,90", 40, 400, 40, 100},
        {"400,400 460,400", 100, 460, 100, 160},
        {"100,400 70,400\ndrag 70,400 40,400", 40, 400, 100, 40},
    };
    for (const auto& each : cases) {
        Play(std::string("select 250,250\nmenu \"Slant Margin\"\ndrag ") + each.drag + "\nkey escape");
        EXPECT_EQ(BoundsOf(text), (SceneBounds{each.left, 100, each.right, 400})) << each.drag;
        EXPECT_EQ(LinesOf(text), plain);
        for (const auto& [start, y] : {std::pair(each.topStart, 100), std::pair(each.bottomStart, 378)}) {
            EXPECT_EQ(InkIn(0, y, start - 8, y + 12), 0) << each.drag;
            EXPECT_GT(InkIn(start - 8, y, start + 12, y + 12), 0) << each.drag;
        }
        const SceneBounds slanted = BoundsOf(text);
        Play("select 250,250\nmenu \"Remove Wrap\"");
        EXPECT_EQ(BoundsOf(text), (SceneBounds{100, 100, 400, 400})) << each.drag;
        Play("undo");
        EXPECT_EQ(BoundsOf(text), slanted);
        EXPECT_EQ(UndoText(), "Undo Slant Margin");
        Play("undo");
        EXPECT_EQ(BoundsOf(text), (SceneBounds{100, 100, 400, 400}));
    }
}

TEST_F(WrapTest, ADragThatIsGivenUpSlantsNothing) {
    Play("select 250,250\nmenu \"Slant Margin\"\ndown 100,100\nmove 160,100\nkey escape\nup");
    EXPECT_EQ(BoundsOf(text), (SceneBounds{100, 100, 400, 400}));
}

TEST_F(WrapTest, ATextThatWasNotSlantedAfterAllKeepsAwayFromObjectsAgain) {
    Play("tool TEXT\ndrag 100,500 400,510\ntype \"" + Words(60) + "\"\nkey escape\nselect none\n" +
         "rectangle 90,520 200,560\nmenu \"Wrap > Repel\"\nselect none");
    const auto repelled = MakeReport().pages;
    for (const char* end : {"key escape", "document new 300,300\ndocument 1"}) {
        Play(std::string("select 300,510\nmenu \"Slant Margin\"\n") + end + "\nselect none");
        EXPECT_EQ(MakeReport().pages, repelled) << end;
        Play("undo\nredo");
        EXPECT_EQ(MakeReport().pages, repelled) << end;
    }
}

TEST_F(WrapTest, ASlantedTextIsResized) {
    Play("select 250,250\nmenu \"Slant Margin\"\ndrag 400,400 460,400\nclick 20,20\nclick 20,40");
    Play("select 250,250\ndrag 460,250 280,250");
    EXPECT_NEAR(InfoOf(text).extension->firstRow / 65536.0, 150.5, 0.1);
    EXPECT_EQ(StoryFrom(text), Words(320));
    Play("undo");
    EXPECT_EQ(LinesOf(text), plain);
}

TEST_F(WrapTest, ATextLiesInTheShapeOfItsOwnFrame) {
    constexpr int16_t kDiamond = 4;
    host->SetTextFrameShape(text, kDiamond);
    WrapObjectParams params{0, 0, 0, text};
    host->CallTool(host->FindToolIndex(kToolCodeTextkit), nullptr, kMsgWrapObject, &params);
    EXPECT_EQ(InkIn(100, 100, 170, 170), 0);
    EXPECT_GT(InkIn(130, 230, 170, 270), 20);

    Play("select 250,250\ndrag 400,400 600,400\nselect none");
    EXPECT_EQ(InkIn(100, 100, 220, 170), 0);
    EXPECT_GT(InkIn(500, 230, 560, 270), 20);
    const std::vector<uint32_t> shown = ViewPixels(); // also the lines that go on below the diamond
    Play("save diamond.orvane\nopen " + Written("diamond.orvane"));
    EXPECT_EQ(ViewPixels(), shown);
}

} // namespace
