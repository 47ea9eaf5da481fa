// Type for the texts of other modules.
#include "Core/API/CurveText.h"
#include "Core/API/Dimensions.h"
#include "TOOLPROJ/typesheet/Testing/TypeTest.h"

#include <gmock/gmock.h>

#include <algorithm>

namespace {
struct Targets : TypeTest {
    Targets() : TypeTest({"typesheet", "pathtext", "measure", "hotlinks", "textkit"}) {
        Play("menu \"Text > Type\"\nmenu \"Show Text Ruler\"\nsize document 930,600\nfill none");
    }

    void TypeOnPath() { Play("line 100,300 400,300\ntool \"Path Text\"\nclick 100,300\ntype \"one two\""); }
    // The type style "Loud", with nothing selected afterwards.
    void MakeStyle() {
        Write("sample");
        Select(0, 6);
        Play("in Type Size=20; press Bold; press Apply; tab Styles; press 111\n"
             "answer Name=Loud; press Save\nin Type press Create; tab Character\nkey escape\nselect none");
    }

    template <class Record> static Record& Owned() {
        const std::vector<ObjectRef> objects = Objects();
        return *static_cast<Record*>(
            host->GetObjectData(*std::find_if(objects.rbegin(), objects.rend(), [](ObjectRef object) {
                return host->GetObjectKind(object) == kObjKindTool;
            })));
    }
    static TextStyle OnPath(int index) {
        CurveTextData& text = Owned<CurveTextData>();
        return text.Styles()[text.Characters()[index].styleIndex].style;
    }
};

TEST_F(Targets, SelectedLettersOnAPathChangeAndTheOthersStay) {
    TypeOnPath();
    Play("key shift+left\nkey shift+left\nkey shift+left\nin Type Size=20; press Italic; press Apply");
    EXPECT_EQ(OnPath(4).size, 20);
    EXPECT_EQ(OnPath(4).face, kFaceItalic);
    EXPECT_EQ(OnPath(0).size, 12);

    Play("key escape\ntool ARRW");
    EXPECT_EQ(Shown(201), "");
    Play("in Type press Bold; press Apply");
    EXPECT_EQ(OnPath(0).face, kFaceBold);
    EXPECT_EQ(OnPath(4).face, kFaceBold | kFaceItalic);
    EXPECT_EQ(OnPath(4).size, 20);
    Play("undo");
    EXPECT_EQ(OnPath(4).face, kFaceItalic);
}

TEST_F(Targets, ThePaletteFollowsTheCaretOnAPath) {
    TypeOnPath();
    Play("key shift+left\nin Type Size=20; press Apply\nkey left\nkey left");
    EXPECT_EQ(Shown(201), "12");
}

// Each act comes from outside the palette and the bar.
TEST_F(Targets, ThePaletteAndTheBarFollowWhatOthersDoOnAPath) {
    TypeOnPath();
    Play("key control+a\nmenu \"Text > Style > Bold\"");
    EXPECT_TRUE(IsPressed(1120));
    Play("in document press 1120");
    EXPECT_EQ(OnPath(0).face, 0);
    Play("undo");
    EXPECT_TRUE(IsPressed(1120));
    Play("menu \"Text > Size > Larger\"");
    EXPECT_EQ(Shown(201), "13");
    Play("key right\nmenu \"Text > Style > Italic\""); // for what is typed next
    EXPECT_TRUE(IsPressed(1121));

    Play("key escape\ntool ARRW\nin Type Size=18; press Apply\nundo");
    EXPECT_EQ(Shown(201), "13");
    Play("redo");
    EXPECT_EQ(Shown(201), "18");
}

TEST_F(Targets, WhatIsEnteredStaysThroughOtherChanges) {
    Play("fill #204080\noval 100,100 200,200\nin Type Size=30\nfill red\nkey right\n"
         "in Type press Apply\ntext 300,300 One");
    EXPECT_EQ(StyleAt(0, 1).size, 30);
}

// Who writes along a path draws it first.
TEST_F(Targets, WhatIsChosenWhileAShapeIsSelectedIsForNewTexts) {
    MakeStyle();
    for (const auto& [acts, size, face] :
         {std::tuple("in Type Size=30; press Apply", 30, 0),
          {"in document 1118=18; key return", 18, 0},
          {"in Type Style=\"C  - Loud\"; press Apply", 20, int(kFaceBold)}}) {
        Play(std::string("tool ARRW\nselect none\noval 100,250 400,550\n") + acts +
             "\ntool \"Path Text\"\nclick 250,250\ntype badge\nkey escape");
        EXPECT_EQ(OnPath(0).size, size) << acts;
        EXPECT_EQ(OnPath(0).face, face) << acts;
    }
}

TEST_F(Targets, TheColourButtonsWorkForTextsOnPathsAndInGroups) {
    TypeOnPath();
    const AttributeRef before = OnPath(0).fill;
    const std::string press = "\nanswer 3\nin document press 1150";
    Play("key escape\ntool ARRW" + press);
    EXPECT_NE(OnPath(0).fill, before);
    Play("select none\ntext 100,100 One\ntext 100,150 Two\nselect 105,108 105,158\nmenu Group" + press);
    Play("select none\nrectangle 10,10 20,20");
    EXPECT_NE(FailureOf("in document press 1150"), "") << "a shape alone has no letters";
}

TEST_F(Targets, LettersOnAPathKeepTheirSizeWhenTheyReturnToTheBaseline) {
    TypeOnPath();
    Play("key escape\ntool ARRW\nin document press 1128");
    EXPECT_EQ(OnPath(0).baselineShift, -4 * kFixedOne);
    Play("in document press 1130");
    EXPECT_EQ(OnPath(0).baselineShift, 0);
    EXPECT_EQ(OnPath(0).size, 12);
}

TEST_F(Targets, AStyleAndAnAlignmentOnAPathAreOneChangeEachAndAreSaved) {
    MakeStyle();
    TypeOnPath();
    Play("key escape\ntool ARRW\nin Type Size=9; press Bold; press Apply\nin Type Style=\"C  - Loud\"; press "
         "Apply");
    EXPECT_EQ(OnPath(0).size, 20);
    EXPECT_EQ(OnPath(0).face, kFaceBold);
    Play("in document press 1115");
    EXPECT_EQ(SendDlgItemMessageA(GetWindow(GetDlgItem(host->GetDocumentWindow(), 8), GW_CHILD), 2304,
                                  TB_ISBUTTONCHECKED, 1115, 0),
              1);
    Play("undo\nundo");
    EXPECT_EQ(OnPath(0).size, 9);
    Play("redo\nsave " + Written("a.orvane") + "\nopen " + Written("a.orvane"));
    EXPECT_EQ(OnPath(0).size, 20);
}

TEST_F(Targets, FineKerningReachesTheLetterBeforeTheCaretOnAPath) {
    TypeOnPath();
    Play("key left\nmenu \"Loosen Fine Kerning\"");
    EXPECT_EQ(OnPath(5).kerning, kFixedOne / 4);
    EXPECT_EQ(OnPath(4).kerning, 0);
}

TEST_F(Targets, FineKerningReachesBothBytesOfTheLetterBeforeTheCaret) {
    Play("text 100,100 \"日本語\"\n tool TEXT\n click 102,106\n key control+home\n key right\n key right\n "
         "menu "
         "\"Tighten Fine Kerning\"");
    for (int32_t position = 0; position < 6; ++position)
        EXPECT_EQ(StyleAt(position).kerning, position == 2 || position == 3 ? -kFixedOne / 4 : 0) << position;
}

TEST_F(Targets, FineKerningReachesAllLettersOfSelectedTexts) {
    Play("text 100,100 \"one two\"");
    PlayUndoably("menu \"Tighten Fine Kerning\"");
    Play("menu \"Tighten Fine Kerning\"");
    EXPECT_EQ(StyleAt(6).kerning, -kFixedOne / 2);
    EXPECT_THAT(FailureOf("select none\nmenu \"Tighten Fine Kerning\""), testing::HasSubstr("dimmed"));
}

TEST_F(Targets, HandlesOfAGroupFollowItsTexts) {
    Play("text 60,60 Short\ntext 60,100 \"a longer text\"\nselect 65,66 65,106\nmenu Group");
    ViewPixels(); // draws it
    Play("menu \"Loosen Fine Kerning\"");
    const std::vector<uint32_t> shown = ViewPixels();
    InvalidateRect(GetDlgItem(host->GetDocumentWindow(), 1), nullptr, false);
    EXPECT_TRUE(ViewPixels() == shown);
}

TEST_F(Targets, ADimensionTakesAStyleAndSingleAttributes) {
    MakeStyle();
    Play("tool \"Dimensioning: Horizontal\"\nclick 100,400\nclick 300,400\nclick 200,360\ntool ARRW");
    const auto shown = [] { return Owned<DimObjectRecord>().textStyle; };
    const int16_t size = shown().size;
    EXPECT_EQ(Shown(201), std::to_string(size));
    Play("in Type Style=\"C  - Loud\"; press Apply\nin Type press Italic; press Apply\nin document press "
         "1130");
    EXPECT_EQ(shown().size, 20);
    EXPECT_EQ(shown().style, kFaceBold | kFaceItalic);
    Play("in document press 1115");
    EXPECT_EQ(shown().size, 20);
    EXPECT_EQ(shown().style, kFaceBold | kFaceItalic);
    Play("undo\nundo\nundo\nundo");
    EXPECT_EQ(shown().size, size);
    EXPECT_EQ(shown().style, 0);
}

TEST_F(Targets, ALinkOutlastsAttributesAndStyles) {
    MakeStyle();
    Play("text 100,400 \"see here\"\nlink http://example.org/");
    const TextStyle linked = StyleAt(0, 1);
    ASSERT_GT(linked.linkId, 0);
    for (const char* acts : {"Case=Upper", "press Plain", "Style=\"C  - Loud\""}) {
        PlayUndoably(std::string("in Type ") + acts + "; press Apply");
        EXPECT_EQ(StyleAt(0, 1).linkId, linked.linkId);
        EXPECT_EQ(StyleAt(0, 1).flags & kTextLinked, linked.flags & kTextLinked);
    }
    EXPECT_EQ(StyleAt(0, 1).size, 20);
}

// Two low frames and what fits in neither share a story, whose style is called Body.
struct Story : Targets {
    Story() {
        Play("tool \"Text Object\"\ndrag 100,100 260,160\ntool \"Text Object\"\ndrag 300,100 460,160\n"
             "tool \"Text Link\"\nclick 110,105\nclick 310,105\ntool TEXT\nclick 110,105\n"
             "in Type tab Styles; press \"Character styles\"\nanswer Name=Body; press Save\n"
             "in Type press Create; tab Character\n"
             "type \"one two three four five six seven eight nine ten eleven twelve thirteen fourteen "
             "fifteen sixteen\"\nkey escape\ntool ARRW\nselect all\nin Type Size=20; press Apply");
    }

    // Of all letters, also those that no frame has room for.
    static std::vector<TextStyle> StylesInUse() {
        std::vector<TextStyle> styles;
        for (ObjectRef frame = Objects().at(0); frame;) {
            TextObjectInfo info{};
            host->GetTextObjectInfo(frame, &info);
            for (int16_t i = 0; info.length > 0 && i < info.runs->styleCount; i++)
                if (info.styles[i].useCount) styles.push_back(info.styles[i]);
            frame = host->GetTextFlowRecord(info.extension)->next;
        }
        return styles;
    }
};

TEST_F(Story, AllItsLettersChangeOnceWhereverTheyMove) {
    ASSERT_EQ(StylesInUse().size(), 3u) << "some letters wait for room";
    for (const auto& [acts, size] : {std::pair{"menu \"Text > Size > Smaller\"", 19},
                                     {"menu \"Text > Size > Larger\"", 21},
                                     {"in Type Size=6; press Apply", 6},
                                     {"in Type Size=30; press Apply", 30}}) {
        PlayUndoably(acts);
        for (const TextStyle& style : StylesInUse()) EXPECT_EQ(style.size, size) << acts;
        Play("undo");
    }
    for (int steps = 1; steps <= 40; steps++) {
        Play("menu \"Tighten Fine Kerning\"");
        for (const TextStyle& style : StylesInUse()) ASSERT_EQ(style.kerning, -steps * kFixedOne / 4);
    }
}

TEST_F(Story, AllItsLettersFollowTheirStyle) {
    Play("in Type Style=\"C  - Body\"; press Apply");
    for (const int size : {30, 6, 20}) {
        PlayUndoably("in Type Size=" + std::to_string(size) +
                     "\nanswer Name=Body; press Save\nanswer press OK\n"
                     "in Type tab Styles; press Create; tab Character");
        for (const TextStyle& style : StylesInUse()) EXPECT_EQ(style.size, size);
    }
}

TEST_F(Story, SelectedLettersStaySelectedWhereTheirStyleMovesThem) {
    const auto selected = [] {
        const TextRecord& text = *hostGlobals->currentView->text;
        return std::string(text.characters + text.selectionStart, text.characters + text.selectionEnd);
    };
    const auto resizeStyle = [&](const std::string& size) {
        Play("in Type Size=" + size +
             "\nanswer Name=Body; press Save\nanswer press OK\n"
             "in Type tab Styles; press Create; tab Character");
    };
    Play("in Type Style=\"C  - Body\"; press Apply");
    resizeStyle("20");
    Play("key escape\ntool TEXT\nclick 310,105\nkey home\nkey shift+end");
    const ObjectRef frame = hostGlobals->currentView->editedObject;
    const std::string letters = selected();
    ASSERT_FALSE(letters.empty());
    resizeStyle("6");
    EXPECT_NE(hostGlobals->currentView->editedObject, frame);
    EXPECT_EQ(selected(), letters);
}

TEST_F(Story, LettersThatGrowOutOfTheirFrameTakeAnotherSizeNext) {
    Play("key escape\ntool TEXT\nclick 310,105\nmenu \"Select All\"");
    for (const int size : {30, 200, 9}) {
        Play("in Type Size=" + std::to_string(size) + "; press Apply");
        for (const TextStyle& style : StylesInUse()) EXPECT_THAT(style.size, testing::AnyOf(20, size));
    }
}

TEST_F(Story, AParagraphTakesItsStyleInAllFrames) {
    Play("tool TEXT\nclick 110,105\nkey control+home\ntype \"zero\\n\"\nkey escape\nselect none\n"
         "text 100,300 Sample\nin Type Size=30; press Apply; tab Styles; press \"Paragraph styles\"\n"
         "answer Name=Loud; press Save\nin Type press Create");
    for (const char* acts :
         {"tool TEXT\nclick 110,150", "tool TEXT\nclick 310,105", "tool ARRW\nselect 310,105"}) {
        Play("key escape\nselect none\n" + std::string(acts));
        PlayUndoably("in Type Style=\"C¶ - Loud\"; press Apply");
        std::vector<int> sizes;
        for (const TextStyle& style : StylesInUse()) sizes.push_back(style.size);
        EXPECT_THAT(sizes, testing::ElementsAre(20, 20, 30, 30, 30)) << acts;
        Play("undo");
    }
}

TEST_F(Targets, WhatIsTypedAfterUndoReplacesNothing) {
    Play("tool TEXT\nclick 100,100\ntype Sample\nin Type tab Styles; press \"Paragraph styles\"\n"
         "answer Name=Loud; press Save\nin Type press Create; tab Character; Size=20; press Apply");
    for (const char* act : {"in Type Style=\"C¶ - Loud\"; press Apply", "menu \"Tighten Fine Kerning\"",
                            "in document 1132=2; key return",
                            "in Type Style=\"C¶ - Loud\"; press Apply; Size=30\n"
                            "answer Name=Loud; press Save\nanswer press OK\n"
                            "in Type tab Styles; press Create; tab Character"}) {
        Play("key escape\nmenu \"Edit > Delete\"\ntool TEXT\nclick 100,100\ntype \"one two\"\n"
             "key left\nkey left\nkey left\n" +
             std::string(act) + "\nundo\ntype X");
        EXPECT_EQ(MakeReport().pages[0].objects[0].text, "one Xtwo") << act;
    }
}

TEST_F(Targets, UndoneKerningAtTheEndOfATextLeavesWhatWasTyped) {
    Play("tool TEXT\nclick 100,100\ntype one\nmenu \"Loosen Fine Kerning\"\nundo\ntype X");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "oneX");
}

TEST_F(Story, WhatIsTypedNextTakesTheSizeThatWasChosenAtTheCaret) {
    const auto sizeBefore = [] {
        TextRecord& text = *hostGlobals->currentView->text;
        TextStyle style;
        host->GetTextStyleAt(&text, text.selectionStart, &style);
        return style.size;
    };
    Play("tool TEXT\nclick 150,130");
    const ObjectRef frame = hostGlobals->currentView->editedObject;
    for (const auto& [acts, size] :
         {std::pair{"in Type Size=18; press Apply", 18}, {"in document 1118=9; key return", 9}}) {
        Play(acts + std::string("\ntype x"));
        EXPECT_EQ(sizeBefore(), size);
    }
    // Also where the frame before this one ends.
    Play("click 320,110\nkey control+home\nin Type Size=18; press Apply\ntype x");
    EXPECT_EQ(sizeBefore(), 18);
    EXPECT_NE(hostGlobals->currentView->editedObject, frame);
}

TEST_F(Targets, AllLettersOfLinkedPathsChangeOnceWhereverTheyMove) {
    Play("line 100,300 300,300\nline 100,400 360,400\n"
         "text 100,100 \"A long text that needs more room than the first short line can give to it, and goes "
         "on\"\n"
         "select 110,106 200,300\nmenu \"Bind Text\"\nselect none\n"
         "click 120,296\nclick 290,304\nclick 120,400\nkey escape");
    for (const auto& [acts, size] :
         {std::pair{"menu \"Text > Size > Larger\"", 13}, {"in Type Size=8; press Apply", 8}}) {
        Play("select 120,296 160,396\n" + std::string(acts));
        int texts = 0;
        for (const ObjectRef object : Objects()) {
            if (host->GetObjectKind(object) != kObjKindTool) continue;
            texts++;
            CurveTextData& text = *static_cast<CurveTextData*>(host->GetObjectData(object));
            for (int32_t i = 0; i < text.numOfCharacters; i++)
                EXPECT_EQ(text.Styles()[text.Characters()[i].styleIndex].style.size, size) << acts << i;
        }
        EXPECT_EQ(texts, 2);
        Play("undo");
    }
}

TEST_F(Targets, AWholeTextStaysSelectedWhileSizesAreTried) {
    Play("tool \"Text Object\"\ndrag 100,100 200,150\ntool TEXT\nclick 110,105\n"
         "type \"one two three four five six\"\nmenu \"Select All\"\nin Type Size=40; press Apply");
    ASSERT_LT(InfoOf(0).length, 27);
    Play("in Type Size=12; press Apply\nin Type Size=10; press Apply\nmenu \"Loosen Fine Kerning\"");
    ASSERT_EQ(InfoOf(0).length, 27);
    EXPECT_EQ(InfoOf(0).runs->runCount, 1);
    EXPECT_EQ(StyleAt(26).size, 10);
}

TEST_F(Targets, LargerTypeFlowsOnIntoTheNextFrame) {
    Play("tool \"Text Object\"\ndrag 100,100 200,140\ntool \"Text Object\"\ndrag 300,100 500,400\n"
         "tool \"Text Link\"\nclick 110,105\nclick 310,105\ntool TEXT\nclick 110,105\n"
         "type \"one two three four five six seven eight nine ten eleven twelve thirteen\"\nkey escape\n"
         "tool ARRW\nselect 110,105");
    ASSERT_GE(Objects().size(), 2u);
    const int32_t held = InfoOf(0).length;
    ASSERT_GT(InfoOf(1).length, 0);
    PlayUndoably("in Type Size=24; press Apply");
    EXPECT_LT(InfoOf(0).length, held);
    EXPECT_EQ(StyleAt(0).size, 24);
}
} // namespace
