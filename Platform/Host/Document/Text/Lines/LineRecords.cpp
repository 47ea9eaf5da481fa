#include "Platform/Host/Document/Text/Lines/LineRecords.h"

#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Lines/Characters.h"
#include "Platform/Host/Document/Text/Lines/Hyphens.h"
#include "Platform/Host/Document/Text/Lines/Room.h"
#include "Platform/Host/Document/Text/Text.h"

#include <algorithm>
#include <cmath>
#include <cstring>

static_assert(sizeof(LinesSoFar) == sizeof(TextLineRecord::reserved));

namespace {

// The frame of a text is as high as its lines. Shapes and chains of frames keep theirs.
FixedRect FittedLineFrame(TextRecord& text, const TextLayout& layout, bool wasEmpty) {
    FixedRect frame = LineFrameOf(text);
    if (!IsFlowedText(&text) && !(text.flags & kTextInsideShape))
        frame.bottom = Add(frame.top, ToFixed(layout.height));
    if (WrapKind(text) >= kTextSlanted) { // as wide as its parallelogram
        const double shift =
            std::abs(ToPoints(text.extension->endRow)) * (ToPoints(frame.bottom) - ToPoints(frame.top));
        frame.right = Add(frame.left, ToFixed(ToPoints(text.extension->firstRow) - 1 + shift));
    } else if (text.fitsWidth && !(text.flags & kTextHasExtension)) {
        if (wasEmpty) frame.right = frame.left; // the first letters stand at, before or around the left edge
        const Fixed grown = Subtract(ToFixed(layout.width), Subtract(frame.right, frame.left));
        const int16_t first =
            FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, 0)).justification;
        const Fixed toLeft = first == kAlignRight ? grown : first == kAlignCenter ? grown / 2 : 0;
        frame.left = Add(frame.left, -toLeft);
        frame.right = Add(frame.right, grown - toLeft);
    }
    return frame;
}

} // namespace

LinesSoFar LinesBefore(const TextRecord& text, int32_t line) {
    LinesSoFar lines;
    if (line > 0) std::memcpy(static_cast<void*>(&lines), text.lines[line - 1].reserved, sizeof lines);
    return lines;
}

// The line before the changed one may take a word that became shorter, or a part of it, and so may those
// before it that one long word runs through. How many lines in a row may be hyphenated is counted from one
// that ends between words. Lines beside a drop capital depend on the first of their paragraph.
int32_t FirstLineToLayOut(const TextRecord& text, const TextLayout& layout, int32_t position) {
    if (position <= 0 || text.lineCount < 2) return 0;
    const std::string_view characters = CharactersOf(text);
    position = std::min(position, text.length);
    const int32_t paragraph = ParagraphStart(characters, position);
    const auto before = characters.substr(size_t(paragraph), size_t(position - paragraph));
    if (FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, position)).dropCaps ||
        before.find(kTab) != std::string_view::npos) // a tab's width depends on what follows
        position = paragraph;
    const auto isInWord = [&](int32_t at) {
        return at > 0 &&
               (uint8_t(characters[size_t(at - 1)]) > ' ' || characters[size_t(at - 1)] == kSoftHyphen);
    };
    while (isInWord(position)) position--;
    int32_t line = std::max(FindLineOfPosition(const_cast<TextRecord*>(&text), position, 0) - 1, 0);
    const auto hasDropCap = [&](int32_t at) {
        return at > 0 && characters[size_t(at - 1)] != kParagraph &&
               FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, at)).dropCaps;
    };
    while (line > 0 && (isInWord(text.lineStarts[line]) || hasDropCap(text.lineStarts[line]))) line--;
    // A module may have made line records of its own.
    return LinesBefore(text, line).bottom > 0 ? line : 0;
}

void StoreLines(TextRecord& text, const TextLayout& layout) {
    const bool wasEmpty = text.lineCount > 0 && text.lineStarts[text.lineCount] == 0;
    const size_t first = size_t(layout.firstLine), count = first + layout.lines.size();
    if (!Resize(text.lineStarts, int64_t((count + 1) * sizeof(int32_t))) ||
        !Resize(text.lineEnds, int64_t((count + 1) * sizeof(int32_t))) ||
        !Resize(text.lines, int64_t((count + 1) * sizeof(TextLineRecord))))
        return;
    text.lineCount = int32_t(count);
    LinesSoFar soFar = LinesBefore(text, layout.firstLine);
    for (size_t i = first; i < count; i++) {
        const TextLine& line = layout.lines[i - first];
        text.lineStarts[i] = line.start;
        text.lineEnds[i] = line.end;
        while (text.lineEnds[i] > line.start && uint8_t(text.characters[text.lineEnds[i] - 1]) <= ' ')
            text.lineEnds[i]--;
        // With the space above it, so that the heights add up to where a line ends.
        text.lines[i].height = ToFixed(line.top + line.height - soFar.bottom);
        text.lines[i].ascent = ToFixed(line.baseline - soFar.bottom);
        soFar = {line.top + line.height, std::max(soFar.width, line.reach), line.height};
        std::memcpy(text.lines[i].reserved, &soFar, sizeof soFar);
    }
    text.lineStarts[count] = text.lineEnds[count] = text.length;
    text.lines[count] = {};
    SetLineFrame(text, FittedLineFrame(text, layout, wasEmpty));
}
