// The characters of texts, which have the codes of Windows 1252, beside those of the dictionary: letters
// without accents, straight quotes, and dashes by the codes of Format.h.
#pragma once

#include <string>
#include <string_view>

// Accented ones too.
bool IsTextLetter(char c);
char RaiseInText(char c);
char LowerInText(char c);

// What stands for a character in the dictionary: one or two, or none for a soft hyphen.
std::string_view DictionaryForm(char c);
std::string ToDictionary(std::string_view text);
// A suggestion for a word, as texts have it. What both begin and end with stays as it was written, such as
// the quotes; accents do when the word has the same letters.
std::string ToText(std::string_view suggestion, std::string_view written);
