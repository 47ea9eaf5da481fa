#include "TOOLPROJ/pathtext/Layout/Measure.h"

#include "Platform/Windows/Gdi.h"
#include "Platform/Windows/Gdi/CharacterSets.h"
#include "Platform/Windows/Kernel/CodePages.h"
#include "TOOLPROJ/pathtext/Layout/Geometry.h"

#include <map>

namespace pathtext {

namespace {
constexpr Fixed kReturnAdvance = 5;

// Fractions of the type size.
struct FontMetrics {
    double ascent, descent, leading;
};

// The host tells whole pixels, so the font is asked at a large size, apart from any view.
FontMetrics MetricsOf(const TextStyle& style) {
    constexpr int32_t kSize = 2048;
    const HDC context = CreateCompatibleDC(nullptr);
    host->PushDrawingPort(context, 0, 0);
    host->SetTextFont(kSize * kFixedOne, style.font, style.face);
    int32_t ascent, descent, leading;
    host->GetViewFontMetrics(&ascent, &descent, &leading);
    host->PopDrawingPort(0);
    DeleteDC(context);
    return {double(ascent) / kSize, double(descent) / kSize, double(leading) / kSize};
}

void SetGlyphMetrics(CurveCharacter& character, const TextStyle& style, const FontMetrics& font,
                     int32_t placement) {
    const double size = style.Size() * ScaleRatio(style.scaleV, style.scaleVDenominator);
    const double shift = style.baselineShift;
    const Fixed top = Sum(font.ascent * size, std::max(-shift, 0.0));
    character.height = Sum((font.ascent + font.descent + font.leading) * size, std::abs(shift));
    character.realDescent = Difference(character.height, top);
    if (placement == kHangsFromPath) character.descent = top;
    if (placement == kBaselineOnPath || placement == kDefaultPlacement)
        character.descent = character.realDescent;
    if (placement == kPathThroughGlyph) character.descent = top / 2;
    if (placement == kStandsOnPath) character.descent = 0;
}

Fixed MeasureGlyphAdvance(const Glyph& glyph) {
    TextRunLayout run{};
    run.style = &glyph.style;
    return host->MeasureTextRun(glyph.bytes.data(), int32_t(glyph.bytes.size()), &run);
}

// The Shift-JIS form; empty for a character that has none.
std::string FullWidthCharacter(char character) {
    if (character == '.') return "\x81\x42";
    if (character == ' ') return "\x81\x40";
    if ((character >= '0' && character <= '9') || (character >= 'A' && character <= 'Z'))
        return {'\x82', char(character + 31)};
    return character >= 'a' && character <= 'z' ? std::string{'\x82', char(character + 32)} : "";
}

// A form of the letter that a byte stands for; the byte itself when the font's character set lacks it.
char InForm(char16_t (*form)(char16_t), char byte, uint8_t characterSet) {
    const std::u16string letter = gdi::Decode({&byte, 1}, characterSet);
    const std::string changed = letter.empty() ? "" : gdi::EncodeLetter(form(letter[0]), characterSet);
    return changed.size() == 1 ? changed[0] : byte;
}

void ApplyCase(char& letter, TextStyle& style, bool beginsWord) {
    const uint32_t flags = style.flags;
    if (!(flags & (kTextAllCaps | kTextAllLower | kTextTitleCase | kTextSmallCaps))) return;
    const uint8_t characterSet = host->GetFontCharacterSet(style.font);
    const bool raises =
        flags & kTextAllCaps || (!(flags & kTextAllLower) && flags & kTextTitleCase && beginsWord);
    if (raises)
        letter = InForm(ToCapital, letter, characterSet);
    else if (flags & (kTextAllLower | kTextTitleCase))
        letter = InForm(ToSmall, letter, characterSet);
    const char capital = InForm(ToCapital, letter, characterSet);
    if (!(flags & kTextSmallCaps) || capital == letter) return;
    letter = capital;
    style.SetSize(std::max(style.size * 3 / 4, 1) * kFixedOne);
}
} // namespace

Glyph GlyphOf(const CurveTextData& record, int32_t index) {
    const WritingModeOf mode(record);
    const CurveCharacter& character = record.Characters()[index];
    Glyph glyph{BytesOf(character), StyleOf(record, character)};
    const bool isWide = character.count == 2;
    if (isWide) glyph.style.font = host->PickDoubleByteFont(glyph.style.font);
    if (glyph.bytes == "\t") glyph.bytes = " ";
    if (isWide && !(hostGlobals->doubleByteSystem && host->IsVerticalWriting() &&
                    host->IsRomanCharacter(glyph.bytes.c_str(), 0, kLeadByte)))
        return glyph;
    char letter = isWide ? host->ConvertDoubleByteChar(glyph.bytes.c_str(), nullptr) : glyph.bytes[0];
    ApplyCase(letter, glyph.style, index == 0 || record.Characters()[index - 1].txt <= ' ');
    glyph.bytes = isWide ? FullWidthCharacter(letter) : std::string(1, letter);
    return glyph;
}

double ScaleRatio(uint16_t numerator, uint16_t denominator) {
    return numerator && denominator ? double(numerator) / denominator : 1;
}

void MeasureCurveCharacters(CurveTextData& record, int32_t first, int32_t end) {
    std::map<std::pair<int16_t, uint8_t>, FontMetrics> fonts;
    for (int32_t i = first; i < end; ++i) {
        CurveCharacter& character = record.Characters()[i];
        if (character.txt == '\t') character.txt = ' ';
        Glyph glyph = GlyphOf(record, i);
        character.charLen = character.txt == kReturn ? kReturnAdvance : MeasureGlyphAdvance(glyph);
        glyph.style.SetSize(StyleOf(record, character).Size()); // small capitals have the full height
        const auto [font, isNew] = fonts.try_emplace({glyph.style.font, glyph.style.face});
        if (isNew) font->second = MetricsOf(glyph.style);
        SetGlyphMetrics(character, glyph.style, font->second, record.settings.verticalPlacement);
    }
}

void MeasureInStyle(CurveCharacter& character, const TextStyle& style, int32_t placement) {
    SetGlyphMetrics(character, style, MetricsOf(style), placement);
}

Fixed GetTextExtent(CurveText text) {
    Fixed extent = 0;
    for (const CurveCharacter& character : std::span(text->Characters(), size_t(text->numOfCharacters)))
        extent = std::max({extent, character.height, character.charLen});
    return extent;
}

} // namespace pathtext
