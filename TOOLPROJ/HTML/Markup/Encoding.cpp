#include "TOOLPROJ/HTML/Markup/Encoding.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel.h"

#include <algorithm>
#include <cstdio>
#include <vector>

namespace {
constexpr uint32_t kLatinCodePages[] = {437,  850,  852,  857,   860,   861,   863,  865,
                                        1250, 1252, 1254, 10000, 10029, 10079, 10081};

constexpr uint32_t kSymbolCodePage = 42; // of the font Symbol, which shows Greek letters for others

constexpr uint32_t kFirstNamed = 160;
constexpr const char* kNames[] = {
    "nbsp",   "iexcl",  "cent",   "pound",  "curren", "yen",    "brvbar", "sect",   "uml",    "copy",
    "ordf",   "laquo",  "not",    "shy",    "reg",    "macr",   "deg",    "plusmn", "sup2",   "sup3",
    "acute",  "micro",  "para",   "middot", "cedil",  "sup1",   "ordm",   "raquo",  "frac14", "frac12",
    "frac34", "iquest", "Agrave", "Aacute", "Acirc",  "Atilde", "Auml",   "Aring",  "AElig",  "Ccedil",
    "Egrave", "Eacute", "Ecirc",  "Euml",   "Igrave", "Iacute", "Icirc",  "Iuml",   "ETH",    "Ntilde",
    "Ograve", "Oacute", "Ocirc",  "Otilde", "Ouml",   "times",  "Oslash", "Ugrave", "Uacute", "Ucirc",
    "Uuml",   "Yacute", "THORN",  "szlig",  "agrave", "aacute", "acirc",  "atilde", "auml",   "aring",
    "aelig",  "ccedil", "egrave", "eacute", "ecirc",  "euml",   "igrave", "iacute", "icirc",  "iuml",
    "eth",    "ntilde", "ograve", "oacute", "ocirc",  "otilde", "ouml",   "divide", "oslash", "ugrave",
    "uacute", "ucirc",  "uuml",   "yacute", "thorn",  "yuml"};

// Bytes that the code page can't tell are taken as they are.
std::vector<WCHAR> ToWideText(std::string_view text, uint32_t codePage) {
    if (codePage == kSymbolCodePage) {
        std::u16string symbols = gdi::Decode(text, SYMBOL_CHARSET);
        std::erase(symbols, 0); // codes that show nothing
        return {symbols.begin(), symbols.end()};
    }
    std::vector<WCHAR> wide(text.size());
    if (!IsValidCodePage(codePage)) codePage = SystemCodePage();
    const int size = int(text.size());
    if (const int count = size ? MultiByteToWideChar(codePage, 0, text.data(), size, wide.data(), size) : 0;
        count > 0)
        wide.resize(size_t(count));
    else
        std::ranges::transform(text, wide.begin(), [](char c) { return uint8_t(c); });
    return wide;
}

std::string ToUtf8(std::string_view text, uint32_t codePage) {
    std::string result;
    for (const uint32_t c : ToWideText(text, codePage)) {
        const auto tail = [c](int shift) { return char(0x80 | (c >> shift & 0x3f)); };
        if (c < 0x80)
            result += char(c);
        else if (c < 0x800)
            result += {char(0xc0 | c >> 6), tail(0)};
        else
            result += {char(0xe0 | c >> 12), tail(6), tail(0)};
    }
    return result;
}
} // namespace

TextKind CodePageTextKind(uint32_t codePage) {
    return std::ranges::count(kLatinCodePages, codePage) ? kReferencesText : kUtf8Text;
}

uint32_t SystemCodePage() {
    return GetACP();
}

std::string EscapeMarkup(std::string_view text) {
    constexpr std::string_view kEscaped = "<&\">";
    std::string result;
    for (const char c : text)
        if (kEscaped.find(c) == kEscaped.npos)
            result += c;
        else
            result += c == '<' ? "&lt;" : c == '>' ? "&gt;" : c == '"' ? "&quot;" : "&amp;";
    return result;
}

std::string EncodeTextUtf8(std::string_view text, uint32_t codePage) {
    return EscapeMarkup(ToUtf8(text, codePage));
}

std::string EncodeTextReferences(std::string_view text, uint32_t codePage) {
    std::string result;
    for (const uint32_t c : ToWideText(text, codePage))
        if (c < 0x80)
            result += EscapeMarkup(std::string(1, char(c)));
        else if (c >= kFirstNamed && c <= 0xff)
            result += Fill("&%s;", {kNames[c - kFirstNamed]});
        else
            result += "&#" + std::to_string(c) + ';';
    return result;
}

std::string EncodePageText(std::string_view text, uint32_t codePage) {
    return CodePageTextKind(codePage) == kUtf8Text ? EncodeTextUtf8(text, codePage)
                                                   : EncodeTextReferences(text, codePage);
}

std::string UrlOfName(std::string_view name) {
    constexpr std::string_view kHarmful = " \"#%&':<>?\\", kDigits = "0123456789ABCDEF";
    std::string url;
    for (const char c : name)
        if (HasNonAsciiCharacter({&c, 1}) || kHarmful.find(c) != kHarmful.npos)
            url += {'%', kDigits[uint8_t(c) >> 4], kDigits[uint8_t(c) & 15]};
        else
            url += c;
    return url;
}

bool HasNonAsciiCharacter(std::string_view text) {
    return std::ranges::any_of(text, [](char c) { return uint8_t(c) < ' ' || uint8_t(c) > '~'; });
}

std::string ColorText(uint32_t rgb) {
    char text[8];
    std::snprintf(text, sizeof text, "#%06X", rgb & 0xffffff);
    return text;
}

std::string Fill(std::string_view text, std::initializer_list<std::string_view> arguments) {
    std::string result;
    for (const std::string_view argument : arguments) {
        const size_t place = std::min(text.find("%s"), text.find("%d"));
        if (place == text.npos) break;
        result.append(text.substr(0, place)).append(argument);
        text.remove_prefix(place + 2);
    }
    return result.append(text);
}
