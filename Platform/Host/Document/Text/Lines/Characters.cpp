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

// What the characters of a run have in common.
struct RunMeasures {
    RunMeasures(const TextStyle& style, const ParagraphFormat& format)
        : font(MeasuresOf(style.font, style.face)), size(ToPoints(style.Size())), scaleH(ScaleH(style)) {
        const double blank = ::WidthOf(" ", style);
        spacing = ToPoints(style.kerning) + ToPoints(format.letterSpacing[1]) * blank;
        besides = ToPoints(format.wordSpacing[1]) * blank;
    }

    // Without the spacing behind it. `pair` begins with the character.
    double WidthOf(const PlacedCharacter& place, std::string_view pair) const {
        const double ems = place.isUpright    ? 1
                           : place.beginsPair ? font.WidthOf(pair)
                                              : font.widths[uint8_t(place.shown)];
        return ems * size * scaleH * place.scale;
    }
    double SpacingBehind(char c) const { return c == ' ' ? spacing + besides : spacing; }

    const FontMeasures& font;
    double size, scaleH;
    double spacing, besides; // behind each character, and behind blanks
};

// Answers where the next run goes on, which a character of two bytes may reach into.
int32_t MeasureRun(const LaidParagraph& paragraph, uint32_t run, int32_t start, int32_t end) {
    const TextStyle& style = paragraph.runs[run].style;
    const RunMeasures measures(style, paragraph.format);
    int32_t i = start;
    for (; i < end; i++) {
        const char c = paragraph.characters[size_t(i)];
        PlacedCharacter& place = paragraph.placed[i];
        place = {c, run, 0, 1, 0};
        const auto pair = paragraph.characters.substr(size_t(i), size_t(std::min(paragraph.end - i, 2)));
        if (uint8_t(c) > 0x80 && measures.font.LengthOf(pair) == 2) {
            place.isUpright = paragraph.isVertical && !(JapaneseTraits(c, pair[1]) & kTurnsWithLine);
            place.beginsPair = true;
            place.width = measures.WidthOf(place, pair) + measures.SpacingBehind(c);
            paragraph.placed[++i] = {pair[1], run, 0, 1, 0, 0, false, place.isUpright};
            continue;
        }
        if (style.flags & (kTextAllLower | kTextAllCaps | kTextTitleCase | kTextSmallCaps)) {
            const char capital = measures.font.capitals[uint8_t(c)];
            const bool startsWord = i == 0 || uint8_t(paragraph.characters[size_t(i - 1)]) <= ' ';
            if (style.flags & kTextAllLower) place.shown = measures.font.smalls[uint8_t(c)];
            if ((style.flags & kTextAllCaps) || (style.flags & kTextTitleCase && startsWord))
                place.shown = capital;
            if (style.flags & kTextSmallCaps && capital != c) place = {capital, run, 0, kSmallCaps, 0};
        }
        if (!IsControl(c)) place.width = measures.WidthOf(place, pair) + measures.SpacingBehind(c);
    }
    return i;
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
    const FontMeasures& measures = MeasuresOf(style.font, style.face);
    const double own = (measures.ascent + measures.descent + measures.lineGap) * ToPoints(style.Size()) *
                       ScaleV(style) * scale;
    return format.scaledLeading > 0 ? ToPoints(format.scaledLeading) * own : own;
}

GapChanges ChangesTo(SpacingLimit limit, const ParagraphFormat& format, const TextStyle& style) {
    const double blank = WidthOf(" ", style);
    return {(ToPoints(format.letterSpacing[limit]) - ToPoints(format.letterSpacing[1])) * blank,
            (ToPoints(format.wordSpacing[limit]) - ToPoints(format.wordSpacing[1])) * blank};
}

void MeasureCharacters(const LaidParagraph& paragraph) {
    const TextRuns& runs = paragraph.runs;
    int32_t position = paragraph.start;
    for (size_t run = RunAt(runs, position); position < paragraph.end; run++) {
        const int32_t end = run + 1 < runs.size() ? runs[run + 1].start : paragraph.end;
        position = MeasureRun(paragraph, uint32_t(run), position, std::min(end, paragraph.end));
    }
}

DropCapital SetDropCapital(const LaidParagraph& paragraph) {
    const ParagraphFormat& format = paragraph.format;
    if (!format.dropCaps || format.dropCapLines < 2 || paragraph.start == paragraph.end) return {};
    const TextStyle& style = paragraph.runs[paragraph.placed[paragraph.start].run].style;
    const FontMeasures& measures = MeasuresOf(style.font, style.face);
    const double drop = (format.dropCapLines - 1) * LineHeight(format, style);
    const double size = ToPoints(style.Size()) * ScaleV(style);
    // The capital's top meets that of the first line's letters, its base line that of the last line beside
    // it.
    const double scale = size > 0 ? 1 + drop / (measures.capitalHeight * size) : 1;
    DropCapital capital{0, drop};
    PlacedCharacter* last = nullptr;
    int count = std::max<int16_t>(1, format.dropCapCharacters);
    for (int32_t i = paragraph.start; i < paragraph.end && count > 0; i++) {
        PlacedCharacter& place = paragraph.placed[i];
        place.scale = scale;
        place.drop = drop;
        const bool isSecondByte = i > paragraph.start && paragraph.placed[i - 1].beginsPair;
        const RunMeasures own(paragraph.runs[place.run].style, format);
        place.width = isSecondByte ? 0 : own.WidthOf(place, paragraph.characters.substr(size_t(i), 2));
        if (!isSecondByte) last = &place;
        capital.width += place.width;
        count -= !place.beginsPair;
    }
    const double gap = WidthOf(" ", style) / 2;
    last->width += gap;
    capital.width += gap;
    return capital;
}
