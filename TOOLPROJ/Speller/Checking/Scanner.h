// Cuts texts into words. A word takes the punctuation along that the dictionary knows how to judge.
#pragma once

#include "Core/API/SpellerSuite.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>

bool IsWordCharacter(char character);
// False for a separator. Typographic quotes become plain ones.
bool AppendWordCharacter(char character, std::string& word);

// Letters and digits of double width, which only a double-byte system has. The first is 0 for other pairs.
char FullWidthToSingleByte(char lead, char trail);
bool HasTwoByteCharacter(std::string_view text);
bool IsFullWidthWord(std::string_view word);
std::string NarrowFullWidthWord(std::string_view word);
std::string ToFullWidth(std::string_view text);

struct Word {
    int32_t start, length; // in bytes of the text
    std::string letters;   // of single width
};
// Whether pairs of bytes are characters at a position; null for nowhere.
using PairTest = std::function<bool(int32_t position)>;
// The next word from a position on, which moves behind it. A very long one comes in pieces. Words of single
// and of double width that touch are two unless `joinsWidths`.
std::optional<Word> NextWord(std::string_view text, int32_t& position, const PairTest& hasPairs = nullptr,
                             bool joinsWidths = false);
// For one of the host's texts: by its fonts.
PairTest PairsIn(ObjectRef object);

int32_t CheckTextRun(const char* text, int32_t length, Block<MisspellingRun>* run, uint8_t checkFirstWord);
int32_t CheckTextRunDbcs(const char* text, int32_t length, Block<MisspellingRun>* run);
