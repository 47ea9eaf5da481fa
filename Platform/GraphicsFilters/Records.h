// The records in which a filter tells a drawing.
//
// A record is a RecordHeader and its payload, in the machine's byte order; offsets count from the header's
// first byte. Codes are class * 256 + element as in the Computer Graphics Metafile (ISO 8632), but the
// payloads are the stream's own: the handlers in TOOLPROJ/IMPORT/Records read them.
#pragma once

#include <cstddef>
#include <cstdint>

struct RecordHeader {
    int32_t code;
    uint32_t length; // of the payload
    uint32_t reserved[2];
};

struct StreamPoint {
    double x, y;
    int16_t edgeFlag = 0; // of polygon sets
    int16_t reserved[3]{};
};
constexpr int16_t kEdgeInvisible = 0, kEdgeVisible = 1, kCloseInvisible = 2, kCloseVisible = 3;

struct StreamColour {
    uint32_t kind;
    uint32_t reserved[4];
    uint8_t components[4];

    friend bool operator==(const StreamColour&, const StreamColour&) = default;
};
constexpr uint32_t kColourRgb = 1, kColourCmyk = 2, kColourGrey = 16;
static_assert(sizeof(RecordHeader) == 16 && sizeof(StreamPoint) == 24 && sizeof(StreamColour) == 24);

// What comes with kRecordStreamStart. The importer fills the options: -1 asks for something, 0 refuses it.
constexpr size_t kFilterOptionCount = 99;
struct RecordStreamStart {
    int32_t reserved[15];
    int32_t* options;
};
constexpr size_t kOptionGradients = 58;
constexpr size_t kOptionPageForPicture = 60; // a page's number from 1, or this:
constexpr int32_t kEveryPage = -1;

enum RecordCode : int32_t {
    kBeginMetafile = 0x001,
    kEndMetafile = 0x002,
    kBeginPicture = 0x003,
    kBeginPictureBody = 0x004,
    kEndPicture = 0x005,
    kBeginSegment = 0x006,
    kEndSegment = 0x007,
    kBeginFigure = 0x008,
    kEndFigure = 0x009,
    kBeginProtectionRegion = 0x00D,
    kEndProtectionRegion = 0x00E,
    kBeginCompoundLine = 0x00F,
    kEndCompoundLine = 0x010,
    kBeginCompoundTextPath = 0x011,
    kEndCompoundTextPath = 0x012,
    kBeginTileArray = 0x013,
    kEndTileArray = 0x014,
    kEndGroup = 0x0FB,
    kBeginGroup = 0x0FC,
    kEndTextBlock = 0x0FD,
    kBeginTextBlock = 0x0FE,

    kMaximumColorIndex = 0x109,

    kColorSelectionMode = 0x202,
    kLineWidthMode = 0x203,
    kMarkerSizeMode = 0x204,
    kEdgeWidthMode = 0x205,
    kVdcExtent = 0x206,
    kBackgroundColor = 0x207,
    kDeviceViewport = 0x208,
    kViewportSpecMode = 0x209,
    kViewportMapping = 0x20A,
    kGeometricPatternDefinition = 0x213,
    kTextHeightMode = 0x2F9,
    kDescriptorOption252 = 0x2FC,

    kAuxiliaryColor = 0x303,
    kTransparency = 0x304,
    kClipRectangle = 0x305,
    kClipIndicator = 0x306,
    kNewRegion = 0x30A,
    kProtectionRegionIndicator = 0x311,
    kTextPathMode = 0x312,
    kMiterLimit = 0x313,

    kPolyline = 0x401,
    kDisjointPolyline = 0x402,
    kText = 0x404,
    kRestrictedText = 0x405,
    kAppendText = 0x406,
    kPolygon = 0x407,
    kPolygonSet = 0x408,
    kCellArray = 0x409,
    kGdp = 0x40A, // one of the kGdp... below
    kRectangle = 0x40B,
    kCircle = 0x40C,
    kArcThreePoint = 0x40D,
    kArcThreePointClose = 0x40E,
    kArcCenter = 0x40F,
    kArcCenterClose = 0x410,
    kEllipse = 0x411,
    kEllipticalArc = 0x412,
    kEllipticalArcClose = 0x413,
    kTextBlockText = 0x4F8,

    kLineBundleIndex = 0x501,
    kLineType = 0x502,
    kLineWidth = 0x503,
    kLineColour = 0x504,
    kMarkerBundleIndex = 0x505,
    kMarkerType = 0x506,
    kMarkerSize = 0x507,
    kMarkerColour = 0x508,
    kTextBundleIndex = 0x509,
    kTextFontIndex = 0x50A,
    kTextPrecision = 0x50B,
    kCharacterExpansion = 0x50C,
    kCharacterSpacing = 0x50D,
    kTextColour = 0x50E,
    kCharacterHeight = 0x50F,
    kCharacterOrientation = 0x510,
    kTextPath = 0x511,
    kTextAlignment = 0x512,
    kFillBundleIndex = 0x515,
    kInteriorStyle = 0x516,
    kFillColour = 0x517,
    kHatchIndex = 0x518,
    kPatternIndex = 0x519,
    kEdgeBundleIndex = 0x51A,
    kEdgeType = 0x51B,
    kEdgeWidth = 0x51C,
    kEdgeColour = 0x51D,
    kEdgeVisibility = 0x51E,
    kFillReferencePoint = 0x51F,
    kPatternTable = 0x520,
    kPatternSize = 0x521,
    kColourTable = 0x522,
    kLineCap = 0x525,
    kLineJoin = 0x526,
    kInterpolatedInterior = 0x52B,
    kEdgeJoin = 0x52D,
    kGeometricPatternSettings = 0x534,
    kFrameMargins = 0x550,
    kFrameValue3 = 0x551,
    kFrameOffset = 0x552,
    kFrameValue2 = 0x553,
    kFrameValue1 = 0x554,
    kFrameValue5 = 0x555,
    kParagraphSpacing = 0x560,
    kParagraphIndents = 0x561,
    kFontDefinition = 0x563,
    kFontSelection = 0x564,
    kJustification = 0x565,
    kParagraphValue = 0x566,
    kRunValue = 0x571,
    kGradientCentre = 0x57A,
    kGradientValue = 0x57B,
    kGradientAngle = 0x57C,
    kGradientStops = 0x57D,
    kGradientType = 0x57E,
    kTextHeightModeAttribute = 0x5FA,
    kFontName = 0x5FD,

    kEscapeValue = 0x601,
    kTextDecoration = 0x611,
    kScriptPosition = 0x612,
    kTextModes = 0x620,
    kLineCapEscape = 0x627,
    kLineJoinEscape = 0x628,
    kEdgeJoinEscape = 0x629,
    kLayerBegin = 0x660,
    kLayerEnd = 0x661,
    kCollectedObjects = 0x662, // the flags of the open layer

    // Those of our own filters. The first holds for the group that begins next: its opacity from 0 to 255 and
    // its blend mode, in 16 bits each. The other is the mask of the next raster, laid out as a pattern table
    // of greys.
    kObjectTransparency = 0x6F0,
    kRasterMask = 0x6F1,

    kApplicationData = 0x702, // one of the kData... below
};

// Generalized drawing primitives.
constexpr int32_t kGdpBezier = -1, kGdpRoundRect = -4, kGdpTiledCellArrayBegin = -5,
                  kGdpTiledCellArrayEnd = -6;
constexpr int32_t kJoinedCubics = 3; // the kind of kGdpBezier that is drawn

// Application data.
constexpr int32_t kDataBeginGuides = -1000, kDataEndGuides = -1001;
constexpr int32_t kDataOfPresentations[] = {-1101, -1102, -1104};

constexpr int16_t kViewportMetric = 1; // with the millimetres in a unit; 0 and 2 fit the extent to the page
constexpr int16_t kHeightKeepsSize = 1, kHeightIsSize = 3; // kTextHeightMode; else it is that of capitals
constexpr int16_t kClosePie = 0, kCloseChord = 1;
constexpr uint8_t kRegionOff = 1, kRegionClips = 2;

enum InteriorStyle : int16_t {
    kInteriorHollow = 0, // outlined in the fill colour
    kInteriorSolid = 1,
    kInteriorPattern = 2,
    kInteriorHatch = 3,
    kInteriorEmpty = 4,
    kInteriorGeometricPattern = 5,
    kInteriorInterpolated = 6,
    kInteriorGradient = 7,
};

// Line and edge types: lengths of strokes and gaps in points. Any other type is solid.
constexpr int32_t kSolidLine = 1;
struct LineType {
    int32_t type;
    int16_t count;
    int16_t lengths[6];
};
constexpr LineType kDashedLines[] = {
    {2, 2, {6, 4}},        {3, 2, {2, 4}},  {4, 4, {6, 4, 2, 4}},        {5, 6, {6, 4, 2, 4, 2, 4}},
    {-1, 4, {2, 4, 2, 8}}, {-2, 2, {8, 2}}, {-3, 6, {6, 4, 6, 4, 2, 4}},
};

// The bytes of a row of a cell array or pattern: whole 32-bit words, but one byte for a single bit.
constexpr int64_t ComputeRowBytes32(int32_t width, int32_t bitsPerPixel) {
    const int64_t bits = int64_t(width) * bitsPerPixel;
    return bits == 1 ? 1 : (bits + 31) / 32 * 4;
}
