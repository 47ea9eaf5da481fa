#include "TOOLPROJ/DXF/FontNames.h"

#include <cctype>
#include <cstdint>

std::string MakeDxfStyleKey(const std::string& fontName) {
    constexpr size_t kLongestName = 8;
    std::string name;
    for (const char c : fontName)
        if (c != ' ' && name.size() < kLongestName) name += char(std::toupper(uint8_t(c)));
    return name;
}
