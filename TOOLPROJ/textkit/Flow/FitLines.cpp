// Where a frame's text is cut.
#include "TOOLPROJ/textkit/Flow/Flow.h"

#include <algorithm>

namespace textkit {

namespace {

// The paragraph of a position, in lines.
struct Paragraph {
    ParagraphFormat format;
    int32_t firstLine, endLine;
};

Paragraph ParagraphAt(TextRecord& text, int32_t position) {
    const int32_t start = host->FindParagraphStart(&text, position);
    const int32_t end = host->FindParagraphEnd(&text, position, text.length);
    const int16_t number = host->GetParagraphFormatIndex(&text, start, nullptr);
    return {number > 0 ? text.paragraphs->formats[number - 1] : ParagraphFormat{},
            host->FindLineOfPosition(&text, start, 0), host->FindLineOfPosition(&text, end, 0) + 1};
}

// These rules don't empty a frame: the next one would have the same reason to hand the lines on.

// Of the last paragraph as many lines stay as its own rules let.
int32_t KeepItsLines(const Paragraph& last, int32_t lines) {
    if (last.endLine <= lines) return lines;
    const int32_t forWidows = std::min(lines, last.endLine - last.format.widowLines);
    const int16_t besideCapital = last.format.dropCaps ? last.format.dropCapLines : int16_t(0);
    const int16_t fewest = std::max({last.format.orphanLines, besideCapital, int16_t(1)});
    const bool leavesTooFew = forWidows - last.firstLine < fewest;
    const bool movesOn = leavesTooFew || last.format.flags & kParagraphKeepTogether;
    if (movesOn && last.firstLine > 0) return last.firstLine;
    return forWidows > 0 ? forWidows : lines;
}

// A heading goes on with what follows it, and so do the headings above it.
int32_t KeepWithNext(TextRecord& text, int32_t lines) {
    for (int32_t kept = lines; kept > 0;) {
        const Paragraph last = ParagraphAt(text, text.lineStarts[kept] - 1);
        if (!(last.format.flags & kParagraphKeepWithNext)) return kept;
        kept = last.firstLine;
    }
    return lines;
}

int32_t KeepParagraphRules(TextRecord& text, int32_t lines) {
    return KeepWithNext(text, KeepItsLines(ParagraphAt(text, text.lineStarts[lines] - 1), lines));
}

bool HasCapitals(const TextRecord& text) {
    const ParagraphFormat* const formats = text.paragraphs->formats;
    return std::any_of(formats, formats + text.paragraphs->formatCount, [](const ParagraphFormat& format) {
        return format.dropCaps && format.dropCapLines > 1;
    });
}

// How far a drop capital reaches below its line, which isn't the frame's first one. The text may end above
// its foot.
int64_t CapitalBelow(TextRecord& text, int32_t line) {
    const Paragraph paragraph = ParagraphAt(text, text.lineStarts[line]);
    if (paragraph.firstLine != line || !paragraph.format.dropCaps) return 0;
    const ParagraphFormat before = ParagraphAt(text, text.lineStarts[line] - 1).format;
    const Fixed height = text.lines[line].height - before.spaceAfter - paragraph.format.spaceBefore;
    return int64_t(std::max(paragraph.format.dropCapLines - 1, 0)) * height;
}

} // namespace

int32_t LinesThatFit(TextRecord& text, int16_t extent) {
    const bool hasCapitals = HasCapitals(text);
    const auto fits = [&](int64_t bottom) { return (bottom + kFixedOne / 2) / kFixedOne <= extent; };
    int64_t bottom = 0;
    int32_t count = 0;
    for (; count < text.lineCount; count++) {
        bottom += text.lines[count].height;
        if (!fits(bottom + (hasCapitals && count > 0 ? CapitalBelow(text, count) : 0))) break;
    }
    return count;
}

int32_t FitLines(TextRecord& text, int16_t extent) {
    const int32_t lines = LinesThatFit(text, extent);
    const int32_t length = text.lineStarts[lines];
    return lines == 0 || length == text.length ? length : text.lineStarts[KeepParagraphRules(text, lines)];
}

bool CutsFirstParagraph(TextRecord& text, int32_t length) {
    return length < text.length && ParagraphAt(text, 0).format.flags & kParagraphKeepTogether &&
           host->FindParagraphEnd(&text, 0, text.length) > length;
}

} // namespace textkit
