// The colours and patterns of pens and fills.
#include "TOOLPROJ/legacydoc/Format/Patterns.h"
#include "TOOLPROJ/legacydoc/Read/Reader.h"

namespace {
constexpr OwnerCode kToolCodeInkNames = FourCC("clrM");
constexpr int32_t kColorPairSize = 8;

// Windows files have these in place of a few long names.
constexpr struct {
    uint32_t code;
    const char* name;
} kCodedNames[] = {
    {0x10000, "PANTONE Process Yellow CHC"}, {0x10001, "PANTONE Process Magenta CHC"},
    {0x10003, "PANTONE Process Black CHC"},  {0x100C7, "PANTONE Rhodamine Red CHC"},
    {0x20000, "PANTONE Process Yellow CHU"}, {0x20001, "PANTONE Process Magenta CHU"},
    {0x20003, "PANTONE Process Black CHU"},  {0x200C7, "PANTONE Rhodamine Red CHU"},
    {0x40000, "PANTONE Process Yellow CHP"}, {0x40001, "PANTONE Process Magenta CHP"},
    {0x40003, "PANTONE Process Black CHP"},  {0x400C7, "PANTONE Rhodamine Red CHP"},
};

std::string GetColorName(const LegacyColorRecord& color, bool isMacFile) {
    std::string name = CountedText(color.name);
    if (isMacFile) return name;
    const auto code = FieldReader(color.name, false).Get<uint32_t>(int64_t(name.size()) - 3);
    for (const auto& coded : kCodedNames)
        if (coded.code == code) return coded.name;
    return name;
}

struct ColorPair {
    LegacyColorRecord pen, fill;
};

// A side without a number keeps the mark that sends it to the patterns.
std::optional<ColorPair> GetColorPair(const LegacyDocState& state, const ObjectRecord& record) {
    FieldReader numbers = state.GetTableEntry(kColorPairTable, kColorPairSize, record.colorPair);
    if (numbers.Size() == 0) return std::nullopt;
    ColorPair pair;
    for (LegacyColorRecord* color : {&pair.pen, &pair.fill})
        if (const auto number = numbers.Get<int32_t>())
            if (!state.GetTableEntry(kColorRecordTable, kColorRecordSize, number)(*color).IsWhole())
                return std::nullopt;
    return pair;
}

// The host's operations for the pen, or for the fill.
struct Side {
    decltype(HostProcs::SetObjectFill) setInk;
    decltype(HostProcs::SetObjectFillPattern) setPattern;
};
Side Pen() {
    return {host->SetObjectPen, host->SetObjectPenPattern};
}
Side Fill() {
    return {host->SetObjectFill, host->SetObjectFillPattern};
}

bool SetColor(const Side& side, ObjectRef object, const ColorSpec& color, const char* name = nullptr) {
    return side.setInk(object, kFillColor, &color, sizeof color, name);
}

// Only a real pattern needs the texture tool; without it the shade that it gives stands in.
bool SetPattern(Reader& reader, const Side& side, ObjectRef object, const Pattern& pattern, uint8_t mode,
                RGBColor foreground, RGBColor background) {
    constexpr int16_t kNoTextureTool = 1;
    if (const std::optional<RGBColor> plain = ColorsForPatternMode(pattern, mode, foreground, background))
        return SetColor(side, object, ToColor(*plain));
    const int16_t answer = side.setPattern(object, pattern.data(), foreground, background, mode);
    if (answer != kNoTextureTool) return answer == 0;
    reader.NeedTool(kFillTexture);
    return SetColor(side, object, ToColor(MeanColor(pattern, mode, foreground, background)));
}

bool ApplyPenPattern(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    if (record.type == kObjKindText) return true;
    if (!record.penPattern) return host->SetObjectPen(object, kFillNone, nullptr, 0, nullptr);
    return SetPattern(reader, Pen(), object, GetPattern(reader.state, record.penPattern), record.patternMode,
                      record.penColor, record.fillColor);
}

bool ApplyFillPattern(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    const bool isText = record.type == kObjKindText;
    if (isText && record.patternMode == kModeInverseText)
        return SetColor(Fill(), object, ToColor(record.penColor));
    if (!record.fillPattern) return host->SetObjectFill(object, kFillNone, nullptr, 0, nullptr);
    return SetPattern(reader, Fill(), object, GetPattern(reader.state, record.fillPattern),
                      isText ? kModeCopy : record.patternMode, record.penColor, record.fillColor);
}

// None when the side takes a pattern instead.
std::optional<bool> ApplyListedColor(Reader& reader, const Side& side, ObjectRef object, ColorPair pair,
                                     uint8_t pattern, uint8_t mode) {
    if (!pattern) return std::nullopt;
    const PatternKind kind =
        CmykForPatternMode(GetPattern(reader.state, pattern), mode, pair.pen.inks, pair.fill.inks);
    if (kind == PatternKind::Mixed) return std::nullopt;
    const LegacyColorRecord& chosen = kind == PatternKind::Foreground ? pair.pen : pair.fill;
    if (chosen.flags & kColorIsNamed && reader.NeedTool(kToolCodeInkNames)) {
        NamedColorParams named{};
        GetColorName(chosen, reader.state.isMacFile).copy(named.name, sizeof named.name - 1);
        host->CallTool(host->FindToolIndex(kToolCodeInkNames), nullptr, kMsgResolveNamedColor, &named);
        if (named.isKnown) return SetColor(side, object, named.color, named.name);
    }
    ColorSpec color;
    host->MakeCMYKColor(chosen.inks, &color);
    return SetColor(side, object, color);
}
} // namespace

OwnerCode GetFillChainCode(const LegacyDocState& state, const ObjectRecord& record) {
    const std::optional<ObjectRecord> first = state.GetLegacyObject(record.chain);
    return first && (first->owner == kFillGradient || first->owner == kOwnerHatchLayer) ? first->owner : 0;
}

Outcome ApplyPenAndFill(Reader& reader, const ObjectRecord& record, ObjectRef object) {
    if (const OwnerCode code = GetFillChainCode(reader.state, record)) {
        if (!ApplyPenPattern(reader, record, object)) return Outcome::Failed;
        return (code == kFillGradient ? ConvertLegacyGradient : ConvertLegacyHatch)(reader, record, object);
    }
    const ColorPair pair = GetColorPair(reader.state, record).value_or(ColorPair());
    std::optional<bool> hasPen, hasFill;
    if (!(pair.pen.flags & kColorNeedsPattern))
        hasPen = ApplyListedColor(reader, Pen(), object, pair, record.penPattern, record.patternMode);
    if (!(pair.fill.flags & kColorNeedsPattern))
        hasFill = ApplyListedColor(reader, Fill(), object, pair, record.fillPattern, record.patternMode);
    return DoneIf((hasPen ? *hasPen : ApplyPenPattern(reader, record, object)) &&
                  (hasFill ? *hasFill : ApplyFillPattern(reader, record, object)));
}
