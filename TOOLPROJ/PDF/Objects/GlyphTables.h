// The glyphs that the writer knows, and the codes that the standard encodings give them.
#pragma once

#include <span>
#include <string_view>

struct GlyphRow {
    const char* name;
    char16_t unicode;
};
extern const std::span<const GlyphRow> glyphTable;

// The glyph names of the codes from 0 on, each followed by a blank. The last is the order of the 258 standard
// glyphs of a TrueType font.
extern const std::string_view winAnsiGlyphs, pdfDocGlyphs, standardGlyphs, macRomanGlyphs, macIndexGlyphs;

// Pairs of names that stand for the same glyph, written the same way.
extern const std::string_view equivalentGlyphs;
