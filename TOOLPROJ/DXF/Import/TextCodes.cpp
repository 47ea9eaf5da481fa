#include "TOOLPROJ/DXF/Import/TextCodes.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"
#include "TOOLPROJ/DXF/Texts.h"
#include "TOOLPROJ/kits/strings/DoubleByte.h"

#include <cctype>
#include <charconv>
#include <string_view>

namespace {
constexpr struct {
    char code;
    int32_t text;
} kSymbols[] = {{'d', 1054}, {'p', 1055}, {'c', 1056}};

// What stands for "%%" and the code. Underlining stays as it is: the text is cut there later.
std::string DecodeDxfEscape(char given) {
    const auto isCode = [given](char code) { return std::tolower(uint8_t(given)) == code; };
    if (isCode('u')) return "%%u";
    const char code = given;
    char text[80] = {code};
    for (const auto& symbol : kSymbols)
        if (isCode(symbol.code)) LoadModuleText(text, symbol.text);
    return {text[0]};
}

// Drawings that don't name their code page may have symbols of old fonts.
char PlainCharacter(char character) {
    if (dxfDrawing.stream.codePage || !dxfDrawing.header.codePage.empty()) return character;
    switch (uint8_t(character)) {
    case 127:
        return char(161);
    case 128:
        return char(177);
    case 129:
        return char(191);
    }
    return character;
}

// "%%176" is the character of that number in the drawing's code page. 0 when no three digits follow the
// marks.
char CharacterOfNumber(std::string_view text) {
    constexpr size_t kLength = 3;
    const std::string_view digits = text.substr(0, kLength);
    uint8_t number = 0;
    const auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    const bool isWhole = digits.size() == kLength && end == digits.data() + kLength;
    return isWhole && error == std::errc() && number >= ' ' ? char(number) : char(0);
}

// "\U+20AC" is a euro sign. Answers how many characters the code takes, 0 for none.
size_t TakeUnicode(std::string_view text, std::u16string& decoded) {
    constexpr std::string_view kStart = "\\U+";
    constexpr size_t kLength = 7;
    if (text.size() < kLength || !text.starts_with(kStart)) return 0;
    uint16_t character = 0;
    const char* const end = text.data() + kLength;
    if (std::from_chars(text.data() + kStart.size(), end, character, 16).ptr != end) return 0;
    decoded += char16_t(character);
    return kLength;
}
} // namespace

std::u16string DecodeDxfText(const std::string& text) {
    constexpr unsigned kJapaneseCodePage = 932;
    const bool hasPairs = hostGlobals->doubleByteSystem && !dxfDrawing.stream.codePage;
    const auto letters = [&](const std::string& bytes) {
        return ToUnicode(bytes, hasPairs ? kJapaneseCodePage : kWesternCodePage);
    };
    std::u16string decoded;
    for (size_t place = 0; place < text.size(); ++place) {
        if (const size_t length = TakeUnicode(std::string_view(text).substr(place), decoded)) {
            place += length - 1;
            continue;
        }
        if (hasPairs && IsLeadByte(uint8_t(text[place]))) {
            decoded += letters(text.substr(place++, 2));
            continue;
        }
        if (text.compare(place, 2, "%%") != 0) {
            decoded += letters({PlainCharacter(text[place])});
            continue;
        }
        place += 2;
        if (place == text.size()) break;
        if (const char numbered = CharacterOfNumber(std::string_view(text).substr(place))) {
            const uint32_t codePage = dxfDrawing.stream.codePage;
            const bool isNamed = codePage && codePage != CP_UTF8;
            const char character = PlainCharacter(numbered);
            decoded += ToUnicode({&character, 1}, isNamed ? codePage : kWesternCodePage);
            place += 2;
            continue;
        }
        decoded += ToUnicode(DecodeDxfEscape(text[place])); // our own signs, whatever the file's letters are
    }
    return decoded;
}
