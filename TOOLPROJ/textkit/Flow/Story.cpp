#include "TOOLPROJ/textkit/Flow/Story.h"

#include "TOOLPROJ/kits/owners/Owned.h"

#include <algorithm>
#include <cstring>

namespace textkit {

namespace {

constexpr char kReturn = '\r';

void ForEachAttribute(const TextStyle& style, void (*visit)(AttributeRef)) {
    for (const AttributeRef attribute : {style.fill, style.frameColor, style.frameLineStyle})
        if (attribute) visit(attribute);
}

template <class T> void Replace(Block<T>& block, OwnedBlock<T>& with) {
    host->DisposeBlock(block);
    block = with.Release();
}

} // namespace

// A record's runs and styles. The run of a return carries the format of the paragraph behind it.
struct Story::Tables {
    std::vector<TextRun> runs;
    std::vector<TextStyle> styles;
    int16_t firstFormat = 0;
};

Story::~Story() {
    for (const TextStyle& style : styles) ForEachAttribute(style, host->ReleaseAttribute);
}

bool Story::BeginsParagraph(int32_t position) const {
    return position == 0 ? !beginsInParagraph : letters[size_t(position - 1)].character == kReturn;
}

int32_t Story::FindParagraphEnd(int32_t position) const {
    const auto end =
        std::ranges::find(letters.begin() + position, letters.end(), kReturn, &Letter::character);
    return int32_t(end - letters.begin()) + (end != letters.end());
}

Story::FormatIndex Story::FormatAt(int32_t position) const {
    return position == 0 ? firstFormat : letters[size_t(position - 1)].format;
}

Story::FormatIndex Story::FirstFormatOf(const TextRecord& text) {
    return FormatIndexOf(text, text.paragraphFormat);
}

void Story::SetLastParagraphFormat(FormatIndex format) {
    for (auto letter = letters.rbegin(); letter != letters.rend(); ++letter) {
        letter->format = format;
        if (letter->character == kReturn) return;
    }
    firstFormat = format;
}

uint32_t Story::StyleIndexOf(TextStyle style) {
    style.useCount = style.height = style.ascent = style.paragraphFormat = 0;
    style.applied = 0;
    const auto [known, isNew] = styleIndexes.try_emplace(
        std::string(reinterpret_cast<const char*>(&style), sizeof style), uint32_t(styles.size()));
    if (isNew) {
        styles.push_back(style);
        ForEachAttribute(style, host->RetainAttribute);
    }
    return known->second;
}

Story::FormatIndex Story::FormatIndexOf(const TextRecord& text, int16_t number) {
    Format wanted{};
    if (number > 0 && number <= text.paragraphs->formatCount)
        wanted.format = text.paragraphs->formats[number - 1];
    if (const TabSetEntry* entry = host->GetTabSetData(text.paragraphs, wanted.format.tabSet)) {
        const auto* bytes = reinterpret_cast<const char*>(&entry->tabs);
        wanted.tabs.assign(bytes, bytes + entry->size);
    }
    wanted.format.tabSet = 0;
    const auto known = std::ranges::find_if(formats, [&](const Format& other) {
        return other.tabs == wanted.tabs && !host->CompareParagraphFormats(&other.format, &wanted.format);
    });
    const auto index = FormatIndex(known - formats.begin());
    if (known == formats.end()) formats.push_back(std::move(wanted));
    return index;
}

void Story::AppendRuns(const TextRecord& text) {
    FormatIndex carried = FirstFormatOf(text);
    if (!std::exchange(hasBegun, true)) firstFormat = carried;
    const bool goesOn = text.flags & kTextBeginsInParagraph || !BeginsParagraph(Length());
    if (text.length > 0 && !goesOn) SetLastParagraphFormat(carried);
    FormatIndex format = FormatAt(Length());
    const TextRunTable& table = *text.runs;
    for (int16_t i = 0; i < table.runCount; i++) {
        const TextStyle& style = text.styles[table.runs[i].style];
        if (style.paragraphFormat) carried = FormatIndexOf(text, style.paragraphFormat);
        const uint32_t index = StyleIndexOf(style);
        const int32_t end = i + 1 < table.runCount ? table.runs[i + 1].start : text.length;
        for (int32_t at = table.runs[i].start; at < end; at++) {
            if (text.characters[at] == kReturn) format = carried;
            letters.push_back({text.characters[at], index, format});
        }
    }
}

void Story::AppendSeparator(const TextRecord& text) {
    const uint32_t style = StyleIndexOf(text.styles[text.runs->runs[0].style]);
    const FormatIndex format = FirstFormatOf(text);
    if (!std::exchange(hasBegun, true)) firstFormat = format;
    letters.push_back({' ', style, FormatAt(Length())});
    letters.push_back({kReturn, style, format});
}

// 0 without memory.
int16_t Story::StoreFormat(FormatIndex index, TextRecord& text) const {
    auto [format, tabs] = formats[index];
    if (!tabs.empty())
        format.tabSet = host->StoreTabData(&text, reinterpret_cast<const TabSet*>(tabs.data()));
    return host->StoreParagraphFormat(&text, &format);
}

bool Story::MakeTables(int32_t start, int32_t end, TextRecord& text, Tables& tables) const {
    std::map<std::pair<uint32_t, int16_t>, int16_t> places; // by style and carried format
    const auto addRun = [&](int32_t at, uint32_t style, int16_t carried) {
        const auto [place, isNew] = places.try_emplace({style, carried}, int16_t(tables.styles.size()));
        if (isNew) tables.styles.emplace_back(styles[style]).paragraphFormat = carried;
        const bool goesOn = !tables.runs.empty() && tables.runs.back().style == place->second && !carried;
        if (goesOn) return;
        tables.styles[size_t(place->second)].useCount++;
        tables.runs.push_back({at - start, place->second, 0});
    };
    tables.firstFormat = StoreFormat(FormatAt(start), text);
    bool carries = false;
    for (int32_t at = start; at < end && tables.runs.size() < INT16_MAX; at++) {
        const Letter& letter = letters[size_t(at)];
        const bool didCarry = std::exchange(carries, letter.format != FormatAt(at));
        if (at > start && !carries && !didCarry && letter.style == letters[size_t(at - 1)].style) continue;
        const int16_t carried = carries ? StoreFormat(letter.format, text) : int16_t(0);
        if (carries && !carried) return false;
        addRun(at, letter.style, carried);
    }
    // What is typed into an empty frame looks like what comes before it.
    if (start == end) addRun(start, start > 0 ? letters[size_t(start - 1)].style : 0, 0);
    return tables.firstFormat != 0;
}

bool Story::Write(int32_t start, int32_t end, TextRecord& text) const {
    Tables tables;
    if (!MakeTables(start, end, text, tables)) return false;
    const int32_t length = end - start;
    const auto runCount = int16_t(tables.runs.size());
    tables.runs.push_back({length + 1, -1, 0});

    OwnedBlock<char> characters;
    OwnedBlock<TextStyle> newStyles;
    OwnedBlock<TextRunTable> runs(host->AllocateBlock(
        int64_t(sizeof(TextRunTable) + tables.runs.size() * sizeof(TextRun)), kMovableZeroed));
    if (!runs || characters.Allocate(length) ||
        newStyles.Allocate(int64_t(tables.styles.size() * sizeof(TextStyle))))
        return false;
    std::transform(letters.begin() + start, letters.begin() + end, static_cast<char*>(characters),
                   [](const Letter& letter) { return letter.character; });
    std::ranges::copy(tables.styles, static_cast<TextStyle*>(newStyles));
    std::ranges::copy(tables.runs, runs->runs);
    runs->runCount = runCount;
    runs->styleCount = int16_t(tables.styles.size());

    for (const TextStyle& style : tables.styles) ForEachAttribute(style, host->RetainAttribute);
    for (int16_t i = 0; i < text.runs->styleCount; i++)
        if (text.styles[i].useCount) ForEachAttribute(text.styles[i], host->ReleaseAttribute);
    Replace(text.characters, characters);
    Replace(text.styles, newStyles);
    Replace(text.runs, runs);
    text.length = length;
    text.paragraphFormat = tables.firstFormat;
    text.flags &= ~(kTextBeginsInParagraph | kTextGoesOn);
    if (!BeginsParagraph(start)) text.flags |= kTextBeginsInParagraph;
    if (end < Length()) text.flags |= kTextGoesOn;
    text.selectionStart = std::min(text.selectionStart, length);
    text.selectionEnd = std::min(text.selectionEnd, length);
    host->ClearTextLayout(&text);
    text.textKey = host->MeasureTextKey(text.characters, length);
    return true;
}

} // namespace textkit
