// Character sets of fonts, and what their codes mean in Unicode.
#pragma once

#include "Platform/Windows/Types.h"
#include <string>
#include <string_view>
#include <vector>

namespace gdi {

// Beside those of Windows; Kernel/OwnCodePages.h tells of them.
constexpr BYTE VIETNAMESE_LETTERS_CHARSET = 164, FURTHER_LETTERS_CHARSET = 165, VIETNAMESE_KEYS_CHARSET = 166;

// The code page of a character set; 0 when there is none.
UINT CodePageOf(BYTE charSet);

// The bit of FURTHER_LETTERS_CHARSET, which no font names.
constexpr int kFurtherLettersBit = 15;

// What a font that covers the given code pages (its record's 64 bits) can be asked for.
struct ScriptName {
    BYTE charSet;
    const char* name;
};
std::vector<ScriptName> ScriptsOf(uint64_t codePageBits);

// The characters of a text, of which each has one byte, or two behind a lead byte. Fonts of DEFAULT_CHARSET,
// which windows have, show texts as names are: of code page 1252 or in UTF-8.
std::u16string Decode(std::string_view text, BYTE charSet);
// The bytes of a letter; none when the set lacks it.
std::string EncodeLetter(char16_t letter, BYTE charSet);
// Another that looks the same, for the Romanian letters, the spaces and the signs of today that no set has.
char16_t KnownLetterFor(char16_t letter);
// Whether a byte is the first of two.
bool IsLeadByte(char byte, BYTE charSet);
// How many bytes a letter of UTF-8 has that begins with this one.
size_t UTF8Size(char first);

// One character by its code, of which a double-byte one has the first byte above the second.
char16_t DecodeCode(UINT code, BYTE charSet);

} // namespace gdi
