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

std::string ToUTF8(std::u16string_view text);
std::u16string FromUTF8(std::string_view text);
bool IsUTF8(std::string_view text);
