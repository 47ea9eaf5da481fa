#include "TOOLPROJ/kits/dictionary/TextLetters.h"

#include "TOOLPROJ/kits/dictionary/Format.h"
#include "TOOLPROJ/kits/dictionary/Letters.h"

#include <array>

namespace {
// Two letters in one begin a word more often than they stand among capitals.
constexpr struct {
    std::string_view capital, small, accentedCapitals, accentedSmalls;
} kAccented[] = {
    {"A", "a", "\xc0\xc1\xc2\xc3\xc4\xc5", "\xe0\xe1\xe2\xe3\xe4\xe5"},
    {"Ae", "ae", "\xc6", "\xe6"},
    {"C", "c", "\xc7", "\xe7"},
    {"D", "d", "\xd0", "\xf0"},
    {"E", "e", "\xc8\xc9\xca\xcb", "\xe8\xe9\xea\xeb"},
    {"I", "i", "\xcc\xcd\xce\xcf", "\xec\xed\xee\xef"},
    {"N", "n", "\xd1", "\xf1"},
    {"O", "o", "\xd2\xd3\xd4\xd5\xd6\xd8", "\xf2\xf3\xf4\xf5\xf6\xf8"},
    {"Oe", "oe", "\x8c", "\x9c"},
    {"S", "s", "\x8a", "\x9a"},
    {"", "ss", "", "\xdf"},
    {"Th", "th", "\xde", "\xfe"},
    {"U", "u", "\xd9\xda\xdb\xdc", "\xf9\xfa\xfb\xfc"},
    {"Y", "y", "\xdd\x9f", "\xfd\xff"},
    {"Z", "z", "\x8e", "\x9e"},
};

constexpr struct {
    char inText, inDictionary;
} kPunctuation[] = {{'\x85', kEllipsis},  {'\x96', kEnDash}, {'\x97', kEmDash},
                    {'\x99', kTradeMark}, {'\x91', '\''},    {'\x92', '\''},
                    {'\x93', '"'},        {'\x94', '"'},     {'\b', '\2'}};
constexpr char kSoftHyphen = '\x1f';

struct Character {
    char form[2];
    uint8_t formSize;
    char raised, lowered;
};

constexpr auto kCharacters = [] {
    std::array<Character, 256> table{};
    for (size_t c = 0; c < table.size(); ++c) table[c] = {{char(c)}, 1, Raise(char(c)), Lower(char(c))};
    const auto add = [&](char c, std::string_view form, char raised, char lowered) {
        table[uint8_t(c)] = {{form[0], form[form.size() - 1]}, uint8_t(form.size()), raised, lowered};
    };
    for (const auto& [capital, small, capitals, smalls] : kAccented)
        for (size_t i = 0; i < smalls.size(); ++i) {
            const char raised = capitals.empty() ? smalls[i] : capitals[i];
            add(raised, capitals.empty() ? small : capital, raised, smalls[i]);
            add(smalls[i], small, raised, smalls[i]);
        }
    for (const auto& [inText, inDictionary] : kPunctuation) table[uint8_t(inText)].form[0] = inDictionary;
    table[kSoftHyphen].formSize = 0;
    return table;
}();

const Character& Of(char c) {
    return kCharacters[uint8_t(c)];
}

char PunctuationInText(char c) {
    const auto* const found =
        std::ranges::find(kPunctuation, c, [](const auto& row) { return row.inDictionary; });
    return uint8_t(c) < 0x80 || found == std::end(kPunctuation) ? c : found->inText;
}

// In small letters.
std::string LettersOf(std::string_view word) {
    std::string letters = Lowered(std::string(word));
    std::erase_if(letters, [](char c) { return !IsLetter(c); });
    return letters;
}
} // namespace

bool IsTextLetter(char c) {
    return IsLetter(Of(c).form[0]);
}

char RaiseInText(char c) {
    return Of(c).raised;
}

char LowerInText(char c) {
    return Of(c).lowered;
}

std::string_view DictionaryForm(char c) {
    return {Of(c).form, Of(c).formSize};
}

std::string ToDictionary(std::string_view text) {
    std::string word;
    for (const char c : text) word += DictionaryForm(c);
    return word;
}

std::string ToText(std::string_view suggestion, std::string_view written) {
    // An accent may be what is wrong with another word than the one that was meant.
    const bool keepsAccents = LettersOf(suggestion) == LettersOf(ToDictionary(written));
    const auto stays = [&](char c) { return keepsAccents || !IsTextLetter(c) || IsLetter(c); };
    size_t start = 0, end = written.size();
    for (; start < end && stays(written[start]) && suggestion.starts_with(DictionaryForm(written[start]));
         ++start)
        suggestion.remove_prefix(DictionaryForm(written[start]).size());
    for (; end > start && stays(written[end - 1]) && suggestion.ends_with(DictionaryForm(written[end - 1]));
         --end)
        suggestion.remove_suffix(DictionaryForm(written[end - 1]).size());
    std::string text(written.substr(0, start));
    for (const char c : suggestion) text += PunctuationInText(c);
    return text += written.substr(end);
}
