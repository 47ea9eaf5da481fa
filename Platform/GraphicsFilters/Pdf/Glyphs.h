// What the glyphs of a file's fonts are in a text of the host.
#pragma once

#include "Platform/GraphicsFilters/Pdf/Looks.h"
#include "Platform/GraphicsFilters/Pdf/MuPdf.h"

#include <span>

namespace filters {

// Without the letters that mark a part of a font.
std::string_view NameOf(fz_context* context, fz_font* font);

struct Glyph {
    int number = 0;         // in the font
    std::u16string letters; // none when only its own shape will do
    Face face;
    bool isReplaced = false; // the face isn't that of the file
    double scale = 1;        // of the face, for letters as high as in the file
    double advance = 0;      // ems
};

// What becomes of a page: a drawing that is edited, a picture, or nothing.
enum class PageUse { kDrawing, kPicture, kNone };

class Glyphs {
public:
    // The file's fonts of these names are others that were put in their place.
    Glyphs(fz_context* context, Writer& writer, std::vector<std::string> missingFonts)
        : context(context), writer(writer), missingFonts(std::move(missingFonts)) {}

    // In a picture the letters of the file's own fonts come as they are.
    void BeginPage(PageUse next);
    PageUse Use() const { return use; }

    // To be called with the letters of a text, before Of is asked for them.
    void LookAt(fz_font* font, std::span<const fz_text_item> items);

    // Whether a font has other signs in the places of letters, as for bar codes. No other font will do then.
    // To be asked when all letters of a text are known.
    bool HasSigns(fz_font* font);

    // The file may name one character for a ligature, or all of them: then the others follow the item.
    const Glyph& Of(fz_font* font, const fz_text_item& item, bool othersFollow);

private:
    struct Font {
        Held<fz_font> held{nullptr, {}};
        Faces::Choice choice{};
        Face substitute;
        Specimens specimens; // what it is judged by
        bool hasSmallCapitals = false;
        double scale = 1;        // of the substitute
        double scaleOfSmall = 1; // of capitals in the place of small letters
        double likeness = 0;     // of its letters to those of the substitute, in sum
        int compared = 0;
        std::map<char16_t, int> eastAsian; // letters and their glyphs
        bool isWronglyTold = false;
        std::map<std::pair<int, int>, Glyph> glyphs; // by number and character
    };
    Font& FontOf(fz_font* font);
    bool IsOfFile(fz_font* font) const;
    bool KeepsShapes(fz_font* font) const;
    Faces::Looks ToldLooks(const Font& font) const;
    void AddSpecimen(Font& font, char16_t letter, int glyph) const;
    void Judge(Font& font) const;
    double AdvanceOf(fz_font* font, int glyph) const;
    bool Names(fz_font* font, int character, int glyph) const;
    bool NamesInAscii(fz_font* font, int glyph) const;
    int NumberOf(fz_font* font, const fz_text_item& item) const;
    std::u16string LettersOf(fz_font* font, const fz_text_item& item) const;
    bool IsAlike(fz_font* font, const Glyph& glyph, const Face& face, double tolerance) const;
    bool Shows(Font& font, const Glyph& glyph) const;
    void Find(Glyph& glyph, Font& font, const fz_text_item& item, bool othersFollow);

    fz_context* const context;
    Writer& writer;
    const std::vector<std::string> missingFonts;
    std::map<fz_font*, Font> fonts;
    PageUse use = PageUse::kDrawing;
    size_t keptShapes = 0; // letters on pages that become pictures
};

} // namespace filters
