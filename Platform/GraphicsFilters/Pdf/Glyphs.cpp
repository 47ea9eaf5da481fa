#include "Platform/GraphicsFilters/Pdf/Glyphs.h"

#include "Platform/GraphicsFilters/Pdf/Outlines.h"

#include <array>
#include <sstream>

namespace filters {
std::string_view NameOf(fz_context* context, fz_font* font) {
    constexpr size_t kSubsetMark = 6;
    const std::string_view name = fz_font_name(context, font);
    return name.size() > kSubsetMark && name[kSubsetMark] == '+' ? name.substr(kSubsetMark + 1) : name;
}

void Glyphs::BeginPage(PageUse next) {
    constexpr size_t kMostKept = 1'000'000; // which take a gigabyte; the last pages of thick books get words
    if (next == PageUse::kPicture && keptShapes > kMostKept) next = PageUse::kDrawing;
    if ((next == PageUse::kPicture) != (use == PageUse::kPicture)) fonts.clear(); // they know their glyphs
    use = next;
}

// MuPDF has fonts of its own for those that files don't hold, and calls only some of them substitutes.
bool Glyphs::IsOfFile(fz_font* font) const {
    constexpr size_t kLeastOfCut = 24; // MuPDF cuts long names
    const auto isNamed = [name = NameOf(context, font)](const std::string& missing) {
        return missing == name || (name.size() >= kLeastOfCut && missing.starts_with(name));
    };
    if (fz_font_flags(font)->ft_substitute || std::ranges::any_of(missingFonts, isNamed)) return false;
    uint8_t* data = nullptr;
    fz_buffer_storage(context, font->buffer, &data);
    int size = 0;
    return std::ranges::none_of(
        std::array{pdf_clean_font_name(fz_font_name(context, font)), "Times-Roman"},
        [&](const char* name) { return fz_lookup_base14_font(context, name, &size) == data; });
}

bool Glyphs::KeepsShapes(fz_font* font) const {
    return use == PageUse::kPicture && IsOfFile(font);
}

Faces::Looks Glyphs::ToldLooks(const Font& font) const {
    const fz_font_flags_t& flags = *fz_font_flags(font.held.get());
    return {bool(flags.is_serif), bool(flags.is_mono), bool(flags.is_bold), bool(flags.is_italic)};
}

Glyphs::Font& Glyphs::FontOf(fz_font* font) {
    const auto known = fonts.find(font);
    if (known != fonts.end()) return known->second;
    Font& own = fonts[font];
    own.held = Hold(context, fz_drop_font, [&] { return fz_keep_font(context, font); });
    own.choice = writer.faces.Choose(NameOf(context, font), ToldLooks(own));
    own.substitute = Faces::LikenessOf(NameOf(context, font), ToldLooks(own));
    return own;
}

double Glyphs::AdvanceOf(fz_font* font, int glyph) const {
    float advance = 0;
    Guarded(context, [&] { advance = fz_advance_glyph(context, font, glyph, 0); });
    return double(advance);
}

void Glyphs::AddSpecimen(Font& font, char16_t letter, int glyph) const {
    if (glyph <= 0 || font.specimens.contains(letter) || !writer.faces.LettersOf(Face()).Has(letter)) return;
    fz_font* const own = font.held.get();
    Specimen specimen{OutlineOf(writer.session, context, own, glyph, fz_scale(1, -1)), AdvanceOf(own, glyph)};
    if (specimen.outline.Bounds().Height() > 0) font.specimens.emplace(letter, std::move(specimen));
}

// A font tells best by letters with stems. Fonts of files often have few letters, and don't say which.
void Glyphs::LookAt(fz_font* font, std::span<const fz_text_item> items) {
    constexpr std::u16string_view kWithStems = u"BDEFHIKLMNPRTUbdhiklmnpru",
                                  kOthers = u"ACGJOQSVWXYZacefgjoqstvwxyz234567890";
    constexpr size_t kEnough = 8, kMostFonts = 256; // that are kept: some files have others on each page
    if (KeepsShapes(font)) return;
    const bool isNew = !fonts.contains(font);
    if (isNew && fonts.size() >= kMostFonts) fonts.clear();
    Font& own = FontOf(font);
    const size_t before = own.specimens.size();
    if (before >= kEnough) return;
    for (const auto& [letters, most] : {std::pair(kWithStems, kWithStems.size()), {kOthers, kEnough}})
        for (size_t i = 0; isNew && own.specimens.size() < most && i < letters.size(); ++i)
            AddSpecimen(own, letters[i], GlyphFor(context, font, letters[i]));
    for (const fz_text_item& item : items) {
        constexpr char16_t kFirstAccented = 0xC0, kFirstOfOtherScripts = 0x530;
        const bool isLetter = kWithStems.find(char16_t(item.ucs)) != std::u16string_view::npos ||
                              kOthers.find(char16_t(item.ucs)) != std::u16string_view::npos ||
                              (item.ucs >= kFirstAccented && item.ucs < kFirstOfOtherScripts);
        if (isLetter) AddSpecimen(own, char16_t(item.ucs), item.gid);
    }
    if (own.specimens.size() > before) Judge(own);
}

void Glyphs::Judge(Font& font) const {
    Faces& faces = writer.faces;
    const std::string_view name = NameOf(context, font.held.get());
    const auto judge = [&](const Specimens& letters) {
        const Faces::Looks looks = LooksOf(letters, ToldLooks(font), faces);
        font.substitute = Faces::LikenessOf(name, looks);
        if (font.choice.isSubstitute) font.choice.face = font.substitute;
        return looks.isMonospaced;
    };
    bool isMonospaced = judge(font.specimens);
    font.hasSmallCapitals = HasSmallCapitals(font.specimens, font.choice.face, faces);
    Specimens others, small; // the small letters as what they look like
    for (const auto& [letter, specimen] : font.specimens) {
        const char16_t capital = char16_t(fz_toupper(letter));
        const bool isSmall = font.hasSmallCapitals && capital != letter;
        (isSmall ? small : others).emplace(isSmall ? capital : letter, specimen);
    }
    if (font.hasSmallCapitals) isMonospaced = judge(small);

    const auto scale = [&](const Specimens& letters, double least) {
        constexpr double kSlight = 0.05, kMost = 1.25; // fonts that are nearly as high keep their size
        const double height = HeightBeside(letters, font.choice.face, faces);
        return std::abs(height - 1) > kSlight ? std::clamp(std::round(height * 100) / 100, least, kMost) : 1;
    };
    font.scale = font.choice.isSubstitute && !isMonospaced ? scale(others, 0.75) : 1;
    font.scaleOfSmall = scale(small, 0.5);
    font.glyphs.clear();
    font.likeness = font.compared = 0;
}

static bool IsEastAsian(char16_t letter) {
    constexpr std::pair<char16_t, char16_t> kRanges[] = {
        {0x2E80, 0xD7FF}, {0xF900, 0xFAFF}, {0xFF00, 0xFFEF}};
    return std::ranges::any_of(
        kRanges, [&](const auto& range) { return letter >= range.first && letter <= range.second; });
}

// Whether a font itself calls a glyph so, or by any sign of ASCII.
bool Glyphs::Names(fz_font* font, int character, int glyph) const {
    return glyph > 0 && character <= 0xFFFF && GlyphFor(context, font, char16_t(character)) == glyph;
}
bool Glyphs::NamesInAscii(fz_font* font, int glyph) const {
    int character = '!';
    while (character <= '~' && !Names(font, character, glyph)) ++character;
    return character <= '~';
}

// MuPDF doesn't understand names such as "g5167" for an East Asian letter, and takes the Latin one that has
// its code. The font may know better.
int Glyphs::NumberOf(fz_font* font, const fz_text_item& item) const {
    if (item.ucs > 0xFFFF || !IsEastAsian(char16_t(item.ucs))) return item.gid;
    const int named = GlyphFor(context, font, char16_t(item.ucs));
    return named && NamesInAscii(font, item.gid) ? named : item.gid;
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
bool Glyphs::IsAlike(fz_font* font, const Glyph& glyph, const Face& face, double tolerance) const {
    constexpr float kEmpty = 0.01F; // blanks, and letters that the file's font doesn't have itself
    constexpr double kSameAdvance = 0.005;
    Letters& own = writer.faces.LettersOf(face);
    if (!std::ranges::all_of(glyph.letters, [&](char16_t letter) { return own.Has(letter); })) return false;
    if (fz_font_flags(font)->ft_substitute) return true; // the file has none, and MuPDF draws another
    fz_rect box;
    Guarded(context, [&] { box = fz_bound_glyph(context, font, glyph.number, fz_identity); });
    if (glyph.letters.size() != 1 || !(box.x1 - box.x0 > kEmpty)) return true;
    const Box here = own.BoxOf(glyph.letters[0]);
    const auto farthest = [&](double end, float otherEnd, double start, float otherStart) {
        return std::max(std::abs(end * glyph.scale - double(otherEnd)),
                        std::abs(start * glyph.scale - double(otherStart)));
    };
    return farthest(-here.top, box.y1, -here.bottom, box.y0) < tolerance &&
           (farthest(here.right, box.x1, here.left, box.x0) < tolerance ||
            std::abs(own.WidthOf(glyph.letters[0]) * glyph.scale - glyph.advance) < kSameAdvance);
}

bool Glyphs::HasSigns(fz_font* font) {
    constexpr double kLeast = 0.65; // scripts come to 0.7, other letters to 0.8, and signs to 0.55
    constexpr double kLeastOfFew = 0.5;
    constexpr int kFew = 3; // such as an m in a formula, or of a typewriter
    const Font& own = FontOf(font);
    return own.isWronglyTold || own.likeness < (own.compared > kFew ? kLeast : kLeastOfFew) * own.compared;
}

// Whether a glyph looks as the letter that the file tells for it. Those of ASCII are taken at the file's
// word, unless the font has another one.
bool Glyphs::Shows(Font& font, const Glyph& glyph) const {
    constexpr char16_t kLastOfAscii = 0x7E;
    constexpr double kLike = 0.6, kHardly = 0.55;
    constexpr double kEmpty = 0.01, kPlace = 0.13, kSquare = 0.75, kSameAdvance = 0.01; // ems
    const Path drawn = OutlineOf(writer.session, context, font.held.get(), glyph.number, fz_scale(1, -1));
    const Box here = drawn.Bounds();
    if (!(here.Width() > kEmpty)) return true;
    const Path told = writer.faces.LettersOf(glyph.face).OutlineOf(glyph.letters[0]);
    const double likeness = Likeness(drawn, told);
    if (glyph.letters != u"1") { // that has a foot in some fonts
        font.likeness += likeness;
        ++font.compared;
    }
    const Box there = told.Bounds();
    if (likeness > kLike && std::abs(here.top - there.top * glyph.scale) < kPlace &&
        std::abs(here.bottom - there.bottom * glyph.scale) < kPlace)
        return true;
    font.isWronglyTold |= likeness < kLike && std::abs(glyph.advance - 1) < kSameAdvance &&
                          here.Width() > kSquare && here.Height() > kSquare; // it is an East Asian one
    fz_font* const own = font.held.get();
    return glyph.letters[0] <= kLastOfAscii &&
           (likeness > kHardly || glyph.letters == u"1" || Names(own, glyph.letters[0], glyph.number) ||
            !NamesInAscii(own, glyph.number));
}

const Glyph& Glyphs::Of(fz_font* font, const fz_text_item& item, bool othersFollow) {
    Font& own = FontOf(font);
    const auto [known, isNew] = own.glyphs.try_emplace({item.gid, item.ucs});
    if (isNew) Find(known->second, own, item, othersFollow);
    keptShapes += use == PageUse::kPicture && known->second.letters.empty();
    return known->second;
}

void Glyphs::Find(Glyph& glyph, Font& own, const fz_text_item& item, bool othersFollow) {
    constexpr double kSame = 0.08, kLike = 0.2; // ems
    constexpr int kFirstSign = 0x2000;
    fz_font* const font = own.held.get();
    glyph.number = NumberOf(font, item);
    glyph.advance = AdvanceOf(font, glyph.number);
    if (KeepsShapes(font) && IsReadable(context, font, glyph.number)) return;
    if (item.ucs < kFirstSign && IsDingbatsFont(NameOf(context, font))) return;

    Glyph found = glyph;
    found.letters = othersFollow ? PlainCharacters(char32_t(item.ucs)) : LettersOf(font, item);
    const bool isLigature = othersFollow || found.letters.size() != 1;
    const bool isStandIn =
        found.letters != std::u16string(1, char16_t(item.ucs)); // such as a dash for a minus sign
    const int capital = fz_toupper(item.ucs);
    const bool isSmallCapital = own.hasSmallCapitals && capital != item.ucs;
    if (isSmallCapital || (capital != item.ucs && Names(font, capital, found.number)))
        std::ranges::transform(found.letters, found.letters.begin(), fz_toupper);
    found.scale = isSmallCapital ? own.scaleOfSmall : own.scale;

    const auto& [usual, isSubstitute, isNamesake] = own.choice;
    const bool isEastAsian = !isLigature && IsEastAsian(found.letters[0]); // these are alike in all fonts
    if (isEastAsian) found.scale = 1;
    found.face = isSubstitute && isEastAsian ? writer.faces.FaceWith(found.letters[0], usual) : usual;
    const bool isOwn =
        !isNamesake || othersFollow || IsAlike(font, found, found.face, isStandIn ? kLike : kSame);
    if (!isOwn && !IsAlike(font, found, own.substitute, kLike)) return;
    if (!isOwn) found.face = own.substitute;
    found.isReplaced = isSubstitute || (!isOwn && !isStandIn);
    if (!std::ranges::all_of(found.letters, [&](char16_t c) { return writer.faces.FontFor(c, found.face); }))
        return;

    const bool isEmbedded = !fz_font_flags(font)->ft_substitute;
    if (isEastAsian && isEmbedded)
        own.isWronglyTold |=
            own.eastAsian.emplace(found.letters[0], glyph.number).first->second != glyph.number;
    else if (isEmbedded && !isLigature && !isStandIn && found.letters != u" " && !Shows(own, found))
        return;
    glyph = found;
}

} // namespace filters
