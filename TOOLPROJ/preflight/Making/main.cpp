// make-panose FILE: describes the installed fonts, also under the names of those that they stand in for.
#include "TOOLPROJ/preflight/Panose/Panose.h"

#include <fstream>
#include <iostream>
#include <map>
#include <set>
#include <strings.h>

namespace {
struct WithoutCase {
    bool operator()(const std::string& a, const std::string& b) const {
        return strcasecmp(a.c_str(), b.c_str()) < 0;
    }
};

// Those of one row have the measures or the looks of the first.
const std::vector<std::string> kStandIns[] = {
    {"Liberation Sans",
     "Arial",
     "ArialMT",
     "Helvetica",
     "Helv",
     "MS Sans Serif",
     "Helvetica Neue",
     "Univers",
     "Calibri",
     "Candara",
     "Corbel",
     "Segoe UI",
     "Trebuchet MS",
     "Franklin Gothic Medium",
     "Century Gothic",
     "Avant Garde",
     "AvantGarde",
     "Futura",
     "Gill Sans",
     "Gill Sans MT",
     "Optima",
     "Myriad",
     "Myriad Pro",
     "Frutiger"},
    {"Liberation Sans Narrow", "Arial Narrow", "Helvetica Narrow", "Helvetica-Narrow"},
    {"Liberation Serif",
     "Times New Roman",
     "TimesNewRomanPSMT",
     "Times",
     "Times-Roman",
     "Tms Rmn",
     "MS Serif",
     "Palatino",
     "Palatino Linotype",
     "Book Antiqua",
     "Garamond",
     "Adobe Garamond",
     "Adobe Garamond Pro",
     "Century Schoolbook",
     "New Century Schoolbook",
     "NewCenturySchlbk",
     "Century",
     "Bookman",
     "Bookman Old Style",
     "Baskerville",
     "Bodoni",
     "Caslon",
     "Cambria",
     "Constantia",
     "Minion",
     "Minion Pro",
     "Goudy Old Style",
     "Perpetua"},
    {"Liberation Mono", "Courier New", "CourierNewPSMT", "Courier"},
    {"DejaVu Sans", "Verdana", "Tahoma", "Geneva", "Lucida Grande", "Lucida Sans", "Lucida Sans Unicode"},
    {"DejaVu Sans Mono", "Lucida Console", "Monaco", "Menlo", "Consolas", "Andale Mono"},
    {"DejaVu Serif", "Georgia", "New York", "Charter", "Lucida Bright"},
};

using Names = std::set<std::string, WithoutCase>;

int AddName(const LOGFONTA* font, const TEXTMETRICA*, DWORD, LPARAM names) {
    reinterpret_cast<Names*>(names)->insert(font->lfFaceName);
    return 1;
}

std::map<std::string, PanoseNumber, WithoutCase> DescribeFonts() {
    const HDC display = CreateDCA("DISPLAY", nullptr, nullptr, nullptr);
    Names installed;
    LOGFONTA every{};
    every.lfCharSet = DEFAULT_CHARSET;
    EnumFontFamiliesExA(display, &every, AddName, reinterpret_cast<LPARAM>(&installed), 0);
    std::map<std::string, PanoseNumber, WithoutCase> fonts;
    for (const std::string& name : installed)
        if (const auto panose = GetInstalledFontPanose(display, name, DEFAULT_CHARSET)) fonts[name] = *panose;
    DeleteDC(display);
    for (const auto& names : kStandIns)
        if (const auto standIn = fonts.find(names[0]); standIn != fonts.end())
            for (const std::string& name : names) fonts.emplace(name, standIn->second);
    return fonts;
}
} // namespace

int main(int count, char** arguments) {
    std::ofstream file(count == 2 ? arguments[1] : "", std::ios::binary);
    file << std::string(kKnownFontsHeader, 0);
    for (const auto& [name, panose] : DescribeFonts()) {
        KnownFont font{{}, {}, panose};
        name.copy(font.name, sizeof font.name - 1);
        file.write(reinterpret_cast<const char*>(&font), sizeof font);
    }
    if (file.flush()) return 0;
    std::cerr << "It is: make-panose FILE, with a file that can be written.\n";
    return 1;
}
