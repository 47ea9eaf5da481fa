#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Affine.h"
#include "Platform/Host/Document/Objects/Changes.h"
#include "Platform/Host/Document/Objects/Model.h"
#include "Platform/Host/Document/Objects/Objects.h"
#include "Platform/Host/Document/Objects/Table.h"
#include "Platform/Host/Document/Text/Chains.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Document/Text/TextContents.h"
#include "Platform/Host/Document/Text/TextUndo.h"
#include "Platform/Host/Ground/Blocks/Blocks.h"
#include "Platform/Host/Ground/Tables.h"

#include <algorithm>
#include <cstring>

namespace {

// The frame's insets and shape, in the form of the blocks before it.
struct StoredFrame {
    int16_t kind; // kInsets
    int16_t reserved2;
    OwnerCode owner;
    int16_t shape;
    int16_t reserved10[7];
    Fixed left, right, top, bottom;
};
static_assert(sizeof(StoredFrame) == 40 && offsetof(StoredFrame, left) == 24);
constexpr int16_t kInsets = 0x10;

// Takes the data's blocks one after the other, each no longer than what is left.
class BlockReader {
public:
    BlockReader(const void* data, int64_t size) : at(static_cast<const uint8_t*>(data)), left(size) {}

    struct Bytes {
        const uint8_t* data;
        int64_t size;
    };
    Bytes Take(int64_t size) {
        size = std::clamp<int64_t>(size, 0, left);
        const Bytes taken{at, size};
        at += size;
        left -= size;
        return taken;
    }
    template <class T> bool Read(T& record) {
        if (left < int64_t(sizeof(T))) return false;
        memcpy(&record, Take(sizeof(T)).data, sizeof(T));
        return true;
    }

private:
    const uint8_t* at;
    int64_t left;
};

template <class T> bool CopyInto(Block<T>& block, BlockReader::Bytes bytes) {
    if (!Resize(block, bytes.size)) return false;
    if (bytes.size) memcpy(static_cast<void*>(static_cast<T*>(block)), bytes.data, size_t(bytes.size));
    return true;
}

// The runs whose styles are there and whose starts ascend within the text.
TextRuns ReadStoredRuns(BlockReader::Bytes table, BlockReader::Bytes styles, int32_t length) {
    TextRuns runs;
    TextRunTable header;
    if (table.size < int64_t(sizeof header)) return runs;
    memcpy(static_cast<void*>(&header), table.data, sizeof header);
    const int64_t count =
        std::min<int64_t>(header.runCount, (table.size - int64_t(sizeof header)) / int64_t(sizeof(TextRun)));
    for (int64_t i = 0; i < count; i++) {
        TextRun run;
        memcpy(&run, table.data + sizeof header + size_t(i) * sizeof run, sizeof run);
        const bool ascends =
            runs.empty() ? run.start == 0 : run.start > runs.back().start && run.start < length;
        if (!ascends || run.style < 0 || (run.style + 1) * int64_t(sizeof(TextStyle)) > styles.size) continue;
        StyledRun read{run.start, {}};
        memcpy(static_cast<void*>(&read.style), styles.data + size_t(run.style) * sizeof(TextStyle),
               sizeof(TextStyle));
        runs.push_back(read);
    }
    return runs;
}

// Tab stops without paragraphs are those of the whole text.
Paragraphs ParagraphsWithTabs(BlockReader::Bytes stops) {
    const size_t count = size_t(stops.size) / sizeof(TabStop);
    if (count == 0 || count > INT16_MAX) return {};
    std::vector<uint8_t> tabs(TabSetSize(int16_t(count)));
    const TabSet set{0, int16_t(count), {}};
    memcpy(tabs.data(), &set, sizeof set);
    memcpy(tabs.data() + sizeof set, stops.data, count * sizeof(TabStop));
    ParagraphFormat format = DefaultFormat();
    format.useCount = format.tabSet = 1;
    return {{format}, {tabs}};
}

bool ReadLayout(TextRecord& text, BlockReader& reader) {
    StoredTextLayout layout;
    if (!reader.Read(layout) || layout.tag != kStoredLayoutTag) return true;
    text.flags = layout.flags;
    for (const int32_t size : {layout.lineStarts, layout.lineFlags, layout.lineWidths})
        reader.Take(size); // lines are worked out anew
    const BlockReader::Bytes stops = reader.Take(layout.entries[0]);
    reader.Take(layout.entries[1]);
    const BlockReader::Bytes extension = reader.Take(layout.extension);
    if (extension.size < kLeastExtensionSize) text.flags &= ~kTextHasExtension;
    if (text.flags & kTextHasExtension) {
        if (!CopyInto(text.extension, extension)) return false;
        if (int64_t(FlowLinksOffset(*text.extension)) > extension.size) text.flags &= ~kTextHasExtension;
    }
    reader.Take(layout.frame);
    const BlockReader::Bytes paragraphs = reader.Take(layout.paragraphs);
    const std::vector<uint8_t> table(paragraphs.data, paragraphs.data + paragraphs.size);
    const bool hasOnlyTabs = table.empty() && stops.size >= int64_t(sizeof(TabStop));
    if (!WriteParagraphs(text, hasOnlyTabs
                                   ? ParagraphsWithTabs(stops)
                                   : ReadParagraphs(reinterpret_cast<const ParagraphTable*>(table.data()),
                                                    paragraphs.size)))
        return false;
    text.paragraphFormat = hasOnlyTabs ? 1 : layout.paragraphFormat;
    text.fitsWidth = layout.fitsWidth;
    const BlockReader::Bytes tabs = reader.Take(layout.defaultTabs);
    return !IsWhole(tabs.data, tabs.size) || CopyInto(text.defaultTabs, tabs);
}

BlockReader DataOf(ObjectRef object) {
    int32_t size = 0;
    const void* data = GetObjectData(object);
    if (!data || GetObjectDataSize(object, &size) != kNoError) size = 0;
    return {data, size};
}

bool ReadHeader(BlockReader& reader, StoredTextHeader& header) {
    return reader.Read(header) && header.tag == kStoredTextTag && header.textLength >= 0;
}

// Passes over everything before the layout's blocks.
bool FindLayout(BlockReader& reader, StoredTextLayout& layout) {
    StoredTextHeader header;
    if (!ReadHeader(reader, header)) return false;
    reader.Take(int64_t(header.textLength) + header.textLength % 2);
    reader.Take(header.runsSize);
    reader.Take(header.stylesSize);
    reader.Take(header.linesSize);
    return reader.Read(layout) && layout.tag == kStoredLayoutTag;
}

// What a text's data holds beside what the host works with. Documents of older versions bring it along, and
// get it back.
struct CarriedValues {
    StoredTextHeader header{};
    StoredTextLayout layout{};
    std::vector<uint8_t> lineStarts, lineFlags, lineWidths, entries;

    explicit CarriedValues(ObjectRef object) {
        BlockReader reader = DataOf(object), start = reader;
        if (!ReadHeader(start, header)) header = {};
        if (!FindLayout(reader, layout)) {
            layout = {};
            return;
        }
        const auto take = [&](int32_t size) {
            const BlockReader::Bytes bytes = reader.Take(size);
            return std::vector<uint8_t>(bytes.data, bytes.data + bytes.size);
        };
        lineStarts = take(layout.lineStarts);
        lineFlags = take(layout.lineFlags);
        lineWidths = take(layout.lineWidths);
        reader.Take(layout.entries[0]);
        entries = take(layout.entries[1]);
    }
};

void Append(std::vector<uint8_t>& data, const void* bytes, size_t size) {
    const auto* from = static_cast<const uint8_t*>(bytes);
    data.insert(data.end(), from, from + size);
}

template <class T> int32_t AppendBlock(std::vector<uint8_t>& data, const Block<T>& block) {
    const int32_t size = block ? GetBlockSize(block) : 0;
    if (size) Append(data, static_cast<void*>(block), size_t(size));
    return size;
}

int32_t AppendBytes(std::vector<uint8_t>& data, const std::vector<uint8_t>& bytes) {
    data.insert(data.end(), bytes.begin(), bytes.end());
    return int32_t(bytes.size());
}

// For who knows one set of tab stops for the whole text: the first that it has.
int32_t AppendTabStops(std::vector<uint8_t>& data, const TextRecord& text) {
    const Paragraphs paragraphs = ReadParagraphs(text);
    for (const ParagraphFormat& format : paragraphs.formats) {
        const TabSet* const tabs = format.useCount ? paragraphs.Tabs(format.tabSet) : nullptr;
        if (!tabs || tabs->stopCount < 1) continue;
        const size_t size = size_t(tabs->stopCount) * sizeof(TabStop);
        Append(data, tabs->stops, size);
        return int32_t(size);
    }
    return 0;
}

void HoldAttributes(const TextRecord& text, ObjectRef object) {
    std::vector<AttributeRef> attributes;
    for (int16_t i = 0; i < text.runs->styleCount; i++)
        for (const AttributeRef attribute :
             {text.styles[i].fill, text.styles[i].frameColor, text.styles[i].frameLineStyle})
            if (attribute) attributes.push_back(attribute);
    if (Object* found = FindObject(object))
        found->contents = std::make_unique<TextContents>(std::move(attributes));
}

} // namespace

void ReportFrame(const Object& object) {
    if (!OrderOf(object) || hostGlobals->internalTextChange) return;
    FollowTextChange([&] { ReportObjectOperation(object.reference, kOperationGeometry); });
}

FixedRect TextFrameOf(ObjectRef object) {
    FixedRect bounds;
    GetObjectLocalBounds(object, &bounds);
    const TextFrameRecord frame = FrameRecordOf(object);
    if (frame.hasInsets) {
        bounds = {Add(bounds.top, frame.top), Add(bounds.left, frame.left),
                  Subtract(bounds.bottom, frame.bottom), Subtract(bounds.right, frame.right)};
    }
    return bounds;
}

FixedRect FrameWithInsets(const TextRecord& text, const TextFrameRecord& insets) {
    const FixedRect frame = FrameOf(text);
    if (!insets.hasInsets) return frame;
    return {Subtract(frame.top, insets.top), Subtract(frame.left, insets.left),
            Add(frame.bottom, insets.bottom), Add(frame.right, insets.right)};
}

bool LoadText(TextRecord& text, ObjectRef object) {
    SetFrame(text, TextFrameOf(object));
    BlockReader reader = DataOf(object);
    StoredTextHeader header;
    if (!ReadHeader(reader, header)) {
        text.fitsWidth = GetObjectInfo(object, kInfoFirst) != 0;
        StartParagraphs(text);
        return true;
    }
    const BlockReader::Bytes characters = reader.Take(header.textLength);
    reader.Take(header.textLength % 2);
    const BlockReader::Bytes table = reader.Take(header.runsSize);
    const BlockReader::Bytes styles = reader.Take(header.stylesSize);
    reader.Take(header.linesSize);
    if (!CopyInto(text.characters, characters)) return false;
    text.length = int32_t(characters.size);
    const TextRuns runs = ReadStoredRuns(table, styles, text.length);
    return (runs.empty() || WriteRuns(text, runs)) && ReadLayout(text, reader);
}

bool StoreText(const TextRecord& text, ObjectRef object, const TextFrameRecord& frame) {
    const CarriedValues carried(object);
    std::vector<uint8_t> data;
    data.reserve(size_t(text.length) * 5 / 4 + 1024); // most often enough
    StoredTextHeader header = carried.header;
    header.tag = kStoredTextTag;
    header.textLength = text.length;
    Append(data, &header, sizeof header);
    Append(data, text.characters, size_t(text.length));
    if (text.length % 2) data.push_back(0);
    header.runsSize = AppendBlock(data, text.runs);
    header.stylesSize = AppendBlock(data, text.styles);
    header.linesSize = AppendBlock(data, text.lines);
    memcpy(data.data(), &header, sizeof header);

    StoredTextLayout layout{};
    layout.version = 2;
    layout.tag = kStoredLayoutTag;
    layout.flags = text.flags;
    layout.lineCount = int16_t(std::min<int32_t>(text.lineCount, INT16_MAX));
    layout.paragraphFormat = text.paragraphFormat;
    layout.fitsWidth = int16_t(text.fitsWidth);
    std::ranges::copy(carried.layout.values44, layout.values44);
    const size_t place = data.size();
    Append(data, &layout, sizeof layout);
    layout.lineStarts = int32_t(size_t(layout.lineCount + 1) * sizeof(int32_t));
    Append(data, text.lineStarts, size_t(layout.lineStarts));
    layout.lineFlags = int32_t(size_t(layout.lineCount + 1) * sizeof(int16_t));
    layout.lineWidths = int32_t(size_t(layout.lineCount + 1) * sizeof(int32_t));
    // What is known of each line goes when the lines change.
    const bool hasSameLines =
        carried.lineStarts.size() == size_t(layout.lineStarts) &&
        std::equal(carried.lineStarts.begin(), carried.lineStarts.end(), data.end() - layout.lineStarts);
    for (auto [bytes, size] :
         {std::pair(carried.lineFlags, layout.lineFlags), {carried.lineWidths, layout.lineWidths}}) {
        if (!hasSameLines) bytes.clear();
        bytes.resize(size_t(size));
        AppendBytes(data, bytes);
    }
    layout.entries[0] = AppendTabStops(data, text);
    layout.entries[1] = AppendBytes(data, carried.entries);
    if (text.flags & kTextHasExtension) layout.extension = AppendBlock(data, text.extension);
    if (frame.hasInsets || frame.shape > 1) {
        const StoredFrame stored{kInsets,    0,           0,         frame.shape, {},
                                 frame.left, frame.right, frame.top, frame.bottom};
        layout.frame = sizeof stored;
        Append(data, &stored, sizeof stored);
    }
    layout.paragraphs = AppendBlock(data, text.paragraphs);
    layout.defaultTabs = AppendBlock(data, text.defaultTabs);
    memcpy(data.data() + place, &layout, sizeof layout);
    if (SetObjectPrivateData(object, data.data(), int32_t(data.size())) != 0) return false;

    const FixedRect bounds = FrameWithInsets(text, frame);
    FixedRect before;
    GetObjectLocalBounds(object, &before);
    SetObjectFrame(object, &bounds);
    HoldAttributes(text, object);
    SetObjectInfo(object, text.fitsWidth != 0, kInfoFirst);
    if (const Object* const stored = FindObject(object); stored && !IsEqual(before, bounds))
        ReportFrame(*stored);
    return true;
}

bool StoreText(const TextRecord& text, ObjectRef object) {
    TellRepelledTexts(object);
    return StoreText(text, object, FrameRecordOf(object));
}

OwnedRecord RecordOf(ObjectRef object) {
    if (GetObjectKind(object) % 100 != 2) return nullptr;
    OwnedRecord text(NewRecord({}));
    if (text && !LoadText(*text, object)) text.reset();
    return text;
}

TextFrameRecord FrameRecordOf(ObjectRef object) {
    BlockReader reader = DataOf(object);
    StoredTextLayout layout;
    StoredFrame frame;
    if (!FindLayout(reader, layout) || layout.frame < int32_t(sizeof frame)) return {0, 0, 0, 0, 0, 1};
    for (const int32_t size : {layout.lineStarts, layout.lineFlags, layout.lineWidths, layout.entries[0],
                               layout.entries[1], layout.extension})
        reader.Take(size);
    if (!reader.Read(frame) || !(frame.kind & kInsets)) return {0, 0, 0, 0, 0, 1};
    return {1, frame.left, frame.right, frame.top, frame.bottom, std::max<int16_t>(frame.shape, 1)};
}

bool HasShapeOfItsOwn(ObjectRef text) {
    return IsTextObject(text) && FrameRecordOf(text).shape > 1;
}

size_t FlowLinksOffset(const TextExtension& extension) {
    const bool hasBands = (extension.kind & ~kTextFlows) == kTextWrapShape;
    return sizeof(TextExtension) + (hasBands ? size_t(std::max<int16_t>(extension.bandCount, 0)) * 8 : 0);
}
