#include "Platform/GraphicsFilters/Pdf/Glyphs.h"

#include "Platform/GraphicsFilters/Pdf/Outlines.h"

#include <sstream>

namespace filters {
std::string_view NameOf(fz_context* context, fz_font* font) {
    constexpr size_t kSubsetMark = 6;
    const std::string_view name = fz_font_name(context, font);
    return name.size() > kSubsetMark && name[kSubsetMark] == '+' ? name.substr(kSubsetMark + 1) : name;
}

Glyphs::Font& Glyphs::FontOf(fz_font* font) {
    const auto known = fonts.find(font);
    if (known != fonts.end()) return known->second;
    Font& own = fonts[font];
    own.held = Hold(context, fz_drop_font, [&] { return fz_keep_font(context, font); });
    Choose(own, fz_font_flags(font)->is_serif);
    return own;
}

void Glyphs::Choose(Font& font, bool hasSerifs) const {
    const fz_font_flags_t& flags = *fz_font_flags(font.held.get());
    ChooseBy(font, {hasSerifs, bool(flags.is_mono), bool(flags.is_bold), bool(flags.is_italic)});
}
void Glyphs::ChooseBy(Font& font, const Faces::Looks& looks) const {
    const std::string_view name = NameOf(context, font.held.get());
    font.choice = writer.faces.Choose(name, looks);
    font.substitute = Faces::LikenessOf(name, looks);
    font.glyphs.clear();
    font.likeness = font.compared = 0;
}

namespace {
// How a letter of the file does for one of the substitute; 0 where it lies elsewhere.
double Fit(const Path& drawn, const Path& other, double scale) {
    constexpr double kPlace = 0.13; // ems
    const Box box = drawn.Bounds(), there = other.Bounds();
    if (other.contours.empty() || std::abs(box.top - there.top * scale) > kPlace ||
        std::abs(box.bottom - there.bottom * scale) > kPlace)
        return 0;
    return Likeness(drawn, other);
}
} // namespace

// Fonts of small capitals tell small letters. One alone that looks like its capital doesn't say it.
void Glyphs::CountCapitals(fz_font* font, std::span<const fz_text_item> items) {
    constexpr int kEnough = 12;
    Font& own = FontOf(font);
    if (!own.choice.isSubstitute || own.smallLetters >= kEnough) return;
    for (const fz_text_item& item : items) {
        if (item.gid < 0 || item.ucs < 'a' || item.ucs > 'z') continue;
        const Path drawn = OutlineOf(writer.session, context, font, item.gid, fz_scale(1, -1));
        Letters& there = writer.faces.LettersOf(own.choice.face);
        ++own.smallLetters;
        own.capitals += Fit(drawn, there.OutlineOf(char16_t(item.ucs - 32)), own.scale) >
                        Fit(drawn, there.OutlineOf(char16_t(item.ucs)), own.scale) + 0.1;
    }
    own.hasSmallCapitals = 2 * own.capitals > own.smallLetters;
}

void Glyphs::LookAt(fz_font* font, std::span<const fz_text_item> items) {
    constexpr std::u32string_view kTelling = U"BDEFHIKLMNPRTUbdhiklmnpru";
    Font& own = FontOf(font);
    if (own.wasLookedAt) return;
    std::map<char16_t, std::pair<Path, double>> telling;
    const auto add = [&](char32_t ucs, int gid) {
        if (gid <= 0 || telling.contains(char16_t(ucs))) return;
        const Path path = OutlineOf(writer.session, context, font, gid, fz_scale(1, -1));
        if (!path.contours.empty()) telling[char16_t(ucs)] = {path, double(fz_advance_glyph(context, font, gid, 0))};
    };
    if (!fz_font_flags(font)->ft_substitute)
        for (const char32_t ucs : kTelling) add(ucs, fz_encode_character(context, font, int(ucs)));
    const size_t ofFont = telling.size();
    for (const fz_text_item& item : items)
        if (item.gid >= 0 && kTelling.find(char32_t(item.ucs)) != kTelling.npos) add(char32_t(item.ucs), item.gid);
    if (telling.empty()) return;
    own.wasLookedAt = true;
    double lean = 0, stem = 0, least = 9, most = 0;
    for (const auto& [ucs, each] : telling) {
        lean += LeanOf(each.first) / double(telling.size());
        stem += StemOf(each.first) / double(telling.size());
        least = std::min(least, each.second);
        most = std::max(most, each.second);
    }
    const fz_font_flags_t& flags = *fz_font_flags(font);
    Faces::Looks looks{false, bool(flags.is_mono), bool(flags.is_bold), bool(flags.is_italic)};
    looks.isMonospaced |= telling.size() > 2 && most - least < 0.002;
    looks.isItalic |= lean > 0.08;
    double likeness[2]{}, regular = 0;
    for (const bool serifs : {false, true}) {
        const char* family = serifs ? "Times New Roman" : "Arial";
        for (const auto& [ucs, each] : telling)
            likeness[serifs] += Likeness(each.first, writer.faces.LettersOf({family, looks.isBold, looks.isItalic}).OutlineOf(ucs));
    }
    looks.hasSerifs = likeness[1] > likeness[0];
    for (const auto& [ucs, each] : telling)
        regular += StemOf(writer.faces.LettersOf({looks.hasSerifs ? "Times New Roman" : "Arial", false, looks.isItalic}).OutlineOf(ucs)) / double(telling.size());
    looks.isBold |= stem > 1.2 * regular;
    if (getenv("DBG")) fprintf(stderr, "%s: %zu of font, %zu; lean %.3f stem %.3f of %.3f serifs %.2f %.2f mono %d -> %s%s%s%s\n", std::string(NameOf(context, font)).c_str(), ofFont, telling.size(), lean, stem, regular, likeness[0], likeness[1], looks.isMonospaced, looks.isMonospaced ? "Courier" : looks.hasSerifs ? "Times" : "Arial", looks.isBold ? " Bold" : "", looks.isItalic ? " Italic" : "", "");
    ChooseBy(own, looks);

    if (!own.choice.isSubstitute || looks.isMonospaced) return;
    constexpr double kSlight = 0.06, kMost = 0.25; // fonts that are nearly as high keep their size
    double height = 0, others = 0;
    for (const auto& [character, outline] : telling) {
        height += outline.first.Bounds().Height();
        others += writer.faces.LettersOf(own.choice.face).BoxOf(character).Height();
    }
    if (height > 0 && others > 0 && std::abs(height - others) > kSlight * others)
        own.scale = std::clamp(std::round(height / others * 100) / 100, 1 - kMost, 1 + kMost);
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

// Whether a face has the letters, and one that is alone in about the same place. One as wide and as high as
// in the file is it too, such as a 1 with a foot for one without.
bool Glyphs::IsAlike(fz_font* font, int glyph, double advance, const Face& face,
                     const std::u16string& letters, bool isLigature, double tolerance) {
    constexpr float kEmpty = 0.01F; // blanks, and letters that the file's font doesn't have itself
    constexpr double kSameAdvance = 0.005;
    Letters& own = writer.faces.LettersOf(face);
    if (!std::ranges::all_of(letters, [&](char16_t letter) { return own.Has(letter); })) return false;
    if (fz_font_flags(font)->ft_substitute) return true; // the file has none, and MuPDF draws another
    fz_rect box;
    Guarded(context, [&] { box = fz_bound_glyph(context, font, glyph, fz_identity); });
    if (isLigature || !(box.x1 - box.x0 > kEmpty)) return true;
    const Box here = own.BoxOf(letters[0]);
    const double upright =
        std::max(std::abs(here.top + double(box.y1)), std::abs(here.bottom + double(box.y0)));
    const double across =
        std::max(std::abs(here.left - double(box.x0)), std::abs(here.right - double(box.x1)));
    return upright < tolerance &&
           (across < tolerance || std::abs(own.WidthOf(letters[0]) - advance) < kSameAdvance);
}

bool Glyphs::HasSigns(fz_font* font) {
    constexpr double kLeast = 0.65; // scripts come to 0.7, other letters to 0.8, and signs to 0.55
    const Font& own = FontOf(font);
    return own.likeness < kLeast * own.compared;
}

const Glyph& Glyphs::Of(fz_font* font, const fz_text_item& item, bool othersFollow) {
    constexpr double kSame = 0.08, kLike = 0.2; // ems
    constexpr int kFirstSign = 0x2000;
    Font& own = FontOf(font);
    const auto [known, isNew] = own.glyphs.try_emplace({item.gid, item.ucs});
    Glyph& glyph = known->second;
    if (!isNew) return glyph;
    Guarded(context, [&] { glyph.advance = double(fz_advance_glyph(context, font, item.gid, 0)); });
    if (item.ucs < kFirstSign && IsDingbatsFont(NameOf(context, font))) return glyph;
    std::u16string letters = othersFollow ? PlainCharacters(char32_t(item.ucs)) : LettersOf(font, item);
    const auto& [usual, isSubstitute, isNamesake] = own.choice;
    constexpr char16_t kFirstEastAsian = 0x2E80; // their letters are alike in all fonts that have them
    const bool isEastAsian = letters.size() == 1 && letters[0] >= kFirstEastAsian;
    const Face& face = isSubstitute && isEastAsian ? writer.faces.FaceWith(letters[0], usual) : usual;
    const bool isLigature = othersFollow || letters.size() != 1;
    const auto isAlike = [&](const Face& other, double tolerance) {
        return IsAlike(font, item.gid, glyph.advance, other, letters, isLigature, tolerance);
    };
    const bool isStandIn =
        letters != std::u16string(1, char16_t(item.ucs)); // such as a dash for a minus sign
    const bool isOwn = !isNamesake || isAlike(face, isStandIn ? kLike : kSame);
    if (!isOwn && !isAlike(own.substitute, kLike)) return glyph;
    const Face& chosen = isOwn ? face : own.substitute;
    // Some files tell no letters but other codes, in fonts of any name.
    const bool canTell = !isLigature && !isEastAsian && !isStandIn && !fz_font_flags(font)->ft_substitute;
    if (canTell && letters != u" " && letters != u"1") {
        own.likeness += Likeness(OutlineOf(writer.session, context, font, item.gid, fz_scale(1, -1)),
                                 writer.faces.LettersOf(chosen).OutlineOf(letters[0]));
        ++own.compared;
    }
    const bool isFigure = letters.size() == 1 && (letters[0] == ' ' || (!own.hasSmallCapitals && std::u16string_view(u"0123456789IlJ|/,.;:'").find(letters[0]) != std::u16string_view::npos));
    if (isSubstitute && !isLigature && !isFigure && item.ucs != 0xFFFD && !fz_font_flags(font)->ft_substitute) {
        const Path drawn = OutlineOf(writer.session, context, font, item.gid, fz_scale(1, -1));
        const auto fits = [&](char16_t c) { return Fit(drawn, writer.faces.LettersOf(chosen).OutlineOf(c), own.scale); };
        const double told = drawn.contours.empty() ? 1 : fits(letters[0]);
        const bool isSmall = letters[0] >= u'a' && letters[0] <= u'z';
        const char16_t capital = char16_t(letters[0] - 32);
        if (isSmall && own.hasSmallCapitals && fits(capital) > 0.6) {
            letters[0] = capital;
        } else if (told < 0.6 && letters[0] > 0x7F && (!isEastAsian || letters[0] >= 0xE000))
            return glyph;
    }
    if (!std::ranges::all_of(letters, [&](char16_t c) { return writer.faces.FontFor(c, chosen); }))
        return glyph;
    glyph.isReplaced = isSubstitute || (!isOwn && !isStandIn);
    if (isSubstitute) glyph.scale = own.scale;
    glyph.letters = letters;
    glyph.face = chosen;
    return glyph;
}

} // namespace filters
