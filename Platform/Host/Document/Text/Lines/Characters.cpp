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

// `blank` is as wide as one in the style.
double Spacing(const ParagraphFormat& format, char c, const TextStyle& style, double blank) {
    return ToPoints(style.kerning) + ToPoints(format.letterSpacing[1]) * blank +
           (c == ' ' ? ToPoints(format.wordSpacing[1]) * blank : 0);
}

// A character without the spacing behind it.
double OwnWidth(const LaidParagraph& paragraph, int32_t position) {
    const PlacedCharacter& place = paragraph.placed[size_t(position)];
    const TextStyle& style = paragraph.runs[place.run].style;
    if (place.isUpright) return ToPoints(style.Size()) * ScaleH(style) * place.scale;
    if (place.beginsPair)
        return WidthOf(paragraph.characters.substr(size_t(position), 2), style, place.scale);
    return WidthOf({&place.shown, 1}, style, place.scale);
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
    double blank = WidthOf(" ", runs[run].style);
    for (int32_t i = paragraph.start; i < paragraph.end; i++) {
        for (; run + 1 < runs.size() && runs[run + 1].start <= i; blank = WidthOf(" ", runs[run].style))
            run++;
        const TextStyle& style = runs[run].style;
        const char c = characters[size_t(i)];
        PlacedCharacter& place = paragraph.placed[size_t(i)];
        place = {c, run, 0, 1, 0};
        if (const std::string_view pair(&characters[size_t(i)], size_t(std::min(paragraph.end - i, 2)));
            uint8_t(c) > 0x80 && MeasuresOf(style.font, style.face).LengthOf(pair) == 2) {
            place.isUpright = paragraph.isVertical && !(JapaneseTraits(c, pair[1]) & kTurnsWithLine);
            place.beginsPair = true;
            place.width = OwnWidth(paragraph, i) + Spacing(paragraph.format, c, style, blank);
            paragraph.placed[size_t(++i)] = {pair[1], run, 0, 1, 0, 0, false, place.isUpright};
            continue;
        }
        if (style.flags & (kTextAllLower | kTextAllCaps | kTextTitleCase | kTextSmallCaps)) {
            const FontMeasures& measures = MeasuresOf(style.font, style.face);
            const char capital = measures.capitals[uint8_t(c)];
            const bool startsWord = i == 0 || uint8_t(characters[size_t(i - 1)]) <= ' ';
            if (style.flags & kTextAllLower) place.shown = measures.smalls[uint8_t(c)];
            if ((style.flags & kTextAllCaps) || (style.flags & kTextTitleCase && startsWord))
                place.shown = capital;
            if (style.flags & kTextSmallCaps && capital != c) place = {capital, run, 0, kSmallCaps, 0};
        }
        if (!IsControl(c)) place.width = OwnWidth(paragraph, i) + Spacing(paragraph.format, c, style, blank);
    }
}

DropCapital SetDropCapital(const LaidParagraph& paragraph) {
    const ParagraphFormat& format = paragraph.format;
    if (!format.dropCaps || format.dropCapLines < 2 || paragraph.start == paragraph.end) return {};
    DropCapital capital{format.dropCapLines, 0};
    const TextStyle& style = paragraph.runs[paragraph.placed[size_t(paragraph.start)].run].style;
    const FontMeasures& measures = MeasuresOf(style.font, style.face);
    const double drop = (capital.lines - 1) * LineHeight(format, style);
    const double size = ToPoints(style.Size()) * ScaleV(style);
    // The capital's top meets that of the first line's letters, its base line that of the last line beside
    // it.
    const double scale = size > 0 ? 1 + drop / (measures.capitalHeight * size) : 1;
    int count = std::max<int16_t>(1, format.dropCapCharacters);
    for (int32_t i = paragraph.start; i < paragraph.end && count > 0; i++) {
        PlacedCharacter& place = paragraph.placed[size_t(i)];
        place.scale = scale;
        place.drop = drop;
        const bool isSecondByte = i > paragraph.start && paragraph.placed[size_t(i - 1)].beginsPair;
        place.width = isSecondByte ? 0 : OwnWidth(paragraph, i);
        capital.width += place.width;
        count -= !place.beginsPair;
    }
    capital.width += WidthOf(" ", style) / 2;
    return capital;
}
