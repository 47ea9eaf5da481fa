// Texts in the saved form of objects: what their styles refer to is saved beside the data, since fonts,
// attributes and named styles have other numbers where it is read.
#include "Core/API/TextFlow.h"
#include "Platform/Host/Document/Attributes/Attributes.h"
#include "Platform/Host/Document/Objects/Saving.h"
#include "Platform/Host/Document/Text/Editing.h"
#include "Platform/Host/Document/Text/Paragraphs.h"
#include "Platform/Host/Document/Text/Storage.h"
#include "Platform/Host/Document/Text/Text.h"
#include "Platform/Host/Ground/Fonts/Fonts.h"

#include <algorithm>
#include <cstring>

namespace {
constexpr int kLongestChain = 16; // of styles that are based on each other

std::string FontName(int16_t font) {
    PascalString name;
    GetRequestedFontName(font, name);
    return {reinterpret_cast<const char*>(&name[1]), name[0]};
}

// An unknown font stays on the list under its name.
int16_t FontNumber(const std::string& name) {
    DocumentFont font{};
    font.name[0] = uint8_t(std::min(name.size(), sizeof(font.name) - 1));
    std::memcpy(&font.name[1], name.data(), font.name[0]);
    const int16_t known = GetFontNumber(font.name);
    return known || name.empty() ? known : AddMissingFont(&font);
}

void WriteParts(const TextStyle& style, ObjectWriter& writer) {
    writer.Text(FontName(style.font));
    for (const AttributeRef attribute : {style.fill, style.frameColor, style.frameLineStyle})
        writer.Attribute(attribute);
}

void ReadParts(TextStyle& style, ObjectReader& reader) {
    style.font = FontNumber(reader.Text());
    for (AttributeRef* color : {&style.fill, &style.frameColor}) *color = reader.Color();
    style.frameLineStyle = reader.LineStyle();
}

// The two kinds of named style, which are saved alike.
struct TypeStyles {
    using Ref = TypeStyleRef;
    using Record = TypeStyleRecord;
    static Ref First() { return GetFirstStyle(); }
    static Ref Next(Ref style) { return GetNextStyle(style); }
    static Record* RecordOf(Ref style) { return GetStyleRecord(style); }
    static Ref Make() { return NewStyle(); }
    static void Dispose(Ref style) { DisposeTypeStyle(style); }
    static void Write(Ref style, ObjectWriter& writer) { WriteParts(RecordOf(style)->style, writer); }
    static void Read(Ref style, ObjectReader& reader) { ReadParts(RecordOf(style)->style, reader); }
    static void Keep(Ref style) { ForEachAttribute(RecordOf(style)->style, RetainAttribute); }
};
struct ParagraphStyles {
    using Ref = ParagraphStyleRef;
    using Record = ParagraphStyleRecord;
    static Ref First() { return GetFirstParagraphStyle(); }
    static Ref Next(Ref style) { return GetNextParagraphStyle(style); }
    static Record* RecordOf(Ref style) { return GetParagraphStyleRecord(style); }
    static Ref Make() { return NewParagraphStyle(); }
    static void Dispose(Ref style) { DisposeParagraphStyle(style); }
    static void Write(Ref style, ObjectWriter& writer) {
        const auto* tabs = reinterpret_cast<const uint8_t*>(GetParagraphTabs(style));
        writer.Block({tabs, tabs ? size_t(GetParagraphTabsSize(style)) : 0});
    }
    static void Read(Ref style, ObjectReader& reader) {
        const std::vector<uint8_t> tabs = reader.CopiedBlock();
        if (IsWhole(tabs.data(), int64_t(tabs.size())) &&
            SetParagraphTabsSize(style, int32_t(tabs.size())) == kNoError)
            std::memcpy(GetParagraphTabs(style), tabs.data(), tabs.size());
    }
    static void Keep(Ref) {} // it has no attributes
};

template <class Kind> void WriteNamed(typename Kind::Ref style, ObjectWriter& writer, int depth = 0) {
    const auto* record = depth < kLongestChain && style ? Kind::RecordOf(style) : nullptr;
    if (record && record->flags & kNamedStyleDeleted) record = nullptr;
    writer.Value(record != nullptr);
    if (!record) return;
    writer.Value(*record);
    Kind::Write(style, writer);
    WriteNamed<Kind>(record->basedOn, writer, depth + 1);
}

template <class Kind> typename Kind::Ref FindNamed(const char* name) {
    for (auto style = Kind::First(); style; style = Kind::Next(style))
        if (const auto* record = Kind::RecordOf(style);
            !(record->flags & kNamedStyleDeleted) && !std::strncmp(record->name, name, sizeof(record->name)))
            return style;
    return {};
}

// A style that the document has already under the name holds; others join its list.
template <class Kind> typename Kind::Ref ReadNamed(ObjectReader& reader, int depth = 0) {
    if (!reader.Value<uint8_t>()) return {};
    if (depth == kLongestChain) reader.Fail();
    auto record = reader.Value<typename Kind::Record>();
    if (!reader.IsGood()) return {};
    record.name[sizeof(record.name) - 1] = 0;
    const auto known = FindNamed<Kind>(record.name);
    const auto style = Kind::Make();
    *Kind::RecordOf(style) = record;
    Kind::Read(style, reader);
    Kind::RecordOf(style)->basedOn = ReadNamed<Kind>(reader, depth + 1);
    known ? Kind::Dispose(style) : Kind::Keep(style);
    return known ? known : style;
}

// In the order of the list; a base is named by its place there, from 1.
template <class Kind> void WriteList(ObjectWriter& writer) {
    std::vector<typename Kind::Ref> styles;
    for (auto style = Kind::First(); style; style = Kind::Next(style))
        if (!(Kind::RecordOf(style)->flags & kNamedStyleDeleted)) styles.push_back(style);
    writer.Count(styles.size());
    for (const auto style : styles) {
        auto record = *Kind::RecordOf(style);
        const auto base = std::ranges::find(styles, record.basedOn);
        record.basedOn = {base == styles.end() ? 0 : int32_t(base - styles.begin()) + 1};
        writer.Value(record);
        Kind::Write(style, writer);
    }
}

// Styles that a module gave the new document take what the saved ones of their names say.
template <class Kind> void ReadList(ObjectReader& reader) {
    std::vector<std::pair<typename Kind::Ref, size_t>> styles; // with the places of their bases
    reader.Each([&] {
        auto record = reader.Value<typename Kind::Record>();
        record.name[sizeof(record.name) - 1] = 0;
        const auto known = FindNamed<Kind>(record.name);
        const auto style = known ? known : Kind::Make();
        *Kind::RecordOf(style) = record;
        Kind::Read(style, reader);
        Kind::Keep(style);
        styles.emplace_back(style, size_t(record.basedOn.value) - 1);
    });
    for (const auto& [style, base] : styles)
        Kind::RecordOf(style)->basedOn = base < styles.size() ? styles[base].first : typename Kind::Ref{};
}

void WriteText(const Object& object, ObjectWriter& writer) {
    const OwnedRecord text = RecordOf(object.reference);
    const TextRuns runs = text ? ReadRuns(*text) : TextRuns();
    writer.Value(uint32_t(runs.size()));
    for (const StyledRun& run : runs) {
        WriteParts(run.style, writer);
        WriteNamed<TypeStyles>(run.style.typeStyle, writer);
        if (run.style.flags & kTextLinked) writer.letterLinks.insert(run.style.linkId);
    }
    const Paragraphs paragraphs = text ? ReadParagraphs(*text) : Paragraphs();
    writer.Value(uint32_t(paragraphs.formats.size()));
    for (const ParagraphFormat& format : paragraphs.formats)
        WriteNamed<ParagraphStyles>(format.style, writer);
}

bool ReadText(Object& object, ObjectReader& reader) {
    TextRuns runs;
    Paragraphs paragraphs;
    // Its styles still have the numbers that attributes had where they were saved. A record must not hold
    // them while attributes are read, since one of these may get such a number, which the record would
    // release.
    if (const OwnedRecord saved = RecordOf(object.reference)) {
        runs = ReadRuns(*saved);
        paragraphs = ReadParagraphs(*saved);
    }
    if (reader.Value<uint32_t>() != runs.size()) return false;
    for (StyledRun& run : runs) {
        ReadParts(run.style, reader);
        run.style.typeStyle = ReadNamed<TypeStyles>(reader);
    }
    if (reader.Value<uint32_t>() != paragraphs.formats.size()) return false;
    for (ParagraphFormat& format : paragraphs.formats) format.style = ReadNamed<ParagraphStyles>(reader);
    const OwnedRecord text = reader.IsGood() ? RecordOf(object.reference) : nullptr;
    return text && WriteRuns(*text, runs) && WriteParagraphs(*text, paragraphs) &&
           StoreText(*text, object.reference);
}

// A chain ends where a frame stayed behind.
void RenewChain(Object& object, const ObjectMap& map) {
    const OwnedRecord text = RecordOf(object.reference);
    if (!text || !IsFlowedText(text.get())) return;
    TextFlowLinks& links = *GetTextFlowRecord(text->extension);
    for (ObjectRef* frame : {&links.previous, &links.next, &links.frame})
        *frame = map.Find(*frame) == kNoObject ? ObjectRef{} : map.Find(*frame);
    StoreText(*text, object.reference);
}
} // namespace

void WriteNamedTextStyles(ObjectWriter& writer) {
    WriteList<TypeStyles>(writer);
    WriteList<ParagraphStyles>(writer);
}

void ReadNamedTextStyles(ObjectReader& reader) {
    ReadList<TypeStyles>(reader);
    ReadList<ParagraphStyles>(reader);
}

void BuildSavedTexts() {
    for (const OwnerCode owner : {OwnerCode(0), kToolCodeTextkit}) // frames of chains have an owner
        StoreContentsOf(kObjKindText, owner, {WriteText, ReadText, RenewChain});
}
