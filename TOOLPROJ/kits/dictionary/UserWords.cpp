// Adding and removing the user's words.
#include "TOOLPROJ/kits/dictionary/Engine.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"

#include <algorithm>

namespace {
bool IsControl(char c) {
    return uint8_t(c) <= 30;
}

bool HasUsableLength(std::string_view word) {
    return !word.empty() && word.size() < kLongestWord;
}
} // namespace

BareWord StripPunctuation(std::string_view text) {
    BareWord bare;
    while (!text.empty() && (IsControl(text[0]) || IsOneOf(text[0], "',-.\xc9\xd0\xd1\xd2\xd4\"\xd5\xd3"))) {
        text.remove_prefix(1);
        ++bare.leading;
    }
    const size_t whole = text.size();
    bare.capitalFlag = !text.empty() && IsCapital(text[0]);
    while (!text.empty() &&
           (IsControl(text.back()) || IsOneOf(text.back(), "',-.!?\xc9\xd0\xd1\xd5\"\xd3"))) {
        bare.periodFlag |= text.back() == '.';
        text.remove_suffix(1);
    }
    if (text.size() >= 2 && IsOneOf(text[text.size() - 2], "'\xd5") && Lower(text.back()) == 's')
        text.remove_suffix(2);
    if (text.ends_with(kCapitalMark)) {
        bare.capitalFlag = true;
        text.remove_suffix(1);
    }
    bare.trailing = whole - text.size();
    bare.word = text;
    if (!text.empty()) bare.word[0] = Lower(text[0]);
    return bare;
}

int16_t DictionaryEngine::AddUserWordAs(std::string_view word, int32_t wordClass) {
    if (!HasUsableLength(word)) return kWordNotAdded;
    if (std::ranges::any_of(word, IsControl)) return kWordHasControls;
    if (wordClass != kClassUser) return AddWord(word, wordClass);
    // What is only ignored for now would be misspelled again at the next start.
    const std::vector<WordEntry> ignored = userArea.TakeIgnoredWords();
    const int16_t result = AddWord(word, wordClass);
    for (const WordEntry& entry : ignored) AddWord(entry.Written(), kClassIgnored);
    return result;
}

int16_t DictionaryEngine::AddWord(std::string_view word, int32_t wordClass) {
    WordEntry entry = StripPunctuation(word);
    if (LookupWord(entry.Written()) > 0) return kWordIsCorrect;
    if (main.header.ignoreMarker) std::erase(entry.word, kIgnoredMark);
    while (main.SearchMainDictionary(entry.word)) entry.word += kVariantMark;
    entry.wordClass = wordClass;
    const int16_t result = userArea.AddWordEntry(entry);
    if (result == kWordAdded && wordClass == kClassUser) userWordsChanged = true;
    return result;
}

int16_t DictionaryEngine::RemoveUserWord(std::string_view word) {
    WordEntry sought = StripPunctuation(word);
    if (!HasUsableLength(word) || LookupWord(sought.Written()) <= 0) return kWordIsUnknown;
    if (main.header.ignoreMarker) std::erase(sought.word, kIgnoredMark);
    for (; const auto variant = FindEntry(sought.word, false); sought.word += kVariantMark) {
        const WordEntry* const own = userArea.SearchUserWords(sought.word);
        if (!own || own->Stored() != sought.Stored()) continue;
        if (own->wordClass != kClassUser && own->wordClass != kClassIgnored) return kWordIsNotUsers;
        userArea.RemoveUserEntry(sought.word);
        userWordsChanged = true;
        return kWordRemoved;
    }
    return kWordIsNotInUserArea;
}
