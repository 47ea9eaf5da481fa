#include "Platform/Windows/Kernel/CodePages.h"

#include "Platform/Windows/Kernel.h"
#include "Platform/Windows/Kernel/OwnCodePages.h"

#include <algorithm>
#include <cstring>
#include <cwctype>
#include <iconv.h>
#include <map>
#include <memory>
#include <string>

namespace {
constexpr UINT kCodePages[] = {437,  850,  852,  855,  857,  860,  861,  863,   865,
                               866,  869,  874,  932,  936,  949,  950,  1250,  1251,
                               1252, 1253, 1254, 1255, 1256, 1257, 1258, 10000, 65001};

// Code page 1252 from 0x80 to 0x9F; the rest of it is Latin-1. The five free places hold their own number.
constexpr char16_t kWesternSpecials[] = {0x20AC, 0x0081, 0x201A, 0x0192, 0x201E, 0x2026, 0x2020, 0x2021,
                                         0x02C6, 0x2030, 0x0160, 0x2039, 0x0152, 0x008D, 0x017D, 0x008F,
                                         0x0090, 0x2018, 0x2019, 0x201C, 0x201D, 0x2022, 0x2013, 0x2014,
                                         0x02DC, 0x2122, 0x0161, 0x203A, 0x0153, 0x009D, 0x017E, 0x0178};

char WesternCharacter(char16_t character) {
    if (character < 0x80 || (character >= 0xA0 && character <= 0xFF)) return char(character);
    const auto special = std::find(std::begin(kWesternSpecials), std::end(kWesternSpecials), character);
    return special == std::end(kWesternSpecials) ? '?' : char(0x80 + (special - kWesternSpecials));
}

const char* ConverterName(UINT codePage, char (&name)[16]) {
    if (codePage == CP_UTF8) return "UTF-8";
    std::snprintf(name, sizeof name,
                  codePage == 936     ? "GBK"
                  : codePage == 949   ? "UHC"
                  : codePage == 950   ? "BIG5"
                  : codePage == 10000 ? "MACINTOSH"
                                      : "CP%u",
                  codePage);
    return name;
}

struct ConverterCloser {
    using pointer = iconv_t;
    void operator()(iconv_t converter) const { iconv_close(converter); }
};

// Null when there is none. It stays open: some texts come letter by letter, and for many code pages each
// opening would load a library.
iconv_t ConverterBetween(const char* from, const char* to) {
    static thread_local std::map<std::string, std::unique_ptr<iconv_t, ConverterCloser>> opened;
    auto& converter = opened[std::string(from) + '>' + to];
    if (!converter)
        if (const iconv_t made = iconv_open(to, from); made != iconv_t(-1)) converter.reset(made);
    return converter.get();
}

// What has no counterpart is replaced, unit by unit of the source.
std::string Convert(std::string_view text, const char* from, const char* to, size_t unit,
                    std::string_view replacement) {
    const iconv_t converter = ConverterBetween(from, to);
    std::string result;
    if (!converter) return result;
    char* source = const_cast<char*>(text.data());
    size_t left = text.size();
    // A converter that joins letters with their marks holds the last one back until it is called without a
    // source.
    for (bool isLast = false; !isLast;) {
        isLast = left == 0;
        char buffer[1024];
        char* end = buffer;
        size_t room = sizeof buffer;
        const size_t outcome = iconv(converter, isLast ? nullptr : &source, &left, &end, &room);
        const int reason = errno;
        result.append(buffer, end);
        if (outcome != size_t(-1) || reason == E2BIG) continue;
        result += replacement;
        const size_t skipped = std::min(unit, left);
        source += skipped;
        left -= skipped;
    }
    return result;
}
} // namespace

// Most texts in UTF-8 have no other letters, and need no converter.
template <class Text> static bool IsPlain(const Text& text, unsigned codePage) {
    return codePage == CP_UTF8 &&
           std::ranges::all_of(text, [](auto unit) { return unit >= 0 && unit < 0x80; });
}

std::string FromUnicode(std::u16string_view text, unsigned codePage) {
    if (codePage == kWesternCodePage || IsPlain(text, codePage)) {
        std::string result(text.size(), 0);
        std::transform(text.begin(), text.end(), result.begin(), WesternCharacter);
        return result;
    }
    if (const std::u16string_view letters = OwnLetters(codePage); !letters.empty()) {
        std::string result(text.size(), 0);
        std::ranges::transform(text, result.begin(), [&](char16_t letter) {
            const size_t place = letters.find(letter);
            return letter < 0x80 ? char(letter) : place == letters.npos ? '?' : char(0x80 + place);
        });
        return result;
    }
    char name[16];
    const std::string_view bytes(reinterpret_cast<const char*>(text.data()), text.size() * 2);
    return Convert(bytes, "UTF-16LE", ConverterName(codePage, name), 2, "?");
}

std::u16string ToUnicode(std::string_view text, unsigned codePage) {
    if (codePage == kWesternCodePage || IsPlain(text, codePage)) {
        std::u16string result(text.size(), 0);
        std::transform(text.begin(), text.end(), result.begin(), [](char character) {
            const uint8_t code = uint8_t(character);
            return code >= 0x80 && code < 0xA0 ? kWesternSpecials[code - 0x80] : char16_t(code);
        });
        return result;
    }
    if (const std::u16string_view letters = OwnLetters(codePage); !letters.empty()) {
        std::u16string result(text.size(), 0);
        std::ranges::transform(text, result.begin(), [&](char character) {
            const uint8_t code = uint8_t(character);
            return code < 0x80 ? char16_t(code) : letters[code - 0x80];
        });
        return result;
    }
    char name[16];
    const std::string bytes =
        Convert(text, ConverterName(codePage, name), "UTF-16LE", 1, std::string_view("\xFD\xFF", 2));
    std::u16string result(bytes.size() / 2, 0);
    std::memcpy(result.data(), bytes.data(), result.size() * 2);
    return result;
}

// The C library knows the letters of all alphabets in a locale of Unicode.
static locale_t UnicodeLocale() {
    static const locale_t locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    return locale;
}

char16_t ToCapital(char16_t letter) {
    return UnicodeLocale() ? char16_t(towupper_l(letter, UnicodeLocale())) : letter;
}

char16_t ToSmall(char16_t letter) {
    return UnicodeLocale() ? char16_t(towlower_l(letter, UnicodeLocale())) : letter;
}

bool IsLetterOrDigit(char16_t character) {
    const bool isAccent = character >= 0x300 && character < 0x370;
    return isAccent || (UnicodeLocale() && iswalnum_l(character, UnicodeLocale()));
}

std::string ToUTF8(std::u16string_view text) {
    return FromUnicode(text, CP_UTF8);
}
std::u16string FromUTF8(std::string_view text) {
    return ToUnicode(text, CP_UTF8);
}

bool IsUTF8(std::string_view text) {
    return FromUTF8(text).find(u'\xFFFD') == std::u16string::npos;
}

static bool keepsNamesInUTF8 = false;

void KeepNamesInUTF8(bool keeps) {
    keepsNamesInUTF8 = keeps;
}

std::string NameFromUTF8(const std::string& text) {
    if (keepsNamesInUTF8) return text;
    const std::string name = FromUnicode(FromUTF8(text));
    return NameToUTF8(name) == text ? name : text;
}

std::string NameToUTF8(const std::string& name, unsigned codePage) {
    return IsUTF8(name) ? name : ToUTF8(ToUnicode(name, codePage));
}

std::string CutName(const std::string& name, size_t longest) {
    if (name.size() <= longest) return name;
    const auto isInsideLetter = [&](size_t at) { return (name[at] & 0xC0) == 0x80; };
    while (longest > 0 && isInsideLetter(longest) && IsUTF8(name)) --longest;
    return name.substr(0, longest);
}

UINT GetACP() {
    return kWesternCodePage;
}

BOOL IsValidCodePage(UINT codePage) {
    return std::ranges::count(kCodePages, codePage) || !OwnLetters(codePage).empty();
}

int MultiByteToWideChar(UINT codePage, DWORD, const char* text, int length, WCHAR* wide, int size) {
    if (codePage == CP_ACP) codePage = GetACP();
    if (!IsValidCodePage(codePage) || !text || length == 0) {
        SetLastError(ERROR_INVALID_PARAMETER);
        return 0;
    }
    const size_t count = length < 0 ? std::strlen(text) + 1 : size_t(length);
    const std::u16string converted = ToUnicode({text, count}, codePage);
    if (size == 0) return int(converted.size());
    if (size_t(size) < converted.size()) {
        SetLastError(ERROR_INSUFFICIENT_BUFFER);
        return 0;
    }
    std::copy(converted.begin(), converted.end(), wide);
    return int(converted.size());
}
