// Text objects, with their styles and their lines as they break here.
#include "TOOLPROJ/kits/clips/PlainFills.h"
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
#include "TOOLPROJ/legacydoc/Format/Paragraphs.h"
#include "TOOLPROJ/legacydoc/Write/Writer.h"

#include <cmath>
#include <numbers>

namespace {
// The file turns a text about its centre, by whole degrees clockwise. Finds those and the bounds to be
// turned; false when the object's matrix does more.
bool FindRotation(ObjectRef object, FixedRect& bounds, int16_t& degrees) {
    constexpr double kTolerance = 0.001;
    host->GetObjectLocalBounds(object, &bounds);
    Matrix matrix;
    if (!host->GetObjectMatrix(object, &matrix)) return true;
    const double whole = std::round(std::atan2(matrix.m[1], matrix.m[0]) * 180 / std::numbers::pi);
    const double cosine = std::cos(whole * std::numbers::pi / 180),
                 sine = std::sin(whole * std::numbers::pi / 180);
    const auto is = [&](int index, double value) {
        return std::abs(host->ConvertFixedToDouble(matrix.m[index]) - value) < kTolerance;
    };
    if (!is(0, cosine) || !is(1, sine) || !is(3, -sine) || !is(4, cosine)) return false;
    FixedRect placed;
    host->GetObjectPlacedBounds(object, &placed);
    host->CenterRect(&bounds, &placed);
    degrees = int16_t(whole < 0 ? whole + 360 : whole);
    return true;
}

// Its lines run round something, or along a slanted margin. The file has no room for that.
bool HasLinesOfItsOwn(const TextObjectInfo& text) {
    return text.flags & kTextHasExtension && text.extension && text.extension->kind & ~kTextFlows;
}

// The file has no insets either: there the text's own frame is the object.
FixedRect WithinInsets(const FixedRect& bounds, const TextFrameRecord& insets) {
    return {bounds.top + insets.top, bounds.left + insets.left, bounds.bottom - insets.bottom,
            bounds.right - insets.right};
}

// What the object's data tells beside the text and its lines.
struct StoredValues {
    explicit StoredValues(ObjectRef object) {
        FieldReader data({static_cast<const uint8_t*>(host->GetObjectData(object)),
                          size_t(host->GetObjectInfo(object, kInfoDataSize))},
                         false);
        if (const Bytes start = data.Take(sizeof header); !start.empty())
            host->MoveBytes(start.data(), &header, sizeof header);
        data.Skip(header.textLength + header.textLength % 2).Skip(header.runsSize).Skip(header.stylesSize);
        if (const Bytes bytes = data.Skip(header.linesSize).Take(sizeof layout); !bytes.empty())
            host->MoveBytes(bytes.data(), &layout, sizeof layout);
        data.Skip(layout.lineStarts);
        lineFlags = data.Take(layout.lineFlags);
        lineWidths = data.Take(layout.lineWidths);
        tabStops = data.Take(layout.entries[0]);
        otherEntries = data.Take(layout.entries[1]);
    }

    StoredTextHeader header{};
    StoredTextLayout layout{};
    Bytes lineFlags, lineWidths, tabStops, otherEntries;
};

FieldWriter ConvertEntries(Bytes entries) {
    FieldWriter converted;
    for (; entries.size() >= sizeof(TabStop); entries = entries.subspan(sizeof(TabStop))) {
        TabStop entry;
        host->MoveBytes(entries.data(), &entry, sizeof entry);
        const bool isPair = entry.leader[0] && entry.leader[1]; // the file has room for one byte
        converted(entry.position, uint8_t(entry.kind), isPair ? uint8_t('.') : entry.leader[0]);
    }
    return converted;
}

// Where an ink is faint, the ground shows through, which it has taken for white.
RGBColor OnGround(const RGBColor& color, const RGBColor& ground) {
    ColorSpec black;
    host->MakeColorFromRGB(kBlack, &black);
    const double share = ToRgb(DrawnColor(black)).red / 65535.0;
    const auto mix = [=](uint16_t level, uint16_t under) {
        return uint16_t(std::max(level - share * (0xFFFF - under), 0.0));
    };
    return {mix(color.red, ground.red), mix(color.green, ground.green), mix(color.blue, ground.blue)};
}

FieldWriter ConvertTextStyles(const TextObjectInfo& text, const RGBColor& ground) {
    FieldWriter styles;
    for (const TextStyle& style : std::span(text.styles, size_t(text.runs->styleCount))) {
        const RGBColor otherwise = host->GetFillKind(style.fill) == kFillNone ? kWhite : kBlack;
        const RGBColor color = PlainColorOf(style.fill).value_or(otherwise);
        LegacyStyle legacy{{style, OnGround(color, ground)}};
        legacy.style.size = std::max<int16_t>(host->RoundFixed(style.Size()), 1);
        styles(legacy);
    }
    return styles;
}

FieldWriter ConvertRuns(const TextRunTable& table) {
    FieldWriter runs;
    runs(table.runCount, table.styleCount, table.reserved);
    for (const TextRun& run : std::span(table.runs, size_t(table.runCount) + 1)) runs(run.start, run.style);
    return runs;
}

FieldWriter BuildTextData(const TextObjectInfo& text, const StoredValues& stored, int16_t rotation,
                          const RGBColor& ground) {
    const FieldWriter runs = ConvertRuns(*text.runs), styles = ConvertTextStyles(text, ground);
    const int32_t entries = text.lineCount + 1;
    LegacyTextHeader header;
    const int16_t(&values)[7] = stored.header.values0;
    header.value0 = values[0];
    header.bytes2[0] = uint8_t(values[1]);
    header.bytes2[1] = uint8_t(values[1] >> 8);
    std::copy(values + 2, std::end(values), header.values4);
    header.value16 = stored.header.reserved16[0];
    header.textLength = text.length;
    header.rotation = rotation;
    header.runsSize = int32_t(runs.Written().size());
    header.stylesSize = int32_t(styles.Written().size());
    header.linesSize = 8 * entries;
    LegacyRuler ruler;
    ruler.flags = text.flags & ~kTextHasExtension;
    ruler.lineCount = text.lineCount;
    ruler.lineStarts = ruler.lineWidths = 4 * entries;
    ruler.lineFlags = 2 * entries;
    std::ranges::copy(stored.layout.values44, ruler.values);
    const FieldWriter tabStops = ConvertEntries(stored.tabStops),
                      others = ConvertEntries(stored.otherEntries);
    ruler.entries[0] = int32_t(tabStops.Written().size());
    ruler.entries[1] = int32_t(others.Written().size());

    FieldWriter data;
    data(header)
        .Put({reinterpret_cast<const uint8_t*>(text.characters), size_t(text.length)})
        .Skip(text.length % 2);
    data.Put(runs.Written()).Put(styles.Written());
    for (const TextLineRecord& line : std::span(text.lines, size_t(entries))) data(line.height, line.ascent);
    data(ruler);
    for (const int32_t start : std::span(text.lineStarts, size_t(entries))) data(start);
    for (const auto& [bytes, size] :
         {std::pair(stored.lineFlags, ruler.lineFlags), {stored.lineWidths, ruler.lineWidths}})
        bytes.size() == size_t(size) ? data.Put(bytes) : data.Skip(size);
    data.Put(tabStops.Written()).Put(others.Written()).Skip(std::max(4 * text.lineCount - 8, 0));
    data.Put(StoreParagraphs(ParagraphsOf(text)).Written());
    return data;
}

bool HasFrame(ObjectRef text) {
    return host->IsAttributeVisible(host->GetObjectPen(text)) &&
           host->IsAttributeVisible(host->GetObjectLineStyle(text));
}

// A text of the file is as high as its lines, and so is the colour behind them. Answers how much higher the
// frame is.
Fixed RoomBelow(const TextObjectInfo& text, const FixedRect& bounds) {
    int64_t room = int64_t(bounds.bottom) - bounds.top;
    for (const TextLineRecord& line : std::span(text.lines, size_t(text.lineCount))) room -= line.height;
    return room > kFixedOne ? Fixed(room) : 0;
}

// The heights of lines don't tell what lies between paragraphs.
bool HasSpacedParagraphs(const TextObjectInfo& text) {
    const auto isSpaced = [](const ParagraphFormat& format) {
        return format.spaceBefore || format.spaceAfter || format.dropCaps;
    };
    return text.paragraphs &&
           std::ranges::any_of(std::span(text.paragraphs->formats, size_t(text.paragraphs->formatCount)),
                               isSpaced);
}

// It is turned there about the middle of its lines.
FixedRect AroundLines(const FixedRect& frame, Fixed room, int16_t rotation) {
    const double angle = rotation * std::numbers::pi / 180, half = room / 2.0;
    const auto right = Fixed(half * std::sin(angle)), down = Fixed(half - half * std::cos(angle));
    return {frame.top + down, frame.left + right, frame.bottom - room + down, frame.right + right};
}

void WriteBackground(Writer& writer, const FixedRect& bounds, const RGBColor& color) {
    ObjectRecord box = InitObjectRecord(bounds, kObjKindRect);
    box.penPattern = 0;
    box.fillColor = color;
    writer.Add(box);
}

// Texts of the file have none of their own.
void WriteFrame(Writer& writer, ObjectRef text, const FixedRect& bounds) {
    ObjectRecord frame = InitObjectRecord(bounds, kObjKindRect);
    frame.fillPattern = 0;
    frame.penColor = PlainColorOf(host->GetObjectPen(text)).value_or(kBlack);
    Fixed width, height;
    host->GetObjectPenSize(text, &width, &height);
    SetPenSize(frame, width, height);
    writer.Add(frame);
}
} // namespace

bool WriteTextRecord(Writer& writer, ObjectRef object) {
    FixedRect bounds;
    int16_t rotation = 0;
    TextObjectInfo text;
    if (!FindRotation(object, bounds, rotation) || !host->GetTextObjectInfo(object, &text)) return false;
    const bool hasInsets = text.frameRecord.hasInsets;
    if (hasInsets) bounds = WithinInsets(bounds, text.frameRecord);
    if (TextRecord* const edited = host->GetFrameTextRecord(object)) { // its object doesn't have it yet
        host->GetEditedTextInfo(&text, edited);
        if (!rotation) host->GetTextBounds(edited, &bounds);
    }
    const bool hasFrame = HasFrame(object);
    if (text.lineCount < 0 || !text.lines || HasLinesOfItsOwn(text)) return false;
    const Fixed room = rotation && HasSpacedParagraphs(text) ? 0 : RoomBelow(text, bounds);
    const bool hasBox = room && PlainColorOf(host->GetObjectFill(object));
    if (rotation && (hasFrame || hasBox)) return false;
    if (rotation) bounds = AroundLines(bounds, room, rotation);
    if (hasInsets && (hasFrame || PlainColorOf(host->GetObjectFill(object)))) return false;
    const RGBColor ground = IsTransparent(object) ? GroundOf(writer, object) : kWhite;
    const InksOnPaper inks(object);
    const std::optional<RGBColor> background = PlainColorOf(host->GetObjectFill(object));
    if (hasBox && background) WriteBackground(writer, bounds, *background);
    ObjectRecord record = InitObjectRecord(bounds, kObjKindText);
    const StoredValues stored(object);
    record.second = stored.layout.fitsWidth;
    record.patternMode = 1;
    record.fillPattern = background && !hasBox ? kBlankPattern : 0;
    record.fillColor = background.value_or(kWhite);
    SetPenSize(record, 0, 0);
    writer.Add(record, BuildTextData(text, stored, rotation, ground).Written());
    if (hasFrame) WriteFrame(writer, object, bounds);
    return true;
}
