#include "TOOLPROJ/DXF/Characters.h"

#include "Core/API/ZVTOOL.h"
#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel.h"

#include <algorithm>
#include <charconv>

uint32_t DxfCodePage(std::string_view version, std::string_view name) {
    if (version >= "AC1021") return CP_UTF8;
    const uint32_t own = hostGlobals->doubleByteSystem ? 932 : GetACP();
    // "ANSI_1252", "dos437", "DOS850"
    const std::string_view number = name.substr(std::min(name.find_first_of("0123456789"), name.size()));
    uint32_t codePage = 0;
    std::from_chars(number.data(), number.data() + number.size(), codePage);
    return IsValidCodePage(codePage) && codePage != own ? codePage : 0;
}

std::string WithLetterCodes(std::u16string_view letters) {
    std::string text;
    for (const char16_t letter : letters) {
        const std::string own = gdi::EncodeLetter(letter, ANSI_CHARSET);
        char code[] = "\\U+0000";
        if (own.empty()) std::snprintf(code, sizeof code, "\\U+%04X", unsigned(letter));
        text += own.empty() ? code : own;
    }
    return text;
}
