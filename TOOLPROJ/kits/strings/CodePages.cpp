#include "TOOLPROJ/kits/strings/CodePages.h"

#include "Platform/Windows/Kernel.h"

#include <algorithm>

static char FromUnicode(char16_t character) {
    if (character < 0x80) return char(character);
    for (int code = 0x80; code <= 0xff; ++code) {
        const char own = char(code);
        WCHAR wide = 0;
        MultiByteToWideChar(CP_ACP, 0, &own, 1, &wide, 1);
        if (wide == character) return own;
    }
    return '?';
}

std::string FromCodePage(std::string_view text, uint32_t codePage) {
    std::u16string wide(text.size(), 0);
    const int count =
        MultiByteToWideChar(codePage, 0, text.data(), int(text.size()), wide.data(), int(wide.size()));
    wide.resize(size_t(std::max(count, 0)));
    std::string result(wide.size(), 0);
    std::ranges::transform(wide, result.begin(), FromUnicode);
    return result;
}
