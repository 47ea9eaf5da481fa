#include "TOOLPROJ/IMPORT/Picture/TextDef.h"

#include "Platform/Windows/Gdi/NamedFonts.h"
#include "TOOLPROJ/IMPORT/Picture/FontNames.h"

namespace import {
namespace {
// With the names for further character sets ("Arial CE"), which palettes don't list.
std::vector<std::string> LoadFontList() {
    std::vector<std::string> names;
    for (const gdi::NamedFont& font : gdi::NamedFonts()) names.push_back(font.name);
    return names;
}

// The number of a font in the document. One that isn't installed gets an entry too, so that the text keeps
// its name.
int16_t FontNumberOf(const std::string& name) {
    DocumentFont font{};
    font.name[0] = uint8_t(name.copy(reinterpret_cast<char*>(font.name + 1), sizeof font.name - 1));
    const int16_t installed = host->GetFontNumber(font.name);
    return installed || name.empty() ? installed : host->AddMissingFont(&font);
}

MappedFont NormalizeImportFontName(const std::string& name, int16_t style) {
    constexpr size_t kLongestName = 127;
    static FontNameMap fonts(LoadFontList());
    return fonts.MapPostScriptFontName(CleanFontName(name.substr(0, kLongestName)), style);
}
} // namespace

void CFontInfo::SetImportFontName(std::string_view name) {
    if (name.empty() || name.front() == 0) {
        fontNumber = hostGlobals->currentDocument->textFont;
        missingFont = false;
        return;
    }
    std::string letters(name);
    std::erase(letters, '\0');
    const MappedFont mapped = NormalizeImportFontName(letters, style);
    faceName = mapped.name;
    style = mapped.style;
    missingFont = !mapped.isInstalled;
    fontNumber = FontNumberOf(faceName);
}

void CFontInfo::SetTextParam(double height, int32_t mode) {
    if (mode == kHeightKeepsSize) return;
    size = mode == kHeightIsSize ? height : std::trunc(height * 1.36 + 0.5 + height * 0.01);
}

void CTextOrientation::SetTextOrientation(DoublePoint up, DoublePoint base, const CoordMapping& mapping) {
    const double lengths = Length(up) * Length(base);
    if (!std::isnormal(lengths)) return;
    orientationClass = up.y < 0 && base.x < 0 ? 2 : up.y > 0 && base.x > 0 ? 1 : 0;
    if (Cross(base, up) < 0) {
        up.y = -up.y;
        base.y = -base.y;
    }
    sine = mapping.dirX * base.y / Length(base) * mapping.dirY;
    cosine = mapping.dirX * base.x / Length(base);
    skewC = Cross(up, base) / lengths * mapping.dirY;
    skewD = Dot(up, base) / lengths;
}

double CTextOrientation::GetOrientationRatio() const {
    constexpr double kSlight = 0.1;
    return std::abs(skewC) >= kSlight && std::abs(skewD) >= kSlight ? skewD / skewC : 0;
}

} // namespace import
