// What the tables of a TrueType font tell, and a font of only those glyphs that a document shows.
#pragma once

#include "TOOLPROJ/PDF/Fonts/FontRecord.h"
#include "TOOLPROJ/PDF/Fonts/TrueTypeFontData.h"

#include <bitset>

// The face's name is the one that the system has for it; it may be empty. A composite font gets no encoding
// and no widths here.
std::optional<FontRecord> DescribeTrueTypeFont(const TrueTypeFontData& data, const std::string& face,
                                               uint8_t charset, bool isComposite);

using UsedChars = std::bitset<256>;

// Empty when it can't be built.
std::string BuildSubset(const TrueTypeFontData& data, const UsedChars& usedChars, uint8_t charset);

// The same from the copy that LoadTrueTypeFont made.
std::string BuildSubset(FilterFile& file, const UsedChars& usedChars, uint8_t charset);
