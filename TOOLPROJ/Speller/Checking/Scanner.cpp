#include "TOOLPROJ/Speller/Checking/Scanner.h"

#include "Platform/Windows/Gdi.h"
#include "TOOLPROJ/Speller/Dictionaries/Files.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"
#include "TOOLPROJ/kits/dictionary/TextLetters.h"
#include "TOOLPROJ/kits/strings/DoubleByte.h"

#include <algorithm>

namespace {
constexpr size_t kLongestPiece = 251;
// The upper ones are quotes, dashes and the trade mark.
constexpr std::string_view kSignsInWords = "'\"-.,?_\x1f\b\x91\x92\x93\x94\x96\x97\x99";
constexpr char kLetterLead = '\x82', kSignLead = '\x81', kWideSpace = '\x40', kWidePeriod = '\x42';
constexpr int kCapitalShift = 31, kSmallShift = 32; // from a letter to its second byte; digits as capitals

bool IsPairAt(std::string_view text, size_t at) {
    return hostGlobals->doubleByteSystem && at + 1 < text.size() && IsLeadByte(uint8_t(text[at]));
}

int32_t AddMisspellings(std::string_view text, Block<MisspellingRun>* run, bool checksFirst,
                        const PairTest& hasPairs) {
    int32_t position = 0;
    int16_t count = 0;
    if (!checksFirst) NextWord(text, position);
    while (const auto word = NextWord(text, position, hasPairs, true)) {
        if (word->start > INT16_MAX) break;
        if (!IsMisspelled(word->letters)) continue;
        const auto size = int64_t(sizeof(MisspellingRun) + size_t(count + 1) * sizeof(MisspellingRun::Entry));
        if (const Status status = host->ResizeBlock(run, size)) return status;
        (*run)->entries[count] = {int16_t(word->start), int16_t(word->length)};
        (*run)->count = ++count;
    }
    return kNoError;
}
} // namespace

bool IsWordCharacter(char character) {
    return IsTextLetter(character) || IsDigit(character) || IsOneOf(character, kSignsInWords);
}

bool AppendWordCharacter(char character, std::string& word) {
    if (IsWordCharacter(character)) word += DictionaryForm(character);
    return IsWordCharacter(character);
}

std::string_view WithoutSigns(std::string_view word) {
    if (IsFullWidthWord(word)) return word;
    const auto isSign = [](char character) { return !IsTextLetter(character) && !IsDigit(character); };
    while (!word.empty() && isSign(word.front())) word.remove_prefix(1);
    while (!word.empty() && isSign(word.back())) word.remove_suffix(1);
    return word;
}

char FullWidthToSingleByte(char lead, char trail) {
    if (lead == kSignLead) return trail == kWideSpace ? ' ' : 0;
    const auto capital = char(trail - kCapitalShift), small = char(trail - kSmallShift);
    if (lead != kLetterLead) return 0;
    return IsDigit(capital) || IsCapital(capital) ? capital : IsSmall(small) ? small : 0;
}

bool IsFullWidthWord(std::string_view word) {
    return IsPairAt(word, 0) && FullWidthToSingleByte(word[0], word[1]);
}

std::string NarrowFullWidthWord(std::string_view word) {
    if (!IsFullWidthWord(word)) return std::string(word);
    std::string narrow;
    for (size_t at = 0; at < word.size(); at += 1 + IsPairAt(word, at))
        if (const char letter = IsPairAt(word, at) ? FullWidthToSingleByte(word[at], word[at + 1]) : 0)
            narrow += letter;
    return narrow;
}

std::string ToFullWidth(std::string_view text) {
    std::string wide;
    for (size_t at = 0; at < text.size(); ++at) {
        const char c = text[at];
        if (IsPairAt(text, at))
            wide += text.substr(at++, 2);
        else if (IsLetter(c) || IsDigit(c))
            wide += {kLetterLead, char(c + (IsSmall(c) ? kSmallShift : kCapitalShift))};
        else if (c == '.' || c == ' ')
            wide += {kSignLead, c == '.' ? kWidePeriod : kWideSpace};
        else
            wide += c;
    }
    return wide;
}

std::optional<Word> NextWord(std::string_view text, int32_t& position, const PairTest& hasPairs,
                             bool joinsWidths) {
    Word word{position, 0, {}};
    for (bool wasPair = false; size_t(position) < text.size();) {
        const auto at = size_t(position);
        const bool isInPairFont =
            hostGlobals->doubleByteSystem && hasPairs && uint8_t(text[at]) >= 0x80 && hasPairs(position);
        const bool isPair = isInPairFont && IsPairAt(text, at);
        if (word.length > 0 && isPair != wasPair && !joinsWidths) break;
        wasPair = isPair;
        position += isPair ? 2 : 1;
        if (word.letters.size() >= kLongestPiece) break;
        const char character = isPair         ? FullWidthToSingleByte(text[at], text[at + 1])
                               : isInPairFont ? '\0' // half of a character, or one of half width
                                              : text[at];
        if (AppendWordCharacter(character, word.letters))
            word.length = position - word.start;
        else if (word.length > 0)
            break;
        else
            word.start = position;
    }
    if (word.length == 0) return {};
    return word;
}

Word WithoutItsSigns(const Word& word, std::string_view text, const PairTest& hasPairs) {
    const std::string_view bare = WithoutSigns(word.In(text));
    auto position = int32_t(bare.data() - text.data());
    const std::optional<Word> alone =
        NextWord(text.substr(0, size_t(position) + bare.size()), position, hasPairs);
    return alone && IsMisspelled(alone->letters) ? *alone : word;
}

void TakePeriodAlong(Word& word, std::string_view text, std::string_view replacement) {
    if (replacement.ends_with('.') && text.substr(size_t(word.start + word.length)).starts_with('.'))
        ++word.length;
}

bool IsForeign(const Word& word, std::string_view text, const CharacterSets& sets) {
    // On a Japanese system English words also stand right beside Japanese letters.
    const auto isApart = [&](int32_t at) {
        const bool isBeside = at < word.start || at >= word.start + word.length;
        return isBeside && hostGlobals->doubleByteSystem && sets.At(at) == SHIFTJIS_CHARSET;
    };
    const int32_t end = std::min(word.start + word.length + 1, int32_t(text.size()));
    for (int32_t at = std::max(word.start - 1, 0); at < end; ++at)
        if (!isApart(at) && IsForeignLetterIn(sets.At(at), text[size_t(at)])) return true;
    return false;
}

PairTest PairsIn(ObjectRef object) {
    if (!hostGlobals->doubleByteSystem) return nullptr;
    return [sets = CharacterSets(object)](int32_t position) { return sets.At(position) == SHIFTJIS_CHARSET; };
}

int32_t CheckTextRun(const char* text, int32_t length, Block<MisspellingRun>* run, uint8_t checkFirstWord) {
    if (length <= 0) return kNoError;
    return Dictionary() ? AddMisspellings({text, size_t(length)}, run, checkFirstWord, nullptr) : -1;
}

int32_t CheckTextRunDbcs(const char* text, int32_t length, Block<MisspellingRun>* run) {
    if (host->GetBlockSize(*run) == 0) return kNoError;
    (*run)->count = 0;
    if (!Dictionary() || length <= 0) return kNoError;
    return AddMisspellings({text, size_t(length)}, run, true, [](int32_t) { return true; });
}
