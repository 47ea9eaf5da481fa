// Goes through a text paragraph by paragraph and line by line. What each step does is in Lines/.
#include "Platform/Host/Document/Text/Layout.h"

#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Lines/Alignment.h"
#include "Platform/Host/Document/Text/Lines/Breaking.h"
#include "Platform/Host/Document/Text/Lines/Hyphens.h"
#include "Platform/Host/Document/Text/Lines/LineRecords.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"

#include <algorithm>
#include <cmath>

namespace {

class TextBreaker {
public:
    TextBreaker(const TextRecord& text, TextLayout& layout)
        : text(text), layout(layout), characters(CharactersOf(text)), rooms(text),
          first(layout.firstLine ? text.lineStarts[layout.firstLine] : 0), placed(first, text.length) {}

    void BreakAll() {
        const LinesSoFar before = LinesBefore(text, layout.firstLine);
        const int32_t paragraphStart = ParagraphStart(characters, first);
        top = before.bottom;
        lastHeight = before.lastHeight;
        number = FormatInForce(text, layout.runs, paragraphStart);
        nextRun = RunAt(layout.runs, paragraphStart);
        if (first > 0 && first == paragraphStart) {
            const int16_t former = FormatInForce(text, layout.runs, ParagraphStart(characters, first - 1));
            top += ToPoints(FormatNumber(layout.paragraphs, former).spaceAfter);
        }
        for (int32_t start = first; start <= text.length;) {
            const int32_t end = ParagraphEnd(characters, start);
            BreakParagraph(start, end);
            start = end + 1;
        }
        layout.height = top;
        layout.width = rooms.frameWidth;
        if (std::isinf(layout.width)) {
            layout.width = before.width;
            for (const TextLine& line : layout.lines) layout.width = std::max(layout.width, line.reach);
        }
        for (size_t i = 0; i < layout.lines.size(); i++) {
            TextLine& line = layout.lines[i];
            const double width = std::isinf(widths[i]) ? layout.width - line.left : widths[i];
            Align(text, layout.runs, FormatNumber(layout.paragraphs, int16_t(line.paragraph)), placed, width,
                  line);
        }
    }

private:
    // From the start of any of its lines.
    void BreakParagraph(int32_t start, int32_t end) {
        const bool isWhole =
            start == 0 ? !(text.flags & kTextBeginsInParagraph) : characters[size_t(start - 1)] == kParagraph;
        for (; isWhole && nextRun < layout.runs.size() && layout.runs[nextRun].start < start; nextRun++)
            if (const int16_t carried = layout.runs[nextRun].style.paragraphFormat) number = carried;
        const ParagraphFormat& format = FormatNumber(layout.paragraphs, number);
        const TabSet* tabs = format.tabSet ? layout.paragraphs.Tabs(format.tabSet)
                                           : static_cast<const TabSet*>(text.defaultTabs);
        const LaidParagraph paragraph{
            characters, start, end, layout.runs, format, tabs, (text.flags & kTextVertical) != 0, placed};
        MeasureCharacters(paragraph);
        if (isWhole && start > 0) top += ToPoints(format.spaceBefore);
        const DropCapital capital = isWhole ? SetDropCapital(paragraph) : DropCapital();
        int32_t linesBeside = 0, hyphens = 0;
        for (int32_t at = start;;) {
            const bool isFirst = isWhole && at == start;
            const double beside = linesBeside > 0 ? capital.width : 0;
            LineEnd lineEnd = FitLine(paragraph, at, isFirst, beside, hyphens);
            const int32_t next = lineEnd.next;
            const bool endsParagraph =
                next >= end && (next == at || characters[size_t(next - 1)] != kLineEnd);
            if (next == text.length && text.flags & kTextGoesOn)
                lineEnd.isHyphenated = HasHyphen(
                    paragraph, next, format.flags & kParagraphHyphenate ? TextBehind(text) : std::string());
            AddLine(format, at, endsParagraph ? std::min(end + 1, text.length) : next, lineEnd.isHyphenated);
            if (endsParagraph) break;
            linesBeside = isFirst ? capital.lines - 1 : linesBeside - 1;
            hyphens = lineEnd.isHyphenated ? hyphens + 1 : 0;
            at = next;
        }
        top += ToPoints(format.spaceAfter);
    }

    // In a wrap shape a line has the room that is free over its whole height, and moves down until a word
    // fits beside what is in its way.
    LineEnd FitLine(const LaidParagraph& paragraph, int32_t start, bool isFirst, double beside,
                    int32_t hyphens) {
        const auto tryHere = [&] {
            room = rooms.Find(paragraph.format, isFirst, top, lastHeight);
            room.indent += beside;
            room.width = std::max(room.width - beside, 1.0);
            return BreakLine(paragraph, start, room, hyphens);
        };
        if (WrapKind(text) != kTextWrapShape || start == paragraph.end) return tryHere();
        lastHeight = TallestOf(paragraph.format, start, start + 1);
        while (true) {
            const LineEnd end = tryHere();
            if (const double height = TallestOf(paragraph.format, start, end.next); height > lastHeight)
                lastHeight = height;
            else if (end.splitsWord && room.isNarrowed && top < INT16_MAX)
                top += 1;
            else
                return end;
        }
    }

    double TallestOf(const ParagraphFormat& format, int32_t start, int32_t end) const {
        double height = 0;
        for (size_t run = RunAt(layout.runs, start); run < layout.runs.size() && layout.runs[run].start < end;
             run++)
            height = std::max(height, LineHeight(format, layout.runs[run].style));
        return height;
    }

    void AddLine(const ParagraphFormat& format, int32_t start, int32_t end, bool isHyphenated) {
        TextLine line{start, end, number, top, 0, 0, room.indent, 0, 0, 0, {}, {0}};
        line.isHyphenated = isHyphenated;
        double descent = 0;
        const auto measure = [&](const TextStyle& style, double scale) {
            const FontMeasures& measures = MeasuresOf(style.font, style.face);
            line.height = std::max(line.height, LineHeight(format, style, std::min(scale, 1.0)));
            descent = std::max(descent, (measures.descent + measures.lineGap / 2) * ToPoints(style.Size()) *
                                            ScaleV(style));
        };
        double x = 0;
        for (int32_t i = start; i < end; i++) {
            const bool isSoftHyphen = characters[size_t(i)] == kSoftHyphen;
            const bool isControl = IsControl(characters[size_t(i)]) && !isSoftHyphen;
            const PlacedCharacter place =
                characters[size_t(i)] == kParagraph
                    ? PlacedCharacter{kParagraph, uint32_t(RunAt(layout.runs, i)), 0, 1, 0}
                    : placed[i];
            TextPiece* piece = line.pieces.empty() ? nullptr : &line.pieces.back();
            const bool joins = piece && !isControl && !piece->shown.empty() && piece->run == place.run &&
                               piece->scale == place.scale && piece->isUpright == place.isUpright;
            if (!joins) {
                line.pieces.push_back(
                    {i, 0, place.run, "", x, 0, place.scale, place.drop, place.leader, place.isUpright});
                piece = &line.pieces.back();
                measure(layout.runs[place.run].style, place.scale);
            }
            piece->length++;
            piece->width += place.width;
            if (!isControl && !isSoftHyphen) piece->shown += place.shown;
            x += place.width;
            line.edges.push_back(place.beginsPair ? x - place.width : x);
            if (!isControl && place.shown != ' ') line.width = x;
        }
        if (isHyphenated) {
            const TextPiece last = line.pieces.back();
            const double width = WidthOf("-", layout.runs[last.run].style, last.scale);
            line.pieces.push_back({end, 0, last.run, "-", x, width, last.scale, last.drop});
            line.width = x + width;
        }
        if (line.pieces.empty()) measure(layout.runs[RunAt(layout.runs, std::max(start - 1, 0))].style, 1);
        line.baseline =
            top + line.height - descent * std::min(1.0, line.height / std::max(line.height, descent));
        line.reach = room.indent + line.width;
        top += line.height;
        lastHeight = line.height;
        layout.lines.push_back(std::move(line));
        widths.push_back(room.width);
    }

    const TextRecord& text;
    TextLayout& layout;
    const std::string_view characters;
    const RoomFinder rooms;
    const int32_t first; // character of the first line
    PlacedCharacters placed;
    std::vector<double> widths; // of the lines' rooms

    int16_t number = 0;             // of the paragraph's format
    size_t nextRun = 0;             // that may carry another one
    double top = 0, lastHeight = 0; // of the next line, and of the one before
    LineRoom room;                  // of the line that is broken
};

} // namespace

TextLayout LayOut(const TextRecord& text) {
    return LayOutFrom(text, 0);
}

TextLayout LayOutFrom(const TextRecord& text, int32_t position) {
    TextLayout layout{ReadRuns(text), ReadParagraphs(text), {}, 0, 0};
    layout.firstLine = FirstLineToLayOut(text, layout, position);
    TextBreaker(text, layout).BreakAll();
    return layout;
}
