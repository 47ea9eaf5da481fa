#include "TOOLPROJ/kits/dictionary/Making/Making.h"
#include "TOOLPROJ/kits/dictionary/Testing/InMemory.h"
#include "TOOLPROJ/kits/dictionary/TextLetters.h"

#include <gmock/gmock.h>

namespace {
using testing::ElementsAre;
using Words = std::vector<std::string>;

struct Dictionary : testing::Test {
    const std::string file =
        MakeMainDictionary({"and", "cat", "dog", "dogs", "etc.", "known", "letter", "McKay", "NASA", "other",
                            "Paris", "Polish", "receive", "the", "well", "word", "zebra"});
    const std::unique_ptr<DictionaryEngine> engine = EngineOn(file);
};

TEST(EnglishDictionary, AcceptsEveryWordThatWentInFromMemoryAndFromTheFile) {
    const Words words = ReadWordList(WORD_LIST);
    ASSERT_GT(words.size(), 100000u);
    const auto engine = EngineOn(MakeMainDictionary(words));
    for (size_t i = 0; i < words.size(); ++i) {
        if (i % 10000 == 0) i % 20000 ? engine->main.ReleaseMainWordArea() : engine->main.LoadMainWordArea();
        ASSERT_GT(engine->LookupWord(words[i]), 0) << words[i];
    }
    EXPECT_LT(engine->userArea.PackedSize(), 101000u);
    for (const char* wrong : {"aaab", "zzzz", "recieve", "internationallly"})
        EXPECT_LT(engine->LookupWord(wrong), 0) << wrong;
}

TEST_F(Dictionary, AcceptsNumbersPunctuationAndCompounds) {
    for (const char* token :
         {"1st",         "22nd",          "103RD",      "11th",      "2WD",        "1990s",
          "10k",         "11pM",          "-4.5",       "3Dogs",     "3M",         "PARIS",
          "Dog",         "etc.",          "well-known", "10-letter", "word...",    "word...other",
          "\"dog!\"",    "dog's",         "dogs'",      "dog.12",    "--dog--",    "****",
          "dog,\"",      "dog-x",         "...dog....", "etc.'s",    "dog\xaa,",   "1990\xd1well",
          "3rd\xd1well", "1990s\xd0well", "\"dog\",",   "'dog'.",    "\"'dog',\"", "'\"dog\".'",
          "\"dog\"?!",   "dogs',",        "\"etc.\","})
        EXPECT_GT(engine->LookupWord(token), 0) << token;
}

TEST_F(Dictionary, TellsWhatIsWrong) {
    const std::pair<const char*, int32_t> cases[] = {{"paris", kLookupNeedsCapital},
                                                     {"PaRis", kLookupWrongCase},
                                                     {"Nasa", kLookupWrongCase},
                                                     {"etc", kLookupNeedsPeriod},
                                                     {"2-st", kLookupBadOrdinal},
                                                     {"2st", kLookupDigitsInWord},
                                                     {"3dogs", kLookupDigitsInWord},
                                                     {"3dogs\xd1well", kLookupDigitsInWord},
                                                     {"10-x", kLookupBadNumberLetter},
                                                     {"11st", kLookupDigitsInWord},
                                                     {"wel-known", -1},
                                                     {"well-knwn", -1},
                                                     {"wrd...other", -1},
                                                     {"dog12", -1}};
    for (const auto& [token, result] : cases) EXPECT_EQ(engine->LookupWord(token), result) << token;
    std::string chain;
    while (chain.size() < 240) chain += "xq-";
    EXPECT_LT(engine->LookupWord(chain + "xq"), 0); // in good time
}

TEST_F(Dictionary, EachPassSuggests) {
    const std::pair<std::string, Words> cases[] = {{"dog", {"dog"}},
                                                   {"teh", {"the"}},
                                                   {"TEH", {"THE"}},
                                                   {"recieve", {"receive"}},
                                                   {"zebbra", {"zebra"}},
                                                   {"leter", {"letter"}},
                                                   {"wellknown", {"well known"}},
                                                   {"zebrs", {"zebra"}},
                                                   {"Ebra", {"Zebra"}},
                                                   {"mckay", {"McKay"}},
                                                   {"cat--dogs",
                                                    {"cat\xd1"
                                                     "dogs",
                                                     "cat-dogs"}},
                                                   {"10x", {"10X", "10k", "10s", "10'", "10\""}},
                                                   {"2st", {"2nd", "2WD"}},
                                                   {"Mmmmmmm", {"McKay", "NASA", "Other", "Paris"}},
                                                   {" dog", {}},
                                                   {std::string(61, 'x'), {}}};
    for (const auto& [word, list] : cases) EXPECT_EQ(engine->SuggestSpellings(word), list) << word;
    EXPECT_THAT(engine->SuggestSpellings("paris,"), testing::IsSupersetOf({"Paris", "Paris,"}));
}

TEST_F(Dictionary, UsersWordsAreVariantsOfTheirOwnAndSurvivePacking) {
    EXPECT_EQ(engine->AddUserWordAs("dog,", kClassUser), kWordIsCorrect);
    EXPECT_EQ(engine->AddUserWordAs("a\tb", kClassUser), kWordHasControls);
    EXPECT_EQ(engine->AddUserWordAs(std::string(255, 'e'), kClassUser), kWordNotAdded);
    EXPECT_LT(engine->AddUserWordAs(std::string(200, 'x'), kClassUser), 0);
    for (const char* word : {"polish", "Orv.", "Orv", "orv", "s\xf3lo"})
        EXPECT_EQ(engine->AddUserWordAs(word, kClassUser), kWordAdded) << word;
    EXPECT_EQ(engine->RemoveUserWord("Orv"), kWordRemoved);
    EXPECT_EQ(engine->RemoveUserWord("dog"), kWordIsNotUsers);
    EXPECT_EQ(engine->RemoveUserWord("dgo"), kWordIsUnknown);

    engine->userArea.PurgeUserEntries(kClassIgnored, kClassCached);
    const auto next = EngineOn(file);
    ASSERT_TRUE(next->userArea.Unpack(engine->userArea.Packed()));
    Words written;
    for (const WordEntry& entry : next->userArea.SortedEntries()) written.push_back(entry.Written());
    EXPECT_THAT(written, ElementsAre("Orv.", "orv", "polish", "solo")); // as it is added by now
    for (const char* word : {"orv", "polish", "Polish"}) EXPECT_GT(next->LookupWord(word), 0) << word;
    EXPECT_EQ(next->RemoveUserWord("polish"), kWordRemoved);
    EXPECT_EQ(next->LookupWord("polish"), kLookupNeedsCapital);
}

TEST_F(Dictionary, IgnoredWordsKeepNoneFromBeingAdded) {
    for (const char* ignored : {"Orv", "xyl", "Quux"})
        EXPECT_EQ(engine->AddUserWordAs(ignored, kClassIgnored), kWordAdded) << ignored;
    for (const char* added : {"orv", "Xyl", "Quux"})
        EXPECT_EQ(engine->AddUserWordAs(added, kClassUser), kWordAdded) << added;
    EXPECT_EQ(engine->AddUserWordAs("Quux", kClassUser), kWordIsCorrect);
    for (const char* word : {"Orv", "orv", "xyl", "Xyl", "Quux"})
        EXPECT_GT(engine->LookupWord(word), 0) << word;

    engine->userArea.TakeIgnoredWords();
    engine->userArea.PurgeUserEntries(kClassCached, kClassCached);
    const auto next = EngineOn(file);
    ASSERT_TRUE(next->userArea.Unpack(engine->userArea.Packed()));
    for (const char* word : {"orv", "Xyl", "Quux"}) EXPECT_GT(next->LookupWord(word), 0) << word;
    EXPECT_EQ(next->LookupWord("xyl"), kLookupNeedsCapital);
}

TEST(TextLetters, SuggestionsKeepWhatWasWrittenAndWasRight) {
    constexpr const char* kCases[][3] = {{"d\xfcsseldorf", "Dusseldorf", "D\xfcsseldorf"},
                                         {"caf\xe9--bar",
                                          "cafe\xd1"
                                          "bar",
                                          "caf\xe9\x97"
                                          "bar"},
                                         {"caf\xe9terria", "cafeteria", "cafeteria"},
                                         {"\x93wrod\x92s\x94", "\"word's\"", "\x93word\x92s\x94"}};
    for (const auto& [written, suggestion, text] : kCases) EXPECT_EQ(ToText(suggestion, written), text);
    EXPECT_EQ(ToDictionary("\xc6sop \x8auma stra\xdf"
                           "e"),
              "Aesop Suma strasse");
}

TEST_F(Dictionary, DamageIsReportedOnceAndNoByteOfItBreaksASearch) {
    EXPECT_FALSE(EngineOn(file.substr(0, file.size() - 1)));
    int reports = 0;
    std::string endless = file;
    std::fill(endless.begin() + sizeof(DictionaryHeader), endless.end() - kIndexKeyBytes, '\x11');
    EngineOn(endless, [&](DictionaryDamage) { ++reports; })->SuggestSpellings("teh");
    EXPECT_EQ(reports, 1);

    for (size_t at = 0; at < file.size(); at = at == 68 ? sizeof(DictionaryHeader) : at + 1)
        for (const char value : {'\0', '\x0c', '\xff'}) {
            std::string damaged = file;
            damaged[at] = value;
            if (const auto opened = EngineOn(damaged)) opened->SuggestSpellings("mq");
        }
}
} // namespace
