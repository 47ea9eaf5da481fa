// Fonts of signs, which have no Latin letters: what the codes of a text show is theirs to say. "Symbol" is
// none, as another font stands in for it.
#pragma once

#include <array>
#include <cstdint>
#include <string>

struct FT_FaceRec_;

namespace gdi {

struct Signs {
    std::array<uint32_t, 256> glyphs{}; // by code; 0 for one that shows nothing
    std::u16string letters;             // that they stand for in Unicode, as far as the font tells them

    // How a code stands among characters of Unicode that go to a font: where Windows has it, too.
    static constexpr char16_t kFirstCharacter = 0xF000;
    static bool HasCode(char16_t character) { return (character & 0xFF00) == kFirstCharacter; }
};

// Null for a font of letters.
const Signs* SignsOf(FT_FaceRec_* face);

} // namespace gdi
