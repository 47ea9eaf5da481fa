// Goes through a text paragraph by paragraph and line by line. What each step does is in Lines/.
#include "Platform/Host/Document/Text/Layout.h"

#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Lines/Alignment.h"
#include "Platform/Host/Document/Text/Lines/Breaking.h"
#include "Platform/Host/Document/Text/Lines/Hyphens.h"
#include "Platform/Host/Document/Text/Lines/LatestTexts.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"
#include "Platform/Host/Ground/State.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <optional>

namespace {

class TextBreaker {
public:
    // Lines of the former layout are moved from it.
    TextBreaker(const TextRecord& text, TextLayout& layout, FormerLines& former)
        : text(text), layout(layout), former(former), characters(CharactersOf(text)), rooms(text) {}

    void BreakAll() {
        const int32_t first = TakeLinesBefore();
        const int32_t paragraphStart = ParagraphStart(characters, first);
        number = FormatInForce(text, layout.runs, paragraphStart);
        nextRun = RunAt(layout.runs, paragraphStart);
        placed = PlacedCharacters(first);
        for (int32_t start = first; start <= text.length;) {
            const int32_t end = ParagraphEnd(characters, start);
            BreakParagraph(start, end);
            start = end + 1;
        }
        layout.height = std::max(top, capitalBottom);
        layout.width = rooms.frameWidth;
        if (std::isinf(layout.width)) {
            layout.width = 0;
            for (const TextLine& line : layout.lines) layout.width = std::max(layout.width, line.reach);
        }
        for (TextLine& line : layout.lines) {
            if (line.isSpread) continue;
            const ParagraphFormat& format = FormatNumber(layout.paragraphs, int16_t(line.paragraph));
            const double width = std::isinf(line.room) ? layout.width - line.indent : line.room;
            Align(text, layout.runs, format, placed, width, line);
        }
    }

private:
    // Answers where to go on: at the start of a line, or in one that grows with its words.
    int32_t TakeLinesBefore() {
        const auto [line, position] = FindFirstToBreak(text, layout, former);
        if (former.lines.empty()) return 0;
        const auto kept = former.lines.begin() + ptrdiff_t(line);
        layout.lines.assign(std::move_iterator(former.lines.begin()), std::move_iterator(kept));
        for (const TextLine& before : layout.lines) NoteCapital(before);
        if (position > kept->start) {
            begun = std::move(*kept);
            CutLine(*begun, characters, position);
            top = begun->top;
        } else if (line > 0) {
            const TextLine& last = layout.lines.back();
            top = last.top + last.height;
            if (characters[size_t(position - 1)] == kParagraph)
                top += ToPoints(FormatNumber(layout.paragraphs, int16_t(last.paragraph)).spaceAfter);
        }
        return position;
    }

    // Behind the change, where whole paragraphs have only moved.
    bool TakeParagraph(int32_t start, int32_t end) {
        if (start <= former.end || top < capitalFoot) return false;
        auto line = std::ranges::lower_bound(former.lines, start - former.shift, {}, &TextLine::start);
        if (line == former.lines.end() || line->start != start - former.shift || line->paragraph != number ||
            line->isBesideCapital)
            return false;
        for (; line != former.lines.end() && line->start <= end - former.shift; ++line) {
            layout.lines.push_back(std::move(*line));
            TextLine& moved = layout.lines.back();
            moved.start += former.shift;
            moved.end += former.shift;
            for (TextPiece& piece : moved.pieces) {
                piece.start += former.shift;
                piece.run += size_t(former.runShift);
            }
            PlaceBelow(moved);
            NoteCapital(moved);
        }
        return true;
    }

    void NoteCapital(const TextLine& line) {
        if (line.capitalWidth <= 0) return;
        capitalEnd = line.indent + line.capitalWidth;
        capitalFoot = line.baseline + line.capitalDrop;
        capitalBottom = line.top + line.height + line.capitalDrop;
    }

    void PlaceBelow(TextLine& line) {
        line.top = top;
        line.baseline = top + line.height - line.depth;
        top += line.height;
        lastHeight = line.height;
    }

    // From the start of any of its lines, or within the line that has begun.
    void BreakParagraph(int32_t start, int32_t end) {
        const bool isWhole =
            start == 0 ? !(text.flags & kTextBeginsInParagraph) : characters[size_t(start - 1)] == kParagraph;
        for (; isWhole && nextRun < layout.runs.size() && layout.runs[nextRun].start < start; nextRun++)
            if (const int16_t carried = layout.runs[nextRun].style.paragraphFormat) number = carried;
        const ParagraphFormat& format = FormatNumber(layout.paragraphs, number);
        if (isWhole && start > 0) top += ToPoints(format.spaceBefore);
        if (!isWhole || !TakeParagraph(start, end)) BreakLines(start, end, isWhole, format);
        top += ToPoints(format.spaceAfter);
    }

    void BreakLines(int32_t start, int32_t end, bool isWhole, const ParagraphFormat& format) {
        const TabSet* tabs = format.tabSet ? layout.paragraphs.Tabs(format.tabSet)
                                           : static_cast<const TabSet*>(text.defaultTabs);
        placed.ExtendTo(end);
        const LaidParagraph paragraph{
            characters, start, end, layout.runs, format, tabs, (text.flags & kTextVertical) != 0, placed};
        MeasureCharacters(paragraph);
        const DropCapital capital = isWhole ? SetDropCapital(paragraph) : DropCapital();
        if (capital.width > 0 && top < capitalFoot) top = capitalBottom;
        int32_t hyphens = 0;
        for (int32_t at = start;;) {
            const bool isFirst = isWhole && at == start;
            if (begun) room = {begun->indent, begun->room};
            LineEnd lineEnd =
                begun ? BreakLine(paragraph, at, room, hyphens) : FitLine(paragraph, at, isFirst, hyphens);
            const int32_t next = lineEnd.next;
            const bool endsParagraph =
                next >= end && (next == at || characters[size_t(next - 1)] != kLineEnd);
            if (next == text.length && text.flags & kTextGoesOn)
                lineEnd.isHyphenated = HasHyphen(
                    paragraph, next, format.flags & kParagraphHyphenate ? TextBehind(text) : std::string());
            AddLine(format, at, endsParagraph ? std::min(end + 1, text.length) : next, lineEnd.isHyphenated);
            TextLine& line = layout.lines.back();
            line.isBesideCapital = line.top < capitalFoot;
            if (isFirst) {
                line.capitalWidth = capital.width;
                line.capitalDrop = capital.drop;
                NoteCapital(line);
            }
            if (endsParagraph) break;
            hyphens = lineEnd.isHyphenated ? hyphens + 1 : 0;
            at = next;
        }
    }

    // In a wrap shape a line has the room that is free over its whole height, and moves down until a word
    // fits beside what is in its way.
    LineEnd FitLine(const LaidParagraph& paragraph, int32_t start, bool isFirst, int32_t hyphens) {
        const auto tryHere = [&] {
            room = rooms.Find(paragraph.format, isFirst, top, lastHeight);
            if (top < capitalFoot) KeepBesideCapital(paragraph.format, isFirst);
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

    // A next paragraph's first line keeps its own indent, too.
    void KeepBesideCapital(const ParagraphFormat& format, bool isFirst) {
        const double own = isFirst ? ToPoints(format.firstIndent) - ToPoints(format.leftIndent) : 0;
        const double indent = std::max(std::max(room.indent - own, capitalEnd) + own, capitalEnd);
        room.width = std::max(room.width - (indent - room.indent), 1.0);
        room.indent = indent;
    }

    double TallestOf(const ParagraphFormat& format, int32_t start, int32_t end) const {
        double height = 0;
        for (size_t run = RunAt(layout.runs, start); run < layout.runs.size() && layout.runs[run].start < end;
             run++)
            height = std::max(height, LineHeight(format, layout.runs[run].style));
        return height;
    }

    void AddLine(const ParagraphFormat& format, int32_t start, int32_t end, bool isHyphenated) {
        TextLine line = begun ? std::move(*begun) : TextLine{start, end, number, room.indent, room.width};
        begun.reset();
        line.end = end;
        line.isHyphenated = isHyphenated;
        double x = line.edges.back();
        for (int32_t i = start; i < end; i++) {
            const bool isSoftHyphen = characters[size_t(i)] == kSoftHyphen;
            const bool isControl = IsControl(characters[size_t(i)]) && !isSoftHyphen;
            const PlacedCharacter place =
                characters[size_t(i)] == kParagraph
                    ? PlacedCharacter{kParagraph, uint32_t(RunAt(layout.runs, i)), 0, 1, 0}
                    : placed[i];
            TextPiece* piece = line.pieces.empty() ? nullptr : &line.pieces.back();
            const bool endsPair = i > start && placed[i - 1].beginsPair;
            const bool joins = piece && !isControl && !piece->shown.empty() && piece->run == place.run &&
                               piece->scale == place.scale && piece->isUpright == place.isUpright &&
                               (piece->length < kLongestPiece || endsPair);
            if (!joins) {
                line.pieces.push_back(
                    {i, 0, place.run, "", x, 0, place.scale, place.drop, place.leader, place.isUpright});
                piece = &line.pieces.back();
            }
            piece->length++;
            piece->width += place.width;
            if (!isControl && !isSoftHyphen) piece->shown += place.shown;
            x += place.width;
            line.edges.push_back(place.beginsPair ? x - place.width : x);
            if (!isControl && place.shown != ' ') line.width = x;
        }
        MeasureHeight(format, line);
        if (isHyphenated) {
            const TextPiece last = line.pieces.back();
            const double width = WidthOf("-", layout.runs[last.run].style, last.scale);
            line.pieces.push_back({end, 0, last.run, "-", x, width, last.scale, last.drop});
            line.width = x + width;
        }
        line.reach = line.indent + line.width;
        PlaceBelow(line);
        layout.lines.push_back(std::move(line));
    }

    void MeasureHeight(const ParagraphFormat& format, TextLine& line) const {
        double descent = 0;
        line.height = 0;
        const auto measure = [&](const TextStyle& style, double scale) {
            const FontMeasures& measures = MeasuresOf(style.font, style.face);
            line.height = std::max(line.height, LineHeight(format, style, std::min(scale, 1.0)));
            descent = std::max(descent, (measures.descent + measures.lineGap / 2) * ToPoints(style.Size()) *
                                            ScaleV(style));
        };
        for (const TextPiece& piece : line.pieces) measure(layout.runs[piece.run].style, piece.scale);
        if (line.pieces.empty())
            measure(layout.runs[RunAt(layout.runs, std::max(line.start - 1, 0))].style, 1);
        line.depth = descent * std::min(1.0, line.height / std::max(line.height, descent));
    }

    const TextRecord& text;
    TextLayout& layout;
    FormerLines& former;
    const std::string_view characters;
    const RoomFinder rooms;
    PlacedCharacters placed;

    int16_t number = 0;              // of the paragraph's format
    size_t nextRun = 0;              // that may carry another one
    double top = 0, lastHeight = 12; // of the next line, and of the one before
    // The latest drop capital, which lines stand beside until they are below its foot.
    double capitalEnd = 0, capitalFoot = 0, capitalBottom = 0;
    LineRoom room;                 // of the line that is broken
    std::optional<TextLine> begun; // which goes on behind its unchanged words
};

// Else its lines depend on what is in their way, or on the next frame of its chain.
bool StandsAlone(const TextRecord& text, const Paragraphs& paragraphs) {
    const auto hyphenates = [](const ParagraphFormat& format) {
        return bool(format.flags & kParagraphHyphenate);
    };
    return WrapKind(text) == 0 &&
           !(text.flags & kTextGoesOn && std::ranges::any_of(paragraphs.formats, hyphenates));
}

bool HasSpreadLines(const TextLayout& layout) {
    return std::ranges::any_of(layout.lines, &TextLine::isSpread);
}

} // namespace

TextLayout LayOutAnew(const TextRecord& text) {
    TextLayout layout{ReadRuns(text), ReadParagraphs(text), {}};
    FormerLines none;
    TextBreaker(text, layout, none).BreakAll();
    return layout;
}

std::shared_ptr<const TextLayout> LayOut(const TextRecord& text) {
    const auto layout = std::make_shared<TextLayout>(TextLayout{ReadRuns(text), ReadParagraphs(text), {}});
    if (!StandsAlone(text, layout->paragraphs)) {
        *layout = LayOutAnew(text);
        return layout;
    }
    LatestTexts& latest = State<LatestTexts>();
    LaidText now = DescribeText(text, layout);
    auto [last, former] = latest.Take(now);
    if (former.areAll) {
        latest.Add(last);
        return last.layout;
    }
    if (last.layout) // somebody may still look at it
        former.lines = last.layout.use_count() == 1 ? std::move(last.layout->lines) : last.layout->lines;
    TextBreaker(text, *layout, former).BreakAll();
    // Those of a text that grows with its lines are as wide as its widest.
    if (last.layout && text.fitsWidth && layout->width != last.layout->width && HasSpreadLines(*layout))
        *layout = LayOutAnew(text);
    latest.Add(std::move(now));
    return layout;
}
