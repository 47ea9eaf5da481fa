// The installed fonts, as far as filters choose among them and fit text with them.
#pragma once

#include "Platform/GraphicsFilters/Support/Letters.h"
#include "Platform/Windows/Gdi/NamedFonts.h"

#include <map>
#include <string_view>
#include <vector>

namespace filters {

class Faces {
public:
    // What is known of a font besides its name, for the choice of another one.
    struct Looks {
        bool hasSerifs, isMonospaced, isBold, isItalic;
    };
    struct Choice {
        Face face;
        bool isSubstitute;
        bool isNamesake; // known by its name alone, which may stand for another set of letters
    };
    Choice Choose(std::string_view postScriptName, Looks looks = {});
    static Face LikenessOf(std::string_view postScriptName, Looks looks); // that is always there

    Letters& LettersOf(const Face& face) { return letters.try_emplace(face, face).first->second; }

    // The face itself, or another one when that lacks the letter.
    const Face& FaceWith(char16_t character, const Face& face);

    // The installed font, whose name tells its character set, in which a text of the host can have a letter
    // of the face; null when there is none.
    const gdi::NamedFont* FontFor(char16_t character, const Face& face);

    // At the size 1.
    double Measure(const Face& face, std::u16string_view characters);

private:
    const std::vector<std::string>& Installed();

    std::vector<std::string> installed;
    std::map<Face, Letters> letters;
    std::map<char16_t, Face> substitutes;
};

// Whose letters are Greek ones and signs.
bool IsSymbolFont(std::string_view name);
bool IsZapfDingbats(std::string_view name);

// Whose signs often have the codes of letters: a square that of n.
bool IsDingbatsFont(std::string_view name);

// The characters that stand for one of Unicode: a ligature is its letters. None for what can't be seen, and
// for those beyond 16 bits.
std::u16string PlainCharacters(char32_t character);

} // namespace filters
