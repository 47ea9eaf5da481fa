#include "Platform/Host/Document/Text/Lines/FormerLines.h"

#include "Platform/Host/Document/Text/Lines/Characters.h"
#include "Platform/Host/Document/Text/Lines/Hyphens.h"

#include <algorithm>

// The line before the changed one may take a word that became shorter, or a part of it, and so may those
// before it that one long word runs through. How many lines in a row may be hyphenated is counted from one
// that ends between words. Lines beside a drop capital depend on the first of their paragraph.
FirstToBreak FindFirstToBreak(const TextRecord& text, const TextLayout& layout, const FormerLines& former) {
    int32_t position = std::min(former.start, text.length);
    if (position <= 0 || former.lines.empty()) return {0, 0};
    const std::string_view characters = CharactersOf(text);
    const int32_t paragraph = ParagraphStart(characters, position);
    const auto has = [&](char c, int32_t start, int32_t end) {
        return characters.substr(size_t(start), size_t(end - start)).find(c) != std::string_view::npos;
    };
    const ParagraphFormat& format =
        FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, paragraph));
    // A tab's width depends on what follows.
    if (format.dropCaps || has(kTab, paragraph, position)) position = paragraph;
    const auto isInWord = [&](int32_t at) {
        return at > 0 &&
               (uint8_t(characters[size_t(at - 1)]) > ' ' || characters[size_t(at - 1)] == kSoftHyphen);
    };
    while (isInWord(position)) position--;
    const auto startOf = [&](size_t line) { return former.lines[line].start; };
    const auto behind = std::ranges::upper_bound(former.lines, position, {}, &TextLine::start);
    auto line = size_t(behind - former.lines.begin()) - 1;
    if (text.fitsWidth) {
        const bool goesOn = format.justification != kAlignFull &&
                            !has(kTab, position, ParagraphEnd(characters, position)) &&
                            !has(kSoftHyphen, startOf(line), position);
        return {line, goesOn ? position : startOf(line)};
    }
    if (line > 0) line--;
    const auto hasDropCap = [&](int32_t at) {
        return at > 0 && characters[size_t(at - 1)] != kParagraph &&
               FormatNumber(layout.paragraphs, FormatInForce(text, layout.runs, at)).dropCaps;
    };
    while (line > 0 && (isInWord(startOf(line)) || hasDropCap(startOf(line)))) line--;
    return {line, startOf(line)};
}

void CutLine(TextLine& line, std::string_view characters, int32_t position) {
    line.edges.resize(size_t(position - line.start) + 1);
    while (line.pieces.back().start >= position) line.pieces.pop_back();
    TextPiece& last = line.pieces.back();
    if (last.start + last.length > position) {
        last.length = position - last.start;
        last.shown.resize(size_t(last.length));
        last.width = line.edges.back() - last.left;
    }
    int32_t seen = position;
    while (seen > line.start && uint8_t(characters[size_t(seen - 1)]) <= ' ') seen--;
    line.width = line.edges[size_t(seen - line.start)];
}
