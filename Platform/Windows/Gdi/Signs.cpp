#include "Platform/Windows/Gdi/Signs.h"

#include <ft2build.h>
#include <map>
#include <optional>
#include FT_FREETYPE_H

namespace gdi {
namespace {

template <class Callback> void ForEachCharacter(FT_Face face, Callback&& callback) {
    FT_UInt glyph = 0;
    for (FT_ULong character = FT_Get_First_Char(face, &glyph); glyph;
         character = FT_Get_Next_Char(face, character, &glyph))
        callback(character, glyph);
}

std::optional<Signs> ReadSigns(FT_Face face) {
    if (FT_Get_Char_Index(face, 'A') || FT_Get_Char_Index(face, 'a')) return {};
    const FT_CharMap usual = face->charmap;
    Signs signs;
    bool hasSigns = false;
    for (int i = 0; i < face->num_charmaps && !hasSigns; i++) {
        const FT_CharMap own = face->charmaps[i];
        if (own->encoding != FT_ENCODING_ADOBE_CUSTOM && own->encoding != FT_ENCODING_MS_SYMBOL) continue;
        FT_Set_Charmap(face, own);
        ForEachCharacter(face, [&](FT_ULong code, FT_UInt glyph) {
            if (code >= 0x100 && !Signs::HasCode(char16_t(code))) return;
            signs.glyphs[code & 0xFF] = glyph;
            hasSigns = true;
        });
    }
    if (usual) FT_Set_Charmap(face, usual);
    if (!hasSigns) return {};

    std::map<uint32_t, char16_t> letters; // by glyph, the first of each
    if (usual && usual->encoding == FT_ENCODING_UNICODE)
        ForEachCharacter(face, [&](FT_ULong character, FT_UInt glyph) {
            if (character <= 0xFFFF) letters.try_emplace(glyph, char16_t(character));
        });
    for (const uint32_t glyph : signs.glyphs) signs.letters += glyph ? letters[glyph] : u'\0';
    return signs;
}

} // namespace

const Signs* SignsOf(FT_Face face) {
    static std::map<FT_Face, std::optional<Signs>> known;
    const auto [found, isNew] = known.try_emplace(face);
    if (isNew) found->second = ReadSigns(face);
    return found->second ? &*found->second : nullptr;
}

} // namespace gdi
