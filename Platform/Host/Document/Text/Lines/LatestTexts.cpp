#include "Platform/Host/Document/Text/Lines/LatestTexts.h"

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

} // namespace

LaidText DescribeText(const TextRecord& text, std::shared_ptr<TextLayout> layout) {
    LaidText laid{std::string(CharactersOf(text)), "", {}, std::move(layout)};
    const auto add = [&](const void* bytes, size_t size) {
        laid.settings.append(static_cast<const char*>(bytes), size);
    };
    const FixedRect frame = LineFrameOf(text);
    const int64_t width = text.fitsWidth ? 0 : int64_t(frame.right) - frame.left;
    const int64_t numbers[] = {width, text.fitsWidth, text.flags, text.paragraphFormat};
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

std::pair<LaidText, FormerLines> LatestTexts::Take(const LaidText& now) {
    const auto length = int32_t(now.characters.size());
    std::pair<LaidText, FormerLines> nearest;
    int32_t most = length / 2; // less isn't worth a copy
    for (size_t i = texts.size(); i-- > 0;) {
        const FormerLines lines = CompareTexts(texts[i], now);
        const int32_t common = lines.start + length - lines.end;
        const int32_t longer = std::max(length, int32_t(texts[i].characters.size()));
        if (lines.areAll || (common > 0 && longer - common <= 16 + longer / 8)) {
            nearest = {std::move(texts[i]), lines};
            texts.erase(texts.begin() + ptrdiff_t(i));
            return nearest;
        }
        // Another text, such as a frame before its end went into the next one, stays for itself.
        if (common > most) nearest = {texts[i], lines};
        most = std::max(most, common);
    }
    return nearest;
}

void LatestTexts::Add(LaidText text) {
    constexpr size_t kMost = 16;
    if (texts.size() == kMost) texts.erase(texts.begin());
    texts.push_back(std::move(text));
}
