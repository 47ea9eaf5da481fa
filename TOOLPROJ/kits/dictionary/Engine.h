// Checks English words against a main dictionary and the user's words, and suggests spellings. It knows
// neither files nor the host.
#pragma once

#include "TOOLPROJ/kits/dictionary/MainDictionary.h"
#include "TOOLPROJ/kits/dictionary/UserArea.h"

// What LookupWord finds wrong; any other negative result is a word that isn't there.
constexpr int32_t kLookupNeedsCapital = -111640000;
constexpr int32_t kLookupWrongCase = -111640001;
constexpr int32_t kLookupNeedsPeriod = -111640002;
constexpr int32_t kLookupBadNumberLetter = -111640003;
constexpr int32_t kLookupBadOrdinal = -111640004;
constexpr int32_t kLookupDigitsInWord = -111640005;

// Negative results tell of a word that is too long to be packed.
enum AddWordResult : int16_t { kWordAdded, kWordNotAdded, kWordIsCorrect, kWordHasControls = 4 };
enum RemoveWordResult : int16_t { kWordRemoved, kWordIsUnknown, kWordIsNotInUserArea, kWordIsNotUsers };

// A word without what stands around it; the counts are of the characters taken off.
struct BareWord : WordEntry {
    size_t leading = 0, trailing = 0;
};
BareWord StripPunctuation(std::string_view text);

// "st", "nd", "rd" or "th" for a text that ends in a digit.
std::string_view OrdinalEnding(std::string_view number);

class DictionaryEngine {
public:
    DictionaryEngine(const DictionaryHeader& header, MainDictionary::FileReader read,
                     MainDictionary::DamageReporter report)
        : main(header, std::move(read), std::move(report)), userArea(main.header) {}
    DictionaryEngine(const DictionaryEngine&) = delete;
    DictionaryEngine& operator=(const DictionaryEngine&) = delete;

    // Negative for a token that is misspelled. It may have punctuation around it, and be a compound.
    int32_t LookupWord(std::string_view token);
    // The likeliest first; one may come twice. A correct word gives itself.
    std::vector<std::string> SuggestSpellings(std::string_view word);

    int16_t AddUserWordAs(std::string_view word, int32_t wordClass);
    int16_t RemoveUserWord(std::string_view word);

    // One variant, from the user area or else the main dictionary.
    std::optional<WordEntry> FindEntry(std::string word, bool caches);

    MainDictionary main;
    UserArea userArea;
    bool userWordsChanged = false;

private:
    int16_t AddWord(std::string_view word, int32_t wordClass);
    void Cache(WordEntry entry);
};
