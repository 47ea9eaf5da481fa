#include "TOOLPROJ/DXF/Import/TextFonts.h"

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/DXF/FontNames.h"
#include "TOOLPROJ/DXF/Import/Drawing.h"

#include <algorithm>
#include <cstring>

namespace {
int16_t FontNumber(const std::string& name) {
    PascalString text;
    text[0] = uint8_t(std::min<size_t>(name.size(), 255));
    std::memcpy(text + 1, name.data(), text[0]);
    return text[0] ? host->GetFontNumber(text) : int16_t(0);
}

std::string FallbackFont() {
    const Block<InstalledFont> fonts = host->GetInstalledFonts();
    const int32_t count = fonts ? host->GetBlockSize(fonts) / int32_t(sizeof(InstalledFont)) : 0;
    std::vector<std::string> names;
    for (int32_t index = 1; index < count; ++index)
        names.emplace_back(reinterpret_cast<const char*>(fonts[index].name + 1), fonts[index].name[0]);
    for (const char* known : {"Arial", "Helv"})
        if (std::ranges::find(names, known) != names.end()) return known;
    return names.empty() ? "" : names.front();
}

// The document keeps the name, so that another font can be chosen for it.
int16_t MissingFont(const std::string& name) {
    DocumentFont font{};
    font.name[0] = uint8_t(std::min(name.size(), sizeof font.name - 1));
    std::memcpy(font.name + 1, name.data(), font.name[0]);
    return host->AddMissingFont(&font);
}

// Comments name the fonts of the program's own texts, whose styles have names made from them.
bool IsFontOfStyle(const std::string& font, const std::string& style) {
    return !font.empty() && MakeDxfStyleKey(font) == style;
}
} // namespace

int16_t ResolveDxfTextFont(const std::string& style, const std::string& asked) {
    if (const int16_t font = FontNumber(asked)) return font;
    const auto& styles = dxfDrawing.styles;
    const auto found = std::ranges::find(styles, style, &DxfStyleEntry::name);
    if (found != styles.end())
        if (const int16_t font = FontNumber(found->font)) return font;
    if (IsFontOfStyle(asked, style)) return MissingFont(asked);
    if (found != styles.end() && found->hasRealFont) return MissingFont(found->font);
    if (const int16_t font = FontNumber(FallbackFont())) return font;
    return FontNumber("Arial");
}
