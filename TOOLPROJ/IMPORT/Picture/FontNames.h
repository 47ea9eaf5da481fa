// From the PostScript names of fonts in foreign files to the fonts that are installed.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

struct MappedFont {
    std::string name;  // as it was, when no installed font fits
    int16_t style = 0; // kFaceBold, kFaceItalic
    bool isInstalled = false;
};

class FontNameMap {
public:
    // The names of the installed fonts.
    explicit FontNameMap(const std::vector<std::string>& fonts);

    // "TimesNewRomanPS-BoldMT" is "Times New Roman" in bold. A very short name keeps the style it is given.
    MappedFont MapPostScriptFontName(const std::string& name, int16_t style);

private:
    struct Entry {
        std::string fullName, key;
    };
    const Entry* Find(const std::string& key) const;

    std::vector<Entry> fontEntries;
    std::string lastInput;
    MappedFont lastResult;
};

// Leaves the letters, digits and spaces of what follows the first colon.
std::string CleanFontName(std::string name);
