// The data of objects that is both read and written: gradients, hatches, dimensions and texts.
#pragma once

#include "Core/API/Dimensions.h"
#include "Core/API/TextRecords.h"
#include "TOOLPROJ/legacydoc/Format/ObjectRecord.h"

#include <cstring>

enum LegacyGradientType : int16_t {
    kGradientDown = 1,
    kGradientUp,
    kGradientRight,
    kGradientLeft,
    kGradientOval,
    kGradientOtherOval,
    kGradientBox,
    kGradientByPoints,
    kGradientByShape,
};
constexpr int16_t kGradientMirrored = 2; // LegacyGradientRecord.repeat: first colour, second, first

struct LegacyGradientRecord {
    LegacyColorRecord colors[2];
    int16_t type = 0, unused94 = 2, unused96 = 1, repeat = 1, unused100 = 2, unused102 = 0;
    int16_t points[2][2] = {};
};
void Transfer(auto& io, LegacyGradientRecord& g) {
    io(g.colors, g.type, g.unused94, g.unused96, g.repeat, g.unused100, g.unused102, g.points).Skip(14);
}

// The steps from one line to the next along both axes, and those to the first line.
struct LegacyHatchLayerRecord {
    Fixed a = 0, b = 0, c = 0, d = 0;
    LegacyDash dash;
};
void Transfer(auto& io, LegacyHatchLayerRecord& layer) {
    io(layer.a, layer.b, layer.c, layer.d, layer.dash).Skip(4);
}

// A dimension keeps its line end in the spare bytes of its text style.
constexpr size_t kDimLineEndOffset = 2;
static_assert(sizeof(LegacyLineEnd) + kDimLineEndOffset == sizeof(DimTextStyle::reserved));
inline LegacyLineEnd GetDimLineEnd(const DimObjectRecord& dimension) {
    LegacyLineEnd end;
    std::memcpy(&end, dimension.textStyle.reserved + kDimLineEndOffset, sizeof end);
    return end;
}
inline void SetDimLineEnd(DimObjectRecord& dimension, const LegacyLineEnd& end) {
    constexpr size_t kPadding = offsetof(LegacyLineEnd, tickAngle) + sizeof end.tickAngle;
    uint8_t* const bytes = dimension.textStyle.reserved + kDimLineEndOffset;
    std::memcpy(bytes, &end, sizeof end);
    bytes[kPadding] = bytes[kPadding + 1] = 0;
}

// The 384 bytes of the file, to and from the dimension's own record.
struct LegacyDimRecord : DimObjectRecord {};
void Transfer(auto& io, LegacyDimRecord& d) {
    io(d.subtype);
    for (DimPoint& point : d.points) io(point.v, point.h);
    LegacyLineEnd end = GetDimLineEnd(d);
    io(d.textStyle.font, d.textStyle.style, d.textStyle.size, end);
    SetDimLineEnd(d, end);

    DimSettings& s = d.settings;
    io(s.arrowsInside, s.centerText, s.frameText, s.leadingCharacter, s.radiusSymbol, s.textDisplay);
    io(s.reserved12, s.precision, s.toleranceKind, s.tolerancePlus, s.toleranceMinus, s.units, s.unitSymbol);
    io(s.unitDivisor, s.unitLength, s.customUnits, s.scaleFrom, s.scaleTo);

    DimStandard& t = d.standard;
    int32_t units = uint16_t(t.units);
    io(t.toleranceSpaceScale, t.toleranceSizeScale, t.witnessExtension, t.witnessGap, t.textGap);
    io(t.leadCharacterLength, t.outsideLineLength, t.centerGap, t.centerExtension, t.centerLength);
    io(t.reserved40, t.reserved44, units, t.name, d.fontName);
    t.units = int16_t(units);
}

// A text: this header, the characters, the runs, the styles; in the current layout also the line records, the
// ruler and the blocks that it lists.
struct LegacyTextHeader {
    int16_t value0 = 0;
    uint8_t bytes2[2] = {};
    int16_t values4[5] = {};
    int16_t tag = kStoredTextTag; // any other marks the older layout
    int16_t value16 = 0;
    int32_t textLength = 0;
    int16_t setting = 0;
    int16_t rotation = 0; // degrees, clockwise
    int32_t runsSize = 0, linesSize = 0, stylesSize = 0;
};
void Transfer(auto& io, LegacyTextHeader& h) {
    io(h.value0, h.bytes2, h.values4, h.tag, h.value16, h.textLength, h.setting, h.rotation);
    io(h.runsSize, h.linesSize, h.stylesSize);
}

// The host's style as far as the file has it, with a colour in place of the fill; its font counts in the
// file's table. The older layout ends after the colour.
struct OlderLegacyStyle {
    TextStyle style{};
    RGBColor color = kBlack;
};
void Transfer(auto& io, OlderLegacyStyle& legacy) {
    TextStyle& s = legacy.style;
    io(s.useCount, s.height, s.ascent, s.font, s.face, s.applied, s.size, legacy.color);
}
constexpr int32_t kOlderStyleSize = 18, kLegacyStyleSize = 50;
struct LegacyStyle : OlderLegacyStyle {};
void Transfer(auto& io, LegacyStyle& legacy) {
    TextStyle& s = legacy.style;
    // The file has pairs of scales as 32-bit values.
    uint32_t scale = uint32_t(s.scaleV) << 16 | s.scaleH;
    uint32_t denominator = uint32_t(s.scaleVDenominator) << 16 | s.scaleHDenominator;
    io(static_cast<OlderLegacyStyle&>(legacy), s.kerning, scale, denominator);
    io(s.baselineShift, s.flags, s.linkId).Skip(8);
    s.scaleH = uint16_t(scale);
    s.scaleV = uint16_t(scale >> 16);
    s.scaleHDenominator = uint16_t(denominator);
    s.scaleVDenominator = uint16_t(denominator >> 16);
}

struct LegacyRuler {
    int16_t version = 2;
    OwnerCode tag = FourCC("DeR2");
    uint32_t flags = 0;
    int16_t lineCount = 0;
    // Sizes of the blocks that follow, in this order.
    int32_t lineStarts = 0, lineFlags = 0, lineWidths = 0, entries[2] = {}, extension = 0, frame = 0;
    int32_t values[5] = {};
};
void Transfer(auto& io, LegacyRuler& r) {
    io(r.version).Code(r.tag)(r.flags, r.lineCount, r.lineStarts, r.lineFlags, r.lineWidths, r.entries);
    io(r.extension, r.frame, r.values).Skip(60);
}
