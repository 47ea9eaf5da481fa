#include "Platform/Windows/Gdi/TextFont.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include <algorithm>
#include <cmath>
#include <cstring>
#include <ft2build.h>
#include <map>
#include <numbers>
#include <set>
#include <string>
#include FT_FREETYPE_H
#include FT_ADVANCES_H
#include FT_OUTLINE_H
#include FT_TRUETYPE_TABLES_H

namespace gdi {

// For a font without such a style: a slanted stroke moves to the right by a fifth of its height, and a bold
// one gets thicker by a part of the em.
constexpr double kSlant = 0.2, kThickness = 1.0 / 24;

static const TT_OS2* StyleTable(FT_Face face) {
    return static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2));
}

// The average width of a text, from the letters' usual shares. It is kept, since text along a curve takes a
// new font for nearly every letter.
static double AverageAdvance(FT_Face face) {
    static std::map<FT_Face, double> known;
    if (const auto found = known.find(face); found != known.end()) return found->second;
    static constexpr int kShares[] = {64, 14, 27, 35, 100, 20, 14, 42, 63, 3,  6, 35, 20,
                                      56, 56, 17, 4,  49,  56, 71, 31, 10, 18, 3, 18, 2};
    const auto width = [&](FT_ULong character) {
        FT_Fixed advance = 0; // in units of the font
        FT_Get_Advance(face, FT_Get_Char_Index(face, character), FT_LOAD_NO_SCALE, &advance);
        return double(advance);
    };
    double sum = 166 * width(' ');
    for (int i = 0; i < 26; i++) sum += kShares[i] * width(FT_ULong('a' + i));
    return known[face] = sum / 1000;
}

TextFont::TextFont(const LOGFONTA& log, const Matrix& toPixels)
    : name(FindFace(log)), log(log), toPixels(toPixels) {
    const int weight = log.lfWeight ? std::clamp(log.lfWeight, 1, 1000) : FW_NORMAL;
    file = &FindDrawnFont(name.family, weight, log.lfItalic != 0);
    face = OpenFont(*file);
    emboldens = weight >= 600 && file->weight < 600;
    slants = log.lfItalic && !file->italic;
    signs = SignsOf(face);
    charSet = signs || name.name == "Symbol" ? BYTE(SYMBOL_CHARSET) : log.lfCharSet;

    const double angle = log.lfEscapement * std::numbers::pi / 1800;
    const Matrix rotation{std::cos(angle), -std::sin(angle), std::sin(angle), std::cos(angle), 0, 0};
    logicalUnit = {Length(toPixels.Turned({1, 0})), Length(toPixels.Turned({0, 1}))};
    turn = Matrix{1 / logicalUnit.x, 0, 0, 1 / logicalUnit.y, 0, 0} * rotation * toPixels;
    isTurned = std::abs(turn.xy) > 1e-6 || std::abs(turn.yx) > 1e-6 || turn.xx < 0 || turn.yy < 0;

    MeasureLines(log.lfHeight);
    const double average = AverageAdvance(face);
    fontUnit.x = log.lfWidth ? std::abs(double(log.lfWidth)) * logicalUnit.x / average
                             : fontUnit.y * logicalUnit.x / logicalUnit.y;
    averageWidth = average * fontUnit.x;
}

void TextFont::MeasureLines(int height) {
    const TT_OS2* style = StyleTable(face);
    const double above = style ? style->usWinAscent : face->ascender;
    const double below = style ? style->usWinDescent : -face->descender;
    constexpr int kDefaultHeight = -16;
    if (height == 0) height = kDefaultHeight;
    constexpr double kHighest = 1 << 17; // so that the widths of texts fit into 32 bits
    const double pixels = std::clamp(std::abs(double(height)) * logicalUnit.y, 1.0, kHighest);
    fontUnit.y = pixels / (height > 0 ? above + below : face->units_per_EM);
    ascent = Round(above * fontUnit.y);
    descent = height > 0 ? std::max(Round(pixels) - ascent, 0) : Round(below * fontUnit.y);
    internalLeading = std::max(ascent + descent - Round(face->units_per_EM * fontUnit.y), 0);
    // What the font's line gap leaves when its lines are as high as they are here.
    const double gap = face->height - (above + below);
    externalLeading = std::max(Round(gap * fontUnit.y), 0);
}

std::u16string TextFont::CharactersOf(std::string_view text) const {
    if (!signs) return Decode(text, charSet);
    std::u16string characters;
    for (const char code : text) characters += char16_t(Signs::kFirstCharacter | uint8_t(code));
    return characters;
}

char16_t TextFont::CharacterOf(UINT code) const {
    return signs ? char16_t(Signs::kFirstCharacter | (code & 0xFF)) : DecodeCode(code, charSet);
}

uint32_t TextFont::GlyphOf(char16_t character) const {
    if (signs && Signs::HasCode(character)) return signs->glyphs[character & 0xFF];
    // Spaces that don't break lines and soft hyphens look like the others.
    if (character == 0xA0) character = ' ';
    if (character == 0xAD) character = '-';
    return FT_Get_Char_Index(face, character);
}

constexpr int kOtherFontShift = 24;

// Null when no font has the letter.
static const InstalledFont* FindFontWith(char16_t letter) {
    static std::map<char16_t, const InstalledFont*> known;
    const auto [place, isNew] = known.try_emplace(letter);
    if (!isNew) return place->second;
    const std::vector<InstalledFont>& fonts = InstalledFonts();
    const auto hasLetter = [&](const InstalledFont& font) {
        const FT_Face face = OpenFont(font);
        return !SignsOf(face) && FT_Get_Char_Index(face, letter) != 0;
    };
    const auto found = std::ranges::find_if(fonts, hasLetter);
    return place->second = found == fonts.end() ? nullptr : &*found;
}

uint32_t TextFont::GlyphOfAnyFont(char16_t character) {
    const uint32_t own = GlyphOf(character);
    const InstalledFont* const found = own || character < ' ' ? nullptr : FindFontWith(character);
    if (!found) return own;
    const auto isFound = [&](const auto& other) { return other->name.family == found->family; };
    auto other = std::ranges::find_if(others, isFound);
    if (other == others.end()) {
        LOGFONTA lent = log;
        lent.lfFaceName[found->family.copy(lent.lfFaceName, LF_FACESIZE - 1)] = 0;
        other = others.insert(other, std::make_unique<TextFont>(lent, toPixels));
    }
    return uint32_t(other - others.begin() + 1) << kOtherFontShift | (*other)->GlyphOf(character);
}

TextFont* TextFont::OtherFontOf(uint32_t& glyph) const {
    const size_t other = glyph >> kOtherFontShift;
    glyph &= (1u << kOtherFontShift) - 1;
    return other ? others[other - 1].get() : nullptr;
}

double TextFont::ExactAdvance(uint32_t glyph) {
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) != 0) return 0;
    return double(face->glyph->metrics.horiAdvance) * fontUnit.x;
}

int TextFont::Advance(uint32_t glyph) {
    if (TextFont* const other = OtherFontOf(glyph)) return other->Advance(glyph);
    const auto [place, isNew] = advances.try_emplace(glyph);
    if (isNew) place->second = Round(ExactAdvance(glyph)) + emboldens;
    return place->second;
}

// ---- Outlines

// In DejaVu Sans the dot of the Vietnamese letter in "Viet" is there twice, which would be no dot at all
// where overlapping parts make holes.
static void DropDoubledContours(FT_Outline& outline) {
    std::set<std::string> seen;
    int contours = 0, points = 0;
    for (int i = 0, start = 0; i < outline.n_contours; i++) {
        const int next = outline.contours[i] + 1;
        const auto* const bytes = reinterpret_cast<const char*>(outline.points + start);
        if (seen.emplace(bytes, sizeof(FT_Vector) * size_t(next - start)).second) {
            std::copy(outline.points + start, outline.points + next, outline.points + points);
            std::copy(outline.tags + start, outline.tags + next, outline.tags + points);
            points += next - start;
            outline.contours[contours++] = int16_t(points - 1);
        }
        start = next;
    }
    outline.n_contours = int16_t(contours);
    outline.n_points = int16_t(points);
}

FT_Outline_* TextFont::LoadOutline(uint32_t glyph) const {
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_SCALE) != 0) return nullptr;
    if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return nullptr;
    FT_Outline& outline = face->glyph->outline;
    DropDoubledContours(outline);
    if (emboldens) FT_Outline_Embolden(&outline, FT_Pos(face->units_per_EM * kThickness));
    const FT_Matrix slant{0x10000, std::lround(kSlant * fontUnit.y / fontUnit.x * 0x10000), 0, 0x10000};
    if (slants) FT_Outline_Transform(&outline, &slant);
    return &outline;
}

Path TextFont::OutlineOf(uint32_t glyph) const {
    if (const TextFont* const other = OtherFontOf(glyph)) return other->OutlineOf(glyph);
    struct Building {
        Path path;
        Vector scale;
        Vector last{};

        Vector Convert(const FT_Vector* p) const { return {p->x * scale.x, -p->y * scale.y}; }
    };
    Building building{{}, fontUnit};
    FT_Outline* const outline = LoadOutline(glyph);
    if (!outline) return {};
    FT_Outline_Funcs functions{};
    functions.move_to = [](const FT_Vector* to, void* data) {
        auto& b = *static_cast<Building*>(data);
        b.path.Close();
        b.path.MoveTo(b.last = b.Convert(to));
        return 0;
    };
    functions.line_to = [](const FT_Vector* to, void* data) {
        auto& b = *static_cast<Building*>(data);
        b.path.LineTo(b.last = b.Convert(to));
        return 0;
    };
    functions.conic_to = [](const FT_Vector* control, const FT_Vector* to, void* data) {
        auto& b = *static_cast<Building*>(data);
        const Vector middle = b.Convert(control), end = b.Convert(to);
        b.path.CurveTo(b.last + (middle - b.last) * (2.0 / 3), end + (middle - end) * (2.0 / 3), end);
        b.last = end;
        return 0;
    };
    functions.cubic_to = [](const FT_Vector* control1, const FT_Vector* control2, const FT_Vector* to,
                            void* data) {
        auto& b = *static_cast<Building*>(data);
        b.path.CurveTo(b.Convert(control1), b.Convert(control2), b.last = b.Convert(to));
        return 0;
    };
    FT_Outline_Decompose(outline, &functions, &building);
    building.path.Close();
    return std::move(building.path);
}

// ---- Images

GlyphImage TextFont::Render(uint32_t glyph, bool smooth, int xQuarters, int yQuarters) const {
    const auto fixed = [](double value) { return FT_Fixed(std::lround(value * 65536)); };
    const double em = face->units_per_EM;
    FT_Set_Char_Size(face, std::lround(em * fontUnit.x * 64), std::lround(em * fontUnit.y * 64), 72, 72);
    const FT_Int32 hinting = isTurned ? FT_LOAD_NO_HINTING
                             : smooth ? FT_LOAD_TARGET_LIGHT
                                      : FT_LOAD_TARGET_MONO;
    if (FT_Load_Glyph(face, glyph, FT_LOAD_NO_BITMAP | hinting) != 0) return {};
    if (face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return {};
    FT_Outline& outline = face->glyph->outline;
    if (emboldens) FT_Outline_Embolden(&outline, FT_Pos(em * fontUnit.y * 64 * kThickness));
    // FreeType's y goes up.
    FT_Matrix matrix{fixed(turn.xx), fixed(-turn.yx), fixed(-turn.xy), fixed(turn.yy)};
    if (slants) {
        const FT_Matrix slant{0x10000, fixed(kSlant), 0, 0x10000};
        FT_Outline_Transform(&outline, &slant);
    }
    if (isTurned) FT_Outline_Transform(&outline, &matrix);
    FT_Outline_Translate(&outline, xQuarters * 16, -yQuarters * 16);
    if (FT_Render_Glyph(face->glyph, smooth ? FT_RENDER_MODE_NORMAL : FT_RENDER_MODE_MONO) != 0) return {};

    const FT_Bitmap& bitmap = face->glyph->bitmap;
    GlyphImage image{
        face->glyph->bitmap_left, -face->glyph->bitmap_top, int(bitmap.width), int(bitmap.rows), {}};
    image.coverage.reserve(size_t(image.width) * size_t(image.height));
    for (int y = 0; y < image.height; y++) {
        const uint8_t* row = bitmap.buffer + y * bitmap.pitch;
        for (int x = 0; x < image.width; x++) {
            image.coverage.push_back(smooth ? row[x] : row[x / 8] >> (7 - x % 8) & 1 ? 255 : 0);
        }
    }
    return image;
}

const GlyphImage& TextFont::Image(uint32_t glyph, bool smooth, int xQuarters, int yQuarters) {
    if (TextFont* const other = OtherFontOf(glyph)) return other->Image(glyph, smooth, xQuarters, yQuarters);
    const uint64_t key = uint64_t(glyph) << 8 | uint64_t(smooth) << 4 | uint64_t(xQuarters << 2 | yQuarters);
    const auto [place, isNew] = images.try_emplace(key);
    if (isNew) place->second = Render(glyph, smooth, xQuarters, yQuarters);
    return place->second;
}

// ---- Lines over and under the text

double TextFont::UnderlineThickness() const {
    return std::max(1.0, std::round(face->underline_thickness * fontUnit.y));
}

double TextFont::UnderlineTop() const {
    return std::max(1.0, std::round(-face->underline_position * fontUnit.y - UnderlineThickness() / 2));
}

double TextFont::StrikeOutTop() const {
    const TT_OS2* style = StyleTable(face);
    return -std::round((style ? style->yStrikeoutPosition : face->units_per_EM / 4) * fontUnit.y);
}

// ---- Finding the context's font again

TextFont& FontOf(const DeviceContext& dc) {
    const Matrix toPixels = dc.TextScale();
    static std::map<std::string, TextFont> fonts;
    const std::string key = BytesOf(dc.now.font->log) + BytesOf(toPixels);
    const auto found = fonts.find(key);
    if (found != fonts.end()) return found->second;
    constexpr size_t kMostFonts = 200;
    if (fonts.size() >= kMostFonts) fonts.clear();
    return fonts.emplace(key, TextFont(dc.now.font->log, toPixels)).first->second;
}

// ---- Laying out a line

TextLine LayOut(const DeviceContext& dc, TextFont& font, std::string_view text, const int* distances) {
    const std::u16string characters = font.CharactersOf(text);
    const bool isUTF8 = font.charSet == DEFAULT_CHARSET && IsUTF8(text);
    const int extra = Round(dc.now.characterExtra * font.logicalUnit.x);
    const double justification = dc.now.breakCount ? double(dc.now.breakExtra) / dc.now.breakCount : 0;
    TextLine line;
    line.hasDistances = distances != nullptr;
    size_t place = 0;
    int spaces = 0;
    double logical = 0;
    for (char16_t character : characters) {
        if (place >= text.size()) break;
        if (character >= 0xDC00 && character < 0xE000) continue; // the second half of a letter
        const size_t size = isUTF8 ? UTF8Size(text[place]) : IsLeadByte(text[place], font.charSet) ? 2 : 1;
        const size_t bytes = std::min(size, text.size() - place);
        line.places.push_back(place);
        line.glyphs.push_back(font.charSet == DEFAULT_CHARSET ? font.GlyphOfAnyFont(character)
                                                              : font.GlyphOf(character));
        if (distances) {
            for (size_t i = 0; i < bytes; i++) logical += distances[place + i];
            line.width = logical * font.logicalUnit.x;
        } else {
            line.width += font.Advance(line.glyphs.back()) + extra;
            if (character == ' ' && justification != 0) {
                spaces++;
                const auto share = [&](int count) {
                    return Round(count * justification * font.logicalUnit.x);
                };
                line.width += share(spaces) - share(spaces - 1);
            }
        }
        line.ends.insert(line.ends.end(), bytes, line.width);
        place += bytes;
    }
    line.ends.resize(text.size(), line.width);
    return line;
}

} // namespace gdi
