// The elements of a drawing that is written through ISGDI32.DLL, after those of the Computer Graphics
// Metafile (ISO 8632).
#pragma once

#include <cstdint>

// Coordinates and lengths are whole points; each takes a cell. What a whole point lacks to the exact place
// stands behind it, for filters that know of it.
struct ElementCell {
    int16_t value;
    int16_t unused = 0;
    float rest = 0;

    double Exact() const { return value + double(rest); }
};
static_assert(sizeof(ElementCell) == 8);

struct ElementPoint {
    ElementCell x, y;
};

// Points that are closer to each other than this, in points, are the same.
constexpr double kSamePlace = 0.005;

// A colour has the form that the filter's colour mode asks for: an ElementCell with an index of the colour
// table, three int32_t red, green and blue, or this one. Components are 0 to 255.
struct ElementColour {
    int32_t model; // 1 RGB, 2 CMYK
    int32_t scale = 100;
    int32_t zeros[3];
    int32_t components[4];
};

// What CInquireColourCapability answers.
constexpr int16_t kIndexedColours = 0;
constexpr int16_t kDirectColours = 1;
constexpr int16_t kDirectColoursWithCmyk = 3;

// The place of each element in the table, and what it takes after the context. Points, colours and other
// records are given by their address; "count" and "number" are int16_t.
enum class Element {
    // the file
    CSetFilterStrings = 315, // three texts
    COpenOutputFile =
        302, // path, empty text, int32_t 0, setup, OutputBinding; answers int16_t 0 when it's open
    CBeginMetafile = 304, // path
    CEndMetafile = 305,
    CCloseOutputFile = 306, // answers the int16_t result of all the writing, 0 for success
    CCloseContext = 307,
    CInquireError = 299, // int32_t 1, int32_t* count, int16_t* code; a count but 0: stop the writing
    CInquireColourCapability = 259, // word of the bytes 2 and 2, word, int16_t* colour mode

    // what holds for all of it
    CMetafileDescription = 28,  // text
    CVdcType = 29,              // 0 for coordinates in int16_t, 1 for double
    CIntegerPrecision = 30,     // 16
    CRealPrecision = 31,        // 0, 12, 52
    CIndexPrecision = 32,       // 16
    CColourPrecision = 33,      // 8
    CColourIndexPrecision = 34, // 16
    CColourValueExtent = 36,    // lowest and highest red, green, blue
    CMetafileElementList = 37,  // 1, {int32_t 255, 1}
    CCharacterSetList = 41,     // count, entries of int16_t type and name
    CCharacterCoding = 42,      // 6
    CScalingMode = 51,          // 1, double millimetres in a unit
    CColourSelectionMode = 53,  // 0 by index, 1 direct, 3 direct with CMYK
    CVdcExtent = 58,            // two points
    CBackgroundColour = 59,     // red, green, blue
    CPictureOption = 65,        // 1
    CVdcRealPrecision = 75,     // 0, 12, 52
    CColourTable = 180,         // first index, count, red, green, blue of each
    CEscape = 285,              // int32_t number, int32_t length with the final zero, text
    CExtentLimit = 309,         // two points

    // its parts
    CBeginPicture = 5, // name
    CBeginPictureBody = 6,
    CEndPicture = 7,
    CBeginGroup = 18, // depth
    CEndGroupHeader = 19,
    CCloseGroup = 92,  // depth, 1 for the group or 2 for its header
    CBeginLayer = 255, // number, the layer's record
    CEndLayer = 256,

    // shapes
    CLine = 96,            // count, points
    CPolygon = 105,        // count, points
    CRectangle = 109,      // two points
    CCircle = 110,         // centre, radius as a cell by value
    CEllipse = 116,        // centre, ends of two conjugate diameters
    C_PolyBezier = 139,    // count, points, 3 for curves that go on from each other
    CRoundRectangle = 142, // two points, width and height of the corner ovals as two cells
    CBeginFigure = 190,
    CEndFigure = 191,
    CNewRegion = 192,
    CBeginCellArray = 143, // three corners, {width, height}, -24, 1, 1, 3, 0
    CCellArray = 107,      // three corners, {width, rows}, -24, 1, bytes red, green, blue
    CEndCellArray = 144,

    // lines and edges
    CLineType = 148, // int32_t type
    CLineWidth = 149,
    CLineColour = 150,
    CLineCap = 233,
    CLineJoin = 234,
    CEdgeType = 173, // int32_t type
    CEdgeWidth = 174,
    CEdgeColour = 175,
    CEdgeJoin = 235,
    CEdgeVisibility = 176, // 0 or 1

    // fills
    CInteriorStyle = 168, // 1 solid, 2 pattern, 3 hatch, 4 empty, 6 interpolated, 7 gradient
    CFillColour = 169,
    CAuxiliaryColour = 76,
    CTransparency = 77,        // 0 or 1
    CFillReferencePoint = 177, // point
    CHatchIndex = 170,         // number
    CHatchStyleDefinition =
        63,              // number, count, directions, spacings, offsets, sums, line types, line colours
    CPatternIndex = 171, // number
    CPatternTable = 178, // number, width, height, -24, bytes red, green, blue
    CPatternSize = 179,  // height vector, width vector
    CInterpolatedInterior = 193, // direction, colours, count in the low and style in the high 16 bits
    CGradientKind = 213,         // kind, double ratio
    CGradientStages = 212,       // 255, count, double positions, colours
    CGradientAngle = 211,        // tenths of a degree
    CGradientCentre = 209,       // x and y in percent, 1
    CGradientRatio = 210,        // 0

    // text
    CText = 100,                     // point, 1, text
    CFontName = 208,                 // {int16_t length, name}
    CCharacterHeight = 161,          // double
    CCharacterExpansionFactor = 158, // double
    CCharacterSpacing = 159,         // double
    CCharacterOrientation = 162,     // up vector, base vector
    CCharacterSetIndex = 165,        // 3
    CTextColour = 160,
    CTextPath = 163,      // 0
    CTextAlignment = 164, // {1, 4}
    CTextUnderline = 225, // 0 or 1, colour
    CTextShadow = 227,    // 0 or 1, colour, {1, 1}
    CTextOutline = 231,   // 0 or 1, 0, colour
};
