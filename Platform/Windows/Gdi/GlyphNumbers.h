// Glyphs by their numbers in the font, for which characters of any script are looked up.
#pragma once

#include "Platform/Windows/Gdi/Fonts.h"

constexpr DWORD GGI_MARK_NONEXISTING_GLYPHS = 1;
constexpr WORD kNoGlyph = 0xFFFF;

// The numbers of the font's glyphs for characters of Unicode. One that it doesn't have is 0, the box, or with
// the flag kNoGlyph. Answers the count, GDI_ERROR on failure.
DWORD GetGlyphIndicesW(HDC dc, const char16_t* text, int count, WORD* glyphs, DWORD flags);

// An option of ExtTextOutA: the text is WORDs, the numbers of glyphs. Metafiles take none.
constexpr UINT ETO_GLYPH_INDEX = 0x10;
