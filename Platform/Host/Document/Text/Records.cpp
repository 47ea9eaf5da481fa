#include "Platform/Host/Document/Text/Records.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"

#include <algorithm>
#include <cstring>
#include <span>

namespace {

constexpr size_t kTableHeader = sizeof(TextRunTable);

// The record's styles with each one's users counted; places without any have none of its attributes.
void ReleaseStyles(const TextRecord& text) {
    if (!text.styles || !text.runs) return;
    for (int16_t i = 0; i < text.runs->styleCount; i++)
        if (text.styles[i].useCount) ForEachAttribute(text.styles[i], ReleaseAttribute);
}

// Of the first style that looks so; behind the last one when there is none. A text has few.
template <class Styles> size_t PlaceOfLook(const Styles& styles, const TextStyle& style) {
    const auto looksSo = [&](const TextStyle& other) { return HaveSameLook(other, style); };
    return size_t(std::ranges::find_if(styles, looksSo) - styles.begin());
}

} // namespace

template <class T> bool Resize(Block<T>& block, int64_t size) {
    AnyBlock resized = block;
    if (ResizeBlock(&resized, size) != kNoError) return false;
    block = resized;
    return true;
}
template bool Resize(Block<char>&, int64_t);
template bool Resize(Block<int32_t>&, int64_t);
template bool Resize(Block<TabSet>&, int64_t);
template bool Resize(Block<TextExtension>&, int64_t);
template bool Resize(Block<TextLineRecord>&, int64_t);
template bool Resize(Block<ParagraphTable>&, int64_t);

bool HaveSameLook(const TextStyle& first, const TextStyle& second) {
    constexpr size_t kRest = offsetof(TextStyle, size);
    static_assert(kRest == offsetof(TextStyle, applied) + 1);
    const auto restOf = [](const TextStyle& style) { return reinterpret_cast<const char*>(&style) + kRest; };
    return first.font == second.font && first.face == second.face &&
           memcmp(restOf(first), restOf(second), sizeof(TextStyle) - kRest) == 0;
}

void ForEachAttribute(const TextStyle& style, void (*visit)(AttributeRef)) {
    for (const AttributeRef attribute : {style.fill, style.frameColor, style.frameLineStyle})
        if (attribute) visit(attribute);
}

TextRuns ReadRuns(const TextRecord& text) {
    return ReadRuns(text, {0, text.runs->runCount});
}

TextRuns ReadRuns(const TextRecord& text, RunPlaces places) {
    TextRuns runs;
    const TextRunTable& table = *text.runs;
    runs.reserve(size_t(std::max(places.end - places.first, 0)) + 2); // changes split a run or two
    for (int i = places.first; i < places.end; i++) {
        const int16_t style = table.runs[i].style;
        if (style >= 0 && style < table.styleCount) runs.push_back({table.runs[i].start, text.styles[style]});
    }
    if (places.first == 0 && (runs.empty() || runs[0].start != 0)) {
        TextStyle usual;
        GetCurrentTextStyle(&usual);
        runs.insert(runs.begin(), {0, usual});
    }
    return runs;
}

bool WriteRuns(TextRecord& text, const TextRuns& runs) {
    std::vector<TextRun> entries;
    std::vector<TextStyle> styles;
    for (const StyledRun& run : runs) {
        if ((run.start > 0 && run.start >= text.length) || entries.size() == INT16_MAX) break;
        const size_t place = PlaceOfLook(styles, run.style);
        if (place == styles.size()) {
            styles.push_back(run.style);
            styles.back().useCount = 0;
        }
        // A run that carries a paragraph's format stays apart from the one before it, which would lose it.
        if (!entries.empty() && entries.back().style == int16_t(place) && !run.style.paragraphFormat)
            continue;
        styles[place].useCount++;
        entries.push_back({run.start, int16_t(place), 0});
    }
    entries.push_back({text.length + 1, -1, 0});

    AnyBlock newRuns =
        AllocateBlock(int64_t(kTableHeader + entries.size() * sizeof(TextRun)), kMovableZeroed);
    AnyBlock newStyles = AllocateBlock(int64_t(styles.size() * sizeof(TextStyle)), kMovable);
    if (!newRuns || !newStyles) {
        DisposeBlock(newRuns);
        DisposeBlock(newStyles);
        return false;
    }
    auto& table = *static_cast<TextRunTable*>(static_cast<void*>(newRuns));
    table.runCount = int16_t(entries.size() - 1);
    table.styleCount = int16_t(styles.size());
    memcpy(table.runs, entries.data(), entries.size() * sizeof(TextRun));
    memcpy(newStyles, styles.data(), styles.size() * sizeof(TextStyle));

    for (const TextStyle& style : styles) ForEachAttribute(style, RetainAttribute);
    ReleaseStyles(text);
    DisposeBlock(text.runs);
    DisposeBlock(text.styles);
    text.runs = newRuns;
    text.styles = newStyles;
    return true;
}

// The same with runs of styles that are known before that place, and go on being used there: then the table
// of styles is as WriteRuns would make it. False, and nothing is changed, with others.
static bool ExchangeKnownRuns(TextRecord& text, RunPlaces places, const TextRuns& runs, int32_t shift) {
    const std::span table(text.runs->runs, size_t(text.runs->runCount) + 1); // with the entry behind the last
    const auto before = table.first(size_t(places.first));
    const auto isKnown = [&](int16_t style) {
        return std::ranges::find(before, style, &TextRun::style) != before.end();
    };
    if (before.empty()) return false;
    std::vector<TextRun> entries{before.back()};
    const auto goesOn = [&](const TextStyle& style, int16_t place) {
        return entries.back().style == place && !style.paragraphFormat;
    };
    const std::span styles(&text.styles[0], size_t(text.runs->styleCount));
    for (const StyledRun& run : runs) {
        if (run.start >= text.length) break;
        const auto place = int16_t(PlaceOfLook(styles, run.style));
        if (!isKnown(place)) return false;
        if (!goesOn(run.style, place)) entries.push_back({run.start, place, 0});
    }
    if (const int16_t next = table[size_t(places.end)].style; next >= 0 && goesOn(styles[size_t(next)], next))
        places.end++;
    const auto former = table.subspan(size_t(places.first), size_t(places.end - places.first));
    const size_t end = size_t(places.first) + entries.size() - 1, behind = table.size() - size_t(places.end);
    if (!std::ranges::all_of(former, isKnown, &TextRun::style) || end + behind > INT16_MAX) return false;

    const auto size = int64_t(kTableHeader + (end + behind) * sizeof(TextRun));
    if (end > size_t(places.end) && !Resize(text.runs, size)) return false;
    TextRun* const all = text.runs->runs;
    for (int i = places.first; i < places.end; i++) styles[size_t(all[i].style)].useCount--;
    for (size_t i = 1; i < entries.size(); i++) styles[size_t(entries[i].style)].useCount++;
    memmove(all + end, all + places.end, behind * sizeof *all);
    std::copy(entries.begin() + 1, entries.end(), all + places.first);
    for (size_t i = end; i < end + behind; i++) all[i].start += shift;
    text.runs->runCount = int16_t(end + behind - 1);
    return Resize(text.runs, size);
}

bool ExchangeRuns(TextRecord& text, RunPlaces places, const TextRuns& runs, int32_t shift) {
    if (ExchangeKnownRuns(text, places, runs, shift)) return true;
    TextRuns all = places.first ? ReadRuns(text, {0, places.first}) : TextRuns();
    all.insert(all.end(), runs.begin(), runs.end());
    if (places.end < text.runs->runCount)
        for (StyledRun& run : ReadRuns(text, {places.end, text.runs->runCount})) {
            run.start += shift;
            all.push_back(run);
        }
    return WriteRuns(text, all);
}

size_t RunAt(const TextRuns& runs, int32_t position) {
    const auto behind = std::upper_bound(runs.begin() + 1, runs.end(), position,
                                         [](int32_t at, const StyledRun& run) { return at < run.start; });
    return size_t(behind - runs.begin()) - 1;
}

size_t SplitRuns(TextRuns& runs, int32_t position, int32_t length) {
    if (position >= length && position > 0) return runs.size();
    const size_t place = RunAt(runs, position);
    if (runs[place].start == position) return place;
    StyledRun rest = runs[place];
    rest.start = position;
    rest.style.paragraphFormat = 0;
    runs.insert(runs.begin() + ptrdiff_t(place) + 1, rest);
    return place + 1;
}

TextRecord* NewRecord(const FixedRect& frame) {
    Block<TextRecord> text = AllocateBlock(sizeof(TextRecord), kMovableZeroed);
    if (!text) return nullptr;
    SetFrame(*text, frame);
    text->characters = AllocateBlock(0, kMovable);
    text->runs = AllocateBlock(kTableHeader, kMovableZeroed);
    text->paragraphs = AllocateBlock(sizeof(ParagraphTable), kMovableZeroed);
    text->lineStarts = AllocateBlock(sizeof(int32_t), kMovableZeroed);
    if (!text->characters || !text->runs || !text->paragraphs || !text->lineStarts ||
        !WriteRuns(*text, ReadRuns(*text))) {
        FreeRecord(text);
        return nullptr;
    }
    return text;
}

void FreeRecord(TextRecord* text) {
    if (!text) return;
    ReleaseStyles(*text);
    for (const AnyBlock& block : std::initializer_list<AnyBlock>{
             text->characters, text->runs, text->styles, text->lines, text->lineStarts, text->lineEnds,
             text->savedStyle, text->defaultTabs, text->paragraphs, text->extension, text->pendingLines,
             text->layoutWork})
        DisposeBlock(block);
    DisposeBlock(AnyBlock::At(text));
}

FixedRect FrameOf(const TextRecord& text) {
    const auto join = [](int16_t whole, uint16_t fraction) {
        return Fixed(uint32_t(uint16_t(whole)) << 16 | fraction);
    };
    return {join(text.frame.top, text.frameFractions[0]), join(text.frame.left, text.frameFractions[1]),
            join(text.frame.bottom, text.frameFractions[2]), join(text.frame.right, text.frameFractions[3])};
}

void SetFrame(TextRecord& text, const FixedRect& frame) {
    text.frame = {int16_t(frame.top >> 16), int16_t(frame.left >> 16), int16_t(frame.bottom >> 16),
                  int16_t(frame.right >> 16)};
    const Fixed sides[] = {frame.top, frame.left, frame.bottom, frame.right};
    for (int i = 0; i < 4; i++) text.frameFractions[i] = uint16_t(sides[i]);
}

FixedRect LineFrameOf(const TextRecord& text) {
    const FixedRect frame = FrameOf(text);
    return text.flags & kTextVertical ? FixedRect{-frame.right, frame.top, -frame.left, frame.bottom} : frame;
}

void SetLineFrame(TextRecord& text, const FixedRect& frame) {
    SetFrame(text, text.flags & kTextVertical ? FixedRect{frame.left, -frame.bottom, frame.right, -frame.top}
                                              : frame);
}

std::string_view CharactersOf(const TextRecord& text) {
    return {text.characters, size_t(text.length)};
}

std::string_view CharactersOf(const TextRecord& text, const TextRuns& runs, size_t run) {
    const int32_t start = std::min(runs[run].start, text.length);
    const int32_t end = run + 1 < runs.size() ? std::min(runs[run + 1].start, text.length) : text.length;
    return CharactersOf(text).substr(size_t(start), size_t(end - start));
}

// The run of a position in the record's own table; null when that is damaged.
static TextRun* FindRun(const TextRecord& text, int32_t position) {
    TextRunTable& table = *text.runs;
    if (table.runCount < 1 || table.runs[0].start != 0) return nullptr;
    TextRun* const behind = std::upper_bound(table.runs + 1, table.runs + table.runCount, position,
                                             [](int32_t at, const TextRun& run) { return at < run.start; });
    TextRun& run = behind[-1];
    return run.style >= 0 && run.style < table.styleCount ? &run : nullptr;
}

RunPlaces PlacesOfRuns(const TextRecord& text, int32_t start, int32_t end) {
    const TextRun *const first = FindRun(text, start), *const last = FindRun(text, end);
    if (!first || !last) return {0, text.runs->runCount};
    return {int16_t(first - text.runs->runs), int16_t(last + 1 - text.runs->runs)};
}

// The run that only grows or shrinks when characters are replaced; null when others change, too.
static TextRun* FindOnlyChangedRun(const TextRecord& text, int32_t start, int32_t end, int32_t count,
                                   const TextStyle* style) {
    TextRun* const run = FindRun(text, start > 0 && start == end ? start - 1 : start);
    if (!run) return nullptr;
    const int32_t runEnd = std::min(run[1].start, text.length);
    if (end > runEnd || runEnd - (end - start) + count <= run->start) return nullptr;
    const TextStyle& own = text.styles[run->style];
    const bool isSame = count == 0 || !style || HaveSameLook(own, *style);
    return isSame && !own.paragraphFormat ? run : nullptr;
}

static TextRuns RunsWithReplaced(const TextRecord& text, RunPlaces places, int32_t start, int32_t end,
                                 int32_t count, const TextStyle* style) {
    TextRuns runs = ReadRuns(text, places);
    StyledRun inserted{start, style ? *style
                                    : runs[RunAt(runs, start > 0 && start == end ? start - 1 : start)].style};
    if (!style) inserted.style.paragraphFormat = 0;
    const size_t first = SplitRuns(runs, start, text.length);
    const size_t last = SplitRuns(runs, end, text.length);
    TextRuns after(runs.begin() + ptrdiff_t(std::min(last, runs.size())), runs.end());
    runs.resize(std::min(first, runs.size()));
    if (count) runs.push_back(inserted);
    for (StyledRun& run : after) {
        run.start += start - end + count;
        runs.push_back(run);
    }
    if (places.first > 0) return runs;
    if (runs.empty()) runs.push_back(inserted);
    runs[0].start = 0;
    return runs;
}

bool ReplaceCharacters(TextRecord& text, int32_t start, int32_t end, std::string_view characters,
                       const TextStyle* style) {
    start = std::clamp(start, 0, text.length);
    end = std::clamp(end, start, text.length);
    const int32_t count = int32_t(characters.size());
    const int32_t oldLength = text.length, newLength = oldLength - (end - start) + count;
    TextRun* const changed = newLength > 0 ? FindOnlyChangedRun(text, start, end, count, style) : nullptr;
    const RunPlaces places = PlacesOfRuns(text, std::max(start - 1, 0), end);
    const TextRuns runs = changed ? TextRuns() : RunsWithReplaced(text, places, start, end, count, style);

    // The characters may lie in the block that grows.
    const std::vector<char> kept(characters.begin(), characters.end());
    if (newLength > oldLength && !Resize(text.characters, newLength)) return false;
    char* bytes = text.characters;
    if (bytes) memmove(bytes + start + count, bytes + end, size_t(oldLength - end));
    if (count) memcpy(bytes + start, kept.data(), kept.size());

    text.length = newLength;
    if (changed) {
        TextRun* const last = text.runs->runs + text.runs->runCount; // the entry behind the last one
        for (TextRun* run = changed + 1; run <= last; run++) run->start += newLength - oldLength;
    } else if (!ExchangeRuns(text, places, runs, newLength - oldLength)) {
        text.length = std::min(oldLength, newLength);
        return false;
    }
    if (newLength < oldLength) Resize(text.characters, newLength);
    const auto moved = [&](int32_t position) {
        return position <= start ? position : std::max(start + count, position + newLength - oldLength);
    };
    text.selectionStart = std::min(moved(text.selectionStart), newLength);
    text.selectionEnd = std::min(moved(text.selectionEnd), newLength);
    return true;
}

TextStyle TypingStyle(const TextRecord& text) {
    if (text.savedStyle && GetBlockSize(text.savedStyle) >= int32_t(sizeof(int16_t) + sizeof(TextStyle))) {
        TextStyle style;
        memcpy(&style, static_cast<char*>(static_cast<void*>(text.savedStyle)) + sizeof(int16_t),
               sizeof style);
        return style;
    }
    const bool takesFollowing = text.selectionStart != text.selectionEnd || text.selectionStart == 0;
    const int32_t position = text.selectionStart - !takesFollowing;
    const TextRun* const run = FindRun(text, position);
    TextStyle style;
    if (run) {
        style = text.styles[run->style];
    } else {
        const TextRuns runs = ReadRuns(text);
        style = runs[RunAt(runs, position)].style;
    }
    style.paragraphFormat = 0;
    return style;
}

std::shared_ptr<const TextStyle> ChosenStyle(const TextRecord& text) {
    if (!text.savedStyle) return nullptr;
    const auto release = [](const TextStyle* held) {
        ForEachAttribute(*held, ReleaseAttribute);
        delete held;
    };
    const std::shared_ptr<const TextStyle> style(new TextStyle(TypingStyle(text)), release);
    ForEachAttribute(*style, RetainAttribute);
    return style;
}

void SetTypingStyle(TextRecord& text, const TextStyle* style) {
    if (!style) {
        DisposeBlock(text.savedStyle);
        text.savedStyle = nullptr;
        return;
    }
    AnyBlock saved = text.savedStyle;
    if (ResizeBlock(&saved, sizeof(int16_t) + sizeof(TextStyle)) != kNoError) return;
    const int16_t count = 1;
    memcpy(saved, &count, sizeof count);
    memcpy(static_cast<char*>(static_cast<void*>(saved)) + sizeof count, style, sizeof *style);
    text.savedStyle = saved;
}
