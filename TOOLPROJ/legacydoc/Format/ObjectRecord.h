// The record of every drawn thing, and the small records that many objects use.
#pragma once

#include "Core/API/Fills.h"
#include "TOOLPROJ/legacydoc/Format/Fields.h"

// ObjectRecord.type, beside those that are the host's own kinds (kObjKindText ... kObjKindGroup).
constexpr int8_t kTypeSavedObject = 18;
constexpr int8_t kTypeMetafile = 19;
constexpr int8_t kTypePaint = 55;
constexpr int8_t kTypeDocumentData = 59;
constexpr int8_t kTypeFirstReserved = 100;

// ObjectRecord.flags
constexpr uint16_t kRecordIsClosed = 0x1; // polygons
constexpr uint16_t kRecordIsFillGroup = 0x10;
constexpr uint16_t kRecordHasLineEnd = 0x800;
constexpr uint16_t kRecordIsDashed = 0x1000;
constexpr uint16_t kRecordIsMarked = 0x8000;

// What the host's flags of an object keep of these.
constexpr uint32_t kObjectMarked = 0x1, kObjectClosed = 0x40;

// ObjectRecord.second of a line.
constexpr int16_t kLineStyleMask = 0xF, kLineIsDashed = 0x40;

// Owners as the file names them.
constexpr OwnerCode kOwnerConnector = FourCC("OLnk"), kOwnerPathText = FourCC("ZvTe");
constexpr OwnerCode kOwnerHatchLayer = FourCC("HATC"), kOwnerDimension = FourCC("DIMN");
constexpr OwnerCode kOwnerLegacyGrid = FourCC("grid"), kOwnerCircles = FourCC("CCir");
constexpr OwnerCode kOwnerGrid = FourCC("GrdM"); // and as the host does

// Patterns of every written file, and the mode that copies them.
constexpr uint8_t kSolidPattern = 1, kBlankPattern = 20, kModeCopy = 8;
constexpr uint8_t kModeInverseText = 4; // letters in the fill colour on the pen colour
constexpr RGBColor kBlack{0, 0, 0}, kWhite{0xFFFF, 0xFFFF, 0xFFFF};

constexpr int32_t kObjectRecordSize = 86;

// A pattern's set bits show the pen colour and its clear ones the fill colour, in pen and fill alike.
struct ObjectRecord {
    int16_t bounds[4] = {}; // whole points; vertical first in Mac files, horizontal first in Windows files
    int8_t type = 0;
    int8_t penWhole[2] = {1, 1}; // width and height
    uint8_t penFraction[2] = {};
    uint8_t patternMode = kModeCopy;
    uint8_t penPattern = kSolidPattern, fillPattern = kBlankPattern; // 0 for none
    uint16_t flags = 0;
    uint32_t dataRef = 0;
    int32_t dataLength = 0;
    int16_t first = 0, second = 0; // by the type: angles, corners, the style of a line
    int16_t dash = 0;              // from 1; pixels per point of a Mac image
    int16_t group = 0, ordinal = 0;
    int16_t chain = 0; // the next attached record: a fill, the ports of connectors
    int16_t link = 0;  // the text of an image or a path text, the arc of a polygon
    int16_t pathLink = 0, furtherLink = 0;
    int16_t colorPair = 0; // from 1
    RGBColor penColor = kBlack, fillColor = kWhite;
    int16_t angle = 0, unused60 = 0;
    uint16_t fractions[4] = {}; // of the bounds
    int32_t unused70 = 0, attachedTo = 0, unused78 = 0;
    OwnerCode owner = 0;

    Fixed PenSize(int side) const { return penWhole[side] * kFixedOne + penFraction[side] * 256; }
};
void Transfer(auto& io, ObjectRecord& r) {
    io(r.bounds, r.type, r.penWhole, r.penFraction, r.patternMode, r.penPattern, r.fillPattern, r.flags);
    io(r.dataRef, r.dataLength, r.first, r.second, r.dash, r.group, r.ordinal);
    io(r.chain, r.link, r.pathLink, r.furtherLink, r.colorPair, r.penColor, r.fillColor);
    io(r.angle, r.unused60, r.fractions, r.unused70, r.attachedTo, r.unused78).Code(r.owner);
}

// Two points, or the corners of a rectangle, from whole parts and fractions in the order of the file's kind.
FixedRect JoinCorners(const int16_t (&whole)[4], const uint16_t (&fractions)[4], bool isMacFile);

// The way back, for Windows files.
void SplitCorners(const FixedRect& corners, int16_t (&whole)[4], uint16_t (&fractions)[4]);

bool IsDashed(const ObjectRecord& record);

struct LegacyDash {
    int16_t count = 0;
    Fixed lengths[14] = {};
};
constexpr int32_t kDashEntrySize = 60; // in its table
void Transfer(auto& io, LegacyDash& dash) {
    io(dash.count, dash.lengths);
}

// Both ways leave at most 14 lengths, and 0 in those that aren't counted.
DashRecord ConvertDashRecord(const LegacyDash& dash);
LegacyDash ConvertDashRecord(const DashRecord& dash);

// LegacyLineEnd.style
constexpr int kArcHead = 1, kTriangleHead = 2, kBarbedHead = 3, kDotHead = 0x1000;

// An arrowhead, a tick or a dot. The values are those that written lines and arcs get.
struct LegacyLineEnd {
    int16_t style = 1;
    uint16_t headAngle = 20; // degrees
    int16_t size = 12;       // points, with a pen of one point ...
    int16_t growth = 3;      // ... and for each point more
    Fixed notchDivisor = 2 * kFixedOne;
    uint16_t tickAngle = 90;
    Fixed tickLength = kFixedOne, tickRatio = 2 * kFixedOne;
    int16_t font = 0; // of a measured length
    uint8_t face = 0, fontSize = 12;
    int32_t unused26 = 0;
};
constexpr int32_t kLineEndEntrySize = 34;
void Transfer(auto& io, LegacyLineEnd& end) {
    io(end.style, end.headAngle, end.size, end.growth, end.notchDivisor, end.tickAngle, end.tickLength);
    io(end.tickRatio, end.font, end.face, end.fontSize, end.unused26);
}

// The data of a line; a dashed one goes on with the count of its lengths and as many of them.
struct LegacyLine {
    int16_t whole[4] = {};
    uint16_t fractions[4] = {};
    LegacyLineEnd end;
};
constexpr int32_t kLineDataSize = 46;
void Transfer(auto& io, LegacyLine& line) {
    io(line.whole, line.fractions, line.end);
}

// LegacyColorRecord.flags
constexpr uint16_t kColorNeedsPattern = 0x1, kColorIsListed = 0x2, kColorIsNamed = 0x2000;

struct LegacyColorRecord {
    uint16_t flags = kColorNeedsPattern;
    RGBColor rgb = kBlack;
    CMYKColor inks{0, 0, 0, 0xFFFF};
    uint8_t name[30] = {}; // length first
};
constexpr int32_t kColorRecordSize = 46;
void Transfer(auto& io, LegacyColorRecord& color) {
    io(color.flags, color.rgb, color.inks, color.name);
}
