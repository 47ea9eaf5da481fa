#include "TOOLPROJ/legacydoc/Read/TextData.h"

namespace {
constexpr int32_t kLineRecordSize = 8;

// The runs and the styles. In the older layout run i has style i.
bool ParseRuns(FieldReader& data, LegacyText& text) {
    const bool isOlder = text.IsOlder();
    FieldReader table = data.Part(text.header.runsSize);
    int16_t runCount, styleCount;
    table(runCount, styleCount).Skip(sizeof(TextRunTable::reserved));
    if (runCount < 0 || styleCount < 0) return false;
    if (isOlder) runCount = styleCount = std::min(runCount, styleCount);
    for (int16_t i = 0; i < runCount && table.IsWhole(); ++i) {
        const int32_t start = isOlder ? table.Get<int16_t>() : table.Get<int32_t>();
        const auto style = table.Get<int16_t>();
        text.runs.push_back({start, isOlder ? i : style, 0});
    }
    FieldReader styles = data.Part(isOlder ? styleCount * kOlderStyleSize : text.header.stylesSize);
    for (int16_t i = 0; i < styleCount && styles.IsWhole(); ++i) {
        LegacyStyle& style = text.styles.emplace_back();
        if (isOlder)
            styles(static_cast<OlderLegacyStyle&>(style));
        else
            styles(style);
    }
    return table.IsWhole() && styles.IsWhole();
}

bool ParseFrameBlock(FieldReader data, FrameBlock& block) {
    FrameBlock::Head& head = block.head;
    data(head.kind).Code(head.owner)(head.bandHeight, head.firstRow, head.endRow, head.bandCount,
                                     head.slopeSign);
    if (head.kind & kTextWrapShape) {
        data(block.bounds);
        if (head.bandCount < 2) return false;
        for (int32_t i = 2; i < head.bandCount && data.IsWhole(); ++i)
            block.points.push_back(data.Get<ZVFixedPoint>());
    } else if (!(head.kind & kTextFlows) && data.Left() >= int64_t(sizeof block.bounds)) {
        data(block.bounds);
    }
    block.isLinked = head.kind & kTextFlows;
    if (block.isLinked)
        data(block.links.extent, block.previous, block.next, block.links.overflows,
             block.links.previousExtent);
    return data.IsWhole();
}

// A place, a kind and a character.
std::vector<TabStop> ParseEntries(FieldReader data) {
    constexpr int64_t kLegacyEntrySize = 6;
    std::vector<TabStop> entries;
    while (data.Left() >= kLegacyEntrySize) {
        const auto position = data.Get<Fixed>();
        const auto packed = data.Get<uint16_t>();
        entries.push_back({position, int16_t(packed & 0xff), {uint8_t(packed >> 8), 0}, 0});
    }
    return entries;
}

template <class Number> std::vector<Number> ParseNumbers(FieldReader data) {
    std::vector<Number> numbers;
    while (data.Left() >= int64_t(sizeof(Number))) numbers.push_back(data.Get<Number>());
    return numbers;
}

bool ParseLayout(FieldReader& data, LegacyText& text) {
    FieldReader lines = data.Part(text.header.linesSize);
    LegacyRuler& ruler = text.ruler;
    data(ruler);
    FieldReader starts = data.Part(ruler.lineStarts);
    if (ruler.lineCount < 0) return false;
    for (int16_t i = 0; i < ruler.lineCount && starts.IsWhole(); ++i) {
        text.height += lines.Part(kLineRecordSize).Get<Fixed>();
        text.lineStarts.push_back(starts.Get<int32_t>());
    }
    text.lineFlags = ParseNumbers<int16_t>(data.Part(ruler.lineFlags));
    text.lineWidths = ParseNumbers<int32_t>(data.Part(ruler.lineWidths));
    text.tabStops = ParseEntries(data.Part(ruler.entries[0]));
    Bytes others = data.Take(ruler.entries[1]);
    text.paragraphs = TakeParagraphs(others); // where files of earlier versions of this program have them
    text.otherEntries = ParseEntries(data.Over(others));
    const FieldReader extension = data.Part(ruler.extension), frame = data.Part(ruler.frame);
    if (ruler.flags & kTextHasExtension && extension.Size() &&
        !ParseFrameBlock(extension, text.extension.emplace()))
        return false;
    if (frame.Size() && !ParseFrameBlock(frame, text.frame.emplace())) return false;
    if (Bytes behind = data.Take(data.Left()); !text.paragraphs) text.paragraphs = TakeParagraphs(behind);
    return lines.IsWhole() && starts.IsWhole();
}

template <class Record> int32_t PutRecords(const std::vector<Record>& records, FieldWriter& data) {
    for (const Record& record : records) data.Put(BytesOf(record));
    return int32_t(records.size() * sizeof(Record));
}

// Answers its size.
int32_t PutFrameBlock(const std::optional<FrameBlock>& block, FieldWriter& data) {
    constexpr int32_t kSpareRoom = 44;
    if (!block) return 0;
    FieldWriter bytes;
    bytes.Put(BytesOf(block->head));
    const bool linksComeFirst = block->isLinked && !(block->head.kind & kTextWrapShape);
    if (linksComeFirst) bytes.Put(BytesOf(block->links));
    bytes.Put(BytesOf(block->bounds));
    for (const ZVFixedPoint& point : block->points) bytes.Put(BytesOf(point));
    if (!block->isLinked)
        bytes.Skip(kSpareRoom);
    else if (!linksComeFirst)
        bytes.Put(BytesOf(block->links));
    data.Put(bytes.Written());
    return int32_t(bytes.Written().size());
}
} // namespace

std::optional<LegacyText> ParseLegacyText(FieldReader data) {
    LegacyText text;
    data(text.header);
    text.characters = data.Take(text.header.textLength);
    if (!text.IsOlder()) data.Skip(text.header.textLength & 1);
    if (!ParseRuns(data, text) || (!text.IsOlder() && !ParseLayout(data, text)) || !data.IsWhole())
        return std::nullopt;
    return text;
}

FieldWriter BuildHostText(const LegacyText& text, const std::string& characters,
                          const std::vector<TextStyle>& styles, bool fitsWidth) {
    StoredTextHeader header{};
    header.values0[0] = text.header.value0;
    header.values0[1] = int16_t(text.header.bytes2[0] | text.header.bytes2[1] << 8);
    std::ranges::copy(text.header.values4, header.values0 + 2);
    header.reserved16[0] = text.header.value16;
    header.tag = kStoredTextTag;
    header.textLength = text.header.textLength;
    header.runsSize = int32_t(sizeof(TextRunTable) + (text.runs.size() + 1) * sizeof(TextRun));
    header.stylesSize = int32_t(styles.size() * sizeof(TextStyle));
    TextRunTable table{};
    table.runCount = int16_t(text.runs.size());
    table.styleCount = int16_t(styles.size());

    FieldWriter blocks;
    StoredTextLayout layout{};
    layout.version = text.ruler.version;
    layout.tag = kStoredLayoutTag;
    layout.flags = text.ruler.flags;
    layout.lineCount = text.ruler.lineCount;
    layout.lineStarts = PutRecords(text.lineStarts, blocks);
    layout.lineFlags = PutRecords(text.lineFlags, blocks);
    layout.lineWidths = PutRecords(text.lineWidths, blocks);
    layout.entries[0] = PutRecords(text.tabStops, blocks);
    layout.entries[1] = PutRecords(text.otherEntries, blocks);
    layout.extension = PutFrameBlock(text.extension, blocks);
    layout.frame = PutFrameBlock(text.frame, blocks);
    std::ranges::copy(text.ruler.values, layout.values44);
    layout.fitsWidth = fitsWidth;
    if (text.paragraphs) {
        const FieldWriter table = text.paragraphs->BuildTable();
        layout.paragraphFormat = text.paragraphs->first;
        layout.paragraphs = int32_t(table.Written().size());
        blocks.Put(table.Written());
    }

    FieldWriter data;
    data.Put(BytesOf(header))
        .Put({reinterpret_cast<const uint8_t*>(characters.data()), characters.size()})
        .Skip(header.textLength % 2)
        .Put(BytesOf(table));
    for (const TextRun& run : text.runs) data.Put(BytesOf(run));
    data.Put(BytesOf(TextRun{header.textLength + 1, -1, 0}));
    for (const TextStyle& style : styles) data.Put(BytesOf(style));
    data.Put(BytesOf(layout)).Put(blocks.Written());
    return data;
}
