// From texts in a code page or UTF-8 to what may stand in a page.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

enum TextKind { kReferencesText = 2, kUtf8Text = 3 };
TextKind CodePageTextKind(uint32_t codePage);
uint32_t SystemCodePage();

// In each of these < & " and > are references. The last takes the form that suits the code page.
std::string EncodeTextUtf8(std::string_view text, uint32_t codePage);
std::string EncodeTextReferences(std::string_view text, uint32_t codePage);
std::string EncodePageText(std::string_view text, uint32_t codePage = SystemCodePage());

std::string EscapeMarkup(std::string_view text); // of UTF-8

// A file's name as it may stand in a URL, an attribute or a script's text.
std::string UrlOfName(std::string_view name);

// Control characters count too.
bool HasNonAsciiCharacter(std::string_view text);

std::string ColorText(uint32_t rgb); // "#E04020"

// The text with the arguments in the places of its "%s" and "%d".
std::string Fill(std::string_view text, std::initializer_list<std::string_view> arguments);
