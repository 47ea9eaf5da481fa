#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Gdi/Fonts.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "Platform/Windows/Kernel/OwnCodePages.h"
#include <algorithm>
#include <array>
#include <iterator>
#include <map>

namespace {

struct CharacterSet {
    BYTE charSet;
    UINT codePage;
    int bit; // in FONTSIGNATURE::fsCsb and a font's own record
    const char* name;
};
constexpr CharacterSet kSets[] = {
    {ANSI_CHARSET, 1252, 0, "Western"},
    {EASTEUROPE_CHARSET, 1250, 1, "Central European"},
    {RUSSIAN_CHARSET, 1251, 2, "Cyrillic"},
    {GREEK_CHARSET, 1253, 3, "Greek"},
    {TURKISH_CHARSET, 1254, 4, "Turkish"},
    {HEBREW_CHARSET, 1255, 5, "Hebrew"},
    {ARABIC_CHARSET, 1256, 6, "Arabic"},
    {BALTIC_CHARSET, 1257, 7, "Baltic"},
    {VIETNAMESE_CHARSET, 1258, 8, "Vietnamese"},
    {THAI_CHARSET, 874, 16, "Thai"},
    {SHIFTJIS_CHARSET, 932, 17, "Japanese"},
    {GB2312_CHARSET, 936, 18, "CHINESE_GB2312"},
    {HANGUL_CHARSET, 949, 19, "Hangul"},
    {CHINESEBIG5_CHARSET, 950, 20, "CHINESE_BIG5"},
    {SYMBOL_CHARSET, 42, 31, "Symbol"},
    {gdi::VIETNAMESE_LETTERS_CHARSET, kVietnameseCodePage, 8, "Vietnamese"},
    {gdi::VIETNAMESE_KEYS_CHARSET, kVietnameseKeysCodePage, 8, "Vietnamese"},
    {gdi::FURTHER_LETTERS_CHARSET, kFurtherCodePage, gdi::kFurtherLettersBit, "Further"},
};

// What the face Symbol has from 0x20 to 0x7E and from 0xA0 on.
constexpr char16_t kSymbols[] = u" !∀#∃%&∋()∗+,−./0123456789:;<=>?"
                                u"≅ΑΒΧ∆ΕΦΓΗΙϑΚΛΜΝΟΠΘΡΣΤΥςΩΞΨΖ[∴]⊥_"
                                u"‾αβχδεφγηιϕκλμνοπθρστυϖωξψζ{|}∼";
constexpr char16_t kMoreSymbols[] = u"€ϒ′≤⁄∞ƒ♣♦♥♠↔←↑→↓°±″≥×∝∂•÷≠≡≈…⏐⎯↵"
                                    u"ℵℑℜ℘⊗⊕∅∩∪⊃⊇⊄⊂⊆∈∉∠∇®©™∏√⋅¬∧∨⇔⇐⇑⇒⇓"
                                    u"◊⟨®©™∑⎛⎜⎝⎡⎢⎣⎧⎨⎩⎪\0⟩∫⌠⎮⌡⎞⎟⎠⎤⎥⎦⎫⎬⎭";
static_assert(std::size(kSymbols) - 1 == 0x7F - 0x20 && std::size(kMoreSymbols) - 1 == 0xFF - 0xA0);

char16_t SymbolOf(uint8_t code) {
    if (code >= 0x20 && code < 0x7F) return kSymbols[code - 0x20];
    return code >= 0xA0 && code < 0xFF ? kMoreSymbols[code - 0xA0] : 0;
}

// The letters behind single bytes from 0x80 on.
using UpperHalf = std::array<char16_t, 0x80>;

const UpperHalf& UpperHalfOf(BYTE charSet) {
    static std::map<BYTE, UpperHalf> known;
    const auto [found, isNew] = known.try_emplace(charSet);
    for (UINT i = 0; isNew && i < found->second.size(); i++)
        if (!gdi::IsLeadByte(char(0x80 + i), charSet)) found->second[i] = gdi::DecodeCode(0x80 + i, charSet);
    return found->second;
}

} // namespace

namespace gdi {

UINT CodePageOf(BYTE charSet) {
    const auto* set = std::find_if(std::begin(kSets), std::end(kSets),
                                   [&](const CharacterSet& row) { return row.charSet == charSet; });
    return set == std::end(kSets) ? 0 : set->codePage;
}

std::vector<ScriptName> ScriptsOf(uint64_t codePageBits) {
    std::vector<ScriptName> scripts;
    for (const CharacterSet& set : kSets) {
        if (codePageBits >> set.bit & 1) scripts.push_back({set.charSet, set.name});
    }
    return scripts;
}

std::u16string Decode(std::string_view text, BYTE charSet) {
    if (charSet == DEFAULT_CHARSET) return FromUTF8(NameToUTF8(std::string(text)));
    if (charSet == VIETNAMESE_CHARSET && text.size() > 1) { // or letters would join with their marks
        std::u16string characters;
        for (size_t i = 0; i < text.size(); i++) characters += Decode(text.substr(i, 1), charSet);
        return characters;
    }
    if (charSet != SYMBOL_CHARSET) {
        const UINT codePage = CodePageOf(charSet);
        return ToUnicode(text, codePage ? codePage : kWesternCodePage);
    }
    std::u16string symbols(text.size(), 0);
    std::transform(text.begin(), text.end(), symbols.begin(),
                   [](char code) { return SymbolOf(uint8_t(code)); });
    return symbols;
}

std::string EncodeLetter(char16_t letter, BYTE charSet) {
    if (charSet == SYMBOL_CHARSET) {
        for (int code = ' '; letter && code <= 0xFF; code++)
            if (SymbolOf(uint8_t(code)) == letter) return std::string(1, char(code));
        return "";
    }
    if (letter < 0x80) return std::string(1, char(letter));
    if (letter == u'\xFFFD') return ""; // stands for what couldn't be read
    const UpperHalf& upper = UpperHalfOf(charSet);
    if (const auto found = std::ranges::find(upper, letter); found != upper.end())
        return std::string(1, char(0x80 + (found - upper.begin())));
    if (!IsLeadByte('\x81', charSet)) return "";
    const UINT codePage = CodePageOf(charSet);
    const std::u16string_view one(&letter, 1);
    const std::string bytes = FromUnicode(one, codePage);
    return ToUnicode(bytes, codePage) == one ? bytes : "";
}

char16_t KnownLetterFor(char16_t letter) {
    constexpr std::u16string_view kNew = u"\x218\x219\x21A\x21B\x2BC\x2009\x2011\x202F",
                                  kKnown = u"\x15E\x15F\x162\x163\x2019 -\xA0";
    static_assert(kNew.size() == kKnown.size());
    const size_t found = kNew.find(letter);
    return found == kNew.npos ? letter : kKnown[found];
}

bool IsLeadByte(char byte, BYTE charSet) {
    const uint8_t code = uint8_t(byte);
    switch (charSet) {
    case SHIFTJIS_CHARSET:
        return (code >= 0x81 && code <= 0x9F) || (code >= 0xE0 && code <= 0xFC);
    case GB2312_CHARSET:
    case HANGUL_CHARSET:
    case CHINESEBIG5_CHARSET:
        return code >= 0x81 && code <= 0xFE;
    }
    return false;
}

size_t UTF8Size(char first) {
    const uint8_t byte = uint8_t(first);
    return byte < 0xC0 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
}

char16_t DecodeCode(UINT code, BYTE charSet) {
    const char bytes[] = {char(code >> 8), char(code)};
    const std::u16string character =
        Decode(code > 0xFF ? std::string_view(bytes, 2) : std::string_view(bytes + 1, 1), charSet);
    return character.empty() ? 0 : character[0];
}

} // namespace gdi

using namespace gdi;

BOOL TranslateCharsetInfo(uintptr_t source, CHARSETINFO* info, DWORD sourceKind) {
    for (const CharacterSet& set : kSets) {
        const uintptr_t value = sourceKind == TCI_SRCCHARSET ? set.charSet : set.codePage;
        if (value != source || sourceKind < TCI_SRCCHARSET || sourceKind > TCI_SRCCODEPAGE) continue;
        *info = {set.charSet, set.codePage, {{}, {1u << set.bit, 0}}};
        return TRUE;
    }
    return FALSE;
}
