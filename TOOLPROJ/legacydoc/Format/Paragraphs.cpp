#include "TOOLPROJ/legacydoc/Format/Paragraphs.h"

#include "Core/API/ZVTOOL.h"

namespace {
constexpr OwnerCode kMark = FourCC("OrPF"), kVersion = FourCC("0001");
constexpr int32_t kEndSize = 12; // the mark, the version and the length

struct Format : ParagraphFormat {};
void Transfer(auto& io, Format& f) {
    io(f.tabSet, f.justification, f.fixedLeading, f.scaledLeading, f.firstIndent, f.leftIndent,
       f.rightIndent);
    io(f.spaceBefore, f.spaceAfter, f.flags, f.wrapMargin, f.dropCaps, f.dropCapCharacters, f.dropCapLines);
    io(f.lastLine, f.wordSpacing, f.letterSpacing, f.hyphenAfterStart, f.hyphenBeforeEnd, f.hyphenWord);
    io(f.hyphenLines, f.minLineWidth, f.widowLines, f.orphanLines);
}
struct Stop : TabStop {};
void Transfer(auto& io, Stop& stop) {
    io(stop.position, stop.kind, stop.leader);
}
} // namespace

FieldWriter LegacyParagraphs::BuildTable() const {
    FieldWriter table;
    const int32_t head[sizeof(ParagraphTable) / sizeof(int32_t)] = {int32_t(formats.size()),
                                                                    int32_t(tabSets.size())};
    table.Put(BytesOf(head));
    for (const ParagraphFormat& format : formats) table.Put(BytesOf(format));
    for (size_t i = 0; i < tabSets.size(); ++i) {
        const auto stops = int16_t(tabSets[i].size());
        const int32_t entry[sizeof(TabSetEntry) / sizeof(int32_t)] = {
            1, int32_t(TabSetSize(stops)), 0, 0, tabIntervals[i], stops};
        table.Put(BytesOf(entry));
        for (const TabStop& stop : tabSets[i]) table.Put(BytesOf(stop));
    }
    return table;
}

LegacyParagraphs ParagraphsOf(const TextObjectInfo& text) {
    LegacyParagraphs paragraphs;
    if (!text.paragraphs) return paragraphs;
    const ParagraphTable& table = *text.paragraphs;
    paragraphs.formats.assign(table.formats, table.formats + table.formatCount);
    const auto* at = reinterpret_cast<const uint8_t*>(table.formats + table.formatCount);
    for (int32_t i = 0; i < table.tabSetCount; ++i) {
        const auto& entry = *reinterpret_cast<const TabSetEntry*>(at);
        paragraphs.tabSets.emplace_back(entry.tabs.stops, entry.tabs.stops + entry.tabs.stopCount);
        paragraphs.tabIntervals.push_back(entry.tabs.defaultInterval);
        at += offsetof(TabSetEntry, tabs) + size_t(entry.size);
    }
    paragraphs.first = text.paragraphFormat;
    for (const TextStyle& style : std::span(text.styles, size_t(text.runs->styleCount)))
        paragraphs.ofStyles.push_back(style.paragraphFormat);
    return paragraphs;
}

FieldWriter StoreParagraphs(const LegacyParagraphs& paragraphs) {
    FieldWriter own;
    own(paragraphs.first, int16_t(paragraphs.ofStyles.size()), int16_t(paragraphs.formats.size()),
        int16_t(paragraphs.tabSets.size()));
    for (const int16_t number : paragraphs.ofStyles) own(number);
    for (const ParagraphFormat& format : paragraphs.formats) own(Format{format});
    for (size_t i = 0; i < paragraphs.tabSets.size(); ++i) {
        own(paragraphs.tabIntervals[i], int16_t(paragraphs.tabSets[i].size()));
        for (const TabStop& stop : paragraphs.tabSets[i]) own(Stop{stop});
    }
    const auto length = int32_t(own.Written().size());
    return own.Code(kMark).Code(kVersion)(length);
}

std::optional<LegacyParagraphs> TakeParagraphs(Bytes& bytes) {
    const auto size = int64_t(bytes.size());
    FieldReader end(bytes, false);
    OwnerCode mark = 0, version = 0;
    if (size < kEndSize || !end.At(size - kEndSize).Code(mark).Code(version).IsWhole()) return std::nullopt;
    const auto length = end.Get<int32_t>();
    if (mark != kMark || version != kVersion || length < 0 || length > size - kEndSize) return std::nullopt;
    FieldReader own(bytes.subspan(size_t(size - kEndSize - length), size_t(length)), false);
    bytes = bytes.first(size_t(size - kEndSize - length));

    LegacyParagraphs paragraphs;
    int16_t styles = 0, formats = 0, tabSets = 0;
    own(paragraphs.first, styles, formats, tabSets);
    for (int i = 0; i < styles && own.IsWhole(); ++i) paragraphs.ofStyles.push_back(own.Get<int16_t>());
    for (int i = 0; i < formats && own.IsWhole(); ++i) {
        paragraphs.formats.push_back(own.Get<Format>());
        paragraphs.formats.back().useCount = 1;
    }
    for (int i = 0; i < tabSets && own.IsWhole(); ++i) {
        paragraphs.tabIntervals.push_back(own.Get<Fixed>());
        std::vector<TabStop>& stops = paragraphs.tabSets.emplace_back();
        for (int left = own.Get<int16_t>(); left > 0 && own.IsWhole(); --left)
            stops.push_back(own.Get<Stop>());
    }
    if (!own.IsWhole()) return std::nullopt;
    return paragraphs;
}
