#include "Core/API/HostServices.h"
#include "Core/API/SpellerSuite.h"
#include "Platform/Host/Ground/Alerts/Alerts.h"
#include "Platform/Host/Ground/Tables.h"
#include "Platform/Host/Output/Report/Report.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/User.h"
#include "Platform/Windows/User/Person.h"
#include "Program/Scenes/Testing/SceneTest.h"
#include "TOOLPROJ/kits/texts/Testing/PathText.h"

#include <algorithm>
#include <filesystem>
#include <gmock/gmock.h>

namespace {
using testing::HasSubstr;
namespace fs = std::filesystem;

const SpellerSuite* Suite() {
    const void* table = nullptr;
    host->GetBasicSuite()->AcquireSuite(SpellerSuite::kName, SpellerSuite::kVersion, &table);
    return static_cast<const SpellerSuite*>(table);
}

// As "offset+length ".
std::string Misspellings(const std::string& text, bool checksFirst = true) {
    Block<MisspellingRun> run = host->AllocateBlock(sizeof(MisspellingRun), kMovableZeroed);
    if (hostGlobals->doubleByteSystem)
        Suite()->CheckTextRunDbcs(text.data(), int32_t(text.size()), &run);
    else
        Suite()->CheckTextRun(text.data(), int32_t(text.size()), &run, checksFirst);
    std::string found;
    for (int i = 0; i < run->count; ++i)
        found += std::to_string(run->entries[i].offset) + '+' + std::to_string(run->entries[i].length) + ' ';
    host->DisposeBlock(run);
    return found;
}

struct Speller : SceneTest {
    Speller() : SceneTest({"Speller", "pathtext"}) {}

    // Of the current page.
    static std::string Texts() {
        std::string texts;
        for (const ObjectRef object : Objects()) {
            TextObjectInfo info;
            if (object == hostGlobals->currentView->editedObject)
                host->GetEditedTextInfo(&info, nullptr);
            else
                host->GetTextObjectInfo(object, &info);
            texts += std::string(info.characters, size_t(info.length)) + '|';
        }
        return texts;
    }
    static long Waves() {
        return std::ranges::count_if(ViewPixels(),
                                     [](uint32_t pixel) { return pixel >> 16 > (pixel & 0xff) + 60; });
    }
    // What a command's dialog shows as it opens; then the button is pressed.
    std::string ItemOf(const std::string& command, int32_t item, int32_t button) {
        std::string shown;
        const auto former = person::SetReaction([&](HWND dialog) {
            char text[512];
            host->GetDialogItemText(dialog, item, text, sizeof text);
            shown = NameToUTF8(text);
            return person::Click(dialog, button);
        });
        Play("menu \"" + command + '"');
        person::SetReaction(former);
        return shown;
    }
    static std::string LastAlert() { return ShownAlerts().empty() ? "" : ShownAlerts().back().message; }
};

struct SpellerOnEachSystem : OnEachSystem, Speller {};
INSTANTIATE_TEST_SUITE_P(Japanese, SpellerOnEachSystem, testing::Bool());

TEST_P(SpellerOnEachSystem, MarksNoPartsOfWordsInOtherLanguages) {
    Play("tool TEXT\n click 20,20\n type \"całkiem żółwie są też καλημέρα привет \"");
    EXPECT_EQ(Waves(), 0);
    Play("type \"frénd \"");
    EXPECT_GT(Waves(), 0);
}

// A part of a pair of bytes would be another letter, or take the next one along.
TEST_P(SpellerOnEachSystem, TheCheckShowsWholeLettersAroundAWord) {
    Play("text 50,50 \"文字です。 frend 文字\"");
    EXPECT_EQ(ItemOf("Spell Check Document", 259, kCancelItem), "字です。 frend 文字");
}

TEST_P(SpellerOnEachSystem, WordsThatAreNeverCheckedAreNotAdded) {
    for (const std::string word : {"Łódź", "文字", "Zodzz"})
        FailureOf("answer Word=" + word + " Add Done\n menu \"Show Added Words\"");
    EXPECT_EQ(ItemOf("Show Added Words", 554, 1), "Zodzz") << "the first of them";
}

TEST_P(SpellerOnEachSystem, LearnsWordsWithAccents) {
    Play("text 50,50 \"We saw écoole and naïvv\"\n select none\n answer Add Add\n menu \"Spell Check "
         "Document\"");
    EXPECT_NE(FailureOf("answer Skip\n menu \"Spell Check Document\""), "") << "All words are known.";
}

TEST_P(SpellerOnEachSystem, CorrectsToLettersOfOtherAlphabets) {
    Play("answer Replace=lodz With=Łódź Add Replace=mskw With=Москва Add Replace=mlr With=Müller Add OK\n"
         "menu \"Auto Correct\"\n"
         "tool TEXT\n click 20,20\n type \"From lodz to mskw and mlr \"\n key escape\n select none\n"
         "line 20,100 400,100\n tool \"Path Text\"\n click 20,100\n type \"By lodz, Москва mlr \"\n"
         "key escape\n select none\n"
         "text 20,200 \"We saw Lodzz\"\n select none\n"
         "answer \"Change to\"=Łódź Replace\n menu \"Spell Check Document\"");
    std::string texts;
    const Report report = MakeReport();
    for (const ReportedObject& object : report.pages[0].objects)
        if (object.text) texts += *object.text + '|';
    EXPECT_EQ(texts, "From Łódź to Москва and Müller |By Łódź, Москва Müller |We saw Łódź|");
}

TEST_F(Speller, TypingGoesOnInItsFontBehindACorrectionThatNeedsAnother) {
    Play("answer Replace=co2 With=CO₂ Add OK\n menu \"Auto Correct\"\n tool TEXT\n click 20,20\n type x\n "
         "key control+a");
    TextRecord* const text = hostGlobals->currentView->text;
    TextStyle letter{}, sign, blank;
    letter.typeStyle = host->NewStyle();
    letter.typeStyleMask = kCharFont | kCharSize;
    host->SetTextStyle(kCharTypeStyle, &letter, 0, text);
    Play("type \"co2 \"");
    host->GetTextStyleAt(text, 1, &letter);
    host->GetTextStyleAt(text, 3, &sign);
    host->GetTextStyleAt(text, 4, &blank);
    EXPECT_NE(sign.font, letter.font);
    EXPECT_EQ(blank.font, letter.font);
    EXPECT_EQ(blank.typeStyleMask, kCharFont | kCharSize) << "it follows its type style";
}

TEST_F(Speller, ACheckGoesOnRightBehindACorrectionOnAPath) {
    Play("line 20,100 400,100\n tool \"Path Text\"\n click 20,100\n type \"lodzz teh wrod\"\n key escape\n"
         "tool ARRW\n select none\n answer \"Change to\"=Łódź Replace \"Change to\"=the Replace "
         "\"Change to\"=word Replace\n menu \"Spell Check Document\"");
    EXPECT_EQ(MakeReport().pages[0].objects.back().text, "Łódź the word");
}

TEST_F(Speller, TheSuiteFindsWordsAndTheirPlaces) {
    EXPECT_EQ(Misspellings("teh cat (dgo), isn\x92t it?"), "0+3 9+3 ");
    EXPECT_EQ(Misspellings("teh cat", false), "");
    EXPECT_EQ(Misspellings(std::string(300, 'q')), "0+251 252+48 ");
    EXPECT_EQ(Misspellings("sea\x97"
                           "and na\xefve \x85so\x85 5\x96"
                           "6 D\xfcsseldorf at 9 a.m. in the U.S. \xe9tq"),
              "56+3 ");
    hostGlobals->doubleByteSystem = 1;
    EXPECT_EQ(Misspellings("\x82\x94\x82\x85\x82\x88\x82\xa0\x82\x94\x82\x88\x82\x85 dgo"), "0+6 15+3 ");
}

TEST_F(Speller, ACheckReplacesAddsIgnoresAndSkipsAcrossPages) {
    Play("text 50,50 \"Teh orvanist and teh orvanist\"\n text 50,90 \"fine\"\n page new\n"
         "text 50,50 \"zqx zqx wrod lastt\"\n page 1\n select none");
    const Report before = MakeReport();
    Play("answer 258=The Replace Add 258=the Replace Ignore Skip 258=last Replace\n menu \"Spell Check "
         "Document\"");
    EXPECT_EQ(LastAlert(), "The spell check is complete.");
    EXPECT_EQ(Texts(), "zqx zqx wrod last|");
    Play("page 1");
    EXPECT_EQ(Texts(), "The orvanist and the orvanist|fine|");
    EXPECT_EQ(Misspellings("orvanist zqx wrod"), "13+4 ");
    Play("undo\n undo\n undo");
    EXPECT_EQ(MakeReport().pages, before.pages);
}

TEST_F(Speller, AWordInATableIsShownWithBlanksForTheTabs) {
    Play("text 50,50 \"One\\twrod\\tway\"");
    EXPECT_EQ(ItemOf("Spell Check Document", 259, kCancelItem), "One wrod way");
}

TEST_F(Speller, SignsAroundACorrectedWordStay) {
    Play("text 50,50 \"“freind”, eg. Łódź’s adress.\"\n select none\n"
         "answer 258=friend Replace 258=e.g. Replace 258=address Replace\n menu \"Spell Check Document\"");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "“friend”, e.g. Łódź’s address.");
}

TEST_F(Speller, SignsAroundAWordStayWhenTheMenuCorrectsIt) {
    const std::string words = "type \"In “paris”, eg. \"\n ";
    Play("answer \"Replace text as you type\"=no OK\n menu \"Auto Correct\"\n tool TEXT\n click 50,50\n " +
         words + "context 75,56 Paris\n context 112,56 e.g.\n key escape\n" +
         "tool ARRW\n fill none\n line 50,150 500,150\n tool \"Path Text\"\n click 50,150\n " + words +
         "context 75,146 Paris\n context 112,146 e.g.");
    std::string texts;
    const Report report = MakeReport();
    for (const ReportedObject& object : report.pages[0].objects) texts += object.text.value_or("");
    EXPECT_EQ(texts, "In “Paris”, e.g. In “Paris”, e.g. ");
}

TEST_F(Speller, AStoppedCheckGoesOnWithTheTextsThatAreLeft) {
    Play("text 50,50 \"aone\"\n text 50,90 \"btwo\"\n text 50,130 \"cthree\"");
    EXPECT_THAT(FailureOf("menu \"Continue Spell Check\""), testing::Not(""));
    Play("answer Cancel\n menu \"Spell Check Document\"\n select 55,55\n key delete\n"
         "answer 258=two Replace 258=three Replace\n menu \"Continue Spell Check\"");
    EXPECT_EQ(Texts(), "two|three|");
    EXPECT_THAT(FailureOf("menu \"Continue Spell Check\""), testing::Not(""));
}

TEST_F(Speller, OnlyTheSelectedCharactersAreChecked) {
    Play("tool TEXT\n click 50,50\n type \"aaq bbq ccq ddq\"");
    host->SetTextSelection(4, 11, nullptr);
    Play("answer 258=butter Replace 258=cup Replace\n menu \"Spell Check Selection\"");
    EXPECT_EQ(Texts(), "aaq butter cup ddq|");
    EXPECT_EQ(hostGlobals->currentView->text->selectionEnd, 14);
}

TEST_F(Speller, AWordSkippedInASelectionStaysSkippedWhenAnotherIsReplaced) {
    Play("tool TEXT\n click 50,50\n type \"Kptn aaq bbq\"\n key control+home\n key control+shift+end\n"
         "answer Skip 258=butter Replace 258=cup Replace\n menu \"Spell Check Selection\"");
    EXPECT_EQ(Texts(), "Kptn butter cup|");
}

TEST_F(Speller, ALockedTextIsRefusedAndTheNextIsStillChecked) {
    Play("text 50,50 \"a wrod\"\n menu \"Lock\"\n text 50,90 \"teh\"");
    EXPECT_THAT(FailureOf("answer 258=word Replace 258=the Replace\n menu \"Spell Check Document\""),
                HasSubstr("the object is locked"));
    EXPECT_EQ(Texts(), "a wrod|the|");
}

TEST_F(Speller, TypingMarksAWordUntilItIsMendedOrIgnored) {
    Play("tool TEXT\n click 50,50\n type \"teh\"");
    EXPECT_EQ(Waves(), 0);
    Play("type \" \"");
    const long ofOneWord = Waves();
    EXPECT_GT(ofOneWord, 5);
    Play("type \"cat \"");
    EXPECT_EQ(Waves(), ofOneWord);
    Play("context 58,56 the\n type \"and teh \"");
    EXPECT_EQ(Texts(), "the cat and the |");
    EXPECT_EQ(Waves(), 0);
    Play("undo\n undo");
    EXPECT_EQ(Texts(), "the cat and teh|");

    Play("new\n tool TEXT\n click 50,50\n type \"zqxw \"\n context 62,56 \"Ignore Word\"");
    EXPECT_EQ(Waves(), 0);
}

TEST_F(Speller, CorrectionsAreWrittenAsTextsAre) {
    Play("tool TEXT\n click 50,50\n type \"cats--dogs \"\n context 70,56 cats—dogs\n type \"“teh” \"\n"
         "context 130,56 the\n type \"cats--dogs teh, \"");
    EXPECT_EQ(Texts(), "cats\x97"
                       "dogs \x93the\x94 cats\x97"
                       "dogs the, |");
}

TEST_F(Speller, WordsOfOtherAlphabetsAreLeftAlone) {
    // Some of their letters have codes of signs, which would end a word.
    const std::string text = "Łódź, дочь, żaba, Αθήνα, zażółć, Vi\u00ea\u0323t, tehł and ";
    Play("tool TEXT\n click 50,50\n type \"" + text +
         "\"\n key escape\n tool \"Path Text\"\n fill none\n"
         "line 50,100 500,100\n tool \"Path Text\"\n click 50,100\n type \"" +
         text + "\"");
    EXPECT_EQ(Waves(), 0);
    Play("type \"teh \"");
    EXPECT_GT(Waves(), 5);
    Play("key escape\n tool ARRW\n answer 258=the Replace\n menu \"Spell Check Document\"");
    EXPECT_EQ(MakeReport().pages[0].objects.back().text, text + "the ");
}

TEST_F(Speller, TheMenuAlsoCorrectsATextThatIsNotEdited) {
    Play("text 50,50 \"teh cat\"\n select none\n tool TEXT\n context 58,56 the");
    EXPECT_EQ(Texts(), "the cat|");
    EXPECT_EQ(hostGlobals->currentView->editedObject, kNoObject);
    Play("undo\n rectangle 150,50 170,70\n select all\n menu Group\n select none\n tool TEXT\n context 58,56 "
         "the");
    EXPECT_EQ(MakeReport().pages[0].objects[0].members[0].text, "the cat");
}

TEST_F(Speller, TextOnAPathIsMarkedAndCorrected) {
    Play("fill none\n line 100,100 500,100\n tool \"Path Text\"\n click 100,100\n type \"teh big wrod \"");
    EXPECT_GT(Waves(), 5);
    Play("context 108,96 the\n key escape\n tool ARRW\n answer 258=word Replace\n menu \"Spell Check "
         "Document\"");
    EXPECT_EQ(PathText(), "the big word ");
}

TEST_F(Speller, TheRulesCorrectWhatIsTyped) {
    Play("answer 101=yes 102=yes 103=yes 104=yes Replace=brb With=\"be right back\" Add Replace=x With=y Add "
         "Replace=x Delete OK\n menu \"Auto Correct\"\n"
         "tool TEXT\n click 50,50\n type \"on monDAYs THe ÉCole opens. brb x. élan \"");
    EXPECT_EQ(Texts(), "On Mondays The \xc9"
                       "cole opens. Be right back x. \xc9lan |");
    Play("new\n tool TEXT\n click 50,50\n type \"It’s “friday”, brb, “THe “brb.” \"");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "It’s “Friday”, be right back, “The “be right back.” ");
    Play("new\n tool TEXT\n click 50,50\n type \"brbł Uździenica THeł \"");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "Brbł Uździenica THeł ");
    Play("new\n tool TEXT\n click 50,50\n type \"see hafen.de for 3.50 euros. yes \"");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "See hafen.de for 3.50 euros. Yes ");
    Play("new\n tool TEXT\n click 50,50\n type \"„Komm.“ dann “say ‘go.’” now \"");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "„Komm.“ Dann “say ‘go.’” Now ");
    Play("new\n tool TEXT\n click 50,50\n type \"Words\\nthe first. really? yes. “no.” stop! \\n3 eggs "
         "\\n“go on \"");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text,
              "Words\nThe first. Really? Yes. “No.” Stop! \n3 eggs \n“Go on ");
    // The second bytes are "e" and "k".
    Play("new\n tool TEXT\n click 50,50\n type \"No. テキスト it! ヌル it \"");
    EXPECT_EQ(MakeReport().pages[0].objects[0].text, "No. テキスト it! ヌル it ");

    char out[256], day[] = "monDAYs", capitals[] = "THE", slip[] = "hELLO";
    EXPECT_EQ(Suite()->AutoCorrectWord(day, out), 1);
    EXPECT_STREQ(out, "Mondays");
    EXPECT_EQ(Suite()->AutoCorrectWord(capitals, out), 0);
    Play("answer 103=no OK\n menu \"Auto Correct\"");
    for (const DWORD flags : {0, int(KEYEVENTF_KEYUP)}) keybd_event(VK_CAPITAL, 0, flags, 0);
    Play("rest 1");
    EXPECT_EQ(Suite()->AutoCorrectWord(slip, out), 1);
    EXPECT_STREQ(out, "Hello");
    Play("rest 1");
    EXPECT_EQ(GetKeyState(VK_CAPITAL) & 1, 0);
}

TEST_F(Speller, AnAccidentWithCapsLockIsCorrectedAndEnded) {
    Play("answer 104=yes OK\n menu \"Auto Correct\"\n tool TEXT\n click 50,50\n key capslock\n type \"Hello "
         "There \"");
    EXPECT_EQ(Texts(), "Hello There |");
}

struct LinkedFrames : SceneTest {
    LinkedFrames() : SceneTest({"Speller", "textkit"}) {}
};

TEST_F(LinkedFrames, ASentenceThatGoesOnInTheNextOneGetsNoCapitalThere) {
    Play("answer 102=yes OK\n menu \"Auto Correct\"");
    constexpr const char* kTyped[][2] = {{"and old words go on here ", "words go on here "},
                                         {"old.\\nand new ", "And new "}};
    for (const auto& [typed, second] : kTyped) {
        Play("new\n tool \"Text Object\"\n drag 20,20 80,40\n drag 20,60 200,200\n tool \"Text Link\"\n"
             "click 30,30\n click 30,80\n tool TEXT\n click 30,30\n type \"" +
             std::string(typed) + "\"");
        EXPECT_EQ(MakeReport().pages[0].objects[1].text, second);
    }
}

TEST_F(LinkedFrames, AWordThatTheSeamBreaksIsOne) {
    Play("tool \"Text Object\"\n drag 20,20 80,40\n drag 20,60 200,200\n tool \"Text Link\"\n"
         "click 30,30\n click 30,80\n tool TEXT\n click 30,30\n type \"representatives \"");
    const auto objects = MakeReport().pages[0].objects;
    ASSERT_NE(objects[0].text, ""); // the frame is narrower than the word
    EXPECT_NE(objects[1].text, "representatives ");
    Play("key escape\n tool ARRW\n select none\n menu \"Spell Check Document\""); // without a dialog
    EXPECT_EQ(ShownAlerts().back().message, "The spell check is complete.");
}

TEST_F(LinkedFrames, TheWordBehindOneThatMovesBackIsCheckedToo) {
    Play(
        "tool \"Text Object\"\n drag 20,20 140,36\n drag 20,60 200,200\n tool \"Text Link\"\n"
        "click 30,30\n click 30,80\n tool TEXT\n click 30,30\n type \"nine ten eleven is occassionaly wa \"\n"
        "key escape\n select none\n answer 258=now Replace 258=was Replace\n menu \"Spell Check Document\"");
    const auto objects = MakeReport().pages[0].objects;
    EXPECT_EQ(objects[0].text, "nine ten eleven is now ");
    EXPECT_EQ(objects[1].text, "was ");
}

TEST_F(LinkedFrames, ExactlyWhatWasSelectedIsCheckedWhereverCorrectionsMoveIt) {
    constexpr const char *kSelected = "select none\n select 30,30", // with all of its letters
        *kEdited = "tool TEXT\n click 25,30\n key home\n key shift+end";
    Play("answer \"Replace text as you type\"=no OK\n menu \"Auto Correct\"");
    for (const char* selects : {kSelected, kEdited}) {
        Play("new\n tool \"Text Object\"\n drag 20,20 140,36\n drag 20,60 200,200\n tool \"Text Link\"\n"
             "click 30,30\n click 30,80\n tool TEXT\n click 30,30\n type \"a freind is hapy aq bq cqq \"\n"
             "key escape\n tool ARRW\n" +
             std::string(selects) +
             "\n answer 258=\"friendly neighbor\" Replace 258=happy Replace 258=all Replace 258=big Replace\n"
             "menu \"Spell Check Selection\"");
        const auto objects = MakeReport().pages[0].objects;
        EXPECT_EQ(*objects[0].text + *objects[1].text, "a friendly neighbor is happy all big cqq ");
    }
    // The corrected word goes back to the first frame, and nothing of the last one is looked at.
    Play("new\n tool \"Text Object\"\n drag 20,20 140,36\n drag 20,60 120,76\n drag 20,100 200,200\n"
         "tool \"Text Link\"\n click 30,30\n click 30,70\n tool \"Text Link\"\n click 30,70\n click 30,110\n"
         "tool TEXT\n click 30,30\n type \"nine ten eleven is occassionaly wa chairs \"\n key escape\n"
         "tool ARRW\n select none\n select 30,70\n answer 258=now Replace 258=was Replace\n"
         "menu \"Spell Check Selection\"");
    EXPECT_EQ(*MakeReport().pages[0].objects[1].text, "was chairs ");
}

// Runs of the application, one after the other, with one settings folder.
struct KeptWords : testing::Test {
    struct Run : Speller {
        void TestBody() override {}
        using Speller::application, Speller::FailureOf, Speller::Play;
    };

    KeptWords() {
        fs::remove_all(folder);
        setenv("ORVANE_SETTINGS", folder.c_str(), 1);
        Run().Play(
            "answer Word=Orvanist Add Word=zqx Add Word=qqz Add Delete Done\n menu \"Show Added Words\"");
    }
    ~KeptWords() override { unsetenv("ORVANE_SETTINGS"); }

    fs::path UserFile() const {
        for (const auto& entry : fs::directory_iterator(folder / "Dictionaries"))
            if (entry.path().extension() == ".DIC") return entry;
        return {};
    }

    const fs::path folder = fs::path(testing::TempDir()) / "kept-words";
};

TEST_F(KeptWords, AddedWordsComeBackAndIgnoredWordsDoNot) {
    Run().Play("text 50,50 \"wwq vvq\"\n answer Ignore Add\n menu \"Spell Check Document\"");
    const Run run;
    EXPECT_EQ(Misspellings("Orvanist orvanist zqx qqz wwq vvq"), "9+8 22+3 26+3 ");
}

TEST_F(KeptWords, AFailedWriteIsToldAndLosesNothing) {
    {
        Run run;
        run.Play("answer Word=vvq Add Done\n menu \"Show Added Words\"");
        hostGlobals->hostServices->files->WriteHostFile = [](HostFile*, int32_t*, const void*) {
            return kDiskFull;
        };
        EXPECT_FALSE(run.application.Quit());
    }
    const Run run;
    EXPECT_EQ(Misspellings("Orvanist zqx vvq"), "13+3 ");
    EXPECT_EQ(std::distance(fs::directory_iterator(folder / "Dictionaries"), {}), 2);
}

TEST_F(KeptWords, ADamagedDictionaryIsToldAndPutAside) {
    const fs::path file = UserFile();
    const uintmax_t size = fs::file_size(file) - 1;
    fs::resize_file(file, size);
    const Run run;
    EXPECT_EQ(Misspellings("cat zqx"), "4+3 ");
    EXPECT_THAT(Run::LastAlert(), HasSubstr("It was kept as"));
    EXPECT_EQ(fs::file_size(file.string() + ".damaged"), size);
    EXPECT_FALSE(HasFailureBeenShown());
}

TEST_F(KeptWords, AFileFullOfZerosIsPutAside) {
    const fs::path file = UserFile();
    const auto size = fs::file_size(file);
    fs::resize_file(file, 0);
    fs::resize_file(file, size);
    const Run run;
    EXPECT_EQ(Misspellings("cat zqx"), "4+3 ");
    EXPECT_THAT(Run::LastAlert(), HasSubstr("It was kept as"));
}

TEST_F(KeptWords, RunsAtTheSameTimeKeepEachOthersWords) {
    const fs::path file = UserFile(), before = folder / "before", others = folder / "others";
    const auto replaces = fs::copy_options::overwrite_existing;
    fs::copy_file(file, before);
    Run().Play("answer Word=vvq Add Done\n menu \"Show Added Words\"");
    fs::copy_file(file, others);
    fs::copy_file(before, file, replaces);
    {
        Run run;
        run.Play("answer Word=wwq Add Word=zqx Delete Done\n menu \"Show Added Words\"");
        fs::copy_file(others, file, replaces);
    }
    const Run run;
    EXPECT_EQ(Misspellings("Orvanist vvq wwq zqx"), "17+3 ");
}
} // namespace
