#include "TOOLPROJ/DXF/FontNames.h"

#include <cctype>

std::string MakeDxfStyleKey(const uint8_t* fontName) {
    constexpr size_t kLongestName = 8;
    std::string name;
    for (int i = 1; i <= fontName[0] && name.size() < kLongestName; ++i)
        if (fontName[i] != ' ') name += char(std::toupper(fontName[i]));
    return name;
}
