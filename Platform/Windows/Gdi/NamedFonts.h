// Fonts as programs know them that keep texts as bytes: which letters the bytes are follows from the font's
// character set. "Arial" has the letters of Western Europe, and the same face has further ones as "Arial CE",
// "Arial Greek" and so on.
//
// A font of signs has two names. Who chooses "Symbol" sees the signs on the keys, and has the letters back in
// the next font. "Symbol Signs" is for signs that are meant as such, like a typed integral, and stay.
#pragma once

#include "Platform/Windows/Gdi/Signs.h"
#include "Platform/Windows/Types.h"
#include <string>
#include <vector>

namespace gdi {

struct NamedFont {
    std::string name, face;
    BYTE charSet;
    bool isTrueType;
    const Signs* signs = nullptr;                 // of a face without letters
    bool IsPlain() const { return name == face; } // the one that stands for the face
    bool HasKeys() const;                         // "Symbol", not "Symbol Signs"
};

// Sorted by name, without regard to case, as is the search for a name.
const std::vector<NamedFont>& NamedFonts();
const NamedFont* FindNamedFont(const std::string& name);

// "Arial" for "Arial CE", and other names as they are.
std::string FaceOfName(const std::string& name);

// A face with the character set that a name asks for, whose own face may be missing: "Nobody's Own CYR" is
// shown as "Arial CYR". The font as it is when it lacks that set.
const NamedFont& InSetOf(const std::string& name, const NamedFont& font);

// What the characters of a text stand for, and the bytes of a letter; none when the font lacks it.
std::u16string Decode(std::string_view text, const NamedFont& font);
std::string EncodeLetter(char16_t letter, const NamedFont& font);

// Whether a letter is in any of the character sets that texts are kept in, so that a font may have it.
bool IsKnownLetter(char16_t letter);

// The font itself when it has a letter, else the same face with a set that has it; null when there is none.
const NamedFont* FontWithLetter(char16_t letter, const NamedFont& font);

} // namespace gdi
