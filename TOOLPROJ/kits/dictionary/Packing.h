// Texts in four bits for each frequent character, and the entries that they hold.
#pragma once

#include "TOOLPROJ/kits/dictionary/Format.h"

#include <string>
#include <string_view>

// With the end code and its padding. Characters below 31 are dropped.
std::string EncodeWord(const DictionaryHeader& header, std::string_view text);
size_t EncodedSize(const DictionaryHeader& header, std::string_view text);

// Told from the packed bytes alone.
constexpr bool EndsGroup(uint8_t before, uint8_t byte) {
    return (byte == 0x0c && before & 0xf) || (byte == 0xcf && !(before & 0xf) && before >= 0x10);
}

// `text` has room for two characters a byte; answers its length. With `stopAtMarker` only the first entry.
size_t DecodeGroup(const DictionaryHeader& header, std::string_view packed, bool stopAtMarker, char* text);

struct WordEntry {
    std::string word; // with a small initial and its variant marks
    bool periodFlag = false, capitalFlag = false;
    int32_t wordClass = 0;

    // As it is stored, but for the class.
    std::string Stored() const;
    // As people write it.
    std::string Written() const;
};
WordEntry StripEntrySuffix(const DictionaryHeader& header, std::string_view text, int16_t classLength);

// Below, at or above 0 as the first sorts before, with or after the second. The one compares the common
// length only.
int CompareCollated(const DictionaryHeader& header, std::string_view first, std::string_view second);
int CompareWords(const DictionaryHeader& header, std::string_view first, std::string_view second);
// Sorts and compares as bytes the way the word collates.
std::string CollationKey(const DictionaryHeader& header, std::string_view word);
