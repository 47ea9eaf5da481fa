// The fonts of an export: each is described once, for all pages, and embedded at the end with the characters
// that were shown in it.
#pragma once

#include "TOOLPROJ/PDF/Fonts/FontDictionary.h"
#include "TOOLPROJ/PDF/Fonts/TrueType.h"
#include "TOOLPROJ/PDF/Objects/Pages.h"

#include <map>
#include <set>
#include <string>

struct UsedFontEntry {
    NameId resourceId;
    FontObjects objects;
    uint8_t charset;
    int32_t face; // which of kFaceBold and kFaceItalic its letters have
    TemporaryFile tempFontFile;
    double spaceWidth; // as a part of the size
    UsedChars usedChars;
};

class UsedFonts {
public:
    explicit UsedFonts(CPdfObjectTable& table) : table(table) {}

    // The font must be the one that the view has selected. It is entered in the page's resources.
    UsedFontEntry& SelectFont(int16_t font, int16_t style, bool embedType1, CPdfPageNode& page);

    void EmbedSubsets();
    void TellOtherFonts() const; // those that aren't in the file

private:
    FontRecord LoadFont(int16_t font, bool embedType1);
    UsedFontEntry AddFont(int16_t font, bool embedType1);
    void EmbedTrueTypeSubset(UsedFontEntry& font);

    CPdfObjectTable& table;
    std::map<std::tuple<int16_t, int16_t, int16_t>, UsedFontEntry> byKey; // number, style, kind of text
    std::set<std::string> replacedFonts, neededFonts; // the latter by whoever reads the file
};
