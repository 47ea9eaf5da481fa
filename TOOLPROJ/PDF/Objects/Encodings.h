// Which glyph a font shows for each of the 256 codes, told as differences from a standard encoding. Encodings
// and glyphs go by their names' ids.
#pragma once

#include "TOOLPROJ/PDF/Objects/Objects.h"

#include <array>

using GlyphNames = std::array<NameId, 256>; // 0: the code isn't listed

// kNotDefined, and 0, where the encoding has none. The code of UnicodeEncoding is the character.
NameId CodeToGlyph(uint32_t code, NameId encoding);
uint16_t GlyphToCode(NameId glyph, NameId encoding);
inline uint16_t ConvertCode(uint32_t code, NameId from, NameId to) {
    return GlyphToCode(CodeToGlyph(code, from), to);
}

bool SameGlyph(NameId a, NameId b);

// The standard encoding that comes closest; only the glyphs that differ from it stay listed. UserEncoding
// when there are more of them than the threshold.
NameId ChooseBaseEncoding(GlyphNames& glyphs, int32_t threshold, int32_t& differenceCount);

class CPdfEncoding : public CPdfDictionary {
public:
    CPdfEncoding(NameId base, const GlyphNames& differences);
};
