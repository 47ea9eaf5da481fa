#include "Platform/Host/Document/Text/Lines/Alignment.h"

#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Affine.h"

#include <algorithm>

namespace {

// The last line of a paragraph is spread only when it is nearly full, as the paragraph says.
bool IsSpread(const TextRecord& text, const ParagraphFormat& format, double width, const TextLine& line) {
    const char last = line.end > line.start ? text.characters[line.end - 1] : kParagraph;
    const bool endsStory = line.end >= text.length && !(text.flags & kTextGoesOn);
    const bool isLast = endsStory || last == kParagraph || last == kLineEnd;
    return !isLast || line.width >= (1 - ToPoints(format.lastLine) / 100) * width;
}

// The gaps that can be changed: those between the characters that are seen, behind the line's last tab.
struct Gaps {
    int32_t start, end; // of those characters
    int letters = 0, blanks = 0;
    bool hasPairs = false;
    GapChanges limits{0, 0}; // of all gaps together
};

Gaps FindGaps(std::string_view characters, const TextRuns& runs, const ParagraphFormat& format,
              const PlacedCharacters& placed, SpacingLimit limit, const TextLine& line) {
    Gaps gaps{line.start, line.end};
    while (gaps.end > gaps.start && uint8_t(characters[size_t(gaps.end - 1)]) <= ' ' && !line.isHyphenated)
        gaps.end--;
    if (const size_t tab = characters.substr(size_t(gaps.start), size_t(gaps.end - gaps.start)).rfind(kTab);
        tab != std::string_view::npos)
        gaps.start += int32_t(tab) + 1;
    GapChanges limits{};
    for (int32_t i = gaps.start; i < gaps.end; i++) {
        const PlacedCharacter& place = placed[i];
        if (i == gaps.start || place.run != placed[i - 1].run)
            limits = ChangesTo(limit, format, runs[place.run].style);
        const bool isBlank = characters[size_t(i)] == ' ';
        gaps.blanks += isBlank;
        gaps.limits.blanks += isBlank ? limits.blanks : 0;
        if (place.beginsPair) i++;
        gaps.hasPairs = gaps.hasPairs || place.beginsPair;
        if (i + 1 == gaps.end && !line.isHyphenated) break; // nothing follows that would move
        gaps.letters++;
        gaps.limits.letters += limits.letters;
    }
    return gaps;
}

double Limited(double change, double limit) {
    return change > 0 ? std::clamp(limit, 0.0, change) : std::clamp(limit, change, 0.0);
}

// The blanks change up to their limit, then the gaps between letters up to theirs. What is missing still goes
// into the blanks; Japanese lines without any have it between their letters.
void Justify(const Gaps& gaps, const PlacedCharacters& placed, std::string_view characters, double missing,
             TextLine& line) {
    double blanks = Limited(missing, gaps.limits.blanks);
    double letters = Limited(missing - blanks, gaps.limits.letters);
    const double rest = missing - blanks - letters;
    if (rest > 0.001) {
        if (gaps.blanks == 0 && !gaps.hasPairs) return;
        (gaps.blanks > 0 ? blanks : letters) += rest;
    }
    line.blankExtra = gaps.blanks > 0 ? blanks / gaps.blanks : 0;
    line.letterExtra = gaps.letters > 0 ? letters / gaps.letters : 0;
    double moved = 0;
    for (int32_t i = gaps.start; i < line.end; i++) {
        if (i < gaps.end && !placed[i].beginsPair)
            moved += line.letterExtra + (characters[size_t(i)] == ' ' ? line.blankExtra : 0);
        line.edges[size_t(i + 1 - line.start)] += moved;
    }
    for (TextPiece& piece : line.pieces) {
        piece.left = line.edges[size_t(piece.start - line.start)];
        if (piece.length > 0)
            piece.width = line.edges[size_t(piece.start + piece.length - line.start)] - piece.left;
    }
    line.width += blanks + letters;
}

// The capital stays at the edge, since other lines begin beside it.
bool MoveBehindCapital(double distance, TextLine& line) {
    if (line.pieces.empty() || line.pieces[0].drop <= 0) return false;
    const auto rest = std::ranges::find(line.pieces, 0.0, &TextPiece::drop);
    if (rest == line.pieces.end() || rest->shown.empty()) return true;
    for (auto edge = line.edges.begin() + (rest->start - line.start); edge != line.edges.end(); ++edge)
        *edge += distance;
    for (auto piece = rest; piece != line.pieces.end(); ++piece) piece->left += distance;
    line.width += distance;
    return true;
}

} // namespace

void Align(const TextRecord& text, const TextRuns& runs, const ParagraphFormat& format,
           const PlacedCharacters& placed, double width, TextLine& line) {
    const std::string_view characters = CharactersOf(text);
    line.left = line.indent;
    const double spare = width - line.width;
    line.isSpread = format.justification == kAlignFull;
    if (format.justification == kAlignFull && (spare < 0 || IsSpread(text, format, width, line))) {
        const SpacingLimit limit = spare < 0 ? kLeastSpacing : kMostSpacing;
        Justify(FindGaps(characters, runs, format, placed, limit, line), placed, characters, spare, line);
    }
    const double moved = format.justification == kAlignCenter  ? spare / 2
                         : format.justification == kAlignRight ? spare
                                                               : 0;
    if (moved != 0 && MoveBehindCapital(moved, line))
        line.isSpread = true;
    else
        line.left += moved;
}
