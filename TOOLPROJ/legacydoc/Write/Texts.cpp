// Text objects, with their styles and their lines as they break here.
#include "TOOLPROJ/legacydoc/Format/ObjectData.h"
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

// Whether the frame grows with the text, which its stored layout tells.
bool FitsWidth(ObjectRef object) {
    FieldReader data({static_cast<const uint8_t*>(host->GetObjectData(object)),
                      size_t(host->GetObjectInfo(object, kInfoDataSize))},
                     false);
    StoredTextHeader header{};
    const Bytes start = data.Take(sizeof header);
    if (start.empty()) return false;
    host->MoveBytes(start.data(), &header, sizeof header);
    data.Skip(header.textLength + header.textLength % 2).Skip(header.runsSize).Skip(header.stylesSize);
    return data.Skip(header.linesSize).Skip(offsetof(StoredTextLayout, fitsWidth)).Get<int16_t>() != 0;
}

FieldWriter ConvertTextStyles(const TextObjectInfo& text) {
    FieldWriter styles;
    for (const TextStyle& style : std::span(text.styles, size_t(text.runs->styleCount))) {
        const RGBColor otherwise = host->GetFillKind(style.fill) == kFillNone ? kWhite : kBlack;
        styles(LegacyStyle{{style, PlainColorOf(style.fill).value_or(otherwise)}});
    }
    return styles;
}

FieldWriter ConvertRuns(const TextRunTable& table) {
    FieldWriter runs;
    runs(table.runCount, table.styleCount, table.reserved);
    for (const TextRun& run : std::span(table.runs, size_t(table.runCount) + 1)) runs(run.start, run.style);
    return runs;
}

FieldWriter BuildTextData(const TextObjectInfo& text, int16_t rotation) {
    const FieldWriter runs = ConvertRuns(*text.runs), styles = ConvertTextStyles(text);
    const int32_t entries = text.lineCount + 1;
    LegacyTextHeader header;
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

    FieldWriter data;
    data(header)
        .Put({reinterpret_cast<const uint8_t*>(text.characters), size_t(text.length)})
        .Skip(text.length % 2);
    data.Put(runs.Written()).Put(styles.Written());
    for (const TextLineRecord& line : std::span(text.lines, size_t(entries))) data(line.height, line.ascent);
    data(ruler);
    for (const int32_t start : std::span(text.lineStarts, size_t(entries))) data(start);
    data.Skip(ruler.lineFlags + ruler.lineWidths).Skip(std::max(4 * text.lineCount - 8, 0));
    return data;
}
} // namespace

bool WriteTextRecord(Writer& writer, ObjectRef object) {
    FixedRect bounds;
    int16_t rotation = 0;
    TextObjectInfo text;
    if (!FindRotation(object, bounds, rotation) || !host->GetTextObjectInfo(object, &text)) return false;
    if (TextRecord* const edited = host->GetFrameTextRecord(object)) { // its object doesn't have it yet
        host->GetEditedTextInfo(&text, edited);
        if (!rotation) host->GetTextBounds(edited, &bounds);
    }
    if (text.lineCount < 0 || !text.lines || HasLinesOfItsOwn(text)) return false;
    ObjectRecord record = writer.InitObjectRecord(bounds, kObjKindText);
    const std::optional<RGBColor> background = PlainColorOf(host->GetObjectFill(object));
    record.second = FitsWidth(object);
    record.patternMode = 1;
    record.fillPattern = background ? kBlankPattern : 0;
    record.fillColor = background.value_or(kWhite);
    SetPenSize(record, 0, 0);
    writer.AddObject(record, BuildTextData(text, rotation).Written());
    return true;
}
