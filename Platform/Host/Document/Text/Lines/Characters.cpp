#include "Platform/Host/Document/Text/Lines/Characters.h"

#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Layout.h"
#include "Platform/Host/Document/Text/Lines/Japanese.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double kSmallCaps = 0.75;

double Ratio(uint16_t numerator, uint16_t denominator) {
    return numerator && denominator ? double(numerator) / denominator : 1;
}

// Letters of code page 1252.
bool IsLower(uint8_t c) {
    return (c >= 'a' && c <= 'z') || (c >= 0xe0 && c != 0xf7 && c != 0xff);
}
bool IsUpper(uint8_t c) {
    return (c >= 'A' && c <= 'Z') || (c >= 0xc0 && c <= 0xde && c != 0xd7);
}
char ToUpper(char c) {
    return IsLower(uint8_t(c)) ? char(c - 0x20) : c;
}
char ToLower(char c) {
    return IsUpper(uint8_t(c)) ? char(c + 0x20) : c;
}

double Spacing(const ParagraphFormat& format, char c, const TextStyle& style) {
    const double blank = WidthOf(" ", style);
    return ToPoints(style.kerning) + ToPoints(format.letterSpacing[1]) * blank +
           (c == ' ' ? ToPoints(format.wordSpacing[1]) * blank : 0);
}

} // namespace

bool IsControl(char c) {
    return uint8_t(c) < ' ';
}

double ScaleH(const TextStyle& style) {
    return Ratio(style.scaleH, style.scaleHDenominator);
}
double ScaleV(const TextStyle& style) {
    return Ratio(style.scaleV, style.scaleVDenominator);
}

double WidthOf(std::string_view characters, const TextStyle& style, double scale) {
    const FontMeasures& measures = MeasuresOf(style.font, style.face);
    double ems = 0;
    for (; !characters.empty(); characters.remove_prefix(measures.LengthOf(characters)))
        ems += measures.WidthOf(characters);
    return ems * ToPoints(style.Size()) * ScaleH(style) * scale;
}

double LineHeight(const ParagraphFormat& format, const TextStyle& style, double scale) {
    if (format.fixedLeading > 0) return ToPoints(format.fixedLeading);
    const double size = ToPoints(style.Size()) * ScaleV(style) * scale;
    if (format.scaledLeading > 0) return ToPoints(format.scaledLeading) * size;
    const FontMeasures& measures = MeasuresOf(style.font, style.face);
    return (measures.ascent + measures.descent + measures.lineGap) * size;
}

GapChanges ChangesTo(SpacingLimit limit, const ParagraphFormat& format, const TextStyle& style) {
    const double blank = WidthOf(" ", style);
    return {(ToPoints(format.letterSpacing[limit]) - ToPoints(format.letterSpacing[1])) * blank,
            (ToPoints(format.wordSpacing[limit]) - ToPoints(format.wordSpacing[1])) * blank};
}

void MeasureCharacters(const LaidParagraph& paragraph) {
    const std::string_view characters = paragraph.characters;
    const TextRuns& runs = paragraph.runs;
    size_t run = RunAt(runs, paragraph.start);
    for (int32_t i = paragraph.start; i < paragraph.end; i++) {
        while (run + 1 < runs.size() && runs[run + 1].start <= i) run++;
        const TextStyle& style = runs[run].style;
        const char c = characters[size_t(i)];
        PlacedCharacter& place = paragraph.placed[size_t(i)];
        place = {c, run, 0, 1, 0};
        if (const std::string_view pair(&characters[size_t(i)], size_t(std::min(paragraph.end - i, 2)));
            uint8_t(c) > 0x80 && MeasuresOf(style.font, style.face).LengthOf(pair) == 2) {
            place.isUpright = paragraph.isVertical && !(JapaneseTraits(c, pair[1]) & kTurnsWithLine);
            place.width = place.isUpright ? ToPoints(style.Size()) * ScaleH(style) : WidthOf(pair, style);
            place.width += Spacing(paragraph.format, c, style);
            place.beginsPair = true;
            paragraph.placed[size_t(++i)] = {pair[1], run, 0, 1, 0, 0, false, place.isUpright};
            continue;
        }
        const bool startsWord = i == 0 || uint8_t(characters[size_t(i - 1)]) <= ' ';
        if (style.flags & kTextAllLower) place.shown = ToLower(c);
        if ((style.flags & kTextAllCaps) || (style.flags & kTextTitleCase && startsWord))
            place.shown = ToUpper(c);
        if (style.flags & kTextSmallCaps && IsLower(uint8_t(c))) place = {ToUpper(c), run, 0, kSmallCaps, 0};
        if (!IsControl(c))
            place.width =
                WidthOf({&place.shown, 1}, style, place.scale) + Spacing(paragraph.format, c, style);
    }
}

DropCapital SetDropCapital(const LaidParagraph& paragraph) {
    const ParagraphFormat& format = paragraph.format;
    const int32_t last =
        std::min<int32_t>(paragraph.end, paragraph.start + std::max<int16_t>(1, format.dropCapCharacters));
    if (!format.dropCaps || format.dropCapLines < 2 || last <= paragraph.start) return {};
    DropCapital capital{format.dropCapLines, 0};
    const TextStyle& style = paragraph.runs[paragraph.placed[size_t(paragraph.start)].run].style;
    const FontMeasures& measures = MeasuresOf(style.font, style.face);
    const double drop = (capital.lines - 1) * LineHeight(format, style);
    const double size = ToPoints(style.Size()) * ScaleV(style);
    // The capital's top meets that of the first line's letters, its base line that of the last line beside
    // it.
    const double scale = size > 0 ? 1 + drop / (measures.capitals * size) : 1;
    for (int32_t i = paragraph.start; i < last; i++) {
        PlacedCharacter& place = paragraph.placed[size_t(i)];
        place.scale = scale;
        place.drop = drop;
        place.width = WidthOf({&place.shown, 1}, paragraph.runs[place.run].style, scale);
        capital.width += place.width;
    }
    capital.width += WidthOf(" ", style) / 2;
    return capital;
}
