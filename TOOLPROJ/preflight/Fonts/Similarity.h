// What is proposed in the place of a font that isn't installed.
#pragma once

#include "Core/API/ZVTOOL.h"
#include "TOOLPROJ/preflight/Panose/Panose.h"

#include <algorithm>

struct FontName {
    std::string name;
    uint8_t characterSet;
};
// Without those for vertical text.
std::vector<FontName> InstalledFontNames();

inline std::string TextOf(const uint8_t* lengthPrefixed, size_t room) {
    return {lengthPrefixed + 1, lengthPrefixed + 1 + std::min<size_t>(*lengthPrefixed, room - 1)};
}

// A document may describe a font of its own, in a record with the font's number. Null when it is too short.
struct StoredPanose {
    uint8_t version[4];
    PanoseNumber panose;
};
StoredPanose* StoredPanoseIn(DocResourceRef record);

// The user's earlier choices, in the host's preferences.
void StoreFontMapping(const std::string& missing, const std::string& substitute);

constexpr int32_t kScoreOfMapping = -99999;
struct Proposal {
    size_t font;   // among the installed ones
    int32_t score; // the distance
};
std::optional<Proposal> FindSimilarFont(const std::string& name, int16_t number,
                                        const std::vector<FontName>& installed);
