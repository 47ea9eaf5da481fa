#include "Core/API/Drawing.h"
#include "Core/API/SpellerSuite.h"
#include "Core/API/TextEvents.h"
#include "TOOLPROJ/pathtext/Testing/PathTextTest.h"

#include <cstring>

namespace {

struct PathTextEditing : PathTextTest {
    ObjectRef Type(const std::string& text) {
        TypeOn("line 100,100 400,100", "100,100", text);
        return Texts().back();
    }
};

TEST_F(PathTextEditing, KeysMoveSelectAndDelete) {
    const struct {
        const char *acts, *text;
    } cases[] = {
        {"key backspace", "one tw"},
        {"key home\nkey delete\nkey backspace", "ne two"},
        {"key left\nkey left\nkey tab", "one t wo"},
        {"key shift+left\nkey shift+left\ntype X", "one tX"},
        {"key shift+home\nkey right\ntype X", "one twoX"},
        {"key control+a\ntype X", "X"},
        {"double 108,95\ntype X", "X two"},
        {"double 108,95\ndown 108,95\nup\ntype X", "X"},
        {"drag 101,95 120,95\nkey control+x\nkey end\nkey control+v", " twoone"},
        {"click 101,95\nhold shift\nclick 120,95\nrelease shift\nkey delete", " two"},
        {"key control+a\nkey control+c\nkey end\nkey control+v", "one twoone two"},
        {"compose k ka kan\ntype !", "one twokan!"},
        {"key shift+left\ncompose a ab", "one twab"},
    };
    for (const auto& [acts, expected] : cases) {
        Play("new");
        const ObjectRef text = Type("one two");
        Play(std::string(acts) + "\nkey escape");
        EXPECT_EQ(TextOf(text), expected) << acts;
    }
}

TEST_F(PathTextEditing, EveryStepIsUndoneAndRedone) {
    Play("line 100,100 400,100\ntool \"Path Text\"");
    for (const char* act :
         {"click 100,100", "type a", "type b", "key shift+left\nfill red", "key backspace", "compose x xy",
          "key escape", "double 103,95", "key control+a\nkey delete", "key escape"})
        PlayUndoably(act);
    EXPECT_TRUE(Texts().empty()) << "an empty text goes";
    Play("undo\nundo\nkey end\ntype z\nkey escape");
    EXPECT_EQ(TextOf(Texts().at(0)), "axyz");
}

TEST_F(PathTextEditing, TextsAreEditedWithinTheirGroup) {
    TypeOn("oval 100,100 200,200", "115,115", "two");
    Play("key escape\ntool ARRW\nselect all\nmenu Group\nselect none\ntool \"Path Text\"");
    const ObjectRef group = Objects().at(0), text = host->GetMember(group, 1);
    const std::string click = "click" + OnCharacter(text, 1);
    for (const std::string& act : {click, std::string("key home\ntype X"), std::string("key escape")})
        PlayUndoably(act);
    EXPECT_EQ(TextOf(text), "Xtwo");
    Play(click + "\nkey control+a\nkey delete\nkey escape");
    EXPECT_EQ(host->CountMembers(group), 1) << "an empty text goes";
    Play("undo\nundo\nkey escape");
    EXPECT_EQ(TextOf(host->GetMember(group, 1)), "Xtwo");
}

// As saving does, or a click elsewhere.
TEST_F(PathTextEditing, LeavingATextBetweenUndoneStepsLosesNone) {
    const ObjectRef text = Type("one");
    Play("key left\ntype X\nkey escape\nselect none");
    const std::string leave = "\ntool ARRW\nselect none\n";
    for (int i = 0; i < 3 && TextOf(text) != "one"; ++i) Play("undo" + leave);
    EXPECT_EQ(TextOf(text), "one");
    Play("redo" + leave);
    EXPECT_EQ(TextOf(text), "onXe");
}

TEST_F(PathTextEditing, TypingOnAFullPathEndsThereAndKeepsTheLetters) {
    Play("line 100,100 130,100\ntool \"Path Text\"\nclick 100,100");
    EXPECT_THAT(FailureOf("type \"one two three\""), testing::HasSubstr("no room"));
    const std::string typed = ChainOf(Texts().at(0));
    EXPECT_THAT(typed, testing::HasSubstr("|"));
    EXPECT_TRUE(std::string("one two three").starts_with(typed.substr(0, typed.find('|'))));
}

TEST_F(PathTextEditing, CaretAndSelectionLeaveNoTrace) {
    TypeOn("oval 100,100 300,300", "130,129", "round the bend");
    Play("key escape\nselect none");
    const std::vector<uint32_t> before = ViewPixels();
    Play("click 130,129");
    std::set<std::vector<uint32_t>> blinks;
    for (int i = 0; i < 3; ++i) {
        Play("rest 550");
        blinks.insert(ViewPixels());
    }
    EXPECT_EQ(blinks.size(), 2u);
    EXPECT_TRUE(blinks.contains(before));
    Play("key right\nrest 550\ntype x\nrest 550\nkey backspace\nkey shift+end");
    EXPECT_NE(ViewPixels(), before);
    Play("fill red\nundo\nkey shift+left\nkey right\nrest 550\nkey escape\nselect none");
    EXPECT_TRUE(ViewPixels() == before);
}

TEST_F(PathTextEditing, TheViewFollowsTheCaret) {
    Play("size document 250,250");
    Type("a text that runs out of the window on the right");
    const ZVFixedPoint& origin = hostGlobals->currentView->settings->origin;
    EXPECT_GT(Points(origin.h), 50);
    Play("rest 550");
    const std::vector<uint32_t> shown = ViewPixels();
    host->RefreshDocumentDisplay();
    EXPECT_TRUE(ViewPixels() == shown) << "nothing stale stays behind";
}

TEST_F(PathTextEditing, AShiftClickWithinASelectedChainChangesNothing) {
    Play("line 100,200 140,200\nline 100,300 400,300\nline 100,100 160,100");
    const ObjectRef first = Bind("xxxxxxxxxxoooooo and the rest");
    Play("select none\nclick" + OnMark(first) + "\nclick 100,200\nkey escape");
    Play("click" + OnMark(Texts().at(1)) + "\nclick 100,300\nkey control+a");
    Play("hold shift\nclick 115,195\nrelease shift\ntype Z");
    EXPECT_EQ(ChainOf(first), "Z|||");
}

struct PathTextOnTwoPages : PathTextEditing {
    ObjectRef first, second;

    PathTextOnTwoPages() {
        Play("line 100,100 160,100");
        first = Bind("xxxxxxxxxxoooooo");
        Play("page new\nline 100,200 400,200");
        second = Bind("end");
        CurveFlow().ContinueCurveFlow(first, second);
        Play("tool \"Path Text\"\nclick 101,195\nkey home");
    }

    static int Page() {
        const PageSuite& pages = *hostGlobals->hostServices->pages;
        return pages.GetCurrentPage() == pages.GetNthPage(1) ? 1 : 2;
    }
};

TEST_F(PathTextOnTwoPages, TheViewGoesWithTheCaret) {
    ASSERT_EQ(ChainOf(first), "xxxxxxxxxx|oooooo end|");
    Play("key left");
    EXPECT_EQ(Page(), 1);
    PlayUndoably("type Z");
    EXPECT_EQ(Page(), 2);
    EXPECT_EQ(ChainOf(first), "xxxxxxxxxx|Zoooooo end|");
    Play("key control+a\nfill red\ntype N\nundo\nundo\nundo\nundo\nundo\nredo\nredo\nredo\nredo\nredo");
    EXPECT_EQ(ChainOf(first), "N||");
    EXPECT_EQ(Page(), 1);
}

TEST_F(PathTextOnTwoPages, LockedTextsAreNotSelected) {
    Play("key escape\npage 1\ntool ARRW\nselect 102,95\nmenu Lock\npage 2");
    Play("tool \"Path Text\"\nclick 101,195\nkey home\nkey left\nkey control+a\ntype N");
    EXPECT_EQ(ChainOf(first), "xxxxxxxxxx|N|");
}

TEST_F(PathTextEditing, RedrawingOnlyWhatChangedLeavesNothingStale) {
    TypeOn("oval 100,100 300,300", "130,129", "once round the bend, and then on and on and on");
    for (const char* acts :
         {"key shift+left\nfill red", "key home\ntype W", "key shift+right\nkey shift+right\nkey delete",
          "key return", "undo", "key control+a\nkey delete"}) {
        Play(acts);
        const std::vector<uint32_t> seen = ViewPixels();
        host->RefreshDocumentDisplay();
        host->RefreshDocumentViews(1);
        EXPECT_TRUE(ViewPixels() == seen) << acts;
    }
}

TEST_F(PathTextEditing, StylesGoToTheSelectionOrToWhatIsTypedNext) {
    const ObjectRef text = Type("abc");
    ApplyTextStyleParams bold{{}, 1, {0, kFaceBold, 0, 0, {}}}, smaller{{}, 16, {0, 0, 0, -40, {}}};
    host->SendToolEvent(kMsgApplyTextStyle, &bold);
    TextSelectionStyleParams report{};
    hostGlobals->selectedTextFlags = 0;
    host->SendToolEvent(kMsgGetTextSelectionStyle, &report);
    EXPECT_EQ(report.style.face, kFaceBold);
    EXPECT_EQ(hostGlobals->selectedTextFlags, kFaceBold);
    Play("type d\nkey shift+left\nkey shift+left");
    host->SendToolEvent(kMsgApplyTextStyle, &smaller);
    Play("pen blue 2\nkey control+c\nkey home\nkey control+v\nkey shift+right");
    EXPECT_EQ(TextOf(text), "cdabcd");
    EXPECT_EQ(StyleAt(text, 0).face, 0);
    EXPECT_EQ(StyleAt(text, 1).face, kFaceBold);
    EXPECT_EQ(StyleAt(text, 1).size, 1);
    EXPECT_EQ(host->GetLineStyleKind(StyleAt(text, 1).frameLineStyle), 1u);
    EXPECT_EQ(StyleAt(text, 2).size, 12);
    report = {};
    Play("key control+a");
    host->SendToolEvent(kMsgGetTextSelectionStyle, &report);
    EXPECT_EQ(report.characterMask & (kCharFont | kCharSize), kCharFont);
}

TEST_F(PathTextEditing, LettersOfOtherAlphabetsStayWhatTheyAreInAnotherFont) {
    const std::string letters = "Łódź, МОСКВА";
    const ObjectRef text = Type(letters);
    for (const char* acts : {"key shift+home\nmenu \"Font > Times New Roman\"",
                             "key escape\ntool ARRW\nmenu \"Font > Courier New\""}) {
        const int16_t before = StyleAt(text, 0).font;
        Play(acts);
        EXPECT_NE(StyleAt(text, 0).font, before) << acts;
        EXPECT_EQ(MakeReport().pages[0].objects.back().text, letters) << acts;
    }
    // Those that take the place of others need not.
    Play("tool \"Path Text\"\ndouble 110,96\nkey control+a\ntype Привет\nkey control+a\ntype \"né à\"");
    EXPECT_EQ(MakeReport().pages[0].objects.back().text, "né à");
}

TEST_F(PathTextEditing, TypingBesideASignOfAnotherFontGoesOnInThatOfTheText) {
    const ObjectRef text = Type("5 ₽");
    Play("key control+a\nmenu \"Font > Times New Roman\"\nkey end\ntype s");
    EXPECT_NE(StyleAt(text, 2).font, StyleAt(text, 0).font);
    EXPECT_EQ(StyleAt(text, 3).font, StyleAt(text, 0).font);
    Play("key control+a\ntype ₽5\nkey home\ntype s");
    EXPECT_NE(StyleAt(text, 1).font, StyleAt(text, 2).font);
    EXPECT_EQ(StyleAt(text, 0).font, StyleAt(text, 2).font);
}

TEST_F(PathTextEditing, CompositionMayCutIntoDoubleByteCharacters) {
    const ObjectRef text = Type("ab");
    hostGlobals->doubleByteSystem = 1;
    Play("key control+a\nmenu \"Font > IPAGothic\"\nkey end");
    const auto update = [](const char* string, InputRange old, InputRange with) {
        int32_t list[] = {2, old.start, old.end, 0, with.start, with.end, 0}, clause[] = {1, 0, 2, 2};
        CompositionParams params{reinterpret_cast<InputRangeList*>(list), string,
                                 reinterpret_cast<InputRangeList*>(clause), 1, 2};
        host->SendToolEvent(kMsgCompositionUpdate, &params);
    };
    update("\x82\xa0\x82\xa2", {0, 0, 0}, {0, 4, 0});
    EXPECT_EQ(Record(text).numOfCharacters, 4);
    EXPECT_EQ(Record(text).Characters()[1].inputAttribute, 2);
    EXPECT_EQ(Record(text).Characters()[2].inputAttribute, 0);
    update("\x82\xa4\x83", {1, 3, 0}, {1, 3, 0});
    EXPECT_EQ(TextOf(text), "a\x82\xa4\x83\xa2"
                            "b");
    update("\x82", {4, 4, 0}, {0, 1, 0});
    EXPECT_EQ(TextOf(text), "a\x82\xa4\x83\xa2\x82"
                            "b")
        << "a lone first byte overwrites nothing";
}

TEST_F(PathTextEditing, WordsAreMarkedAndCorrectedWhileTyping) {
    SpellerSuite speller{};
    speller.CheckTextRun = [](const char* word, int32_t, Block<MisspellingRun>* run, uint8_t) {
        (*run)->count = std::strchr(word, 'q') != nullptr;
        return 0;
    };
    speller.AutoCorrectWord = [](char* word, char* out) {
        std::memcpy(out, "the", 4);
        return int16_t(!std::strcmp(word, "teh"));
    };
    host->AddSuite(kToolCodeSpeller, SpellerSuite::kName, 1, &speller, sizeof speller);
    const ObjectRef text = Type("teh qq ok");
    const auto marks = [&] {
        std::string marked = TextOf(text);
        for (size_t i = 0; i < marked.size(); ++i)
            if (StyleAt(text, int(i)).flags & kTextMisspelled) marked[i] = '~';
        return marked;
    };
    EXPECT_EQ(marks(), "the ~~ ok");
    char word[256];
    int32_t start = 0;
    EXPECT_EQ(CurveFlow().GetCurveTextWord(text, word, &start, {95, 124}), 2);
    EXPECT_EQ(start, 4);
    CurveFlow().SelectCurveText(text, 4, 2);
    CurveFlow().ReplaceCurveText({}, "fine", -1, 0);
    Play("type r");
    EXPECT_EQ(marks(), "the finer ok");
}

TEST_F(PathTextEditing, ACorrectionKeepsTheStylesBehindIt) {
    const ObjectRef text = Type("a bd word");
    Play("key shift+left\nfill red\nkey escape");
    ObjectTextParams params{text, {}, 0, {}, 0, 0};
    host->SendObjectMessage(text, kMsgObjectText, &params);
    params.newText = host->AllocateBlock(params.newLength = 10, kMovable);
    std::memcpy(params.newText, "a bad word", 10);
    host->SendObjectMessage(text, kMsgObjectText, &params);
    host->DisposeBlock(params.text);
    host->DisposeBlock(params.newText);
    EXPECT_EQ(TextOf(text), "a bad word");
    EXPECT_NE(StyleAt(text, 9).fill, StyleAt(text, 8).fill);
}

TEST_F(PathTextEditing, TheLongestTextRefusesMoreAndLosesNothing) {
    const ObjectRef text = OnLine("ab", 50);
    EXPECT_EQ(CurveFlow().ReplaceCurveText(text, std::string(32767, 'x').c_str(), 0, 1), kOutOfMemory);
    EXPECT_EQ(ChainOf(text), "ab");
    for (int i = 0; i < 2; ++i)
        EXPECT_EQ(CurveFlow().ReplaceCurveText(text, std::string(32000, 'x').c_str(), 0, 0), 0);
    EXPECT_EQ(ChainOf(text).size(), 64003u) << "what the overflow object can't take stays";
}

} // namespace
