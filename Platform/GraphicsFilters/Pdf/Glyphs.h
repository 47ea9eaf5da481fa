// What the glyphs of a file's fonts are in a text of the host.
#pragma once

#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

#include <map>

namespace filters {

struct Glyph {
    std::u16string letters; // none when only its own shape will do
    Face face;
    double advance = 0; // ems
};

class Glyphs {
public:
    Glyphs(fz_context* context, Writer& writer) : context(context), writer(writer) {}

    // The file may name one character for a ligature, or all of them: then the others follow the item.
    const Glyph& Of(fz_font* font, const fz_text_item& item, bool othersFollow);

private:
    struct Font {
        Held<fz_font> held;
        Faces::Choice choice;
        Face likeness;
        std::map<std::pair<int, int>, Glyph> glyphs; // by number and character
    };
    Font& FontOf(fz_font* font);
    std::u16string LettersOf(fz_font* font, const fz_text_item& item) const;
    bool IsAlike(fz_font* font, int glyph, const Face& face, const std::u16string& letters, bool isLigature,
                 double tolerance);

    fz_context* const context;
    Writer& writer;
    std::map<fz_font*, Font> fonts;
};

} // namespace filters
