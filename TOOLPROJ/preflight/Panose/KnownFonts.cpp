#include "TOOLPROJ/preflight/Panose/Panose.h"

#include <algorithm>
#include <istream>
#include <strings.h>

std::optional<PanoseNumber> GetInstalledFontPanose(HDC display, const std::string& name,
                                                   uint8_t characterSet) {
    constexpr DWORD kTable = 'O' | 'S' << 8 | '/' << 16 | '2' << 24, kPlaceInTable = 32;
    LOGFONTA wanted{};
    wanted.lfCharSet = characterSet;
    name.copy(wanted.lfFaceName, sizeof wanted.lfFaceName - 1);
    const HFONT font = CreateFontIndirectA(&wanted);
    const HGDIOBJ before = SelectObject(display, font);
    PanoseNumber panose{};
    GetFontData(display, kTable, kPlaceInTable, panose.data(), sizeof panose);
    SelectObject(display, before);
    DeleteObject(font);
    if (panose[0] == 0) return {};
    return panose;
}

std::vector<KnownFont> ReadKnownFonts(std::istream& file) {
    std::vector<KnownFont> fonts;
    file.ignore(kKnownFontsHeader);
    for (KnownFont font; file.read(reinterpret_cast<char*>(&font), sizeof font); fonts.push_back(font))
        font.name[sizeof font.name - 1] = 0;
    return fonts;
}

std::optional<PanoseNumber> LookupPanose(const std::vector<KnownFont>& fonts, const std::string& name) {
    const auto order = [&](const KnownFont& font) { return strcasecmp(font.name, name.c_str()); };
    const auto found =
        std::ranges::partition_point(fonts, [&](const KnownFont& font) { return order(font) < 0; });
    if (found == fonts.end() || order(*found) != 0) return {};
    return found->panose;
}
