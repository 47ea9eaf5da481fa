// Texts in the code pages of Windows, and in Unicode.
#pragma once

#include <string>
#include <string_view>

constexpr unsigned kWesternCodePage = 1252;

// Characters that the code page doesn't have become question marks.
std::string FromUnicode(std::u16string_view text, unsigned codePage = kWesternCodePage);
std::u16string ToUnicode(std::string_view text, unsigned codePage = kWesternCodePage);

// The letter itself when it has no such form.
char16_t ToCapital(char16_t letter);
char16_t ToSmall(char16_t letter);
// Of any alphabet, also an accent that stands behind its letter.
bool IsLetterOrDigit(char16_t character);

std::string ToUTF8(std::u16string_view text);
std::u16string FromUTF8(std::string_view text);
bool IsUTF8(std::string_view text);

// Names of layers, pages, files and the like, as documents and modules hold them: in the western code page
// where that gives the name back, else in UTF-8.
std::string NameFromUTF8(const std::string& text);
std::string NameToUTF8(const std::string& name, unsigned codePage = kWesternCodePage);

// On a system with another code page, where western letters would be taken for its own, all are in UTF-8.
void KeepNamesInUTF8(bool keeps);

// As much of a name as fits into so many bytes, without half a letter at the end.
std::string CutName(const std::string& name, size_t longest);
