#include "TOOLPROJ/PDF/Fonts/Letters.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Kernel.h"

#include <cstdio>
#include <string_view>

Characters CodesToUnicode(uint8_t charset) {
    CHARSETINFO info{};
    TranslateCharsetInfo(charset, &info, TCI_SRCCHARSET);
    Characters characters{};
    for (uint32_t code = 1; code < characters.size(); ++code) {
        const char byte = char(code);
        WCHAR character = 0;
        if (!MultiByteToWideChar(info.ciACP, 0, &byte, 1, &character, 1))
            character = ConvertCode(code, "WinAnsiEncoding"_name, "UnicodeEncoding"_name);
        characters[code] = character;
    }
    return characters;
}

// By the writer's names of these letters readers look for the signs of increment, ohm and micro, which the
// font may lack, or for nothing.
NameId NameOfLetter(char16_t letter) {
    constexpr std::u16string_view kMisread = // Delta, Omega, mu, alpha with tonos, final sigma, Io, an eighth
        u"\u0394\u03A9\u03BC\u03AC\u03C2\u0401\u215B";
    if (kMisread.find(letter) == kMisread.npos) return CodeToGlyph(letter, "UnicodeEncoding"_name);
    char name[8];
    std::snprintf(name, sizeof name, "uni%04X", unsigned(letter));
    return GetNameIdForText(name);
}
