#include "Platform/GraphicsFilters/Pdf/Glyphs.h"

#include <sstream>

namespace filters {
namespace {
// Without the letters that mark a part of a font.
std::string_view NameOf(fz_context* context, fz_font* font) {
    constexpr size_t kSubsetMark = 6;
    const std::string_view name = fz_font_name(context, font);
    return name.size() > kSubsetMark && name[kSubsetMark] == '+' ? name.substr(kSubsetMark + 1) : name;
}
} // namespace

Glyphs::Font& Glyphs::FontOf(fz_font* font) {
    const auto known = fonts.find(font);
    if (known != fonts.end()) return known->second;
    const fz_font_flags_t& flags = *fz_font_flags(font);
    const Faces::Looks looks{bool(flags.is_serif), bool(flags.is_mono), bool(flags.is_bold),
                             bool(flags.is_italic)};
    const std::string_view name = NameOf(context, font);
    return fonts
        .emplace(font, Font{Hold(context, fz_drop_font, [&] { return fz_keep_font(context, font); }),
                            writer.faces.Choose(name, looks),
                            Faces::LikenessOf(name, looks),
                            {}})
        .first->second;
}

// Where the file tells the first letter of a ligature alone, its name has them all: "f_f_i".
std::u16string Glyphs::LettersOf(fz_font* font, const fz_text_item& item) const {
    char name[64] = "";
    Guarded(context, [&] { fz_get_glyph_name(context, font, item.gid, name, sizeof name); });
    const std::string_view whole = name;
    std::istringstream parts{std::string(whole.substr(0, whole.find('.')))};
    std::u16string letters;
    int count = 0;
    for (std::string part; std::getline(parts, part, '_'); ++count) {
        const int character = fz_unicode_from_glyph_name_strict(part.c_str());
        if (character <= 0 || (count == 0 && character != item.ucs))
            return PlainCharacters(char32_t(item.ucs));
        letters += PlainCharacters(char32_t(character));
    }
    return count > 1 ? letters : PlainCharacters(char32_t(item.ucs));
}

// Whether a face has the letters, and one that is alone in about the same place.
bool Glyphs::IsAlike(fz_font* font, int glyph, const Face& face, const std::u16string& letters,
                     bool isLigature, double tolerance) {
    constexpr float kEmpty = 0.01F; // blanks, and letters that the file's font doesn't have itself
    Letters& own = writer.faces.LettersOf(face);
    if (!std::ranges::all_of(letters, [&](char16_t letter) { return own.Has(letter); })) return false;
    fz_rect box;
    Guarded(context, [&] { box = fz_bound_glyph(context, font, glyph, fz_identity); });
    if (isLigature || !(box.x1 - box.x0 > kEmpty)) return true;
    const Box here = own.BoxOf(letters[0]);
    return std::max({std::abs(here.left - double(box.x0)), std::abs(here.right - double(box.x1)),
                     std::abs(here.top + double(box.y1)), std::abs(here.bottom + double(box.y0))}) <
           tolerance;
}

const Glyph& Glyphs::Of(fz_font* font, const fz_text_item& item, bool othersFollow) {
    constexpr double kSame = 0.08, kLike = 0.2; // ems
    Font& own = FontOf(font);
    const auto [known, isNew] = own.glyphs.try_emplace({item.gid, item.ucs});
    Glyph& glyph = known->second;
    if (!isNew) return glyph;
    Guarded(context, [&] { glyph.advance = double(fz_advance_glyph(context, font, item.gid, 0)); });
    const std::u16string letters = othersFollow ? PlainCharacters(char32_t(item.ucs)) : LettersOf(font, item);
    const auto& [face, isSubstitute, isNamesake] = own.choice;
    const bool isLigature = othersFollow || letters.size() != 1;
    const bool isOwn = !isNamesake || IsAlike(font, item.gid, face, letters, isLigature, kSame);
    if (!isOwn && !IsAlike(font, item.gid, own.likeness, letters, isLigature, kLike)) return glyph;
    const Face& chosen = isOwn ? face : own.likeness;
    if (!std::ranges::all_of(letters, [&](char16_t c) { return writer.faces.FontFor(c, chosen); }))
        return glyph;
    if (isSubstitute || !isOwn) writer.session.NoteLoss(kFontsReplaced);
    glyph.letters = letters;
    glyph.face = chosen;
    return glyph;
}

} // namespace filters
