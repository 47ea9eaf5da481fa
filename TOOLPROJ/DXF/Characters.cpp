#include "TOOLPROJ/DXF/Characters.h"

#include "Platform/Windows/Kernel.h"

#include <algorithm>
#include <charconv>

uint32_t DxfCodePage(std::string_view version, std::string_view name) {
    if (version >= "AC1021") return CP_UTF8;
    // "ANSI_1252", "dos437", "DOS850"
    const std::string_view number = name.substr(std::min(name.find_first_of("0123456789"), name.size()));
    uint32_t codePage = 0;
    std::from_chars(number.data(), number.data() + number.size(), codePage);
    return IsValidCodePage(codePage) && codePage != GetACP() ? codePage : 0;
}
