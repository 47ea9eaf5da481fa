#include "Platform/Host/Document/Objects/Selection.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Report/Report.h"
#include "Platform/Windows/User.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/kits/texts/Testing/PathText.h"

#include <array>
#include <cstring>
#include <gmock/gmock.h>
#include <random>

namespace {
using testing::ElementsAre;
using testing::UnorderedElementsAre;

constexpr OwnerCode kFind = FourCC("fndt");

struct Find : SceneTest {
    Find() : SceneTest({"Find", "pathtext"}) { Play("menu Find"); }

    static void AddTexts(const std::vector<ReportedObject>& objects, std::string& texts) {
        for (const ReportedObject& object : objects) {
            if (object.text) texts += *object.text + '|';
            AddTexts(object.members, texts);
        }
    }
    static std::string Texts() {
        std::string texts;
        for (const ReportedPage& page : MakeReport().pages) AddTexts(page.objects, texts);
        return texts;
    }
    // The selection of the edited text after the button Find.
    std::string Next() {
        Play("in Find press Find");
        const TextRecord* text = hostGlobals->currentView->text;
        if (!text) return ShownAlerts().empty() ? "" : ShownAlerts().back().message;
        return std::to_string(text->selectionStart) + '-' + std::to_string(text->selectionEnd);
    }
    static void Restyle(ObjectRef object, int32_t start, int32_t end, uint8_t face) {
        TextStyle style{};
        style.face = face;
        host->InsertObject(object);
        host->SetTextSelection(start, end, nullptr);
        host->SetTextStyle(kApplyFace, &style, 0, nullptr);
        host->DrawActiveText();
    }
};

TEST_F(Find, GoesFromMatchToMatchAcrossPagesAndBeginsAnew) {
    Play("text 50,50 \"cat cats (Cat) cat5\"\n page new\n text 50,50 \"a cat\"\n select none\n page 1\n"
         "in Find Find=cat \"Whole Word\"=yes");
    EXPECT_EQ(Next(), "0-3");
    EXPECT_EQ(Next(), "10-13");
    EXPECT_EQ(Next(), "2-5");
    EXPECT_EQ(hostGlobals->currentView->editedObject, Objects().at(0));
    EXPECT_EQ(Next(), "Search complete");
    Play("in Find \"Match Case\"=yes Find=Cat");
    EXPECT_EQ(Next(), "10-13");
    Play("in Find Find=\"a cat\""); // on the other page, while the last match is still open
    EXPECT_EQ(Next(), "0-5");
    Play("key escape\nrectangle 10,10 20,20\nin Find Find=cats"); // selected, and without any text
    EXPECT_EQ(Next(), "4-8");
    Play("key escape\nrectangle 10,10 20,20\nin Find Find=\"a cat\"");
    host->ChangeObjectKind(Objects().back(), kObjKindText); // now an empty frame
    EXPECT_EQ(Next(), "0-5");
}

TEST_F(Find, AClickInTheTextThatItOpenedSetsTheCaretThere) {
    for (const char* group : {"", "menu \"Select All\"\nmenu Group\n"}) {
        Play("new\ntext 50,50 \"a cat\\nmoth\"\noval 50,80 70,100\n" + std::string(group) + "select none");
        Play("in Find Find=cat");
        EXPECT_EQ(Next(), "2-5");
        Play("click 51,71\ntype \"mam\"");
        EXPECT_EQ(Texts(), "a cat\nmammoth|");
    }
    Play("new\ntext 50,50 \"a cat\"\noval 40,40 60,70\nselect none\ntool Arrow\nin Find Find=cat");
    EXPECT_EQ(Next(), "2-5");
    Play("click 51,56"); // on what lies over it
    EXPECT_EQ(SelectedObjects().size(), 1u);
}

struct FindOnEachSystem : OnEachSystem, Find {};
INSTANTIATE_TEST_SUITE_P(Japanese, FindOnEachSystem, testing::Bool());

TEST_P(FindOnEachSystem, KnowsTheLettersOfAllAlphabets) {
    Play("text 50,50 \"Łódź £5, Москва\"\n select none\n in Find Find=£"); // with the same byte as Ł
    EXPECT_EQ(Next(), "5-6");
    EXPECT_EQ(Next(), "Search complete");
    Play("in Find Find=Москва \"Change To\"=Αθήνα");
    EXPECT_EQ(Next(), "9-15");
    Play("in Find press Change");
    EXPECT_EQ(Texts(), "Łódź £5, Αθήνα|");
    Play("line 100,100 500,100\n tool \"Path Text\"\n click 100,100\n type \"to Москва\"\n key escape\n"
         "tool ARRW\n select none\n in Find Find=Москва \"Change To\"=Αθήνα; press \"Change all\"");
    EXPECT_EQ(Texts(), "Łódź £5, Αθήνα|to Αθήνα|");
    // A Japanese font has Russian letters of two bytes.
    Play("new\n text 50,50 \"a жук^p\"\n menu \"Font > IPAGothic\"\n select none\n"
         "in Find Find=жук^^p \"Change To\"=Łódź; press \"Change all\"");
    EXPECT_EQ(Texts(), "a Łódź|");
}

// Arial has the first letter as Central European and the second as Western.
TEST_F(Find, FindsWordsWhoseLettersAreInSeveralCharacterSets) {
    Play("text 50,50 \"phố đã đèn\"\n select none\n in Find Find=\"phố đã đèn\"");
    EXPECT_EQ(Next(), "0-10");
    Play("in Find Find=đèn \"Change To\"=Việt; press \"Change all\"");
    EXPECT_EQ(Texts(), "phố đã Việt|");
}

TEST_F(Find, ChangedHeadingsKeepTheirFormat) {
    const auto firstAlignment = [] {
        TextObjectInfo info;
        host->GetTextObjectInfo(Objects().at(0), &info);
        return info.paragraphFormat ? info.paragraphs->formats[info.paragraphFormat - 1].justification
                                    : int16_t(kAlignLeft);
    };
    for (const std::string title : {"Title", "Tytuł"}) {
        Play("new\n text 50,50 \"Head\\nbody\"\n tool TEXT\n click 52,56\n menu \"Align > Center\"\n"
             "key escape\n tool ARRW\n select none\n in Find Find=Head^p \"Change To\"=" +
             title + "^p; press \"Change all\"");
        EXPECT_EQ(Texts(), title + "\nbody|");
        EXPECT_EQ(firstAlignment(), kAlignCenter) << title;
    }
}

TEST_F(Find, FindsJapaneseWordsOnAJapaneseSystem) {
    hostGlobals->doubleByteSystem = 1;
    Play("text 50,50 \"灯台と船\"\n select none\n in Find Find=船");
    EXPECT_EQ(Next(), "6-8");
}

TEST_F(Find, LeavesJapaneseLettersAloneWhoseSecondBytesAreRoman) {
    Play("text 50,50 \"アイウ ABC アA テキスト\"\n select none\n in Find Find=A \"Change To\"=x; press "
         "\"Change "
         "all\"; Find=e; press \"Change all\"; Find=本 \"Change To\"=語; press \"Change all\"");
    EXPECT_EQ(Texts(), "アイウ xBC アx テキスト|");
    Play("text 50,50 \"カメラ ニメラ\"\n select none\n in Find Find=カ \"Change To\"=犬; press \"Change "
         "all\"");
    EXPECT_EQ(Texts(), "アイウ xBC アx テキスト|犬メラ ニメラ|") << "their second bytes are J and j";
    Play("text 50,80 \"Łódź-ź ź\"\n select none\n in Find Find=ź \"Whole Word\"=yes");
    EXPECT_EQ(Next(), "5-6");
}

TEST_F(Find, ChangesWordsOfOtherAlphabetsOnPaths) {
    Play("line 100,100 500,100\n tool \"Path Text\"\n click 100,100\n type \"東京 cat 東京東京 cat\"\n "
         "key escape\n tool ARRW\n select none\n in Find Find=東京 \"Change To\"=テスト; press \"Change "
         "all\"; "
         "Find=cat \"Change To\"=犬; press \"Change all\"");
    EXPECT_EQ(Texts(), "テスト 犬 テストテスト 犬|");
    Play("in Find Find=犬 \"Change To\"=\"võ phố\"; press \"Change all\"");
    EXPECT_EQ(Texts(), "テスト võ phố テストテスト võ phố|") << "in two character sets";
}

TEST_F(Find, WhatTakesThePlaceOfASignHasTheFontOfItsNeighbours) {
    for (const auto& [sign, word, before, after] :
         {std::array{"₽", "руб.", "чай 5 ", "/кг"}, std::array{"₹", "Rs.", "", "5"}}) {
        const std::string old = std::string(before) + sign + after,
                          fresh = std::string(before) + word + after;
        Play("new\n menu \"Font > Liberation Sans\"\n text 50,50 \"" + old + "\"\n text 50,90 \"" + fresh +
             "\"\n line 50,150 300,150\n line 50,200 300,200\n tool \"Path Text\"\n click 50,150\n type \"" +
             old + "\"\n key escape\n click 50,200\n type \"" + fresh +
             "\"\n key escape\n tool ARRW\n select none\n in Find Find=" + sign + " \"Change To\"=" + word +
             "; press \"Change all\"");
        std::vector<double> widths;
        const ReportedPage page = MakeReport().pages[0];
        for (const ReportedObject& object : page.objects)
            if (object.text) widths.push_back(object.bounds[2] - object.bounds[0]);
        ASSERT_EQ(Texts(), fresh + '|' + fresh + '|' + fresh + '|' + fresh + '|');
        EXPECT_EQ(widths[0], widths[1]) << old;
        EXPECT_EQ(widths[2], widths[3]) << old << " on a path";
    }
}

TEST_F(Find, WhatTakesThePlaceOfASignFollowsItsTypeStyle) {
    Play("text 50,50 \"5 ₽\"");
    TextStyle style{};
    style.typeStyle = host->NewStyle();
    style.typeStyleMask = kCharFont | kCharSize;
    host->InsertObject(Objects()[0]);
    host->SetTextSelection(0, 3, nullptr);
    host->SetTextStyle(kCharTypeStyle, &style, 0, nullptr);
    host->DrawActiveText();
    Play("select none\n in Find Find=₽ \"Change To\"=RUB; press \"Change all\"");
    ASSERT_EQ(Texts(), "5 RUB|");
    host->InsertObject(Objects()[0]);
    host->GetTextStyleAt(hostGlobals->currentView->text, 3, &style);
    EXPECT_EQ(style.typeStyleMask, kCharFont | kCharSize);
}

TEST_F(Find, BackspaceTakesWholeJapaneseLettersOutOfItsField) {
    Play("text 50,50 東京\n select none\n in Find Find=東京都; key backspace");
    EXPECT_EQ(Next(), "0-4");
}

TEST_F(Find, GivesAFontToTheLettersThatItHas) {
    Play("text 50,50 \"Łódź abc\"\n select none\n in Find 1050=yes Find=\"Łódź abc\" 1079=IPAGothic; press "
         "\"Change all\"");
    EXPECT_EQ(Texts(), "Łódź abc|");
    Play("in Find Clear Find= 1076=IPAGothic");
    EXPECT_EQ(Next(), "1-3");
    EXPECT_EQ(Next(), "4-8");
}

TEST_F(Find, WholeWordsEndAtSignsAndNotAtLettersWithAccents) {
    Play("text 50,50 \"cat “cat” ‘cat’ a—cat–cat… cat’s «cat» cat™ écat caté cat5 до дочь до.\"\n select "
         "none\n"
         "in Find Find=cat \"Whole Word\"=yes \"Change To\"=ox; press \"Change all\"; Find=до \"Change "
         "To\"=от; "
         "press \"Change all\"");
    EXPECT_EQ(Texts(), "ox “ox” ‘ox’ a—ox–ox… ox’s «ox» ox™ écat caté cat5 от дочь от.|");
}

TEST_F(Find, ChangeGoesOnBehindWhatItPutInAndTakesCodesAsTheyAre) {
    Play("text 50,50 \"catcat\"\n in Find Find=cat \"Change To\"=^p");
    EXPECT_EQ(Next(), "0-3");
    Play("in Find press Change");
    EXPECT_EQ(Next(), "2-5");
    Play("in Find press Change");
    EXPECT_EQ(Texts(), "^p^p|");
    Play("undo");
    EXPECT_EQ(Texts(), "^pcat|");
}

TEST_F(Find, ChangeAllAgreesWithReplacingInAString) {
    std::mt19937 random(5);
    const auto someText = [&](size_t most) {
        std::string text(1 + random() % most, 0);
        for (char& c : text) c = "aab "[random() % 4];
        return text;
    };
    for (int round = 0; round < 20; ++round) {
        const std::string first = someText(40), second = someText(40), from = someText(3), to = someText(4);
        Play("new\n text 50,50 \"" + first + "\"\n page new\n text 50,50 \"" + second + "\"\n select none\n" +
             "in Find Find=\"" + from + "\" \"Change To\"=\"" + to + "\"; press \"Change all\"");
        std::string expected = first + '|' + second + '|';
        for (size_t at = 0; (at = expected.find(from, at)) != std::string::npos; at += to.size())
            expected.replace(at, from.size(), to);
        EXPECT_EQ(Texts(), expected) << from << " to " << to;
    }
}

TEST_F(Find, ChangeAllKnowsCodesSkipsLockedTextsAndIsUndoneMatchByMatch) {
    Play("text 50,50 \"a,b,^p\"\n text 50,120 \"c,d\"\n menu Lock\n select none");
    const Report before = MakeReport();
    Play("in Find Find=\",\" \"Change To\"=^p; press \"Change all\"");
    EXPECT_EQ(Texts(), "a\nb\n^p|c,d|");
    Play("in Find Find=^p^^p \"Change To\"=!; press \"Change all\"");
    EXPECT_EQ(Texts(), "a\nb!|c,d|");
    Play("undo\n undo");
    EXPECT_EQ(Texts(), "a\nb,^p|c,d|");
    Play("undo");
    EXPECT_EQ(MakeReport().pages, before.pages);
}

TEST_F(Find, AnEmptyReplacementTakesAwayWhatWasFound) {
    Play("text 50,50 \"a cat, a cat and a cat\"\n fill none\n line 100,100 500,100\n tool \"Path Text\"\n "
         "click 100,100\n"
         "type \"a cat here\"\n key escape\n tool ARRW\n select none\n in Find Find=\" cat\"");
    EXPECT_NE(FailureOf("in Find press \"Change all\""), ""); // nobody has seen yet what would go
    Play("in Find Find; Change");
    EXPECT_EQ(Texts(), "a, a cat and a cat|a cat here|");
    Play("in Find Find; press \"Change all\"");
    EXPECT_EQ(Texts(), "a, a and a|a here|");
    Play("undo\n in Find Find; Change");
    EXPECT_EQ(Texts(), "a, a and a|a here|");
}

TEST_F(Find, ChangesNothingOnALockedLayer) {
    Play("text 50,50 \"a cat\"\n line 100,100 500,100\n tool \"Path Text\"\n click 100,100\n type \"the "
         "cat\"\n"
         "key escape\n tool ARRW\n select none\n layer lock\n layer new Upper\n text 50,150 \"my cat\"\n"
         "select none\n in Find Find=cat \"Change To\"=dog; press \"Change all\"");
    EXPECT_EQ(Texts(), "a cat|the cat|my dog|");
}

TEST_F(Find, ChangeAllComesBackToItsPage) {
    Play("text 50,50 \"one cat\"\n page new\n page new\n text 50,50 \"a cat\"\n select none\n page 2\n"
         "in Find Find=cat \"Change To\"=dog; press \"Change all\"\n text 50,50 \"of page two\"");
    EXPECT_EQ(Texts(), "one dog|of page two|a dog|");
}

TEST_F(Find, AChangedFirstWordKeepsItsParagraphsFormat) {
    Play("text 50,50 \"one\\ncat two\\nthree\"\n select none");
    host->InsertObject(Objects()[0]);
    host->SetTextSelection(5, 5, nullptr);
    ParagraphFormat centred{};
    centred.justification = kAlignCenter;
    host->ApplyParagraphFormat(hostGlobals->currentView->text, kParaJustification, &centred);
    host->DrawActiveText();
    Play("in Find Find=cat \"Change To\"=tiger; press \"Change all\"");
    TextObjectInfo info;
    host->GetTextObjectInfo(Objects()[0], &info);
    for (const auto& [position, alignment] :
         {std::pair{0, kAlignLeft}, {4, kAlignCenter}, {15, kAlignLeft}}) {
        const ParagraphFormat* const format = host->FindParagraphFormat(&info, position);
        EXPECT_EQ(format ? format->justification : kAlignLeft, alignment) << position;
    }
}

TEST_F(Find, FindsAndChangesByAttributes) {
    Play("text 50,50 \"ab ab ab\"\n text 50,90 \"cd\"\n select none");
    Restyle(Objects()[0], 3, 5, kFaceBold);
    Restyle(Objects()[0], 6, 8, kFaceBold | kFaceItalic);
    Restyle(Objects()[1], 0, 2, kFaceBold);
    Play("in Find 1050=yes 1081=yes");
    EXPECT_EQ(Next(), "3-5");
    EXPECT_EQ(Next(), "0-2");
    EXPECT_EQ(Next(), "Search complete");
    Play("in Find Find=ab \"Change To\"=x 1080=24 1092=yes; press \"Change all\"");
    EXPECT_EQ(Texts(), "ab x ab|cd|");
    Play("in Find Clear Find= \"Change To\"= 1077=24");
    EXPECT_EQ(Next(), "3-4");
    TextStyle style;
    host->GetTextStyleAt(hostGlobals->currentView->text, 4, &style);
    EXPECT_EQ(style.face, kFaceShadow);
}

TEST_F(Find, FindsAndChangesTextOnAPath) {
    Play("line 100,100 500,100\n tool \"Path Text\"\n click 100,100\n type \"cat and cat and cat\"\n key "
         "escape\n"
         "tool ARRW\n select none\n in Find Find=cat \"Change To\"=cats; press Find; press Find; press "
         "Change");
    EXPECT_EQ(PathText(), "cat and cats and cat");
    Play("in Find press \"Match Case\"; Find=and \"Change To\"=x; press \"Change all\"");
    EXPECT_EQ(PathText(), "cat x cats x cat");
    Play("key escape\nselect none\nin Find Find=x \"Change To\"=xx; press \"Change all\"\nundo");
    EXPECT_EQ(PathText(), "cat xx cats x cat") << "each change is one step";
}

TEST_F(Find, ChangeLeavesTheTextAloneWhereTheUserHasSetTheCaret) {
    for (const char* make : {"text 50,100 \"the cat sat\"",
                             "line 50,100 500,100\ntool \"Path Text\"\nclick 50,100\ntype \"the cat sat\""}) {
        Play("new\n" + std::string(make) +
             "\nkey escape\ntool ARRW\nselect none\n"
             "in Find Find=at \"Change To\"=ongwriters; press Find\nkey right\nkey left\nin Find Change");
        EXPECT_EQ(Texts(), "the cat sat|") << make;
    }
    Play("in Find press Find; Change"); // the search goes on behind what it had shown
    EXPECT_EQ(Texts(), "the cat songwriters|");
}

TEST_F(Find, GoesOnToATextThatCanBeEdited) {
    Play("text 50,50 \"a cat and a cat\"\nmenu Lock\nselect none\npage new\ntext 50,90 \"my cat\"\n"
         "select none\npage 1\nin Find Find=cat \"Change To\"=dog");
    EXPECT_EQ(Next(), "3-6");
    Play("in Find Change");
    EXPECT_EQ(Texts(), "a cat and a cat|my dog|");
}

TEST_F(Find, SizesKeepTheirFractions) {
    Play(
        "text 50,50 \"ab ab\"\nselect none\nin Find 1050=yes Find=ab \"Change To\"=cd 1080=10.5; press Find; "
        "Change\nkey escape\nselect none\nin Find Clear Find= \"Change To\"= 1077=10");
    EXPECT_EQ(Next(), "Search complete");
    Play("in Find 1077=10.5");
    EXPECT_EQ(Next(), "0-2");
    Play("document new\ndocument 1"); // which shows the settings of the document anew
    char size[20];
    host->GetDialogItemText(host->FindPaletteWindow(kFind, 0), 1077, size, sizeof size);
    EXPECT_STREQ(size, "10.5");
}

// Steps keep little more of a text than what they change, and rest on each other.
TEST_F(Find, ChangesMixedWithOthersAreUndoneAndRedoneToThePixel) {
    Play("text 50,50 \"a cat, the cat\"\n tool TEXT\n drag 50,100 200,120\n"
         "type \"cat and Łódź, МОСКВА\\nand the cat sat, and sat\"\n key escape\n tool ARRW\n select none");
    constexpr const char* kActs[] = {
        "in Find Find=cat \"Change To\"=horses; press \"Change all\"",
        "in Find Find=and \"Change To\"=МОСКВА; press \"Change all\"",
        "in Find Find=s \"Change To\"=cat; press \"Change all\"",
        "tool TEXT\n double 60,107\n fill red",
        "tool TEXT\n click 90,107\n key return\n type \"cat and\"",
        "tool TEXT\n double 60,57\n key control+c\n key end\n key control+v",
    };
    const auto look = [this] {
        Play("tool ARRW\n select none");
        return ViewPixels();
    };
    std::mt19937 random(5);
    std::vector<std::vector<uint32_t>> states{look()};
    for (int i = 0; i < 9; ++i) {
        Play(kActs[random() % std::size(kActs)]);
        states.push_back(look());
    }
    std::vector<std::vector<uint32_t>> undone{states.back()};
    size_t left = states.size() - 1;
    while (left > 0 && undone.size() < 300) {
        Play("undo");
        undone.push_back(look());
        while (left > 0 && states[left - 1] == undone.back()) --left;
    }
    EXPECT_EQ(left, 0u) << "a state didn't come back";
    for (size_t i = undone.size() - 1; i-- > 0;) {
        Play("redo");
        ASSERT_TRUE(look() == undone[i]) << i;
    }
}

struct FindObjects : Find {
    FindObjects() {
        Play("fill red\n rectangle 10,10 40,40\n select none\n oval 50,10 80,40\n select none\n"
             "fill blue\n rectangle 90,10 120,40\n text 130,10 word\n select none\n in Find tab Objects");
    }
};

TEST_F(FindObjects, SelectsWhatAnySetMatches) {
    EXPECT_EQ(FailureOf("in Find press Select"), "No attribute specified.");
    Play("answer click 10,34\n in Find press 1031; press Select");
    EXPECT_THAT(Selected(), ElementsAre(Objects()[0], Objects()[2]));
    Play("answer 4\n in Find press 1033; press Select");
    EXPECT_THAT(Selected(), ElementsAre(Objects()[0]));
    host->SetObjectName(Objects()[3], "title");
    Play("in Find 1050=yes Or \"Object name\"=yes 1039=title Select");
    EXPECT_THAT(Selected(), UnorderedElementsAre(Objects()[0], Objects()[3]));
    Play("in Find \"Object name\"=no \"Add to selection\"=yes Select");
    EXPECT_EQ(ShownAlerts().back().message, "No object with specified attribute(s) added to selection.");
    EXPECT_EQ(Selected().size(), 2u);
}

TEST_F(FindObjects, TakesTheSelectedObjectsAttributesAndKeepsThemWithTheDocument) {
    Play("select 65,25\n in Find 1059=yes 1059=no Type=no\n save found.orvane\n new\n"
         "fill green\n oval 5,5 9,9\n open " +
         Written("found.orvane") + "\n in Find Select");
    EXPECT_THAT(Selected(), ElementsAre(Objects()[0], Objects()[1]));
}

TEST_F(FindObjects, FindsWhatLacksAnOutlineOrAFillByItsOwnAttributes) {
    Play("in Find 1059=yes\n select 25,25 105,25\n pen none\n select 25,25\n in Find Select");
    EXPECT_THAT(Selected(), ElementsAre(Objects()[0]));
    Play("select 65,25\n fill none\n select none\n select 65,11\n in Find Select");
    EXPECT_THAT(Selected(), ElementsAre(Objects()[1]));
}

TEST_F(FindObjects, NextPageTurnsAndIsUndone) {
    Play("page new\n page 1\n select all\n in Find \"Next Page\"");
    EXPECT_TRUE(Objects().empty());
    EXPECT_TRUE(Selected().empty());
    Play("undo");
    EXPECT_EQ(Objects().size(), 4u);
}

TEST_F(FindObjects, DamagedRecordsAreMended) {
    for (const int32_t number : {2, 4}) {
        const DocResourceRef record = host->GetDocResource(kFind, number);
        std::memset(host->GetDocResourcePtr(record), 0x7f, size_t(host->GetDocResourceSize(record)));
    }
    *static_cast<uint32_t*>(host->GetDocResourcePtr(host->GetDocResource(kFind, 4))) = 0x02000000;
    DocumentDataParams swap{4, 0, {}, {}, 0, 0};
    application.Send(kFind, kMsgSwapDocumentData, &swap);
    Play("select all\n in Find 1050=yes; picture damaged.png; Select; tab Text; press Find");
    EXPECT_EQ(ShownAlerts().back().message, "Search complete");
}

TEST_F(Find, ItsFieldsShowTheirLettersAgain) {
    Play("in Find Find=łódź \"Change To\"=船; close\n menu Find");
    for (const auto& [item, set] : {std::pair{1020, EASTEUROPE_CHARSET}, {1021, SHIFTJIS_CHARSET}}) {
        const HWND field = host->GetDialogItemWindow(host->FindPaletteWindow(kFind, 0), item);
        LOGFONTA font{};
        GetObjectA(HGDIOBJ(uint32_t(SendMessageA(field, WM_GETFONT, 0, 0))), sizeof font, &font);
        EXPECT_EQ(font.lfCharSet, set);
    }
}

TEST_F(Find, ReopensAsItWasClosed) {
    Play("in Find 1050=yes; tab Objects");
    SendMessageA(host->FindPaletteWindow(kFind, 0), WM_CLOSE, 0, 0);
    application.Send(kFind, kMsgAppStarted, nullptr);
    EXPECT_FALSE(host->FindPaletteWindow(kFind, 0));
    Play("key control+shift+a\n in Find Or");
    RECT area;
    GetClientRect(host->FindPaletteWindow(kFind, 0), &area);
    EXPECT_EQ(area.bottom, 423);
}
} // namespace
