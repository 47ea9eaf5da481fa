#include "Platform/Host/Document/Text/Lines/Alignment.h"

#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Text/Lines/Characters.h"

#include <algorithm>

namespace {

// The last line of a paragraph is spread only when it is nearly full, as the paragraph says.
bool IsSpread(const TextRecord& text, const ParagraphFormat& format, double width, const TextLine& line) {
    const char last = line.end > line.start ? text.characters[line.end - 1] : kParagraph;
    const bool endsStory = line.end >= text.length && !(text.flags & kTextGoesOn);
    const bool isLast = endsStory || last == kParagraph || last == kLineEnd;
    return !isLast || line.width >= (1 - ToPoints(format.lastLine) / 100) * width;
}

// Widens the blanks by as much as is missing. Nothing before a tab moves.
void Justify(std::string_view characters, double missing, TextLine& line) {
    int32_t start = line.start, end = line.end;
    while (end > start && uint8_t(characters[size_t(end - 1)]) <= ' ') end--;
    if (const size_t tab = characters.substr(size_t(start), size_t(end - start)).rfind(kTab);
        tab != std::string_view::npos)
        start += int32_t(tab) + 1;
    const auto blanks = std::count(characters.begin() + start, characters.begin() + end, ' ');
    if (blanks == 0) return;
    line.blankExtra = missing / double(blanks);
    double moved = 0;
    for (int32_t i = start; i < line.end; i++) {
        if (i < end && characters[size_t(i)] == ' ') moved += line.blankExtra;
        line.edges[size_t(i + 1 - line.start)] += moved;
    }
    for (TextPiece& piece : line.pieces) {
        piece.left = line.edges[size_t(piece.start - line.start)];
        piece.width = line.edges[size_t(piece.start + piece.length - line.start)] - piece.left;
    }
    line.width += missing;
}

} // namespace

void Align(const TextRecord& text, const ParagraphFormat& format, double width, TextLine& line) {
    const double spare = width - line.width;
    if (format.justification == kAlignFull && spare > 0 && IsSpread(text, format, width, line))
        Justify(CharactersOf(text), spare, line);
    if (format.justification == kAlignCenter) line.left += spare / 2;
    if (format.justification == kAlignRight) line.left += spare;
    for (TextPiece& piece : line.pieces) piece.left += line.left;
    for (double& edge : line.edges) edge += line.left;
}
