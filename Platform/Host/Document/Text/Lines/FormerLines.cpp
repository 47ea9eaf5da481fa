#include "Platform/Host/Document/Text/Lines/FormerLines.h"

#include "Platform/Host/Document/Text/Lines/Characters.h"
#include "Platform/Host/Document/Text/Lines/Hyphens.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr size_t kBlock = 256; // characters that are compared at once

size_t CommonStart(std::string_view first, std::string_view second) {
    const size_t most = std::min(first.size(), second.size());
    size_t count = 0;
    while (count + kBlock <= most && memcmp(&first[count], &second[count], kBlock) == 0) count += kBlock;
    while (count < most && first[count] == second[count]) count++;
    return count;
}

size_t CommonEnd(std::string_view first, std::string_view second) {
    const size_t most = std::min(first.size(), second.size());
    const char *const firstEnd = first.data() + first.size(), *const secondEnd =
                                                                  second.data() + second.size();
    size_t count = 0;
    while (count + kBlock <= most &&
           memcmp(firstEnd - count - kBlock, secondEnd - count - kBlock, kBlock) == 0)
        count += kBlock;
    while (count < most && firstEnd[-1 - ptrdiff_t(count)] == secondEnd[-1 - ptrdiff_t(count)]) count++;
    return count;
}

// The position up to which the runs are the same.
int32_t CommonRuns(const TextRuns& former, const TextRuns& now) {
    for (size_t i = 0;; i++) {
        if (i == former.size() || i == now.size())
            return i < former.size() ? former[i].start : i < now.size() ? now[i].start : INT32_MAX;
        if (former[i].start != now[i].start || !HaveSameLook(former[i].style, now[i].style))
            return std::min(former[i].start, now[i].start);
    }
}

// The position from which they are the same, moved by the shift.
int32_t CommonLastRuns(const TextRuns& former, const TextRuns& now, int32_t shift) {
    int32_t start = INT32_MAX;
    for (size_t i = 1; i <= std::min(former.size(), now.size()); i++) {
        const StyledRun &old = former[former.size() - i], &run = now[now.size() - i];
        if (!HaveSameLook(old.style, run.style)) break;
        start = std::max(old.start + shift, run.start);
        if (old.start + shift != run.start) break;
    }
    return start;
}

} // namespace

LaidText DescribeText(const TextRecord& text, std::shared_ptr<TextLayout> layout) {
    LaidText laid{std::string(CharactersOf(text)), "", {}, std::move(layout)};
    const auto add = [&](const void* bytes, size_t size) {
        laid.settings.append(static_cast<const char*>(bytes), size);
    };
    const FixedRect frame = LineFrameOf(text);
    const int32_t numbers[] = {text.fitsWidth ? 0 : frame.right - frame.left, text.fitsWidth,
                               int32_t(text.flags), text.paragraphFormat};
    add(numbers, sizeof numbers);
    for (const AnyBlock& block : std::initializer_list<AnyBlock>{text.defaultTabs, text.paragraphs})
        if (block) add(block, size_t(GetBlockSize(block)));
    for (int16_t i = 0; i < text.runs->styleCount; i++) {
        const TextStyle& style = text.styles[i];
        const auto isSame = [&](const LaidText::Font& font) {
            return font.number == style.font && font.face == style.face;
        };
        if (std::ranges::none_of(laid.fonts, isSame))
            laid.fonts.push_back({style.font, style.face, &MeasuresOf(style.font, style.face)});
    }
    return laid;
}

FormerLines CompareTexts(const LaidText& former, const LaidText& now) {
    const auto isAsItWas = [](const LaidText::Font& font) {
        return &MeasuresOf(font.number, font.face) == font.measures;
    };
    if (!former.layout || former.settings != now.settings || !std::ranges::all_of(former.fonts, isAsItWas))
        return {};
    const int32_t shift = int32_t(now.characters.size()) - int32_t(former.characters.size());
    const TextRuns &formerRuns = former.layout->runs, &runs = now.layout->runs;
    FormerLines result;
    result.shift = shift;
    result.runShift = int32_t(runs.size()) - int32_t(formerRuns.size());
    const int32_t sameRuns = CommonRuns(formerRuns, runs);
    const auto sameCharacters = int32_t(CommonStart(former.characters, now.characters));
    result.areAll = sameRuns == INT32_MAX && shift == 0 && sameCharacters == int32_t(now.characters.size());
    result.start = std::min(sameCharacters, sameRuns);
    const auto sameEnd = int32_t(CommonEnd(former.characters, now.characters));
    result.end = std::max({int32_t(now.characters.size()) - sameEnd, CommonLastRuns(formerRuns, runs, shift),
                           result.start, result.start + shift}); // each line is used once
    return result;
}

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
