// Cuts texts into words. A word takes the punctuation along that the dictionary knows how to judge.
#pragma once

#include "Core/API/SpellerSuite.h"
#include "TOOLPROJ/kits/texts/CharacterSets.h"

#include <functional>
#include <optional>

bool IsWordCharacter(char character);
// As the dictionary knows it; false for a separator.
bool AppendWordCharacter(char character, std::string& word);
// The word without the quotes, commas, brackets and other signs around it.
std::string_view WithoutSigns(std::string_view word);

// Letters and digits of double width, which only a double-byte system has. The first is 0 for other pairs.
char FullWidthToSingleByte(char lead, char trail);
bool IsFullWidthWord(std::string_view word);
std::string NarrowFullWidthWord(std::string_view word);
std::string ToFullWidth(std::string_view text);

struct Word {
    int32_t start, length; // in bytes of the text
    std::string letters;   // of single width, as the dictionary knows them

    std::string_view In(std::string_view text) const { return text.substr(size_t(start), size_t(length)); }
};
// Whether pairs of bytes are characters at a position; null for nowhere.
using PairTest = std::function<bool(int32_t position)>;
// The next word from a position on, which moves behind it. A very long one comes in pieces. Words of single
// and of double width that touch are two unless `joinsWidths`.
std::optional<Word> NextWord(std::string_view text, int32_t& position, const PairTest& hasPairs = nullptr,
                             bool joinsWidths = false);
// Whoever types another word over it needn't repeat the quotes and the full stop. Where the word alone is
// correct, a sign is what is wrong.
Word WithoutItsSigns(const Word& word, std::string_view text, const PairTest& hasPairs);
// "eg." becomes "e.g.", with one period behind it.
void TakePeriodAlong(Word& word, std::string_view text, std::string_view replacement);
// Whether it has a letter that no English word has, or is cut off from one, since separators are told by the
// system's character set.
bool IsForeign(const Word& word, std::string_view text, const CharacterSets& sets);
// For one of the host's texts: by its fonts.
PairTest PairsIn(ObjectRef object);

int32_t CheckTextRun(const char* text, int32_t length, Block<MisspellingRun>* run, uint8_t checkFirstWord);
int32_t CheckTextRunDbcs(const char* text, int32_t length, Block<MisspellingRun>* run);
