#include "Platform/Host/Document/Text/Layout.h"
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

constexpr double kSmallCaps = 0.75;
constexpr double kTabInterval = 36;
constexpr double kWrapSlack = 4; // what a wrap shape takes from lines that nothing is in the way of
constexpr char kParagraph = '\r', kLineEnd = '\3', kTab = '\t';

double Points(Fixed value) {
    return double(value) / kFixedOne;
}

double Ratio(uint16_t numerator, uint16_t denominator) {
    return numerator && denominator ? double(numerator) / denominator : 1;
}

int WrapKind(const TextRecord& text) {
    return text.flags & kTextHasExtension && text.extension ? text.extension->kind & ~kTextFlows : 0;
}

bool IsControl(char c) {
    return uint8_t(c) < ' ';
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

// A character that is placed: its width with all spacing, and how it is drawn.
struct PlacedCharacter {
    char shown;
    size_t run;
    double width, scale, drop;
    char leader = 0;
};

// What a layout needs to know of the lines before its first; it lies in TextLineRecord.reserved.
struct LinesSoFar {
    double bottom = 0;
    double width = 0; // of the widest
    double lastHeight = 12;
};
static_assert(sizeof(LinesSoFar) == sizeof(TextLineRecord::reserved));

LinesSoFar LinesBefore(const TextRecord& text, int32_t line) {
    LinesSoFar lines;
    if (line > 0) std::memcpy(static_cast<void*>(&lines), text.lines[line - 1].reserved, sizeof lines);
    return lines;
}

// The line before the changed one may take a word that became shorter, and so may those before it that one
// long word runs through. Lines beside a drop capital depend on the first of their paragraph.
int32_t FirstLineToLayOut(const TextRecord& text, const TextLayout& layout, int32_t position) {
    if (position <= 0 || text.lineCount < 2) return 0;
    const std::string_view characters = CharactersOf(text);
    position = std::min(position, text.length);
    if (FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, position)).dropCaps ||
        characters.substr(size_t(ParagraphStart(characters, position))).find(kTab) <
            size_t(position - ParagraphStart(characters, position))) // a tab's width depends on what follows
        position = ParagraphStart(characters, position);
    while (position > 0 && uint8_t(characters[size_t(position - 1)]) > ' ') position--;
    int32_t line = std::max(host->FindLineOfPosition(const_cast<TextRecord*>(&text), position, 0) - 1, 0);
    const auto hasDropCap = [&](int32_t at) {
        return at > 0 && characters[size_t(at - 1)] != kParagraph &&
               FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, at)).dropCaps;
    };
    while (line > 0 && hasDropCap(text.lineStarts[line])) line--;
    // A module may have made line records of its own.
    return LinesBefore(text, line).bottom > 0 ? line : 0;
}

class LineBreaker {
public:
    LineBreaker(const TextRecord& text, TextLayout& layout)
        : text(text), layout(layout), characters(CharactersOf(text)),
          frameWidth(Points(FrameOf(text).right) - Points(FrameOf(text).left)) {
        if (text.fitsWidth) frameWidth = INFINITY;
    }

    void BreakAll() {
        placed.resize(characters.size());
        const LinesSoFar before = LinesBefore(text, layout.firstLine);
        const int32_t first = layout.firstLine ? text.lineStarts[layout.firstLine] : 0;
        top = before.bottom;
        lastHeight = before.lastHeight;
        number = FormatInForce(text, layout.runs, ParagraphStart(characters, first));
        nextRun = RunAt(layout.runs, ParagraphStart(characters, first));
        if (first > 0 && characters[size_t(first - 1)] == kParagraph)
            top +=
                Points(FormatNumber(layout.paragraphs,
                                    FormatInForce(text, layout.runs, ParagraphStart(characters, first - 1)))
                           .spaceAfter);
        for (int32_t start = first; start <= text.length;) {
            const int32_t end = ParagraphEnd(characters, start);
            BreakParagraph(start, end);
            start = end + 1;
        }
        layout.height = top;
        layout.width = std::isinf(frameWidth) ? std::max(before.width, WidestLine()) : frameWidth;
        for (TextLine& line : layout.lines) Align(line);
    }

private:
    // From the start of any of its lines.
    void BreakParagraph(int32_t start, int32_t end) {
        const bool isWhole =
            start == 0 ? !(text.flags & kTextBeginsInParagraph) : characters[size_t(start - 1)] == kParagraph;
        for (; isWhole && nextRun < layout.runs.size() && layout.runs[nextRun].start < start; nextRun++)
            if (const int16_t carried = layout.runs[nextRun].style.paragraphFormat) number = carried;
        format = &FormatNumber(layout.paragraphs, number);
        tabs = format->tabSet ? layout.paragraphs.Tabs(format->tabSet) : text.defaultTabs;
        PlaceCharacters(start, end);
        if (isWhole && start > 0) top += Points(format->spaceBefore);
        dropIndent = 0;
        dropLines = 0;
        if (isWhole && format->dropCaps && format->dropCapLines > 1) MakeDropCap(start, end);
        int32_t at = start;
        do {
            const int32_t next = FitLine(at, end, isWhole && at == start);
            const bool endsParagraph =
                next >= end && (next == at || characters[size_t(next - 1)] != kLineEnd);
            AddLine(at, endsParagraph ? std::min(end + 1, text.length) : next, isWhole && at == start);
            at = next;
            if (endsParagraph) break;
        } while (true);
        top += Points(format->spaceAfter);
    }

    // Finds out how each character looks and how wide it is.
    void PlaceCharacters(int32_t start, int32_t end) {
        size_t run = RunAt(layout.runs, start);
        for (int32_t i = start; i < end; i++) {
            while (run + 1 < layout.runs.size() && layout.runs[run + 1].start <= i) run++;
            const TextStyle& style = layout.runs[run].style;
            const char c = characters[size_t(i)];
            PlacedCharacter& place = placed[size_t(i)];
            place = {c, run, 0, 1, 0};
            // The second of two bytes has no width, and so no line begins with it.
            if (const std::string_view pair(&characters[size_t(i)], size_t(std::min(end - i, 2)));
                uint8_t(c) > 0x80 && MeasuresOf(style.font, style.face).LengthOf(pair) == 2) {
                place.width = WidthOf(pair, style) + Spacing(c, style);
                placed[size_t(++i)] = {pair[1], run, 0, 1, 0};
                continue;
            }
            const bool startsWord = i == 0 || uint8_t(characters[size_t(i - 1)]) <= ' ';
            if (style.flags & kTextAllLower) place.shown = ToLower(c);
            if ((style.flags & kTextAllCaps) || (style.flags & kTextTitleCase && startsWord))
                place.shown = ToUpper(c);
            if (style.flags & kTextSmallCaps && IsLower(uint8_t(c)))
                place = {ToUpper(c), run, 0, kSmallCaps, 0};
            if (!IsControl(c))
                place.width = WidthOf({&place.shown, 1}, style, place.scale) + Spacing(c, style);
        }
    }

    double Spacing(char c, const TextStyle& style) const {
        const double blank = WidthOf(" ", style);
        return Points(style.kerning) + Points(format->letterSpacing[1]) * blank +
               (c == ' ' ? Points(format->wordSpacing[1]) * blank : 0);
    }

    void MakeDropCap(int32_t start, int32_t end) {
        const int32_t last = std::min<int32_t>(end, start + std::max<int16_t>(1, format->dropCapCharacters));
        if (last <= start) return;
        dropLines = format->dropCapLines;
        const TextStyle& style = layout.runs[placed[size_t(start)].run].style;
        const FontMeasures& measures = MeasuresOf(style.font, style.face);
        const double lineHeight = HeightOf(style, 1);
        const double size = Points(style.Size()) * ScaleV(style);
        // The capital's top meets that of the first line's letters, its base line that of the last line
        // beside it.
        const double scale = size > 0 ? 1 + (dropLines - 1) * lineHeight / (measures.capitals * size) : 1;
        for (int32_t i = start; i < last; i++) {
            PlacedCharacter& place = placed[size_t(i)];
            place.scale = scale;
            place.drop = (dropLines - 1) * lineHeight;
            place.width = WidthOf({&place.shown, 1}, layout.runs[place.run].style, scale);
            dropIndent += place.width;
        }
        dropIndent += WidthOf(" ", style) / 2;
    }

    // In a wrap shape a line has the room that is free over its whole height, and moves down until a word
    // fits beside what is in its way.
    int32_t FitLine(int32_t start, int32_t end, bool isFirst) {
        if (WrapKind(text) != kTextWrapShape || start == end) return BreakLine(start, end, isFirst);
        lastHeight = TallestOf(start, start + 1);
        while (true) {
            const int32_t next = BreakLine(start, end, isFirst);
            if (const double height = TallestOf(start, next); height > lastHeight)
                lastHeight = height;
            else if (splitsWord && isNarrowed && top < INT16_MAX)
                top += 1;
            else
                return next;
        }
    }

    double TallestOf(int32_t start, int32_t end) const {
        double height = 0;
        for (size_t run = RunAt(layout.runs, start); run < layout.runs.size() && layout.runs[run].start < end;
             run++)
            height = std::max(height, HeightOf(layout.runs[run].style, 1));
        return height;
    }

    // Answers where the next line starts; the paragraph's end when all the rest fits.
    int32_t BreakLine(int32_t start, int32_t end, bool isFirst) {
        FindRoom(isFirst);
        splitsWord = false;
        double x = 0;
        int32_t opportunity = start;
        for (int32_t i = start; i < end; i++) {
            const char c = characters[size_t(i)];
            if (c == kLineEnd) return i + 1;
            if (c == kTab) {
                PlaceTab(i, end, x);
                opportunity = i + 1;
            }
            x += placed[size_t(i)].width;
            const bool hangs = c == ' ' || c == kTab;
            if (!hangs && x > room + 0.001) {
                if (opportunity > start) return opportunity;
                splitsWord = true;
                if (i > start) return i;
            }
            if (c == ' ' || c == '-') opportunity = i + 1;
        }
        return end;
    }

    void PlaceTab(int32_t position, int32_t end, double x) {
        PlacedCharacter& tab = placed[size_t(position)];
        const double fromFrame = x + indent;
        const double interval =
            tabs && tabs->defaultInterval > 0 ? Points(tabs->defaultInterval) : kTabInterval;
        for (int16_t i = 0; tabs && i < tabs->stopCount; i++) {
            const TabStop& stop = tabs->stops[i];
            const double distance = Points(stop.position) - fromFrame;
            if (distance <= 0) continue;
            tab.width = std::max(0.0, distance - WidthBeforeStop(position + 1, end, stop.kind));
            tab.leader = char(stop.leader[0] ? stop.leader[0] : stop.leader[1]);
            return;
        }
        tab.leader = 0;
        tab.width = (std::floor(fromFrame / interval + 1e-6) + 1) * interval - fromFrame;
    }

    // How much of what follows a tab lies to the left of its stop.
    double WidthBeforeStop(int32_t start, int32_t end, int16_t kind) const {
        if (kind == kTabLeft) return 0;
        double width = 0;
        for (int32_t i = start; i < end; i++) {
            const char c = characters[size_t(i)];
            if (IsControl(c)) break;
            if ((kind == kTabDecimal && c == '.') || (kind == kTabComma && c == ',')) break;
            width += placed[size_t(i)].width;
        }
        return kind == kTabCenter ? width / 2 : width;
    }

    // The place that a wrap leaves in the next line, and what the indents take of it.
    void FindRoom(bool isFirst) {
        double left = 0, width = frameWidth;
        if (text.flags & kTextHasExtension && text.extension) WrapRoom(left, width);
        isNarrowed = width < frameWidth - kWrapSlack;
        indent = left + Points(isFirst ? format->firstIndent : format->leftIndent);
        room = width - (indent - left) - Points(format->rightIndent);
        if (!isFirst && linesBeside > 0) {
            indent += dropIndent;
            room -= dropIndent;
        }
        room = std::max(room, 1.0);
    }

    void WrapRoom(double& left, double& width) const {
        const TextExtension& extension = *text.extension;
        if ((extension.kind & ~kTextFlows) == kTextWrapShape && extension.bandHeight > 0) {
            const auto bandAt = [&](double depth) {
                const double band = std::floor((depth - Points(extension.firstRow)) / extension.bandHeight);
                return int(std::clamp<double>(band, -1, extension.bandCount + 1));
            };
            const int from = bandAt(top), to = bandAt(top + lastHeight);
            double right = INFINITY;
            bool found = false;
            for (int i = std::max(from, 0); i <= to && i < extension.bandCount; i++) {
                left = std::max(left, Points(extension.bands[i].indent));
                right = std::min(right, Points(extension.bands[i].indent) + Points(extension.bands[i].width));
                found = true;
            }
            if (found) width = std::min(right, frameWidth) - left;
        } else if (extension.kind >= kTextSlanted) {
            left = SlantOffset();
            width = Points(extension.firstRow) > 0 ? Points(extension.firstRow) - 1 : width;
        }
    }

    // The owner of a slanted frame knows how far each line is moved.
    double SlantOffset() const {
        const int16_t owner = host->FindToolIndex(text.extension->owner);
        if (owner == -1) return 0;
        SlantLineParams params{0, ToFixed(top), text.frame, uint16_t(text.flags), 0, 0, nullptr};
        return Points(host->CallTool(owner, text.extension, kMsgGetTextSlantOffset, &params));
    }

    double HeightOf(const TextStyle& style, double scale) const {
        if (format->fixedLeading > 0) return Points(format->fixedLeading);
        const double size = Points(style.Size()) * ScaleV(style) * scale;
        if (format->scaledLeading > 0) return Points(format->scaledLeading) * size;
        const FontMeasures& measures = MeasuresOf(style.font, style.face);
        return (measures.ascent + measures.descent + measures.lineGap) * size;
    }

    void AddLine(int32_t start, int32_t end, bool isFirst) {
        TextLine line{start, end, number, top, 0, 0, indent, 0, 0, 0, {}, {0}};
        double descent = 0;
        const auto measure = [&](const TextStyle& style, double scale) {
            const FontMeasures& measures = MeasuresOf(style.font, style.face);
            line.height = std::max(line.height, HeightOf(style, std::min(scale, 1.0)));
            descent = std::max(descent, (measures.descent + measures.lineGap / 2) * Points(style.Size()) *
                                            ScaleV(style));
        };
        double x = 0;
        for (int32_t i = start; i < end; i++) {
            const bool isControl = IsControl(characters[size_t(i)]);
            const PlacedCharacter place = i < text.length && characters[size_t(i)] == kParagraph
                                              ? PlacedCharacter{kParagraph, RunAt(layout.runs, i), 0, 1, 0}
                                              : placed[size_t(i)];
            TextPiece* piece = line.pieces.empty() ? nullptr : &line.pieces.back();
            const bool joins = piece && !isControl && !piece->shown.empty() && piece->run == place.run &&
                               piece->scale == place.scale;
            if (!joins) {
                line.pieces.push_back({i, 0, place.run, "", x, 0, place.scale, place.drop, place.leader});
                piece = &line.pieces.back();
                measure(layout.runs[place.run].style, place.scale);
            }
            piece->length++;
            piece->width += place.width;
            if (!isControl) piece->shown += place.shown;
            x += place.width;
            line.edges.push_back(x);
            if (!isControl && place.shown != ' ') line.width = x;
        }
        if (line.pieces.empty()) measure(layout.runs[RunAt(layout.runs, std::max(start - 1, 0))].style, 1);
        if (isFirst) linesBeside = dropLines;
        line.baseline =
            top + line.height - descent * std::min(1.0, line.height / std::max(line.height, descent));
        line.reach = indent + line.width;
        line.blankExtra = room;
        top += line.height;
        lastHeight = line.height;
        if (linesBeside > 0) linesBeside--;
        layout.lines.push_back(std::move(line));
    }

    double WidestLine() const {
        double width = 0;
        for (const TextLine& line : layout.lines) width = std::max(width, line.reach);
        return width;
    }

    // Moves a line to where its paragraph's alignment puts it. Until here `blankExtra` holds the room that it
    // had.
    void Align(TextLine& line) {
        const double width = std::isinf(line.blankExtra) ? layout.width - line.left : line.blankExtra;
        const double spare = width - line.width;
        line.blankExtra = 0;
        const ParagraphFormat& paragraph = FormatNumber(layout.paragraphs, int16_t(line.paragraph));
        double shift = 0;
        if (paragraph.justification == kAlignCenter) shift = spare / 2;
        if (paragraph.justification == kAlignRight) shift = spare;
        if (paragraph.justification == kAlignFull && spare > 0) Justify(line, paragraph, width, spare);
        line.left += shift;
        for (TextPiece& piece : line.pieces) piece.left += line.left;
        for (double& edge : line.edges) edge += line.left;
    }

    void Justify(TextLine& line, const ParagraphFormat& paragraph, double width, double spare) {
        const char last = line.end > line.start ? characters[size_t(line.end - 1)] : kParagraph;
        const bool endsStory = line.end >= text.length && !(text.flags & kTextGoesOn);
        const bool isLast = endsStory || last == kParagraph || last == kLineEnd;
        // The last line is spread only when it is nearly full, as the paragraph says.
        const double least =
            isLast ? 1 - Points(paragraph.lastLine) / 100 : 1 - Points(paragraph.minLineWidth) / 100;
        if (isLast && line.width < least * width) return;
        int blanks = 0;
        int32_t seenEnd = line.end;
        while (seenEnd > line.start && uint8_t(characters[size_t(seenEnd - 1)]) <= ' ') seenEnd--;
        int32_t from = line.start; // nothing before a tab moves
        for (int32_t i = line.start; i < seenEnd; i++)
            if (characters[size_t(i)] == kTab) from = i + 1;
        for (int32_t i = from; i < seenEnd; i++) blanks += characters[size_t(i)] == ' ';
        if (blanks == 0) return;
        line.blankExtra = spare / blanks;
        double moved = 0;
        for (int32_t i = from; i < line.end; i++) {
            if (i < seenEnd && characters[size_t(i)] == ' ') moved += line.blankExtra;
            line.edges[size_t(i + 1 - line.start)] += moved;
        }
        for (TextPiece& piece : line.pieces) {
            piece.left = line.edges[size_t(piece.start - line.start)];
            piece.width = line.edges[size_t(piece.start + piece.length - line.start)] - piece.left;
        }
        line.width += spare;
    }

    const TextRecord& text;
    TextLayout& layout;
    const std::string_view characters;
    double frameWidth;
    std::vector<PlacedCharacter> placed;

    // Of the paragraph and the line that are broken.
    const ParagraphFormat* format = nullptr;
    const TabSet* tabs = nullptr;
    int16_t number = 0;
    size_t nextRun = 0; // that may carry another format
    double top = 0, lastHeight = 0;
    double indent = 0, room = 0;
    bool splitsWord = false, isNarrowed = false;
    double dropIndent = 0;
    int32_t dropLines = 0, linesBeside = 0;
};

} // namespace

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
    return ems * Points(style.Size()) * ScaleH(style) * scale;
}

TextLayout LayOut(const TextRecord& text) {
    return LayOutFrom(text, 0);
}

TextLayout LayOutFrom(const TextRecord& text, int32_t position) {
    TextLayout layout{ReadRuns(text), ReadParagraphs(text), {}, 0, 0};
    layout.firstLine = FirstLineToLayOut(text, layout, position);
    LineBreaker(text, layout).BreakAll();
    return layout;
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

    // The frame of a text is as high as its lines. Shapes and chains of frames keep theirs.
    FixedRect frame = FrameOf(text);
    if (!host->IsFlowedText(&text) && !(text.flags & kTextInsideShape))
        frame.bottom = Add(frame.top, ToFixed(layout.height));
    if (WrapKind(text) >= kTextSlanted) { // as wide as its parallelogram
        const double shift =
            std::abs(Points(text.extension->endRow)) * (Points(frame.bottom) - Points(frame.top));
        frame.right = Add(frame.left, ToFixed(Points(text.extension->firstRow) - 1 + shift));
    } else if (text.fitsWidth && !(text.flags & kTextHasExtension)) {
        if (wasEmpty) frame.right = frame.left; // the first letters stand at, before or around the left edge
        const Fixed grown = Subtract(ToFixed(layout.width), Subtract(frame.right, frame.left));
        const int16_t first =
            FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, 0)).justification;
        const Fixed toLeft = first == kAlignRight ? grown : first == kAlignCenter ? grown / 2 : 0;
        frame.left = Add(frame.left, -toLeft);
        frame.right = Add(frame.right, grown - toLeft);
    }
    SetFrame(text, frame);
}
